/** How much a shop may lose and how long it may stand still, and how that compares with what its backups and drills show. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { sumOf } from "../../../shared/money.ts";
import { PLATFORM, type PlatformActor } from "../actors.ts";
import { OperationalAlertingEngine } from "../alerting/index.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { getFleetHealth, listBackups, usableOf } from "./backups.ts";
import { memory, recordAudit, sampleDrills, sampleShop, scopeOf } from "./memory.ts";
import { assertMay } from "./rights.ts";
import { getRunbooks } from "./runbooks.ts";
import type { Objective, ProtectionTarget, RecoveryDrill } from "./types.ts";

/** A tenant without a target of its own is held to the platform's. */
export const getTarget = (tenantId?: string): ProtectionTarget =>
  memory.now.targets.get(tenantId || PLATFORM) ?? memory.now.targets.get(PLATFORM)!;

/**
 * The whole target is replaced and nothing is merged, so the caller must pass a complete one.
 */
export function setTarget(target: ProtectionTarget, actor: PlatformActor): void {
  assertMay(actor, "modify_runbook", target.tenantId);
  // Only a target with the scope "TENANT" and a tenantId is stored under that tenant. Any other
  // replaces the platform's, and with it the measure for every tenant that has none of its own.
  memory.now.targets.set((target.scope === "TENANT" && target.tenantId) || PLATFORM, target);
}

type Judged = "SATISFIED" | "AT_RISK" | "BREACHED";

/**
 * The target itself is still allowed, while the warning threshold already warns. With 60 and 45
 * minutes, 44 is satisfied, 45 and 60 are at risk, and 61 is breached.
 */
const judge = (minutes: number, { targetMinutes, warningThresholdMinutes }: Objective): Judged =>
  minutes > targetMinutes ? "BREACHED" : minutes >= warningThresholdMinutes ? "AT_RISK" : "SATISFIED";

/**
 * Gives the gauges of both assessments the same labels, with "platform" in place of a missing
 * tenant.
 */
const labelsOf = (status: string, tenantId?: string) => ({
  scope: tenantId ? "tenant" : "platform",
  tenantId: tenantId ?? "platform",
  status,
});

/**
 * isBreached covers both "BREACHED" and "NO_BACKUP", so callers needn't compare the status
 * themselves.
 */
export interface RpoAssessment {
  tenantId?: string;
  targetMinutes: number;
  actualAgeMinutes: number;
  status: Judged | "NO_BACKUP";
  lastSuccessfulSnapshotAt?: string;
  snapshotId?: string;
  isBreached: boolean;
}

/**
 * The age given when there is no usable copy, as the gauge and the alert need a number. The status
 * is set apart from it, so even a target above 9999 can't let a missing backup pass.
 */
const neverMinutes = 9999;

/** Looking also acts: the age is recorded, and a breach raises an alert. */
export async function assessRPO(tenantId?: string, actor?: PlatformActor): Promise<RpoAssessment> {
  if (actor) assertMay(actor, "view", tenantId);
  const { rpo } = getTarget(tenantId);
  // Unlike getFleetHealth, this lets a failure of the storage through to the caller, and so to the
  // readiness score as well.
  const [newest] = usableOf(await listBackups(tenantId));
  // Whole minutes, rounded down: a copy 60 minutes and 59 seconds old counts as 60 and still meets
  // a target of 60. A creation time ahead of this clock gives 0.
  const age = newest ? Math.max(0, Math.floor((nowMs() - Date.parse(newest.createdAt)) / 60_000)) : neverMinutes;
  const status = newest ? judge(age, rpo) : "NO_BACKUP";
  const isBreached = status === "BREACHED" || status === "NO_BACKUP";
  ObservabilityEngine.setGauge("resilience_rpo_age_minutes", age, "minutes", labelsOf(status, tenantId));
  // Signalled at each assessment that finds a breach, also when it is made for the readiness
  // score.
  if (isBreached) notifyRPOBreach(tenantId, age, rpo.targetMinutes);
  return {
    tenantId,
    targetMinutes: rpo.targetMinutes,
    actualAgeMinutes: age,
    status,
    lastSuccessfulSnapshotAt: newest?.createdAt,
    snapshotId: newest?.backupId,
    isBreached,
  };
}

/**
 * Minutes are for comparing with the target and seconds for the estimate; both come from the same
 * drill.
 */
export interface RtoAssessment {
  tenantId?: string;
  targetMinutes: number;
  lastBenchmarkedMinutes: number;
  status: Judged | "UNTESTED";
  lastBenchmarkedAt?: string;
  estimatedRestoreSeconds: number;
}

/** The sample drills prove nothing for a real shop. */
const countsFor =
  (tenantId?: string) =>
  ({ id }: RecoveryDrill): boolean =>
    !tenantId || tenantId === sampleShop || !sampleDrills.has(id);

export function assessRTO(tenantId?: string, actor?: PlatformActor): RtoAssessment {
  if (actor) assertMay(actor, "view", tenantId);
  const { rto } = getTarget(tenantId);
  // Takes the latest completed drill that counts for the tenant, its own or the platform's. The
  // filters make a new array, so the sort leaves the stored list alone, and ISO times in one
  // format sort correctly as text.
  const [newest] = memory.now.drills
    .filter((drill) => drill.status === "COMPLETED" && countsFor(tenantId)(drill))
    .filter((drill) => !tenantId || drill.tenantId === tenantId || drill.scope === "PLATFORM")
    .sort((a, b) => b.startedAt.localeCompare(a.startedAt));
  const answer = { tenantId, targetMinutes: rto.targetMinutes };
  // Without a drill there is nothing to judge: the 60 seconds are a fixed estimate, and no gauge
  // is set.
  if (!newest) return { ...answer, lastBenchmarkedMinutes: 0, status: "UNTESTED", estimatedRestoreSeconds: 60 };
  const seconds = newest.measuredRTOSeconds || 15;
  // The drill is measured in seconds and the objective in minutes: 12 seconds are 0.2 minutes,
  // well under a warning threshold of 10.
  const status = judge(seconds / 60, rto);
  ObservabilityEngine.setGauge("resilience_rto_benchmarked_seconds", seconds, "seconds", labelsOf(status, tenantId));
  return {
    ...answer,
    lastBenchmarkedMinutes: Number((seconds / 60).toFixed(2)),
    status,
    lastBenchmarkedAt: newest.completedAt ?? newest.startedAt,
    estimatedRestoreSeconds: seconds,
  };
}

/**
 * Each sub-score runs from 0 to 100 before it is weighted, and so does the overall score.
 */
export interface ReadinessScore {
  overallScore: number;
  grade: "EXCELLENT" | "GOOD" | "ADEQUATE" | "CRITICAL_RISK" | "UNPROTECTED";
  subScores: {
    rpoCompliance: number;
    rtoCompliance: number;
    backupIntegrity: number;
    drillRecency: number;
    runbookReadiness: number;
  };
  assessedAt: string;
  activeRecommendations: string[];
}

/**
 * Each status needs its entry here, because the sub-scores read the points by status.
 */
const rpoPoints = { NO_BACKUP: 0, BREACHED: 30, AT_RISK: 70, SATISFIED: 100 };
const rtoPoints = { UNTESTED: 50, BREACHED: 40, AT_RISK: 75, SATISFIED: 100 };
/**
 * The weights add up to 1, which keeps the overall score within 100; raising one means lowering
 * another. Their names must match those of the sub-scores, as the sum looks them up by name.
 */
const weights = {
  rpoCompliance: 0.3,
  rtoCompliance: 0.2,
  backupIntegrity: 0.25,
  drillRecency: 0.15,
  runbookReadiness: 0.1,
};
/**
 * 336 hours are 14 days.
 */
const twoWeeks = 336 * 3_600_000;

export async function calculateResilienceReadinessScore(
  tenantId?: string,
  actor?: PlatformActor,
): Promise<ReadinessScore> {
  // The right is checked once here, so the assessments below are called without the actor.
  if (actor) assertMay(actor, "view", tenantId);
  // This is not a mere reading: it sets the gauge for the age and can raise an alert.
  const rpo = await assessRPO(tenantId);
  const rto = assessRTO(tenantId);
  const fleet = await getFleetHealth(tenantId);
  const recentDrills = memory.now.drills
    .filter(countsFor(tenantId))
    .filter(({ status, startedAt }) => status === "COMPLETED" && nowMs() - Date.parse(startedAt) < twoWeeks).length;
  // Only active runbooks with at least one step count, at 25 points each, so four of them reach
  // the full 100.
  const runbooks = getRunbooks().filter(({ isActive, steps }) => isActive && steps.length).length;
  // Without any backup the integrity still gets 10 points; two recent drills give the full
  // recency, one gives 80 and none 40.
  const subScores = {
    rpoCompliance: rpoPoints[rpo.status],
    rtoCompliance: rtoPoints[rto.status],
    backupIntegrity: fleet.totalSnapshots ? fleet.integrityPassPercentage : 10,
    drillRecency: recentDrills >= 2 ? 100 : recentDrills ? 80 : 40,
    runbookReadiness: Math.min(100, runbooks * 25),
  };
  const names = Object.keys(subScores) as (keyof typeof subScores)[];
  // With a fresh backup, no drill at all, full integrity and four runbooks the sum is 30 + 10 + 25
  // + 6 + 10 = 81, which is graded "GOOD".
  const overallScore = Math.round(sumOf(names, (name) => weights[name] * subScores[name]));
  const grade = gradeOf(overallScore, rpo.status === "NO_BACKUP");
  // A condition that doesn't hold leaves false in the list, and the filter takes it out. If
  // nothing remains, the answer carries one reassuring sentence, so the list of recommendations is
  // never empty.
  const advice = [
    rpo.isBreached && "Create an immediate full backup snapshot to satisfy RPO requirements.",
    rto.status === "UNTESTED" && "Execute a dry-run restoration benchmark drill to validate RTO feasibility.",
    fleet.corruptSnapshots > 0 && `Purge or investigate ${fleet.corruptSnapshots} invalid/corrupted backup snapshots.`,
    subScores.drillRecency < 80 &&
      "Schedule automated bi-weekly recovery drills to keep operational muscle memory sharp.",
  ].filter((line) => line !== false);
  const labels = { scope: tenantId ? "tenant" : "platform", grade };
  ObservabilityEngine.setGauge("resilience_readiness_score", overallScore, "points", labels);
  return {
    overallScore,
    grade,
    subScores,
    assessedAt: nowIso(),
    activeRecommendations: advice.length
      ? advice
      : ["Resilience fleet posture is optimal. Continue automated scheduled verifications."],
  };
}

/**
 * Without a usable backup the grade is "UNPROTECTED", whatever the other scores add up to. Each
 * limit belongs to the better grade: 30 is "CRITICAL_RISK", 55 "ADEQUATE", 75 "GOOD" and 90
 * "EXCELLENT".
 */
function gradeOf(score: number, hasNoBackup: boolean): ReadinessScore["grade"] {
  if (score < 30 || hasNoBackup) return "UNPROTECTED";
  if (score < 55) return "CRITICAL_RISK";
  if (score < 75) return "ADEQUATE";
  return score < 90 ? "GOOD" : "EXCELLENT";
}

/**
 * Alerts are raised under this identity and not under that of whoever looked, since assessRPO asks
 * an actor only for the right to view and may be called without one.
 */
const signaller: PlatformActor = {
  id: "sys_resilience",
  name: "Resilience Engine",
  role: "SUPER_ADMIN",
  scope: "PLATFORM",
  permissions: ["ALERT_ACKNOWLEDGE", "ALERT_RESOLVE", "ALERT_MANAGE"],
};

/** An alert that can't be raised must not hide the assessment it comes from. */
export function notifyRPOBreach(tenantId: string | undefined, ageMinutes: number, targetMinutes: number): void {
  try {
    OperationalAlertingEngine.ingestAlert(
      {
        ruleId: "rule_core_platform_degraded",
        component: "Tenant & Storage Infrastructure",
        domain: "CORE_PLATFORM",
        severity: "CRITICAL",
        title: `RPO Breach Detected: Snapshot age ${ageMinutes}m exceeds SLA target ${targetMinutes}m`,
        message: `Actual age ${ageMinutes} minutes exceeds target RPO ${targetMinutes} minutes.`,
        details: `Tenant: ${tenantId ?? PLATFORM}. Action: Trigger immediate backup snapshot.`,
        tenantId: tenantId ?? PLATFORM,
        conditionType: "COMPONENT_STATUS_DEGRADED",
      },
      signaller,
    );
    // Comes after the alert, so the trail names a signal only if raising it did not throw.
    recordAudit({
      id: `audit_rpo_breach_${nowMs()}`,
      timestamp: nowIso(),
      action: "GOVERNANCE_SIGNAL_EMITTED",
      actorId: "SYSTEM_AUTOPILOT",
      actorRole: "SYSTEM_RECOVERY_AGENT",
      scope: scopeOf(tenantId),
      tenantId,
      details: { ageMinutes, targetMinutes, status: "BREACHED" },
      correlationId: `corr_rpo_breach_${nowMs()}`,
    });
  } catch (error) {
    // The failure is only logged, and assessRPO goes on to return its result.
    console.warn("An alert about old backups could not be raised", error);
  }
}
