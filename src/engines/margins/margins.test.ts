import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { DukanStoreEngine as counter, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { profitIn } from "../account/profit.ts";
import { computeCounterClosingSummary } from "../closing/index.ts";
import { EmiEngine } from "../emi/index.ts";
import { getProfitAndLossStatement, reconcileProfitAndLoss } from "../profit/index.ts";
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
  expect(marginsOfMonth(shop, records, "2026-12")).toMatchObject({
    emiInterest: 600,
    emiFees: 50,
    netProfit: 900,
  });
});

test("what an instalment earned is in the profit of its day on every screen, and a day that is over keeps its own", () => {
  const shop = "shop_one_profit";
  const on = (day: string) => setClock(Date.parse(`${day}T10:00:00`));
  on("2026-11-05");
  const phone = { customerId: "c1", customerName: "Asha", customerPhone: "", assetName: "Phone" };
  const plan = { ...phone, assetTotalAmount: 1000, downPayment: 0, processingFee: 0, tenureMonths: 3 };
  const { installments, interestAmountTotal } = EmiEngine.createContract({ tenantId: shop, ...plan });
  const pay = (at: number, paidAmount: number) =>
    EmiEngine.collectInstallment({ installmentId: installments[at]!.id, paidAmount, paymentMethod: "CASH" });

  const profits = (startDate: string, endDate: string) => {
    const statement = getProfitAndLossStatement({ businessId: shop, preset: "CUSTOM", startDate, endDate });
    expect(statement.operatingProfit).toBe(profitIn(shop, startDate, endDate).profit);
    expect(reconcileProfitAndLoss(shop, startDate, endDate)).toMatchObject({ isReconciled: true });
    if (startDate === endDate) {
      expect(computeCounterClosingSummary(shop, startDate).netProfit).toBe(statement.operatingProfit);
    }
    return statement.operatingProfit;
  };
  on("2026-12-07");
  pay(0, 100);
  expect(profits("2026-12-07", "2026-12-07")).toBe(5.66);
  on("2026-12-08");
  pay(0, 253.33);
  expect([profits("2026-12-07", "2026-12-07"), profits("2026-12-08", "2026-12-08")]).toEqual([5.66, 14.34]);
  expect(marginsOfMonth(shop, [], "2026-12")).toMatchObject({ grossProfit: 0, emiInterest: 20, netProfit: 20 });
  on("2027-01-08");
  pay(1, 706.67);
  expect(profits("2026-11-01", "2027-01-31")).toBe(interestAmountTotal);

  // Seven days beyond the grace cost ₹50 each. They repay nothing of the ₹1,020, so they are earned whole.
  const late = EmiEngine.createContract({ tenantId: shop, ...plan, tenureMonths: 1 }).installments[0]!.id;
  on("2027-02-18");
  EmiEngine.collectInstallment({ installmentId: late, paidAmount: 1370, paymentMethod: "CASH", applyLateFine: true });
  expect(profits("2027-02-18", "2027-02-18")).toBe(20 + 350);
});
