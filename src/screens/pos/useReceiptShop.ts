import { useMemo } from "react";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { useSession } from "../../ui/page/useSession.ts";
import { getReceiptShopHeader, type RetailReceiptOptions } from "../../utils/printing/index.ts";

/**
 * The shop's part of a slip. Until its profile is filled in, a shop has the name it signed up with; its trade's own
 * line is about this counter's software, and nothing for a customer to read.
 */
export function useReceiptShop(businessId: string): Pick<RetailReceiptOptions, "shop" | "unnamedShop"> {
  const { profile } = useIndustry();
  const tenant = useSession()?.tenant;
  const signedUpAs = tenant?.id === businessId ? tenant.tradeName || tenant.legalName : undefined;
  return useMemo(
    () => ({
      shop: getReceiptShopHeader(businessId),
      unnamedShop: { name: signedUpAs || profile.name },
    }),
    [businessId, signedUpAs, profile],
  );
}
