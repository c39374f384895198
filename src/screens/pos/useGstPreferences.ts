import { useEffect } from "react";
import { GST_BILLING_CONFIG_UPDATED_EVENT, getGstBillingConfig, startsWithGst } from "../../utils/gstBilling.ts";
import { keptBeside } from "./useKeptDraft.ts";

/** Tells a bill that the shop's GST preferences have changed, also when its screen was closed at that time. */
export function useGstPreferences(businessId: string, draftKey: string, follow: () => void): void {
  useEffect(() => {
    const told = `${draftKey}:gst`;
    const look = () => {
      const preferences = JSON.stringify([startsWithGst(businessId), getGstBillingConfig(businessId)]);
      if ((keptBeside.read(told) ?? preferences) !== preferences) follow();
      keptBeside.write(told, preferences);
    };
    look();
    addEventListener(GST_BILLING_CONFIG_UPDATED_EVENT, look);
    return () => removeEventListener(GST_BILLING_CONFIG_UPDATED_EVENT, look);
  }, [businessId, draftKey, follow]);
}
