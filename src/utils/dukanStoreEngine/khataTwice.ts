/** What two windows write on the khatas before they hear of each other comes to what both have written. */
import { dequal } from "dequal/lite";
import { findAccount, khataBalance } from "../../shared/khata.ts";
import { listOf, unlessSame } from "../../shared/lists.ts";
import { join } from "../documents/join.ts";
import type { DukanState, QuickBill, RecycleBinEntry, UdhaarAccount, UdhaarPayment } from "./types.ts";
import { changeAccount, moved } from "./udhaarRules.ts";

type Books = Partial<DukanState>;

/** Numbers of a khata to which each window adds what it has written. */
export const khataTotals = ["totalUdhaar", "totalUdhaarGiven", "totalPaid", "advance"];

/**
 * One window puts a khata into the recycle bin, or takes it out, while another one writes on it. The list that the khata
 * has left or come to knows only the first window's version.
 */
export function withWholeKhatas(joined: DukanState, mine: Books, theirs: DukanState, base: Books): DukanState {
  const binned = [base, mine, theirs].flatMap((books) =>
    listOf<RecycleBinEntry>(books.recycleBin).flatMap(({ originalType, originalId }) =>
      originalType === "UDHAAR_DEBIT" ? [originalId] : [],
    ),
  );
  return [...new Set(binned)].reduce((books, id) => {
    const before = khataIn(base, id);
    const now = khataIn(books, id);
    if (!before || !now) return books;
    const versions = [khataIn(mine, id) ?? before, khataIn(theirs, id) ?? before] as const;
    const both = join(before, ...versions, khataTotals) as UdhaarAccount;
    const whole = withOneBalance(both);
    return dequal(whole, now) ? books : changeAccount(books, id, () => whole)[0];
  }, withOneBalanceEach(joined));
}

function withOneBalanceEach(books: DukanState): DukanState {
  const customers = books.customers.map(withOneBalance);
  return { ...books, customers: unlessSame(books.customers, customers) };
}

/** Credit in one window and more than the due paid in another: what is left of both is owed, or was paid ahead. */
const withOneBalance = (account: UdhaarAccount): UdhaarAccount =>
  account.totalUdhaar > 0 && (account.advance ?? 0) > 0 ? moved(account, { due: 0 }) : account;

const khataIn = ({ customers, recycleBin }: Books, accountId: string): UdhaarAccount | undefined =>
  listOf<UdhaarAccount>(customers).find(({ id }) => id === accountId) ??
  (listOf<RecycleBinEntry>(recycleBin).find(
    ({ originalType, originalId }) => originalType === "UDHAAR_DEBIT" && originalId === accountId,
  )?.payload as UdhaarAccount | undefined);

/**
 * Two windows that each give a new customer his first credit open two khatas. They become the one that was saved first.
 * A window that has not heard of it may go on writing on the other one, or put it away.
 */
export function withOneKhataEach(
  joined: DukanState,
  mine: Partial<DukanState>,
  theirs: DukanState,
  base: Partial<DukanState>,
): DukanState {
  if (mine.customers === base.customers || theirs.customers === base.customers) return joined;
  const known = new Set(listOf<UdhaarAccount>(base.customers).map(({ id }) => id));
  const openedThere = theirs.customers.filter(({ id }) => !known.has(id));
  const there = new Set(openedThere.map(({ id }) => id));
  const keptFor = new Map<string, string>();
  for (const { id, name, phone } of listOf<UdhaarAccount>(mine.customers)) {
    // One that came back from the recycle bin was not opened, and the other window may write on it there.
    const same = khataIn(base, id) || there.has(id) ? undefined : findAccount(openedThere, { name, phone });
    if (same) keptFor.set(id, same.id);
  }
  const writtenOn = new Map<string, UdhaarAccount[]>();
  const untouched = new Set(listOf<UdhaarAccount>(mine.customers));
  const stillThere = new Set(theirs.customers.map(({ id }) => id));
  for (const before of listOf<UdhaarAccount>(base.customers)) {
    if (untouched.has(before) || stillThere.has(before.id) || khataIn(theirs, before.id)) continue;
    const now = khataIn(mine, before.id);
    const same = now && findAccount(theirs.customers, before);
    if (!same) continue;
    keptFor.set(before.id, same.id);
    writtenOn.set(same.id, [...(writtenOn.get(same.id) ?? []), since(before, now)]);
  }
  const open = new Set([...joined.customers.map(({ id }) => id), ...keptFor.keys()]);
  const begunAnew = listOf<UdhaarAccount>(base.customers).flatMap((before) =>
    open.has(before.id) || khataIn(joined, before.id) ? [] : newlyOwed(before, mine, theirs),
  );
  const whole = begunAnew.length > 0 ? { ...joined, customers: [...begunAnew, ...joined.customers] } : joined;
  if (keptFor.size === 0) return whole;

  const customers = whole.customers
    .filter(({ id }) => !keptFor.has(id))
    .map((kept) =>
      whole.customers
        .filter(({ id }) => keptFor.get(id) === kept.id)
        .concat(writtenOn.get(kept.id) ?? [])
        .reduce<UdhaarAccount>(withKhata, kept),
    );
  const withKept = <Record extends object>(record: Record): Record => {
    const { khataPosting, customerId = "" } = record as Partial<QuickBill & UdhaarPayment>;
    const accountId = keptFor.get(khataPosting?.accountId ?? "");
    if (khataPosting && accountId) return { ...record, khataPosting: { ...khataPosting, accountId } };
    return keptFor.has(customerId) ? { ...record, customerId: keptFor.get(customerId) } : record;
  };
  const inBin = (entry: RecycleBinEntry): RecycleBinEntry =>
    entry.payload ? { ...entry, payload: withKept(entry.payload) } : entry;
  return {
    ...whole,
    customers,
    bills: whole.bills.map(withKept),
    udhaarPayments: whole.udhaarPayments.map(withKept),
    recycleBin: whole.recycleBin.filter(({ originalId }) => !keptFor.has(originalId)).map(inBin),
  };
}

/**
 * One window restores a copy from before the customer, while the other one gives him credit: that bill stands, and is owed.
 * A bill from before that was only corrected is gone with the khata.
 */
function newlyOwed(before: UdhaarAccount, ...windows: Books[]): UdhaarAccount[] {
  return windows.flatMap((books) => {
    const now = khataIn(books, before.id);
    const written = now && since(before, now);
    if (!written) return [];
    const isGivenCredit = written.totalUdhaarGiven > 0 && now.udhaarGivenAt > before.udhaarGivenAt;
    if (!isGivenCredit && written.totalPaid <= 0) return [];
    const blank = { ...now, totalUdhaar: 0, advance: 0, totalUdhaarGiven: 0, totalPaid: 0, billHistory: [] };
    return [withKhata(blank, written)];
  });
}

/** What was written on a khata after `before`. */
const since = (before: UdhaarAccount, now: UdhaarAccount): UdhaarAccount => ({
  ...now,
  totalUdhaar: khataBalance(now) - khataBalance(before),
  advance: 0,
  totalUdhaarGiven: now.totalUdhaarGiven - before.totalUdhaarGiven,
  totalPaid: now.totalPaid - before.totalPaid,
  billHistory: now.billHistory.filter((bill) => !before.billHistory.some(({ dateIso }) => dateIso === bill.dateIso)),
});

const withKhata = (kept: UdhaarAccount, second: UdhaarAccount): UdhaarAccount => ({
  ...moved(kept, {
    due: khataBalance(second),
    given: second.totalUdhaarGiven,
    paid: second.totalPaid,
  }),
  billHistory: [...second.billHistory, ...kept.billHistory]
    .sort((a, b) => Number(a.dateIso < b.dateIso) - Number(a.dateIso > b.dateIso))
    .slice(0, 50),
  udhaarGivenAt: [kept, second].map((one) => one.udhaarGivenAt).sort()[1]!,
});
