import { beforeEach, describe, expect, it } from "vitest";
import {
  calculateGst,
  getGstBillingConfig,
  quickBillStartsWithGst,
  saveGstBillingConfig,
  startsWithGst,
} from "./gstBilling.ts";
import { type BusinessProfile, putBusinessProfile } from "./onboardingEngine/index.ts";
import { safeStorage } from "./safeStorage.ts";

beforeEach(() => safeStorage.clear());

const store = (text: string) => safeStorage.setItem("zr_a_b_gst_billing_config_v1", text);

describe("a shop's GST preferences", () => {
  it("have a sound value for whatever is stored", () => {
    const untouched = {
      businessId: "a b",
      gstin: "",
      gstEnabledDefault: false,
      defaultSlabPercent: 5,
      splitCgstSgst: true,
      taxPreference: "EXCLUSIVE",
    };
    for (const text of ["", "{}", "null", "{damaged"]) {
      store(text);
      expect(getGstBillingConfig("a b"), text).toEqual(untouched);
    }
    for (const [stored, read] of [
      [60, 50],
      [-3, 0],
      ["12", 12],
      ["abc", 5],
      ["", 0],
      [null, 0],
    ]) {
      store(JSON.stringify({ defaultSlabPercent: stored, taxPreference: "inclusive" }));
      expect(getGstBillingConfig("a b"), String(stored)).toEqual({ ...untouched, defaultSlabPercent: read });
    }
  });

  it("are saved as bills will read them, and an emptied slab keeps the one before", () => {
    expect(saveGstBillingConfig("a b", { defaultSlabPercent: 60 }).defaultSlabPercent).toBe(50);
    expect(startsWithGst("a b")).toBe(false);
    saveGstBillingConfig("a b", { defaultSlabPercent: 12, gstEnabledDefault: true });
    const emptied = { gstin: "22AAAAA0000A1Z5", defaultSlabPercent: "" as unknown as number };
    expect(saveGstBillingConfig("a_b", emptied)).toMatchObject({ defaultSlabPercent: 12, gstEnabledDefault: true });
    expect(getGstBillingConfig("a b").gstin).toBe("22AAAAA0000A1Z5");
    expect(startsWithGst("a b")).toBe(true);
  });
});

it("a new bill starts with GST where the shop said so; the quick dialog also where a registered shop said nothing", () => {
  const start = () => [startsWithGst("a b"), quickBillStartsWithGst("a b")];
  expect(start()).toEqual([false, false]);
  putBusinessProfile("a b", { taxSettings: { gstin: "22AAAAA0000A1Z5" } } as BusinessProfile);
  expect(start()).toEqual([false, true]);
  saveGstBillingConfig("a b", { gstEnabledDefault: true });
  expect(start()).toEqual([true, true]);
  saveGstBillingConfig("a b", { gstEnabledDefault: false });
  expect(start()).toEqual([false, false]);
});

it("taxes a bill to the paisa, both halves together being the whole tax", () => {
  const cases: [
    Parameters<typeof calculateGst>,
    tax: number,
    cgst: number,
    sgst: number,
    total: number,
    base: number,
  ][] = [
    [[101, true, 5], 5.05, 2.53, 2.52, 106, 101],
    [[101, true, 5, false], 5.05, 0, 0, 106, 101],
    [[5.8, true, 5], 0.29, 0.14, 0.15, 6, 5.8],
    [[999, true, 28], 279.72, 139.86, 139.86, 1279, 999],
    [[100, true, 5, true, "INCLUSIVE"], 4.76, 2.38, 2.38, 100, 95.24],
    [[118, true, 18, true, "INCLUSIVE"], 18, 9, 9, 118, 100],
    [[250.5, false, 5], 0, 0, 0, 251, 250.5],
    [[-10.5, true, 5], 0, 0, 0, -10, -10.5],
  ];
  for (const [input, gstTotal, cgstAmount, sgstAmount, grandTotal, taxableBase] of cases) {
    expect(calculateGst(...input)).toEqual({ gstTotal, cgstAmount, sgstAmount, grandTotal, taxableBase });
  }
});
