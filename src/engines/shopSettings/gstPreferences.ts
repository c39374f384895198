/**
 * How new bills are taxed, and under which GSTIN, at every till of a shop. Both travel in the header that its devices share:
 * only what somebody has set is written there, and each device's own records follow it.
 */
import { dequal } from "dequal";
import {
  type GstBillingConfig,
  type GstPreferences,
  getGstBillingConfig,
  getSavedGstBillingConfig,
  saveGstBillingConfig,
} from "../../utils/gstBilling.ts";
import { getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

const withoutShop = ({ businessId: _, ...preferences }: GstBillingConfig): GstPreferences => preferences;

export function saveGstPreferences(businessId: string, changes: Partial<GstPreferences>): GstBillingConfig {
  const config = saveGstBillingConfig(businessId, changes);
  RestaurantOmniEngine.syncRestaurantMeta(businessId, { gstBilling: withoutShop(config) });
  return config;
}

/** Goods without a rate of their own follow, too, whoever has set it. */
export function followGstPreferences(businessId: string): void {
  const { deviceSync, restaurantMeta = {} } = RestaurantOmniEngine.getState(businessId);
  const { gstBilling, gstin: shared = "", changedAt } = restaurantMeta;
  const saved = getSavedGstBillingConfig(businessId);
  const profile = getBusinessProfile(businessId);
  const { gstin: known = "" } = profile?.taxSettings ?? {};
  // Typed before devices shared it: in the profile, or beside the preferences alone. An older version then told the header an
  // empty one with whatever else was saved.
  const older = !profile || shared ? "" : known ? (changedAt?.gstin ? "" : known) : (saved?.gstin ?? "");
  if (older && deviceSync?.hasHeard) RestaurantOmniEngine.syncRestaurantMeta(businessId, { gstin: older });

  // One without a time was not typed since devices share it: then each record may have a number of its own.
  const numberFor = (own: string) => (changedAt?.gstin ? shared : own || shared);
  if (profile && known !== numberFor(known)) {
    const taxSettings = { ...profile.taxSettings, gstin: numberFor(known) };
    updateBusinessProfile(businessId, { taxSettings }, "other_device");
  }
  // A new device that has not heard yet how the shop taxes would go by its first values.
  const preferences = gstBilling ?? (saved && withoutShop(saved));
  if (!preferences) return;
  const gstin = numberFor(preferences.gstin || getGstBillingConfig(businessId).gstin) || older;
  const next = { ...preferences, gstin };
  const config = saved && dequal(next, withoutShop(saved)) ? saved : saveGstBillingConfig(businessId, next);
  productCatalogEngine.setUsualGstRate(businessId, config.defaultSlabPercent);
}
