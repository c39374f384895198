import { Button } from "@mantine/core";
import { Download, Plus, Undo2 } from "lucide-react";
import { useState } from "react";
import { khataLines } from "../../../engines/account/khata.ts";
import type { Person } from "../../../engines/account/people.ts";
import { receivablesEngine } from "../../../engines/receivables/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import { toLocalDateKey } from "../../../shared/days.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import { type CustomerLedgerEntry, customerEngine } from "../../../utils/customerEngine/index.ts";
import { AdjustmentDialog } from "../parties/AdjustmentDialog.tsx";
import { breakable, descriptionColumn, EntryType, moneyColumns } from "../parties/ledgerColumns.tsx";
import { ReversalDialog } from "../parties/ReversalDialog.tsx";
import type { KhataActor } from "../parties/types.ts";

/** Every line of the khata, with the way to write one by hand and to undo one. */
export function CustomerLedger({ customer, user }: { customer: Person; user: KhataActor }) {
  const { businessId, id } = customer;
  const entries = khataLines(businessId, id);
  const [isAdjusting, setAdjusting] = useState(false);
  const [reversed, setReversed] = useState<CustomerLedgerEntry>();

  const exportCsv = () =>
    downloadText(
      `${customer.customerCode || customer.name}_Ledger_${nowIso().slice(0, 10)}.csv`,
      customerEngine.exportCustomerLedgerCsv(businessId, id, entries),
    );
  const reverse = (entry: CustomerLedgerEntry, reason: string) =>
    isReceipt(entry)
      ? receivablesEngine
          .reverseAndSave(businessId, entry.referenceId, reason, user)
          .then(({ success, message }) => (success ? undefined : message))
      : customerEngine.reverseCustomerLedgerEntry(businessId, user, entry.id, reason);

  return (
    <section>
      <PageTitle
        section
        title="Transactional Customer Ledger"
        line="Immutable ledger entries derived directly from financial movements"
      >
        <Button variant="default" leftSection={<Download size={18} aria-hidden />} onClick={exportCsv}>
          Export CSV
        </Button>
        {customer.office && (
          <Button
            // Where money is due, the red step stands at the foot.
            variant={customer.netOutstanding > 0 ? "default" : "filled"}
            leftSection={<Plus size={18} aria-hidden />}
            onClick={() => setAdjusting(true)}
          >
            Record Adjustment
          </Button>
        )}
      </PageTitle>
      <DataTable
        label="Customer Ledger"
        columns={columnsOf(canBeReversed(businessId, customerEngine.getCustomerLedger(businessId, id)), setReversed)}
        rows={entries}
        keyOf={(entry) => entry.id}
        empty={<EmptyText>No ledger entries found for this customer.</EmptyText>}
      />
      {isAdjusting && (
        <AdjustmentDialog
          title="Record Manual Ledger Adjustment"
          directions={[
            { value: "DEBIT", label: "DEBIT (Increases Receivable / Customer owes us)" },
            { value: "CREDIT", label: "CREDIT (Increases Advance / Decreases Receivable)" },
          ]}
          labels={{ amount: "Amount (₹ INR)", reason: "Reason / Description" }}
          placeholders={{ reason: "e.g. Bad debt adjustment or manual discount correction" }}
          saveLabel="Post Adjustment"
          onSave={({ amount, direction, reason }) =>
            customerEngine.recordCustomerLedgerAdjustment(businessId, user, id, amount, direction, reason)
          }
          onClose={() => setAdjusting(false)}
        />
      )}
      {reversed && (
        <ReversalDialog
          title="Immutable Ledger Entry Reversal"
          text="This will post a counter-entry into the ledger to cancel out the selected record while preserving full audit history."
          onSave={(reason) => reverse(reversed, reason)}
          onClose={() => setReversed(undefined)}
        />
      )}
    </section>
  );
}

/** What a collection booked: undoing it opens its invoices again, too. */
const isReceipt = ({ referenceId }: CustomerLedgerEntry): boolean => referenceId.startsWith("pay_coll_");

/** An entry is undone once, and a payment as long as its collection stands. */
function canBeReversed(businessId: string, entries: readonly CustomerLedgerEntry[]) {
  const undone = new Set(entries.map(({ reversesEntryId }) => reversesEntryId));
  const payments = new Set(receivablesEngine.getPaymentCollections(businessId).map(({ id }) => id));
  // What stands at the counter is put right there.
  const own = new Set(entries.map(({ id }) => id));
  return (entry: CustomerLedgerEntry): boolean =>
    own.has(entry.id) &&
    (isReceipt(entry) ? payments.has(entry.referenceId) : entry.entryType !== "REVERSAL" && !undone.has(entry.id));
}

const columnsOf = (
  isOpen: (entry: CustomerLedgerEntry) => boolean,
  onReverse: (entry: CustomerLedgerEntry) => void,
): Column<CustomerLedgerEntry>[] => [
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ entryDate }) => toLocalDateKey(entryDate) },
  { key: "ref", label: "Ref ID", phone: "name", cell: ({ referenceId }) => <b>{breakable(referenceId)}</b> },
  { key: "type", label: "Type", phone: "hidden", cell: (entry) => <EntryType entry={entry} /> },
  descriptionColumn(),
  ...moneyColumns<CustomerLedgerEntry>(["Debit (₹)", "Credit (₹)", "Running Bal"], "credit"),
  {
    key: "tools",
    label: "Action",
    phone: "tools",
    cell: (entry) =>
      isOpen(entry) && (
        <IconTool label="Reverse Entry" of={entry.referenceId} icon={Undo2} onClick={() => onReverse(entry)} />
      ),
  },
];
