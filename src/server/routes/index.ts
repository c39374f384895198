/**
 * All routes of the server, with their guards. The table mounts them and is walked by a test that calls each one
 * as owner, co-admin, every staff role, a stranger and nobody. A new area adds its line here.
 */
import type { Route } from "../http/route.ts";
import { healthRoutes } from "./health.ts";

export const routes: readonly Route[] = [...healthRoutes];
