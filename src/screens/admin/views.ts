/*
 * Leads both console view names to one screen, loaded on demand.
 */
import type { AreaViews } from "../../ui/page/view.ts";

const inTheApp = { load: () => import("./ConsoleInTheApp.tsx") };

export const adminViews: AreaViews = { "master-super-admin": inTheApp, "super-admin": inTheApp };
