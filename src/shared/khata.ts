/** Whose udhaar it is: one matching rule for the counter's khata, the restaurant's and the vendors'. */
import { formatInr } from "./money.ts";
import { areTwoNumbers, hasTenDigits, nameKey, phoneKey } from "./phones.ts";

export interface KhataParty {
  id?: string;
  name?: string;
  phone?: string;
}

const walkInNames = new Set(["", "walk-in", "walk-in customer", "walk-in guest", "walk-in customer (grahak)"]);

/** Whether the field names nobody: left blank, or filled with a screen's text for passing customers. */
export const isWalkInName = (name: unknown): boolean => walkInNames.has(nameKey(name));

/** The name of an account opened for this person; "" when there is neither a name nor a mobile to hold on to. */
export function khataNameOf({ name, phone }: KhataParty): string {
  if (!isWalkInName(name)) return String(name).trim();
  return hasTenDigits(phone) ? `Customer ${String(phone).trim()}` : "";
}

/**
 * The account by its id, else by the mobile over the whole list, else by name.
 * An equal name counts only where one side has no real mobile: two Rameshes with two numbers are two people.
 */
export function findAccount<Account extends KhataParty>(
  accounts: readonly Account[],
  person: KhataParty,
): Account | undefined {
  const byId = person.id ? accounts.find((account) => account.id === person.id) : undefined;
  if (byId) return byId;

  const phone = phoneKey(person.phone);
  const byPhone = phone ? accounts.find((account) => phoneKey(account.phone) === phone) : undefined;
  if (isWalkInName(person.name)) return byPhone;

  const name = nameKey(person.name);
  if (byPhone) {
    if (nameKey(byPhone.name) === name) return byPhone;
    // Of a family with one mobile it is the one who is named.
    return accounts.find((account) => nameKey(account.name) === name && phoneKey(account.phone) === phone) ?? byPhone;
  }
  return accounts.find((account) => nameKey(account.name) === name && !areTwoNumbers(account.phone, person.phone));
}

/** What is owed on an account; below zero what was paid ahead. */
export const khataBalance = ({ totalUdhaar, advance = 0 }: { totalUdhaar: number; advance?: number }): number =>
  totalUdhaar - advance;

/** The note of a credit bill without its sums of that day: beside today's balance they would contradict it. */
export const noteWithoutSums = (note: string | undefined): string =>
  (note ?? "").replace(/(?: · Paid ₹[\d,.]+)? · Due ₹[\d,.]+$/, "");

/** A limit of 0 is none. */
export const creditLimitText = (limit: number): string => (limit > 0 ? formatInr(limit) : "Unlimited");

/** Why a person stays in the list: an archived one's balance is in no sum. */
export const unsettledText = (name: string, due: number): string =>
  `${name} ka ${formatInr(Math.abs(due))} ${due > 0 ? "baaki hai" : "advance jama hai"}. Pehle hisab poora karein, phir archive karein.`;

/** Somebody else may just have taken the very money that is being typed here. */
export const dueChangedText = (due: number): string =>
  `Baaki badal gaya hai: ab ${formatInr(Math.max(0, due))} hai. Rakam dobara dekhein.`;
