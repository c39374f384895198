/** The shop as a whole: its record, its settings, and a clean start after trying things out. */
import { picture } from "../http/body.ts";
import type { Route } from "../http/route.ts";
import { changeShop, createShop, listShops, readCurrentShop, readShop } from "../shops/ownShop.ts";
import { resetTestData } from "../shops/resetData.ts";
import { handleUpdateTenantProfileOrSettings, readShopSettings } from "../shops/shopSettings.ts";

const shops = "/api/tenants";

export const tenantRoutes: Route[] = [
  { method: "GET", path: shops, guard: "tenant", handle: listShops },
  { method: "POST", path: shops, guard: "owner", handle: createShop },
  { method: "GET", path: `${shops}/current`, guard: "tenant", handle: readCurrentShop },
  { method: "GET", path: `${shops}/settings`, guard: "tenant", handle: readShopSettings },
  { method: "GET", path: `${shops}/:id`, guard: "tenant", handle: readShop },
  { method: "PUT", path: `${shops}/:id`, guard: "owner", largestBody: picture, handle: changeShop },
  {
    method: "PATCH",
    path: `${shops}/profile`,
    guard: "owner",
    largestBody: 2 * picture,
    handle: handleUpdateTenantProfileOrSettings,
  },
  {
    method: "POST",
    path: `${shops}/settings`,
    guard: "owner",
    largestBody: 2 * picture,
    handle: handleUpdateTenantProfileOrSettings,
  },
  {
    method: "POST",
    path: `${shops}/reset-data`,
    guard: "owner",
    sentences: { OWNER_ONLY: "Only the Store / Restaurant Owner can reset test data." },
    failureCode: "RESET_FAILED",
    handle: resetTestData,
  },
];
