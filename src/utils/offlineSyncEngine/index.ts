/**
 * Entries that the server has to hear of wait here until it has confirmed them, through outages and restarts.
 * The engine also knows whether the server answers, and tells the page's header.
 */
import { nowIso } from "../../shared/clock.ts";
import { demoShop } from "../../shared/demonstration.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { getEffectiveAuthSession, getStoredAuthToken } from "../apiBase.ts";
import { callServer } from "../callServer.ts";
import { defineBook } from "../documents/index.ts";
import { safeStorage } from "../safeStorage.ts";
import { whenPainted } from "../whenPainted.ts";
import { mirrorQueue, readMirror } from "./mirror.ts";
import type { OfflineQueueItem, OfflineQueueType } from "./types.ts";

export type { OfflineQueueItem, OfflineQueueType } from "./types.ts";

export const OFFLINE_QUEUE_STORAGE_KEY = "quenvo_offline_queue_v1";
export const OFFLINE_LAST_SYNC_KEY = "quenvo_offline_last_sync_v1";
export const OFFLINE_SYNC_STATE_EVENT = "quenvo:offline-sync-state";
export const OFFLINE_SYNC_TOAST_EVENT = "quenvo:offline-sync-toast";

export interface OfflineSyncSnapshot {
  isOnline: boolean;
  isSyncing: boolean;
  pendingCount: number;
  lastSyncedAt: string | null;
  queue: OfflineQueueItem[];
  /** Shops of whose shared books the server has not taken something, though it was asked to. */
  behind: ReadonlySet<string>;
}

export interface FlushResult {
  syncedCount: number;
  remainingCount: number;
}

export const OfflineSyncEngine = {
  init,
  destroy,
  getSnapshot,
  enqueueOperation,
  flushQueue,
  subscribe,
  noteBehind,
};

const heartbeatMs = 30_000;
const pingTimeoutMs = 4500;
/** A connection that died without a word must not keep the queue waiting until the page is opened anew. */
const flushTimeoutMs = 30_000;
/** The server takes no more at once. After months offline the whole queue would be larger than it accepts at all. */
const mostPerRequest = 200;
const defaultTenant = "biz_delhi_retail_01";

const hasWindow = (): boolean => typeof window !== "undefined";
const isDeviceOnline = (): boolean => globalThis.navigator?.onLine !== false;

let isOnlineState = isDeviceOnline();
let isSyncingState = false;
const behind = new Set<string>();
let initialized = false;
let heartbeatTimer: ReturnType<typeof setInterval> | undefined;

function init(): void {
  if (initialized || !hasWindow()) return;
  initialized = true;
  isOnlineState = isDeviceOnline();
  void bringBackFromMirror();
  window.addEventListener("online", onDeviceOnline);
  window.addEventListener("offline", onDeviceOffline);
  heartbeatTimer = setInterval(beat, heartbeatMs);
  void pingBackendHealth().then((answers) => {
    isOnlineState = answers;
    emitSyncState();
    if (answers && readQueue().length > 0) void flushQueue(false);
  });
}

function destroy(): void {
  clearInterval(heartbeatTimer);
  if (hasWindow()) {
    window.removeEventListener("online", onDeviceOnline);
    window.removeEventListener("offline", onDeviceOffline);
  }
  initialized = false;
}

function getSnapshot(): OfflineSyncSnapshot {
  const queue = readQueue();
  return {
    isOnline: isOnlineState,
    isSyncing: isSyncingState,
    pendingCount: queue.length,
    lastSyncedAt: safeStorage.getItem(OFFLINE_LAST_SYNC_KEY),
    queue,
    behind,
  };
}

/** Told after each attempt to send a shop's shared books. */
function noteBehind(businessId: string, isBehind: boolean, isServerReached: boolean): void {
  if (isServerReached) safeStorage.setItem(OFFLINE_LAST_SYNC_KEY, nowIso());
  if (behind.has(businessId) === isBehind && !isServerReached) return;
  if (isBehind) behind.add(businessId);
  else behind.delete(businessId);
  emitSyncState();
}

function enqueueOperation(
  type: OfflineQueueType,
  label: string,
  payload: Record<string, unknown>,
  tenantId?: string,
): OfflineQueueItem {
  const item = { queueId: newId("q"), tenantId: tenantId || defaultTenant, type, label, createdAt: nowIso(), payload };
  // The shop of nobody has no server to tell, and would stand in the way of the real ones.
  if (item.tenantId === demoShop) return item;
  saveQueue([...readQueue(), item]);
  if (isOnlineState && hasWindow() && isDeviceOnline()) void whenPainted().then(() => flushQueue(false));
  return item;
}

/** Calls the listener with a fresh snapshot whenever the state changes; answers the way to stop. */
function subscribe(listener: (snapshot: OfflineSyncSnapshot) => void): () => void {
  if (!hasWindow()) return () => {};
  const tell = () => listener(getSnapshot());
  window.addEventListener(OFFLINE_SYNC_STATE_EVENT, tell);
  return () => window.removeEventListener(OFFLINE_SYNC_STATE_EVENT, tell);
}

/** Sends what waits. With `notify`, the counter reads how many entries an outage had held back. */
async function flushQueue(notify = true): Promise<FlushResult> {
  if (isSyncingState) return { syncedCount: 0, remainingCount: readQueue().length };
  if (readQueue().length === 0) return { syncedCount: 0, remainingCount: 0 };
  if (!hasWindow() || typeof fetch === "undefined" || !isDeviceOnline()) {
    isOnlineState = false;
    emitSyncState();
    return { syncedCount: 0, remainingCount: readQueue().length };
  }

  const tenants = tenantsToSend();
  if (tenants.length === 0) return { syncedCount: 0, remainingCount: readQueue().length };
  isSyncingState = true;
  emitSyncState();
  let syncedCount = 0;
  try {
    for (const tenantId of tenants) syncedCount += await sendItemsOf(tenantId);
    isOnlineState = true;
  } catch {
    // Whatever stood in the way, the entries stay queued and the next heartbeat tries again.
    isOnlineState = false;
  } finally {
    isSyncingState = false;
    emitSyncState();
  }
  if (notify && syncedCount > 0) {
    const message = `✅ ${syncedCount} Offline Bills & Khata Entries Synced to Cloud!`;
    raiseEvent(OFFLINE_SYNC_TOAST_EVENT, { message });
  }
  return { syncedCount, remainingCount: readQueue().length };
}

/** Shops that the signed-in person may not write for, by the token that was refused; their entries wait. */
const refusedTokens = new Map<string, string | null>();

function tenantsToSend(): string[] {
  const token = getStoredAuthToken();
  const tenants = new Set(readQueue().map(({ tenantId }) => tenantId || defaultTenant));
  return [...tenants].filter((tenantId) => !refusedTokens.has(tenantId) || refusedTokens.get(tenantId) !== token);
}

interface BatchAnswer {
  syncedIds?: string[];
  duplicateIds?: string[];
  serverTime?: string;
}

async function sendItemsOf(tenantId: string): Promise<number> {
  const ofTenant = readQueue().filter((item) => (item.tenantId || defaultTenant) === tenantId);
  const items = ofTenant.slice(0, mostPerRequest);
  const answer = await callServer<BatchAnswer>("/api/sync/batch", {
    businessId: tenantId,
    body: { tenantId, items },
    signal: AbortSignal.timeout(flushTimeoutMs),
  });
  const signedInShop = getEffectiveAuthSession()?.tenant.id;
  if ((answer.httpStatus === 401 || answer.httpStatus === 403) && signedInShop && signedInShop !== tenantId) {
    refusedTokens.set(tenantId, getStoredAuthToken());
    return 0;
  }
  if (!answer.success) throw new Error(`The server answered ${answer.httpStatus}`);

  const confirmed = new Set([answer.syncedIds, answer.duplicateIds].flatMap((ids) => (Array.isArray(ids) ? ids : [])));
  const queue = readQueue();
  const waiting = queue.filter(({ queueId }) => !confirmed.has(queueId));
  saveQueue(waiting);
  safeStorage.setItem(OFFLINE_LAST_SYNC_KEY, answer.serverTime || nowIso());
  return queue.length - waiting.length;
}

async function beat(): Promise<void> {
  const wasOnline = isOnlineState;
  const answers = await pingBackendHealth();
  isOnlineState = answers;
  if (answers !== wasOnline) emitSyncState();
  if (answers && readQueue().length > 0) await flushQueue(!wasOnline);
}

async function onDeviceOnline(): Promise<void> {
  isOnlineState = (await pingBackendHealth()) || isDeviceOnline();
  emitSyncState();
  if (isOnlineState) await flushQueue(true);
}

function onDeviceOffline(): void {
  isOnlineState = false;
  emitSyncState();
}

async function pingBackendHealth(): Promise<boolean> {
  if (!isDeviceOnline()) return false;
  if (!hasWindow() || typeof fetch === "undefined") return isOnlineState;
  const { success, httpStatus } = await callServer("/api/health", { signal: AbortSignal.timeout(pingTimeoutMs) });
  // Who is told to ask less often has been answered.
  return success || httpStatus === 429;
}

function emitSyncState(): void {
  if (hasWindow()) raiseEvent(OFFLINE_SYNC_STATE_EVENT, getSnapshot());
}

// ---- the queue: one list for the whole page, oldest first ----

const book = defineBook<OfflineQueueItem[]>({
  keyOf: () => OFFLINE_QUEUE_STORAGE_KEY,
  isKey: (key) => key === OFFLINE_QUEUE_STORAGE_KEY,
  blank: () => [],
  complete: (found) => {
    if (!Array.isArray(found)) throw new TypeError("not a queue");
    return found;
  },
  backup: { staysHere: "this device still has to tell the server" },
  reset: "never",
});

const readQueue = (): OfflineQueueItem[] => book.read("");

function saveQueue(items: readonly OfflineQueueItem[]): void {
  const before = readQueue();
  const after = items.toSorted((a, b) => String(a.createdAt).localeCompare(String(b.createdAt)));
  book.replace("", after);
  void mirrorQueue(before, after);
  emitSyncState();
}

/** Entries that survived only in the mirror come back; the server knows those it has already heard of. */
async function bringBackFromMirror(): Promise<void> {
  const before = readQueue();
  const kept = await readMirror();
  // What was booked or confirmed while the mirror was read is not lost.
  const known = new Set([...before, ...readQueue()].map(({ queueId }) => queueId));
  const lost = kept.filter(({ queueId }) => !known.has(queueId));
  if (lost.length > 0) saveQueue([...readQueue(), ...lost]);
}
