/**
 * Notices of an alert. Each is a record of what could go out; no message leaves the page. What can't go out is kept with
 * its reason, so that an operator sees what is missing and tries again.
 */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import type { Refusal } from "../../../shared/refused.ts";
import { PLATFORM, type PlatformActor, verifyActorAccess } from "../actors.ts";
import { failed } from "../refusal.ts";
import { checkRateLimit, isWhatsAppConnected } from "./channels.ts";
import { memory, noteStep } from "./memory.ts";
import type { AlertChannel, AlertDelivery, EscalationStep, OperationalAlert } from "./types.ts";

/** One notice for each channel of a step and, within it, each of the step's people. */
export const deliverStep = (alert: OperationalAlert, step: EscalationStep): AlertDelivery[] =>
  step.channels.flatMap((channel) => step.recipients.map((to) => dispatchDelivery(alert, step, channel, to)));

/**
 * Returns the notice without storing it; retryDelivery finds only those that are in the alert's
 * own deliveries, so the caller has to put it there. The first attempt is not a retry: with
 * maxRetries at 3, a notice can be attempted four times in all.
 */
export function dispatchDelivery(
  alert: OperationalAlert,
  _step: EscalationStep | undefined,
  channel: AlertChannel,
  recipient: string,
): AlertDelivery {
  return {
    id: newId("del", 4),
    alertId: alert.id,
    channel,
    recipient,
    retryCount: 0,
    maxRetries: 3,
    ...attempt(alert, channel),
  };
}

/**
 * Just the fields that one attempt decides. The result can thus be spread into a new notice or
 * laid over an old one without touching its id, recipient or retryCount.
 */
type Attempt = Pick<AlertDelivery, "status" | "attemptedAt" | "deliveredAt" | "failureReason" | "providerRef">;

/**
 * Settles the outcome in a fixed order: rate limit, in-app, WhatsApp, then the stored setting.
 * Each call that passes the limit uses up a place in the window, even if the channel then turns
 * out to lack its configuration.
 */
function attempt({ id, tenantId, component }: OperationalAlert, channel: AlertChannel): Attempt {
  const now = nowIso();
  // Both helpers name every field, the undefined ones too, because retryDelivery copies the result
  // with Object.assign. If failureReason were left out here, a notice that went out on a retry
  // would keep its old reason.
  const wentOut = (status: "DELIVERED" | "SENT", providerRef: string): Attempt => ({
    status,
    attemptedAt: now,
    deliveredAt: now,
    failureReason: undefined,
    providerRef,
  });
  const stayed = (status: "SKIPPED" | "CONFIGURATION_REQUIRED", failureReason: string): Attempt => ({
    status,
    attemptedAt: now,
    deliveredAt: undefined,
    failureReason,
    providerRef: undefined,
  });

  // Recipients share the window, as its key has no recipient: one channel with two people takes
  // two of the five places.
  if (!checkRateLimit(tenantId, component, channel)) {
    const reason = "RATE_LIMIT_EXCEEDED: Maximum notifications per 15-minute window reached for this component.";
    return stayed("SKIPPED", reason);
  }
  if (channel === "IN_APP") return wentOut("DELIVERED", `inapp_msg_${id}`);
  if (channel === "WHATSAPP") {
    if (isWhatsAppConnected(tenantId)) return wentOut("SENT", `wa_msg_${id.slice(0, 8)}`);
    const reason = "WHATSAPP_ACCOUNT_NOT_CONNECTED: Active WhatsApp Business account required before dispatch.";
    return stayed("CONFIGURATION_REQUIRED", reason);
  }
  const { channels } = memory.now;
  // The platform's entry counts only when the tenant has none. A tenant's own entry with
  // isConfigured false is not overruled by a configured one of the platform.
  const config = channels.get(`${tenantId}:${channel}`) ?? channels.get(`${PLATFORM}:${channel}`);
  if (config?.isConfigured) return wentOut("SENT", `${channel.toLowerCase()}_ref_${nowMs()}`);
  const reason = `PROVIDER_UNCONFIGURED: Channel ${channel} is not provisioned with live production credentials.`;
  return stayed("CONFIGURATION_REQUIRED", reason);
}

/**
 * The alert is looked up before access is checked, because the check needs the tenant that the
 * alert belongs to.
 */
export function retryDelivery(
  alertId: string,
  deliveryId: string,
  actor: PlatformActor,
): { success: true; delivery: AlertDelivery } | Refusal {
  const alert = memory.now.alerts.get(alertId);
  if (!alert) return failed(`Alert '${alertId}' not found.`);
  const access = verifyActorAccess(actor, alert.tenantId, "ALERT_MANAGE");
  if (!access.allowed) return failed(access.error);
  const delivery = alert.deliveries.find(({ id }) => id === deliveryId);
  if (!delivery) return failed(`Delivery '${deliveryId}' not found.`);
  const { maxRetries, channel, recipient } = delivery;
  // Counts of 0, 1 and 2 pass and 3 is refused, which makes three retries.
  if (delivery.retryCount >= maxRetries) {
    return failed(`MAX_RETRIES_EXCEEDED: Delivery reached max attempts (${maxRetries}).`);
  }
  // Counted before the outcome is known, so a retry that ends as SKIPPED or CONFIGURATION_REQUIRED
  // is used up as well.
  delivery.retryCount++;
  Object.assign(delivery, attempt(alert, channel));
  const done = `Retried delivery [${deliveryId}] via ${channel} to ${recipient}. Status: ${delivery.status}`;
  noteStep(actor, "DELIVERY_RETRIED", { tenantId: alert.tenantId, alertId }, done);
  return { success: true, delivery };
}
