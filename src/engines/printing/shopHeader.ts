/** The shop's part of every slip, and a slip to try the printer with. */
import { oneLineAddress } from "../../shared/address.ts";
import { nowMs } from "../../shared/clock.ts";
import { dateTimeText } from "../../shared/days.ts";
import { currentActor } from "../../utils/actor.ts";
import { getGstBillingConfig } from "../../utils/gstBilling.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { defaultShopName } from "../../utils/printing/receiptFacts.ts";
import { shopCopyOf } from "../../utils/printing/shopCopy.ts";
import type { ReceiptPayload } from "../../utils/printing/types.ts";
import { getReceiptFraming } from "./preferences.ts";

export type ReceiptShopHeader = Pick<
  ReceiptPayload,
  | "tagline"
  | "logoUrl"
  | "monoLogoUrl"
  | "showLogo"
  | "address"
  | "phone"
  | "gstin"
  | "fssai"
  | "headerNote"
  | "footerText"
  | "framing"
  | "email"
  | "terms"
> & { shopName: string; cashierName: string };

export function getReceiptShopHeader(businessId?: string): ReceiptShopHeader {
  const profile = businessId ? getBusinessProfile(businessId) : undefined;
  // An empty text was removed by somebody; only what the shop has never said comes from this device.
  const shop = shopCopyOf(businessId);
  const logoUrl = profile?.logoUrl || shop.logoUrl;
  const actor = currentActor();
  const shows = profile?.invoiceSettings;
  // The GST settings are where a shop looks after its number; its profile may still have an older one.
  const billedGstin = businessId && getGstBillingConfig(businessId).gstin;
  const isShown = (part: "showAddress" | "showPhone" | "showGstin") => shows?.[part] !== false;
  const showLogo = profile?.invoiceSettings?.showLogo !== false;
  return {
    shopName: profile?.businessName || defaultShopName,
    tagline: (shop.tagline ?? profile?.tagline) || undefined,
    showLogo,
    logoUrl: (showLogo && logoUrl) || undefined,
    monoLogoUrl: (showLogo && (profile?.monoLogoUrl || logoUrl)) || undefined,
    address: (isShown("showAddress") && (shop.address ?? oneLineAddress(profile?.address))) || undefined,
    phone: (isShown("showPhone") && (profile?.ownerMobile || shop.phone)) || undefined,
    gstin: (isShown("showGstin") && (billedGstin || (shop.gstin ?? profile?.taxSettings?.gstin))) || undefined,
    ...(shows?.showEmail && profile?.ownerEmail && { email: profile.ownerEmail }),
    ...(shows?.termsAndConditions && { terms: shows.termsAndConditions }),
    fssai: (shop.fssai ?? profile?.fssaiNumber) || undefined,
    headerNote: (shop.headerNote ?? profile?.invoiceSettings?.headerNote) || undefined,
    footerText: (shop.footerNote ?? profile?.invoiceSettings?.defaultNotes) || undefined,
    cashierName: (actor.id && actor.name) || profile?.ownerName || "Admin",
    framing: getReceiptFraming(),
  };
}

/** What a bill sent by message says of the shop; each detail only when there is one. */
export function shopDetails(businessId: string): {
  shopName?: string;
  shopAddress?: string;
  shopPhone?: string;
  tagline?: string;
} {
  const profile = getBusinessProfile(businessId);
  return {
    shopName: profile?.businessName || undefined,
    shopAddress: oneLineAddress({ ...profile?.address, postalCode: "" }) || undefined,
    shopPhone: profile?.ownerMobile?.trim() || undefined,
    tagline: profile?.tagline?.trim() || profile?.invoiceSettings?.headerNote || undefined,
  };
}

/** A slip to try the printer with, of a restaurant's table or a shop's counter. */
export function buildSampleTestReceipt(shopName: string = defaultShopName, isRestaurant = true): ReceiptPayload {
  return {
    shopName: shopName || defaultShopName,
    billNumber: `TEST-${1000 + Math.floor(Math.random() * 9000)}`,
    ...(isRestaurant && { tableLabel: "Table 1", orderType: "DINE_IN" }),
    dateText: dateTimeText(nowMs()),
    customerName: "Walk-in Customer",
    customerPhone: "9000000000",
    items: isRestaurant
      ? [
          { name: "Paneer Butter Masala (FULL)", quantity: 1, price: 240 },
          { name: "Veg Biryani (HALF)", quantity: 2, price: 120 },
        ]
      : [
          { name: "Basmati Chawal", quantity: 2, unit: "Kg", price: 120 },
          { name: "Sarson Tel 1 L", quantity: 1, price: 240 },
        ],
    subTotal: 480,
    discountAmount: 20,
    offerLabel: "Opening Offer",
    roundOffAdjustment: 0,
    noGst: true,
    grandTotal: 460,
    splitPayments: [
      { method: "CASH", amount: 160 },
      { method: "UPI", amount: 300 },
    ],
    footerText: "Thank you! Visit Again",
  };
}
