/** What a payment gateway tells about an order. Only its own signature over the very text that it sent is believed. */
import { nowIso } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { refused } from "../../shared/refused.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { hmacHex, isSameText } from "../../utils/hmac.ts";
import { bookSale } from "./bookSale.ts";
import { logStoreAudit, orders } from "./books.ts";
import { getOnlineOrderById } from "./orders.ts";
import type { OrderOutcome, PaymentEvent } from "./types.ts";

/** Drawn anew at each load: no secret ships with the page, and no gateway of the world signs with this one. */
export const pageWebhookSecret = randomBase36(32);

const gateway = { id: "usr_webhook", name: "Payment Gateway Webhook" };
/** A rounding apart is the same amount. */
const tolerance = 0.05;

export async function handleOnlinePaymentWebhook(
  event: PaymentEvent,
  rawBody: string,
  secret: string,
): Promise<OrderOutcome> {
  if (!event.signature || !secret || !isSameText(event.signature, hmacHex(rawBody, secret)))
    return refused("SIGNATURE", "Invalid or missing webhook cryptographic signature.");
  return bookAndSave(event.businessId, undefined, () => capture(event));
}

function capture({ businessId, orderId, amount, status, paymentId }: PaymentEvent): OrderOutcome {
  const before = getOnlineOrderById(businessId, orderId);
  if (!before) return refused("NOT_FOUND", `Order ${orderId} not found under tenant ${businessId}.`);
  const { grandTotal } = before.pricingSnapshot;
  if (!(Math.abs(amount - grandTotal) <= tolerance + 1e-9))
    return refused("AMOUNT", `Payment amount mismatch. Expected: ${grandTotal}, Received: ${amount}`);
  if (before.paymentStatus === "PAID") return { success: true, order: before, isDuplicate: true };
  if (status !== "captured") return { success: true, order: before };

  const order = { ...before, paymentStatus: "PAID", paymentReference: paymentId, updatedAt: nowIso() } as const;
  bookSale(order, "BANK_TRANSFER", gateway);
  orders.advance(businessId, replaced(orders.read(businessId), before, order));
  const what = `Payment webhook captured ₹${amount} for order ${order.orderNumber}. Ref: ${paymentId}`;
  logStoreAudit(businessId, order.storeId, "WEBHOOK_RECEIVED", what, gateway);
  return { success: true, order };
}
