import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { useRef, useState } from "react";
import { SUPPLIER_EVENTS } from "../../engines/account/index.ts";
import { openOfPurchases, paidForPurchases } from "../../engines/account/payables.ts";
import {
  PURCHASES_UPDATED_EVENT,
  type PurchaseInvoice,
  type PurchaseLineItem,
  purchaseEngine,
} from "../../engines/purchases/index.ts";
import { dayText } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { PostingTrace } from "../../ui/kit/figures/PostingTrace.tsx";
import { StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../ui/kit/hooks/useDirectory.ts";
import { printPart } from "../../ui/kit/hooks/usePrinting.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { badgeColumn, type Column, DataTable, rupeeColumn } from "../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../ui/kit/lists/ListRow.tsx";
import styles from "./Purchases.module.css";
import { termsTones } from "./statuses.ts";

const everything = { search: "", terms: "ALL" };

/** The invoices of completed purchases; nothing of them changes any more. */
export function PurchaseInvoicesPanel({ businessId }: { businessId: string }) {
  const [selected, setSelected] = useState<PurchaseInvoice>();
  const list = useDirectory(
    everything,
    ({ search, terms }): { invoices: PurchaseInvoice[]; totalPages?: number } => {
      const term = search.trim().toLowerCase();
      const says = ({
        purchaseInvoiceNumber,
        supplierInvoiceNumber = "",
        purchaseNumber,
        supplierSnapshot,
      }: PurchaseInvoice) =>
        [purchaseInvoiceNumber, supplierInvoiceNumber, purchaseNumber, supplierSnapshot.supplierName].some((text) =>
          text.toLowerCase().includes(term),
        );
      const invoices = purchaseEngine
        .listPurchaseInvoices(businessId)
        .filter((invoice) => (terms === "ALL" || invoice.paymentTerms === terms) && (!term || says(invoice)));
      return { invoices };
    },
    `${PURCHASES_UPDATED_EVENT} ${SUPPLIER_EVENTS}`,
  );
  const { invoices } = list.answer;
  return (
    <Directory
      title="Completed Purchases & Invoices"
      badge={<StateBadge>{invoices.length} Invoices</StateBadge>}
      line="Historically immutable purchase records with server-authoritative audit trace"
      list={list}
      search="Search invoice, supplier..."
      filters={{
        terms: [
          ["ALL", "All Payment Terms"],
          ["CASH", "CASH"],
          ["CREDIT", "CREDIT"],
          ["PARTIAL", "PARTIAL"],
        ],
      }}
      label="Purchase invoices"
      columns={columns(setSelected, openOfPurchases(businessId), paidForPurchases(businessId))}
      rows={invoices}
      keyOf={({ id }) => id}
      onOpen={setSelected}
      empty={{
        text: "No completed purchase invoices found.",
        hint: "Finalize purchase drafts in the Purchase Manager tab to see them here.",
      }}
    >
      {selected && <InvoiceWindow invoice={selected} onClose={() => setSelected(undefined)} />}
    </Directory>
  );
}

const columns = (
  open: (invoice: PurchaseInvoice) => void,
  openOf: (purchaseId: string) => number,
  paidFor: (invoice: PurchaseInvoice) => number,
): Column<PurchaseInvoice>[] => [
  {
    key: "number",
    label: "Purchase Invoice #",
    phone: "beside",
    tight: true,
    cell: ({ purchaseInvoiceNumber }) => purchaseInvoiceNumber,
  },
  { key: "bill", label: "Supplier Invoice", cell: ({ supplierInvoiceNumber }) => supplierInvoiceNumber || "—" },
  {
    key: "supplier",
    label: "Supplier",
    phone: "name",
    cell: ({ supplierSnapshot }) => <b>{supplierSnapshot.supplierName}</b>,
  },
  { key: "date", label: "Date", phone: "time", tight: true, cell: ({ invoiceDate }) => dayText(invoiceDate) },
  badgeColumn("terms", "Terms", ({ paymentTerms }) => [paymentTerms, termsTones[paymentTerms]]),
  rupeeColumn("total", "Grand Total", ({ grandTotal }) => grandTotal, "amount"),
  rupeeColumn("paid", "Paid", (invoice) => paidFor(invoice)),
  rupeeColumn("open", "Outstanding", ({ purchaseId }) => openOf(purchaseId)),
  {
    key: "tools",
    label: "Action",
    phone: "hidden",
    cell: (invoice) => (
      <RowTool
        label="Detail & Trace"
        hint={`Detail & Trace of ${invoice.purchaseInvoiceNumber}`}
        onClick={() => open(invoice)}
      />
    ),
  },
];

function InvoiceWindow({ invoice, onClose }: { invoice: PurchaseInvoice; onClose(): void }) {
  const paper = useRef<HTMLDivElement>(null);
  const trace = purchaseEngine.getPurchaseCascadeTrace(invoice.businessId, invoice.purchaseId);
  const isLineDiscounted = invoice.items.some(({ discountAmount }) => discountAmount > 0);
  const title = `Purchase Invoice #${invoice.purchaseInvoiceNumber}`;
  const line = `Supplier: ${invoice.supplierSnapshot.supplierName} • Date: ${dayText(invoice.invoiceDate)}`;
  return (
    <Dialog
      title={title}
      subtitle={line}
      width={760}
      onClose={onClose}
      leaveLabel="Close"
      footer={
        <Button leftSection={<Printer size={18} aria-hidden />} onClick={() => printPart(paper.current)}>
          Print Purchase Invoice (A4)
        </Button>
      }
    >
      <div ref={paper} className={styles.paper}>
        <header data-print-only="">
          <PageTitle title={title} line={line} />
        </header>
        <StatStrip label="Totals">
          <StatCard label="Subtotal" value={formatInr(invoice.subtotal)} />
          {invoice.totalDiscount > 0 && (
            <StatCard label="Total Discount" value={`−${formatInr(invoice.totalDiscount)}`} />
          )}
          <StatCard label="Tax Total (GST)" value={formatInr(invoice.taxTotal)} />
          <StatCard label="Grand Total" value={formatInr(invoice.grandTotal)} />
          <StatCard
            label="Outstanding Payable"
            value={formatInr(openOfPurchases(invoice.businessId)(invoice.purchaseId))}
          />
        </StatStrip>
        <PageTitle section title="Purchased Line Items" />
        <DataTable
          label="Purchased Line Items"
          columns={lineColumns.filter(({ key }) => key !== "discount" || isLineDiscounted)}
          rows={invoice.items}
          keyOf={({ id }) => id}
          pageSize={1000}
        />
        {trace && (
          <div data-screen-only="">
            <PostingTrace
              title="Complete Diagnostic Financial Cascade Trace"
              items={[
                ["Purchase ID: ", trace.purchaseId],
                ["Purchase Invoice ID: ", trace.invoiceId],
                ["Supplier Ledger Entry ID: ", trace.supplierLedgerEntryId],
                ["Inventory Movement IDs: ", trace.inventoryMovementIds.join(", ")],
                ["Payment IDs: ", trace.paymentIds.join(", ") || "None (CREDIT)"],
                ["Financial Movement IDs: ", trace.financialMovementIds.join(", ") || "None"],
                ["Outbox Event IDs: ", trace.outboxEventIds.join(", ")],
              ]}
            />
          </div>
        )}
      </div>
    </Dialog>
  );
}

const lineColumns: Column<PurchaseLineItem>[] = [
  { key: "name", label: "Item", phone: "name", cell: ({ productName }) => <b>{productName}</b> },
  { key: "qty", label: "Qty", number: true, tight: true, cell: ({ quantity, unit }) => `${quantity} ${unit}` },
  { key: "cost", label: "Unit Cost", number: true, cell: ({ unitCost }) => formatInr(unitCost, "upToThree") },
  {
    key: "discount",
    label: "Discount",
    number: true,
    cell: ({ discountAmount }) => (discountAmount > 0 ? formatInr(discountAmount) : "–"),
  },
  { key: "gst", label: "GST Rate", number: true, cell: ({ taxRate }) => `${taxRate}%` },
  { key: "total", label: "Net Total", number: true, phone: "amount", cell: ({ lineTotal }) => formatInr(lineTotal) },
];
