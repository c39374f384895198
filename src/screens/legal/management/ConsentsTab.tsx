/*
 * Shows how many consents there are and lists a limited number of them. The counts come from the
 * parent, which also uses them in its header, while the rows are read here from the consent
 * engine. Nothing can be changed from this tab.
 */
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { badgeColumn, type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { ConsentEngine, type ConsentRecord, LEGAL_RECORDS_UPDATED_EVENT } from "../../../utils/customerTrust/index.ts";
import { asWords, toneOf } from "../states.ts";

/**
 * Limits the rows only; the counts above the table still cover every consent.
 */
const shownAtMost = 50;

const columns: readonly Column<ConsentRecord>[] = [
  {
    key: "person",
    label: "Who",
    phone: "name",
    // Uses `||`, so an empty email also gives way to the user id.
    cell: ({ userEmail, userId }) => userEmail || userId,
  },
  { key: "what", label: "Agreed to", cell: ({ consentType }) => asWords(consentType) },
  { key: "version", label: "Version", tight: true, cell: ({ policyVersion }) => `v${policyVersion}` },
  { key: "source", label: "Where", cell: ({ source }) => asWords(source) },
  { key: "acceptedAt", label: "Given", tight: true, phone: "time", cell: ({ acceptedAt }) => rowTime(acceptedAt) },
  {
    key: "withdrawnAt",
    label: "Withdrawn",
    tight: true,
    cell: ({ withdrawnAt }) => (withdrawnAt ? rowTime(withdrawnAt) : "–"),
  },
  badgeColumn("status", "Status", ({ status }) => [status, toneOf(status)]),
];

export function ConsentsTab({ stats }: { stats: ReturnType<typeof ConsentEngine.getConsentStats> }) {
  // Cuts off the front of the list without sorting. The note under the table calls these rows the
  // newest, which holds only as long as the engine returns the newest first.
  const consents = useStore(() => ConsentEngine.getAllConsents().slice(0, shownAtMost), LEGAL_RECORDS_UPDATED_EVENT);
  // Most frequent kinds first: counts of 2 for one kind and 5 for another put the second in front.
  // The card shows the number of all kinds but names only the first three.
  const kinds = Object.entries(stats.byType)
    .toSorted(([, a], [, b]) => b - a)
    .map(([type, count]) => `${asWords(type)} ${count}`);
  return (
    <Sheet>
      <StatStrip label="Consents">
        <StatCard label="All consents" value={String(stats.totalConsents)} />
        <StatCard label="In force" value={String(stats.activeAccepted)} />
        <StatCard label="Withdrawn" value={String(stats.withdrawn)} />
        <StatCard label="Kinds" value={String(kinds.length)} lines={[kinds.slice(0, 3).join(", ")]} />
      </StatStrip>
      <DataTable
        label="Consents"
        columns={columns}
        rows={consents}
        keyOf={({ consentId }) => consentId}
        empty={<p>Nobody has agreed to anything yet.</p>}
      />
      {stats.totalConsents > shownAtMost && <p>The newest {shownAtMost} are shown.</p>}
    </Sheet>
  );
}
