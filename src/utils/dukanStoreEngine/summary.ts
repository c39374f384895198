import type { DayLedger } from "../../shared/dayLedger.ts";
import { type DayKey, todayKey } from "../../shared/days.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { oncePerName, oncePerVersions } from "../../shared/lists.ts";
import { figuresOf, type LateChange } from "../lateChanges.ts";
import { businessOf, readBooks } from "./books.ts";
import { type OutsideMoney, type OutsideSale, outsideMoney, outsideSales } from "./outsideMoney.ts";
import { createLedgers, type Ledgers, summarise } from "./summaryRules.ts";
import type { DukanState, DukanSummary } from "./types.ts";

/** The counter's figures of a day (today, unless told). The same object until the books or the date change. */
export function getSummary(tenantId?: string, targetDateKey?: string): DukanSummary {
  const businessId = businessOf(tenantId);
  const today = todayKey();
  const day = targetDateKey?.slice(0, 10) || today;
  return summaryOf(readBooks(tenantId), outsideMoney(businessId), outsideSales(businessId), businessId, day, today);
}

const summaryOf = oncePerVersions(
  (
    books: DukanState,
    moved: readonly OutsideMoney[],
    invoices: readonly OutsideSale[],
    businessId: string,
    selectedDay: DayKey,
    today: DayKey,
  ) => summarise(books, ledgersFor(businessId), selectedDay, today, { moved, invoices }),
);

const ledgersOf = oncePerName(createLedgers);
const ledgersFor = (businessId: string): Ledgers => ledgersOf(cleanBizId(businessId));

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
