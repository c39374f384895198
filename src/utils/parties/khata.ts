/**
 * The rules of every khata. A debit raises what a customer owes and lowers what the shop owes a supplier, so each
 * rule is told which side counts as owing.
 */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { PartyLedgerEntry } from "./types.ts";

export type OwingSide = "debit" | "credit";

type Amounts = Pick<PartyLedgerEntry, "debit" | "credit">;

/** By how much an entry changes what is owed. */
export const effectOf = ({ debit, credit }: Amounts, owing: OwingSide): number =>
  owing === "debit" ? (Number(debit) || 0) - (Number(credit) || 0) : (Number(credit) || 0) - (Number(debit) || 0);

const netDebit = oncePerVersion((entries: readonly Amounts[]) =>
  roundPaise(sumOf(entries, ({ debit }) => Number(debit)) - sumOf(entries, ({ credit }) => Number(credit))),
);

/** What these entries leave owing, to the paisa; below zero for an advance. */
export const netOf = (entries: readonly Amounts[], owing: OwingSide): number =>
  // 0 minus the sum, since a settled khata must not read "-0".
  owing === "debit" ? netDebit(entries) : 0 - netDebit(entries);

/** The number that finds the paper behind an entry. A payment of the back office has none, and refers to its own record. */
export const paperNumber = (referenceId: string): string =>
  /^(REV-)?pay_(coll|sup)_/.test(referenceId) ? "" : referenceId;

/** Oldest first; entries of one time stay in the order of posting. */
export const inDateOrder = <Entry extends PartyLedgerEntry>(entries: readonly Entry[]): Entry[] =>
  entries.toSorted((a, b) => (a.entryDate < b.entryDate ? -1 : Number(a.entryDate > b.entryDate)));

/**
 * Entries as a statement shows them: each with the balance after it in the order of the list. The stored balance is
 * that of the order of posting, in which a back-dated entry comes last.
 */
export function withBalances<Entry extends PartyLedgerEntry>(
  entries: readonly Entry[],
  owing: OwingSide,
  opening = 0,
): Entry[] {
  let balance = opening;
  return entries.map((entry) => {
    balance = roundPaise(balance + effectOf(entry, owing));
    return entry.runningBalance === balance ? entry : { ...entry, runningBalance: balance };
  });
}
