/**
 * Every rupee of cash is in one clearance of the drawer or still in it. A device clears what it has heard of; what others
 * booked meanwhile, and what it hears only later, counts from after the clearance.
 */

import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { isBillCountedInTotals, partOfBill } from "../../utils/restaurantOmniEngine/merge/khata.ts";
import { countedFrom } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { type Rec, withRecords } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { KhataEntry } from "../../utils/restaurantOmniEngine/merge/types.ts";
import { isZomatoSwiggyOrderBill, resolveKitchenExpensePaymentMode } from "../../utils/restaurantOmniEngine/paidBy.ts";
import type {
  KitchenExpense,
  RestaurantBill,
  RestaurantGallaClearance,
  RestaurantGallaMoneyIn,
  RestaurantOmniState,
} from "../../utils/restaurantOmniEngine/types.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import type { Books } from "./books/pieces.ts";

const cashLists = ["bills", "kitchenExpenses", "khataEntries", "gallaMoneyInEntries"] as const;

/** `before` are the books as they were when the message arrived. Answers the keys of what the sender has to hear. */
export async function keepUnclearedCash(
  books: OpenBooks,
  before: Pick<RestaurantOmniState, "restaurantMeta" | "gallaClearances">,
  sent: Books,
  known: ReadonlySet<string>,
): Promise<string[]> {
  const clearedBefore = before.restaurantMeta?.gallaClearedAtIso ?? "";
  const isNew = ({ id }: { id: string }) => !known.has(`gallaClearances/${id}`);
  const clearances = listOf<RestaurantGallaClearance>(sent.gallaClearances)
    .filter((each) => each?.id && isNew(each))
    .sort((a, b) => (a.clearedAt < b.clearedAt ? -1 : 1));
  const changed: string[] = [];

  for (const clearance of clearances) {
    if (clearance.heardUpTo === undefined) continue;
    const unheard = await books.loadSince(clearance.heardUpTo);
    // Also what has just been put after an earlier clearance of the same message.
    const isUnheard = (list: string, id: string) =>
      (unheard.has(`${list}/${id}`) || changed.includes(`${list}/${id}`)) &&
      !clearance.countedUnsent?.includes(`${list}/${id}`);
    changed.push(
      ...countLater(books, clearance.clearedAt, (list, record) => {
        const from = countedFrom(record);
        return from > clearedBefore && from <= clearance.clearedAt && isUnheard(list, record.id);
      }),
    );
    const others = listOf<RestaurantGallaClearance>(books.state.gallaClearances);
    if (others.some(({ id }) => id !== clearance.id && isUnheard("gallaClearances", id))) {
      const clearedAmount = await cashBetween(books, clearedBefore, clearance.clearedAt);
      const corrected = {
        ...clearance,
        clearedAmount,
        updatedAt: stampAfter(clearance.clearedAt, clearance.updatedAt),
      };
      const gallaClearances = withRecords(others, [corrected]);
      books.put({ ...books.state, gallaClearances }, [`gallaClearances/${clearance.id}`]);
      changed.push(`gallaClearances/${clearance.id}`);
    }
  }

  if (clearedBefore && cashLists.some((list) => listOf<Rec>(sent[list]).some((record) => isLate(record, list)))) {
    await books.load({ lists: ["gallaClearances"] });
    const counted = new Set(
      listOf<RestaurantGallaClearance>(books.state.gallaClearances).flatMap((c) => c.countedUnsent ?? []),
    );
    const arrived = new Set(
      cashLists.flatMap((list) => listOf<Rec>(sent[list]).map((record) => `${list}/${record?.id}`)),
    );
    changed.push(
      ...countLater(books, clearedBefore, (list, record) => {
        const key = `${list}/${record.id}`;
        return arrived.has(key) && isLate(record, list) && !counted.has(key);
      }),
    );
  }
  changed.push(...(await takeOffWhatWentBack(books, sent, clearedBefore)));
  return changed;

  function isLate(record: Rec | null, list: string): boolean {
    return (
      !!record?.id &&
      !known.has(`${list}/${record.id}`) &&
      !!countedFrom(record) &&
      countedFrom(record) <= clearedBefore
    );
  }
}

/** A till may clear the drawer before it hears that one of its bills came second. */
async function takeOffWhatWentBack(books: OpenBooks, sent: Books, clearedBefore: string): Promise<string[]> {
  const isCut = ({ cashGivenBack = 0 }: RestaurantBill) => cashGivenBack > 0;
  const cut = listOf<RestaurantBill>(books.state.bills).filter(isCut);
  if (cut.length === 0 || !(sent.gallaClearances || clearedBefore)) return [];
  await books.load({ lists: ["gallaClearances"] });
  const clearances = listOf<RestaurantGallaClearance>(books.state.gallaClearances);
  const corrected = clearances.flatMap((clearance) => {
    const cashNow = (bill: RestaurantBill) => (isBillCountedInTotals(bill) ? (bill.cashPaid ?? 0) : 0);
    const tooMuch = (bill: RestaurantBill) => (clearance.unsentCash?.[bill.id] ?? 0) - cashNow(bill);
    const back = cut.filter((bill) => tooMuch(bill) > 0 && !clearance.givenBack?.includes(bill.id));
    if (back.length === 0) return [];
    return {
      ...clearance,
      clearedAmount: clearance.clearedAmount - sumOf(back, tooMuch),
      givenBack: [...(clearance.givenBack ?? []), ...back.map(({ id }) => id)],
      updatedAt: stampAfter(clearance.clearedAt, clearance.updatedAt),
    };
  });
  const keys = corrected.map(({ id }) => `gallaClearances/${id}`);
  if (keys.length > 0) books.put({ ...books.state, gallaClearances: withRecords(clearances, corrected) }, keys);
  return keys;
}

function countLater(books: OpenBooks, clearedAt: string, isMeant: (list: string, record: Rec) => boolean): string[] {
  const next: Books = { ...books.state };
  const keys: string[] = [];
  for (const list of cashLists) {
    const records = listOf<Rec>(books.state[list]).filter((record) => isMeant(list, record));
    if (records.length === 0) continue;
    const countsFrom = stampAfter(clearedAt, clearedAt);
    const later = records.map((record) => ({
      ...record,
      countsFrom,
      updatedAt: stampAfter(countsFrom, record.updatedAt),
    }));
    Object.assign(next, { [list]: withRecords(listOf<Rec>(books.state[list]), later) });
    keys.push(...records.map(({ id }) => `${list}/${id}`));
  }
  if (keys.length > 0) books.put(next, keys);
  return keys;
}

/** What went into the drawer between two moments, less what went out. */
async function cashBetween(books: OpenBooks, from: string, to: string): Promise<number> {
  for (const list of cashLists) {
    await books.loadSpan(list, { from: Date.parse(from) || 0, before: Date.parse(to) + 1 });
  }
  const within = <T>(records: unknown): T[] =>
    listOf<Rec>(records).filter((record) => countedFrom(record) > from && countedFrom(record) <= to) as T[];
  const { bills, kitchenExpenses, khataEntries, gallaMoneyInEntries } = books.state;
  const isCashBill = (bill: RestaurantBill) => isBillCountedInTotals(bill) && !isZomatoSwiggyOrderBill(bill);
  return Math.round(
    sumOf(within<RestaurantBill>(bills).filter(isCashBill), (bill) => partOfBill(bill, "CASH")) +
      sumOf(within<KhataEntry>(khataEntries), ({ kind, shown, paid }) =>
        kind === "RECOVERY" && shown?.mode === "CASH" ? paid : 0,
      ) +
      sumOf(within<RestaurantGallaMoneyIn>(gallaMoneyInEntries), ({ amount }) => amount) -
      sumOf(within<KitchenExpense>(kitchenExpenses), (expense) =>
        resolveKitchenExpensePaymentMode(expense) === "CASH" ? expense.amount : 0,
      ),
  );
}

export const isKnownIn = (books: Books): ReadonlySet<string> =>
  new Set(
    [...cashLists, "gallaClearances" as const].flatMap((list) =>
      listOf<Rec>(books[list]).map(({ id }) => `${list}/${id}`),
    ),
  );
