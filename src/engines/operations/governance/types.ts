import type { OperationalDomain, Severity } from "./checks.ts";

export type ActionStatus = "PENDING" | "ACKNOWLEDGED" | "RESOLVED" | "DISMISSED";

/** A gap, and the screen on which somebody closes it. */
export interface GovernanceActionItem {
  actionId: string;
  title: string;
  severity: Severity;
  category: OperationalDomain;
  reason: string;
  source: string;
  isBlocking: boolean;
  requiredPermission: string;
  targetView: string;
  targetTab: string;
  status: ActionStatus;
  createdAt: string;
  updatedAt: string;
  acknowledgedBy?: string;
  notes?: string;
}

export type IncidentStatus = "OPEN" | "ACKNOWLEDGED" | "MITIGATED" | "RESOLVED";

/** Incidents also come from where nothing is checked. */
export type IncidentDomain = OperationalDomain | "BILLING";

export interface OperationalIncident {
  incidentId: string;
  title: string;
  source: string;
  severity: Severity;
  affectedDomain: IncidentDomain;
  affectedComponent: string;
  status: IncidentStatus;
  summary: string;
  detectedAt: string;
  acknowledgedAt?: string;
  resolvedAt?: string;
  blocksOperation: boolean;
  /** Oldest first. */
  auditTrail: { timestamp: string; actorId: string; actorName: string; action: string; notes: string }[];
}

export interface GovernanceEvent {
  id: string;
  timestamp: string;
  domain: IncidentDomain;
  type: string;
  severity: Severity | "INFO";
  message: string;
  /** A person's name, or the engine that speaks. */
  actor: string;
}
