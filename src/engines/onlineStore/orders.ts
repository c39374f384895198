/**
 * Online orders: placed with the prices and the stock of that very moment, worked to their end by the shop. An order takes
 * its goods once and gives them back once, whoever presses in how many windows.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import { isService } from "../../shared/units.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { sendWhatsAppMessage } from "../../utils/whatsappBusiness/messages.ts";
import { productOfItem } from "../account/shelf.ts";
import { inventoryEngine, type StockMovementRequest } from "../inventory/index.ts";
import { takeSaleBack } from "../sales/voidSale.ts";
import { bookSale, forgetSales } from "./bookSale.ts";
import { logStoreAudit, orderNumbers, orders } from "./books.ts";
import { calculateStorefrontCart } from "./cart.ts";
import { findGood, inCatalogueUnits, locationOf } from "./catalogue.ts";
import { resolveStorefrontCustomer } from "./customers.ts";
import { getOnlineStoreById } from "./stores.ts";
import type {
  CartLine,
  OnlineOrder,
  OnlineStore,
  OnlineStoreAnalytics,
  OrderFilter,
  OrderLine,
  OrderOutcome,
  OrderRequest,
  OrderStatus,
  PaidBy,
  StoreActor,
} from "./types.ts";

export function listOnlineOrders(businessId: string, filter: OrderFilter = {}): readonly OnlineOrder[] {
  const asked = Object.entries(filter).filter(([, value]) => value && value !== "ALL") as [keyof OrderFilter, string][];
  const known = orders.read(businessId);
  return asked.length > 0 ? known.filter((order) => asked.every(([field, value]) => order[field] === value)) : known;
}

export const getOnlineOrderById = (businessId: string, idOrNumber: string): OnlineOrder | null =>
  orders.read(businessId).find(({ orderId, orderNumber }) => orderId === idOrNumber || orderNumber === idOrNumber) ??
  null;

const shopper: StoreActor = { id: "usr_online_customer", name: "Storefront Customer" };

export async function placeOnlineOrder(request: OrderRequest, actor = shopper): Promise<OrderOutcome> {
  const { businessId, storeId } = request;
  const placed = await bookAndSave(businessId, undefined, () => place(request, actor));
  if (!placed.success || placed.isDuplicate) return placed;
  const store = getOnlineStoreById(businessId, storeId);
  if (!store || request.wantsUpdates === false) return placed;
  return { success: true, order: await confirmByWhatsApp(store, placed.order) };
}

function place(request: OrderRequest, actor: StoreActor): OrderOutcome {
  const { businessId, storeId, cart, customer: person, idempotencyKey, paymentMethod, shownTotal } = request;
  const known = orders.read(businessId);
  const earlier = idempotencyKey && known.find((order) => order.idempotencyKey === idempotencyKey);
  if (earlier) return { success: true, order: earlier, isDuplicate: true };

  const store = getOnlineStoreById(businessId, storeId);
  const closed = closedBecause(store);
  if (!store || closed) return closed ?? refused("NOT_FOUND", "Online Store not found or unauthorized.");
  if (paymentMethod === "TEST_MOCK_GATEWAY" && !isDemonstrationBusiness(businessId))
    return refused("PAYMENT", "This payment method is only for trying out a sample store.");
  const priced = calculateStorefrontCart(businessId, storeId, cart.items, cart.fulfillmentMode);
  if (!priced.isValid) return refused("CART", priced.validationErrors.join("; "));
  if (shownTotal !== undefined && Math.abs(shownTotal - priced.grandTotal) > 0.005) {
    const total = formatInr(priced.grandTotal, "paise");
    return refused("PRICE_CHANGED", `The price has changed: your order now comes to ${total}. Please check it again.`);
  }

  const customer = resolveStorefrontCustomer(businessId, person);
  const now = nowIso();
  const isPaid = paymentMethod === "TEST_MOCK_GATEWAY";
  const paymentReference = request.paymentReference ?? (isPaid ? `MOCK_PAY_${nowMs()}` : undefined);
  const { deliveryAddress } = request;
  const order: OnlineOrder = {
    orderId: newId("ord_onl", 4),
    orderNumber: nextOrderNumber(businessId, known, now),
    businessId,
    storeId,
    branchId: locationOf(store),
    customerId: customer.customerId,
    customerName: customer.customerName,
    customerPhone: customer.customerPhone,
    customerEmail: person.email,
    isGuestOrder: person.isGuest === true,
    orderSource: "ONLINE_STORE",
    fulfillmentMode: cart.fulfillmentMode,
    ...(cart.fulfillmentMode === "DELIVERY" && deliveryAddress && { deliveryAddress }),
    items: priced.items.map((line) => asOrdered(store, line)),
    pricingSnapshot: {
      subtotal: priced.subtotal,
      taxTotal: priced.taxAmount,
      discountTotal: 0,
      deliveryFee: priced.deliveryFee,
      roundingAdjustment: 0,
      grandTotal: priced.grandTotal,
      currency: store.currency || "INR",
    },
    paymentMethod,
    paymentStatus: isPaid ? "PAID" : "PENDING",
    paymentReference,
    orderStatus: "CONFIRMED",
    createdAt: now,
    updatedAt: now,
    idempotencyKey,
  };
  moveGoods(order, "OUT", {
    movementType: "SALE",
    referenceType: "SALES_INVOICE",
    reason: "Online Customer Order Finalization",
    notes: (line) => `Online Order deduction for ${line.productName} via ${store.storeName}`,
    actor: { id: "usr_online_store", name: "Online Storefront" },
  });
  orders.advance(businessId, prepend(order, known));

  const { orderId, orderNumber, customerId, customerName, paymentStatus } = order;
  const { grandTotal } = priced;
  const what = `Online Order ${orderNumber} placed by ${customerName} for ₹${grandTotal.toFixed(2)}.`;
  logStoreAudit(businessId, storeId, "ORDER_PLACED", what, actor, { orderId, orderNumber, grandTotal });
  financialEngine.recordOutboxEvent({
    businessId,
    eventType: "SALE_COMPLETED",
    aggregateType: "SALE",
    aggregateId: orderId,
    payload: { orderId, orderNumber, customerId, grandTotal, paymentStatus, orderSource: "ONLINE_STORE" },
  });
  return { success: true, order };
}

function closedBecause(store: OnlineStore | null): Refusal | undefined {
  if (!store || store.status === "ACTIVE") return undefined;
  if (store.status === "PAUSED") return refused("PAUSED", "Store is temporarily paused and cannot accept new orders.");
  return refused("CLOSED", `Store is currently ${store.status.toLowerCase()}. Ordering is disabled.`);
}

/** Counts on over the years; a number once given is never given again. */
function nextOrderNumber(businessId: string, known: readonly OnlineOrder[], at: string): string {
  // Orders may be older than the count.
  const order = known.reduce(
    (most, { orderNumber }) => Math.max(most, Number(/\d+$/.exec(orderNumber)?.[0] ?? 0)),
    orderNumbers.read(businessId).counters.order ?? 0,
  );
  const [counted, number] = nextNumber({ counters: { order } }, "order");
  orderNumbers.advance(businessId, counted);
  return `ORD-ONL-${new Date(at).getFullYear()}-${String(number).padStart(4, "0")}`;
}

/** What was only known at the counter joins the catalogue now, so that its stock can move. */
function asOrdered(store: OnlineStore, { imageUrl: _, lineTax: taxAmount, ...line }: CartLine): OrderLine {
  // The line before this one may have been of the same thing.
  const { unfiled, product = line } = findGood(store, line.productId) ?? {};
  const admin = { id: "usr_online_store", name: "Online Storefront" };
  const productId = unfiled ? productOfItem(store.businessId, unfiled, admin) : product.productId;
  return { ...line, productId, taxAmount };
}

interface GoodsMove extends Pick<StockMovementRequest, "movementType" | "referenceType" | "reason"> {
  notes(line: OrderLine): string;
  actor: StoreActor;
}

const goodsIn = ({ items }: OnlineOrder) => items.filter(({ unit }) => !isService(unit));

/** All goods of the order, or the whole posting is off. */
function moveGoods(order: OnlineOrder, direction: "IN" | "OUT", move: GoodsMove): void {
  const outcome = tryMovingGoods(order, direction, move);
  if (!outcome.success) throw new Refused("STOCK", outcome.error);
}

function tryMovingGoods(order: OnlineOrder, direction: "IN" | "OUT", move: GoodsMove) {
  const { businessId, branchId, orderNumber } = order;
  const { notes, actor, ...about } = move;
  return inventoryEngine.recordStockMovements(
    businessId,
    goodsIn(order).map((line) => ({
      businessId,
      productId: line.productId,
      productName: line.productName,
      productSku: line.sku,
      locationId: branchId,
      quantity: inCatalogueUnits(businessId, line.productId, line.quantity, line.unit),
      direction,
      unitCode: line.unit,
      unitCost: productCatalogEngine.getProductById(businessId, line.productId)?.purchasePrice || line.unitPrice,
      referenceId: orderNumber,
      ...about,
      notes: notes(line),
      createdByUserId: actor.id,
      createdByUserName: actor.name,
      // The cart has looked at the shelf, which may hold more than the back office ever booked in.
      allowNegativeOverride: true,
    })),
  );
}

async function confirmByWhatsApp(store: OnlineStore, order: OnlineOrder): Promise<OnlineOrder> {
  const { businessId, orderId, orderNumber, customerName, customerPhone, customerId, branchId } = order;
  if (!store.settings.whatsappOrderNotification || !customerPhone) return order;
  const total = `₹${order.pricingSnapshot.grandTotal.toFixed(2)}`;
  const what = `your order #${orderNumber} for ${total} has been confirmed with ${store.storeName}`;
  const sent = await sendWhatsAppMessage({
    businessId,
    branchId,
    customerId,
    recipientPhone: customerPhone,
    category: "TRANSACTIONAL",
    contentReference: {
      documentType: "INVOICE",
      documentId: orderId,
      documentNumber: orderNumber,
      amount: order.pricingSnapshot.grandTotal,
    },
    actor: { id: "usr_storefront", name: "Storefront Notification Engine" },
    directText: `🎉 Order Confirmed! Hello ${customerName}, ${what}. Mode: ${order.fulfillmentMode}.`,
  }).catch(() => undefined);
  if (!sent?.success || !sent.message) return order;
  const notice = { whatsappNotificationSent: true, whatsappMessageId: sent.message.messageId };
  // The shop may have worked on the order meanwhile.
  const now = getOnlineOrderById(businessId, orderId);
  if (now) orders.advance(businessId, replaced(orders.read(businessId), now, { ...now, ...notice }));
  return { ...order, ...notice };
}

const final = new Set<OrderStatus>(["COMPLETED", "CANCELLED"]);
/** Whose goods lie on the shelf again. */
const givenBack = new Set<OrderStatus>(["CANCELLED", "REJECTED"]);
const isBackOnShelf = ({ orderStatus, returned }: OnlineOrder): boolean => givenBack.has(orderStatus) || !!returned;

export const updateOnlineOrderStatus = (
  businessId: string,
  orderId: string,
  status: OrderStatus,
  actor: StoreActor = { id: "usr_staff", name: "Store Staff" },
  /** How a customer has paid who pays when he gets his goods. */
  paidBy: PaidBy = "CASH",
): Promise<OrderOutcome> =>
  bookAndSave(businessId, undefined, () => setStatus(businessId, orderId, status, actor, paidBy));

/** Goods that were delivered come back: they lie on the shelf again, and the money goes out today, as with a voided bill. */
export const returnOnlineOrder = (
  businessId: string,
  orderId: string,
  reason: string,
  actor: StoreActor,
): Promise<OrderOutcome> => bookAndSave(businessId, undefined, () => takeBack(businessId, orderId, reason, actor));

function takeBack(businessId: string, orderId: string, reason: string, actor: StoreActor): OrderOutcome {
  const before = getOnlineOrderById(businessId, orderId);
  if (!before) return refused("NOT_FOUND", "Order not found or unauthorized.");
  const { orderStatus, paymentStatus, orderNumber, storeId } = before;
  if (before.returned) return refused("RETURNED", `${orderNumber} pehle hi wapas ho chuka hai.`);
  if (orderStatus !== "COMPLETED" || paymentStatus !== "PAID")
    return refused("NOT_DELIVERED", `${orderNumber} abhi deliver nahi hua. Use Online Store mein cancel karein.`);
  const at = nowIso();
  moveGoods(before, "IN", {
    movementType: "SALES_RETURN",
    referenceType: "REVERSAL",
    reason: "Online Order Return",
    notes: () => `Order ${orderNumber} came back: ${reason}`,
    actor,
  });
  takeSaleBack(businessId, orderId, {
    at,
    reference: orderNumber,
    description: `Online order wapas: ${before.customerName}`,
    actor,
  });
  const order: OnlineOrder = { ...before, returned: { at, reason, by: actor.name }, updatedAt: at };
  orders.advance(businessId, replaced(orders.read(businessId), before, order));
  const what = `Order ${orderNumber} was returned: ${reason}`;
  logStoreAudit(businessId, storeId, "ORDER_STATUS_CHANGED", what, actor, { orderId });
  return { success: true, order };
}

function setStatus(
  businessId: string,
  orderId: string,
  status: OrderStatus,
  actor: StoreActor,
  paidBy: PaidBy,
): OrderOutcome {
  const before = orders.read(businessId).find((order) => order.orderId === orderId);
  if (!before) return refused("NOT_FOUND", "Order not found or unauthorized.");
  const { orderStatus, orderNumber, storeId } = before;
  if (final.has(orderStatus) && status !== orderStatus)
    return refused("FINAL", `Cannot transition order out of ${orderStatus} state.`);

  const wasBack = givenBack.has(orderStatus);
  const isBack = givenBack.has(status);
  if (isBack && !wasBack) {
    moveGoods(before, "IN", {
      movementType: "SALES_RETURN",
      referenceType: "REVERSAL",
      reason: "Online Order Cancellation Restoral",
      notes: () => `Stock restoral for cancelled order ${orderNumber}`,
      actor,
    });
  } else if (wasBack && !isBack) {
    assertThere(before);
    moveGoods(before, "OUT", {
      movementType: "SALE",
      referenceType: "SALES_INVOICE",
      reason: "Online Customer Order Finalization",
      notes: () => `Online Order ${orderNumber} taken up again`,
      actor,
    });
  }

  const isPaidNow = status === "COMPLETED" && before.paymentMethod === "COD" && before.paymentStatus !== "PAID";
  const order: OnlineOrder = {
    ...before,
    orderStatus: status,
    ...(status === "CANCELLED" &&
      orderStatus !== "CANCELLED" && { cancellationReason: "Cancelled by store administrator" }),
    ...(isPaidNow && { paymentStatus: "PAID", paidBy }),
    updatedAt: nowIso(),
  };
  if (isPaidNow) bookSale(order, paidBy, actor);
  orders.advance(businessId, replaced(orders.read(businessId), before, order));
  logStoreAudit(
    businessId,
    storeId,
    "ORDER_STATUS_CHANGED",
    `Order ${orderNumber} status changed from ${orderStatus} -> ${status}.`,
    actor,
    { prevStatus: orderStatus, newStatus: status, orderId },
  );
  return { success: true, order };
}

/** The goods of a rejected order may have been sold since. */
function assertThere(order: OnlineOrder): void {
  const { businessId, branchId } = order;
  const items = goodsIn(order);
  for (const { productId, productName } of items) {
    const wanted = items
      .filter((line) => line.productId === productId)
      .reduce((sum, { quantity }) => sum + quantity, 0);
    const balance = inventoryEngine.stockAt(businessId, productId, branchId);
    if (balance < wanted) {
      const missing = `Requested: ${wanted}, Available: ${balance}`;
      throw new Refused("STOCK", `Insufficient stock for "${productName}". ${missing}`);
    }
  }
}

/** What was only tried out goes without a trace: the goods lie on the shelf again, and nobody has paid for them. */
export function forgetOrders(businessId: string): void {
  const known = orders.read(businessId);
  for (const order of known) {
    if (isBackOnShelf(order)) continue;
    // A product that is gone by now has no shelf to go back to.
    tryMovingGoods(order, "IN", {
      movementType: "SALES_RETURN",
      referenceType: "REVERSAL",
      reason: "Test data cleared",
      notes: () => `Test order ${order.orderNumber} cleared`,
      actor: { id: "usr_online_store", name: "Online Storefront" },
    });
  }
  forgetSales(businessId, new Set(known.map(({ orderId }) => orderId)));
  orders.advance(businessId, []);
}

export function getOnlineStoreAnalytics(businessId: string, storeId: string): OnlineStoreAnalytics {
  const all = listOnlineOrders(businessId, { storeId });
  const counted = all.filter((order) => !isBackOnShelf(order));
  const totalOnlineRevenue = sumOf(counted, ({ pricingSnapshot }) => pricingSnapshot.grandTotal);
  const inMode = (mode: OnlineOrder["fulfillmentMode"]) =>
    all.filter(({ fulfillmentMode }) => fulfillmentMode === mode).length;
  return {
    totalOrders: all.length,
    completedOrders: counted.length,
    cancelledOrders: all.length - counted.length,
    totalOnlineRevenue,
    avgOrderValue: counted.length > 0 ? roundPaise(totalOnlineRevenue / counted.length) : 0,
    uniqueCustomers: new Set(all.map(({ customerId }) => customerId)).size,
    deliveryOrders: inMode("DELIVERY"),
    pickupOrders: inMode("PICKUP"),
  };
}
