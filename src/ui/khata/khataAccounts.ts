/** What the khata widgets need of an account, whichever store it comes from. */
import { khataBalance } from "../../shared/khata.ts";
import { roundPaise } from "../../shared/money.ts";
import { phoneDigits, readablePhone } from "../../shared/phones.ts";

export interface KhataAccount {
  id: string;
  name: string;
  phone: string;
  totalUdhaar: number;
  /** Paid beyond the due; the next credit uses it first. */
  advance?: number;
  accountTag?: string;
}

/** Kinds of a restaurant's accounts, the usual one first. */
export const dinerTags = ["Regular Diner", "Monthly Tiffin", "Corporate Credit"];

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

/** What the next credit comes on top of; negative when the person has paid ahead. */
export const balanceOf = (account: KhataAccount): number => roundPaise(khataBalance(account));

export const phoneOrNone = (phone: string): string => readablePhone(phone) || "No Mobile";
