/** The suppliers' khata: a credit is what the shop comes to owe, a debit what it paid or sent back. */

import { nowIso } from "../../shared/clock.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { withLog } from "../../utils/books/bookSteps.ts";
import { effectOf, inDateOrder, withBalances } from "../../utils/parties/khata.ts";

import { logged, register, totalsOf } from "./supplierBooks.ts";
import type { Supplier, SupplierActor, SupplierBalance, SupplierLedgerEntry, SupplierLedgerPosting } from "./types.ts";

/**
 * Starts from the same net outstanding that book builds each new running balance on.
 */
export const calculateSupplierLedgerBalance = (businessId: string, supplierId: string): SupplierBalance =>
  totalsOf(register.netOutstanding(businessId, supplierId));

export const refreshSupplierBalances = (businessId: string, supplierId: string): Supplier | undefined =>
  register.refresh(businessId, supplierId);

/** By day, oldest first, with the balances as they were when each entry was posted. */
export const getSupplierLedger = (businessId: string, supplierId: string): SupplierLedgerEntry[] =>
  inDateOrder(register.entriesOf(businessId, supplierId));

/** Purchases, payments, returns and corrections come in here; an archived supplier's khata stays open for them. */
export function postSupplierLedgerEntry(
  businessId: string,
  actor: SupplierActor,
  posting: SupplierLedgerPosting,
): { success: true; entry: SupplierLedgerEntry } | Refusal {
  const supplier = register.find(businessId, posting.supplierId);
  if (!supplier) return refused("NOT_FOUND", "Supplier not found or unauthorized.");
  // Negative amounts become 0, so a debit of -500 without a credit is refused below. Both sides
  // may be above 0 in one entry.
  const debit = Math.max(0, parseAmount(posting.debit));
  const credit = Math.max(0, parseAmount(posting.credit));
  if (debit === 0 && credit === 0) return refused("INVALID", "Ledger entry must have either a debit or credit amount.");

  // The cleaned amounts follow the spread so that they replace the raw ones; book itself checks
  // nothing. The log entry is written only after the posting has gone through.
  const entry = book(actor, supplier, newId("sledg"), { ...posting, debit, credit });
  const amounts = `(Debit: ₹${debit}, Credit: ₹${credit})`;
  const details = `Recorded ledger ${posting.entryType} ${amounts} - Ref: ${posting.referenceId}.`;
  const log = logged(businessId, actor, ["LEDGER_ADJUSTMENT", "_ledg"], details, supplier);
  register.change(businessId, (state) => [withLog(state, log), undefined]);
  return { success: true, entry };
}

/**
 * Does nothing for an opening balance of zero or less. Call it once per supplier: it does not look
 * for an earlier opening entry, so a second call would count the amount again.
 */
export function bookOpeningBalance(actor: SupplierActor, supplier: Supplier): void {
  const { businessId, name, supplierCode, openingBalance, openingBalanceType } = supplier;
  if (openingBalance <= 0) return;
  const isPayable = openingBalanceType === "PAYABLE";
  // An opening 5000 that is PAYABLE becomes a credit of 5000 and a debit of 0; as an advance it
  // becomes a debit of 5000 and a credit of 0.
  book(actor, supplier, `${newId("sledg")}_opb`, {
    supplierId: supplier.id,
    entryType: "OPENING_BALANCE",
    referenceType: "OPENING",
    referenceId: `OPB-${supplierCode}`,
    debit: isPayable ? 0 : openingBalance,
    credit: isPayable ? openingBalance : 0,
    description: isPayable ? "Opening Balance (Payable to Supplier)" : "Opening Balance (Advance Paid to Supplier)",
  });
  const amount = formatInr(openingBalance, "upToThree");
  const details = `Recorded opening balance of ${amount} (${openingBalanceType}) for ${name}.`;
  const log = logged(businessId, actor, ["OPENING_BALANCE_RECORDED", "_opb"], details, supplier);
  register.change(businessId, (state) => [withLog(state, log), undefined]);
}

/**
 * Builds the entry and posts it, for ordinary postings and opening balances alike. The running
 * balance is the present net outstanding plus this entry's effect: 1000 outstanding and a debit of
 * 300 give 700. A back-dated entry also builds on everything posted so far, whatever its day.
 */
function book(actor: SupplierActor, supplier: Supplier, id: string, posting: SupplierLedgerPosting) {
  const { businessId, id: supplierId, supplierCode, name } = supplier;
  const entry: SupplierLedgerEntry = {
    id,
    businessId,
    supplierId,
    supplierCode,
    supplierName: name,
    entryDate: postingDay(posting.entryDate),
    entryType: posting.entryType,
    referenceType: posting.referenceType,
    referenceId: posting.referenceId,
    debit: posting.debit,
    credit: posting.credit,
    runningBalance: roundPaise(register.netOutstanding(businessId, supplierId) + effectOf(posting, "credit")),
    description: (posting.description ?? "").trim(),
    createdByUserId: actor.id,
    createdByUserName: actor.name,
    createdAt: nowIso(),
  };
  // Posting must come after the running balance is worked out, or the entry's own amount would be
  // counted twice.
  register.post(businessId, [entry]);
  return entry;
}

/** Entries carry calendar days; a full time counts by the shop's own day. */
const postingDay = (date: string | undefined): string => {
  // No date means today. Ten characters are taken as a calendar day and kept unchanged; anything
  // longer is converted, since eight in the evening UTC is already the next day at UTC+5:30.
  if (!date) return todayKey();
  return date.length === 10 ? date : toLocalDateKey(date);
};

/** Sets the stored balances right, in the order of posting: after a restore, or when two windows posted at once. */
export function recomputeSupplierRunningBalances(businessId: string, supplierId: string): void {
  const posted = register.entriesOf(businessId, supplierId);
  // Sorts a copy by createdAt, not by entryDate, because running balances follow the posting
  // order. Entries with equal times keep their stored order.
  const inOrder = posted.toSorted((a, b) => (a.createdAt < b.createdAt ? -1 : Number(a.createdAt > b.createdAt)));
  const right = new Map(withBalances(inOrder, "credit").map((entry) => [entry.id, entry]));
  // Compares objects, not amounts, so it relies on withBalances handing back the same object where
  // the balance already stands. With nothing to correct, or no entries, nothing is written.
  if (posted.every((entry) => right.get(entry.id) === entry)) return;
  // The ledger holds the entries of all the business's suppliers. Those of others are not in the
  // map and pass through unchanged, and the stored order is kept.
  const ledgers = register.ledger(businessId).map((entry) => right.get(entry.id) ?? entry);
  register.restore(businessId, { ledgers });
}
