/** Facts that travel with the books so that nothing comes back: deletions, and lists emptied by a data reset. */
import { later, stampAfter } from "../../../shared/stamps.ts";
import type { RestaurantOmniState } from "../types.ts";
import type { Rec } from "./records.ts";
import type { Clearable, DeletionMark } from "./types.ts";

type Marked = Pick<RestaurantOmniState, "deletedIds" | "clearedLists">;

/** Ids come from outside: only own keys count, so that a record called "constructor" is not taken for a deleted one. */
export const own = <T>(map: Record<string, T> | undefined, key: string): T | undefined =>
  map && Object.hasOwn(map, key) ? map[key] : undefined;

export function joinDeletions(
  stored: Record<string, DeletionMark> = {},
  arrived: Record<string, DeletionMark> = {},
): { marks: Record<string, DeletionMark>; changed: string[] } {
  const news = Object.entries(arrived).filter(([id, mark]) => {
    const there = own(stored, id);
    if (!mark || typeof mark.at !== "string" || !isSafeKey(id)) return false;
    return !there || rankOf(mark) > rankOf(there);
  });
  if (news.length === 0) return { marks: stored, changed: [] };
  return { marks: { ...stored, ...Object.fromEntries(news) }, changed: news.map(([id]) => id) };
}

/** Of two marks of one millisecond every copy keeps the same. Deleted and brought back in one: it stays. */
const rankOf = ({ at, deleted, list = "~", isUnheardOf }: DeletionMark): string =>
  `${at} ${deleted ? `${list} ${isUnheardOf ? 1 : 0}` : "~~"}`;

const isSafeKey = (key: string): boolean => key !== "__proto__" && key.length <= 200;

export function joinClearings(
  stored: Record<string, string> = {},
  arrived: Record<string, string> = {},
): Record<string, string> {
  const joined = { ...stored };
  for (const [list, at] of Object.entries(arrived)) {
    if (isSafeKey(list) && typeof at === "string") joined[list] = later(own(stored, list), at) ?? at;
  }
  return joined;
}

/** When a record came into being, whatever its list calls it. */
export const madeAt = (record: Rec): string =>
  record.createdAt ?? record.clearedAt ?? record.dateIso ?? record.at ?? "";

/**
 * For a new record: whoever knows that the drawer was cleared or a list emptied books after it, or his record would
 * count as taken out.
 */
export function afterClearings(books: Marked & Pick<RestaurantOmniState, "restaurantMeta">, now: string): Clearable {
  const clearings = [books.restaurantMeta?.gallaClearedAtIso, ...Object.values(books.clearedLists ?? {})];
  const next = stampAfter(now, ...clearings);
  return next === now ? {} : { countsFrom: next };
}

/** What a clearing is compared with. */
export const countedFrom = (record: Rec): string => record.countsFrom ?? madeAt(record);

/** Whoever gives an expense the id of a bill has it deleted, and the bill stays. */
export function isDeletedFrom({ deletedIds }: Marked, list: string, id: string): boolean {
  const mark = own(deletedIds, id);
  return !!mark?.deleted && (mark.list ?? list) === list;
}

/** Whether a record may no longer stand in its list; one taken out of the recycle bin after the list was emptied may. */
export function isGone(marks: Marked, list: string, record: Rec): boolean {
  const mark = own(marks.deletedIds, record.id);
  // A diner's account has the same id whenever it is opened; one opened after the deletion is there.
  const isNewAccount = list === "khataCustomers" && !!mark && countedFrom(record) > mark.at;
  if (isDeletedFrom(marks, list, record.id) && !isNewAccount) return true;
  const cleared = own(marks.clearedLists, list);
  return !!cleared && countedFrom(record) <= cleared && !(mark && mark.at > cleared);
}

/** What a join has brought of deletions and clearings; only records that they may concern are looked at. */
export interface NewMarks {
  ids: ReadonlySet<string>;
  areListsCleared: boolean;
}

export const isGoneNow = (marks: NewMarks, books: Marked, list: string, record: Rec): boolean =>
  (marks.areListsCleared || marks.ids.has(record.id)) && isGone(books, list, record);
