/** What the restaurant earned, and how full it is. */
import { roundRupee, sumOf } from "../../shared/money.ts";
import { loadState, shopNowMs } from "./books.ts";
import { isBillCountedInTotals } from "./merge/khata.ts";
import type { RestaurantDashboardStats, RestaurantProfitSummary } from "./payloads.ts";
import { dayAt, isWithin, monthAt } from "./spans.ts";

export function getProfitSummary(businessId: string, period: string): RestaurantProfitSummary {
  const books = loadState(businessId);
  const now = shopNowMs(books);
  const span = { TODAY: dayAt(now), MONTH: monthAt(now) }[period];
  const isInPeriod = ({ createdAt }: { createdAt: string }) => !span || isWithin(span, createdAt);
  const bills = books.bills.filter((bill) => isInPeriod(bill) && isBillCountedInTotals(bill));
  const totalSelling = sumOf(bills, (bill) => bill.grossTotal);
  const rawMaterialCost = sumOf(bills, (bill) => bill.makingCostTotal);
  const kitchenKharcha = sumOf(books.kitchenExpenses.filter(isInPeriod), (expense) => expense.amount);
  const netAsliMunafa = totalSelling - rawMaterialCost - kitchenKharcha;
  return {
    period,
    billCount: bills.length,
    totalSelling,
    rawMaterialCost,
    kitchenKharcha,
    netAsliMunafa,
    profitMarginPct: totalSelling > 0 ? roundRupee((netAsliMunafa * 1000) / totalSelling) / 10 : 0,
  };
}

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
