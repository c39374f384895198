import { IDBFactory } from "fake-indexeddb";
import "fake-indexeddb/auto";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";

type Engine = typeof import("./index.ts");
interface Batch {
  tenantId: string;
  items: { queueId: string; label: string }[];
}

/** The far side: confirms what it gets, or answers as the test says. */
let answerPing: () => Response | Promise<Response>;
let answerBatch: (batch: Batch, tenant: string | null) => Response | Promise<Response>;
let batches: Batch[];
let toasts: string[];

const confirm = ({ items }: Batch, ids: "syncedIds" | "duplicateIds" = "syncedIds") =>
  Response.json({ success: true, [ids]: items.map(({ queueId }) => queueId), serverTime: "2026-05-01T10:00:00.000Z" });

async function openPage(): Promise<Engine> {
  vi.resetModules();
  return import("./index.ts");
}

beforeEach(() => {
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  vi.stubGlobal("indexedDB", new IDBFactory());
  vi.stubGlobal("window", new EventTarget());
  vi.stubGlobal("navigator", { onLine: true });
  batches = [];
  toasts = [];
  answerPing = () => Response.json({ status: "ok" });
  answerBatch = (batch) => confirm(batch);
  window.addEventListener("quenvo:offline-sync-toast", (event) => toasts.push((event as CustomEvent).detail.message));
  vi.stubGlobal("fetch", async (url: string, { body, headers }: RequestInit) => {
    if (url.endsWith("/api/health")) return answerPing();
    const batch = JSON.parse(String(body)) as Batch;
    batches.push(batch);
    return answerBatch(batch, new Headers(headers).get("x-tenant-id"));
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const heartbeat = () => vi.advanceTimersByTimeAsync(30_000);
const sell = ({ OfflineSyncEngine }: Engine, label: string, tenantId = "biz_1") =>
  OfflineSyncEngine.enqueueOperation("BILL", label, { billId: label }, tenantId);

test("bills of an outage wait, go out in order once the server answers, and the counter is told", async () => {
  answerPing = () => new Response("", { status: 503 });
  const page = await openPage();
  page.OfflineSyncEngine.init();
  await eventually(() => expect(page.OfflineSyncEngine.getSnapshot().isOnline).toBe(false));
  for (const label of ["one", "two", "three"]) sell(page, label);
  await heartbeat();
  expect(page.OfflineSyncEngine.getSnapshot()).toMatchObject({ isOnline: false, pendingCount: 3, lastSyncedAt: null });
  expect(batches).toEqual([]);

  answerPing = () => Response.json({ status: "ok" });
  await heartbeat();
  await eventually(() => expect(page.OfflineSyncEngine.getSnapshot().pendingCount).toBe(0));
  expect(batches.map(({ items }) => items.map(({ label }) => label))).toEqual([["one", "two", "three"]]);
  expect(page.OfflineSyncEngine.getSnapshot()).toMatchObject({
    isOnline: true,
    lastSyncedAt: "2026-05-01T10:00:00.000Z",
  });
  expect(toasts).toEqual(["✅ 3 Offline Bills & Khata Entries Synced to Cloud!"]);
  page.OfflineSyncEngine.destroy();
});

test("only what the server confirms leaves the queue", async () => {
  const page = await openPage();
  const { OfflineSyncEngine } = page;
  const labels = () => OfflineSyncEngine.getSnapshot().queue.map(({ label }) => label);
  for (const status of [401, 429, 500]) {
    answerBatch = () => new Response("{}", { status });
    sell(page, `refused ${status}`);
    await OfflineSyncEngine.flushQueue();
    await eventually(() => expect(OfflineSyncEngine.getSnapshot().isSyncing).toBe(false));
    expect(OfflineSyncEngine.getSnapshot().isOnline).toBe(false);
  }
  expect(labels()).toHaveLength(3);

  answerBatch = async (batch) => {
    sell(page, "during the request");
    expect(await OfflineSyncEngine.flushQueue()).toEqual({ syncedCount: 0, remainingCount: 4 });
    return confirm(batch, "duplicateIds");
  };
  expect(await OfflineSyncEngine.flushQueue()).toEqual({ syncedCount: 3, remainingCount: 1 });
  expect(labels()).toEqual(["during the request"]);
});

test("each shop's entries go to that shop; those of a shop that refuses this person wait without an alarm", async () => {
  const page = await openPage();
  const { storeAuthSession } = await import("../apiBase.ts");
  storeAuthSession({ token: "t", user: { id: "u", role: "OWNER" }, tenant: { id: "biz_1" } });
  vi.stubGlobal("navigator", { onLine: false });
  sell(page, "ours");
  sell(page, "theirs", "biz_2");
  vi.stubGlobal("navigator", { onLine: true });
  const tenants: (string | null)[] = [];
  answerBatch = (batch, tenant) => {
    tenants.push(tenant);
    return tenant === "biz_2" ? new Response("{}", { status: 403 }) : confirm(batch);
  };
  expect(await page.OfflineSyncEngine.flushQueue()).toEqual({ syncedCount: 1, remainingCount: 1 });
  await page.OfflineSyncEngine.flushQueue();
  expect(tenants).toEqual(["biz_1", "biz_2"]);
  expect(page.OfflineSyncEngine.getSnapshot()).toMatchObject({ isOnline: true, queue: [{ label: "theirs" }] });
});

test("entries that survived only in the mirror come back at the next start", async () => {
  answerPing = () => new Response("", { status: 503 });
  vi.stubGlobal("navigator", { onLine: false });
  const first = await openPage();
  sell(first, "one");
  sell(first, "two");
  const { readMirror } = await import("./mirror.ts");
  await eventually(async () => expect(await readMirror()).toHaveLength(2));

  const next = await openPage();
  expect(next.OfflineSyncEngine.getSnapshot().pendingCount).toBe(0);
  next.OfflineSyncEngine.init();
  await eventually(() => expect(next.OfflineSyncEngine.getSnapshot().pendingCount).toBe(2));
  next.OfflineSyncEngine.destroy();
});

test("a long queue goes out in the portions that the server takes", async () => {
  vi.stubGlobal("navigator", { onLine: false });
  const page = await openPage();
  for (let bill = 0; bill < 250; bill++) sell(page, `bill ${bill}`);
  vi.stubGlobal("navigator", { onLine: true });
  expect(await page.OfflineSyncEngine.flushQueue()).toEqual({ syncedCount: 200, remainingCount: 50 });
  expect(await page.OfflineSyncEngine.flushQueue()).toEqual({ syncedCount: 50, remainingCount: 0 });
  expect(batches.map(({ items }) => items.length)).toEqual([200, 50]);
});
