/*
 * Draws the posture report as four figures, a list of what cost points, and the engine's
 * recommendations. The grade and the overall score are shown as the report gives them; the list of
 * deductions is worked out here, from the sub-scores and the weights in `parts`. The weights add
 * up to 1, so the deductions together are what a weighted score lacks to 100.
 */
import type { SecurityPostureReport } from "../../../engines/operations/index.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { wordOf } from "../tones.ts";
import styles from "./Security.module.css";

/**
 * The two counts come from `SecurityOperationsCenter`, taken from the same reading as the report.
 */
interface PostureTabProps {
  posture: SecurityPostureReport;
  active: number;
  evidence: number;
}

/** What each part weighs in the whole score. */
const parts = [
  ["accessControlHygiene", "Open critical and high findings", 0.35],
  ["threatContainmentRate", "Critical findings that nobody has contained", 0.25],
  ["tenantBoundaryIntegrity", "One shop reached for another's records today", 0.2],
  ["mfaAndSessionHealth", "Sign-ins and sessions", 0.1],
  ["investigationVelocity", "Findings that nobody has looked into", 0.1],
] as const;

export function PostureTab({ posture, active, evidence }: PostureTabProps) {
  const { grade, overallScore, metrics, subScores, recommendations } = posture;
  // Points lost are the gap to 100 times the weight: an `accessControlHygiene` of 80 costs (100 -
  // 80) * 0.35 = 7 points. Parts at 100 lose nothing and are left out. The text is rounded to one
  // decimal, and `Number` drops a trailing zero, so it reads "-7 pts" and not "-7.0 pts".
  const deductions = parts
    .map(([part, reason, weight]) => [reason, (100 - subScores[part]) * weight] as const)
    .filter(([, points]) => points > 0);
  return (
    <Sheet>
      <StatStrip label="Security posture">
        <StatCard
          label="Security Posture Grade"
          value={wordOf(grade)}
          tone={grade === "SECURE" ? "paid" : grade === "ADEQUATE" ? "warn" : "due"}
          lines={[`Score: ${overallScore} / 100`]}
        />
        <StatCard
          label="Active Findings"
          value={active}
          lines={[`${metrics.openCriticalFindings} Critical Severity`]}
        />
        <StatCard
          label="Active Containments"
          value={metrics.activeContainmentActions}
          lines={["Safeguards Enforced"]}
        />
        <StatCard label="Vault Integrity" value={evidence} lines={["Immutable Evidence Records"]} />
      </StatStrip>
      <PageTitle section title="Security Breakdown & Deduction Vectors" />
      {deductions.length ? (
        <ul className={styles.lines}>
          {deductions.map(([reason, points]) => (
            <li key={reason}>
              <span>{reason}</span> <b>-{Number(points.toFixed(1))} pts</b>
            </li>
          ))}
        </ul>
      ) : (
        <p>No deductions applied. Platform security posture is optimal.</p>
      )}
      {recommendations.map((text) => (
        <p key={text}>{text}</p>
      ))}
    </Sheet>
  );
}
