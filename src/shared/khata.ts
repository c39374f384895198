/** Whose udhaar it is: one matching rule for the counter's khata, the restaurant's and the vendors'. */
import { oncePerVersion } from "./lists.ts";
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

// Thousands are compared after each payment, and few of them have changed.
const phoneOf = oncePerVersion(({ phone }: KhataParty) => phoneKey(phone));
const nameOf = oncePerVersion(({ name }: KhataParty) => (isWalkInName(name) ? "" : nameKey(name)));

interface Sign {
  keyOf(party: KhataParty): string;
  /** What must hold, too, of two with an equal key. */
  isSame?(a: KhataParty, b: KhataParty): boolean;
  isName?: true;
}

/** By what a person is known again in another list, the surest first. */
export const knownBy: readonly Sign[] = [
  { keyOf: ({ id = "" }) => id },
  // Of a family with one mobile it is the one who is named.
  { keyOf: phoneOf, isSame: (a, b) => nameOf(a) === nameOf(b) },
  { keyOf: phoneOf },
  { keyOf: nameOf, isSame: (a, b) => !areTwoNumbers(a.phone, b.phone), isName: true },
];

/** Whose account it is. */
export function findAccount<Account extends KhataParty>(
  accounts: readonly Account[],
  person: KhataParty,
): Account | undefined {
  for (const { keyOf, isSame } of knownBy) {
    const key = keyOf(person);
    const found = key && accounts.find((account) => keyOf(account) === key && (!isSame || isSame(account, person)));
    if (found) return found;
  }
  return undefined;
}

/** The same where only the mobile proves who it is. */
export const findByMobile = <Account extends KhataParty>(
  accounts: readonly Account[],
  person: KhataParty,
): Account | undefined =>
  phoneOf(person)
    ? findAccount(
        accounts.filter((account) => phoneOf(account) === phoneOf(person)),
        person,
      )
    : undefined;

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
