/** Money of a new kind is written down once, and every screen that shows the day has it under its own name. */
import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { writeJson } from "../../utils/documents/index.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { type MoneyMove, moveMoney } from "../../utils/financialEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { analyzeCashFlow } from "../analytics/cashAndTax.ts";
import { computeCounterClosingSummary, computeLocalClosingSummary } from "../closing/index.ts";
import { buildDailySummaryReport, buildPaymentReport } from "../reports/index.ts";
import { resolveReportPeriod } from "../reports/periods.ts";
import { handOverOtherMoney } from "./otherMoney.ts";
import { spendingOf } from "./spending.ts";

afterEach(() => setClock());

const shop = "gift-card-shop";
const card: MoneyMove = {
  purpose: "Gift card",
  amount: 500,
  method: "CASH",
  paymentId: "card_1",
  partyName: "Meena",
  actor: { id: "u1", name: "Asha" },
};

const figures = () => {
  const drawer = counter.getSummary(shop);
  const closing = computeCounterClosingSummary(shop, todayKey());
  const { summary } = buildPaymentReport({ businessId: shop, preset: "TODAY" });
  const { liquidity, partyPosition } = buildDailySummaryReport(shop);
  return {
    money: [
      drawer.netCashBalance,
      closing.netCashInHand,
      summary.inflowByMethod.cash - summary.outflowByMethod.cash,
      liquidity.netDailyCashChange,
      analyzeCashFlow(shop, resolveReportPeriod("TODAY")).netCashFlow,
    ],
    recoveredUdhaar: [
      drawer.todayUdhaarRecovered,
      closing.udhaarRecovered,
      summary.customerCollectionsTotal,
      partyPosition.receivablesCollectedToday,
    ],
    named: summary.otherTotals,
  };
};

test("₹500 for a gift card is ₹500 everywhere and nobody's udhaar; half of it given back is money going out", () => {
  let now = new Date(2026, 10, 9, 10).getTime();
  setClock(() => now++);
  counter.joinBooks(shop);
  moveMoney(shop, card);
  expect(figures()).toEqual({
    money: [500, 500, 500, 500, 500],
    recoveredUdhaar: [0, 0, 0, 0],
    named: [{ purpose: "Gift card", amount: 500 }],
  });

  moveMoney(shop, { ...card, amount: -250 });
  expect(figures()).toEqual({
    money: [250, 250, 250, 250, 250],
    recoveredUdhaar: [0, 0, 0, 0],
    named: [{ purpose: "Gift card", amount: 250 }],
  });
  expect(counter.getSummary(shop)).toMatchObject({ todayCashExpenses: 250 });
});

test("what left the bank by card or transfer is called so in the evening's report and among what was spent", () => {
  const own = "paid-by-card";
  counter.joinBooks(own);
  moveMoney(own, { ...card, amount: -300, method: "CARD" });
  moveMoney(own, { ...card, amount: -200, method: "BANK_TRANSFER" });
  handOverOtherMoney(own);
  for (const evening of [computeCounterClosingSummary, computeLocalClosingSummary]) {
    const { expenses, upiOutflow } = evening(own, todayKey());
    const paid = Object.fromEntries(expenses.map(({ paymentMode, amount }) => [paymentMode, amount]));
    expect([paid, upiOutflow]).toEqual([{ CARD: 300, BANK_TRANSFER: 200 }, 500]);
  }
  expect(
    spendingOf(own)
      .map(({ source }) => source)
      .sort(),
  ).toEqual(["Bank", "Card"]);
});

test("cash from before all records lies in the evening's drawer", () => {
  writeJson("zr_old_galla_dukan_store_v1", { openingCash: 700 });
  expect(computeCounterClosingSummary("old_galla", todayKey()).drawer).toMatchObject({ closing: 700 });
});

test("money without an amount is a mistake of the caller and is not written down", () => {
  for (const amount of [0, Number.NaN])
    expect(() => moveMoney("gift-cards-2", { ...card, amount })).toThrow("Gift card");
});

test("in a restaurant, too, it lies in the drawer once, and the evening closes on it", () => {
  const place = "gift-card-restaurant";
  setClock(new Date(2026, 10, 9, 20).getTime());
  counter.joinBooks(place);
  restaurant.addGallaMoneyIn(place, { amount: 100, reason: "Khulle paise" });
  moveMoney(place, card);
  const items = [{ id: "pani", name: "Pani", quantity: 1, price: 20 }];
  const sums = { subTotal: 20, gstTotal: 0, grandTotal: 20, cashPaid: 0, upiPaid: 0, udhaarAmount: 20 };
  const meena = { customerName: "Meena", customerPhone: "9826012346" };
  counter.addQuickBill({ ...meena, ...sums, items, isGstBill: false, paymentMode: "UDHAAR" }, place);
  handOverOtherMoney(place);
  const closing = computeLocalClosingSummary(place, todayKey());
  expect(closing.bills).toMatchObject([{ customerName: "Meena", itemsSummary: "Quick bill", grossTotal: 20 }]);
  expect(closing).toMatchObject({ cashInflow: 600, udhaarRecovered: 0, drawer: { closing: 600 } });
  const { summary } = buildPaymentReport({ businessId: place, preset: "TODAY" });
  expect(summary).toMatchObject({ netCashFlow: 500, customerCollectionsTotal: 0 });
  expect(buildDailySummaryReport(place).liquidity.netDailyCashChange).toBe(500);
});
