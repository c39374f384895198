import type { Route } from "../http/route.ts";
import { getPlatformThemeConfig } from "../platform/themeConfig.ts";

export const systemRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/system/theme-config",
    guard: "public",
    failureCode: "THEME_FETCH_FAILED",
    handle: async () => ({ config: await getPlatformThemeConfig() }),
  },
];
