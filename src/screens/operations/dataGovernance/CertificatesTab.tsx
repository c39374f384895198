/*
 * Shows erasure certificates as a table to read, with no row actions. The parent passes the list
 * in, and the last entry of that list comes out on top.
 */
import type { ErasureCertificate } from "../../../engines/operations/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { toneOf, wordOf } from "../tones.ts";

/**
 * `toReversed` makes a new array, so the parent's list, which other parts of the screen also
 * count, keeps its order. A certificate without anonymised fields joins to an empty string, and
 * the `||` turns that into a dash.
 */
export const CertificatesTab = ({ certificates }: { certificates: readonly ErasureCertificate[] }) => (
  <Sheet>
    <DataTable
      label="Erasure certificates"
      rows={certificates.toReversed()}
      keyOf={({ certificateId }) => certificateId}
      empty={
        <EmptyText hint="Each erasure ends with a certificate whose seal breaks when anybody changes it.">
          Nothing has been erased yet.
        </EmptyText>
      }
      columns={[
        { key: "at", label: "Time", tight: true, phone: "time", cell: ({ executedAt }) => rowTime(executedAt) },
        { key: "id", label: "Certificate", phone: "name", cell: ({ certificateId }) => <b>{certificateId}</b> },
        { key: "records", label: "Records", cell: ({ recordReferences }) => recordReferences.join(", ") },
        { key: "gone", label: "Anonymised", cell: ({ anonymizedFields }) => anonymizedFields.join(", ") || "–" },
        { key: "by", label: "By", cell: ({ executedBy }) => executedBy },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // Colour and wording both come from the same status, so they can't drift apart.
          cell: ({ status }) => <StateBadge tone={toneOf(status)}>{wordOf(status)}</StateBadge>,
        },
      ]}
    />
  </Sheet>
);
