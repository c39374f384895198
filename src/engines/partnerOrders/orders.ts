/** Taking an order. No payment, invoice or stock record comes of it: these orders stand beside the counter's books. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import { declined } from "../../shared/refused.ts";
import { allBusinesses } from "../partner/books.ts";
import { type RestaurantPartnerProfile, restaurantEngine, SEED_RESTAURANT_OWNER } from "../partner/index.ts";
import { drawOutletNumber } from "../partner/outletNumbers.ts";
import { orderNumbers, orders, repeatedOrders } from "./books.ts";
import { validateAndSnapshotCart } from "./cart.ts";
import { belongsTo, checkOrderPermission, logOrderStep } from "./rights.ts";
import type {
  OrderActor,
  OrderCustomerSnapshot,
  OrderNotes,
  OrderRestaurantSnapshot,
  RestaurantCartLine,
  RestaurantOrder,
  RestaurantOrderResult,
} from "./types.ts";

export interface CreateRestaurantOrderInput {
  businessId: string;
  restaurantId: string;
  orderSource?: string;
  fulfillmentType?: string;
  tableId?: string;
  tableName?: string;
  customer?: Partial<OrderCustomerSnapshot>;
  items: readonly RestaurantCartLine[];
  discountType?: string;
  discountValue?: number;
  packagingCharge?: number;
  deliveryCharge?: number;
  notes?: OrderNotes;
  /** The same key makes one order, however often it is sent. */
  idempotencyKey?: string;
  actor?: OrderActor;
}

/** Stands for the restaurant's owner where nobody has signed in as a partner. */
export const getDefaultOrderActor = (businessId: string, restaurantId: string): Required<OrderActor> => ({
  id: "usr_partner_owner_01",
  email: SEED_RESTAURANT_OWNER.email,
  role: "RESTAURANT_OWNER",
  businessId,
  restaurantId,
  name: `${SEED_RESTAURANT_OWNER.name} (Owner)`,
});

export function createRestaurantOrder(input: CreateRestaurantOrderInput): RestaurantOrderResult {
  const { businessId, restaurantId, idempotencyKey, customer, notes } = input;
  const { orderSource = "POS", fulfillmentType = "DINE_IN" } = input;
  const { discountType = "NONE", discountValue = 0, packagingCharge = 0, deliveryCharge = 0 } = input;
  const actor = input.actor ?? getDefaultOrderActor(businessId, restaurantId);
  if (!checkOrderPermission(actor.role, "orders.create")) {
    return declined("Unauthorized: User lacks permission to create restaurant orders.");
  }
  const profile = belongsTo(actor, input) && restaurantEngine.getRestaurantProfile(restaurantId, businessId);
  if (!profile) return declined("Restaurant profile not found or tenant access denied.");

  const repeatKey = idempotencyKey && `${businessId}:${restaurantId}:${idempotencyKey}`;
  const known = repeatKey && orderMadeBy(repeatKey);
  if (known) return { success: true, order: known };

  const charges = [discountType, discountValue, packagingCharge, deliveryCharge] as const;
  const cart = validateAndSnapshotCart(businessId, restaurantId, input.items, ...charges);
  if (!cart.isValid) return declined(cart.error || "Cart validation failed.");

  const customerSnapshot = customerOf(customer);
  const isAtTable = fulfillmentType === "DINE_IN";
  const orderNumber = generateNextOrderNumber(businessId, restaurantId);
  const now = nowIso();
  const order: RestaurantOrder = {
    orderId: newId("rord"),
    businessId,
    restaurantId,
    orderNumber,
    customerId: customerSnapshot.customerId,
    orderSource,
    orderStatus: "PLACED",
    paymentStatus: "UNPAID",
    fulfillmentType,
    tableId: isAtTable ? input.tableId : undefined,
    tableName: isAtTable ? input.tableName : undefined,
    customerSnapshot,
    restaurantSnapshot: restaurantOf(profile),
    pricingSnapshot: cart.pricingSnapshot,
    taxSnapshot: cart.taxSnapshot,
    items: cart.orderItems,
    notes: {
      customerNote: notes?.customerNote?.trim() || undefined,
      restaurantNote: notes?.restaurantNote?.trim() || undefined,
      kitchenNote: notes?.kitchenNote?.trim() || undefined,
    },
    timeline: [
      {
        entryId: `tl_${nowMs()}_0`,
        status: "PLACED",
        previousStatus: "DRAFT",
        timestamp: now,
        actorId: actor.id,
        actorRole: actor.role,
        actorName: actor.name || actor.email,
        note: notes?.customerNote ? `Customer: "${notes.customerNote}"` : "Order created and placed successfully",
      },
    ],
    createdAt: now,
    updatedAt: now,
    idempotencyKey,
  };
  orders.advance(allBusinesses, prepend(order, orders.read(allBusinesses)));
  if (repeatKey) {
    repeatedOrders.advance(allBusinesses, { ...repeatedOrders.read(allBusinesses), [repeatKey]: order.orderId });
  }
  logOrderStep(order, actor, "ORDER_CREATED", {
    orderId: order.orderId,
    orderNumber,
    grandTotal: order.pricingSnapshot.grandTotal,
    itemCount: order.items.length,
    fulfillmentType,
    orderSource,
  });
  return { success: true, order };
}

/** It is never given again, whatever becomes of the order. */
export const generateNextOrderNumber = (businessId: string, restaurantId: string): string =>
  drawOutletNumber(orderNumbers, "ORD", businessId, restaurantId);

function orderMadeBy(repeatKey: string): RestaurantOrder | undefined {
  const orderId = repeatedOrders.read(allBusinesses)[repeatKey];
  return orderId ? orders.read(allBusinesses).find((order) => order.orderId === orderId) : undefined;
}

const walkIn = "Walk-in Guest";

function customerOf(customer: Partial<OrderCustomerSnapshot> = {}): OrderCustomerSnapshot {
  const { customerId, customerName, phone, email, address, isWalkIn } = customer;
  return {
    customerId,
    customerName: customerName?.trim() || walkIn,
    phone: phone?.trim() || "9000000000",
    email: email?.trim() || undefined,
    address: address?.trim() || undefined,
    isWalkIn: isWalkIn ?? (!customerName || customerName === walkIn),
  };
}

const restaurantOf = (profile: RestaurantPartnerProfile): OrderRestaurantSnapshot => {
  const { addressLine1, city, state, postalCode } = profile.address;
  return {
    restaurantId: profile.id,
    restaurantName: profile.restaurantName,
    phone: profile.ownerPhone,
    // A restaurant may sell before its address is complete.
    address: [addressLine1, city, [state, postalCode].filter(Boolean).join(" - ")].filter(Boolean).join(", "),
  };
};
