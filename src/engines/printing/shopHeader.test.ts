/*
 * Checks which of a shop's stores feeds the header of its slips, and what hides a part of it. Each
 * test takes a new shop, writes to one store and reads the result through `getReceiptShopHeader`.
 */
import { expect, test } from "vitest";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { buildFallbackProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { newShop } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { getReceiptShopHeader } from "./index.ts";

test("a till where nobody typed the shop's header prints it all the same", () => {
  const shop = newShop();
  expect(getReceiptShopHeader(shop).fssai).toBeUndefined();
  restaurant.getTables(shop);
  // The empty footer comes back as undefined, because the header turns empty texts into undefined.
  const header = { fssai: "11525998000123", tagline: "Shuddh Shakahari", headerNote: "Since 1982", footerNote: "" };
  restaurant.syncRestaurantMeta(shop, header);
  expect(getReceiptShopHeader(shop)).toMatchObject({
    fssai: "11525998000123",
    tagline: "Shuddh Shakahari",
    headerNote: "Since 1982",
    footerText: undefined,
  });
});

test("the GSTIN of the GST settings stands on every slip of the shop, until the shop hides it", () => {
  const shop = newShop();
  saveGstBillingConfig(shop, { gstin: "23ABCDE1234F1Z5" });
  expect(getReceiptShopHeader(shop).gstin).toBe("23ABCDE1234F1Z5");
  // Only an explicit false hides the number; a missing setting counts as shown. The GSTIN itself
  // stays in the GST settings.
  const invoiceSettings = { ...buildFallbackProfile(shop).invoiceSettings!, showGstin: false };
  updateBusinessProfile(shop, { invoiceSettings }, "");
  expect(getReceiptShopHeader(shop).gstin).toBeUndefined();
});
