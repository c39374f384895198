/*
 * Shows one card per evaluated objective: its status, how much of the target is reached, the error
 * budget and the burn rate. Evaluations come in as props with their figures already worked out, so
 * the cards just choose tones, cap the bar and format text. Nothing here holds state or calls the
 * engine.
 */
import type { SLOEvaluation } from "../../../engines/operations/index.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf } from "../tones.ts";
import styles from "./Observability.module.css";

export const ObjectivesTab = ({ objectives }: { objectives: readonly SLOEvaluation[] }) => (
  <Sheet>
    <div className={styles.objectives}>
      {objectives.map((slo) => (
        <Objective key={slo.sloId} slo={slo} />
      ))}
    </div>
  </Sheet>
);

/**
 * The percentage is printed as it comes but the bar stops at full width: 104 would read 104% over
 * a bar of 100%. A burn rate of 2 already takes the "due" tone, while 1.9 stays plain.
 */
function Objective({ slo }: { slo: SLOEvaluation }) {
  // Used as `isBreached || undefined` because React writes a false data attribute out as the text
  // "false"; undefined leaves the attribute off.
  const isBreached = slo.status === "BREACHED";
  return (
    <section className={styles.objective} data-status={slo.status} aria-label={slo.sloName}>
      <PageTitle
        section
        title={slo.sloName}
        badge={<StateBadge tone={toneOf(slo.status)}>{slo.status}</StateBadge>}
        line={`Target: ${slo.targetPercentage}% • Current: ${slo.currentPercentage}%`}
      />
      <div>
        <p className={styles.attainment}>
          SLI Attainment <b>{slo.currentPercentage}%</b>
        </p>
        <div className={styles.bar} data-late={isBreached || undefined}>
          <i style={{ width: `${Math.min(100, slo.currentPercentage)}%` }} />
        </div>
      </div>
      <StatStrip label={`Error budget of ${slo.sloName}`} small="row">
        <StatCard label="Error Budget" value={`${slo.errorBudgetConsumed} / ${slo.errorBudgetTotal}`} />
        <StatCard label="Budget Left" value={`${slo.errorBudgetRemainingPercentage}%`} />
        <StatCard label="Burn Rate" value={`${slo.burnRate}x`} tone={slo.burnRate >= 2 ? "due" : "plain"} />
      </StatStrip>
      <p className={styles.foot}>
        <span>Events Evaluated: {slo.totalEvents}</span>
        <span>Alert Active: {slo.alertTriggered ? "YES" : "NO"}</span>
      </p>
    </section>
  );
}
