/**
 * Copies of the supplier and payroll books inside the restaurant's, whose cash payments leave its drawer. Other
 * devices have suppliers and payments of their own: a record is taken off only when this device has seen it go.
 */

import { listOf } from "../../shared/lists.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { changeRestaurant, type RestaurantDraft } from "./books.ts";
import { isGone, own } from "./merge/marks.ts";
import { hasRecords, type MirrorName } from "./merge/mirrors.ts";
import { findById, isSame, type Rec, withRecords } from "./merge/records.ts";
import type { MirroredBook, OtherMoney } from "./types.ts";

/** What each area handed over last, to see what it has deleted since. */
const lastHanded = new Map<string, MirroredBook>();

/** `isRestored`: a backup has put the khata back, after whatever reset this device may still hear of. */
export const syncRawMaterialState = (businessId: string, state: unknown, isRestored = false): void =>
  copyBook(businessId, "rawMaterialState", state as MirroredBook, isRestored);

export const syncStaffPayrollState = (businessId: string, state: unknown): void =>
  copyBook(businessId, "staffPayrollState", state as MirroredBook);

const lastMoney = new Map<string, readonly OtherMoney[]>();

/** What the back office and the quick counter moved, and no list of the restaurant has. */
export function syncOtherMoney(businessId: string, handed: readonly OtherMoney[]): void {
  const before = lastMoney.get(businessId);
  if (handed === before) return;
  lastMoney.set(businessId, handed);
  changeRestaurant(businessId, (books) => {
    const there = listOf<OtherMoney & Rec>(books.state.otherMoney);
    const { deviceId } = books.device();
    // What went while no window was open, or just as it closed.
    const ids = new Set(before ? [] : handed.map(({ id }) => id));
    const gone = before ? [] : there.filter((record) => record.deviceId === deviceId && !ids.has(record.id));
    for (const { id } of gone) books.markDeletion(id, { deleted: true, list: "otherMoney" });
    const kept = gone.length > 0 ? there.filter((record) => !gone.includes(record)) : there;
    const next = copyList(books, "otherMoney", kept, [...handed] as Rec[], before && ([...before] as Rec[]), {
      mark: { deviceId },
    });
    if (next.length > 0 || there.length > 0) books.state.otherMoney = next as unknown as OtherMoney[];
  });
}

function copyBook(businessId: string, name: MirrorName, handed: MirroredBook, isRestored = false): void {
  const key = `${businessId} ${name}`;
  const before = lastHanded.get(key);
  lastHanded.set(key, handed);
  changeRestaurant(
    businessId,
    (books) => {
      const book: MirroredBook = { ...books.state[name] };
      for (const [field, value] of Object.entries(handed)) {
        if (Array.isArray(value) && (hasRecords(value) || hasRecords(before?.[field]) || hasRecords(book[field]))) {
          book[field] = copyList(
            books,
            `${name}.${field}`,
            listOf(book[field]),
            value,
            before && listOf(before[field]),
            { isRestored },
          );
        } else if (!isSame(value, book[field])) {
          book[field] = value;
          books.mark(`${name}/${field}`);
        }
      }
      books.state[name] = book;
    },
    { isSilent: true },
  );
}

const unmarked = { updatedAt: undefined, deviceId: undefined };

function copyList(
  books: RestaurantDraft,
  list: string,
  there: Rec[],
  handed: Rec[],
  before?: Rec[],
  { mark = {}, isRestored = false } = {},
): Rec[] {
  const ids = new Set(handed.map((record) => record.id));
  const gone = listOf<Rec>(before).filter((record) => !ids.has(record.id));
  const [clearable = list] = list.split(".");
  for (const record of gone) books.markDeletion(record.id, { deleted: true, list: clearable });
  const unchanged = new Set(before);
  const idsBefore = new Set(before?.map((record) => record.id));
  const clearedAt = own(books.state.clearedLists, clearable);
  const news = handed.filter((record) => {
    if (unchanged.has(record)) return false;
    const isUnheardOf = isRestored && !findById(there, record.id);
    if (!isGone(books.state, clearable, record) && !isUnheardOf) return true;
    // Another device has deleted or cleared it, and its own book does not know that yet; or it was just brought back.
    const isBack = !!before && !idsBefore.has(record.id);
    if (isBack) books.markDeletion(record.id, { deleted: false }, clearedAt);
    return isBack;
  });
  const changed = news.filter((record) => {
    const known = findById(there, record.id);
    return !known || !isSame({ ...known, ...unmarked }, { ...record, ...unmarked });
  });
  for (const record of changed) books.mark(`${list}/${record.id}`, !findById(there, record.id));
  const goneIds = new Set(gone.map((record) => record.id));
  const kept = there.filter((record) => !goneIds.has(record.id));
  const dated = changed.map((record) => ({
    ...record,
    ...mark,
    updatedAt: stampAfter(books.now, findById(there, record.id)?.updatedAt),
  }));
  return withRecords(kept, dated, { timeOf: (record) => record.createdAt ?? "", newestFirst: true });
}
