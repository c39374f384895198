/*
 * Describes the records of resilience work: what protection is aimed for, how a rehearsal went and
 * what is logged about it. A target and a drill share scope and tier or scenario values with the
 * runbooks, and log entries carry a correlation id as drills do.
 */
import type { RecoveryScenario, ResilienceTier } from "./runbooks.ts";

export type Scope = "PLATFORM" | "TENANT";

export interface Objective {
  targetMinutes: number;
  warningThresholdMinutes: number;
}

export interface ProtectionTarget {
  id: string;
  scope: Scope;
  tenantId?: string;
  tier: ResilienceTier;
  /** The age of the newest usable backup. */
  rpo: Objective;
  /** The duration of a recovery. */
  rto: Objective;
  autoDrillIntervalDays: number;
  backupRetentionDays: number;
}

export type DrillType = "DRY_RUN_RESTORE" | "INTEGRITY_AUDIT" | "RTO_BENCHMARK" | "FAILOVER_SIMULATION";

export interface RecoveryDrill {
  id: string;
  title: string;
  drillType: DrillType;
  scenario: RecoveryScenario;
  scope: Scope;
  tenantId?: string;
  initiatedBy: string;
  actorRole: string;
  status: "RUNNING" | "COMPLETED" | "FAILED";
  startedAt: string;
  completedAt?: string;
  targetRTOMinutes: number;
  /**
   * In seconds, while the target above is in minutes, so one must be converted before they are
   * compared: 12 seconds are 0.2 minutes.
   */
  measuredRTOSeconds?: number;
  rtoMet?: boolean;
  dataIntegrityPassed?: boolean;
  recordsVerified?: number;
  checksumMatched?: boolean;
  logs: string[];
  findings: string[];
  correlationId: string;
  traceId?: string;
  notes?: string;
}

export interface ResilienceAuditEntry {
  id: string;
  timestamp: string;
  action: "DRILL_STARTED" | "DRILL_COMPLETED" | "DRILL_FAILED" | "INTEGRITY_VERIFIED" | "GOVERNANCE_SIGNAL_EMITTED";
  actorId: string;
  actorRole: string;
  scope: Scope;
  tenantId?: string;
  details: Record<string, unknown>;
  correlationId: string;
}
