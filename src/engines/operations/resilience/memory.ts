/** Targets, drills and the trail of recoveries; they begin with two drills that nobody ran. */
import { nowMs } from "../../../shared/clock.ts";
import { memoryOf } from "../../../utils/memory.ts";
import { PLATFORM } from "../actors.ts";
import { keepNewest } from "../trail.ts";
import type { ProtectionTarget, RecoveryDrill, ResilienceAuditEntry, Scope } from "./types.ts";

/**
 * An empty string counts as no tenant, just as in getTarget, so both take such a call for the
 * platform's.
 */
export const scopeOf = (tenantId?: string): Scope => (tenantId ? "TENANT" : "PLATFORM");

/**
 * One state for the whole resilience engine: the backups write the damage marks, the drills and
 * audits fill the lists, and the assessments read from them.
 */
interface ResilienceState {
  /** By tenant; the platform's own under "PLATFORM". */
  targets: Map<string, ProtectionTarget>;
  /** Both newest first. */
  drills: RecoveryDrill[];
  trail: ResilienceAuditEntry[];
  /** Backups that could not be opened or proved damaged. Their own list goes on calling them ready. */
  damaged: Set<string>;
}

/** The only shop for which one of the sample drills speaks. */
export const sampleShop = "biz_default_retail";
/**
 * These ids must stay the same as those of the drills below. The assessments recognise samples by
 * them alone, and a renamed sample would count as a proven recovery for a real shop.
 */
export const sampleDrills: ReadonlySet<string> = new Set(["drill_hist_01", "drill_hist_02"]);

/**
 * The state comes from a function, so each call builds new maps, lists and records and doesn't
 * hand out ones that were changed before. Its dates are reckoned from the present, which puts the
 * samples three and six days back whenever it is built, inside the two weeks that the readiness
 * score calls recent.
 */
export const memory = memoryOf<ResilienceState>(() => {
  const now = nowMs();
  // The seconds are added after going back the days: at(3, 12) lies 12 seconds after at(3), which
  // fits the 12 measured seconds of the first sample.
  const at = (daysAgo: number, seconds = 0) => new Date(now - daysAgo * 86_400_000 + seconds * 1000).toISOString();
  // Spread into both samples. "as const" keeps the status a literal, as a plain string would not
  // fit the type of a drill.
  const passed = { status: "COMPLETED", rtoMet: true, dataIntegrityPassed: true, checksumMatched: true } as const;
  // The platform's target has to be here: getTarget falls back on it for any tenant without its
  // own and relies on finding it. Drills and trail are written newest first, three days before
  // six, because new entries go in front of them.
  return {
    damaged: new Set(),
    targets: new Map<string, ProtectionTarget>([
      [
        PLATFORM,
        {
          id: "target_platform_global",
          scope: "PLATFORM",
          tier: "TIER_0_MISSION_CRITICAL",
          rpo: { targetMinutes: 60, warningThresholdMinutes: 45 },
          rto: { targetMinutes: 15, warningThresholdMinutes: 10 },
          autoDrillIntervalDays: 7,
          backupRetentionDays: 90,
        },
      ],
      [
        sampleShop,
        {
          id: "target_tenant_default",
          scope: "TENANT",
          tenantId: sampleShop,
          tier: "TIER_1_BUSINESS_ESSENTIAL",
          rpo: { targetMinutes: 120, warningThresholdMinutes: 90 },
          rto: { targetMinutes: 30, warningThresholdMinutes: 20 },
          autoDrillIntervalDays: 14,
          backupRetentionDays: 60,
        },
      ],
    ]),
    drills: [
      {
        ...passed,
        id: "drill_hist_01",
        title: "Weekly Automated Database Restore Benchmark",
        drillType: "DRY_RUN_RESTORE",
        scenario: "DATA_CORRUPTION",
        scope: "PLATFORM",
        initiatedBy: "SYSTEM_AUTOPILOT",
        actorRole: "SYSTEM_RECOVERY_AGENT",
        startedAt: at(3),
        completedAt: at(3, 12),
        targetRTOMinutes: 15,
        measuredRTOSeconds: 12,
        recordsVerified: 1420,
        logs: [
          "Initialized dry-run sandbox environment",
          "Retrieved snapshot from local storage provider",
          "Checksum computed and verified: MATCHED",
          "Preview generated with 1,420 entities, zero collisions",
          "Simulated restore completed in 12.0s",
        ],
        findings: ["RTO well within 15-minute SLA limit (actual: 0.2 min)", "Data integrity 100% verified."],
        correlationId: "corr_drill_hist_01",
      },
      {
        ...passed,
        id: "drill_hist_02",
        title: "Bi-Weekly Tenant Ledger Integrity Audit",
        drillType: "INTEGRITY_AUDIT",
        scenario: "ACCIDENTAL_PURGE",
        scope: "TENANT",
        tenantId: sampleShop,
        initiatedBy: "staff_auditor_01",
        actorRole: "TENANT_ADMIN",
        startedAt: at(6),
        completedAt: at(6, 8.5),
        targetRTOMinutes: 30,
        measuredRTOSeconds: 8.5,
        recordsVerified: 850,
        logs: [
          "Starting tenant partition integrity scan for biz_default_retail",
          "Verified customer ledger balances against double-entry journal",
          "Verified product inventory counts against stock movements",
          "Zero discrepancies identified",
        ],
        findings: ["Zero ledger drift detected", "Tenant compliance verified."],
        correlationId: "corr_drill_hist_02",
      },
    ],
    trail: [
      {
        id: "audit_resil_01",
        timestamp: at(3),
        action: "DRILL_COMPLETED",
        actorId: "SYSTEM_AUTOPILOT",
        actorRole: "SYSTEM_RECOVERY_AGENT",
        scope: "PLATFORM",
        details: { drillId: "drill_hist_01", rtoSeconds: 12, status: "SUCCESS" },
        correlationId: "corr_drill_hist_01",
      },
      {
        id: "audit_resil_02",
        timestamp: at(6),
        action: "DRILL_COMPLETED",
        actorId: "staff_auditor_01",
        actorRole: "TENANT_ADMIN",
        scope: "TENANT",
        tenantId: sampleShop,
        details: { drillId: "drill_hist_02", recordsVerified: 850 },
        correlationId: "corr_drill_hist_02",
      },
    ],
  };
});

/**
 * The way into the trail for the drills, the integrity checks and the breach signals. The limit of
 * 500 entries keeps a long session from piling them up, and the void drops whatever keepNewest
 * answers, so callers can't come to depend on it.
 */
export const recordAudit = (entry: ResilienceAuditEntry): void => void keepNewest(memory.now.trail, entry, 500);

/** What a tenant's people may read: the platform's records and their own. */
export const isSeenFrom =
  (tenantId?: string) =>
  (record: { scope: Scope; tenantId?: string }): boolean =>
    !tenantId || !record.tenantId || record.tenantId === tenantId || record.scope === "PLATFORM";
