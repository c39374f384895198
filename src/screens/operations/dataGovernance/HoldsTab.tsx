/*
 * Lists legal holds, the last of the given array on top, and offers a release on those still
 * active. It never calls the engine: the button passes the hold to `onRelease`, and the parent
 * does the work and supplies the new list.
 */
import type { LegalHold } from "../../../engines/operations/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { wordOf } from "../tones.ts";

interface HoldsTabProps {
  holds: readonly LegalHold[];
  /**
   * Gets the whole hold, so the caller can choose what it needs; the parent here takes only the
   * id.
   */
  onRelease(hold: LegalHold): void;
}

/**
 * Reversing goes through a copy, which leaves the parent's array as it was. Rows are keyed by hold
 * id and not by record, so two holds on one record stay separate rows.
 */
export const HoldsTab = ({ holds, onRelease }: HoldsTabProps) => (
  <Sheet>
    <DataTable
      label="Legal holds"
      rows={holds.toReversed()}
      keyOf={({ id }) => id}
      empty={<EmptyText hint="A record on hold can't be deleted, whoever asks.">No record is on legal hold.</EmptyText>}
      columns={[
        { key: "at", label: "Since", tight: true, phone: "time", cell: ({ appliedAt }) => rowTime(appliedAt) },
        { key: "record", label: "Record", phone: "name", cell: ({ recordId }) => <b>{recordId}</b> },
        { key: "tenant", label: "Shop", cell: ({ tenantId }) => tenantId },
        { key: "domain", label: "Kind", cell: ({ targetDomain }) => wordOf(targetDomain) },
        { key: "reason", label: "Reason", cell: ({ reason }) => reason },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // The status is shown as it is stored. Anything but "ACTIVE" turns gray, including a
          // status added later.
          cell: ({ status }) => <StateBadge tone={status === "ACTIVE" ? "purple" : "gray"}>{status}</StateBadge>,
        },
        {
          key: "tools",
          label: "",
          phone: "tools",
          // For a hold that isn't active this gives false, which React renders as nothing, so it
          // can't be released a second time from this table.
          cell: (hold) =>
            hold.status === "ACTIVE" && (
              <RowTool label="Release" hint="Release legal hold" of={hold.recordId} onClick={() => onRelease(hold)} />
            ),
        },
      ]}
    />
  </Sheet>
);
