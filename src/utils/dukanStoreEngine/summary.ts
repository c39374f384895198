import { type DayKey, todayKey } from "../../shared/days.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { withLate } from "../lateChanges.ts";
import { businessOf, readBooks } from "./books.ts";
import { outsideMoney } from "./outsideMoney.ts";
import { createLedgers, type Ledgers, summarise } from "./summaryRules.ts";
import type { DukanState, DukanSummary } from "./types.ts";

const ledgersOf = new Map<string, Ledgers>();
const known = new WeakMap<DukanState, WeakMap<object, Map<string, DukanSummary>>>();

/** The counter's figures of a day (today, unless told). The same object until the books or the date change. */
export function getSummary(tenantId?: string, targetDateKey?: string): DukanSummary {
  const books = readBooks(tenantId);
  const today = todayKey();
  const selectedDay = targetDateKey?.slice(0, 10) || today;
  const moved = outsideMoney(businessOf(tenantId));
  const versions = known.get(books) ?? new WeakMap<object, Map<string, DukanSummary>>();
  known.set(books, versions);
  const summaries = versions.get(moved) ?? new Map<string, DukanSummary>();
  versions.set(moved, summaries);

  const which = `${selectedDay} on ${today}`;
  const summary = summaries.get(which) ?? summarise(books, ledgersFor(businessOf(tenantId)), selectedDay, today, moved);
  summaries.set(which, summary);
  return summary;
}

function ledgersFor(businessId: string): Ledgers {
  const key = cleanBizId(businessId);
  const ledgers = ledgersOf.get(key) ?? createLedgers();
  ledgersOf.set(key, ledgers);
  return ledgers;
}

/** What the counter's records of some days count for, both days included. */
export function getFigures(from: DayKey, to: DayKey, tenantId?: string) {
  const { bills, expenses, udhaarPayments, lateChanges } = readBooks(tenantId);
  const ledgers = ledgersFor(businessOf(tenantId));
  return {
    bills: withLate(ledgers.bills.follow(bills).sumsBetween(from, to), lateChanges, "BILL", from, to),
    expenses: withLate(ledgers.expenses.follow(expenses).sumsBetween(from, to), lateChanges, "EXPENSE", from, to),
    payments: withLate(ledgers.payments.follow(udhaarPayments).sumsBetween(from, to), lateChanges, "PAYMENT", from, to),
  };
}
