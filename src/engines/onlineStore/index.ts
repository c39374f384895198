/** The shop's shelf on its customers' phones: stores, their catalogue, carts and orders. */
import { getStoreAuditLogs, logStoreAudit } from "./books.ts";
import { calculateStorefrontCart } from "./cart.ts";
import { getStorefrontCatalog, getStorefrontProduct } from "./catalogue.ts";
import { resolveStorefrontCustomer } from "./customers.ts";
import {
  getOnlineOrderById,
  getOnlineStoreAnalytics,
  listOnlineOrders,
  placeOnlineOrder,
  returnOnlineOrder,
  updateOnlineOrderStatus,
} from "./orders.ts";
import { handleOnlinePaymentWebhook } from "./payments.ts";
import {
  createOnlineStore,
  getOnlineStoreById,
  getProductVisibilityMap,
  listOnlineStores,
  setOnlineStoreStatus,
  setProductVisibility,
  updateOnlineStore,
  validateStoreSlug,
} from "./stores.ts";

export { ONLINE_STORE_UPDATED_EVENT } from "./books.ts";
export { isTaxInPrice } from "./cart.ts";
export { goodsOnOffer } from "./catalogue.ts";
export { pageWebhookSecret } from "./payments.ts";
export type * from "./types.ts";

export const onlineStoreEngine = {
  listOnlineStores,
  getOnlineStoreById,
  validateStoreSlug,
  createOnlineStore,
  updateOnlineStore,
  setOnlineStoreStatus,
  getProductVisibilityMap,
  setProductVisibility,

  getStorefrontCatalog,
  getStorefrontProduct,
  calculateStorefrontCart,
  resolveStorefrontCustomer,

  listOnlineOrders,
  getOnlineOrderById,
  placeOnlineOrder,
  updateOnlineOrderStatus,
  returnOnlineOrder,
  handleOnlinePaymentWebhook,
  getOnlineStoreAnalytics,

  logStoreAudit,
  getStoreAuditLogs,
};
