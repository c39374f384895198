import { expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { stockHealth } from "../../ui/shop/stockHealth.ts";
import { DukanStoreEngine as counter, estimatedProfit, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { dayTotals, monthTotals } from "./dayTotals.ts";
import { estimatedMonthProfit } from "./figures.ts";

test("an estimate divides by no sales and may be a loss", () => {
  expect(estimatedProfit({ todaySales: 0, todayRunningCosts: 50 })).toEqual({ net: -50, marginPercent: 0 });
  expect(estimatedProfit({ todaySales: 24_860, todayRunningCosts: 1720 })).toEqual({ net: 4246, marginPercent: 17 });
  expect(estimatedMonthProfit(1000, 300)).toBe(-80);
});

test("stock without any buying rate is worth what the summary says", () => {
  const item = (availableQty: unknown, buyingRate?: number) =>
    ({ availableQty, buyingRate, minStockLevel: 5 }) as StockItem;
  const counts = { totalItems: 4, totalAvailableQty: 13, outCount: 2, lowCount: 1, healthyCount: 1 };
  const items = [item(10), item(3), item(-2), item("?")];
  expect(stockHealth(items, 700)).toEqual({ ...counts, totalValue: 700 });
  expect(stockHealth([item(10, 8), ...items.slice(1)], 700)).toEqual({ ...counts, totalValue: 80 });
});

test("a month holds its own days and no voided bill, also after bills come and go", () => {
  const shop = "month";
  const sellOn = (day: number, month: number, grandTotal: number) => {
    setClock(new Date(2026, month, day, 12).getTime());
    const paid = { paymentMode: "CASH" as const, cashPaid: grandTotal, upiPaid: 0, udhaarAmount: 0 };
    const bill = { customerName: "", items: [], subTotal: grandTotal, gstTotal: 0, grandTotal, isGstBill: false };
    return counter.addQuickBill({ ...bill, ...paid }, shop);
  };
  sellOn(30, 10, 1000);
  sellOn(1, 11, 20.5);
  const mistake = sellOn(2, 11, 300);
  expect(monthTotals(shop, "2026-12-02")).toEqual({ sales: 320.5, expenses: 0, goods: 0 });
  counter.voidQuickBill(mistake.id, "Wrong", "Owner", shop);
  counter.addPettyExpense(7, "PETROL", "", "UPI", undefined, shop);
  counter.addPettyExpense(500, "SAMAN_PURCHASE", "", "GALLAH", undefined, shop);
  expect(monthTotals(shop, "2026-12-02")).toEqual({ sales: 20.5, expenses: 507, goods: 500 });
  // Goods on the shelf are no loss of the day that they were bought on.
  expect(estimatedProfit(counter.getSummary(shop, "2026-12-02")).net).toBe(-7);
  expect(dayTotals(shop, "2026-11-30", "2026-12-01").map(({ sales }) => sales)).toEqual([1000, 20.5]);
  setClock();
});
