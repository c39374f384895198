import { expect, test } from "vitest";
import type { RestaurantBill, RestaurantOmniState } from "../../utils/restaurantOmniEngine/index.ts";
import { buildRestaurantReport } from "./restaurant.ts";

const today = "2026-05-14";
const bill = (id: string, day: string, grossTotal: number, more: Partial<RestaurantBill> = {}) =>
  ({
    id,
    createdAt: new Date(`${day}T21:00:00`).toISOString(),
    grossTotal,
    makingCostTotal: grossTotal * 0.4,
    tableLabel: "T1",
    orderType: "DINE_IN",
    paymentMode: "CASH",
    items: [{ dishId: "gone", name: "DAL", qty: 0, unitPrice: grossTotal, unitMakingCost: grossTotal * 0.4 }],
    ...more,
  }) as RestaurantBill;

const books = {
  bills: [
    bill("a", today, 500, { cashPaid: 300, upiPaid: 200, cardPaid: 0, udhaarAmount: 0, paymentMode: "UPI" }),
    bill("b", today, 200, { orderType: "ZOMATO_SWIGGY", paymentMode: "UPI", upiPaid: 200 }),
    bill("c", "2026-05-08", 300),
    bill("d", "2026-05-07", 1000),
    bill("e", today, 9999, { approvalStatus: "PENDING_APPROVAL" }),
    bill("f", today, 9999, { approvalStatus: "REJECTED" }),
  ],
  kots: [{ orderSource: "QR_CUSTOMER", tableLabel: "T1", createdAt: new Date(`${today}T20:00:00`).toISOString() }],
  menu: [{ id: "d1", name: "Dal", category: "Daal" }],
  khataCustomers: [{ recoveryHistory: [{ dateIso: `${today}T10:00:00.000Z`, amount: 70 }] }],
  kitchenExpenses: [{ createdAt: `${today}T10:00:00.000Z`, amount: 50 }],
} as unknown as RestaurantOmniState;

test("seven days are today and the six before; only approved bills count, each in one channel", () => {
  const report = buildRestaurantReport(books, [], "7D", today);
  expect(report).toMatchObject({
    billCount: 3,
    sales: 1000,
    makingCost: 400,
    pettyCash: 50,
    netProfit: 550,
    pendingCount: 1,
    rejectedCount: 1,
    channels: [
      { channel: "DINE_IN", total: 300, share: 30 },
      { channel: "PARCEL", total: 200, share: 20 },
      { channel: "QR_TABLE", total: 500, share: 50 },
    ],
    payments: { cash: 600, upi: 200, udhaar: 0, online: 200, recovered: 70 },
    categories: [{ name: "Daal", quantity: 3, sales: 1000, profit: 600 }],
  });
  expect(buildRestaurantReport(books, [], "ALL", today).sales).toBe(2000);
});
