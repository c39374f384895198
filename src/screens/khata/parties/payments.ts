/** Every payment of one customer, whichever khata it came in on. */
import { khataLines } from "../../../engines/account/khata.ts";
import { receivablesEngine } from "../../../engines/receivables/index.ts";
import { formatInr } from "../../../shared/money.ts";

export interface Paid {
  id: string;
  date: string;
  method: string;
  against: string;
  amount: number;
}

/** Newest first, whether the money was taken against invoices or on the khata at the counter. */
export function paymentsOf(businessId: string, customerId: string): Paid[] {
  const collected = receivablesEngine.getPaymentCollections(businessId).filter((one) => one.customerId === customerId);
  const atCounter = khataLines(businessId, customerId).filter(({ entryType }) => entryType === "PAYMENT");
  return [
    ...collected.map(({ id, paymentDate, amount, ...payment }) => ({
      id,
      date: paymentDate,
      method: [payment.paymentMethod, payment.referenceNumber].filter(Boolean).join(" · "),
      against: [
        ...payment.allocations.map(({ invoiceNumber }) => invoiceNumber),
        ...(payment.unallocatedAmount > 0 ? [`${formatInr(payment.unallocatedAmount)} on account`] : []),
      ].join(", "),
      amount,
    })),
    ...atCounter.map(({ id, entryDate, referenceId, description, credit }) => ({
      id,
      date: entryDate,
      method: referenceId,
      against: description,
      amount: credit,
    })),
  ].sort((a, b) => (a.date > b.date ? -1 : 1));
}
