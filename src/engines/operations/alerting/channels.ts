/** The ways in which an alert reaches people, and how often it may. */

import { nowIso, nowMs } from "../../../shared/clock.ts";
import type { Refusal } from "../../../shared/refused.ts";
import { SecurityHardeningEngine } from "../../../utils/securityHardeningEngine.ts";
import { getWhatsAppAccounts } from "../../../utils/whatsappBusiness/accounts.ts";
import { PLATFORM, type PlatformActor, tenantOf, verifyActorAccess } from "../actors.ts";
import { maskSecretValue } from "../masks.ts";
import { failed } from "../refusal.ts";
import { memory, noteStep } from "./memory.ts";
import { invalid } from "./rules.ts";
import { ALERT_CHANNELS, type AlertChannel, type ChannelConfig } from "./types.ts";

/**
 * Keeps each tenant's channel settings, reports them with masked targets, and counts messages
 * against a limit. Settings sit in memory.now.channels under tenant and channel; the counters sit
 * in memory.now.deliveryWindows under a key that also names the component. Reading and updating
 * settings both pass verifyActorAccess first, while checkRateLimit takes no actor and is called
 * once for each attempted message. For a stored WhatsApp setting, the state of the tenant's
 * accounts decides what is reported, not the stored flag.
 */
export const ALERT_RATE_WINDOW_MS = 15 * 60_000;
export const ALERT_RATE_MAX = 5;

const statusOf = (isConfigured: boolean) => (isConfigured ? "CONFIGURED" : "CONFIGURATION_REQUIRED");

/** The platform writes with the number of its head office. */
export const isWhatsAppConnected = (tenantId: string): boolean =>
  getWhatsAppAccounts(tenantId === PLATFORM ? "biz_festiqo_hq" : tenantId).some(({ status }) => status === "CONNECTED");

/**
 * An actor who may not view the settings gets an empty list, not a refusal. Otherwise there is one
 * entry for each channel in ALERT_CHANNELS, in that order, whether or not anything is stored for
 * it.
 */
export function getChannelConfigs(actor: PlatformActor, tenantId = tenantOf(actor)): ChannelConfig[] {
  if (!verifyActorAccess(actor, tenantId, "NOTIFICATION_CONFIG_VIEW").allowed) return [];
  return ALERT_CHANNELS.map((channel) => {
    const config = memory.now.channels.get(`${tenantId}:${channel}`);
    if (!config) return withoutConfig(tenantId, channel);
    // Spread into a new object, so that setting a field on the answer leaves the stored record as
    // it was.
    if (channel !== "WHATSAPP") return { ...config };
    // An account can connect or drop out after the setting was written, so the flag is worked out
    // again at each read. A stored true without a connected account comes back as false and
    // CONFIGURATION_REQUIRED; the stored record is not changed.
    const isConfigured = isWhatsAppConnected(tenantId);
    return { ...config, isConfigured, status: statusOf(isConfigured) };
  });
}

/**
 * The entry is made for the answer and not stored, so updatedAt is the time of the read and moves
 * with each call.
 */
function withoutConfig(tenantId: string, channel: AlertChannel): ChannelConfig {
  const isConfigured = channel === "IN_APP";
  return {
    channel,
    isConfigured,
    providerName: isConfigured ? "Internal" : "Unconfigured",
    status: statusOf(isConfigured),
    maskedEndpointOrTarget: isConfigured ? "internal://inapp" : "NOT_CONFIGURED",
    updatedAt: nowIso(),
    tenantId,
  };
}

interface ChannelInput {
  tenantId: string;
  channel: AlertChannel;
  isConfigured: boolean;
  providerName?: string;
  webhookUrl?: string;
  rawTargetOrEndpoint?: string;
}

/**
 * A refusal comes before the write, so it leaves both settings and trail untouched. The new record
 * replaces the old one whole: a provider name left out falls back to the channel's name, not to
 * the name stored before.
 */
export function updateChannelConfig(
  input: ChannelInput,
  actor: PlatformActor,
): { success: true; config: ChannelConfig } | Refusal {
  const { tenantId, channel, isConfigured } = input;
  const access = verifyActorAccess(actor, tenantId, "NOTIFICATION_CONFIG_MANAGE");
  if (!access.allowed) return failed(access.error);
  const wrong = channel === "WEBHOOK" && input.webhookUrl ? reasonAgainst(input.webhookUrl.trim()) : undefined;
  if (wrong) return invalid(wrong);
  const target = input.rawTargetOrEndpoint || input.webhookUrl;
  const config: ChannelConfig = {
    channel,
    isConfigured,
    providerName: input.providerName || channel,
    status: statusOf(isConfigured),
    // Only this much is kept: whoever holds a webhook's whole address can write to its room.
    maskedEndpointOrTarget: target ? maskSecretValue(target) : isConfigured ? "CONFIGURED_MASKED" : "NOT_CONFIGURED",
    updatedAt: nowIso(),
    tenantId,
  };
  memory.now.channels.set(`${tenantId}:${channel}`, config);
  // The trail gets the masked target from the config, never the raw input.
  const done = `Updated channel configuration for ${channel} (${config.status}). Endpoint masked: ${config.maskedEndpointOrTarget}`;
  noteStep(actor, "CHANNEL_CONFIG_UPDATED", { tenantId }, done);
  return { success: true, config };
}

const innerAddresses = ["localhost", "127.0.0.1", "169.254.169.254", "::1", "0.0.0.0"];

/**
 * Gives the reason for a refusal, or undefined when the address may be used. The scheme is tested
 * first, so plain http to localhost is answered with the HTTPS reason and not with the one about
 * inner addresses.
 */
function reasonAgainst(webhookUrl: string): string | undefined {
  if (!/^https:\/\//i.test(webhookUrl)) return "Webhook endpoints must strictly use secure HTTPS (https://).";
  const isInner = innerAddresses.some((address) => webhookUrl.toLowerCase().includes(address));
  if (!isInner && SecurityHardeningEngine.isSafeOutboundUrl(webhookUrl).isSafe) return undefined;
  return "Localhost, link-local, and internal cloud metadata addresses are forbidden.";
}

/** Whether one more message may go out; it is counted. Nobody reads the sixth message about one component. */
export function checkRateLimit(tenantId: string, component: string, channel: AlertChannel): boolean {
  const windows = memory.now.deliveryWindows;
  const key = `${tenantId}:${component}:${channel}`;
  const now = nowMs();
  const window = windows.get(key);
  // A window opens with the first message for its key, not on a quarter of the clock. The
  // comparison is strict: 900,000 ms after the start a message still falls into the old window,
  // and at 900,001 ms a new one opens with a count of 1.
  if (!window || now - window.startedAt > ALERT_RATE_WINDOW_MS) {
    windows.set(key, { startedAt: now, count: 1 });
    return true;
  }
  // A refused message neither raises the count nor moves startedAt, so trying again does not
  // lengthen the wait.
  if (window.count >= ALERT_RATE_MAX) return false;
  window.count++;
  return true;
}
