/** What the hub would do in web shops. No sale, no stock and no ledger changes by it. */
import { nowMs } from "../../shared/clock.ts";
import { IntegrationUsageTracker } from "./usage.ts";
import { dispatched } from "./workspace.ts";

interface ShopProduct {
  sku: string;
  name: string;
  price: number;
  stockQuantity: number;
  category: string;
}

/**
 * Id and name of the actor under which both Shopify methods report. "as const" keeps it a pair of
 * fixed length; otherwise it would widen to a string array.
 */
const shopify = ["SHOPIFY_ADAPTER", "Shopify Store Adapter"] as const;

export const CommerceAdapters = {
  async syncCatalogToShopify({ businessId, products }: { businessId: string; products: readonly ShopProduct[] }) {
    const providerId = "shopify";
    const syncedCount = products.length;
    // Usage counts one call for each product but a single sync for the batch: three products are
    // recorded as 3 calls and 1 sync.
    IntegrationUsageTracker.recordUsage({ businessId, providerId, apiCalls: syncedCount, syncs: 1 });
    dispatched(businessId, providerId, shopify, `Synced ${syncedCount} catalog items to Shopify online store.`);
    const now = nowMs();
    // The position in the batch is added to the time, so two products with the same sku still get
    // different ids, for example ones that end in 1000 and 1001.
    return {
      syncedCount,
      shopifyProductIds: products.map(({ sku }, at) => `shpf_prod_${businessId}_${sku}_${now + at}`),
    };
  },

  async ingestShopifyOrders({
    businessId,
    orders,
  }: {
    businessId: string;
    orders: readonly { externalOrderId: string }[];
  }) {
    const providerId = "shopify";
    const ingestedCount = orders.length;
    // Orders count as one call however many arrive, unlike the catalogue and stock methods, which
    // count a call for each item.
    IntegrationUsageTracker.recordUsage({ businessId, providerId, apiCalls: 1, syncs: 1 });
    const details = `Ingested ${ingestedCount} Shopify web orders into pending order processing queue.`;
    dispatched(businessId, providerId, shopify, details);
    // Built from the external order id alone, with no time in it, so taking in the same order
    // again yields the same queue id.
    return { ingestedCount, queueIds: orders.map(({ externalOrderId }) => `ord_q_shpf_${externalOrderId}`) };
  },

  async syncStockToWooCommerce({
    businessId,
    stockUpdates,
  }: {
    businessId: string;
    stockUpdates: readonly { sku: string; availableStock: number }[];
  }) {
    const providerId = "woocommerce";
    const updatedCount = stockUpdates.length;
    // Four stock updates are recorded as 4 calls and 1 sync; an empty list still counts as a sync,
    // with 0 calls.
    IntegrationUsageTracker.recordUsage({ businessId, providerId, apiCalls: updatedCount, syncs: 1 });
    const details = `Updated stock levels for ${updatedCount} items in WooCommerce.`;
    dispatched(businessId, providerId, ["WOO_ADAPTER", "WooCommerce Adapter"], details);
    return { updatedCount };
  },
};
