/*
 * Ties the developer area to its screen through a dynamic import, so the screen's module is
 * requested when load is called and not when this table is read.
 */
import type { AreaPages } from "../../ui/page/view.ts";

export const developerPages: AreaPages = {
  developer: { load: () => import("./DeveloperSpecMode.tsx") },
};
