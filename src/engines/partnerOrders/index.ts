/**
 * The orders of partner restaurants: a cart checked against the menu, its price frozen, and a fixed way from "placed" to
 * "handed over". They stand in no day's takings of the counter, and nothing leaves this device.
 */
import { recordEnterpriseOutboxEvent } from "./books.ts";
import { roundMoney2, validateAndSnapshotCart } from "./cart.ts";
import { createRestaurantOrder, generateNextOrderNumber, getDefaultOrderActor } from "./orders.ts";
import { getRestaurantOrderById, getRestaurantOrderStats, listOrdersAtWork, listRestaurantOrders } from "./queries.ts";
import { checkOrderPermission } from "./rights.ts";
import { initializeSeedOrders } from "./samples.ts";
import {
  acceptRestaurantOrder,
  cancelRestaurantOrder,
  completeRestaurantOrder,
  executeStatusTransition,
  markRestaurantOrderReady,
  rejectRestaurantOrder,
  startPreparingRestaurantOrder,
  updateRestaurantOrderNotes,
  validateStatusTransition,
} from "./steps.ts";

export {
  ORDER_IDEMPOTENCY_STORAGE_KEY,
  ORDER_SEQUENCES_STORAGE_KEY,
  ORDERS_STORAGE_KEY,
  PARTNER_ORDERS_EVENT,
} from "./books.ts";
export type { CartValidationResult } from "./cart.ts";
export { orderAndSave } from "./orderAndSave.ts";
export type { CreateRestaurantOrderInput } from "./orders.ts";
export {
  isOpenOrder,
  listRestaurantOrders,
  type RestaurantOrderFilters,
  type RestaurantOrderPage,
  type RestaurantOrderStats,
} from "./queries.ts";
export {
  ORDER_CANCELLATION_REASONS,
  ORDER_REJECTION_REASONS,
  type OrderReasonOption,
  VALID_STATUS_TRANSITIONS,
} from "./steps.ts";
export type * from "./types.ts";

export const restaurantOrderEngine = {
  initializeSeedOrders,
  checkOrderPermission,
  getDefaultOrderActor,

  validateAndSnapshotCart,
  roundMoney2,
  createRestaurantOrder,
  generateNextOrderNumber,

  validateStatusTransition,
  executeStatusTransition,
  acceptRestaurantOrder,
  rejectRestaurantOrder,
  startPreparingRestaurantOrder,
  markRestaurantOrderReady,
  completeRestaurantOrder,
  cancelRestaurantOrder,
  updateRestaurantOrderNotes,

  listRestaurantOrders,
  listOrdersAtWork,
  getRestaurantOrderById,
  getRestaurantOrderStats,
  recordEnterpriseOutboxEvent,
};
