import { expect, it } from "vitest";
import { billMessage } from "./whatsAppBill.ts";

it("words a table's bill like its slip, and calls nothing paid before it is", () => {
  const slip = {
    shopName: "Swad",
    billNumber: "KOT-7",
    createdAtIso: "2026-12-26T13:12:00Z",
    customerName: "Walk-in Guest",
    customerPhone: "98930 22417",
    items: [{ name: "Paneer Tikka (Full)", quantity: 3, price: 433.1 }],
    discountAmount: 50,
    noGst: false,
    gstTotal: 62.47,
    gstRatePercent: 5,
    roundOffAdjustment: 0.23,
    grandTotal: 1312,
    paymentMode: "Not paid yet",
  };
  const texts = { head: "Bill Summary", total: "Total Payable", close: "Dhanyawad!" };
  const { body, fallbackText } = billMessage("wa_table", slip, { udhaarAmount: slip.grandTotal }, texts);
  expect(fallbackText?.split("\n")).toEqual([
    "*Swad* — Bill Summary",
    "• 3× Paneer Tikka (Full) = ₹1,299.30",
    "Discount: *-₹50*",
    "Round-Off Adj.: *+₹0.23*",
    "CGST (2.5%): *₹31.24*",
    "SGST (2.5%): *₹31.23*",
    "*Total Payable:* ₹1,312",
    "Dhanyawad!",
  ]);
  expect(body).toMatchObject({ customerName: "Valued Guest", paymentMode: "Not paid yet", udhaarAmount: 1312 });
});
