/** What lay in the drawer in the morning and in the evening of any day: each clearance empties it, and all cash since then counts. */
import { addDays, type DayKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import type { DrawerOfDay } from "./types.ts";

export interface DrawerBook {
  clearances: readonly string[];
  dayOf(time: string): DayKey;
  /** What came and went in cash on some days, both included. */
  cashOn(from: DayKey, to: DayKey): number;
  /** The same of one day, after a clearance on it, with what that one left in the drawer. */
  cashAfter(time: string): number;
}

const firstDay = "0000-01-01";
const lastDay = "9999-12-31";

/** All cash up to an evening, since a clearance or since ever. */
const cashSince = (book: DrawerBook, cleared: string, evening: DayKey): number =>
  cleared
    ? book.cashAfter(cleared) + book.cashOn(addDays(book.dayOf(cleared), 1), evening)
    : book.cashOn(firstDay, evening);

/** What each clearance took out, to the paisa: all that came since the one before, and after the last what is not there now. */
export function clearedFrom(book: DrawerBook, nowInIt: number): { at: string; amount: number }[] {
  const times = [...new Set(book.clearances)].sort();
  return times.map((at, place) => {
    const evening = book.dayOf(at);
    const left = place === times.length - 1 ? nowInIt - cashSince(book, at, lastDay) : 0;
    const came = cashSince(book, times[place - 1] ?? "", evening) - cashSince(book, at, evening);
    return { at, amount: roundPaise(came - left) };
  });
}

/** `nowInIt` is what the drawer says of itself; it can hold cash from before all records. */
export function drawerOfDay(day: DayKey, book: DrawerBook, nowInIt?: number): DrawerOfDay {
  const clearedBy = (evening: DayKey) =>
    book.clearances.reduce((last, time) => (time > last && book.dayOf(time) <= evening ? time : last), "");
  const since = (cleared: string, evening: DayKey) => cashSince(book, cleared, evening);
  const lastCleared = clearedBy(lastDay);
  const older = nowInIt === undefined ? 0 : nowInIt - since(lastCleared, lastDay);
  const on = (evening: DayKey) => {
    const cleared = clearedBy(evening);
    return roundPaise(since(cleared, evening) + (cleared === lastCleared ? older : 0));
  };
  const opening = on(addDays(day, -1));
  const closing = on(day);
  return { opening, cleared: roundPaise(opening + book.cashOn(day, day) - closing), closing };
}
