import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { DukanStoreEngine as counter, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { EmiEngine } from "../emi/index.ts";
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

test("the month is the shop's one profit; pieces written down by hand stand beside it", () => {
  const shop = "shop_margin";
  setClock(Date.parse("2026-12-20T10:00:00"));
  const car = { itemName: " Car ", identifier: "C1", category: "", refurbishmentCost: 2000, laborCost: 1500 };
  addMarginRecord(shop, { ...car, purchasePrice: 50_000, sellingPrice: 60_000, status: "SOLD" });
  addMarginRecord(shop, { ...car, purchasePrice: 50_000, sellingPrice: 60_000, status: "IN_STOCK" });
  const records = listAddedMargins(shop);
  expect(records.at(-1)).toMatchObject({ itemName: "Car", totalCostToDealer: 53_500, profitMarginPercent: 10.83 });
  const paid = { paymentMode: "CASH", cashPaid: 1000, upiPaid: 0, udhaarAmount: 0 } as const;
  const items = [{ id: "x", name: "Rice", price: 1000, quantity: 1, cost: 700 }];
  const totals = { customerName: "", subTotal: 1000, gstTotal: 0, grandTotal: 1000, isGstBill: false };
  counter.addQuickBill({ items, ...totals, ...paid }, shop);
  counter.addPettyExpense(700, "SAMAN_PURCHASE", "", "GALLAH", undefined, shop);
  counter.addPettyExpense(50, "CHAI_SAMOSA", "", "GALLAH", undefined, shop);
  expect(marginsOfMonth(shop, records, "2026-12")).toMatchObject({
    soldCount: 1,
    grossProfit: 300,
    byHand: { count: 1, profit: 6500 },
    expenses: [{ amount: 50 }],
    totalExpenses: 50,
    netProfit: 250,
  });

  const phone = { customerId: "c1", customerName: "Asha", customerPhone: "", assetName: "Phone" };
  const { installments } = EmiEngine.createContract({
    tenantId: shop,
    ...phone,
    assetTotalAmount: 40_000,
    downPayment: 10_000,
    startDate: "2026-11-10T10:00:00",
  });
  EmiEngine.collectInstallment({ installmentId: installments[0]!.id, paidAmount: 3650, paymentMethod: "UPI" });
  expect(marginsOfMonth(shop, records, "2026-12", true)).toMatchObject({
    emiInterest: 600,
    emiFees: 50,
    netProfit: 900,
  });
});
