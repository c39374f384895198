import { afterEach, expect, test, vi } from "vitest";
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
