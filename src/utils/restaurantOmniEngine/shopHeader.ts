/** What bills and the guests' menu say about the shop, and the copy of the admin PIN that travels along. */
import {
  type AdminSecurityPinRecord,
  readAdminPinCopyBy,
  setAdminSecurityPin as setPin,
} from "../adminSecurityPinEngine.ts";
import { changeBooks, loadState } from "./books.ts";
import { isSame } from "./merge/records.ts";
import type { ShopHeader } from "./payloads.ts";
import { pushServerImmediate, scheduleServerPush } from "./sync.ts";
import type { RestaurantMeta } from "./types.ts";

readAdminPinCopyBy("restaurant", (businessId) => loadState(businessId).restaurantMeta);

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
  "fssai",
  "headerNote",
  "footerNote",
  "requireAdminApprovalForStaffBills",
] as const satisfies readonly (keyof ShopHeader)[];

/** Takes over the fields that are given; an empty text clears one, except the name and the address on the web. */
export function syncRestaurantMeta(businessId: string, meta: Partial<ShopHeader>): void {
  const isChanged = changeBooks(businessId, (books) => {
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

export function setAdminSecurityPin(businessId: string, newPin: string, actor = "Owner"): void {
  syncAdminSecurityPinMeta(businessId, setPin(businessId, newPin, actor));
}

export function syncAdminSecurityPinMeta(businessId: string, record: AdminSecurityPinRecord): void {
  changeBooks(businessId, (books) =>
    books.setMeta({
      adminSecurityPinHash: record.pinHash,
      adminSecurityPinLength: record.pinLength,
      adminSecurityPinUpdatedAt: record.updatedAt,
      adminSecurityPinUpdatedBy: record.updatedBy,
    }),
  );
  pushServerImmediate(businessId);
}
