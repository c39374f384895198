/**
 * Every rupee of cash is in one clearance of the drawer or still in it, however many clear it at once and whatever each
 * of them has heard. A clearance names what it found; the server takes each of these out of the drawer once, says what
 * that came to, and lets everything that nobody found count from after the clearance.
 */

import { listOf } from "../../shared/lists.ts";
import { roundRupee, sumOf } from "../../shared/money.ts";
import { later, stampAfter } from "../../shared/stamps.ts";
import { type CashList, cashInto, cashLists, movesCash } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import { countedFrom, isDeletedFrom, own } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { findById, isSame, type Rec, splitKey, withRecords } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { RestaurantGallaClearance, RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { refuse } from "../http/route.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import type { Books } from "./books/pieces.ts";

/** Records whose cash lies in the drawer, by "<list>/<id>". */
type Drawer = Map<string, { list: CashList; record: Rec }>;

/** The books, and the keys of all that was changed in them here. */
interface Work {
  books: OpenBooks;
  changed: Set<string>;
}

const cashOf = ({ list, record }: { list: CashList; record: Rec }): number => cashInto(list, record);
const clearancesOf = ({ state }: OpenBooks): RestaurantGallaClearance[] => listOf(state.gallaClearances);

/**
 * For a message that has just been joined; `before` are the books as they were when it came, `known` what they had of it.
 * Answers the keys of what the sender has to hear.
 */
export async function settleDrawer(
  books: OpenBooks,
  before: Pick<RestaurantOmniState, "restaurantMeta" | "deletedIds">,
  sent: Books,
  known: ReadonlySet<string>,
): Promise<Iterable<string>> {
  const clearedBefore = before.restaurantMeta?.gallaClearedAtIso ?? "";
  const isNew = (list: string, record: Rec | null): record is Rec => !!record?.id && !known.has(`${list}/${record.id}`);
  const clearances = listOf<RestaurantGallaClearance & Rec>(sent.gallaClearances)
    .filter((clearance) => isNew("gallaClearances", clearance) && clearance.counted)
    .sort((a, b) => (a.clearedAt < b.clearedAt ? -1 : 1));
  // Booked before somebody else cleared the drawer, and heard of only now.
  const older = cashLists.flatMap((list) =>
    listOf<Rec | null>(sent[list]).flatMap((record) =>
      isNew(list, record) && countedFrom(record) <= clearedBefore ? { list, record } : [],
    ),
  );
  if (clearances.length === 0 && older.length === 0) return [];

  await books.load({ lists: ["gallaClearances"] });
  /** Deleted after a clearance, which had its cash, and brought back now. */
  const wasTakenOut = ({ list, record }: (typeof older)[number]): boolean => {
    const mark = own(before.deletedIds, record.id);
    if (!mark || mark.isUnheardOf || !isDeletedFrom(before, list, record.id)) return false;
    return clearancesOf(books).some(({ clearedAt }) => countedFrom(record) <= clearedAt && clearedAt < mark.at);
  };
  const late = new Set(older.filter((each) => !wasTakenOut(each)).map(({ list, record }) => `${list}/${record.id}`));
  if (clearances.length > 0) {
    const unnamed = clearances.map(({ countedBefore }) => countedBefore?.upTo);
    const from = Date.parse(unnamed.reduce(later, clearedBefore) ?? "") || 0;
    for (const list of cashLists) await books.loadSpan(list, { from });
    // These stand among the records of the time when they were made.
    await books.load({ keys: clearancesOf(books).flatMap(({ left }) => listOf<string>(left)) });
  }
  const drawer: Drawer = new Map();
  for (const list of cashLists) {
    for (const record of listOf<Rec>(books.state[list])) {
      const key = `${list}/${record.id}`;
      if (countedFrom(record) > clearedBefore || late.has(key)) drawer.set(key, { list, record });
    }
  }

  const work: Work = { books, changed: new Set() };
  bringToTheirClearance(work, drawer, late);
  await takeOut(work, drawer, clearances, clearedBefore);
  keepTheRest(work, drawer);
  return work.changed;
}

/** A till's clearance may arrive before the bills that it took along. */
function bringToTheirClearance(work: Work, drawer: Drawer, late: ReadonlySet<string>): void {
  const isAwaited = new Set(clearancesOf(work.books).flatMap(({ awaited }) => listOf<string>(awaited)));
  for (const key of [...late].filter((each) => isAwaited.has(each))) {
    const clearance = clearancesOf(work.books).find(({ awaited }) => awaited?.includes(key));
    const arrived = drawer.get(key);
    if (!clearance || !arrived) continue;
    drawer.delete(key);
    const { awaited, ...told } = clearance;
    const left = awaited!.filter((each) => each !== key);
    const clearedAmount = clearance.clearedAmount + roundRupee(cashOf(arrived));
    put(work, { ...told, clearedAmount, ...(left.length > 0 && { awaited: left }) });
  }
}

async function takeOut(
  work: Work,
  drawer: Drawer,
  clearances: readonly RestaurantGallaClearance[],
  clearedBefore: string,
): Promise<void> {
  const { books, changed } = work;
  let clearedUpTo = books.state.restaurantMeta?.gallaClearedAtIso;
  for (const { counted = [], countedBefore, otherCash = {}, ...told } of clearances) {
    const named = new Set(counted);
    const found = [...drawer].filter(([key]) => named.has(key));
    for (const [key, { record }] of found) {
      drawer.delete(key);
      named.delete(key);
      clearedUpTo = later(clearedUpTo, countedFrom(record));
    }
    // The rest went out with an earlier clearance, or is still on its way here.
    await books.load({ keys: [...named].flatMap((key) => [key, `deletedIds/${splitKey(key).id}`]) });
    const awaited = [...named].filter((key) => !recordAt(books, key) && !isDeleted(books, key));
    const earlier = clearancesOf(books).filter(({ id, counted: open }) => id !== told.id && !open);
    const other = Object.entries(otherCash).filter(
      ([key]) => !earlier.some((clearance) => Object.hasOwn(clearance.otherCash ?? {}, key)),
    );
    const unnamed = countedBefore && clearedBefore < countedBefore.upTo ? countedBefore : { upTo: "", cash: 0 };
    for (const [key, { record }] of drawer) if (countedFrom(record) <= unnamed.upTo) drawer.delete(key);
    const cash = sumOf(found, ([, each]) => cashOf(each)) + sumOf(other, ([, amount]) => amount) + unnamed.cash;
    put(work, {
      ...told,
      clearedAmount: roundRupee(cash),
      ...(other.length > 0 && { otherCash: Object.fromEntries(other) }),
      ...(awaited.length > 0 && { awaited }),
    });
  }
  if (clearances.length === 0) return;
  const restaurantMeta = { ...books.state.restaurantMeta, gallaClearedAtIso: clearedUpTo };
  books.put({ ...books.state, restaurantMeta }, [clearedField]);
  changed.add(clearedField);
}

export const clearedField = "restaurantMeta/gallaClearedAtIso";

function recordAt({ state }: OpenBooks, key: string): Rec | undefined {
  const { list, id } = splitKey(key);
  return findById(listOf<Rec>(state[list as CashList]), id);
}

function isDeleted({ state }: OpenBooks, key: string): boolean {
  const { list, id } = splitKey(key);
  return isDeletedFrom(state, list, id);
}

function put({ books, changed }: Work, clearance: RestaurantGallaClearance): void {
  const updatedAt = stampAfter(clearance.clearedAt, clearance.updatedAt);
  const gallaClearances = withRecords(clearancesOf(books), [{ ...clearance, updatedAt }]);
  books.put({ ...books.state, gallaClearances }, [`gallaClearances/${clearance.id}`]);
  changed.add(`gallaClearances/${clearance.id}`);
}

const mostLeft = 5_000;

/** What is still in the drawer, and older than its clearance, counts from after it. */
function keepTheRest(work: Work, drawer: Drawer): void {
  const { books, changed } = work;
  const clearedUpTo = books.state.restaurantMeta?.gallaClearedAtIso ?? "";
  const countsFrom = stampAfter(clearedUpTo, clearedUpTo);
  const next: Books = { ...books.state };
  const keys: string[] = [];
  for (const list of cashLists) {
    const left = [...drawer].flatMap(([key, { list: its, record }]) => {
      if (its !== list || countedFrom(record) > clearedUpTo || !movesCash(list, record)) return [];
      keys.push(key);
      return { ...record, countsFrom, updatedAt: stampAfter(countsFrom, record.updatedAt) };
    });
    if (left.length > 0) Object.assign(next, { [list]: withRecords(listOf<Rec>(books.state[list]), left) });
  }
  // A month in which the till that cleared it heard nothing; more are invented, and would be written while others wait.
  if (keys.length > mostLeft) refuse(413, "TOO_MANY_CHANGES", "This clearance leaves too much in the drawer.");
  if (keys.length > 0) books.put(next, keys);
  for (const key of keys) changed.add(key);
  noteOnLast(work, keys, (key) => {
    const record = recordAt(books, key);
    return !!record && countedFrom(record) <= clearedUpTo;
  });
}

/** The last clearance knows what it left in the drawer, so that the next one finds it. */
function noteOnLast(work: Work, news: readonly string[], isOut: (key: string) => boolean): void {
  const clearances = clearancesOf(work.books).toSorted((a, b) => (a.clearedAt < b.clearedAt ? 1 : -1));
  const known = clearances.flatMap(({ left }) => listOf<string>(left));
  const left = [...new Set([...known, ...news])].filter((key) => !isOut(key));
  for (const [place, { left: had, ...clearance }] of clearances.entries()) {
    const has = place === 0 && left.length > 0 ? left : undefined;
    if (!isSame(had, has)) put(work, { ...clearance, ...(has && { left: has }) });
  }
}
