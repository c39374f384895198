import { localAddresses } from "../http/localAddresses.ts";
import type { Route } from "../http/route.ts";
import { getPlatformThemeConfig, savePlatformThemeConfig } from "../platform/themeConfig.ts";

/** The look of every shop: read by each page, changed in the console. */
const readTheme: Pick<Route, "method" | "failureCode" | "handle"> = {
  method: "GET",
  failureCode: "THEME_FETCH_FAILED",
  handle: async () => ({ config: await getPlatformThemeConfig() }),
};
const saveTheme: Pick<Route, "path" | "guard" | "failureCode" | "handle"> = {
  path: "/api/admin/theme-config",
  guard: "platform",
  failureCode: "THEME_SAVE_FAILED",
  handle: async ({ body }) => ({
    config: await savePlatformThemeConfig(body),
    message: "Global theme, button colors & typography saved live in PostgreSQL!",
  }),
};

export const systemRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/system/network-address",
    guard: "session",
    // For codes made on the very PC that serves the shop, whose own address leads a phone to the phone itself.
    handle: ({ request }) => {
      const [address] = localAddresses();
      return { origin: address ? `http://${address}:${request.socket.localPort}` : null };
    },
  },
  { ...readTheme, path: "/api/system/theme-config", guard: "public" },
  { ...readTheme, path: "/api/admin/theme-config", guard: "platform" },
  { ...saveTheme, method: "POST" },
  { ...saveTheme, method: "PUT" },
];
