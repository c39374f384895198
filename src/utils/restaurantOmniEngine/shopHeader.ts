/** What bills and the guests' menu say about the shop, and the copy of the admin PIN that travels along. */
import { cleanBizId } from "../../shared/ids.ts";
import { type AdminSecurityPinRecord, setAdminSecurityPin as setPin } from "../adminSecurityPinEngine.ts";
import { readJson, writeJson } from "../documents/index.ts";
import { changeRestaurant, loadState } from "./books.ts";
import { isSame } from "./merge/records.ts";
import type { ShopHeader } from "./payloads.ts";
import { pushServerImmediate, scheduleServerPush, whenPushed } from "./sync.ts";
import type { RestaurantMeta } from "./types.ts";

const needsText = new Set<string>(["name", "slug"]);
const headerFields = [
  "name",
  "slug",
  "tagline",
  "logoUrl",
  "monoLogoUrl",
  "showLogo",
  "phone",
  "ownerEmail",
  "address",
  "gstin",
  "gstBilling",
  "fssai",
  "headerNote",
  "footerNote",
  "requireAdminApprovalForStaffBills",
] as const satisfies readonly (keyof ShopHeader)[];

/** Takes over the fields that are given; an empty text clears one, except the name and the address on the web. */
export function syncRestaurantMeta(businessId: string, meta: Partial<ShopHeader>): void {
  const isChanged = changeRestaurant(businessId, (books) => {
    const there = books.state.restaurantMeta ?? {};
    const news: Partial<RestaurantMeta> = {};
    for (const field of headerFields) {
      const value = meta[field];
      if (value === undefined || (needsText.has(field) && !String(value ?? "").trim())) continue;
      if (!isSame(value, there[field])) Object.assign(news, { [field]: value });
    }
    if (Object.keys(news).length > 0) books.setMeta(news);
    return Object.keys(news).length > 0;
  });
  // Also when nothing is new here: the server may not know the header yet.
  if (!isChanged) scheduleServerPush(businessId);
}

/**
 * Takes over what has changed in this device's own profile of the shop since it was last looked at. The rest is no
 * news: another device may have changed or removed it meanwhile. A device that looks for the first time fills gaps.
 */
export async function followShopProfile(businessId: string, profile: Partial<ShopHeader>): Promise<void> {
  latestProfile.set(businessId, profile);
  // Only who has heard the server knows where there are gaps.
  if (!loadState(businessId).deviceSync?.hasHeard && !(await whenPushed(businessId))) return;
  // What a new device did not know yet would look removed beside what it knows by now.
  if (latestProfile.get(businessId) !== profile) return;
  const key = `zr_${cleanBizId(businessId)}_shop_profile_seen_v1`;
  const seen = readJson<Record<string, string>>(key, {});
  const marks = Object.entries(profile).flatMap(([field, value]) =>
    value === undefined ? [] : [[field, shortened(String(value))] as const],
  );
  const there = loadState(businessId).restaurantMeta ?? {};
  const news = marks.filter(([field, mark]) =>
    Object.hasOwn(seen, field) ? seen[field] !== mark : mark && there[field as keyof RestaurantMeta] === undefined,
  );
  if (news.length > 0) {
    syncRestaurantMeta(
      businessId,
      Object.fromEntries(news.map(([field]) => [field, profile[field as keyof ShopHeader]])),
    );
  }
  const next = { ...seen, ...Object.fromEntries(marks) };
  if (!isSame(seen, next)) writeJson(key, next);
}

const latestProfile = new Map<string, Partial<ShopHeader>>();

/** A logo is known by its length and its end. */
const shortened = (text: string): string => (text.length > 300 ? `${text.length} ${text.slice(-80)}` : text);

export function setAdminSecurityPin(businessId: string, newPin: string, actor = "Owner"): void {
  syncAdminSecurityPinMeta(businessId, setPin(businessId, newPin, actor));
}

export function syncAdminSecurityPinMeta(businessId: string, record: AdminSecurityPinRecord): void {
  changeRestaurant(businessId, (books) =>
    books.setMeta({
      adminSecurityPinHash: record.pinHash,
      adminSecurityPinLength: record.pinLength,
      adminSecurityPinUpdatedAt: record.updatedAt,
      adminSecurityPinUpdatedBy: record.updatedBy,
    }),
  );
  pushServerImmediate(businessId);
}
