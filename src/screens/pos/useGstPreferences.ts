import { useEffect } from "react";
import { GST_BILLING_CONFIG_UPDATED_EVENT, getGstBillingConfig, startsWithGst } from "../../utils/gstBilling.ts";

/** What each kept bill was last told. */
const told = new Map<string, string>();

/** Tells a bill that the shop's GST preferences have changed, also when its screen was closed at that time. */
export function useGstPreferences(businessId: string, draftKey: string, follow: () => void): void {
  useEffect(() => {
    const look = () => {
      const preferences = JSON.stringify([startsWithGst(businessId), getGstBillingConfig(businessId)]);
      if ((told.get(draftKey) ?? preferences) !== preferences) follow();
      told.set(draftKey, preferences);
    };
    look();
    addEventListener(GST_BILLING_CONFIG_UPDATED_EVENT, look);
    return () => removeEventListener(GST_BILLING_CONFIG_UPDATED_EVENT, look);
  }, [businessId, draftKey, follow]);
}
