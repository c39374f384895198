/** How new bills are taxed, at every till of a shop: the preferences travel on the restaurant's channel. */
import { dequal } from "dequal";
import {
  type GstBillingConfig,
  type GstPreferences,
  getSavedGstBillingConfig,
  saveGstBillingConfig,
} from "../../utils/gstBilling.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

const withoutShop = ({ businessId: _, ...preferences }: GstBillingConfig): GstPreferences => preferences;

export function saveGstPreferences(businessId: string, changes: Partial<GstPreferences>): GstBillingConfig {
  const config = saveGstBillingConfig(businessId, changes);
  RestaurantOmniEngine.syncRestaurantMeta(businessId, { gstBilling: withoutShop(config) });
  return config;
}

/** Takes over what another till has set; goods without a rate of their own follow, whoever has set it. */
export function followGstPreferences(businessId: string): void {
  const arrived = RestaurantOmniEngine.getState(businessId).restaurantMeta?.gstBilling;
  const saved = getSavedGstBillingConfig(businessId);
  const isNews = arrived && !(saved && dequal(arrived, withoutShop(saved)));
  // A new device that has not heard them yet would tell all others its first value.
  const known = isNews ? saveGstBillingConfig(businessId, arrived) : saved;
  if (known) productCatalogEngine.setUsualGstRate(businessId, known.defaultSlabPercent);
}
