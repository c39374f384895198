/*
 * Imports the console's code only when `load` is called.
 */
import type { AreaPages } from "../../ui/page/view.ts";

export const adminPages: AreaPages = {
  "super-admin": { load: () => import("./SuperAdminRouteGate.tsx") },
};
