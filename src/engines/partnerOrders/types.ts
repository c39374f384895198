/** An order of a partner restaurant, with the prices of the moment in which it was placed. */
import type { FoodType } from "../partnerMenu/index.ts";

/** One line of a cart as it is handed in; names and prices come from the menu. */
export interface RestaurantCartLine {
  itemId: string;
  quantity: number;
  variantId?: string;
  customizations?: readonly { groupId: string; optionId: string }[];
  /** The quantity is meant for each portion. */
  addons?: readonly { addonId: string; quantity: number }[];
  notes?: string;
  lineDiscount?: number;
}

export interface RestaurantOrderItem {
  orderItemId: string;
  itemId: string;
  itemName: string;
  foodType: FoodType;
  variantId?: string;
  variantName?: string;
  quantity: number;
  /** Of the dish or its size alone, without choices and add-ons. */
  unitPrice: number;
  customizations: readonly {
    groupId: string;
    groupName: string;
    optionId: string;
    optionName: string;
    price: number;
  }[];
  addons: readonly { addonId: string; name: string; price: number; quantity: number; totalPrice: number }[];
  notes?: string;
  lineDiscount: number;
  taxRatePercent: number;
  taxInclusive: boolean;
  lineTotal: number;
}

export interface OrderPricingSnapshot {
  subtotal: number;
  /** "NONE", "FIXED" (rupees) or "PERCENTAGE". */
  discountType: string;
  discountValue: number;
  discountAmount: number;
  /** Contained in the prices, not added to them. */
  taxAmount: number;
  packagingCharge?: number;
  deliveryCharge?: number;
  grandTotal: number;
}

export interface OrderTaxSnapshot {
  taxRatePercent: number;
  taxInclusive: boolean;
  cgstAmount: number;
  sgstAmount: number;
  igstAmount: number;
  totalTaxAmount: number;
}

export type RestaurantOrderStatus =
  "DRAFT" | "PLACED" | "CONFIRMED" | "PREPARING" | "READY" | "COMPLETED" | "CANCELLED" | "REJECTED";

export interface OrderCustomerSnapshot {
  customerId?: string;
  customerName: string;
  phone: string;
  email?: string;
  address?: string;
  isWalkIn: boolean;
}

export interface OrderRestaurantSnapshot {
  restaurantId: string;
  restaurantName: string;
  phone: string;
  address: string;
}

export interface OrderTimelineEntry {
  entryId: string;
  status: RestaurantOrderStatus;
  previousStatus: RestaurantOrderStatus;
  timestamp: string;
  actorId: string;
  actorRole: string;
  actorName: string;
  note?: string;
}

export interface OrderNotes {
  customerNote?: string;
  /** For the staff only. */
  restaurantNote?: string;
  kitchenNote?: string;
}

export interface RestaurantOrder {
  orderId: string;
  businessId: string;
  restaurantId: string;
  /** "ORD-000123", counted for each outlet. */
  orderNumber: string;
  customerId?: string;
  /** "POS", "QR", "PHONE" or "ONLINE". */
  orderSource: string;
  orderStatus: RestaurantOrderStatus;
  paymentStatus: string;
  /** "DINE_IN", "TAKEAWAY", "DELIVERY" or "PICKUP". */
  fulfillmentType: string;
  tableId?: string;
  tableName?: string;
  customerSnapshot: OrderCustomerSnapshot;
  restaurantSnapshot: OrderRestaurantSnapshot;
  pricingSnapshot: OrderPricingSnapshot;
  taxSnapshot: OrderTaxSnapshot;
  items: readonly RestaurantOrderItem[];
  notes: OrderNotes;
  /** Oldest first. */
  timeline: readonly OrderTimelineEntry[];
  createdAt: string;
  updatedAt: string;
  idempotencyKey?: string;
  acceptedAt?: string;
  preparingAt?: string;
  readyAt?: string;
  completedAt?: string;
  rejectedAt?: string;
  cancelledAt?: string;
  rejectionReason?: string;
  cancelReason?: string;
}

export type OrderPermission =
  | "orders.view"
  | "orders.create"
  | "orders.accept"
  | "orders.reject"
  | "orders.prepare"
  | "orders.ready"
  | "orders.complete"
  | "orders.cancel"
  | "orders.update";

/** Who acts. One who belongs to a business or outlet touches the orders of no other, whatever ids he sends. */
export interface OrderActor {
  id: string;
  email: string;
  role: string;
  businessId?: string;
  restaurantId?: string;
  name?: string;
}

export type RestaurantOrderResult =
  { success: true; order: RestaurantOrder; error?: undefined } | { success: false; order?: undefined; error: string };
