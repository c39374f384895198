/*
 * Pins down the wording and the server fields of both WhatsApp messages, built from one shared
 * bill. The quick bill is compared whole, while the shop's bill is checked for its heading and
 * chosen lines. Each case changes the shared bill by spreading it, so the cases stay independent.
 */
import { afterEach, expect, it } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { quickBillMessage, shopBillMessage } from "./whatsAppBill.ts";

/**
 * The sums hold together: 168 × 2 + 245.5 = 581.5, with 29.08 tax that is 610.58, and 300 + 10.58
 * + 300 pays it.
 */
const bill = {
  billNumber: "BILL-1042",
  customerName: "Sunita Sharma",
  customerPhone: "+91 98930 22417",
  items: [
    { id: "a", name: "Toor Dal", price: 168, quantity: 2 },
    { id: "b", name: "Kaju 250 g", price: 245.5, quantity: 1 },
  ],
  subTotal: 581.5,
  gstTotal: 29.08,
  grandTotal: 610.58,
  isGstBill: true,
  paymentMode: "SPLIT",
  cashPaid: 300,
  upiPaid: 10.58,
  udhaarAmount: 300,
  createdAt: "2026-12-26T13:12:00Z",
};

afterEach(() => setClock());

it("words the quick bill to the paisa", () => {
  const { body, fallbackText } = quickBillMessage("wa_shop", bill);
  expect(fallbackText).toBe(
    [
      "*QUENVO BILL RECEIPT*",
      "Bill No: BILL-1042",
      "Customer: Sunita Sharma",
      "---------------------------",
      "• Toor Dal (2x) = ₹336.00",
      "• Kaju 250 g (1x) = ₹245.50",
      "---------------------------",
      "Subtotal: ₹581.50",
      "GST Tax: ₹29.08",
      "*Total Amount: ₹610.58*",
      "Paid Mode: SPLIT",
      "*Pending Udhaar: ₹300.00*",
      "",
      "Dhanyawad! Phir Padhaarein.",
      "_Powered by Quenvo & Vornaxa Solutions_",
    ].join("\n"),
  );
  // The country code stays in the quick bill's number, and advancePaid is cash plus UPI: 300 +
  // 10.58.
  expect(body).toMatchObject({ customerPhone: "919893022417", advancePaid: 310.58, udhaarAmount: 300 });
  // gstTotal is still 29.08 here: the flag alone drops the tax line, and an udhaar of 0 drops the
  // other.
  const plain = quickBillMessage("wa_shop", { ...bill, isGstBill: false, udhaarAmount: 0 });
  expect(plain.fallbackText).not.toMatch(/GST|Udhaar/);
});

it("heads the shop's bill with what the shop has told of itself, and takes name and lines from the bill", () => {
  setClock(Date.parse("2026-12-26T13:12:00Z"));
  updateBusinessProfile("wa_shop", { businessName: "Balaji Kirana", ownerMobile: "9826041200" }, "");
  const options = {
    shopName: "My Business",
    tableLabel: "T-02",
    unnamed: "Valued Customer",
    showsOrder: true,
    unitOf: () => "Kg",
    itemText: (name: string, quantity: number) => `${name} × ${quantity}`,
  };
  // Five days after the bill, so the expected time, made from createdAt, cannot be mistaken for
  // the present.
  setClock(Date.parse("2026-12-31T13:12:00Z"));
  const items = [bill.items[0]!, { ...bill.items[1]!, detail: "Batch B-1" }];
  // The discount gets a line of its own, but the grand total stays 610.58: the message repeats the
  // bill's totals and does not work them out again.
  const { body, fallbackText = "" } = shopBillMessage("wa_shop", { ...bill, items, discountAmount: 20 }, options);
  const lines = fallbackText.split("\n");
  expect(lines[0]).toBe("*BALAJI KIRANA*");
  expect(lines).toEqual(
    expect.arrayContaining([
      "🧾 *Bill #BILL-1042*",
      "🍽️ Order: T-02",
      "👤 Customer: Sunita Sharma (919893022417)",
      `🕒 ${new Date(bill.createdAt).toLocaleString("en-IN")}`,
      "• Toor Dal × 2 = *₹336*",
      "• Kaju 250 g (Batch B-1) × 1 = *₹245.50*",
      "Discount: *-₹20*",
      "CGST: *₹14.54*",
      "*GRAND TOTAL: ₹610.58*",
      "✅ *Advance / Paid: ₹310.58* (SPLIT)",
      "⚠️ *BALANCE UDHAARI / DUE: ₹300*",
      "📞 *For Support & Enquiry:* 9826041200",
    ]),
  );
  // The body has the last ten digits, though the chat text above shows all twelve. The profile's
  // name wins over the "My Business" of the options.
  expect(body).toMatchObject({ customerPhone: "9893022417", shopName: "Balaji Kirana", tableLabel: "T-02" });

  // No profile was saved for this shop, so the name comes from the options. The line break right
  // after the customer proves that an empty phone leaves no brackets behind.
  const walkIn = shopBillMessage("wa_other", { ...bill, customerName: "Walk-in Guest", customerPhone: "" }, options);
  expect(walkIn.fallbackText).toContain("*MY BUSINESS*");
  expect(walkIn.fallbackText).toContain("👤 Customer: Valued Customer\n");
});
