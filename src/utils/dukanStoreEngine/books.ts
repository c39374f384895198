/** The counter document of each business: how it begins, who changes it, and who hears of it. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { type Step, takeStep } from "../books/bookSteps.ts";
import { defineBook } from "../documents/index.ts";
import { withOwnNumbers } from "./billNumbers.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { withOneEffect } from "./doneTwice.ts";
import { khataTotals, withOneKhataEach, withWholeKhatas } from "./khataTwice.ts";
import { withLateChanges } from "./lateAtCounter.ts";
import { momentFor } from "./moments.ts";
import type { DukanState, StockItem, UdhaarAccount } from "./types.ts";
import { withoutBill } from "./udhaarRules.ts";

export { momentFor };

export const DUKAN_STORE_UPDATED_EVENT = "quenvo:dukan-store-updated";

export const blankBooks = (): DukanState => ({
  openingCash: 0,
  moneyInEntries: [],
  gallaClearances: [],
  lastBillSequence: 0,
  bills: [],
  expenses: [],
  customers: [],
  udhaarPayments: [],
  stockOverrides: {},
  stockValue: 0,
  stockCount: 0,
  lowStockItemsCount: 0,
  usedCars: [],
  mobileJobs: [],
  recycleBin: [],
  businessCategory: "RETAIL",
});

const lists = [
  "moneyInEntries",
  "gallaClearances",
  "bills",
  "expenses",
  "customers",
  "udhaarPayments",
  "usedCars",
  "mobileJobs",
  "recycleBin",
] as const;

const joined = new WeakSet<DukanState>();

/** Whether these books have just been joined of what two windows did at once. */
export const areJoined = (books: DukanState): boolean => joined.has(books);

export const book = defineBook<DukanState>({
  keyOf: (businessId) => `zr_${cleanBizId(businessId)}_dukan_store_v1`,
  isKey: (key) => /^zr_.+_dukan_store_v1$/.test(key),
  blank: blankBooks,
  complete: completeBooks,
  settle: (found, mine, theirs, base) => {
    const khatas = withWholeKhatas(found, mine, theirs, base);
    const once = withOneKhataEach(withOneEffect(khatas, mine, theirs, base), mine, theirs, base);
    const books = withOwnNumbers(once, theirs);
    joined.add(books);
    return books;
  },
  totals: {
    openingCash: ["openingCash"],
    customers: khataTotals,
    // A deleted khata goes on with the bills that it has.
    recycleBin: khataTotals,
    stockOverrides: ["availableQty", "shelved"],
  },
  // A bill changes a few of them anywhere.
  rowLength: { stockOverrides: 16, customers: 16 },
  backup: { staysHere: "the workbook carries the counter's books" },
  // `resetTestData` (`testData.ts`) clears parts of it.
  reset: "never",
});

book.subscribe(() => raiseEvent(DUKAN_STORE_UPDATED_EVENT));

let activeTenantId = "default";

export const getActiveTenant = (): string => activeTenantId;

export function setActiveTenant(tenantId: string): void {
  if (openTenant(tenantId)) raiseEvent(DUKAN_STORE_UPDATED_EVENT);
}

function openTenant(tenantId: string): boolean {
  const next = String(tenantId ?? "").trim() || "default";
  const isOther = next !== activeTenantId;
  activeTenantId = next;
  return isOther;
}

/** The business an operation works for: the one it was given, else the one that is open. */
export const businessOf = (tenantId?: string): string => tenantId || activeTenantId;

export const readBooks = (tenantId?: string): DukanState => book.read(businessOf(tenantId));

/** Puts saved books in the place of a business's own, with whatever an older copy lacks. */
export const restoreBooks = (businessId: string, saved: DukanState): DukanState =>
  book.replace(businessId, completeBooks(saved as unknown as Record<string, unknown>));

/** Changes the books in one step, and answers what the step says of it. */
export const changeCounter = <Result>(tenantId: string | undefined, step: Step<DukanState, Result>): Result =>
  takeStep(book, businessOf(tenantId), (books) => {
    const [after, result] = step(books);
    return [after === books ? after : withLateChanges(books, after), result];
  });

type RecordList = "bills" | "customers" | "expenses" | "moneyInEntries" | "udhaarPayments";

/** The same around one record of a list. Nothing changes, and nothing is answered, where it is not there. */
export const changeAround = <List extends RecordList, Result>(
  tenantId: string | undefined,
  list: List,
  recordId: string,
  step: (books: DukanState, record: DukanState[List][number]) => readonly [DukanState, Result],
): Result | undefined =>
  changeCounter<Result | undefined>(tenantId, (books) => {
    const record = books[list].find(({ id }) => id === recordId);
    return record ? step(books, record) : [books, undefined];
  });

const beforeAll = "1970-01-01T00:00:00.000Z";

/**
 * Once, at the shop's first start: what the back office paid before was never taken out of this drawer's books. `written`
 * are the times of its money. What is written tells where the past ends; a clock may run ahead, and be put right.
 */
export function joinBooks(tenantId?: string, written: readonly string[] = []): void {
  changeCounter(tenantId, (books) => {
    if (books.booksJoinedAt) return [books, undefined];
    const { bills, expenses, moneyInEntries, udhaarPayments } = books;
    const own = [...bills, ...expenses, ...moneyInEntries].map(({ createdAt }) => createdAt);
    const times = [...own, ...udhaarPayments.map(({ paidAt }) => paidAt), ...written];
    const booksJoinedAt = times.reduce((last, time) => (time > last ? time : last), beforeAll);
    return [{ ...books, booksJoinedAt }, undefined];
  });
}

/** Opens a business that starts empty. It replaces the books: call it only for a business without records. */
export function ensureCleanBlankTenant(tenantId: string): DukanState {
  const business = String(tenantId ?? "").trim();
  if (!business) return blankBooks();
  openTenant(business);
  return book.replace(business, blankBooks());
}

/** Changes the books without keeping what earlier days showed: what was only tried out never was. */
export const changeWithoutTrace = (tenantId: string | undefined, step: (books: DukanState) => DukanState): void =>
  takeStep(book, businessOf(tenantId), (books) => [step(books), undefined]);

const isRecord = (value: unknown): value is object => typeof value === "object" && value !== null;

/**
 * Fills what older books lack; lists and accounts that lack nothing stay the same objects.
 * A hole among the records is passed over: one bad entry must not close the whole book.
 */
export function completeBooks(found: Record<string, unknown>): DukanState {
  if (Array.isArray(found)) throw new TypeError("a list is no counter book");
  const books = { ...blankBooks(), ...found } as DukanState;
  for (const list of lists) {
    const records: unknown = books[list];
    if (!Array.isArray(records)) books[list] = [] as never;
    else if (!records.every(isRecord)) books[list] = records.filter(isRecord) as never;
  }
  // After a file with "1e300" every bill would have the same number.
  if (!(books.lastBillSequence < 1e9)) books.lastBillSequence = 0;
  const stock: unknown = books.stockOverrides;
  if (!isRecord(stock)) books.stockOverrides = {};
  else if (!Object.values(stock).every((item) => isRecord(item) && hasWords(item))) {
    const items = Object.entries(books.stockOverrides).filter(([, item]) => isRecord(item));
    books.stockOverrides = Object.fromEntries(
      items.map(([id, item]) => [id, hasWords(item) ? item : { ...item, ...wordsOf(id, item) }]),
    );
  }
  if (books.bills.some(({ items }) => !items)) {
    books.bills = books.bills.map((bill) => (bill.items ? bill : { ...bill, items: [] }));
  }
  if (books.customers.some(isIncomplete)) books.customers = books.customers.map(completeAccount);
  books.customers = withoutVoidedBills(books);
  return books;
}

/**
 * Earlier versions took a voided bill's credit off the account and left the bill among those that are owed. They noted no
 * posting on it either, by which such bills are known.
 */
function withoutVoidedBills({ bills, customers }: DukanState): DukanState["customers"] {
  const voided = new Map(
    bills
      .filter((bill) => !isCounterBillCounted(bill) && bill.udhaarAmount > 0 && !bill.khataPosting)
      .map((bill) => [`${bill.billNumber} ${bill.createdAt}`, bill]),
  );
  if (voided.size === 0) return customers;
  const voidedIn = ({ billHistory }: UdhaarAccount) =>
    billHistory.flatMap(({ billNumber, dateIso }) => voided.get(`${billNumber} ${dateIso}`) ?? []);
  return customers.some((account) => voidedIn(account).length > 0)
    ? customers.map((account) => voidedIn(account).reduce(withoutBill, account))
    : customers;
}

/** A name such as "555" may have come back from a spreadsheet as a number. */
const isText = (value: unknown): boolean => typeof value === "string";

const hasWords = ({ name, category }: Partial<StockItem>): boolean => isText(name) && isText(category);
const wordsOf = (id: string, { name, category }: Partial<StockItem>): Pick<StockItem, "name" | "category"> => ({
  name: String(name ?? id),
  category: String(category ?? "General"),
});

const isIncomplete = (account: Partial<UdhaarAccount>): boolean =>
  !isText(account.name) ||
  !isText(account.phone) ||
  account.totalUdhaarGiven == null ||
  account.totalPaid == null ||
  account.udhaarGivenAt == null ||
  account.billItemNote == null ||
  !account.billHistory;

const completeAccount = (account: UdhaarAccount): UdhaarAccount =>
  isIncomplete(account)
    ? {
        ...account,
        name: String(account.name ?? ""),
        phone: String(account.phone ?? ""),
        totalUdhaar: account.totalUdhaar ?? 0,
        totalUdhaarGiven: account.totalUdhaarGiven ?? (account.totalUdhaar ?? 0) + (account.totalPaid ?? 0),
        totalPaid: account.totalPaid ?? 0,
        udhaarGivenAt: account.udhaarGivenAt ?? nowIso(),
        billItemNote: account.billItemNote ?? "Counter Udhaar Ledger",
        billHistory: account.billHistory ?? [],
      }
    : account;
