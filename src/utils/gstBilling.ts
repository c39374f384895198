/** A shop's GST preferences, and the tax that its counters put on a bill. */
import type { GstTerms, TaxPreference } from "../shared/bill.ts";
import { raiseEvent } from "../shared/events.ts";
import { cleanBizId } from "../shared/ids.ts";
import { readJson, writeJson } from "./documents/index.ts";
import { getBusinessProfile } from "./onboardingEngine/index.ts";

export { calculateGst, type GstAmounts, type TaxPreference } from "../shared/bill.ts";

export const GST_BILLING_CONFIG_UPDATED_EVENT = "zr-gst-billing-config-updated";

export interface GstBillingConfig {
  businessId: string;
  /** Printed on GST bills. */
  gstin: string;
  /** Where the GST switch of a new bill stands. */
  gstEnabledDefault: boolean;
  defaultSlabPercent: number;
  /** Whether bills show the two halves or one GST; what tax it is, the bill says. */
  splitCgstSgst: boolean;
  taxPreference: TaxPreference;
}

export type GstPreferences = Omit<GstBillingConfig, "businessId">;

const keyOf = (businessId: string): string => `zr_${cleanBizId(businessId)}_gst_billing_config_v1`;

const savedConfig = (businessId: string): Record<string, unknown> | null => {
  const found = readJson<unknown>(keyOf(businessId), null);
  return found && typeof found === "object" ? (found as Record<string, unknown>) : null;
};

/** Where nobody has said yet how the shop taxes, its profile may have the number all the same. */
export const getGstBillingConfig = (businessId: string): GstBillingConfig =>
  completed(businessId, savedConfig(businessId) ?? { gstin: getBusinessProfile(businessId)?.taxSettings?.gstin });

/** Nothing for a shop that has not said yet how it taxes: that is an answer of its own. */
export const getSavedGstBillingConfig = (businessId: string): GstBillingConfig | undefined =>
  savedConfig(businessId) ? getGstBillingConfig(businessId) : undefined;

/** Where the GST switch of a new bill stands. */
export const startsWithGst = (businessId: string): boolean => getGstBillingConfig(businessId).gstEnabledDefault;

/** The dialog behind F2 begins with GST until the shop says otherwise; one without a GSTIN may not charge it. */
export const quickBillStartsWithGst = (businessId: string): boolean =>
  (savedConfig(businessId) === null || startsWithGst(businessId)) && isRegisteredForGst(businessId);

const isRegisteredForGst = (businessId: string): boolean =>
  !!(getGstBillingConfig(businessId).gstin || getBusinessProfile(businessId)?.taxSettings?.gstin)?.trim();

/** Not for a shop that has said what it is and names no GSTIN. */
export const mayChargeGst = (businessId: string): boolean =>
  isRegisteredForGst(businessId) || !getBusinessProfile(businessId);

/** Of a purchase or an expense; older ones don't say it, and go by what the shop is now. */
export interface TaxedPaper {
  /** It was booked without a GSTIN: the tax on it became part of the cost, and is no credit once the shop has one. */
  isTaxInCost?: boolean | undefined;
}

export const isTaxInCost = (businessId: string, paper: TaxedPaper): boolean =>
  paper.isTaxInCost ?? !mayChargeGst(businessId);

/** How these preferences tax a bill, at the shop's usual rate. */
export const gstTermsOf = (config: GstBillingConfig): Required<GstTerms> => ({
  slabPercent: config.defaultSlabPercent,
  splitCgstSgst: config.splitCgstSgst,
  isInPrice: config.taxPreference === "INCLUSIVE",
});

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

/** How a finished bill was taxed, for its slip. Goods of several rates have no one rate to print: 0. */
export function chargedGst(
  items: readonly { gstRate?: number }[],
  splitCgstSgst: boolean,
): { slabPercent: number; splitCgstSgst: boolean } {
  const rates = new Set(items.map(({ gstRate = 0 }) => gstRate));
  const [slabPercent = 0] = rates;
  return { slabPercent: rates.size === 1 ? slabPercent : 0, splitCgstSgst };
}
