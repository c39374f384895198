/** The shop as its messages name it, from its own settings, its restaurant's books and its account. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { phoneDigits } from "../../shared/phones.ts";
import type { LiveShopProfile } from "../../shared/whatsapp.ts";
import { readBooks } from "../restaurant/snapshots.ts";
import { getTenantWhatsAppButtonConfig } from "./config.ts";

const shops = new PostgresRepositoryAdapter("tenant");

export async function getLiveShopProfileForWhatsApp(tenantId: string): Promise<LiveShopProfile> {
  const config = await getTenantWhatsAppButtonConfig(tenantId);
  const books = await readRestaurantMeta(tenantId);
  const account = isDatabaseConfigured ? await shops.findById(tenantId).catch(() => null) : null;
  const phone = firstOf(config.callPhone, books.phone, account?.phone, config.ownerWhatsAppPhone);
  return {
    shopName: firstOf(books.name, account?.tradeName, account?.legalName, "Quenvo Shop"),
    shopAddress: firstOf(config.shopAddress, books.address, account?.address),
    tagline: realTagline(firstOf(config.customTagline, books.tagline, books.headerNote)),
    ownerPhone: formatReadablePhone(realPhone(phone)),
  };
}

async function readRestaurantMeta(tenantId: string): Promise<Record<string, unknown>> {
  try {
    return { ...(await readBooks(tenantId, ["restaurantMeta"])).restaurantMeta };
  } catch {
    return {};
  }
}

/** The first text that is not empty, trimmed. */
export const firstOf = (...texts: unknown[]): string =>
  (texts.find((text): text is string => typeof text === "string" && text !== "") ?? "").trim();

/** "+91 9826041200"; what is no Indian mobile number stays as it was typed. */
export function formatReadablePhone(phone: string): string {
  const digits = phoneDigits(phone);
  const isIndian = digits.length === 10 || (digits.length === 12 && digits.startsWith("91"));
  return isIndian ? `+91 ${digits.slice(-10)}` : phone.trim();
}

/** The sample shop's number and tagline come from demonstration books and belong to nobody who reads the message. */
export const realPhone = (phone: string): string => (/^(91)?9876543210$/.test(phoneDigits(phone)) ? "" : phone);
export const realTagline = (tagline: string): string =>
  /central delhi|indian traditional sweets, savories/i.test(tagline) ? "" : tagline;
