/** The customers' khata: a debit is what a customer comes to owe, a credit what is paid or let off. */

import { nowIso } from "../../shared/clock.ts";
import { withoutBlanks } from "../../shared/given.ts";
import { drawnNumber, newId } from "../../shared/ids.ts";
import { parseAmount, roundPaise } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { withLog } from "../books/bookSteps.ts";
import { effectOf, inDateOrder } from "../parties/khata.ts";

import { logged, register, totalsOf } from "./customerBooks.ts";
import type { Customer, CustomerActor, CustomerBalance, CustomerLedgerEntry, CustomerLedgerPosting } from "./types.ts";

/**
 * Worked out from the register's net figure on each call, not from the totals stored on the
 * customer, and without storing anything.
 */
export const calculateCustomerLedgerBalance = (businessId: string, customerId: string): CustomerBalance =>
  totalsOf(register.netOutstanding(businessId, customerId));

export const refreshCustomerBalances = (businessId: string, customerId: string): Customer | undefined =>
  register.refresh(businessId, customerId);

/** Oldest first, with the balances as they were when each entry was posted. */
export const getCustomerLedger = (businessId: string, customerId: string): CustomerLedgerEntry[] =>
  inDateOrder(register.entriesOf(businessId, customerId));

/**
 * Lends code and name to postings whose customer id the register does not know. The entry still
 * keeps the id it was posted with.
 */
const walkIn = { customerCode: "CUS-WALKIN", name: "Walk-In Customer" };

/** Books what another part of the system sold, took or let off. Nothing is refused: the money has moved already. */
export function postCustomerLedgerEntry(businessId: string, posting: CustomerLedgerPosting): CustomerLedgerEntry {
  const { customerId } = posting;
  const { customerCode, name } = register.read(businessId).parties.find(({ id }) => id === customerId) ?? walkIn;
  const now = nowIso();
  // Defaults come first, then what the posting gives, then the fields it may not override. Debit
  // and credit are set once more outright, so a zero does not depend on what withoutBlanks drops.
  // The running balance is the net before this entry plus its own effect: 500 owed and a credit of
  // 200 gives 300. An entry given an earlier entryDate still shows the balance at the time of
  // posting.
  const entry: CustomerLedgerEntry = {
    id: newId("led"),
    entryDate: now,
    entryType: posting.debit > 0 ? "INVOICE" : "PAYMENT",
    referenceType: "POS_SALE",
    referenceId: "",
    description: "",
    createdByUserId: "usr_pos_operator_01",
    createdByUserName: "POS Operator",
    ...withoutBlanks(posting),
    debit: posting.debit,
    credit: posting.credit,
    businessId,
    customerId,
    customerCode,
    customerName: name,
    runningBalance: roundPaise(register.netOutstanding(businessId, customerId) + effectOf(posting, "debit")),
    createdAt: now,
  };
  // Comes after the running balance is worked out. The other way round the net would already
  // contain the entry, and the credit of 200 against 500 would show 100 instead of 300.
  register.post(businessId, [entry]);
  return entry;
}

/** "ADJ-481920", which no other entry of this customer has. */
function reference(customer: Customer, prefix: "OPEN-" | "ADJ-"): string {
  const entries = register.entriesOf(customer.businessId, customer.id);
  // The last argument tells whether a drawn number is taken. Only this customer's entries are
  // searched, so two customers may have the same reference.
  return drawnNumber(prefix, 6, (number) => entries.some(({ referenceId }) => referenceId === number));
}

/**
 * Spread into a posting, it replaces the POS operator that postCustomerLedgerEntry would otherwise
 * name.
 */
const by = (actor: CustomerActor) => ({ createdByUserId: actor.id, createdByUserName: actor.name });

export function postOpeningBalance(actor: CustomerActor, customer: Customer): void {
  const { businessId, id, openingBalance, openingBalanceType } = customer;
  // A customer who starts at zero gets no ledger entry at all.
  if (openingBalance <= 0) return;
  // "RECEIVABLE" 1500 becomes a debit and the customer owes 1500; "ADVANCE" 1500 becomes a credit
  // and the balance starts at -1500.
  const isOwed = openingBalanceType === "RECEIVABLE";
  postCustomerLedgerEntry(businessId, {
    customerId: id,
    debit: isOwed ? openingBalance : 0,
    credit: isOwed ? 0 : openingBalance,
    entryType: "OPENING_BALANCE",
    referenceType: "OPENING",
    referenceId: reference(customer, "OPEN-"),
    description: `Initial Opening Balance (${openingBalanceType}) recorded at customer creation.`,
    ...by(actor),
  });
}

export function recordCustomerLedgerAdjustment(
  businessId: string,
  actor: CustomerActor,
  customerId: string,
  amount: number | string,
  direction: "DEBIT" | "CREDIT",
  reason: string,
): { success: true; entry: CustomerLedgerEntry } | Refusal {
  // The customer must exist here; without this check the posting would fall back to the walk-in
  // label instead of failing.
  const customer = register.find(businessId, customerId);
  if (!customer) return refused("NOT_FOUND", "Customer not found or unauthorized.");
  // The sign is dropped because direction alone chooses the side: -250 with "CREDIT" books a
  // credit of 250. Rounding comes before the test for zero, so 0.004 is refused rather than booked
  // as an empty entry.
  const sum = roundPaise(Math.abs(parseAmount(amount)));
  if (sum === 0) return refused("INVALID", "Adjustment amount must be greater than zero.");
  if (!reason?.trim()) return refused("INVALID", "Adjustment reason description is required.");

  const isDebit = direction === "DEBIT";
  const entry = postCustomerLedgerEntry(businessId, {
    customerId,
    debit: isDebit ? sum : 0,
    credit: isDebit ? 0 : sum,
    entryType: isDebit ? "ADJUSTMENT_DEBIT" : "ADJUSTMENT_CREDIT",
    referenceType: "MANUAL_ADJUSTMENT",
    referenceId: reference(customer, "ADJ-"),
    description: reason.trim(),
    ...by(actor),
  });
  const details = `Recorded ledger adjustment (${direction}) of ₹${sum} for "${customer.name}". Reason: ${reason}`;
  const log = logged(businessId, actor, "LEDGER_ADJUSTMENT", details, customer);
  // A second step after the posting: the entry is already in the ledger, and this one adds only
  // the audit log.
  register.change(businessId, (state) => [withLog(state, log), undefined]);
  return { success: true, entry };
}

/** What a collection booked stands against invoices; only undoing the collection opens them again. */
const isOfCollection = ({ referenceId }: CustomerLedgerEntry): boolean => /^(REV-)?pay_coll_/.test(referenceId ?? "");

/** Undoes an entry by one with its sides swapped, once. */
export function reverseCustomerLedgerEntry(
  businessId: string,
  actor: CustomerActor,
  entryId: string,
  reason: string,
): { success: true; reversalEntry: CustomerLedgerEntry } | Refusal {
  // Searches the whole business, as the caller gives no customer; the customer is taken from the
  // entry found.
  const entry = register.ledger(businessId).find(({ id }) => id === entryId);
  if (!entry) return refused("NOT_FOUND", "Ledger entry not found or unauthorized.");
  if (!reason?.trim()) return refused("INVALID", "Reversal reason is required.");
  // Catches the undoing of a collection too: "REV-pay_coll_7" is turned away just like
  // "pay_coll_7".
  if (isOfCollection(entry)) {
    return refused("INVALID", "This payment was collected against invoices. Reverse the collection instead.");
  }
  const others = register.entriesOf(businessId, entry.customerId);
  // The original entry is never marked. That it was undone shows only in another entry that points
  // back to it, so reversesEntryId has to be kept on every reversal.
  if (others.some(({ reversesEntryId }) => reversesEntryId === entryId)) {
    return refused("ALREADY_EXISTS", "This entry has already been reversed.");
  }
  // A payment with a credit of 300 gets a debit of 300, which cancels its effect while both stay
  // in the ledger. No audit log is written here; the entry itself holds who did it and why. A
  // reversal is an entry like others and can be reversed in turn, its reference then starting with
  // "REV-REV-".
  const reversalEntry = postCustomerLedgerEntry(businessId, {
    customerId: entry.customerId,
    debit: entry.credit,
    credit: entry.debit,
    entryType: "REVERSAL",
    referenceType: "REVERSAL",
    referenceId: `REV-${entry.referenceId}`,
    reversesEntryId: entryId,
    description: `REVERSAL of Ref ${entry.referenceId}: ${reason.trim()}`,
    ...by(actor),
  });
  return { success: true, reversalEntry };
}
