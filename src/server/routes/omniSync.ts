/** The restaurant's books between its devices: each pushes what it booked and pulls what the others did. */
import { nowIso } from "../../shared/clock.ts";
import type { StaffModuleKey } from "../../shared/staffModules.ts";
import { createInitialState } from "../../utils/restaurantOmniEngine/floor.ts";
import { allKeysOf, messageOf } from "../../utils/restaurantOmniEngine/merge/wire.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
import { wholeBooks } from "../http/body.ts";
import { type Call, type Route, refuse } from "../http/route.ts";
import { permittedFor, viewOf, visibleTo } from "../restaurant/roles.ts";
import {
  changedSince,
  cursorOf,
  joinIntoSnapshot,
  readOmniSnapshot,
  whenSnapshotSafe,
  writeFirst,
  writeOmniSnapshot,
} from "../restaurant/snapshots.ts";

const modules: StaffModuleKey[] = [
  "DASHBOARD",
  "POS_BILLING",
  "KDS_KITCHEN",
  "TABLES",
  "MENU_CATEGORIES",
  "INVENTORY_STOCK",
  "RAW_MATERIALS",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "REPORTS_CLOSING",
];

export const omniSyncRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/tenants/omni-sync",
    guard: { modules },
    handle: pull,
    failureCode: "SYNC_READ_FAILED",
  },
  {
    method: "POST",
    path: "/api/tenants/omni-sync",
    guard: { modules },
    largestBody: wholeBooks,
    handle: push,
    failureCode: "SYNC_WRITE_FAILED",
  },
];

/** The whole document, or with `?since=<cursor>` what changed after it. */
function pull({ tenant, query, request, response }: Call) {
  const record = readOmniSnapshot(tenant.tenantId);
  const cursor = cursorOf(tenant.tenantId);
  const stand = { ...cursor, serverNow: nowIso() };
  if (!record) return { updatedAt: null, updatedBy: null, state: null, ...stand };

  const { updatedAt, updatedBy, state } = record;
  const keys = query.since ? changedSince(tenant.tenantId, query.since) : undefined;
  if (keys) {
    const changes = keys.length > 0 ? messageOf(state, keys).changes : {};
    return { updatedAt, updatedBy, state: visibleTo(tenant, changes), isPartial: true, ...stand };
  }
  // Callers that always ask for the whole get it only when it is not the one they have.
  const tag = `"${cursor.serverId}.${cursor.revision}.${viewOf(tenant)}"`;
  response.set({ ETag: tag, "Cache-Control": "private, no-cache" });
  if (request.get("If-None-Match")?.replace(/^W\//, "") === tag) {
    response.status(304).end();
    return undefined;
  }
  return { updatedAt, updatedBy, state: visibleTo(tenant, state), ...stand };
}

/** What stands in a list and is neither a record nor a category's name would break every device that reads it. */
function withoutStrays(state: Partial<RestaurantOmniState>): Partial<RestaurantOmniState> {
  const isUsable = (each: unknown) => typeof each === "string" || (typeof each === "object" && each !== null);
  return Object.fromEntries(
    Object.entries(state).map(([name, value]) => [name, Array.isArray(value) ? value.filter(isUsable) : value]),
  );
}

async function push({ tenant, body }: Call) {
  if (!body.state || typeof body.state !== "object" || Array.isArray(body.state)) {
    return refuse(400, "VALIDATION_ERROR", "Valid restaurant state object is required.");
  }
  const sent = withoutStrays(body.state);
  const { tenantId } = tenant;
  const updatedBy = String(body.updatedBy || tenant.userRole || "staff").slice(0, 80);
  const stored = readOmniSnapshot(tenantId)?.state;
  const { changes, refused } = permittedFor(tenant, stored, sent);
  if (!body.changesOnly) {
    const { updatedAt, state } = writeOmniSnapshot(tenantId, changes, updatedBy);
    await whenSnapshotSafe(tenantId);
    return { updatedAt, state: visibleTo(tenant, state), serverNow: nowIso() };
  }

  // Read before writing: what the others changed meanwhile goes back with the answer.
  const news = changedSince(tenantId, typeof body.since === "string" ? body.since : undefined);
  if (!stored) writeFirst(tenantId, { ...createInitialState(tenantId), tables: [] }, updatedBy);
  const joined = joinIntoSnapshot(tenantId, changes, updatedBy);
  const { updatedAt, state } = readOmniSnapshot(tenantId)!;
  // All of it before waiting for the disk: a revision named later would hold changes that this answer lacks.
  const answer = { updatedAt, ...cursorOf(tenantId), serverNow: nowIso() };
  if (!news) {
    await whenSnapshotSafe(tenantId);
    return { ...answer, state: visibleTo(tenant, state) };
  }
  // The sender knows what he sent, unless it was joined with something else or not taken as it came.
  const corrected = [...joined.corrected, ...refused];
  const isKnown = new Set(allKeysOf(changes));
  const others = [...news, ...joined.changed].filter((key) => !isKnown.has(key));
  const { changes: answered } = messageOf(state, [...new Set([...others, ...corrected])]);
  await whenSnapshotSafe(tenantId);
  return { ...answer, isPartial: true, state: visibleTo(tenant, answered) };
}
