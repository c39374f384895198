/** What the restaurant earned, and how full it is. */

import { toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { loadState, shopNowMs } from "./books.ts";
import { getFigures } from "./ledgers.ts";
import type { RestaurantDashboardStats, RestaurantProfitSummary } from "./payloads.ts";
import { getActiveKots } from "./tickets.ts";

export function getProfitSummary(businessId: string, period: string): RestaurantProfitSummary {
  const today = toLocalDateKey(shopNowMs(loadState(businessId)));
  const month = today.slice(0, 7);
  const spans: Record<string, readonly [from: string, to: string]> = {
    TODAY: [today, today],
    MONTH: [`${month}-01`, `${month}-31`],
  };
  const { bills, expenses } = getFigures(businessId, ...(spans[period] ?? ["", "9999"]));
  const netAsliMunafa = roundPaise(bills.sales - bills.cost - expenses.all);
  return {
    period,
    billCount: bills.count,
    totalSelling: bills.sales,
    rawMaterialCost: bills.cost,
    kitchenKharcha: expenses.all,
    netAsliMunafa,
    profitMarginPct: bills.sales > 0 ? roundRupee((netAsliMunafa * 1000) / bills.sales) / 10 : 0,
  };
}

export function getDashboardStats(businessId: string): RestaurantDashboardStats {
  const { tables, menu, khataCustomers } = loadState(businessId);
  const today = getProfitSummary(businessId, "TODAY");
  const month = getProfitSummary(businessId, "MONTH");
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
    runningKotsCount: getActiveKots(businessId).filter((kot) => kot.status !== "READY").length,
    availableMenuCount: menu.filter((dish) => dish.isAvailable).length,
    outOfStockMenuCount: menu.filter((dish) => !dish.isAvailable).length,
    todayNetProfit: today.netAsliMunafa,
    monthNetProfit: month.netAsliMunafa,
    totalKhataPending: sumOf(khataCustomers, (account) => account.totalUdhaar),
  };
}
