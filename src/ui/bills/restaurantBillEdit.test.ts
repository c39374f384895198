import { expect, test } from "vitest";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";
import { line } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { type BillEditDraft, billEditDraft, billEditPreview } from "./restaurantBillEdit.ts";

const billOf = (fields: Partial<RestaurantBill>): RestaurantBill => ({
  id: "b1",
  billNumber: "KV-1001",
  tableLabel: "Table 5",
  orderType: "DINE_IN",
  items: [line("Thali", 250, 1)],
  subTotalBeforeDiscount: 250,
  discountAmount: 0,
  roundOffAdjustment: 0,
  gstEnabled: false,
  gstSlabPercent: 0,
  gstAmount: 0,
  cgstAmount: 0,
  sgstAmount: 0,
  grossTotal: 250,
  makingCostTotal: 0,
  paymentMode: "CASH",
  cashPaid: 250,
  createdByRole: "OWNER",
  createdByName: "Asha",
  actorLabel: "Admin (Asha)",
  isToday: true,
  createdAt: "2026-12-26T10:00:00.000Z",
  ...fields,
});

const texts = { noLines: "no lines", noCustomer: "no customer" };
const previewOf = (bill: RestaurantBill, typed: Partial<BillEditDraft>) =>
  billEditPreview(bill, { ...billEditDraft(bill), ...typed }, texts);

test("a corrected name leaves the money alone, whatever the bill was made of", () => {
  const online = billOf({ platform: "ZOMATO", packagingCharge: 20, grossTotal: 350, paymentMode: "UPI", upiPaid: 350 });
  const untaxed = billOf({ gstEnabled: true, gstSlabPercent: 0 });
  for (const bill of [online, untaxed]) {
    const preview = previewOf(bill, { customerName: "Suresh" });
    expect(preview.total).toBe(bill.grossTotal);
    expect(Object.keys(preview.updates).sort()).toEqual(["customerName", "customerPhone", "khataCustomerId"]);
  }
});

const withTea = [line("Thali", 250, 1), line("Tea", 15, 1)];
const tenPercent: Partial<RestaurantBill> = {
  items: [line("Thali", 250, 4)],
  discountType: "PERCENT",
  discountValue: 10,
  discountAmount: 100,
  grossTotal: 900,
};

test.each<[what: string, bill: Partial<RestaurantBill>, typed: Partial<BillEditDraft>, total: number, due: number]>([
  ["tax on what is left after the discount", { gstEnabled: true, gstSlabPercent: 5 }, { discount: "10" }, 252, 0],
  [
    "the stored round-off counts before the credit is worked out",
    { items: [line("Thali", 405, 1)], roundOffAdjustment: -5, grossTotal: 400 },
    { paymentMode: "SPLIT", cash: "200", upi: "100", customerName: "Suresh" },
    400,
    100,
  ],
  // 27 of 265, as a table that orders no more than that is given.
  ["a discount in per cent on the dishes that are left", tenPercent, { items: withTea }, 238, 0],
  ["the same sum typed again beside other dishes", tenPercent, { items: withTea, discount: "100" }, 165, 0],
  ["a sum that was typed on the paid bill before", { ...tenPercent, discountAmount: 50 }, { items: withTea }, 215, 0],
  ["all of it on credit", {}, { paymentMode: "UDHAAR", customerName: "Suresh" }, 250, 250],
])("%s", (_, bill, typed, total, due) => {
  const preview = previewOf(billOf(bill), typed);
  expect([preview.total, preview.due, preview.refusal]).toEqual([total, due, undefined]);
});

test("a bill without dishes, credit without a customer and more money than the total are refused", () => {
  expect(previewOf(billOf({}), { items: [] }).refusal).toBe("no lines");
  expect(previewOf(billOf({}), { paymentMode: "UDHAAR" }).refusal).toBe("no customer");
  expect(previewOf(billOf({}), { paymentMode: "SPLIT", cash: "200", upi: "100" }).refusal).toMatch(/cannot exceed/);
});
