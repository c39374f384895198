import { checkDatabaseConnection, isDatabaseConfigured } from "../../db/client.ts";
import { nowIso } from "../../shared/clock.ts";
import type { Route } from "../http/route.ts";

/** Monitors and the page's heartbeat read `status`; these two answer without `success`. */
export const healthRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/health",
    guard: "public",
    handle: ({ response }) => {
      response.json({ status: "ok", app: "Tolvenu OS Phase 3B Order & Payment System" });
    },
  },
  {
    method: "GET",
    path: "/api/health/db",
    guard: "public",
    handle: async ({ response }) => {
      const { isConnected, latencyMs, error } = await checkDatabaseConnection();
      response.json({
        status: isConnected ? "HEALTHY" : "UNCONFIGURED_OR_OFFLINE",
        databaseConfigured: isDatabaseConfigured,
        engine: "PostgreSQL via Drizzle ORM",
        latencyMs,
        error: error ?? null,
        mode: isConnected ? "PRODUCTION_PERSISTENCE" : "LOCAL_MEMORY_FALLBACK",
        timestamp: nowIso(),
      });
    },
  },
];
