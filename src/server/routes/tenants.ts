/** The shop as a whole: its record, its settings, and a clean start after trying things out. */
import type { Route } from "../http/route.ts";
import { changeShop, createShop, listShops, readCurrentShop, readShop } from "../shops/shopRecords.ts";

export const tenantRoutes: Route[] = [
  { method: "GET", path: "/api/tenants", guard: "tenant", handle: listShops },
  { method: "GET", path: "/api/tenants/current", guard: "tenant", handle: readCurrentShop },
  { method: "GET", path: "/api/tenants/:id", guard: "tenant", handle: readShop },
  { method: "POST", path: "/api/tenants", guard: "tenant", handle: createShop },
  { method: "PUT", path: "/api/tenants/:id", guard: "tenant", handle: changeShop },
];
