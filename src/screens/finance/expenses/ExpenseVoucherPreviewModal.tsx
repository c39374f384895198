import { Button } from "@mantine/core";
import type { ExpenseDraft } from "../../../engines/expenses/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import styles from "./Expenses.module.css";

interface ExpenseVoucherPreviewModalProps {
  isOpen: boolean;
  draft?: ExpenseDraft | undefined;
  onConfirm?(): void;
  isSubmitting?: boolean;
  onClose(): void;
}

const paise = (amount: number) => formatInr(amount, "paise");

/** The voucher as it is going to stand in the books, before anything is saved. */
export function ExpenseVoucherPreviewModal({
  isOpen,
  draft,
  onConfirm,
  isSubmitting = false,
  onClose,
}: ExpenseVoucherPreviewModalProps) {
  if (!isOpen || !draft) return null;
  const { payee, recurringConfig, attachments } = draft;
  return (
    <Dialog
      title={
        <>
          Expense Voucher Preview <StateBadge>{draft.status}</StateBadge>
        </>
      }
      subtitle={`${draft.expenseNumber} • Draft Review`}
      width={640}
      onClose={onClose}
      leaveLabel="Close Preview"
      footer={
        onConfirm && (
          <Button disabled={isSubmitting} onClick={onConfirm}>
            {isSubmitting ? "Saving Draft..." : "Confirm & Save Draft"}
          </Button>
        )
      }
    >
      <div className={styles.block}>
        <section className={styles.block}>
          <h3>{draft.title}</h3>
          {draft.description && <p className={styles.hint}>{draft.description}</p>}
          <Details
            items={[
              ["Category", draft.categoryName],
              ["Expense Date", draft.expenseDate],
              ["Reference No.", draft.referenceNumber || "N/A"],
              ["Due Date", draft.dueDate || "Immediate"],
            ]}
          />
        </section>
        {payee && (
          <section className={styles.block}>
            <h3>Payee / Vendor Information</h3>
            <Details
              items={[
                ["Payee Name", [payee.payeeName, payee.companyName].filter(Boolean).join(" · ")],
                [
                  "Contact & Location",
                  [payee.mobile || "No mobile", payee.state && `State: ${payee.state}`].filter(Boolean).join(" · "),
                ],
                ...(payee.gstin ? [["GSTIN", payee.gstin] as const] : []),
              ]}
            />
          </section>
        )}
        <section className={styles.block}>
          <h3>Financial Breakdown</h3>
          <VoucherSums voucher={draft} />
        </section>
        <section className={styles.block}>
          <h3>Payment & Settlement Details</h3>
          <Details
            items={[
              ["Payment Method", draft.paymentMethod],
              ["Paid Amount", paise(draft.paidAmount)],
              ["Outstanding", paise(draft.outstandingAmount)],
              ...(draft.paymentReference ? [["Reference: ", draft.paymentReference] as const] : []),
            ]}
          />
        </section>
        {attachments.length > 0 && (
          <section className={styles.block}>
            <h3>Attached Documents ({attachments.length})</h3>
            {attachments.map(({ fileName, fileSize, fileUrl }) => (
              <div key={`${fileName}${fileUrl}`} className={styles.file}>
                <span>{fileName}</span> {(fileSize / 1024).toFixed(1)} KB
              </div>
            ))}
          </section>
        )}
        {recurringConfig && (
          <p className={styles.hint}>
            <b>Recurring Schedule Configured: </b>Repeats {recurringConfig.frequency} starting{" "}
            {recurringConfig.startDate}
          </p>
        )}
        <p className={styles.hint}>
          <b>Draft Voucher Preview: </b>Saving as a draft keeps your Cash/Galla drawer unchanged until you post &
          finalize the voucher.
        </p>
      </div>
    </Dialog>
  );
}

/** How a voucher's total comes about. */
export function VoucherSums({ voucher }: { voucher: ExpenseDraft }) {
  const { discountType, discountValue, discountAmount, taxRate, isTaxExempt, roundOff } = voucher;
  const discount = discountType === "PERCENTAGE" ? `Discount (${discountValue}%)` : "Discount (Fixed)";
  const taxes: [string, number][] = voucher.isInterState
    ? [[`IGST (${voucher.igstRate}%) [Inter-State]`, voucher.igstAmount]]
    : [
        [`CGST (${voucher.cgstRate}%)`, voucher.cgstAmount],
        [`SGST (${voucher.sgstRate}%)`, voucher.sgstAmount],
      ];
  const rows: [string, string][] = [
    ["Gross Amount", paise(voucher.grossAmount)],
    ...(discountAmount > 0 ? [[discount, `- ${paise(discountAmount)}`] as [string, string]] : []),
    ["Taxable Amount", paise(voucher.taxableAmount)],
    ...(isTaxExempt
      ? [["Tax Exempt / Zero Rated", "₹0.00"] as [string, string]]
      : taxRate > 0
        ? taxes.map(([name, amount]) => [name, paise(amount)] as [string, string])
        : []),
    ...(roundOff === 0
      ? []
      : [["Round Off", `${roundOff > 0 ? "+" : "-"} ₹${Math.abs(roundOff).toFixed(2)}`] as [string, string]]),
  ];
  return (
    <dl className={styles.sums}>
      {rows.map(([name, amount]) => (
        <div key={name}>
          <dt>{name}</dt> <dd>{amount}</dd>
        </div>
      ))}
      <div data-total>
        <dt>Grand Total</dt> <dd>{paise(voucher.grandTotal)}</dd>
      </div>
    </dl>
  );
}
