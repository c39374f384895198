/**
 * Who did what at the counter, and who is on which screen now.
 * An entry stands in the local log at once, so that it works offline, and goes to the server when somebody is signed in.
 */
import { nowIso } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";
import { cleanBizId, newId } from "../shared/ids.ts";
import { isViewId, VIEWS } from "../shared/views.ts";
import { currentActor } from "./actor.ts";
import { getEffectiveAuthSession } from "./apiBase.ts";
import { callServer } from "./callServer.ts";
import { defineBook } from "./documents/index.ts";

export const STAFF_ACTIVITY_UPDATED_EVENT = "zr:staff-activity-updated";
const CACHE_KEY_PREFIX = "zr_staff_activity_cache_v1_";
const mostEntries = 150;

export type StaffActivityType =
  | "BILL_CREATED"
  | "EXPENSE_ADDED"
  | "UDHAAR_ADDED"
  | "UDHAAR_RECOVERED"
  | "KOT_SENT"
  | "KOT_READY"
  | "KOT_SERVED"
  | "ORDER_REDUCED"
  | "SUPPLIER_PAYOUT"
  | "SALARY_PAYOUT"
  | "LOGIN"
  | "SCREEN_VIEW";

export interface StaffActivityEntry {
  id: string;
  tenantId: string;
  staffId: string;
  staffName: string;
  role: string;
  actionType: StaffActivityType;
  actionSummary: string;
  amount?: number;
  /** A bill number, table, customer or fixed place such as "Galla Drawer". */
  tableOrRef?: string;
  timestamp: string;
}

export interface StaffPresenceRecord {
  tenantId: string;
  staffId: string;
  staffName: string;
  role: string;
  currentViewId: string;
  currentScreen: string;
  lastSeenAt: string;
  isOnline: boolean;
}

export interface StaffActivitySnapshot {
  presence: StaffPresenceRecord[];
  activities: readonly StaffActivityEntry[];
}

export interface StaffActivityInput {
  businessId: string;
  actionType: StaffActivityType;
  actionSummary: string;
  amount?: number;
  tableOrRef?: string;
}

export const StaffActivityEngine = { getCachedActivities, logAction, sendPresenceHeartbeat, fetchSnapshot };

const book = defineBook<StaffActivityEntry[]>({
  keyOf: (businessId) => `${CACHE_KEY_PREFIX}${cleanBizId(businessId)}`,
  isKey: (key) => key.startsWith(CACHE_KEY_PREFIX),
  blank: () => [],
  complete: (found) => {
    if (!Array.isArray(found)) throw new TypeError("not a log");
    return found;
  },
  backup: { staysHere: "a copy of the server's log" },
  reset: "never",
});

book.subscribe((businessId) => raiseEvent(STAFF_ACTIVITY_UPDATED_EVENT, { businessId }));

/** Newest first; the same list until something is logged. */
function getCachedActivities(businessId: string): readonly StaffActivityEntry[] {
  return book.read(businessId);
}

/** Never fails, and the entry is in the log when it returns; nobody needs to wait for the server. */
async function logAction(input: StaffActivityInput): Promise<void> {
  const { businessId, actionType, actionSummary, amount, tableOrRef } = input;
  if (!businessId) return;
  const actor = currentActor();
  const entry: StaffActivityEntry = {
    id: newId("act", 4),
    tenantId: businessId,
    staffId: actor.id ?? "local_owner",
    staffName: actor.name,
    role: actor.activityLabel,
    actionType,
    actionSummary,
    ...(Number.isFinite(amount) && { amount }),
    ...(tableOrRef && { tableOrRef }),
    timestamp: nowIso(),
  };
  writeActivities(businessId, [entry, ...getCachedActivities(businessId)]);

  const { id: localId, tenantId: _, timestamp: _at, ...sent } = entry;
  const answer = await call<{ entry?: StaffActivityEntry }>("/log", businessId, sent);
  if (answer?.entry?.id) adoptId(businessId, localId, answer.entry.id);
}

/** The server names the entry anew; under one name it stays one line when both logs are joined. */
function adoptId(businessId: string, localId: string, serverId: string): void {
  const entries = getCachedActivities(businessId);
  const isThere = entries.some(({ id }) => id === serverId);
  const named = entries.flatMap((entry) => {
    if (entry.id !== localId) return [entry];
    return isThere ? [] : [{ ...entry, id: serverId }];
  });
  writeActivities(businessId, named);
}

/**
 * Answers whether the session still says what the server says: the owner may have changed the person's rights, or sent
 * him away. Without an answer nothing speaks against it.
 */
async function sendPresenceHeartbeat(businessId: string, currentViewId: string): Promise<boolean> {
  const session = getEffectiveAuthSession();
  if (!businessId || !session?.token) return true;
  const actor = currentActor();
  const answer = await callServer<{ role?: string; allowedModules?: string[] }>(`${path}/heartbeat`, {
    businessId,
    body: {
      staffId: actor.id ?? "owner",
      staffName: actor.name,
      role: actor.activityLabel,
      currentViewId,
      currentScreen: getScreenDisplayName(currentViewId),
    },
  });
  if (session.tenant.id !== businessId) return true;
  if (!answer.success) return answer.httpStatus !== 401 && answer.httpStatus !== 403;
  const { role, allowedModules = answer.allowedModules } = session.user;
  return !answer.role || (answer.role === role && String(answer.allowedModules) === String(allowedModules));
}

/** Presence and log of the whole shop; without an answer, the log as this device knows it. */
async function fetchSnapshot(businessId: string): Promise<StaffActivitySnapshot> {
  const answer = await call<Partial<StaffActivitySnapshot>>("", businessId);
  const cached = getCachedActivities(businessId);
  if (!answer) return { presence: [], activities: cached };

  const byId = new Map<string, StaffActivityEntry>();
  for (const entry of [...(answer.activities ?? []), ...cached]) {
    if (entry?.id && !byId.has(entry.id)) byId.set(entry.id, entry);
  }
  const activities = [...byId.values()]
    .sort((a, b) => String(b.timestamp ?? "").localeCompare(String(a.timestamp ?? "")))
    .slice(0, mostEntries);
  writeActivities(businessId, activities);
  return { presence: answer.presence ?? [], activities };
}

const path = "/api/tenants/staff-activity";

/** Answers nothing when nobody is signed in, the network is away or the server refuses. */
async function call<Answer extends object>(
  way: string,
  businessId: string,
  body?: object,
): Promise<Answer | undefined> {
  if (!getEffectiveAuthSession()?.token) return undefined;
  const answer = await callServer<Answer>(path + way, { businessId, body });
  return answer.success ? answer : undefined;
}

const writeActivities = (businessId: string, entries: readonly StaffActivityEntry[]): void =>
  void book.replace(businessId, entries.slice(0, mostEntries));

export const getScreenDisplayName = (viewId = ""): string =>
  isViewId(viewId) ? VIEWS[viewId].name : viewId || "Dashboard";
