/*
 * Lists recovery drills next to the findings, figures and log of one of them. The caller owns the
 * open ID, which lets it point here at a drill that has just been run. This tab turns that ID into
 * a drill, and falls back by screen width when there is none.
 */
import { type RecoveryDrill, sampleDrills } from "../../../engines/operations/index.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Records, Trouble } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { toneOf, wordOf } from "../tones.ts";
import styles from "./Resilience.module.css";

interface DrillsTabProps {
  drills: readonly RecoveryDrill[];
  /**
   * May name a drill that is not in the list, for example after the scope has changed or before
   * the list is read again.
   */
  openId: string | undefined;
  onOpen(id: string | undefined): void;
}

export function DrillsTab({ drills, openId, onOpen }: DrillsTabProps) {
  const isNarrow = useNarrow();
  // A wide screen fills its detail side with the first drill when the ID finds nothing; a narrow
  // one shows the list instead. The row is marked by comparing with this result and not with
  // openId, so the fallback drill is marked too. An empty list gives undefined and no detail.
  const drill = drills.find(({ id }) => id === openId) ?? (isNarrow ? undefined : drills[0]);
  return (
    <Records
      label="Drills"
      list={drills.map((each) => (
        <ListRow
          key={each.id}
          name={each.title}
          details={sampleDrills.has(each.id) ? "Sample" : wordOf(each.drillType)}
          time={rowTime(each.startedAt)}
          badge={<StateBadge tone={toneOf(each.status)}>{each.status}</StateBadge>}
          selected={each === drill}
          onClick={() => onOpen(each.id)}
        />
      ))}
      onBack={isNarrow && drill ? () => onOpen(undefined) : undefined}
      detail={drill && <DrillDetail drill={drill} />}
    />
  );
}

function DrillDetail({ drill }: { drill: RecoveryDrill }) {
  // A missing time shows a dash, while 0 shows "0 s". Findings of a failed drill are joined into
  // one trouble message; otherwise each gets its own paragraph, with its text as key, so equal
  // findings in one drill would clash. The log lines are keyed the same way.
  const { status, findings, measuredRTOSeconds: seconds } = drill;
  return (
    <>
      <PageTitle
        section
        title={drill.title}
        badge={<StateBadge tone={toneOf(status)}>{status}</StateBadge>}
        line={`${wordOf(drill.scenario)} · ${drill.initiatedBy}`}
      />
      {status === "FAILED" ? (
        <Trouble>{findings.join(" ")}</Trouble>
      ) : (
        findings.map((finding) => <p key={finding}>{finding}</p>)
      )}
      <Details
        items={[
          ["Took", seconds === undefined ? "–" : `${seconds} s`],
          ["Allowed", `${drill.targetRTOMinutes} min`],
          ["Records", drill.recordsVerified ?? "–"],
          ["Whose", drill.tenantId ?? "Platform"],
        ]}
      />
      {drill.notes && <p>{drill.notes}</p>}
      <ol className={styles.lines}>
        {drill.logs.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ol>
    </>
  );
}
