import type { ReactNode } from "react";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../ui/kit/hooks/days.ts";
import { DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { toneOf, wordOf } from "./tones.ts";

/** One line of an engine's trail, whatever the engine calls its fields. */
export interface TrailLine {
  id: string;
  /** An ISO time. */
  at: string;
  action: string;
  who: string;
  /** What it was done to: an id, a name. */
  on?: ReactNode;
  /** `SUCCESS`, `DENIED`; a trail without outcomes leaves the column out. */
  outcome?: string | undefined;
  details?: ReactNode;
}

/** Who did what, newest first. */
export function TrailTable({ lines, label = "Audit trail" }: { lines: readonly TrailLine[]; label?: string }) {
  const hasOutcome = lines.some(({ outcome }) => outcome);
  return (
    <DataTable
      label={label}
      rows={lines}
      keyOf={({ id }) => id}
      empty={<EmptyText>Nothing has been done here yet.</EmptyText>}
      columns={[
        { key: "at", label: "Time", tight: true, phone: "time", cell: ({ at }) => rowTime(at) },
        { key: "action", label: "Action", phone: "name", cell: ({ action }) => <b>{wordOf(action)}</b> },
        { key: "who", label: "By", cell: ({ who }) => who },
        { key: "on", label: "On", cell: ({ on }) => on ?? "–" },
        { key: "details", label: "Details", cell: ({ details }) => details ?? "–" },
        ...(hasOutcome
          ? [
              {
                key: "outcome",
                label: "Outcome",
                phone: "badge" as const,
                cell: ({ outcome }: TrailLine) =>
                  outcome && <StateBadge tone={toneOf(outcome)}>{wordOf(outcome)}</StateBadge>,
              },
            ]
          : []),
      ]}
    />
  );
}
