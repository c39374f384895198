import { type Receivable, receivablesEngine } from "../../../engines/receivables/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr, parseAmount, roundPaise, sumOf } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import styles from "./Collect.module.css";

interface InvoiceSharesProps {
  open: readonly Receivable[];
  amount: number;
  /** Amounts as typed, by invoice; without them the oldest invoices are paid first. */
  byHand: Readonly<Record<string, string>> | undefined;
  onByHand(byHand: Record<string, string> | undefined): void;
}

/** Which bills the money settles: seen before it is booked, and changed by hand where the customer says so. */
export function InvoiceShares({ open, amount, byHand, onByHand }: InvoiceSharesProps) {
  const shares = receivablesEngine.spreadOldestFirst(open, amount);
  const total = byHand && sumOf(Object.values(byHand), parseAmount);
  const toggle = () =>
    onByHand(
      byHand
        ? undefined
        : Object.fromEntries(
            shares
              .filter((share) => share.amount > 0)
              .map((share) => [share.receivable.invoiceId, String(share.amount)]),
          ),
    );
  return (
    <section aria-label="Invoice Allocation Mode">
      <header className={styles.head}>
        <h3>{byHand ? "Manual Selection" : "Auto FIFO (Oldest First)"}</h3>
        <button type="button" onClick={toggle}>
          {byHand ? "Auto FIFO (Oldest First)" : "Manual Selection"}
        </button>
      </header>
      <ul className={styles.bills}>
        {shares.map(({ receivable, amount: share }) => {
          const { invoiceId, invoiceNumber, dueDate, daysOverdue, outstandingAmount, originalAmount } = receivable;
          return (
            <li key={invoiceId} data-none={(!byHand && !share) || undefined}>
              <span className={styles.words}>
                <b>{invoiceNumber}</b>
                <small>
                  Due: {dmy(dueDate)}
                  {byHand && ` | Total: ${formatInr(originalAmount)}`}
                  {daysOverdue > 0 && <span className={styles.late}> · {daysOverdue} din late</span>}
                </small>
              </span>
              {byHand ? (
                <span className={styles.share}>
                  <MoneyField
                    ariaLabel={`Amount for ${invoiceNumber}`}
                    placeholder="0.00"
                    value={byHand[invoiceId] ?? ""}
                    onChange={(typed) => onByHand({ ...byHand, [invoiceId]: typed })}
                  />
                  <small>Outstanding {formatInr(outstandingAmount)}</small>
                </span>
              ) : (
                <span className={styles.figures}>
                  <b>{formatInr(share)}</b>
                  <small data-full={share === outstandingAmount || undefined}>
                    {share === outstandingAmount ? "poora chuka" : `${formatInr(outstandingAmount)} me se`}
                  </small>
                </span>
              )}
            </li>
          );
        })}
      </ul>
      {open.length === 0 && (
        <p className={styles.note}>
          {byHand
            ? "No open invoices available for manual allocation."
            : "Koi bill khula nahi: poori rakam customer ke khate mein jama hogi."}
        </p>
      )}
      {total !== undefined && open.length > 0 && (
        <p className={styles.note}>
          Total Allocated: {formatInr(total, "paise")} ·{" "}
          {total === amount ? "Exact Match" : `Difference: ${formatInr(roundPaise(amount - total), "paise")}`}
        </p>
      )}
    </section>
  );
}
