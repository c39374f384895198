/**
 * The restaurant document of each business: how it begins, how it is read, and how an operation changes it.
 * Every change goes through `changeRestaurant`, which notes when a record changed and that the server has to hear of it.
 */

import { correctClock, deviceMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId, randomBase36 } from "../../shared/ids.ts";
import { listOf } from "../../shared/lists.ts";
import { dayAt, isWithin } from "../../shared/spans.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { defineBook } from "../documents/index.ts";
import { createInitialState } from "./floor.ts";
import { type ChangedKhata, mirrorKhata } from "./khataMirror.ts";
import { lateChangesOf } from "./lateAtTables.ts";
import { stockCountOf, withStock } from "./merge/dishes.ts";
import { entriesOfBills, showKhata } from "./merge/figures.ts";
import { joinWindows, withJoinedFields } from "./merge/index.ts";
import type { Counter, RecordList } from "./merge/listRules.ts";
import { afterClearings, countedFrom, madeAt, own } from "./merge/marks.ts";
import { fieldsWithOwnTime } from "./merge/meta.ts";
import { findById, idsIn, placeOf, type Rec } from "./merge/records.ts";
import { normalizeExpiredQrSessionsInState } from "./merge/session.ts";
import type { Clearable, DeletionMark, DeviceSync } from "./merge/types.ts";
import type { MenuDish, RestaurantMeta, RestaurantOmniState } from "./types.ts";
import { withWholeRecords } from "./wholeRecords.ts";

export const RESTAURANT_OMNI_UPDATED_EVENT = "zr-restaurant-omni-updated";

export const getRestaurantOmniStorageKey = (businessId: string): string =>
  `zr_${cleanBizId(businessId)}_restaurant_omni_v1`;

const book = defineBook<RestaurantOmniState>({
  keyOf: getRestaurantOmniStorageKey,
  isKey: (key) => /^zr_.+_restaurant_omni_v1$/.test(key),
  blank: createInitialState,
  complete,
  settle: (joined, mine, theirs) => {
    const state = joinWindows(joined, mine, theirs);
    const filedTwice = accountsFiledByBoth(state, mine, theirs);
    if (filedTwice.length > 0) toFileAnew.set(state.businessId, filedTwice);
    return state;
  },
  totals: {
    menu: ["stockQty", "sold"],
    khataCustomers: ["totalBilled", "totalPaid", "totalUdhaar", "advance"],
    eventOrders: ["totalPaid", "remainingBalance"],
    deviceSync: ["mirrored"],
  },
  backup: { staysHere: "every device of a restaurant has it from the server" },
  // `resetRestaurantTestData` clears parts of it.
  reset: "never",
});

/** Diners whose credit two windows have filed with the counter's khata at the same moment. */
const toFileAnew = new Map<string, string[]>();

type Version = Partial<RestaurantOmniState>;

function accountsFiledByBoth(joined: Version, mine: Version, theirs: Version): string[] {
  const filed = joined.deviceSync?.mirrored ?? {};
  const isAnotherIn = ({ deviceSync }: Version, id: string) => deviceSync?.mirrored?.[id] !== filed[id];
  return Object.keys(filed).filter((id) => isAnotherIn(mine, id) && isAnotherIn(theirs, id));
}

/** Whether this business has a restaurant's books at all; reading them would begin some. */
export const hasBooks = (businessId: string): boolean => book.exists(businessId);

/** Fills what an older document lacks. Something else under this key is refused: the store sets it aside. */
function complete(found: Record<string, unknown>, businessId: string): RestaurantOmniState {
  // Khata entries are made from the accounts below when the document has none.
  const { khataEntries: _, ...blank } = createInitialState(businessId);
  if (![found.tables, found.menu, found.kots].every(Array.isArray)) throw new TypeError("not a restaurant's books");
  const state = { ...blank, ...found, businessId } as RestaurantOmniState;
  for (const [field, value] of Object.entries(blank)) {
    if (Array.isArray(value) && !Array.isArray(found[field])) Object.assign(state, { [field]: value });
  }
  if (!Array.isArray(state.menuCategories)) delete state.menuCategories;
  state.nextEventNumber = Number(state.nextEventNumber) || blank.nextEventNumber;
  return withTodayMarked(withJoinedFields(withWholeRecords(state)));
}

export const deviceSyncOf = (state: RestaurantOmniState): DeviceSync =>
  state.deviceSync ?? { deviceId: randomBase36(8), revision: 0, unsent: {} };

/** The shop's time: this device's clock, corrected by the server's once it was heard. */
export const shopNowMs = ({ deviceSync }: RestaurantOmniState): number => deviceMs() + (deviceSync?.clockOffset ?? 0);

/**
 * In a restaurant all tills share their books, so that every screen takes the shop's time and not its device's. Answers
 * the way back to the device's own.
 */
export function followServerClock(businessId: string): () => void {
  const follow = () => correctClock(book.read(businessId).deviceSync?.clockOffset ?? 0);
  follow();
  const stop = book.subscribe((changed) => changed === businessId && follow());
  return () => {
    stop();
    correctClock(0);
  };
}

const markedDays = new Map<string, string>();

/** The document as it stands; bills know whether they are today's, and lapsed guest orders are confirmed. */
export function loadState(businessId: string): RestaurantOmniState {
  const isNew = !markedDays.has(businessId) && !book.exists(businessId);
  let state = book.read(businessId);
  if (isNew) quietly(() => book.replace(businessId, state));

  const today = toLocalDateKey(shopNowMs(state));
  if (markedDays.get(businessId) !== today) {
    markedDays.set(businessId, today);
    const marked = withTodayMarked(state);
    if (marked !== state) state = quietly(() => book.replace(businessId, marked));
  }
  const confirmed = normalizeExpiredQrSessionsInState(state, shopNowMs(state));
  return confirmed.state === state ? state : quietly(() => book.replace(businessId, confirmed.state));
}

function withTodayMarked(state: RestaurantOmniState): RestaurantOmniState {
  const mark = todayMarker(state);
  const bills = mark(state.bills);
  const kitchenExpenses = mark(state.kitchenExpenses);
  if (bills === state.bills && kitchenExpenses === state.kitchenExpenses) return state;
  return { ...state, bills, kitchenExpenses };
}

/** Says of each record whether it is today's; those that say so already stay as they are. */
export function todayMarker(state: RestaurantOmniState) {
  const today = dayAt(shopNowMs(state));
  return <Record extends { createdAt: string; isToday: boolean }>(records: Record[]): Record[] => {
    const isRight = (record: Record) => record.isToday === isWithin(today, record.createdAt);
    if (records.every(isRight)) return records;
    return records.map((record) => (isRight(record) ? record : { ...record, isToday: !record.isToday }));
  };
}

let isQuiet = false;

function quietly<T>(write: () => T): T {
  const before = isQuiet;
  isQuiet = true;
  try {
    return write();
  } finally {
    isQuiet = before;
  }
}

// Also called for what another window of this device has changed.
book.subscribe((businessId) => {
  const accountIds = toFileAnew.get(businessId);
  if (accountIds && toFileAnew.delete(businessId)) {
    const state = book.read(businessId);
    putBooks(businessId, mirrorKhata(businessId, state, { accountIds: new Set(accountIds) }), true);
  }
  if (!isQuiet) emitUpdate(businessId);
});

export const emitUpdate = (businessId: string): void => raiseEvent(RESTAURANT_OMNI_UPDATED_EVENT, { businessId });

/** Puts a document in place that was joined with the server's, or is new; `isSilent` leaves the screens alone. */
export function putBooks(businessId: string, state: RestaurantOmniState, isSilent = false): void {
  quietly(() => (book.exists(businessId) ? book.advance(businessId, state) : book.replace(businessId, state)));
  if (!isSilent) emitUpdate(businessId);
}

const madeHere = " new";
const madeTooEarly = " early";
/** Whether the mark of something unsent says that the server has never had it. */
export const isMadeHere = (mark = ""): boolean => mark.includes(madeHere);
/** Whether the clock stood before the server's last word when it was made, and must have been wrong. */
export const isMadeTooEarly = (mark = ""): boolean => mark.endsWith(madeTooEarly);

export type Listed<List extends RecordList> = NonNullable<RestaurantOmniState[List]>[number];

/** The books while an operation works on them. What it throws away by failing was never written. */
export class RestaurantDraft {
  readonly state: RestaurantOmniState;
  /** The time of this operation, the same on everything it writes. */
  readonly now: string;
  private readonly countsFrom?: string;
  private readonly marks: Record<string, string> = {};
  /** Told apart from every other change, also from one in the same millisecond. */
  private readonly change: string;
  private readonly accounts = new Set<string>();
  private readonly copies = new Map<RecordList, Rec[]>();

  constructor(private readonly before: RestaurantOmniState) {
    this.state = { ...before };
    const { now, countsFrom } = momentAfterClearings(before);
    this.now = now;
    this.countsFrom = countsFrom;
    this.change = `${this.now} ${randomBase36(6)}`;
  }

  find<List extends RecordList>(list: List, id: string): Listed<List> | undefined {
    return findById(this.state[list] as unknown as (Listed<List> & Rec)[], id);
  }

  /** A new record, first in its list or, with `atEnd`, last. */
  add<List extends RecordList>(list: List, record: Listed<List>, { atEnd = false } = {}): Listed<List> {
    return this.write(list, record as Rec, undefined, atEnd) as unknown as Listed<List>;
  }

  /** The new form of a record; one that is not there yet is added. */
  put<List extends RecordList>(list: List, record: Listed<List>): Listed<List> {
    return this.write(list, record as Rec, this.find(list, record.id) as Rec | undefined) as unknown as Listed<List>;
  }

  private write(list: RecordList, record: Rec, there: Rec | undefined, atEnd = false): Rec {
    const next: Rec = { ...record, updatedAt: stampAfter(this.now, there?.updatedAt, record.updatedAt) };
    if (this.countsFrom && !there && madeAt(next) === this.now) next.countsFrom = this.countsFrom;
    this.place(list, next, there, atEnd);
    if (list === "menu" && next.imageUrl !== there?.imageUrl) this.mark(`photos/${next.id}`);
    if (list === "khataEntries") this.accounts.add(next.accountId).add(there?.accountId ?? "");
    if (list === "khataCustomers") this.accounts.add(next.id);
    return next;
  }

  /** Copying a year of bills takes its time: it happens once for an operation, however many records it writes. */
  private place(list: RecordList, next: Rec, there: Rec | undefined, atEnd = false): void {
    const records = listOf<Rec>(this.state[list]);
    const isCopy = this.copies.get(list) === records;
    let copy = records;
    if (there) {
      if (!isCopy) copy = records.slice();
      copy[placeOf(copy, next.id)] = next;
    } else if (!isCopy) copy = atEnd ? records.concat([next]) : [next].concat(records);
    else if (atEnd) copy.push(next);
    else copy.unshift(next);
    this.copies.set(list, copy);
    Object.assign(this.state, { [list]: copy });
    this.mark(`${list}/${next.id}`, !there);
  }

  /** What the day's work notes on a record is no edit of it: a new price or number from elsewhere stays. */
  note<List extends RecordList>(list: List, record: Listed<List>): Listed<List> {
    this.place(list, record as Rec, this.find(list, record.id) as Rec);
    return record;
  }

  /** Plates sold are counted by device. */
  sell(dish: MenuDish, plates: number, seller = this.device().deviceId): void {
    const stock = stockCountOf(dish);
    const sold = { ...stock.sold, [seller]: (stock.sold[seller] ?? 0) + plates };
    this.note("menu", withStock(dish, { ...stock, sold }));
  }

  remove(list: RecordList, id: string): void {
    const record = this.find(list, id) as Rec | undefined;
    Object.assign(this.state, { [list]: listOf<Rec>(this.state[list]).filter((record) => record.id !== id) });
    this.markDeletion(id, { deleted: true, list }, record && countedFrom(record));
    if (list === "khataCustomers") this.accounts.add(id);
  }

  /** Dated after the record, whose time may come from a device whose clock is ahead. */
  markDeletion(id: string, mark: Omit<DeletionMark, "at">, recordedAt?: string): void {
    const at = stampAfter(this.now, this.state.deletedIds?.[id]?.at, recordedAt);
    this.state.deletedIds = { ...this.state.deletedIds, [id]: { at, ...mark } };
    this.mark(`deletedIds/${id}`);
  }

  /** The next number of a sequence. */
  take(counter: Counter): number {
    const device = this.device();
    const [reserved, ...others] = (counter === "nextBillNumber" && device.billNumbers) || [];
    if (reserved !== undefined) this.state.deviceSync = { ...device, billNumbers: others };
    const number = reserved ?? this.state[counter];
    this.state[counter] = Math.max(this.state[counter], number + 1);
    this.mark(`${counter}/`);
    return number;
  }

  setMeta(fields: Partial<RestaurantMeta>): void {
    const meta = this.state.restaurantMeta ?? {};
    const changedAt: Record<string, string> = { ...meta.changedAt };
    for (const field of Object.keys(fields)) {
      if (!fieldsWithOwnTime.has(field)) changedAt[field] = stampAfter(this.now, changedAt[field]);
      this.mark(`restaurantMeta/${field}`);
    }
    this.state.restaurantMeta = { ...meta, ...fields, changedAt };
  }

  setCategories(menuCategories: string[] | undefined, customCategories: string[]): void {
    this.state.menuCategories = menuCategories;
    if (!menuCategories) delete this.state.menuCategories;
    this.state.customCategories = customCategories;
    this.state.categoriesChangedAt = stampAfter(this.now, this.state.categoriesChangedAt);
    this.mark("categories/");
  }

  /** Works these accounts' figures out anew, also where an account is gone. */
  recountKhata(accountIds: readonly string[]): void {
    for (const id of accountIds) this.accounts.add(id);
  }

  /** What was made here says so until the server has it, also when it is changed meanwhile. */
  mark(key: string, isNew = false): void {
    const { unsent, heardHour = 0 } = this.before.deviceSync ?? {};
    const [, ...made] = (this.marks[key] ?? own(unsent, key) ?? "").split(/(?= new)/);
    const isEarly = Date.parse(this.now) < heardHour;
    this.marks[key] = this.change + (made[0] ?? (isNew ? madeHere + (isEarly ? madeTooEarly : "") : ""));
  }

  device(): DeviceSync {
    this.state.deviceSync ??= deviceSyncOf(this.before);
    return this.state.deviceSync;
  }

  /** What was only tried out never was: no day keeps it. */
  forgetDays(): void {
    this.keepsDays = false;
  }
  private keepsDays = true;

  /** The next document, with the khata figures that follow from its bills, or the same one when nothing changed. */
  close(): { state: RestaurantOmniState; khata: ChangedKhata } {
    const late = this.keepsDays ? lateChangesOf(this.before, this.state, Object.keys(this.marks), this.now) : [];
    for (const change of late) this.add("lateChanges", change);
    const billIds = ["bills", "deletedIds"].flatMap((list) => idsIn(Object.keys(this.marks), list));
    for (const entry of entriesOfBills(this.state, [...new Set(billIds)])) {
      const there = this.find("khataEntries", entry.id);
      this.place("khataEntries", entry, there as Rec | undefined, true);
      this.accounts.add(entry.accountId).add(there?.accountId ?? "");
    }
    showKhata(this.state, this.accounts);
    const khata = { accountIds: this.accounts, billIds };
    if (Object.keys(this.marks).length === 0) return { state: this.before, khata };
    const device = this.device();
    this.state.deviceSync = { ...device, unsent: { ...device.unsent, ...this.marks } };
    return { state: this.state, khata };
  }
}

/** Two devices' clocks agree within seconds; one that ran hours ahead must not date the evening's bills. */
function momentAfterClearings(state: RestaurantOmniState): Clearable & { now: string } {
  const now = new Date(shopNowMs(state)).toISOString();
  const { countsFrom } = afterClearings(state, now);
  const aheadMs = Date.parse(countsFrom ?? now) - Date.parse(now);
  return aheadMs <= 60_000 ? { now: countsFrom ?? now } : { now, countsFrom };
}

type Listener = (businessId: string) => void;
let afterChange: Listener = () => {};

/** The sync asks to hear of every change made here. */
export function onChangeHere(listener: Listener): void {
  afterChange = listener;
}

/** Takes one step of the books and saves it. A step that throws changes nothing. */
export function changeRestaurant<Result>(
  businessId: string,
  step: (books: RestaurantDraft) => Result,
  { isSilent = false } = {},
): Result {
  const before = loadState(businessId);
  const books = new RestaurantDraft(before);
  const result = step(books);
  const { state, khata } = books.close();
  if (state !== before) {
    putBooks(businessId, mirrorKhata(businessId, state, khata), isSilent);
    afterChange(businessId);
  }
  return result;
}
