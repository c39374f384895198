/**
 * What lies in the drawer: everything booked since it was last cleared. Records tell by their time, but a clock that
 * ran ahead and was put right dates new cash before the clearance; such a record says itself when it went in.
 */
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import type { DrawerRecord, DukanState } from "./types.ts";

type Booked = DrawerRecord & { createdAt?: string; paidAt?: string };

/** To be written on a record that is booked now; `time` is its own, which a person may have chosen. */
export function drawerMark({ gallaClearedAtIso: clearedAt }: DukanState, time: string): DrawerRecord {
  const isEntryOfToday = toLocalDateKey(time) >= todayKey();
  return clearedAt && time <= clearedAt && isEntryOfToday ? { inDrawerAt: justAfter(clearedAt) } : {};
}

const justAfter = (time: string): string => new Date(Date.parse(time) + 1).toISOString();

const drawerTimeOf = ({ inDrawerAt, createdAt, paidAt }: Booked): string => inDrawerAt ?? createdAt ?? paidAt ?? "";

/** Whether the cash of a record was taken out with the last clearance. */
export const isCleared = ({ gallaClearedAtIso: clearedAt }: DukanState, record: Booked): boolean =>
  !!clearedAt && drawerTimeOf(record) <= clearedAt;

/** Puts cash in the drawer or takes it out, unless its record is older than the clearance that emptied it. */
export function moveDrawer(books: DukanState, change: number, record: Booked): DukanState {
  if (isCleared(books, record) || change === 0) return books;
  return { ...books, openingCash: Math.max(0, roundPaise(books.openingCash + change)) };
}

/** The time up to which a clearance empties the drawer: now, or later when something in it is dated later. */
export const clearedUpTo = (now: string, inDrawer: readonly string[]): string =>
  new Date(inDrawer.reduce((last, time) => Math.max(last, Date.parse(time) || 0), Date.parse(now))).toISOString();

export function timesInDrawer(books: DukanState): string[] {
  const { bills, expenses, udhaarPayments, moneyInEntries, recycleBin, gallaClearedAtIso = "" } = books;
  // A deleted record may come back, and has then been cleared all the same.
  const deleted = recycleBin.map(({ payload }) => (payload ?? {}) as Booked);
  const paidBack = (books.lateChanges ?? []).map(({ at, movedAt = at }) => movedAt);
  const records = [bills, expenses, udhaarPayments, moneyInEntries, deleted].flat().map(drawerTimeOf);
  return [gallaClearedAtIso, ...records, ...paidBack];
}
