import { expect, test } from "vitest";
import type { KitchenExpense, RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { cashierDayFigures } from "./dayFigures.ts";

const noon = new Date("2026-12-26T12:00:00").toISOString();
const bill = (fields: Partial<RestaurantBill>) => ({ createdAt: noon, ...fields }) as RestaurantBill;

test("the collection is the day's cash, UPI and cards, as counted by hand", () => {
  const figures = cashierDayFigures(
    {
      bills: [
        bill({ paymentMode: "SPLIT", grossTotal: 500, cashPaid: 300, upiPaid: 200 }),
        bill({ paymentMode: "CARD", grossTotal: 900, cashPaid: 0, upiPaid: 0, cardPaid: 900, udhaarAmount: 0 }),
        bill({ paymentMode: "CASH", grossTotal: 120 }),
        bill({ paymentMode: "UPI", grossTotal: 80.5 }),
        bill({ paymentMode: "UDHAAR", grossTotal: 400, udhaarAmount: 400 }),
        bill({ paymentMode: "CASH", grossTotal: 1000, approvalStatus: "PENDING_APPROVAL" }),
        bill({ paymentMode: "CASH", grossTotal: 2000, approvalStatus: "REJECTED" }),
        bill({ paymentMode: "CASH", grossTotal: 4000, createdAt: new Date("2026-12-25T23:59:59").toISOString() }),
      ],
      kitchenExpenses: [
        { amount: 450, createdAt: noon },
        { amount: 70, createdAt: new Date("2026-12-27T00:00:00").toISOString() },
      ] as KitchenExpense[],
    },
    "2026-12-26",
  );
  expect(figures).toEqual({
    billCount: 5,
    cash: 420, // 300 + 120
    upi: 280.5, // 200 + 80.50
    card: 900,
    collection: 1600.5,
    todayExpenses: 450,
  });
});
