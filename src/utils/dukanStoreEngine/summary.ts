import type { DayLedger } from "../../shared/dayLedger.ts";
import { type DayKey, todayKey } from "../../shared/days.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { oncePerVersions } from "../../shared/lists.ts";
import { figuresOf, type LateChange } from "../lateChanges.ts";
import { businessOf, readBooks } from "./books.ts";
import { outsideMoney, outsideSales } from "./outsideMoney.ts";
import { createLedgers, type Ledgers, summarise } from "./summaryRules.ts";
import type { DukanState, DukanSummary } from "./types.ts";

const ledgersOf = new Map<string, Ledgers>();
const summariesOf = oncePerVersions(
  (_books: DukanState, _moved: object, _invoices: object) => new Map<string, DukanSummary>(),
);

/** The counter's figures of a day (today, unless told). The same object until the books or the date change. */
export function getSummary(tenantId?: string, targetDateKey?: string): DukanSummary {
  const books = readBooks(tenantId);
  const today = todayKey();
  const selectedDay = targetDateKey?.slice(0, 10) || today;
  const moved = outsideMoney(businessOf(tenantId));
  const invoices = outsideSales(businessOf(tenantId));
  const summaries = summariesOf(books, moved, invoices);

  const which = `${selectedDay} on ${today}`;
  const ledgers = ledgersFor(businessOf(tenantId));
  const summary = summaries.get(which) ?? summarise(books, ledgers, selectedDay, today, { moved, invoices });
  summaries.set(which, summary);
  return summary;
}

function ledgersFor(businessId: string): Ledgers {
  const key = cleanBizId(businessId);
  const ledgers = ledgersOf.get(key) ?? createLedgers();
  ledgersOf.set(key, ledgers);
  return ledgers;
}

/** All bills with their sums by day, as the dashboard keeps them. */
export const getBillsByDay = (tenantId?: string): Ledgers["bills"] =>
  ledgersFor(businessOf(tenantId)).bills.follow(readBooks(tenantId).bills);

/** What the counter's records of some days count for, both days included; `after` a moment of a single day, if it is given. */
export function getFigures(from: DayKey, to: DayKey, tenantId?: string, after = "") {
  const { bills, expenses, udhaarPayments, moneyInEntries, lateChanges } = readBooks(tenantId);
  const ledgers = ledgersFor(businessOf(tenantId));
  const of = <Entry, Figure extends string>(
    ledger: DayLedger<Entry, Figure>,
    list: readonly Entry[],
    kind?: LateChange["kind"],
  ) => figuresOf(ledger.follow(list), kind && { changes: lateChanges, kind }, from, to, after);
  return {
    bills: of(ledgers.bills, bills, "BILL"),
    expenses: of(ledgers.expenses, expenses, "EXPENSE"),
    payments: of(ledgers.payments, udhaarPayments, "PAYMENT"),
    moneyIn: of(ledgers.moneyIn, moneyInEntries, "MONEY_IN"),
    other: of(ledgers.outside, outsideMoney(businessOf(tenantId))),
  };
}
