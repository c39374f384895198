/** The kitchen of a partner restaurant: its stations, which dish goes where, and one ticket for each order. */
import type { RestaurantOrderItem } from "../partnerOrders/index.ts";

export type KotPriority = "NORMAL" | "HIGH" | "URGENT";
export type KitchenTicketStatus = "QUEUED" | "PREPARING" | "READY" | "COMPLETED" | "CANCELLED";
export type KitchenItemStatus = "PENDING" | "PREPARING" | "READY";

export interface KitchenStation {
  stationId: string;
  businessId: string;
  restaurantId: string;
  code: string;
  name: string;
  description: string;
  /** Such as "#ef4444". */
  color: string;
  icon: string;
  displayOrder: number;
  isActive: boolean;
  /** Takes every dish that no rule sends elsewhere. */
  isDefault: boolean;
  targetSlaMinutes: number;
  createdAt: string;
  updatedAt: string;
}

/** Sends a dish, or all dishes of a category, to a station. */
export interface KitchenItemRouting {
  routingId: string;
  businessId: string;
  restaurantId: string;
  stationId: string;
  itemId?: string;
  categoryId?: string;
  priorityOverride?: KotPriority;
  targetSlaMinutes?: number;
  createdAt: string;
  updatedAt: string;
}

export interface KitchenTicketItem
  extends Pick<
    RestaurantOrderItem,
    | "orderItemId"
    | "itemId"
    | "itemName"
    | "foodType"
    | "quantity"
    | "variantId"
    | "variantName"
    | "notes"
    | "customizations"
    | "addons"
  > {
  kotItemId: string;
  stationId: string;
  stationName: string;
  status: KitchenItemStatus;
  preparedQuantity: number;
  preparedAt?: string;
}

export interface KotTimelineEntry {
  entryId: string;
  status: KitchenTicketStatus;
  previousStatus?: KitchenTicketStatus;
  timestamp: string;
  actorId: string;
  actorRole: string;
  actorName: string;
  note: string;
}

export interface KitchenOrderTicket {
  kotId: string;
  businessId: string;
  restaurantId: string;
  orderId: string;
  orderNumber: string;
  /** "KOT-000123", counted for each outlet. */
  kotNumber: string;
  /** "ALL" unless somebody asked for one station. */
  stationId: string;
  stationName: string;
  status: KitchenTicketStatus;
  priority: KotPriority;
  fulfillmentType: string;
  orderSource: string;
  tableId?: string;
  tableName?: string;
  customerName: string;
  items: readonly KitchenTicketItem[];
  /** What the guest, or the staff at the front, asked for. */
  specialInstructions?: string;
  kitchenNotes?: string;
  createdAt: string;
  startedAt?: string;
  readyAt?: string;
  completedAt?: string;
  cancelledAt?: string;
  cancelReason?: string;
  targetSlaMinutes: number;
  /** Oldest first. */
  timeline: readonly KotTimelineEntry[];
  idempotencyKey?: string;
  metadata: { totalItemCount: number };
}

export type KitchenPermission =
  "kitchen.view" | "kot.view" | "kot.update" | "kot.priority" | "kot.cancel" | "station.manage" | "routing.manage";

/** Who acts. One who belongs to a business touches the kitchen of no other, whatever ids he sends. */
export interface KitchenActor {
  id: string;
  email: string;
  name?: string;
  role: string;
  businessId?: string;
  restaurantId?: string;
}

export type KitchenAnswer<Fields extends object = object> =
  | ({ success: true; error?: undefined } & Fields)
  | ({ success: false; error: string } & { [Name in keyof Fields]?: undefined });

export type KotResult = KitchenAnswer<{ kot: KitchenOrderTicket }>;
