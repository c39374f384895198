/**
 * How credit and repayments move khata accounts.
 * Every movement is a signed difference on one balance (due less advance), so that any order of
 * corrections, voids, deletions and restores ends at what the surviving records add up to.
 */
import { findAccount, type KhataParty, khataBalance, khataNameOf } from "../../shared/khata.ts";
import { listOf, prepend, replaced } from "../../shared/lists.ts";
import { parseAmount, roundPaise } from "../../shared/money.ts";
import { phoneKey, placeholderPhone } from "../../shared/phones.ts";
import { isCounterBillCounted } from "./billRules.ts";
import type {
  BillCredit,
  DukanState,
  KhataPosting,
  QuickBill,
  UdhaarAccount,
  UdhaarBillRecord,
  UdhaarPerson,
} from "./types.ts";

export interface AccountMove {
  /** What the customer owes more (or, negative, less). */
  due: number;
  given?: number;
  paid?: number;
}

/** What is written on an account with new credit. */
export interface CreditNote {
  at: string;
  text?: string;
  record?: UdhaarBillRecord;
}

export function moved(account: UdhaarAccount, { due, given = 0, paid = 0 }: AccountMove): UdhaarAccount {
  const balance = roundPaise(khataBalance(account) + due);
  return {
    ...account,
    totalUdhaar: Math.max(0, balance),
    totalUdhaarGiven: Math.max(0, roundPaise(account.totalUdhaarGiven + given)),
    totalPaid: Math.max(0, roundPaise(account.totalPaid + paid)),
    // Once there it stays, also as 0: two windows' changes are added up field by field.
    ...((balance < 0 || account.advance !== undefined) && { advance: Math.max(0, -balance) }),
  };
}

/** Changes an account by its id, also one that waits in the recycle bin: it comes back with what happened meanwhile. */
export function changeAccount(
  books: DukanState,
  accountId: string | undefined,
  change: (account: UdhaarAccount) => UdhaarAccount,
): [DukanState, UdhaarAccount | undefined] {
  if (!accountId) return [books, undefined];
  const account = books.customers.find(({ id }) => id === accountId);
  if (account) {
    const next = change(account);
    return [{ ...books, customers: replaced(books.customers, account, next) }, next];
  }
  const entry = books.recycleBin.find(({ originalId, originalType }) => {
    return originalType === "UDHAAR_DEBIT" && originalId === accountId;
  });
  if (!entry?.payload) return [books, undefined];
  const next = change(entry.payload as UdhaarAccount);
  const recycleBin = replaced(books.recycleBin, entry, { ...entry, payload: next, amount: next.totalUdhaar });
  return [{ ...books, recycleBin }, next];
}

/** Gives credit: on the person's account, or on a new one when they have none. Nobody named, nothing moved. */
export function giveCredit(
  books: DukanState,
  person: UdhaarPerson,
  move: AccountMove,
  note: CreditNote,
  newAccountId: string,
  accounts = books.customers,
): [DukanState, UdhaarAccount | undefined] {
  const wanted = { id: person.customerId, name: person.customerName, phone: person.customerPhone?.trim() };
  const known = findAccount(accounts, wanted);
  if (known) return changeAccount(books, known.id, (account) => credited(account, move, note, wanted.phone));

  const name = khataNameOf(wanted);
  if (!name) return [books, undefined];
  const opened: UdhaarAccount = {
    id: newAccountId,
    name,
    phone: wanted.phone || placeholderPhone,
    totalUdhaar: 0,
    totalUdhaarGiven: 0,
    totalPaid: 0,
    createdAt: note.at,
    udhaarGivenAt: note.at,
    billItemNote: "",
    billHistory: [],
    lastBillDate: "Today",
  };
  const account = credited(opened, move, note);
  return [{ ...books, customers: prepend(account, books.customers) }, account];
}

function credited(account: UdhaarAccount, move: AccountMove, note: CreditNote, phone = ""): UdhaarAccount {
  const lacksPhone = !account.phone || account.phone === placeholderPhone;
  return {
    ...moved(account, move),
    phone: lacksPhone && phoneKey(phone) ? phone : account.phone || placeholderPhone,
    billHistory: note.record ? withRecord(account.billHistory, note.record) : account.billHistory,
    udhaarGivenAt: note.at,
    billItemNote: note.text || account.billItemNote || "Counter Udhaar Entry",
    lastBillDate: "Today",
  };
}

/** The newest fifty bills; one that was corrected or restored stands where it stood. */
const withRecord = (history: readonly UdhaarBillRecord[], record: UdhaarBillRecord): UdhaarBillRecord[] =>
  [record, ...history.filter((known) => !isSameBill(known, record))]
    .sort((a, b) => (a.dateIso < b.dateIso ? 1 : a.dateIso > b.dateIso ? -1 : 0))
    .slice(0, 50);

const isSameBill = (a: UdhaarBillRecord, b: Pick<UdhaarBillRecord, "billNumber" | "dateIso">): boolean =>
  a.billNumber === b.billNumber && a.dateIso === b.dateIso;

/** The account tells of its other bills, its note of the newest of them. */
export function withoutBill(account: UdhaarAccount, { billNumber, createdAt: dateIso }: QuickBill): UdhaarAccount {
  const billHistory = listOf<UdhaarBillRecord>(account.billHistory).filter(
    (record) => !isSameBill(record, { billNumber, dateIso }),
  );
  if (account.udhaarGivenAt !== dateIso) return { ...account, billHistory };
  const newest = billHistory[0];
  return { ...account, billHistory, udhaarGivenAt: newest?.dateIso ?? dateIso, billItemNote: newest?.note ?? "" };
}

/** The credit that a bill leaves, and what was paid at the counter along with it. */
export function creditOf(bill: QuickBill): KhataPosting {
  const credit = Math.max(0, roundPaise(parseAmount(bill.udhaarAmount)));
  return { credit, paid: credit ? Math.max(0, roundPaise(parseAmount(bill.cashPaid) + parseAmount(bill.upiPaid))) : 0 };
}

const nothing: KhataPosting = { credit: 0, paid: 0 };

/** What a counted bill has on its account now. Credit that left with an account deleted for good is not there. */
function standing(books: DukanState, bill: QuickBill): KhataPosting {
  const posting = bill.khataPosting ?? creditOf(bill);
  if (posting.credit === 0) return nothing;
  const accountId =
    posting.accountId ?? findAccount(books.customers, { name: bill.customerName, phone: bill.customerPhone })?.id;
  const [, account] = changeAccount(books, accountId, (known) => known);
  return account ? { ...posting, accountId } : nothing;
}

/** Puts a bill's credit on the account: all of a new bill's, and of a restored one what was taken off before. */
export function postBill(
  books: DukanState,
  bill: QuickBill,
  note: CreditNote,
  newAccountId: string,
): [DukanState, QuickBill] {
  const posting = bill.khataPosting ?? creditOf(bill);
  if (posting.credit === 0) return [books, withPosting(bill, posting)];
  const move = { due: posting.credit, given: posting.credit, paid: posting.paid };
  const [back, known] = changeAccount(books, posting.accountId, (account) => credited(account, move, note));
  const [after, account] = known ? [back, known] : giveCredit(books, bill, move, note, newAccountId);
  return [after, withPosting(bill, account ? { ...posting, accountId: account.id } : nothing)];
}

/** Takes a bill's credit off its account and notes on the bill what that really was. */
export function unpostBill(books: DukanState, bill: QuickBill): [DukanState, QuickBill] {
  const posting = standing(books, bill);
  const move = { due: -posting.credit, given: -posting.credit, paid: -posting.paid };
  const [after] = changeAccount(books, posting.accountId, (account) => withoutBill(moved(account, move), bill));
  return [after, withPosting(bill, posting)];
}

/** Brings the khata from the bill as it was to the bill as corrected; a voided bill only remembers what is to come. */
export function repostBill(
  books: DukanState,
  old: QuickBill,
  corrected: QuickBill,
  note: CreditNote,
  newAccountId: string,
): [DukanState, QuickBill] {
  const isCounted = isCounterBillCounted(old);
  const before = isCounted ? standing(books, old) : (old.khataPosting ?? creditOf(old));
  const was = creditOf(old);
  const is = creditOf(corrected);
  const posting = isSamePerson(books, old, corrected, before.accountId)
    ? {
        ...before,
        credit: Math.max(0, roundPaise(before.credit + is.credit - was.credit)),
        paid: Math.max(0, roundPaise(before.paid + is.paid - was.paid)),
      }
    : is;
  const next = { ...corrected, khataPosting: posting };
  if (!isCounted) return [books, withPosting(next, posting)];
  return postBill(unpostBill(books, old)[0], next, note, newAccountId);
}

/** A corrected bill that leaves as much credit as before, and with the same customer. */
export const keepsCredit = (books: DukanState, bill: QuickBill, corrected: BillCredit): boolean =>
  bill.udhaarAmount === corrected.udhaarAmount && isSamePerson(books, bill, corrected, standing(books, bill).accountId);

const buyerOf = ({ customerName, customerPhone }: BillCredit) => ({ name: customerName, phone: customerPhone });

function isSamePerson(books: DukanState, a: BillCredit, b: BillCredit, accountId: string | undefined): boolean {
  const { name, phone } = buyerOf(a);
  // A bill without a mobile is his in whose khata it stands.
  const was = { name, phone: phoneKey(phone) ? phone : books.customers.find(({ id }) => id === accountId)?.phone };
  const found = findAccount<KhataParty>([was, ...books.customers], buyerOf(b));
  return !!found && (found === was || found.id === accountId);
}

/** Only bills with credit carry a posting, also an empty one when that credit stands nowhere. */
function withPosting({ khataPosting: _, ...bill }: QuickBill, posting: KhataPosting): QuickBill {
  return parseAmount(bill.udhaarAmount) > 0 ? { ...bill, khataPosting: posting } : bill;
}
