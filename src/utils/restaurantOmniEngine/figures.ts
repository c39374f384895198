/** What the restaurant earned, and how full it is. */

import type { DayLedger } from "../../shared/dayLedger.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { roundRupee, sumOf } from "../../shared/money.ts";
import { loadState, shopNowMs } from "./books.ts";
import { ledgersOf } from "./ledgers.ts";
import type { RestaurantDashboardStats, RestaurantProfitSummary } from "./payloads.ts";

export function getProfitSummary(businessId: string, period: string): RestaurantProfitSummary {
  const books = loadState(businessId);
  const today = toLocalDateKey(shopNowMs(books));
  const sumsIn = <Entry, Figure extends string>(ledger: DayLedger<Entry, Figure>) => {
    if (period === "TODAY") return ledger.sums(ledger.on(today));
    return ledger.sumsAfter(period === "MONTH" ? endOfLastMonth(today) : undefined);
  };
  const { bills, expenses } = ledgersOf(books);
  const { count, selling, making } = sumsIn(bills);
  const kitchenKharcha = sumsIn(expenses).all;
  const netAsliMunafa = selling - making - kitchenKharcha;
  return {
    period,
    billCount: count,
    totalSelling: selling,
    rawMaterialCost: making,
    kitchenKharcha,
    netAsliMunafa,
    profitMarginPct: selling > 0 ? roundRupee((netAsliMunafa * 1000) / selling) / 10 : 0,
  };
}

const endOfLastMonth = (day: string): string =>
  new Date(Date.parse(`${day.slice(0, 7)}-01T00:00:00`) - 1).toISOString();

export function getDashboardStats(businessId: string): RestaurantDashboardStats {
  const { tables, kots, menu, khataCustomers } = loadState(businessId);
  const [today, month] = [getProfitSummary(businessId, "TODAY"), getProfitSummary(businessId, "MONTH")];
  const dineIn = tables.filter((slot) => slot.slotType === "TABLE");
  const countIn = (slots: typeof tables, ...statuses: string[]) =>
    slots.filter((slot) => statuses.includes(slot.status)).length;
  return {
    todaySelling: today.totalSelling,
    todayBillsCount: today.billCount,
    occupiedTablesCount: countIn(tables, "OCCUPIED", "BILL_PRINTED"),
    busyTablesCount: countIn(dineIn, "OCCUPIED", "BILL_PRINTED"),
    bookedTablesCount: countIn(dineIn, "BOOKED"),
    vacantTablesCount: countIn(dineIn, "VACANT"),
    totalTablesCount: tables.length,
    dineInTotalCount: dineIn.length,
    runningKotsCount: kots.filter((kot) => ["NEW", "PREPARING", "PENDING"].includes(kot.status)).length,
    availableMenuCount: menu.filter((dish) => dish.isAvailable).length,
    outOfStockMenuCount: menu.filter((dish) => !dish.isAvailable).length,
    todayNetProfit: today.netAsliMunafa,
    monthNetProfit: month.netAsliMunafa,
    totalKhataPending: sumOf(khataCustomers, (account) => account.totalUdhaar),
  };
}
