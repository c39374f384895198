/** One voucher in full: what it says, what its posting wrote into the books, and who did what to it. */
import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import { type ExpenseDraft, type ExpenseStatus, expenseEngine } from "../../../engines/expenses/index.ts";
import { dateTimeText, dmy } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { RecordPanel } from "../../../ui/kit/layers/RecordPanel.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Expenses.module.css";
import { VoucherSums } from "./ExpenseVoucherPreviewModal.tsx";

interface ExpenseDetailModalProps {
  isOpen: boolean;
  draft?: ExpenseDraft | undefined;
  onClose(): void;
  onCancelDraft?(expenseId: string): void;
  onOpenFinalizeModal?(draft: ExpenseDraft): void;
  onOpenVoidModal?(draft: ExpenseDraft): void;
  onPay?(voucher: ExpenseDraft): void;
}

export const statusTones: Readonly<Record<ExpenseStatus, BadgeTone>> = {
  DRAFT: "yellow",
  PENDING: "yellow",
  COMPLETED: "green",
  CANCELLED: "gray",
  VOIDED: "red",
};

/** Posted, and not yet paid in full. */
export const isDue = ({ status, outstandingAmount }: ExpenseDraft): boolean =>
  status === "COMPLETED" && outstandingAmount > 0;

const paise = (amount: number) => formatInr(amount, "paise");

export function ExpenseDetailModal({ isOpen, draft, onClose, ...actions }: ExpenseDetailModalProps) {
  if (!isOpen || !draft) return null;
  const { businessId, id, status, title, expenseNumber } = draft;
  const payments = expenseEngine.listExpensePayments(businessId, id);
  const movements = expenseEngine.listExpenseFinancialMovements(businessId, id);
  const audit = expenseEngine.listExpenseAuditLogs(businessId, id);
  const isDraft = status === "DRAFT";
  return (
    <RecordPanel
      title={title}
      beside={<StateBadge tone={statusTones[status]}>{status}</StateBadge>}
      line={`${expenseNumber} • Created ${dmy(draft.createdAt)} by ${draft.createdByUserName}`}
      label="Expense"
      onClose={onClose}
      tabs={[
        { value: "overview", label: "Expense Overview", content: () => <Overview voucher={draft} /> },
        {
          value: "financial_cascade",
          label: `Financial Cascade Trace (${payments.length} Payments / ${movements.length} Mvts)`,
          content: () => (
            <PostingTrace
              voucher={draft}
              payments={payments}
              movements={movements}
              onFinalize={actions.onOpenFinalizeModal && (() => actions.onOpenFinalizeModal?.(draft))}
            />
          ),
        },
        {
          value: "audit",
          label: `Audit Trail (${audit.length})`,
          content: () =>
            audit.length === 0 ? (
              <EmptyText>No audit entries recorded for this expense draft.</EmptyText>
            ) : (
              <div>
                {audit.map((entry) => (
                  <ListRow
                    key={entry.id}
                    name={entry.action}
                    details={`${dateTimeText(entry.timestamp)} · ${entry.details} · Actor: ${entry.actorUserName}`}
                    wrapsDetails
                  />
                ))}
              </div>
            ),
        },
      ]}
      footer={
        <div className={styles.keys}>
          {isDraft && actions.onCancelDraft && (
            <Button variant="outline" color="red" onClick={() => actions.onCancelDraft?.(id)}>
              Cancel Draft
            </Button>
          )}
          {status === "COMPLETED" && actions.onOpenVoidModal && (
            <Button variant="outline" color="red" onClick={() => actions.onOpenVoidModal?.(draft)}>
              Void Expense
            </Button>
          )}
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
          {isDraft && actions.onOpenFinalizeModal && (
            <Button onClick={() => actions.onOpenFinalizeModal?.(draft)}>Finalize Expense</Button>
          )}
          {isDue(draft) && actions.onPay && (
            <Button onClick={() => actions.onPay?.(draft)}>Pay {paise(draft.outstandingAmount)}</Button>
          )}
        </div>
      }
    />
  );
}

function Overview({ voucher }: { voucher: ExpenseDraft }) {
  const { payee, attachments } = voucher;
  const notes = [
    ["Internal: ", voucher.internalNotes],
    ["Payment: ", voucher.paymentNotes],
    ["Vendor: ", voucher.vendorNotes],
  ].filter(([, note]) => note);
  return (
    <>
      <Details
        items={[
          ["Category", voucher.categoryName],
          ["Expense Date", dmy(voucher.expenseDate)],
          ["Reference No.", voucher.referenceNumber || "N/A"],
          ["Due Date", voucher.dueDate ? dmy(voucher.dueDate) : "Immediate"],
        ]}
      />
      {payee && (
        <Block title="Payee / Vendor Information">
          <Details
            items={[
              ["Payee Name", [payee.payeeName, payee.companyName].filter(Boolean).join(" · ")],
              ["Contact Info", [payee.mobile || "No mobile", payee.email].filter(Boolean).join(" · ")],
              [
                "GSTIN & Location",
                [payee.gstin || "Unregistered", payee.state && `State: ${payee.state}`].filter(Boolean).join(" · "),
              ],
            ]}
          />
        </Block>
      )}
      <Block title="Financial Breakdown">
        <VoucherSums voucher={voucher} />
        <Details
          items={[
            ["Paid Amount", paise(voucher.paidAmount)],
            [
              "Outstanding Balance",
              <span key="due" data-tone={voucher.outstandingAmount > 0 ? "due" : undefined}>
                {paise(voucher.outstandingAmount)}
              </span>,
            ],
          ]}
        />
      </Block>
      {attachments.length > 0 && (
        <Block title={`Attached Documents (${attachments.length})`}>
          {attachments.map((file) => (
            <div key={file.id} className={styles.file}>
              <span>{file.fileName}</span> {(file.fileSize / 1024).toFixed(1)} KB
            </div>
          ))}
        </Block>
      )}
      {notes.length > 0 && (
        <Block title="Notes">
          {notes.map(([name, note]) => (
            <p key={name} className={styles.hint}>
              <b>{name}</b>
              {note}
            </p>
          ))}
        </Block>
      )}
    </>
  );
}

interface PostingTraceProps {
  voucher: ExpenseDraft;
  payments: ReturnType<typeof expenseEngine.listExpensePayments>;
  movements: ReturnType<typeof expenseEngine.listExpenseFinancialMovements>;
  onFinalize?: (() => void) | undefined;
}

function PostingTrace({ voucher, payments, movements, onFinalize }: PostingTraceProps) {
  const { businessId, id, status } = voucher;
  if (status !== "COMPLETED" && status !== "VOIDED") {
    return (
      <EmptyText
        hint="Financial movements, cash/bank OUT transactions, expense ledgers, and payables will be generated atomically upon finalization."
        {...(onFinalize && { actionLabel: "Finalize Expense Now", onAction: onFinalize })}
      >
        Expense Draft Pending Finalization
      </EmptyText>
    );
  }
  const entries = expenseEngine.listExpenseLedgerEntries(businessId, id);
  const payables = expenseEngine.listExpensePayables(businessId, id);
  const reversal = expenseEngine.getExpenseReversal(businessId, id);
  return (
    <>
      <Block title={`1. Payment Records (${payments.length})`} note={`Total Paid: ₹${groupIndian(voucher.paidAmount)}`}>
        {payments.length === 0 && <p className={styles.hint}>No immediate payments (Credit Expense)</p>}
        {payments.map((payment) => (
          <ListRow
            key={payment.id}
            name={payment.paymentMethod}
            beside={payment.status === "REVERSED" && "REVERSED"}
            details={[`ID: ${payment.id}`, payment.referenceNumber && `Ref: ${payment.referenceNumber}`]
              .filter(Boolean)
              .join(" · ")}
            amount={paise(payment.amount)}
          />
        ))}
      </Block>
      <Block title="2. Cash / Bank Financial Movements (OUT)" note={`${movements.length} Movements`}>
        {movements.length === 0 && <p className={styles.hint}>Zero cash movement (Credit)</p>}
        {movements.map((movement) => (
          <ListRow
            key={movement.id}
            name={`DIRECTION: ${movement.direction}`}
            beside={`Account: ${movement.accountType}`}
            details={movement.description}
            wrapsDetails
            amount={`${movement.direction === "OUT" ? "- " : "+ "}${paise(movement.amount)}`}
          />
        ))}
      </Block>
      <Block title="3. Expense Accounting Ledger Voucher">
        {entries.length === 0 && <p className={styles.hint}>No ledger entries found</p>}
        {entries.map((entry) => (
          <ListRow
            key={entry.id}
            name={`DEBIT: ${paise(entry.debit)}`}
            beside={`Category: ${entry.categoryName}`}
            details={`Taxable: ₹${groupIndian(entry.taxableAmount)} · Tax (GST): ₹${groupIndian(entry.taxAmount)} · ${entry.description}`}
            wrapsDetails
          />
        ))}
      </Block>
      {payables.length > 0 && (
        <Block title="4. Outstanding Expense Payable (Liability)" note="Outstanding Balance">
          {payables.map((payable) => (
            <ListRow
              key={payable.id}
              name={`Payee: ${payable.payeeName}`}
              beside={`[${payable.status}]`}
              details={[`Due: ${payable.dueDate ? dmy(payable.dueDate) : "Immediate"}`, payable.notes]
                .filter(Boolean)
                .join(" · ")}
              wrapsDetails
              amount={
                payable.status === "VOIDED" ? (
                  <s>{paise(payable.outstandingAmount)}</s>
                ) : (
                  paise(payable.outstandingAmount)
                )
              }
              amountTone={payable.status === "VOIDED" || payable.status === "PAID" ? undefined : "due"}
            />
          ))}
        </Block>
      )}
      {reversal && (
        <Block title="5. Counter-Balancing Financial Reversal Record" note={reversal.status}>
          <Details
            items={[
              ["Reversal ID", reversal.id],
              ["Reversed on", dateTimeText(reversal.reversalDate)],
              ["Reason", reversal.reason],
              ["Ledger Reversal Credit:", `₹${groupIndian(reversal.originalGrandTotal)}`],
              ["Funds Re-credited (IN):", `₹${groupIndian(reversal.reversedPaidAmount)}`],
              ["Reversed By", `${reversal.reversedByUserName} (${reversal.reversedByUserId})`],
            ]}
          />
        </Block>
      )}
    </>
  );
}

const Block = ({ title, note, children }: { title: string; note?: string; children: ReactNode }) => (
  <section className={styles.block}>
    <header className={styles.file}>
      <h3>{title}</h3> {note && <span className={styles.hint}>{note}</span>}
    </header>
    {children}
  </section>
);
