/** The passbook of a counter account: bills on credit and money received, each with what was left after it. */
import { roundPaise, sumOf } from "../../../shared/money.ts";
import { phoneKey } from "../../../shared/phones.ts";
import type { UdhaarAccount, UdhaarPayment } from "../../../utils/dukanStoreEngine/index.ts";

export interface PassbookLine {
  id: string;
  /** Absent for what was before the first line that is still on record. */
  at?: string;
  text: string;
  detail: string;
  given: number;
  got: number;
  balance: number;
  payment?: UdhaarPayment;
}

export const dueOf = ({ totalUdhaar, advance = 0 }: UdhaarAccount): number => roundPaise(totalUdhaar - advance);

/**
 * Newest first. Worked back from what is owed now, so that it ends on the right amount whatever is no longer on record:
 * an account keeps its newest fifty bills, and credit given without a bill leaves none.
 */
export function passbookOf(account: UdhaarAccount, payments: readonly UdhaarPayment[]): PassbookLine[] {
  const lines: Omit<PassbookLine, "balance">[] = [
    ...account.billHistory.map((bill) => ({
      id: `${bill.billNumber} ${bill.dateIso}`,
      at: bill.dateIso,
      text: bill.billNumber,
      detail: itemsText(bill.items) || bill.note,
      given: bill.udhaarAmount,
      got: 0,
    })),
    ...payments
      .filter((payment) => isOf(account, payment))
      .map((payment) => ({
        id: payment.id,
        at: payment.paidAt,
        text: `${payment.paymentMode} se mila`,
        detail: payment.note,
        given: 0,
        got: payment.amountPaid,
        payment,
      })),
  ].sort((a, b) => (a.at > b.at ? -1 : Number(a.at < b.at)));

  let balance = dueOf(account);
  const withBalances = lines.map((line) => {
    const after = balance;
    balance = roundPaise(balance - line.given + line.got);
    return { ...line, balance: after };
  });
  if (balance === 0) return withBalances;
  const earlier = { id: "earlier", text: "Pehle ka hisab", detail: "", balance };
  return [...withBalances, { ...earlier, given: Math.max(0, balance), got: Math.max(0, -balance) }];
}

const isOf = (account: UdhaarAccount, { customerId, customerPhone }: UdhaarPayment): boolean =>
  customerId
    ? customerId === account.id
    : phoneKey(customerPhone) !== "" && phoneKey(customerPhone) === phoneKey(account.phone);

export const itemsText = (items: UdhaarAccount["billHistory"][number]["items"] = []): string =>
  items.map(({ name, quantity, total }) => `${name} x${quantity} (₹${total})`).join(", ");

const says = (text: string, parts: readonly (string | undefined)[]): boolean =>
  parts.some((part) => part?.toLowerCase().includes(text));

/** Who owes most comes first. */
export function findAccounts(accounts: readonly UdhaarAccount[], search: string): UdhaarAccount[] {
  const text = search.trim().toLowerCase();
  return accounts
    .filter(({ name, phone, billItemNote }) => says(text, [name, phone, billItemNote]))
    .sort((a, b) => b.totalUdhaar - a.totalUdhaar);
}

export function findPayments(payments: readonly UdhaarPayment[], search: string): UdhaarPayment[] {
  const text = search.trim().toLowerCase();
  return payments
    .filter((one) => says(text, [one.customerName, one.customerPhone, one.paymentMode, one.note]))
    .sort((a, b) => (a.paidAt > b.paidAt ? -1 : Number(a.paidAt < b.paidAt)));
}

export const paidIn = (payments: readonly UdhaarPayment[], isCounted: (payment: UdhaarPayment) => boolean): number =>
  sumOf(payments.filter(isCounted), ({ amountPaid }) => amountPaid);
