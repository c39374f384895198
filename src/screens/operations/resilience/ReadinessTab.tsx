/*
 * Shows how ready a recovery is: the points behind the score, the advice, the state of the backups
 * and the two objectives. It is given finished assessments and does no reading of its own. The
 * caller passes the choice of scope as children, since a new scope means a new reading there. The
 * result of a backup check appears above the points when there is one.
 */
import type { ReactNode } from "react";
import type { FleetHealth, ReadinessScore, RpoAssessment, RtoAssessment } from "../../../engines/operations/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet, Trouble } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { toneOf, wordOf } from "../tones.ts";
import styles from "./Resilience.module.css";
import type { CheckedBackup } from "./ResilienceDisasterRecoveryCenter.tsx";

interface ReadinessTabProps {
  readiness: ReadinessScore;
  fleet: FleetHealth;
  rpo: RpoAssessment;
  rto: RtoAssessment;
  /**
   * Undefined until a check has run, and again after the scope changes; then neither the sound nor
   * the trouble message is drawn.
   */
  checked: CheckedBackup | undefined;
  /** The choice of the scope. */
  children: ReactNode;
}

/**
 * Grades not named here fall back to red where the badge is drawn, so a new good grade needs its
 * own line.
 */
const grades: Record<string, BadgeTone> = { EXCELLENT: "green", GOOD: "blue", ADEQUATE: "yellow" };

export function ReadinessTab({ readiness, fleet, rpo, rto, checked, children }: ReadinessTabProps) {
  // These are points, not measurements: the card on the newest backup shows its score with the
  // status in words below. The minutes themselves stand under "Objectives".
  const { subScores: points, grade, activeRecommendations } = readiness;
  // The size counts in decimal megabytes: 2,340,000 bytes become "2.3 MB". Dates may be missing
  // when there are no backups and then show a dash. Likewise the age is replaced by "No backup"
  // when the status says so, since there is nothing to measure.
  const { totalSnapshots, validSnapshots, corruptSnapshots, archivedSnapshots, totalSizeBytes } = fleet;
  return (
    <Sheet>
      <div className={styles.scope}>
        {children}
        <StateBadge tone={grades[grade] ?? "red"}>{wordOf(grade)}</StateBadge>
      </div>
      {checked &&
        (checked.isValid ? (
          <p className={styles.sound} role="status">
            Backup {checked.backupId} was opened and is sound.
          </p>
        ) : (
          <Trouble>{checked.issues.join(" ")}</Trouble>
        ))}
      <StatStrip label="Readiness">
        <StatCard label="Age of the newest backup" value={points.rpoCompliance} lines={[wordOf(rpo.status)]} />
        <StatCard label="Duration of a recovery" value={points.rtoCompliance} lines={[wordOf(rto.status)]} />
        <StatCard label="Soundness of backups" value={points.backupIntegrity} lines={[wordOf(fleet.healthStatus)]} />
        <StatCard label="Drills of the last 14 days" value={points.drillRecency} />
        <StatCard label="Runbooks" value={points.runbookReadiness} />
      </StatStrip>
      <PageTitle section title="What to do" />
      <ul className={styles.advice}>
        {activeRecommendations.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
      <PageTitle
        section
        title="Backups"
        badge={<StateBadge tone={toneOf(fleet.healthStatus)}>{fleet.healthStatus}</StateBadge>}
      />
      <Details
        items={[
          ["Sound", `${validSnapshots} of ${totalSnapshots}`],
          ["Damaged", corruptSnapshots],
          ["Archived", archivedSnapshots],
          ["Size", `${(totalSizeBytes / 1_000_000).toFixed(1)} MB`],
          ["Newest", fleet.latestSnapshotAt ? dateTimeText(fleet.latestSnapshotAt) : "–"],
          ["Oldest", fleet.oldestSnapshotAt ? dateTimeText(fleet.oldestSnapshotAt) : "–"],
        ]}
      />
      <PageTitle section title="Objectives" />
      <Details
        items={[
          ["A backup at most", `${rpo.targetMinutes} min old`],
          ["Now", rpo.status === "NO_BACKUP" ? "No backup" : `${rpo.actualAgeMinutes} min`],
          ["A recovery within", `${rto.targetMinutes} min`],
          ["Last tried", rto.lastBenchmarkedAt ? dateTimeText(rto.lastBenchmarkedAt) : "Never"],
        ]}
      />
    </Sheet>
  );
}
