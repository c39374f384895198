/** The shop as a whole: its record, its settings, and a clean start after trying things out. */
import { picture } from "../http/body.ts";
import { type Route, routesOf } from "../http/route.ts";
import { changeShop, createShop, listShops, readCurrentShop, readShop } from "../shops/ownShop.ts";
import { resetTestData } from "../shops/resetData.ts";
import { handleUpdateTenantProfileOrSettings, readShopSettings } from "../shops/shopSettings.ts";

const forStaff = routesOf("/api", "tenant");
const forOwner = routesOf("/api", "owner");

export const tenantRoutes: Route[] = [
  forStaff("GET /tenants", "SERVER_ERROR", listShops),
  forOwner("POST /tenants", "SERVER_ERROR", createShop),
  forStaff("GET /tenants/current", "SERVER_ERROR", readCurrentShop),
  forStaff("GET /tenants/settings", "SERVER_ERROR", readShopSettings),
  forStaff("GET /tenants/:id", "SERVER_ERROR", readShop),
  { ...forOwner("PUT /tenants/:id", "SERVER_ERROR", changeShop), largestBody: picture },
  {
    ...forOwner("PATCH /tenants/profile", "SERVER_ERROR", handleUpdateTenantProfileOrSettings),
    largestBody: 2 * picture,
  },
  {
    ...forOwner("POST /tenants/settings", "SERVER_ERROR", handleUpdateTenantProfileOrSettings),
    largestBody: 2 * picture,
  },
  {
    ...forOwner("POST /tenants/reset-data", "RESET_FAILED", resetTestData),
    sentences: { OWNER_ONLY: "Only the Store / Restaurant Owner can reset test data." },
  },
];
