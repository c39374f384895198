/**
 * The kitchen of partner restaurants: every open order is one ticket, its dishes stand at their stations, and what the
 * kitchen finishes is ready on the order board. It has nothing to do with the counter's own kitchen tickets.
 */
import { getKitchenOrderTicket, getKitchenStats, queryKitchenTickets } from "./queries.ts";
import { assertKitchenTenantScope, getDefaultKitchenActor, hasKitchenPermission } from "./rights.ts";
import { seedKitchenDefaults } from "./samples.ts";
import {
  configureKitchenItemRouting,
  createKitchenStation,
  deleteKitchenStation,
  findKitchenStation,
  listKitchenItemRoutings,
  listKitchenStations,
  removeKitchenItemRouting,
  resolveKitchenStationForItem,
  updateKitchenStation,
} from "./stations.ts";
import {
  cancelKot,
  completeKot,
  createKitchenOrderTickets,
  generateKitchenKotNumber,
  markKotReady,
  startKotPreparation,
  updateKotItemStatus,
  updateKotKitchenNotes,
  updateKotPriority,
} from "./tickets.ts";
import { computeKotSlaMetrics } from "./timing.ts";

export {
  KITCHEN_ROUTINGS_KEY,
  KITCHEN_SEQUENCES_KEY,
  KITCHEN_STATIONS_KEY,
  KITCHEN_TICKETS_KEY,
  PARTNER_KITCHEN_EVENT,
} from "./books.ts";
export { catchUpWithOrders, isBehindOrders, kitchenAndSave } from "./catchUp.ts";
export { isAbout, isLate, type KitchenStats, listTicketsAtWork } from "./queries.ts";
export { dishesAt, presentStation } from "./stations.ts";
export type { DelayStatus } from "./timing.ts";
export type * from "./types.ts";

export const restaurantKitchenEngine = {
  seedKitchenDefaults,
  hasKitchenPermission,
  getDefaultKitchenActor,
  assertKitchenTenantScope,

  listKitchenStations,
  findKitchenStation,
  createKitchenStation,
  updateKitchenStation,
  deleteKitchenStation,
  listKitchenItemRoutings,
  configureKitchenItemRouting,
  removeKitchenItemRouting,
  resolveKitchenStationForItem,

  generateKitchenKotNumber,
  createKitchenOrderTickets,
  startKotPreparation,
  markKotReady,
  completeKot,
  cancelKot,
  updateKotItemStatus,
  updateKotPriority,
  updateKotKitchenNotes,

  computeKotSlaMetrics,
  queryKitchenTickets,
  getKitchenOrderTicket,
  getKitchenStats,
};
