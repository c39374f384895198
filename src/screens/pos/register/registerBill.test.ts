import { expect, it } from "vitest";
import {
  bookedBill,
  drawInvoiceNumber,
  invoiceOf,
  type RegisterLine,
  type RegisterTerms,
  refusalOf,
  registerTotals,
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

it("counts the same item up, but gives every vehicle a line of its own", () => {
  const item = { id: "stk_9", name: "Swift", price: 10, gstRate: 5, unit: "Pc", category: "" };
  const twice = (industry: "KIRANA_GENERAL_RETAIL" | "USED_CAR_DEALER_AUTO") => {
    const first = withItem([], item, { batchNo: "B-1" }, industry, 1766752000000);
    return withItem(first.lines, item, { batchNo: "B-1" }, industry, 1766752000500);
  };
  expect(twice("KIRANA_GENERAL_RETAIL")).toMatchObject({ isAnother: true, lines: [{ quantity: 2 }] });
  const cars = twice("USED_CAR_DEALER_AUTO").lines;
  expect(cars.map(({ quantity, industryData }) => [quantity, industryData])).toEqual([
    [1, { batchNo: "B-1" }],
    [1, { batchNo: "B-1" }],
  ]);
  const { lines } = twice("KIRANA_GENERAL_RETAIL");
  const another = withItem(lines, item, { batchNo: "B-2" }, "KIRANA_GENERAL_RETAIL", 1766752001000).lines;
  expect(another.map(({ quantity, industryData }) => [quantity, industryData.batchNo])).toEqual([
    [1, "B-2"],
    [2, "B-1"],
  ]);
});

it("charges loose goods by the weight that was written down", () => {
  const sugar = { id: "stk_s", name: "Cheeni", price: 46, gstRate: 5, unit: "Kg", category: "" };
  const added = (unit: string, grams: string) =>
    withItem([], { ...sugar, unit }, { looseWeightGram: grams }, "KIRANA_GENERAL_RETAIL", 1766752000000).lines;
  expect([added("Kg", "250"), added("Gram", "250"), added("Pc", "250"), added("Kg", "")]).toMatchObject([
    [{ quantity: 0.25 }],
    [{ quantity: 250 }],
    [{ quantity: 1 }],
    [{ quantity: 1 }],
  ]);
  expect(registerTotals(added("Kg", "250"), terms({ isGstOn: false })).subtotal).toBe(11.5);
});

it("refuses an empty bill, and credit without a mobile", () => {
  expect(refusalOf([], terms(), "")).toContain("kam se kam 1 saman");
  expect(refusalOf([line(10)], terms({ paymentMode: "UDHAAR" }), "91234 5678")).toContain("10-digit mobile");
  expect(refusalOf([line(10)], terms({ paymentMode: "UDHAAR" }), "91234 56789")).toBe("");
  expect(refusalOf([line(10)], terms(), "")).toBe("");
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
