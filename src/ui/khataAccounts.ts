/** What the khata widgets need of an account, whichever store it comes from. */
import { phoneDigits, readablePhone } from "../shared/phones.ts";

export interface KhataAccount {
  id: string;
  name: string;
  phone: string;
  totalUdhaar: number;
  accountTag?: string;
}

/** Name (ignoring case) or any part of the mobile, typed with or without blanks. */
export function findAccounts<A extends KhataAccount>(accounts: readonly A[], query: string): readonly A[] {
  const text = query.trim().toLowerCase();
  if (!text) return accounts;
  const digits = /^[\d\s+-]+$/.test(text) ? phoneDigits(text) : "";
  return accounts.filter(
    (account) =>
      account.name.toLowerCase().includes(text) ||
      account.phone.toLowerCase().includes(text) ||
      (digits !== "" && phoneDigits(account.phone).includes(digits)),
  );
}

export const phoneOrNone = (phone: string): string => readablePhone(phone) || "No Mobile";
