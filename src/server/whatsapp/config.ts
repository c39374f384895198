/** A shop's WhatsApp settings, kept in its own file and cleaned on the way in and out. */
import type { WhatsAppShopConfig } from "../../shared/whatsapp.ts";
import { shopDocuments } from "../shopDocuments.ts";
import { getDefaultTemplatesForTenant, sanitizeTemplates } from "./templates.ts";

type Patch = { [Field in keyof WhatsAppShopConfig]?: unknown };

const files = shopDocuments<Patch>("wa_config", () => ({}), { indent: 2 });

/** Nothing when they cannot be read now: whoever fills a form with them would save blanks over them. */
export async function readWhatsAppConfig(tenantId: string): Promise<WhatsAppShopConfig | null> {
  try {
    return complete(await files.read(tenantId));
  } catch (error) {
    console.error("[WhatsApp] A shop's settings could not be read:", error);
    return null;
  }
}

/** Never fails: settings that cannot be read now count as not made. */
export const getTenantWhatsAppButtonConfig = async (tenantId: string): Promise<WhatsAppShopConfig> =>
  (await readWhatsAppConfig(tenantId)) ?? complete({});

/** Takes over every field that the patch carries; throws when the result could not be stored. */
export async function saveTenantWhatsAppButtonConfig(tenantId: string, patch: Patch): Promise<WhatsAppShopConfig> {
  const saved = await files.change(tenantId, (stored) => ({ ...complete(stored), ...clean(patch) }));
  return complete(saved);
}

/** Changes the settings by what they are at that moment. */
export async function changeWhatsAppConfig(
  tenantId: string,
  change: (present: WhatsAppShopConfig) => Partial<WhatsAppShopConfig>,
): Promise<WhatsAppShopConfig> {
  const saved = await files.change(tenantId, (stored) => {
    const present = complete(stored);
    return { ...present, ...change(present) };
  });
  return complete(saved);
}

export const removeWhatsAppConfig = (tenantId: string): Promise<void> => files.remove(tenantId);

const keptLogs = 30;
const isText = (value: unknown): value is string => typeof value === "string";
const text = (value: unknown): string => (isText(value) ? value : "");
const optional = (value: unknown): string | undefined => (isText(value) ? value : undefined);
const trimmed = (value: unknown): string | undefined => (isText(value) ? value.trim() : undefined);

function complete(stored: Patch): WhatsAppShopConfig {
  const config: WhatsAppShopConfig = {
    callPhone: text(stored.callPhone),
    customTagline: text(stored.customTagline),
    shopAddress: text(stored.shopAddress),
    customButtons: cleanLinks(stored.customButtons),
    autoSendOnBill: stored.autoSendOnBill !== false,
    autoSendOnVendorPayout: stored.autoSendOnVendorPayout !== false,
    nightlyClosingEnabled: stored.nightlyClosingEnabled !== false,
    ownerWhatsAppPhone: optional(stored.ownerWhatsAppPhone),
    ownerEmail: optional(stored.ownerEmail),
    gbpReviewLink: trimmed(stored.gbpReviewLink),
    gbpPlaceId: trimmed(stored.gbpPlaceId),
    gbpBusinessName: trimmed(stored.gbpBusinessName),
    autoIncludeGbpReviewInBill: stored.autoIncludeGbpReviewInBill !== false,
    templates: stored.templates ? sanitizeTemplates(stored.templates) : getDefaultTemplatesForTenant(),
    recentBotLogs: Array.isArray(stored.recentBotLogs) ? stored.recentBotLogs.slice(0, keptLogs) : [],
  };
  return config;
}

const textLimits = {
  customTagline: 220,
  shopAddress: 300,
  gbpReviewLink: 500,
  gbpPlaceId: 160,
  gbpBusinessName: 140,
} as const;

/** What of a patch may replace the present values; a field of the wrong kind is left out. */
function clean(patch: Patch): Patch {
  const given = Object.entries(patch).filter(([field, value]) => {
    if (value === undefined) return false;
    if (field in textLimits) return isText(value);
    if (field === "autoIncludeGbpReviewInBill") return typeof value === "boolean";
    if (field === "customButtons" || field === "templates" || field === "recentBotLogs") return Array.isArray(value);
    return true;
  });
  const cleaned = given.map(([field, value]) => {
    const limit = textLimits[field as keyof typeof textLimits];
    if (limit) return [field, (value as string).trim().slice(0, limit)];
    if (field === "customButtons") return [field, cleanLinks(value)];
    if (field === "templates") return [field, sanitizeTemplates(value)];
    return [field, value];
  });
  return Object.fromEntries(cleaned);
}

function cleanLinks(raw: unknown): WhatsAppShopConfig["customButtons"] {
  return (Array.isArray(raw) ? raw : [])
    .filter((link) => text(link?.label).trim() && text(link?.url).trim())
    .map(({ label, url }) => ({ label: label.trim().slice(0, 60), url: url.trim().slice(0, 300) }));
}
