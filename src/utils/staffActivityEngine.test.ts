import { afterEach, expect, test, vi } from "vitest";
import { eventually } from "../shared/testEventually.ts";
import { storeAuthSession } from "./apiBase.ts";
import { safeStorage } from "./safeStorage.ts";
import { StaffActivityEngine as log, type StaffActivityEntry } from "./staffActivityEngine.ts";

afterEach(() => {
  safeStorage.clear();
  vi.unstubAllGlobals();
});

const sold = (actionSummary: string, more: object = {}) =>
  log.logAction({ businessId: "shop", actionType: "BILL_CREATED", actionSummary, ...more });

test("signed out, an entry stands in the log and nothing is sent; the oldest of 151 goes", async () => {
  const fetched = vi.fn();
  vi.stubGlobal("fetch", fetched);
  await sold("first", { amount: 0, tableOrRef: "" });
  expect(log.getCachedActivities("shop")[0]).toMatchObject({
    staffId: "local_owner",
    staffName: "Shop Owner",
    role: "Primary Admin",
    amount: 0,
  });
  for (let at = 0; at < 150; at++) await sold(`bill ${at}`, { amount: Number.NaN });
  const entries = log.getCachedActivities("shop");
  expect([entries.length, entries.at(-1)?.actionSummary, "amount" in entries[0]!]).toEqual([150, "bill 0", false]);
  expect(await log.fetchSnapshot("shop")).toEqual({ presence: [], activities: entries });
  expect(fetched).not.toHaveBeenCalled();
});

test("what happened while the server was away reaches it once, with its time and whoever did it", async () => {
  const person = (id: string, fullName: string) =>
    storeAuthSession({ token: "t", user: { id, role: "OWNER", fullName }, tenant: { id: "shop" } });
  person("ravi", "Ravi");
  const sent: StaffActivityEntry[] = [];
  let line: "cut" | "answers lost" | "there" = "cut";
  vi.stubGlobal("fetch", async (address: string, { body }: RequestInit) => {
    if (line === "cut") throw new TypeError("Failed to fetch");
    const entry = JSON.parse(String(body));
    if (String(address).endsWith("/log") && !sent.some(({ id }) => id === entry.id)) sent.push(entry);
    if (line === "answers lost") throw new TypeError("Failed to fetch");
    return Response.json({ success: true, entry });
  });
  for (let at = 0; at < 160; at++) await sold(`bill ${at}`);
  const first = log.getCachedActivities("shop").at(-1)!;
  expect(first.actionSummary).toBe("bill 0");
  line = "answers lost";
  await sold("bill 160");
  person("meena", "Meena");
  line = "there";
  // Somebody opens one screen after the other.
  let at = performance.now() - 600_000;
  const clock = vi.spyOn(performance, "now").mockImplementation(() => at);
  for (let view = 0; view < 4; view++) await log.sendPresenceHeartbeat("shop", "dashboard");
  await eventually(() => expect(sent).toHaveLength(8));
  await eventually(async () => {
    at += 15_000;
    await log.sendPresenceHeartbeat("shop", "dashboard");
    expect(sent).toHaveLength(161);
  });
  clock.mockRestore();
  expect(sent.slice(0, 2)).toMatchObject([
    { id: first.id, at: first.timestamp, actionSummary: "bill 0" },
    { actionSummary: "Ravi: bill 1" },
  ]);
  await eventually(() => expect(log.getCachedActivities("shop")).toHaveLength(150));
});

test("an action that the server has logged too stays one line", async () => {
  storeAuthSession({ token: "t", user: { id: "u", role: "STAFF_WAITER", fullName: "Ravi" }, tenant: { id: "shop" } });
  const onServer: StaffActivityEntry[] = [];
  vi.stubGlobal("fetch", async (_: string, { body, method }: RequestInit) => {
    if (method === "GET") return Response.json({ success: true, activities: onServer, presence: [] });
    onServer.unshift({
      ...JSON.parse(String(body)),
      id: `server-${onServer.length}`,
      timestamp: new Date().toISOString(),
    });
    return Response.json({ success: true, entry: onServer[0] }, { status: 201 });
  });
  const answered = sold("one");
  expect(log.getCachedActivities("shop")).toHaveLength(1);
  await answered;
  await sold("two");
  const { activities } = await log.fetchSnapshot("shop");
  expect(activities.map(({ id, role }) => [id, role])).toEqual([
    ["server-1", "STAFF_WAITER"],
    ["server-0", "STAFF_WAITER"],
  ]);
});
