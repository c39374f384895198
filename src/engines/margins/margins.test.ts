import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import type { DukanState, PettyExpense, QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { addMarginRecord, listAddedMargins, marginOfBill, marginsOfMonth } from "./index.ts";

afterEach(() => setClock());

const bill = (grandTotal: number, createdAt = "2026-12-10T08:00:00.000Z", more = {}) =>
  ({ id: `b${grandTotal}`, billNumber: "BILL-1", items: [], grandTotal, createdAt, ...more }) as unknown as QuickBill;

test.each([
  [1000, 760, 240, 24],
  [99, 75, 24, 24.2],
  [0.5, 0, 0.5, 100],
  [0, 0, 0, 0],
])("a bill of ₹%d", (total, totalCostToDealer, netProfit, profitMarginPercent) => {
  expect(marginOfBill(bill(total))).toMatchObject({ totalCostToDealer, netProfit, profitMarginPercent });
});

test("the month takes its own sales once, without voided bills and without goods bought a second time", () => {
  setClock(Date.parse("2026-12-20T10:00:00"));
  const car = { itemName: " Car ", identifier: "C1", category: "", refurbishmentCost: 2000, laborCost: 1500 };
  addMarginRecord("shop_margin", { ...car, purchasePrice: 50_000, sellingPrice: 60_000, status: "SOLD" });
  addMarginRecord("shop_margin", { ...car, purchasePrice: 50_000, sellingPrice: 60_000, status: "IN_STOCK" });
  const records = listAddedMargins("shop_margin");
  expect(records.at(-1)).toMatchObject({ itemName: "Car", totalCostToDealer: 53_500, profitMarginPercent: 10.83 });
  const books = {
    bills: [bill(100_000), bill(500, "2026-11-30T08:00:00.000Z"), bill(700, undefined, { approvalStatus: "REJECTED" })],
    expenses: [
      { id: "e1", category: "SAMAN_PURCHASE", amount: 76_000, createdAt: "2026-12-10T08:00:00.000Z" },
      { id: "e2", category: "CHAI_NASHTA", amount: 500, createdAt: "2026-12-10T08:00:00.000Z" },
    ] as PettyExpense[],
  } as Pick<DukanState, "bills" | "expenses">;
  expect(marginsOfMonth(books, records, "2026-12")).toMatchObject({
    soldCount: 2,
    grossProfit: 30_500,
    totalExpenses: 500,
    netProfit: 30_000,
  });
});
