import { expect, it } from "vitest";
import { INDUSTRY_BILLING_FIELDS, READ_BY_CUSTOMERS } from "../../../config/industryRegistry/billFields.ts";
import type { IndustryType } from "../../../config/industryRegistry/index.ts";
import { addDays, todayKey } from "../../../shared/days.ts";
import { concernOf, concernsOf, detailText } from "./details.ts";
import {
  bookedBill,
  drawInvoiceNumber,
  invoiceOf,
  type RegisterLine,
  type RegisterTerms,
  refusalOf,
  registerTotals,
  withCount,
  withItem,
} from "./registerBill.ts";

const line = (price: number, quantity = 1, gstRate = 5): RegisterLine => ({
  id: `stk_${price}_1766752000000`,
  name: "Item",
  unit: "Pc",
  industryData: {},
  price,
  quantity,
  gstRate,
});
const terms = (more: Partial<RegisterTerms> = {}): RegisterTerms => ({
  paymentMode: "UPI",
  discountPercent: "",
  downPayment: "",
  months: "6",
  isGstOn: true,
  slabPercent: 18,
  splitCgstSgst: true,
  isInPrice: false,
  ...more,
});

it("comes to the rupee, with the tax to the paisa", () => {
  // 1000 − 10 % = 900, 18 % of it 162; 95 at 5 % = 4.75 and 105 at 12 % = 12.60, together 17.35.
  const tenOff = registerTotals([line(1000)], terms({ discountPercent: "10" }));
  expect(tenOff).toMatchObject({ discountAmount: 100, totalGst: 162, cgst: 81, sgst: 81, igst: 0, grandTotal: 1062 });
  const ownRates = registerTotals([line(95), line(105, 1, 12)], terms({ slabPercent: 0, splitCgstSgst: false }));
  expect(ownRates).toMatchObject({ totalGst: 17.35, cgst: 0, igst: 0, grandTotal: 217 });
  const elsewhere = registerTotals([line(1000)], terms({ isInterState: true }));
  expect(elsewhere).toMatchObject({ totalGst: 180, cgst: 0, sgst: 0, igst: 180, grandTotal: 1180 });
  expect(registerTotals([line(333.33), line(0.5)], terms({ isGstOn: false })).grandTotal).toBe(334);
  expect(registerTotals([line(1000)], terms({ discountPercent: "250" })).grandTotal).toBe(0);
});

it("finances what the down payment leaves", () => {
  const car = [line(50_000)];
  const financed = terms({ isGstOn: false, paymentMode: "FINANCE_EMI", downPayment: "10000" });
  expect(registerTotals(car, financed)).toMatchObject({
    financedBalance: 40_000,
    monthlyEmi: 6667,
    due: 40_000,
    paid: 10_000,
  });
  expect(registerTotals(car, { ...financed, downPayment: "90000" })).toMatchObject({
    downPaymentAmount: 50_000,
    due: 0,
  });
  expect(registerTotals(car, { ...financed, months: "0" }).monthlyEmi).toBe(0);
});

/** Taps on one item after another, each with what was typed before it. */
function tapped(industry: IndustryType, unit: string, ...typed: RegisterLine["industryData"][]) {
  const item = { id: "stk_9", name: "Item", price: 46, gstRate: 5, unit };
  let lines: readonly RegisterLine[] = [];
  for (const [at, details] of typed.entries()) {
    const next = withItem(lines, item, details, industry, 1766752000000 + at);
    if ("refusal" in next) throw new Error(next.refusal);
    lines = next.lines;
  }
  return lines;
}
const shown = (lines: readonly RegisterLine[]) => lines.map(({ quantity, industryData }) => [quantity, industryData]);

it("counts one more of the same, but begins a line for another batch, phone or vehicle", () => {
  const [batch, other] = [{ batchNo: "B-1" }, { batchNo: "B-2" }];
  expect(shown(tapped("KIRANA_GENERAL_RETAIL", "Pc", batch, batch, {}, other))).toEqual([
    [1, other],
    [3, batch],
  ]);
  expect(shown(tapped("USED_CAR_DEALER_AUTO", "Pc", batch, batch))).toEqual([
    [1, batch],
    [1, batch],
  ]);
  const imei = { imei1: "350000000000011" };
  const phones = tapped("MOBILE_ELECTRONICS", "Pc", imei, {}, {});
  const bothWays = withCount(phones, phones[1]!.id, () => 3, "MOBILE_ELECTRONICS", 1766752009000);
  expect(shown(bothWays)).toEqual([
    [2, {}],
    [2, {}],
    [1, imei],
  ]);
});

it("charges loose goods by the weight or the tablets that were written down", () => {
  const cases: [unit: string, RegisterLine["industryData"], quantity: number][] = [
    ["Kg", { looseWeightGram: "250" }, 0.25],
    ["Gram", { looseWeightGram: "250" }, 250],
    ["Pc", { looseWeightGram: "250" }, 1],
    ["KG", { netWeightGrams: "250" }, 0.25],
    ["Strip", { looseTablets: "4/10" }, 0.4],
    ["Tablet", { looseTablets: "4" }, 4],
  ];
  for (const [unit, typed, quantity] of cases)
    expect(tapped("KIRANA_GENERAL_RETAIL", unit, typed), unit).toMatchObject([{ quantity }]);
  const sugar = tapped("KIRANA_GENERAL_RETAIL", "Kg", { looseWeightGram: "250" }, { looseWeightGram: "500" });
  expect(shown(sugar)).toEqual([[0.75, {}]]);
  expect(registerTotals(sugar, terms({ isGstOn: false })).subtotal).toBe(34.5);
  // Four of how many? A whole strip for them would be too much.
  expect(() => tapped("MEDICAL_PHARMACY", "Strip", { looseTablets: "4" })).toThrow("4/10");
});

it("says on the paper what customers read, and points out what can't be right", () => {
  const typed = { batchNo: "BT-2291", expiryDate: "2027-03-31", drugSchedule: "SCHEDULE_H1", boxLocation: "A-4" };
  expect(detailText({ ...typed, purchaseRate: "210", installationIncluded: "true", isEmiFinanced: "true" })).toBe(
    "Batch BT-2291 · Exp 31 Mar 2027 · SCHEDULE H1 · Home fitting included",
  );
  expect(concernOf("expiryDate", addDays(todayKey(), -1))).toContain("nikal chuki");
  expect(concernOf("expiryDate", todayKey())).toBeUndefined();
  expect(concernOf("advancePaid", "5000")).toContain("Down payment");
  expect(concernOf("advancePaid", "0")).toBeUndefined();
  const owed = {
    isEmiFinanced: "true",
    seasonalDiscount: "10",
    oldGoldExchange: "15000",
    technicianFittingLabor: "800",
  };
  for (const [key, value] of Object.entries(owed)) expect(concernOf(key, value), key).toContain("sirf likha jata hai");
  expect(concernsOf({ isEmiFinanced: "true", mrp: "250" }, ["EMI"])).toBe("");
  expect(concernOf("imei1", "35000000000001")).toContain("14");
  expect(concernOf("imei1", "350000000000011")).toBeUndefined();
  const known = new Set(Object.values(INDUSTRY_BILLING_FIELDS).flatMap((fields) => fields.map(({ key }) => key)));
  expect(Object.keys(READ_BY_CUSTOMERS).filter((key) => !known.has(key))).toEqual([]);
});

it("refuses an empty bill, and credit without a mobile", () => {
  expect(refusalOf([], terms(), "")).toContain("kam se kam 1 saman");
  expect(refusalOf([line(10)], terms({ paymentMode: "UDHAAR" }), "91234 5678")).toContain("10-digit mobile");
  expect(refusalOf([line(10)], terms({ paymentMode: "UDHAAR" }), "91234 56789")).toBe("");
  expect(refusalOf([line(10)], terms(), "")).toBe("");
  const onEmi = (months: string, phone: string) =>
    refusalOf([line(10)], terms({ paymentMode: "FINANCE_EMI", months }), phone);
  expect(onEmi("6", "1234567890")).toContain("10-digit mobile");
  expect([onEmi("0", "9123456789"), onEmi("6", "9123456789")]).toEqual([expect.stringContaining("kitne mahine"), ""]);
});

it("draws a number that no stored bill has", () => {
  const bills = [{ invoiceNumber: "ZR-KIRANA-000000" }, { invoiceNumber: "ZR-KIRANA-000001" }, {}];
  expect(drawInvoiceNumber("KIRANA", 1766752000000, bills)).toBe("ZR-KIRANA-000002");
});

it("books every rupee of an invoice where it went", () => {
  const who = { customerName: "", customerPhone: "9123456789", industry: "KIRANA_GENERAL_RETAIL" as const };
  const booked = (more: Partial<RegisterTerms>) => {
    const invoice = invoiceOf([line(1000)], terms(more), { ...who, invoiceNumber: "ZR-KIRANA-1", date: "" });
    const { paymentMode, cashPaid, upiPaid, udhaarAmount } = bookedBill(invoice);
    return [paymentMode, cashPaid, upiPaid, udhaarAmount];
  };
  expect(booked({ paymentMode: "CASH" })).toEqual(["CASH", 1180, 0, 0]);
  expect(booked({ paymentMode: "UPI" })).toEqual(["UPI", 0, 1180, 0]);
  expect(booked({ paymentMode: "UDHAAR", downPayment: "500" })).toEqual(["UDHAAR", 0, 0, 1180]);
  expect(booked({ paymentMode: "FINANCE_EMI", downPayment: "180" })).toEqual(["SPLIT", 180, 0, 1000]);
  expect(booked({ paymentMode: "FINANCE_EMI" })).toEqual(["UDHAAR", 0, 0, 1180]);
  const invoice = invoiceOf([line(1000)], terms(), { ...who, invoiceNumber: "ZR-KIRANA-1", date: "" });
  expect(bookedBill(invoice)).toMatchObject({ invoiceNumber: "ZR-KIRANA-1", items: [{ id: "stk_1000", gstRate: 18 }] });
});
