/*
 * Renders a purchase draft as a paper-like document inside a dialog. Everything shown comes from
 * the one draft passed in, except the buyer block, which is read from the business profile by the
 * draft's business id. The draft's status and whether the business is a demonstration one decide
 * the subtitle, the badge and the closing note. Nothing here changes the draft; saving is handed
 * back to the caller. Amounts are formatted as stored, and the only arithmetic is taking the sign
 * off the round-off.
 */
import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { useRef } from "react";
import type { PurchaseDraft, PurchaseLineItem } from "../../engines/purchases/index.ts";
import { oneLineAddress } from "../../shared/address.ts";
import { dateTimeText, dayText } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { formatInr } from "../../shared/money.ts";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { printPart } from "../../ui/kit/hooks/usePrinting.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { Sums } from "../../ui/kit/layers/EditorPage.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { plain } from "./amounts.ts";
import styles from "./Purchases.module.css";
import { productCell } from "./productCell.tsx";

interface PurchasePreviewModalProps {
  draft: PurchaseDraft;
  /** Offered while the purchase is still being typed. */
  onSaveDraft?(): void;
  /**
   * Runs from the close button, from the dialog itself and straight after the save callback.
   */
  onClose(): void;
}

/**
 * Any status other than these two counts as still open, so the badge reads DRAFT PREPARATION and
 * the hints about finalizing appear. A newly added status would be treated as open until it is
 * listed here.
 */
const isOver = ({ status }: PurchaseDraft): boolean => status === "COMPLETED" || status === "CANCELLED";

/** The purchase as a document, buyer and supplier side by side. */
export function PurchasePreviewModal({ draft, onSaveDraft, onClose }: PurchasePreviewModalProps) {
  // Marks the part to print. The ref sits on the dialog's body, so the title, the buttons and the
  // "Created by" footer stay outside the element given to printPart. It is read at click time,
  // when the element has been mounted.
  const paper = useRef<HTMLDivElement>(null);
  return (
    <Dialog
      title="Purchase Transaction Preview"
      subtitle={
        isDemonstrationBusiness(draft.businessId)
          ? "Official transaction document preview prior to Phase 8B finalization"
          : !isOver(draft) && "Finalize se pehle ek baar dekh lein"
      }
      width={940}
      tools={
        <Button
          variant="default"
          leftSection={<Printer size={18} aria-hidden />}
          onClick={() => printPart(paper.current)}
        >
          Print Preview
        </Button>
      }
      onClose={onClose}
      footer={
        <>
          <span className={styles.footText}>
            Created by {draft.createdByUserName} on {dateTimeText(draft.createdAt)}
          </span>
          <Button variant="default" onClick={onClose}>
            Close Preview
          </Button>
          {onSaveDraft && (
            <Button
              onClick={() => {
                // The save callback goes first: if it throws, the close below is not reached and
                // the preview stays open.
                onSaveDraft();
                onClose();
              }}
            >
              Confirm & Save Purchase Draft
            </Button>
          )}
        </>
      }
    >
      <div ref={paper} className={styles.paper}>
        <div>
          <StateBadge>{isOver(draft) ? draft.status : "DRAFT PREPARATION"}</StateBadge>
        </div>
        <Parties draft={draft} />
        <Details
          items={[
            ["Tolvenu Purchase #", draft.purchaseNumber],
            ["Supplier Invoice Ref #", draft.supplierInvoiceNumber || "N/A"],
            ["Purchase Date", dayText(draft.purchaseDate)],
            [
              "Payment Terms",
              draft.paymentTerms === "CREDIT" ? `CREDIT (${draft.creditDays} Days)` : draft.paymentTerms,
            ],
          ]}
        />
        <DataTable
          label="Lines"
          columns={columns}
          rows={draft.items.map((item, at) => ({ ...item, number: at + 1 }))}
          keyOf={({ id }) => id}
          pageSize={1000}
        />
        <div className={styles.sides}>
          <Notes draft={draft} />
          <Totals draft={draft} />
        </div>
      </div>
    </Dialog>
  );
}

/**
 * Each side falls back separately when data is absent: the buyer from legal name to business name
 * to a placeholder, the supplier from company name to supplier name. GSTIN lines, and the buyer's
 * address line, disappear when empty instead of leaving a bare label.
 */
function Parties({ draft: { businessId, supplier } }: { draft: PurchaseDraft }) {
  const profile = getBusinessProfile(businessId);
  // The second address line and the postal code are blanked before formatting, so neither can show
  // up in the street text; the postal code is added separately below. A missing profile is
  // harmless here, because spreading undefined adds no fields.
  const street = oneLineAddress({ ...profile?.address, addressLine2: "", postalCode: "" });
  // Empty parts are dropped before joining, so no stray dash is left. A street of "12 Lake Road,
  // Pune" with code 411001 gives "12 Lake Road, Pune - 411001"; with no code, only the street
  // remains.
  const place = [street, profile?.address?.postalCode].filter(Boolean).join(" - ");
  const gstin = profile?.taxSettings?.gstin;
  return (
    <div className={styles.sides}>
      <address>
        <small>Buyer / Billed To</small>
        <b>{profile?.legalBusinessName || profile?.businessName || "Your Business Name"}</b>
        {place && <span>{place}</span>}
        {gstin && <span>GSTIN: {gstin}</span>}
      </address>
      <address>
        <small>Supplier / Vendor</small>
        <b>{supplier.companyName || supplier.supplierName}</b>
        <span>{supplier.address || "Address on record"}</span>
        <span>Code: {supplier.supplierCode}</span>
        <span>Mobile: {supplier.mobile}</span>
        {supplier.gstin && <span>GSTIN: {supplier.gstin}</span>}
      </address>
    </div>
  );
}

/**
 * The row's number field is the 1-based position added when the rows are built, not something
 * stored on the line; it is unrelated to the column option also called number. Being a module
 * constant declared below the component is fine, since it is read only when rendering.
 */
const columns: Column<PurchaseLineItem & { number: number }>[] = [
  { key: "number", label: "#", phone: "hidden", cell: ({ number }) => number },
  { key: "name", label: "Product Description", phone: "name", cell: productCell },
  { key: "qty", label: "Qty / Unit", number: true, tight: true, cell: ({ quantity, unit }) => `${quantity} ${unit}` },
  { key: "cost", label: "Unit Cost", number: true, cell: ({ unitCost }) => plain(unitCost) },
  {
    key: "discount",
    label: "Discount",
    number: true,
    phone: "hidden",
    // A discount of zero shows a dash, so only lines that really carry one show a figure.
    cell: ({ discountAmount }) => (discountAmount > 0 ? plain(discountAmount) : "-"),
  },
  {
    key: "taxable",
    label: "Taxable",
    number: true,
    phone: "hidden",
    cell: ({ taxableAmount }) => plain(taxableAmount),
  },
  { key: "rate", label: "GST Rate", number: true, cell: ({ taxRate }) => `${taxRate}%` },
  {
    key: "total",
    label: "Line Total",
    number: true,
    phone: "amount",
    cell: ({ lineTotal }) => <b>{plain(lineTotal)}</b>,
  },
];

/**
 * The two note paragraphs appear independently, each only when it has text. The last paragraph
 * depends on the business: a demonstration business gets its text whatever the status, while
 * others see the reminder only until the purchase is completed or cancelled.
 */
const Notes = ({ draft }: { draft: PurchaseDraft }) => (
  <div className={styles.notes}>
    {draft.notes && (
      <p>
        <b>Notes / Instructions</b>
        {draft.notes}
      </p>
    )}
    {draft.internalNotes && (
      <p>
        <b>Internal Reference Notes</b>
        {draft.internalNotes}
      </p>
    )}
    {isDemonstrationBusiness(draft.businessId) ? (
      <p>
        <b>Phase 8A Prepared Transaction</b>
        Saving this draft prepares the purchase details safely. Final inventory stock inward, supplier ledger entries,
        and accounts payable postings will be executed during Phase 8B atomic finalization.
      </p>
    ) : (
      !isOver(draft) && <p>Stock, supplier ka khata aur payment Finalize karne par hi badalte hain.</p>
    )}
  </div>
);

/**
 * Builds the rows in reading order, from gross subtotal down to the grand total. Optional rows are
 * spread in as either a filled or an empty array, so a row that doesn't apply vanishes without
 * disturbing the order.
 */
function Totals({ draft }: { draft: PurchaseDraft }) {
  const { roundOff } = draft;
  // An inter-state purchase shows a single IGST row; otherwise the tax is shown as two rows, CGST
  // and SGST. The flag alone decides, not which totals are non-zero.
  const tax: [string, string][] = draft.isInterState
    ? [["IGST (Inter-State Tax)", plain(draft.igstTotal)]]
    : [
        ["CGST (Central Tax)", plain(draft.cgstTotal)],
        ["SGST (State Tax)", plain(draft.sgstTotal)],
      ];
  // Round-off is skipped at zero and otherwise gets an explicit sign with the absolute value
  // behind it: -0.4 becomes a minus followed by the text for 0.4. Paid and outstanding amounts are
  // listed for PARTIAL terms only.
  const rows: [string, string][] = [
    ["Subtotal (Gross Item Total)", plain(draft.subtotal)],
    ...(draft.totalDiscount > 0 ? ([["Total Discount", `-${plain(draft.totalDiscount)}`]] as [string, string][]) : []),
    ["Taxable Amount", plain(draft.taxableAmount)],
    ...tax,
    ...(roundOff
      ? ([["Round Off", `${roundOff > 0 ? "+" : "-"}${plain(Math.abs(roundOff))}`]] as [string, string][])
      : []),
    ["Grand Total", formatInr(draft.grandTotal, "paise")],
    ...(draft.paymentTerms === "PARTIAL"
      ? ([
          ["Paid Amount", plain(draft.paidAmount)],
          ["Outstanding Payable", plain(draft.outstandingAmount)],
        ] as [string, string][])
      : []),
  ];
  return <Sums items={rows} />;
}
