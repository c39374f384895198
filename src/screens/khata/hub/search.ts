/** Finding people and payments in the udhaar book. */
import { sumOf } from "../../../shared/money.ts";
import type { UdhaarAccount, UdhaarPayment } from "../../../utils/dukanStoreEngine/index.ts";

const says = (text: string, parts: readonly (string | undefined)[]): boolean =>
  parts.some((part) => part?.toLowerCase().includes(text));

/** Who owes most comes first. */
export function findAccounts<Account extends UdhaarAccount>(accounts: readonly Account[], search: string): Account[] {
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
