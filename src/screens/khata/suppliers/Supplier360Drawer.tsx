/** One supplier in full: what the shop owes, every line of the khata, and the way to put a line right by hand. */
import { Button } from "@mantine/core";
import { Building2, Plus, Undo2, User } from "lucide-react";
import { useState } from "react";
import { SUPPLIER_EVENTS, supplierLines } from "../../../engines/account/supplierKhata.ts";
import { type Creditor, findSupplier, payAndSave, takeBackPayment } from "../../../engines/account/suppliers.ts";
import { type Supplier, type SupplierLedgerEntry, supplierEngine } from "../../../engines/suppliers/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { dateTimeText, dmy } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { creditLimitText } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { CollectForm } from "../../../ui/khata/CollectForm.tsx";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { RecordPanel } from "../../../ui/kit/layers/RecordPanel.tsx";
import { type Column, DataTable, nameColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paperNumber } from "../../../utils/parties/khata.ts";
import type { PartyActor } from "../../../utils/parties/types.ts";
import { AdjustmentDialog } from "../parties/AdjustmentDialog.tsx";
import { AuditTrail } from "../parties/AuditTrail.tsx";
import { breakable, descriptionColumn, moneyColumns } from "../parties/ledgerColumns.tsx";
import { PartyTools } from "../parties/PartyTools.tsx";
import { ReversalDialog } from "../parties/ReversalDialog.tsx";
import { SupplierPurchases } from "./SupplierPurchases.tsx";

interface Supplier360DrawerProps {
  businessId: string;
  supplierId: string;
  user: PartyActor;
  onEdit(supplier: Supplier): void;
  /** Archives, or brings back who is archived. */
  onArchive(supplier: Supplier): void;
  onClose(): void;
}

export function Supplier360Drawer({ businessId, supplierId, user, ...props }: Supplier360DrawerProps) {
  const { supplier, ledger, logs } = useStore(
    () => ({
      supplier: findSupplier(businessId, supplierId),
      ledger: supplierLines(businessId, supplierId),
      logs: supplierEngine.getSupplierAuditLogs(businessId, supplierId),
    }),
    SUPPLIER_EVENTS,
  );
  const [isPaying, setPaying] = useState(false);
  if (!supplier) return null;
  const { name, companyName, supplierCode, supplierType, groupName, status, netOutstanding: net } = supplier;
  return (
    <>
      <RecordPanel
        label="Supplier"
        title={name}
        beside={
          <>
            {supplierCode} <StateBadge tone={status === "ACTIVE" ? "green" : "yellow"}>{status}</StateBadge>
          </>
        }
        line={`${companyName && `${companyName} • `}Group: ${groupName || "General Supplier"} • Type: ${supplierType}`}
        icon={supplierType === "BUSINESS" ? <Building2 size={20} /> : <User size={20} />}
        tools={
          <PartyTools
            isArchived={status === "ARCHIVED"}
            onEdit={() => props.onEdit(supplier)}
            // Whom only the vendor khata knows leaves the list there.
            onArchive={supplier.office && (() => props.onArchive(supplier))}
          />
        }
        tabs={[
          { value: "profile", label: "Profile & Contact", content: () => <Profile supplier={supplier} /> },
          {
            value: "ledger",
            label: `Supplier Ledger (${ledger.length})`,
            content: () => <Ledger supplier={supplier} entries={ledger} user={user} />,
          },
          {
            value: "audit",
            label: `Audit Trail (${logs.length})`,
            content: () => (
              <section>
                <PageTitle section compact title="Chronological Audit Log" />
                <AuditTrail
                  logs={logs}
                  timeOf={({ timestamp }) => dateTimeText(timestamp)}
                  empty="No audit records found."
                />
              </section>
            ),
          },
          {
            value: "purchases",
            label: isDemonstrationBusiness(businessId) ? "Purchase History (Phase 7)" : "Purchase History",
            content: () => <SupplierPurchases supplier={supplier} />,
          },
        ]}
        footer={
          net > 0 && (
            <TotalsBox inline total={net} label="Net Outstanding" note="Payable (We owe supplier)">
              <MainButton onClick={() => setPaying(true)}>Supplier ko paise dein</MainButton>
            </TotalsBox>
          )
        }
        onClose={props.onClose}
      />
      {isPaying && <PaySupplier supplier={supplier} user={user} onClose={() => setPaying(false)} />}
    </>
  );
}

/** The money leaves drawer or bank, and the khata says so. */
function PaySupplier({ supplier, user, onClose }: { supplier: Creditor; user: PartyActor; onClose(): void }) {
  const { businessId, id, name, due } = supplier;
  const toast = useToast();
  return (
    <Dialog title={`${name} ko payment`} subtitle="Sabse purana udhaar pehle utarta hai." onClose={onClose}>
      <CollectForm
        due={Math.max(0, due)}
        cap
        note
        modeLabels={{ CASH: "Cash (Galla −₹)", UPI: "UPI / Bank" }}
        texts={{ due: "Inko dena hai:", amount: "Kitna diya (₹)", save: (amount) => `${formatInr(amount)} diya` }}
        onSave={async ({ amount, mode, note }) => {
          const answer = await payAndSave(businessId, id, due, { amount, method: mode, note }, user);
          if (!answer.success) return answer.error;
          toast.success(`${name} ko ${formatInr(amount)} diye. Khata utar gaya.`);
          onClose();
        }}
      />
    </Dialog>
  );
}

function Profile({ supplier }: { supplier: Supplier }) {
  const { netOutstanding: net, creditLimit, address, city, state, postalCode, country } = supplier;
  const available = Math.max(0, creditLimit - Math.max(0, net));
  return (
    <>
      <StatStrip label="Supplier" small={useNarrow() ? undefined : "row"}>
        <StatCard
          label="Net Outstanding"
          value={formatInr(Math.abs(net))}
          lines={[net > 0 ? "Payable (We owe supplier)" : net < 0 ? "Advance Paid" : "Zero Balance"]}
          tone={net > 0 ? "due" : net < 0 ? "paid" : "plain"}
        />
        <StatCard
          label="Credit Limit"
          value={creditLimitText(creditLimit)}
          lines={[`${supplier.creditDays} Days Payment Window`]}
        />
        <StatCard
          label="Available Credit"
          value={creditLimit > 0 ? formatInr(available) : "Unlimited"}
          lines={["Remaining limit for purchases"]}
        />
        <StatCard
          label="Opening Balance"
          value={formatInr(supplier.openingBalance)}
          lines={[supplier.openingBalanceType]}
        />
      </StatStrip>
      <section>
        <PageTitle section compact title="Contact Information" />
        <Details
          items={[
            ["Contact Person", supplier.contactPerson || "N/A"],
            ["Primary Mobile", supplier.mobile],
            ...(supplier.alternateMobile ? [["Alternate Phone", supplier.alternateMobile] as const] : []),
            ["Email Address", supplier.email || "N/A"],
            ["Address", [address, city, state, postalCode, country].filter(Boolean).join(", ") || "N/A"],
          ]}
        />
      </section>
      <section>
        <PageTitle section compact title="GST & Tax Registration" />
        <Details
          items={[
            ["GSTIN", supplier.gstin || "UNREGISTERED"],
            ["Tax Reg Type", supplier.taxRegistrationType || "N/A"],
            ["Supplier Group", supplier.groupName || "General"],
            ["Supplier Type", supplier.supplierType],
            ["Created Date", dmy(supplier.createdAt)],
          ]}
        />
      </section>
      {supplier.linkedCustomerId && (
        <section>
          <PageTitle section compact title="Linked Customer Account" />
          <p>
            This vendor also operates as a Customer (Customer Account ID: {supplier.linkedCustomerId}). Financial
            ledgers remain strictly independent.
          </p>
        </section>
      )}
      {supplier.notes && (
        <section>
          <PageTitle section compact title="Vendor Notes & Reminders" />
          <p>{supplier.notes}</p>
        </section>
      )}
    </>
  );
}

function Ledger({ supplier, entries, user }: { supplier: Creditor; entries: SupplierLedgerEntry[]; user: PartyActor }) {
  const [isPosting, setPosting] = useState(false);
  const [wrong, setWrong] = useState<SupplierLedgerEntry>();
  return (
    <section>
      <PageTitle
        section
        title="Immutable Supplier Transaction Ledger"
        line="Source of truth financial record. Credit increases Payable; Debit decreases Payable."
      >
        {supplier.office && (
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setPosting(true)}>
            Manual Ledger Entry
          </Button>
        )}
      </PageTitle>
      <DataTable
        label="Supplier Ledger"
        columns={columnsOf(entries, setWrong)}
        rows={entries}
        keyOf={({ id }) => id}
        empty={<EmptyText>No ledger entries found for this supplier.</EmptyText>}
      />
      {wrong && (
        <ReversalDialog
          title={`Take back the payment of ${formatInr(wrong.debit)}?`}
          text="The money returns to the purse it left, today, and the supplier is owed it again."
          onSave={(reason) => {
            const answer = takeBackPayment(supplier.businessId, wrong.referenceId, reason, user);
            return answer.success ? undefined : answer.error;
          }}
          onClose={() => setWrong(undefined)}
        />
      )}
      {isPosting && (
        <AdjustmentDialog
          title="Post Manual Ledger Entry"
          directions={[
            { value: "CREDIT", label: "CREDIT (Increases Payable - We owe supplier more)" },
            { value: "DEBIT", label: "DEBIT (Decreases Payable - We paid / returned goods)" },
          ]}
          labels={{ amount: "Amount (₹)", reference: "Reference ID / Voucher #", reason: "Description / Reason" }}
          placeholders={{
            reference: "e.g. VOUCH-2026-901",
            reason: "Provide detailed justification for this ledger adjustment...",
          }}
          saveLabel="Post Entry"
          onSave={({ amount, direction, reference, reason }) =>
            supplierEngine.postSupplierLedgerEntry(supplier.businessId, user, {
              supplierId: supplier.id,
              entryType: direction === "CREDIT" ? "ADJUSTMENT_CREDIT" : "ADJUSTMENT_DEBIT",
              referenceType: "MANUAL_ADJUSTMENT",
              referenceId: reference.trim() || `ADJ-${String(nowMs()).slice(-6)}`,
              credit: direction === "CREDIT" ? amount : 0,
              debit: direction === "DEBIT" ? amount : 0,
              description: reason,
            })
          }
          onClose={() => setPosting(false)}
        />
      )}
    </section>
  );
}

const sideOf = (balance: number): string => (balance > 0 ? " CR" : balance < 0 ? " DR" : "");

/** Vendor vouchers are undone in the vendor khata, where their goods stand. */
const columnsOf = (
  entries: readonly SupplierLedgerEntry[],
  onTakeBack: (entry: SupplierLedgerEntry) => void,
): Column<SupplierLedgerEntry>[] => {
  const taken = new Set(entries.map(({ referenceId }) => referenceId));
  const canBeTakenBack = ({ referenceId }: SupplierLedgerEntry) =>
    referenceId.startsWith("pay_sup") && !taken.has(`REV-${referenceId}`);
  return [
    ...columns,
    {
      key: "tools",
      label: "",
      phone: "tools",
      cell: (entry) =>
        canBeTakenBack(entry) && (
          <IconTool label="Take Back" of={entry.referenceId} icon={Undo2} onClick={() => onTakeBack(entry)} />
        ),
    },
  ];
};

const columns: readonly Column<SupplierLedgerEntry>[] = [
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ entryDate }) => entryDate },
  nameColumn("type", "Type & Ref", ({ entryType, referenceId }) => [
    breakable(entryType),
    breakable(paperNumber(referenceId)),
  ]),
  descriptionColumn(),
  ...moneyColumns<SupplierLedgerEntry>(
    ["Debit (Paid/Return)", "Credit (Payable)", "Running Balance"],
    "debit",
    "-",
    ({ runningBalance }) => `${formatInr(Math.abs(runningBalance))}${sideOf(runningBalance)}`,
  ),
];
