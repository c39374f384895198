import { expect, test } from "vitest";
import type { RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { billFigures, billsOfPeriod } from "./billFigures.ts";

const billOf = (day: string, fields: Partial<RestaurantBill>): RestaurantBill =>
  ({ id: day, createdAt: new Date(`${day}T20:00:00`).toISOString(), paymentMode: "UPI", ...fields }) as RestaurantBill;

test("a pending bill is valid and counts nowhere, a voided one neither", () => {
  const figures = billFigures([
    billOf("2026-12-26", { grossTotal: 500, cashPaid: 200, upiPaid: 100, udhaarAmount: 200, paymentMode: "SPLIT" }),
    billOf("2026-12-26", { grossTotal: 300, paymentMode: "CASH" }),
    billOf("2026-12-26", { grossTotal: 90, paymentMode: "CARD" }),
    billOf("2026-12-26", { grossTotal: 250, cashPaid: 250, orderType: "ZOMATO_SWIGGY" }),
    billOf("2026-12-26", { grossTotal: 90, upiPaid: 90, approvalStatus: "PENDING_APPROVAL" }),
    billOf("2026-12-26", { grossTotal: 70, upiPaid: 70, approvalStatus: "REJECTED" }),
  ]);
  expect(figures).toEqual({
    counted: 4,
    all: 6,
    void: 1,
    sales: 1140,
    cash: 500,
    upi: 100,
    card: 90,
    udhaar: 200,
    online: 250,
  });
});

test("an older bill's parts never come to more or less than its total", () => {
  const figures = billFigures([
    billOf("2026-12-26", { grossTotal: 500, upiPaid: 200, paymentMode: "CASH" }),
    billOf("2026-12-26", { grossTotal: 400, cashPaid: 100, paymentMode: "UDHAAR" }),
    billOf("2026-12-26", { grossTotal: 50, udhaarAmount: 0, paymentMode: "CASH" }),
  ]);
  expect(figures).toMatchObject({ sales: 950, cash: 450, upi: 200, udhaar: 300 });
});

test.each([
  ["today", ["2026-12-26"]],
  ["yesterday", ["2026-12-25"]],
  ["week", ["2026-12-26", "2026-12-25", "2026-12-20"]],
  ["custom", ["2026-12-19"]],
] as const)("%s goes by the counter's own days", (period, days) => {
  const bills = ["2026-12-26", "2026-12-25", "2026-12-20", "2026-12-19"].map((day) => billOf(day, {}));
  expect(billsOfPeriod(bills, period, "2026-12-19", "2026-12-26").map(({ id }) => id)).toEqual(days);
});
