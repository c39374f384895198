/** A shop's GST preferences, and the tax that its counters put on a bill. */
import { raiseEvent } from "../shared/events.ts";
import { cleanBizId } from "../shared/ids.ts";
import { toTwoDecimals } from "../shared/money.ts";
import { readJson, writeJson } from "./documents/index.ts";

export const GST_BILLING_CONFIG_UPDATED_EVENT = "zr-gst-billing-config-updated";

export type TaxPreference = "INCLUSIVE" | "EXCLUSIVE";

export interface GstBillingConfig {
  businessId: string;
  /** Printed on GST bills. */
  gstin: string;
  /** Where the GST switch of a new bill stands. */
  gstEnabledDefault: boolean;
  defaultSlabPercent: number;
  /** Shown as CGST and SGST; else as one IGST. */
  splitCgstSgst: boolean;
  taxPreference: TaxPreference;
}

export interface GstAmounts {
  gstTotal: number;
  cgstAmount: number;
  sgstAmount: number;
  /** What the customer pays, in whole rupees. */
  grandTotal: number;
  taxableBase: number;
}

const keyOf = (businessId: string): string => `zr_${cleanBizId(businessId)}_gst_billing_config_v1`;

const savedConfig = (businessId: string): Record<string, unknown> | null => {
  const found = readJson<unknown>(keyOf(businessId), null);
  return found && typeof found === "object" ? (found as Record<string, unknown>) : null;
};

export const getGstBillingConfig = (businessId: string): GstBillingConfig =>
  completed(businessId, savedConfig(businessId) ?? {});

/** Where the GST switch of a new bill stands: on, until the shop has said otherwise. */
export const startsWithGst = (businessId: string): boolean =>
  savedConfig(businessId) === null || getGstBillingConfig(businessId).gstEnabledDefault;

/** Stores what a bill would read, so that a slab of 60 never taxes at 60 % until the page is opened anew. */
export function saveGstBillingConfig(businessId: string, changes: Partial<GstBillingConfig>): GstBillingConfig {
  const before = getGstBillingConfig(businessId);
  const isSlabEmptied = String(changes.defaultSlabPercent ?? "").trim() === "";
  const config = completed(businessId, {
    ...before,
    ...changes,
    ...(isSlabEmptied && { defaultSlabPercent: before.defaultSlabPercent }),
  });
  writeJson(keyOf(businessId), config);
  raiseEvent(GST_BILLING_CONFIG_UPDATED_EVENT, { businessId, config });
  return config;
}

function completed(businessId: string, found: Partial<Record<keyof GstBillingConfig, unknown>>): GstBillingConfig {
  const slab = found.defaultSlabPercent === undefined ? Number.NaN : Number(found.defaultSlabPercent);
  return {
    businessId,
    gstin: String(found.gstin ?? ""),
    gstEnabledDefault: Boolean(found.gstEnabledDefault),
    defaultSlabPercent: Number.isFinite(slab) ? Math.min(Math.max(slab, 0), 50) : 5,
    splitCgstSgst: found.splitCgstSgst !== false,
    taxPreference: found.taxPreference === "INCLUSIVE" ? "INCLUSIVE" : "EXCLUSIVE",
  };
}

/** The tax on a bill's amount after discount; by default it comes on top. */
export function calculateGst(
  amount: number,
  isGstOn: boolean,
  slabPercent: number,
  splitCgstSgst = true,
  taxPreference: TaxPreference = "EXCLUSIVE",
): GstAmounts {
  if (!isGstOn || !(slabPercent > 0) || !(amount > 0)) {
    return { gstTotal: 0, cgstAmount: 0, sgstAmount: 0, grandTotal: Math.round(amount), taxableBase: amount };
  }
  if (taxPreference === "INCLUSIVE") {
    const base = amount / (1 + slabPercent / 100);
    const gstTotal = toTwoDecimals(amount - base);
    const grandTotal = Math.round(amount);
    return { gstTotal, ...gstHalves(gstTotal, splitCgstSgst), grandTotal, taxableBase: toTwoDecimals(base) };
  }
  const gstTotal = toTwoDecimals((amount * slabPercent) / 100);
  const grandTotal = Math.round(amount + gstTotal);
  return { gstTotal, ...gstHalves(gstTotal, splitCgstSgst), grandTotal, taxableBase: amount };
}

/** How a finished bill was taxed, for its slip. Goods of several rates have no one rate to print. */
export function chargedGst(
  items: readonly { gstRate?: number }[],
  splitCgstSgst: boolean,
): { slabPercent: number; splitCgstSgst: boolean } | undefined {
  const rates = new Set(items.map(({ gstRate = 0 }) => gstRate));
  const [slabPercent = 0] = rates;
  return rates.size === 1 ? { slabPercent, splitCgstSgst } : undefined;
}

/** CGST and SGST add up to the tax; an odd paisa falls to one of them. */
export function gstHalves(gstTotal: number, splitCgstSgst = true): Pick<GstAmounts, "cgstAmount" | "sgstAmount"> {
  if (!splitCgstSgst) return { cgstAmount: 0, sgstAmount: 0 };
  const cgstAmount = toTwoDecimals(gstTotal / 2);
  return { cgstAmount, sgstAmount: toTwoDecimals(gstTotal - cgstAmount) };
}
