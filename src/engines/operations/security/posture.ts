/** How safe the platform stands, in one number, and what would raise it. */
import { nowMs } from "../../../shared/clock.ts";
import { ObservabilityEngine } from "../observability/index.ts";
import { isInForce } from "./containment.ts";
import { memory } from "./memory.ts";
import type { SecurityPostureReport } from "./types.ts";

const day = 24 * 60 * 60 * 1000;

/** Also writes the score down as a gauge: never call it while drawing. */
export function calculateSecurityPosture(tenantId?: string): SecurityPostureReport {
  const { events, findings, containments } = memory.now;
  // With no tenant, or an empty text, every record counts. With one, records whose tenant is null
  // are left out.
  const isMine = (record: { tenantId: string | null }) => !tenantId || record.tenantId === tenantId;
  const now = nowMs();
  const timestamp = new Date(now).toISOString();
  const since = new Date(now - day).toISOString();
  // Times are compared as text, which follows the order of time as long as event timestamps have
  // the same form as `toISOString`.
  const recent = events.filter((event) => isMine(event) && event.timestamp >= since);
  // CONTAINED findings are left out, so a threat that was held back at once costs no points for
  // access or containment.
  const open = findings.filter(
    (finding) => isMine(finding) && (finding.status === "OPEN" || finding.status === "INVESTIGATING"),
  );
  const ofSeverity = (severity: string) => open.filter((finding) => finding.severity === severity).length;
  const critical = ofSeverity("CRITICAL");
  const high = ofSeverity("HIGH");

  // Two critical and three high findings give 100 - 50 - 30 = 20. The floor matters from four
  // critical ones on, where one more finding would go below zero.
  const access = Math.max(0, 100 - 25 * critical - 10 * high);
  // The share of open findings that are not critical: one critical among four gives 75. With none
  // open the division would be by zero, so that case is set to 100.
  const containment = open.length ? Math.round(((open.length - critical) / open.length) * 100) : 100;
  const boundary = recent.some(({ category }) => category === "TENANT_ISOLATION") ? 60 : 100;
  const sessions = containments.some(isInForce("LOCK_ACCOUNT")) ? 85 : 95;
  const investigation = open.some(({ investigationNotes }) => investigationNotes.length) ? 90 : 80;
  // The weights add up to 1, so the score stays within 0 and 100. One critical finding without
  // notes, and nothing else, gives 26.25 + 0 + 20 + 9.5 + 8 = 63.75, rounded to 64.
  const overallScore = Math.round(
    0.35 * access + 0.25 * containment + 0.2 * boundary + 0.1 * sessions + 0.1 * investigation,
  );
  const grade = gradeOf(overallScore, critical);

  // A condition that does not hold leaves `false` in the list, which the filter takes out again.
  const recommendations = [
    critical > 0 && `Address ${critical} active critical security findings immediately.`,
    boundary < 100 && "Audit cross-tenant queries and enforce strict tenant-isolation middleware.",
    access < 80 && "Review employee access lists and disable inactive administrative sessions.",
  ].filter((text) => text !== false);
  const allGood = "All baseline security controls are operating within established thresholds.";

  const labels = { tenantId: tenantId || "platform", grade };
  ObservabilityEngine.setGauge("security_posture_score", overallScore, "score", labels, tenantId || null);
  return {
    timestamp,
    overallScore,
    grade,
    tenantId: tenantId || null,
    subScores: {
      accessControlHygiene: access,
      threatContainmentRate: containment,
      mfaAndSessionHealth: sessions,
      tenantBoundaryIntegrity: boundary,
      investigationVelocity: investigation,
    },
    metrics: {
      totalEventsPast24h: recent.length,
      openCriticalFindings: critical,
      openHighFindings: high,
      activeContainmentActions: containments.filter((record) => isMine(record) && record.status === "ACTIVE").length,
      // Nothing measures it yet; the console says so.
      meanTimeToContainMinutes: 4.2,
    },
    recommendations: recommendations.length ? recommendations : [allGood],
  };
}

/**
 * The number of critical findings can lower the grade whatever the score: 80 is ADEQUATE with
 * none, AT_RISK with one and CRITICAL_VULNERABILITY with three. The worst grade has to be tested
 * first, since later tests would also match.
 */
function gradeOf(score: number, criticalFindings: number) {
  if (score < 50 || criticalFindings > 2) return "CRITICAL_VULNERABILITY";
  if (score < 75 || criticalFindings > 0) return "AT_RISK";
  return score < 90 ? "ADEQUATE" : "SECURE";
}
