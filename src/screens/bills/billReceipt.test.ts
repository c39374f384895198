import { beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import {
  type BusinessProfile,
  buildFallbackProfile,
  type InvoiceSettings,
  updateBusinessProfile,
} from "../../utils/onboardingEngine/index.ts";
import { formatEscPosReceiptLines } from "../../utils/printing/receiptLines.ts";
import { billReceipt } from "./billReceipt.ts";

let shop = "";
let profile: BusinessProfile;
const set = (invoiceSettings: Partial<InvoiceSettings>) => {
  profile = updateBusinessProfile(shop, { invoiceSettings: { ...profile.invoiceSettings, ...invoiceSettings } }, "");
};
beforeEach(() => {
  setClock();
  shop = newId("slip");
  const blank = buildFallbackProfile(shop);
  profile = updateBusinessProfile(
    shop,
    {
      ...blank,
      businessName: "Gupta Kirana",
      ownerMobile: "9826041200",
      ownerEmail: "gupta@example.in",
      address: { ...blank.address, addressLine1: "5 MG Road", city: "Indore" },
    },
    "",
  );
  saveGstBillingConfig(shop, { gstin: "23ABCDE1234F1Z5" });
});

const sell = () =>
  DukanStoreEngine.addQuickBill(
    {
      customerName: "Meena",
      customerPhone: "9826041211",
      items: [{ id: "sugar", name: "Cheeni", price: 40, quantity: 0.125, unit: "Kg", gstRate: 5 }],
      subTotal: 100,
      gstTotal: 5,
      grandTotal: 105,
      paymentMode: "UDHAAR",
      cashPaid: 0,
      upiPaid: 0,
      udhaarAmount: 105,
      isGstBill: true,
    },
    shop,
  );
const paperOf = (bill = sell()) =>
  Object.values(formatEscPosReceiptLines(billReceipt(bill, shop, profile)))
    .flat()
    .join("\n");

test.each<[string, () => void, () => void, RegExp]>([
  ["address", () => set({ showAddress: false }), () => set({ showAddress: true }), /5 MG Road, Indore/],
  ["phone", () => set({ showPhone: false }), () => set({ showPhone: true }), /Contact: 9826041200/],
  ["GSTIN", () => set({ showGstin: false }), () => set({ showGstin: true }), /GSTIN: 23ABCDE1234F1Z5/],
  ["e-mail", () => set({ showEmail: false }), () => set({ showEmail: true }), /gupta@example\.in/],
  [
    "terms",
    () => set({ termsAndConditions: "" }),
    () => set({ termsAndConditions: "Bina bill wapas nahi" }),
    /wapas nahi/,
  ],
  ["number", () => set({ prefix: "" }), () => set({ prefix: "GK-" }), /Bill No: GK-100\d/],
  [
    "tax in two lines",
    () => saveGstBillingConfig(shop, { splitCgstSgst: false }),
    () => saveGstBillingConfig(shop, { splitCgstSgst: true }),
    /CGST[\s\S]*SGST/,
  ],
])("the switch for %s does on paper what it says", (_, off, on, words) => {
  off();
  expect(paperOf()).not.toMatch(words);
  expect(paperOf()).not.toContain("IGST");
  on();
  expect(paperOf()).toMatch(words);
});

test("a slip names weights, keeps its day when it is corrected, and says what is kept for the customer", () => {
  setClock(Date.parse("2026-12-26T10:00:00+05:30"));
  const wrong = sell();
  const { id } = DukanStoreEngine.getState(shop).customers[0]!;
  DukanStoreEngine.collectUdhaarPayment(id, 450, "CASH", "", shop);
  setClock(Date.parse("2026-12-28T10:00:00+05:30"));
  const corrected = DukanStoreEngine.updateQuickBill(wrong.id, { customerName: "Meena Joshi" }, shop)!;
  const paper = paperOf(corrected);
  expect(billReceipt(corrected, shop, profile).createdAtIso).toBe(wrong.createdAt);
  expect(paper).toContain("0.125 Kg");
  expect(paper).toMatch(/Khata Jama :\s+Rs\.345/);
  expect(paper).not.toContain("Table");
});

test("a voided bill that is printed again says so", () => {
  const bill = sell();
  expect(paperOf(bill)).not.toContain("VOID");
  expect(paperOf(DukanStoreEngine.voidQuickBill(bill.id, "Do baar", "Asha", shop))).toContain("VOID BILL");
});

test("what was written down of a thing stands below it, and no IMEI is broken in two", () => {
  const detail = "Nova X5 5G · 8GB/128GB · IMEI 350000000000011 · IMEI 2 350000000000012";
  const bill = sell();
  const paper = paperOf({ ...bill, items: bill.items.map((item) => ({ ...item, detail })) });
  for (const part of detail.split(/ (?:· )?/)) expect(paper).toContain(part);
});
