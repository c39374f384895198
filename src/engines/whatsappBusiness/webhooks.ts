/** What a provider reports: what became of a message, and what a customer writes. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { prepend } from "../../shared/lists.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { Customer } from "../../utils/customerEngine/types.ts";
import { signHmac } from "../../utils/hmac.ts";
import { findCustomerByPhone } from "../../utils/whatsappBusiness/consent.ts";
import { verifyWebhookSignature, webhookText } from "../../utils/whatsappBusiness/providers.ts";
import {
  changeMessage,
  keepRecords,
  numberedId,
  recordsOf,
  recordWhatsAppAudit,
} from "../../utils/whatsappBusiness/records.ts";
import type { WhatsAppMessage, WhatsAppWebhookEvent } from "../../utils/whatsappBusiness/types.ts";
import { defaultWebhookSecret } from "../../utils/whatsappBusiness/vault.ts";

export interface WebhookOutcome {
  /**
   * Says that the signature held, not that anything changed: a report on an unknown message is
   * still a success.
   */
  success: boolean;
  /** `false` for an event that was dealt with before. */
  processed: boolean;
  /**
   * Set only when the signature was refused.
   */
  error?: string;
}

/** An event as the provider would sign it, for those that are tried out here. */
export const signWebhookEvent = (event: WhatsAppWebhookEvent): string =>
  signHmac(webhookText(event), defaultWebhookSecret);

/** An event with a wrong signature, a repeated one, and one that is older than what is known changes nothing. */
export function processWhatsAppWebhookEvent(
  businessId: string,
  event: WhatsAppWebhookEvent,
  signature: string | null | undefined,
  secret = defaultWebhookSecret,
): WebhookOutcome {
  // Checked before anything is read or kept, so that a wrongly signed event cannot use up the key
  // of the genuine one.
  if (!verifyWebhookSignature(signature, event, secret)) {
    return { success: false, processed: false, error: "Invalid webhook signature." };
  }
  const { seenEvents } = recordsOf(businessId);
  const { providerMessageId, inboundMessage, timestamp = "" } = event;
  // Kind, id and time together make an event. "message_read" and "message_delivered" for one
  // message are two events, and so are two reads at different times; the same read sent twice is
  // one.
  const key = `${event.event}_${providerMessageId || inboundMessage?.messageId || ""}_${timestamp}`;
  if (seenEvents.has(key)) return { success: true, processed: false };
  // Kept before the event is acted on. A new Set is made, so the one on record is not altered in
  // place.
  keepRecords(businessId, { seenEvents: new Set(seenEvents).add(key) });

  const isInbound = event.event === "inbound_message";
  // An inbound event without its message, or a report without a provider id, matches neither
  // branch and still counts as processed.
  if (isInbound && inboundMessage) takeInboundMessage(businessId, inboundMessage);
  else if (!isInbound && providerMessageId) takeStatusReport(businessId, event);
  return { success: true, processed: true };
}

/**
 * Applies a delivery report to the message that carries the provider's id, then writes it to the
 * audit log. An unknown id or an outdated report leaves no trace in either.
 */
function takeStatusReport(businessId: string, event: WhatsAppWebhookEvent): void {
  if (!event.event?.startsWith("message_") && !event.status) return;
  const message = recordsOf(businessId).messages.find((known) => known.providerMessageId === event.providerMessageId);
  // Reports can arrive out of order. If READ was reported for 10:05, a DELIVERED of 10:02 is
  // dropped and the message stays READ; a report of exactly 10:05 would be applied.
  if (!message || isOlder(event.timestamp, lastReportAt(message))) return;
  changeMessage(businessId, message.messageId, statusAfter(message, event));
  const about = `for message ${message.messageId} (Provider ID: ${event.providerMessageId})`;
  const details = `Webhook delivery status update: ${event.event} ${about}.`;
  const { branchId, customerId, messageId } = message;
  recordWhatsAppAudit(businessId, "WEBHOOK_RECEIVED", details, provider, branchId, customerId, messageId);
}

/**
 * Stands as the actor in the audit log, since no user is behind a report.
 */
const provider = { id: "wh_provider", name: "WhatsApp Webhook" };

/**
 * Without both times there is nothing to compare, and the event is taken as current. The same
 * holds for a time that cannot be parsed, because comparisons with NaN are false.
 */
const isOlder = (time: string | undefined, known: string | undefined): boolean =>
  !!time && !!known && Date.parse(time) < Date.parse(known);

/** Of reports only: a message may be older on the provider's clock than on this one. */
const lastReportAt = ({ deliveredAt, readAt, failedAt, status }: WhatsAppMessage): string | undefined =>
  [deliveredAt, readAt, status === "FAILED" ? failedAt : undefined]
    .filter((time) => time !== undefined)
    .sort((a, b) => Date.parse(b) - Date.parse(a))[0];

/**
 * Gives only the fields to be changed. The kind of the event or its status field is enough to
 * match, and the first match in the order delivered, read, failed decides.
 */
function statusAfter(message: WhatsAppMessage, event: WhatsAppWebhookEvent): Partial<WhatsAppMessage> {
  const at = event.timestamp || nowIso();
  const says = (name: string) => event.event === `message_${name.toLowerCase()}` || event.status === name;
  if (says("DELIVERED")) return { status: "DELIVERED", deliveredAt: at };
  // Reading implies delivery: an earlier delivery time is kept, and a missing one is filled with
  // the time of reading.
  if (says("READ")) return { status: "READ", deliveredAt: message.deliveredAt ?? at, readAt: at };
  if (says("FAILED")) {
    return { status: "FAILED", failedAt: at, failureReason: event.failureReason || "Failed at provider" };
  }
  // Any other kind, such as "message_sent", changes no field here, though takeStatusReport still
  // audits it.
  return {};
}

const sender = { id: "wh_inbound", name: "Inbound Webhook" };

/**
 * Files what a customer wrote twice, as an inbound entry and as a message in the common list, and
 * then looks whether it was a wish about consent. A sender who is no known customer is filed too,
 * without customer id or name.
 */
function takeInboundMessage(
  businessId: string,
  { from, text, messageId, timestamp }: NonNullable<WhatsAppWebhookEvent["inboundMessage"]>,
): void {
  const { accounts, inbound, messages } = recordsOf(businessId);
  // The lookup, both records and the audit use this one form of the number.
  const phone = normalizePhoneNumber(from);
  const customer = findCustomerByPhone(businessId, phone);
  const receivedAt = timestamp || nowIso();
  const message: WhatsAppMessage = {
    messageId: inboundId(messages),
    businessId,
    ...(customer && { customerId: customer.id, customerName: customer.name }),
    whatsappAccountId: accounts[0]?.whatsappAccountId ?? "wa_acc_default",
    recipient: phone,
    messageType: "UTILITY",
    direction: "INBOUND",
    status: "DELIVERED",
    renderedBody: text,
    providerMessageId: messageId,
    deliveredAt: receivedAt,
    retryCount: 0,
    isManualResend: false,
    createdAt: receivedAt,
    updatedAt: receivedAt,
  };
  const received = {
    inboundId: numberedId("inb"),
    businessId,
    ...(customer && { customerId: customer.id }),
    senderPhone: phone,
    messageText: text,
    providerMessageId: messageId,
    receivedAt,
    autoReplied: false as const,
  };
  // Both lists go in by one call, with the new entry in front.
  keepRecords(businessId, { inbound: prepend(received, inbound), messages: prepend(message, messages) });
  // Consent belongs to a customer record, so a "stop" from an unknown number is filed but sets
  // nothing.
  if (customer) followWish(businessId, customer, phone, text, receivedAt);
  // The audit gets the first 40 characters; the full text is in the two records.
  const details = `Inbound message from ${phone}: "${text.slice(0, 40)}"`;
  recordWhatsAppAudit(businessId, "INBOUND_RECEIVED", details, sender, undefined, customer?.id);
}

/**
 * The id is made from the clock, and two messages may fall within one millisecond. If msg_inb_1000
 * is taken, the next becomes msg_inb_1001.
 */
function inboundId(messages: readonly WhatsAppMessage[]): string {
  let ms = nowMs();
  while (messages.some(({ messageId }) => messageId === `msg_inb_${ms}`)) ms++;
  return `msg_inb_${ms}`;
}

/**
 * Compared with the whole text, trimmed and in lower case: " STOP " counts, "please stop" does
 * not.
 */
const stopWords = ["stop", "optout", "unsubscribe"];
const startWords = ["start", "optin", "subscribe"];

/** Only a message that says nothing else is a wish, and only one that is newer than the last. */
function followWish(businessId: string, customer: Customer, phone: string, text: string, at: string): void {
  const word = text.trim().toLowerCase();
  const isStop = stopWords.includes(word);
  if (!isStop && !startWords.includes(word)) return;
  // Checked against both times, so that a late "start" cannot undo a newer "stop", nor the other
  // way round.
  if ([customer.whatsappOptInAt, customer.whatsappOptOutAt].some((known) => isOlder(at, known))) return;
  customerEngine.setWhatsAppConsent(businessId, customer.id, isStop ? "OPTED_OUT" : "OPTED_IN");
  const details = `Customer ${customer.name} (${phone}) opted ${isStop ? "out" : "in"} via inbound message "${text}".`;
  const event = isStop ? "OPT_OUT_CHANGED" : "OPT_IN_CHANGED";
  recordWhatsAppAudit(businessId, event, details, sender, undefined, customer.id);
}
