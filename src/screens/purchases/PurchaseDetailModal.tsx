import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { type PurchaseDraft, type PurchaseLineItem, purchaseEngine } from "../../engines/purchases/index.ts";
import { dateTimeText, dayText } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { formatInr } from "../../shared/money.ts";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { RecordPanel } from "../../ui/kit/layers/RecordPanel.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { plain } from "./amounts.ts";
import styles from "./Purchases.module.css";
import { statusTones } from "./statuses.ts";

interface PurchaseDetailModalProps {
  draft: PurchaseDraft;
  onOpenPreview(): void;
  onClose(): void;
}

/** A stored purchase in full: whom it is from, its lines, and who did what with it. */
export function PurchaseDetailModal({ draft, onOpenPreview, onClose }: PurchaseDetailModalProps) {
  const logs = purchaseEngine.getPurchaseAuditLogs(draft.businessId, draft.id);
  return (
    <RecordPanel
      label="Purchase"
      title={draft.purchaseNumber}
      beside={<StateBadge tone={statusTones[draft.status]}>{draft.status}</StateBadge>}
      line={`Supplier: ${draft.supplier.supplierName} | Date: ${dayText(draft.purchaseDate)}`}
      tools={
        <Button variant="default" leftSection={<Printer size={18} aria-hidden />} onClick={onOpenPreview}>
          Preview / Print
        </Button>
      }
      tabs={[
        { value: "overview", label: "Overview & Supplier", content: () => <Overview draft={draft} /> },
        {
          value: "items",
          label: `Line Items (${draft.items.length})`,
          content: () => <DataTable label="Line Items" columns={columns} rows={draft.items} keyOf={({ id }) => id} />,
        },
        {
          value: "audit",
          label: `Audit Logs (${logs.length})`,
          content: () =>
            logs.length === 0 ? (
              <p>No audit logs recorded for this draft.</p>
            ) : (
              <ul className={styles.cards}>
                {logs.map((log) => (
                  <li key={log.id}>
                    <b>{log.action}</b> <small>{dateTimeText(log.timestamp)}</small>
                    <span>{log.details}</span>
                    <small>
                      Actor: {log.actorUserName} ({log.actorUserId})
                    </small>
                  </li>
                ))}
              </ul>
            ),
        },
        ...(isDemonstrationBusiness(draft.businessId)
          ? [{ value: "cascades", label: "Finalization Cascades", content: Cascades }]
          : []),
      ]}
      footer={
        <div className={styles.foot}>
          Last updated on {dateTimeText(draft.updatedAt)}
          <Button variant="default" onClick={onClose}>
            Close Detail Window
          </Button>
        </div>
      }
      onClose={onClose}
    />
  );
}

function Overview({ draft }: { draft: PurchaseDraft }) {
  const { supplier } = draft;
  return (
    <>
      <PageTitle section title="Supplier Snapshot" />
      <Details
        items={[
          ["Name", supplier.companyName || supplier.supplierName],
          ["Code: ", supplier.supplierCode],
          ["Mobile: ", supplier.mobile],
          ...(supplier.gstin ? [["GSTIN: ", supplier.gstin] as const] : []),
          ...(supplier.address ? [["Address: ", supplier.address] as const] : []),
        ]}
      />
      <PageTitle section title="Purchase Reference" />
      <Details
        items={[
          ["Supplier Invoice #: ", draft.supplierInvoiceNumber || "N/A"],
          ["Purchase Date: ", dayText(draft.purchaseDate)],
          ["Payment Terms: ", draft.paymentTerms],
          ["Credit Days: ", `${draft.creditDays} Days`],
          ...(draft.dueDate ? [["Due Date: ", dayText(draft.dueDate)] as const] : []),
        ]}
      />
      <PageTitle section title="Financial Totals Breakdown" />
      <Details
        items={[
          ["Subtotal", plain(draft.subtotal)],
          ["Total Discount", plain(draft.totalDiscount)],
          ["Tax Total", plain(draft.taxTotal)],
          ["Grand Total", formatInr(draft.grandTotal, "paise")],
        ]}
      />
    </>
  );
}

const columns: Column<PurchaseLineItem>[] = [
  { key: "name", label: "Product Name", phone: "name", cell: ({ productName }) => <b>{productName}</b> },
  { key: "sku", label: "SKU", phone: "hidden", cell: ({ sku }) => sku },
  { key: "qty", label: "Qty", number: true, tight: true, cell: ({ quantity, unit }) => `${quantity} ${unit}` },
  { key: "cost", label: "Unit Cost", number: true, cell: ({ unitCost }) => plain(unitCost) },
  {
    key: "discount",
    label: "Discount",
    number: true,
    phone: "hidden",
    cell: ({ discountAmount }) => plain(discountAmount),
  },
  {
    key: "taxable",
    label: "Taxable",
    number: true,
    phone: "hidden",
    cell: ({ taxableAmount }) => plain(taxableAmount),
  },
  { key: "rate", label: "Tax Rate", number: true, cell: ({ taxRate }) => `${taxRate}%` },
  {
    key: "total",
    label: "Line Total",
    number: true,
    phone: "amount",
    cell: ({ lineTotal }) => <b>{plain(lineTotal)}</b>,
  },
];

const cascades = [
  [
    "1. Inventory Stock Inward",
    "Product stock quantities will automatically increase by purchase quantities with batch cost recording.",
  ],
  [
    "2. Supplier Ledger Credit",
    "Creates supplier payable ledger entry increasing total payable balance by grand total.",
  ],
  ["3. Payment Voucher & Cash Out", "Paid amounts will deduct cash/bank balance and record supplier payment vouchers."],
  [
    "4. Outbox Events & Audit",
    "Staged event logs (`PURCHASE_COMPLETED`) dispatched for background accounting reconciliation.",
  ],
] as const;

const Cascades = () => (
  <>
    <PageTitle
      section
      title="Phase 8B Pending Finalization Cascades"
      badge={<StateBadge>PHASE 8B</StateBadge>}
      line="The following financial and inventory postings are prepared in Phase 8A and will be executed atomically during Phase 8B finalization:"
    />
    <ul className={styles.cards}>
      {cascades.map(([title, text]) => (
        <li key={title}>
          <b>{title}</b> <StateBadge>Phase 8B</StateBadge>
          <span>{text}</span>
        </li>
      ))}
    </ul>
  </>
);
