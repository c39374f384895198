import { useMemo } from "react";
import { useStore, useUnchanged } from "../../ui/kit/hooks/useStore.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { useOpenShelf } from "../../ui/shop/useOpenShelf.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { GST_BILLING_CONFIG_UPDATED_EVENT, getGstBillingConfig } from "../../utils/gstBilling.ts";
import { PRODUCT_CATALOG_UPDATED_EVENT, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { type CounterItem, counterItems, usualGstRate } from "./items.ts";

/** The items on offer at this shop's counter, as they stand now. */
export function useCounterItems(businessId: string): readonly CounterItem[] {
  const { profile } = useIndustry();
  useOpenShelf(businessId);
  const stock = useStore(
    () => DukanStoreEngine.getStockItemsForIndustry(profile, businessId),
    DUKAN_STORE_UPDATED_EVENT,
  );
  // Also those of which only the last pieces are sold: they bear the tax that they always did.
  const products = useStore(
    () => productCatalogEngine.exportCatalogSnapshot(businessId).products,
    PRODUCT_CATALOG_UPDATED_EVENT,
  );
  const usualRate = useStore(
    () => getGstBillingConfig(businessId).defaultSlabPercent || usualGstRate,
    GST_BILLING_CONFIG_UPDATED_EVENT,
  );
  const unchanged = useUnchanged<readonly CounterItem[]>();
  const items = useMemo(() => counterItems(stock, products, usualRate), [stock, products, usualRate]);
  // A sale changes how many of them there are, which no tile shows.
  return unchanged(items);
}
