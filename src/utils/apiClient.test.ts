/*
 * Puts a mock in place of `fetch` and follows calls through `ApiClient`: reads that answer or
 * fail, the headers sent along, and writes that land in the outbox and are replayed. The outbox
 * lives in `safeStorage`, which is emptied before each test. The active shop is also held in a
 * module variable that this does not reset, so the order of the tests matters.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { storeAuthSession } from "./apiBase.ts";
import { ACTIVE_TENANT_KEY, ApiClient } from "./apiClient.ts";
import { safeStorage } from "./safeStorage.ts";

const server = vi.fn<(url: string, options: RequestInit) => Promise<Response>>();
/**
 * Gives back a function, so that each call gets a fresh Response; a body can be read only once.
 */
const answer = (status: number, body: string) => async () => new Response(body, { status });
const unreachable = async () => {
  throw new TypeError("Failed to fetch");
};

beforeEach(() => {
  safeStorage.clear();
  server.mockReset();
  vi.stubGlobal("fetch", server);
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

test("reads answer the parsed body or fail with the server's words, and queue nothing", async () => {
  // `message` goes before `error`, and a body that is not JSON counts as an empty object. A 502
  // with HTML therefore has only its status to report, with the path as the caller wrote it.
  const cases = [
    [answer(200, '{"products":[]}'), { products: [] }],
    [answer(200, "no json"), {}],
    [answer(400, '{"message":"Shop closed","error":"CLOSED"}'), "Shop closed"],
    [answer(404, '{"error":"NOT_FOUND"}'), "NOT_FOUND"],
    [answer(502, "<html>"), "HTTP 502 on api/khata/summary"],
    [unreachable, "Failed to fetch"],
  ] as const;
  for (const [reply, expected] of cases) {
    server.mockImplementationOnce(reply);
    const read = ApiClient.get("api/khata/summary");
    if (typeof expected === "string") await expect(read).rejects.toThrow(expected);
    else expect(await read).toEqual(expected);
  }
  expect(server.mock.calls[0]![0]).toBe("/api/khata/summary");
  expect(ApiClient.getOfflineQueue()).toEqual([]);
});

test("a call carries the active shop and the token of whoever is signed in", () => {
  // Holds only while no earlier test has called `setTenantId`, because clearing the storage leaves
  // the variable as it was.
  expect(ApiClient.getTenantId()).toBe("biz_default");
  ApiClient.setTenantId("biz_7");
  expect(ApiClient.getHeaders({ "x-tenant-id": "biz_8" })).toEqual({
    "Content-Type": "application/json",
    "x-tenant-id": "biz_8",
  });
  storeAuthSession({ token: "owner-token", user: { id: "u", role: "OWNER" }, tenant: { id: "biz_7" } });
  expect(ApiClient.getHeaders()).toMatchObject({ "x-tenant-id": "biz_7", Authorization: "Bearer owner-token" });
  safeStorage.setItem(ACTIVE_TENANT_KEY, "");
  expect(ApiClient.getTenantId()).toBe("biz_7");
});

test("a failed write waits in the outbox; a replay sends each entry for its own shop, in order", async () => {
  ApiClient.setTenantId("biz_1");
  // The first write never reaches the server and the second is refused by it; both end up in the
  // outbox.
  server.mockImplementationOnce(unreachable).mockImplementationOnce(answer(400, '{"message":"No"}'));
  const receipt = { success: true, offlineQueued: true, data: { qty: 1 } };
  expect(await ApiClient.post("/api/stock", { qty: 1 })).toMatchObject(receipt);
  ApiClient.setTenantId("biz_2");
  expect(await ApiClient.put("api/stock/7", { qty: 2 })).toMatchObject({ offlineQueued: true });
  expect(ApiClient.getOfflineQueue()).toMatchObject([
    { tenantId: "biz_1", method: "POST", endpoint: "/api/stock", retries: 0 },
    { tenantId: "biz_2", method: "PUT", endpoint: "/api/stock/7", retries: 0 },
  ]);

  server.mockReset();
  // The entry is added while the first request is still under way, so it is missing from the list
  // the replay started with.
  server.mockImplementationOnce(async () => {
    // Somebody goes on working during the replay.
    ApiClient.enqueueMutation({ ...ApiClient.getOfflineQueue()[0]!, id: "mut_meanwhile" });
    return new Response("{}");
  });
  server.mockImplementation(unreachable);
  // Two entries were there at the start; the one added meanwhile is not counted.
  expect(await ApiClient.syncOfflineQueue()).toEqual({ processed: 2, succeeded: 1, failed: 1 });
  // The active shop is biz_2 by now, yet the first entry goes out for biz_1, under which it was
  // queued.
  expect(server.mock.calls.map(([url, { headers }]) => [url, new Headers(headers).get("x-tenant-id")])).toEqual([
    ["/api/stock", "biz_1"],
    ["/api/stock/7", "biz_2"],
  ]);
  // The sent entry is gone, the failed one has its first failure, and the newcomer is untouched.
  expect(ApiClient.getOfflineQueue()).toMatchObject([{ retries: 1 }, { id: "mut_meanwhile", retries: 0 }]);

  // Four more failing replays take the PUT from 1 to 5, where it is given up, and the newcomer
  // from 0 to 4, one short of that.
  for (let replay = 2; replay <= 5; replay++) await ApiClient.syncOfflineQueue();
  expect(ApiClient.getOfflineQueue()).toMatchObject([{ id: "mut_meanwhile", retries: 4 }]);
  server.mockImplementation(answer(200, "{}"));
  expect(await ApiClient.syncOfflineQueue()).toEqual({ processed: 1, succeeded: 1, failed: 0 });
  expect(await ApiClient.syncOfflineQueue()).toEqual({ processed: 0, succeeded: 0, failed: 0 });
});
