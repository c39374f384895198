/**
 * Who did what at the counter, and who is on which screen now.
 * An entry stands in the local log at once, so that it works offline, and goes to the server when somebody is signed in:
 * now, or as soon as the server is there again.
 */
import { nowIso } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";
import { cleanBizId, newId } from "../shared/ids.ts";
import { firstOfEach } from "../shared/lists.ts";
import { isViewId, VIEWS } from "../shared/views.ts";
import { currentActor } from "./actor.ts";
import { getEffectiveAuthSession } from "./apiBase.ts";
import { callServer } from "./callServer.ts";
import { defineBook } from "./documents/index.ts";
import { whenPainted } from "./whenPainted.ts";

export const STAFF_ACTIVITY_UPDATED_EVENT = "zr:staff-activity-updated";
const CACHE_KEY_PREFIX = "zr_staff_activity_cache_v1_";
const mostEntries = 150;
const mostUnsent = 1_500;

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
  /** On this device alone: the server has not taken it yet. */
  isUnsent?: true;
  /** Seen in the books by the server, and reported by no page. */
  isFromBooks?: true;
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
  // Each new entry pushes the oldest one out: both ends are written with every bill.
  rowLength: 16,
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
    ...(getEffectiveAuthSession()?.token && { isUnsent: true as const }),
  };
  writeActivities(businessId, [entry, ...getCachedActivities(businessId)]);
  await whenPainted();
  await sendUnsent(businessId);
}

const sending = new Map<string, Promise<void>>();

/** What the server lacks, oldest first. Also called by every sign of life that it has answered. */
function sendUnsent(businessId: string): Promise<void> {
  if (performance.now() < restsUntil) return Promise.resolve();
  const running = sending.get(businessId) ?? sendEach(businessId).finally(() => sending.delete(businessId));
  sending.set(businessId, running);
  return running;
}

/**
 * A whole evening without a network must not use up the requests that money needs, however often somebody looks around.
 * The server counts all windows of a device together, and each of them sends.
 */
const mostAtOnce = 8;
const restMs = 14_000;
let restsUntil = Number.NEGATIVE_INFINITY;
const longestCallMs = 30_000;
/** Another try would be refused like this one. */
const isRefusedForGood = (httpStatus: number): boolean => [400, 404, 413, 422].includes(httpStatus);

async function sendEach(businessId: string): Promise<void> {
  const beganAt = performance.now();
  for (let count = 0; count < mostAtOnce; count++) {
    const entry = getCachedActivities(businessId).findLast(({ isUnsent }) => isUnsent);
    if (!entry || !getEffectiveAuthSession()?.token) return;
    const { id, staffId, staffName, actionSummary, timestamp, tenantId: _, isUnsent: __, ...deed } = entry;
    // The server signs it with whoever is signed in now; it may have been a colleague.
    const isOwn = staffId === (currentActor().id ?? "local_owner");
    const body = {
      ...deed,
      id,
      at: timestamp,
      actionSummary: isOwn ? actionSummary : `${staffName}: ${actionSummary}`,
    };
    const signal = AbortSignal.timeout(longestCallMs);
    const answer = await callServer<{ entry?: StaffActivityEntry }>(`${path}/log`, { businessId, body, signal });
    if (!answer.success && !isRefusedForGood(answer.httpStatus)) return;
    noteSent(businessId, id, answer.success ? answer.entry?.id : undefined);
  }
  restsUntil = beganAt + restMs;
}

/** A server that names the entry anew: under one name it stays one line when both logs are joined. */
function noteSent(businessId: string, localId: string, serverId = localId): void {
  const entries = getCachedActivities(businessId);
  const isThere = serverId !== localId && entries.some(({ id }) => id === serverId);
  const named = entries.flatMap((entry) => {
    if (entry.id !== localId) return [entry];
    const { isUnsent: _, ...sent } = entry;
    return isThere ? [] : [{ ...sent, id: serverId }];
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
  if (answer.success) void sendUnsent(businessId);
  if (session.tenant.id !== businessId) return true;
  if (!answer.success) return answer.httpStatus !== 401 && answer.httpStatus !== 403;
  const { role, allowedModules = answer.allowedModules } = session.user;
  return !answer.role || (answer.role === role && String(answer.allowedModules) === String(allowedModules));
}

/** Presence and log of the whole shop; without an answer, the log as this device knows it. */
async function fetchSnapshot(businessId: string): Promise<StaffActivitySnapshot> {
  const answer = getEffectiveAuthSession()?.token
    ? await callServer<Partial<StaffActivitySnapshot>>(path, { businessId })
    : undefined;
  const cached = getCachedActivities(businessId);
  if (!answer?.success) return { presence: [], activities: cached };

  const byId = new Map<string, StaffActivityEntry>();
  for (const entry of [...(answer.activities ?? []), ...cached]) {
    if (entry?.id && !byId.has(entry.id)) byId.set(entry.id, entry);
  }
  const newestFirst = [...byId.values()].sort((a, b) =>
    String(b.timestamp ?? "").localeCompare(String(a.timestamp ?? "")),
  );
  writeActivities(businessId, newestFirst);
  return { presence: answer.presence ?? [], activities: getCachedActivities(businessId) };
}

const path = "/api/tenants/staff-activity";

const isFromBooks = (entry: StaffActivityEntry): boolean => entry.isFromBooks === true;

/** The newest, and what the server has still to hear of, from however busy an evening. */
function writeActivities(businessId: string, entries: readonly StaffActivityEntry[]): void {
  const newest = new Set(firstOfEach(entries, mostEntries, isFromBooks));
  book.replace(
    businessId,
    entries.filter((entry, place) => newest.has(entry) || (entry.isUnsent && place < mostUnsent)),
  );
}

export const getScreenDisplayName = (viewId = ""): string =>
  isViewId(viewId) ? VIEWS[viewId].name : viewId || "Dashboard";
