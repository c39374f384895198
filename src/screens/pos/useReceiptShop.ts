import { useMemo } from "react";
import {
  getReceiptShopHeader,
  PRINTER_PREFS_UPDATED_EVENT,
  type RetailReceiptOptions,
} from "../../engines/printing/index.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { useSession } from "../../ui/page/useSession.ts";
import { BUSINESS_PROFILE_UPDATED_EVENT } from "../../utils/onboardingEngine/index.ts";

/**
 * The shop's part of a slip. Until its profile is filled in, a shop has the name it signed up with; its trade's own
 * line is about this counter's software, and nothing for a customer to read.
 */
export function useReceiptShop(businessId: string): Pick<RetailReceiptOptions, "shop" | "unnamedShop"> {
  const { profile } = useIndustry();
  const tenant = useSession()?.tenant;
  const signedUpAs = tenant?.id === businessId ? tenant.tradeName || tenant.legalName : undefined;
  // A new shop's address arrives when the counter is open already.
  const shop = useStore(
    () => getReceiptShopHeader(businessId),
    [BUSINESS_PROFILE_UPDATED_EVENT, PRINTER_PREFS_UPDATED_EVENT],
  );
  return useMemo(() => ({ shop, unnamedShop: { name: signedUpAs || profile.name } }), [shop, signedUpAs, profile]);
}
