/*
 * Starts one real server in this process, over a temporary page folder, and asks it over HTTP
 * about headers, request limits, unreadable bodies, health and the page. Three groups go around
 * that server: address reading is called directly with hand-made requests, the route table is
 * mounted on a new Express app for each case, and the last test starts and stops servers of its
 * own. Request counters and the clock belong to the whole process, so what one test counts or sets
 * would reach the next if it were not reset in between.
 */
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { type IncomingMessage, request } from "node:http";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { brotliCompressSync } from "node:zlib";
import { DrizzleQueryError } from "drizzle-orm/errors";
import express, { type Request } from "express";
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from "vitest";
import { type RunningServer, startServer } from "../../../server.ts";
import { setClock } from "../../shared/clock.ts";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { routes } from "../routes/index.ts";
import { clientAddress, countedAddress } from "./clientAddress.ts";
import { lastErrorHandler } from "./failures.ts";
import { created, type Route, refuse } from "./route.ts";
import { inMatchingOrder, mountRoutes } from "./serve.ts";

let server: RunningServer;
let folder: string;
/**
 * Reads `server` when it is called, not when it is defined, so it works only once `beforeAll` has
 * finished.
 */
const ask = (path: string, options?: RequestInit) => fetch(server.url + path, options);

beforeAll(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  folder = mkdtempSync(join(tmpdir(), "http-"));
  mkdirSync(join(folder, "dist/assets"), { recursive: true });
  writeFileSync(join(folder, "dist/index.html"), "<html>the page</html>");
  writeFileSync(join(folder, "dist/assets/app-1a2b.js"), "run()");
  // The packed copies are listed once, when the page is mounted, so this file has to exist before
  // the server starts.
  writeFileSync(join(folder, "dist/assets/app-1a2b.js.br"), brotliCompressSync("run()"));
  const options = { port: 0, databaseUrl: "", dataFolder: join(folder, "data"), pageFolder: join(folder, "dist") };
  server = await startServer({ ...options, withDuties: false });
});
afterAll(async () => {
  await server.stop();
  rmSync(folder, { recursive: true });
});
afterEach(() => {
  // Several tests expect exactly 119 requests left, which holds only if theirs is the first one
  // counted for this address.
  SecurityHardeningEngine.clearRateLimits();
  setClock();
});

describe("the way in", () => {
  test.each([
    ["http://127.0.0.1:47832", true],
    ["http://LOCALHOST", true],
    ["http://127.0.0.1:47832/path", false],
    ["http://[::1]:3000", false],
    ["https://elsewhere.in", false],
  ])("the origin %s may read answers: %s", async (origin, isAllowed) => {
    const { headers } = await ask("/api/health", { headers: { origin } });
    // `get` gives null for a header that is absent, so a refused origin must get no such header at
    // all. An allowed one comes back exactly as it was sent, capitals included.
    expect(headers.get("access-control-allow-origin")).toBe(isAllowed ? origin : null);
    expect(headers.get("content-security-policy")).toContain("default-src 'self'");
    expect(headers.has("x-powered-by")).toBe(false);
  });

  test("a preflight is answered at once and counts for nothing", async () => {
    const answer = await ask("/api/tenants/current", { method: "OPTIONS" });
    // The missing `x-frame-options` shows that the preflight is answered before the security
    // headers are set.
    expect([answer.status, answer.headers.get("x-frame-options")]).toEqual([204, null]);
    // 119 is 120 less this one request; had the preflight been counted, it would be 118.
    expect((await ask("/api/health")).headers.get("x-ratelimit-remaining")).toBe("119");
  });

  test("the 121st request within a minute is refused; another device or table behind the same router is not", async () => {
    setClock(1_000_000);
    const device = (token: string) => ask("/api/health", { headers: { authorization: `Bearer ${token}` } });
    for (let hit = 0; hit < 120; hit++) await device("zrs_one");
    // The window opened at 1,000,000 and lasts 60,000 ms. At 1,030,500 there are 29,500 ms left,
    // which are rounded up to 30 seconds.
    setClock(1_030_500);
    const refused = await device("zrs_one");
    expect([refused.status, refused.headers.get("x-ratelimit-remaining")]).toEqual([429, "0"]);
    expect(await refused.json()).toMatchObject({ error: "RATE_LIMIT_EXCEEDED", retryAfterSeconds: 30 });
    expect((await device("zrs_two")).status).toBe(200);
    // One millisecond past the end of the window at 1,060,000: the same device begins a new one,
    // with its full 60 seconds ahead.
    setClock(1_060_001);
    expect((await device("zrs_one")).headers.get("x-ratelimit-reset")).toBe("60");
  });

  test("twelve phones at one table follow their order, and leave the shop's other callers their own requests", async () => {
    const menu = () => ask("/api/public/menu/swad/T5");
    const answers: Response[] = [];
    // Each asks every five seconds, and somebody orders.
    for (let hit = 0; hit < 12 * 12 + 1; hit++) answers.push(await menu());
    // 145 requests are more than the 120 of a single caller but fewer than the 600 of a table, so
    // this fails if the table is counted like any stranger. Only 429 matters here, not what the
    // menu itself answers.
    expect(answers.filter(({ status }) => status === 429)).toEqual([]);
    // Goes on from 145 up to the 600 allowed, so that the next request is number 601.
    for (let hit = answers.length; hit < 600; hit++) await menu();
    expect((await menu()).status).toBe(429);
    // The table has a counter of its own, so the counter for the bare address has seen nothing but
    // this request.
    expect((await ask("/api/health")).headers.get("x-ratelimit-remaining")).toBe("119");
  });

  // Broken JSON, valid JSON that is not an object, 5,000 objects opened and never closed, and a
  // text that alone fills 64 KiB, so that the body around it is larger still. The nested one is
  // only 25,000 characters, so it is refused for its form and not for its size.
  test.each([
    ["{broken", 400, "INVALID_REQUEST"],
    ['"text"', 400, "INVALID_REQUEST"],
    ['{"a":'.repeat(5_000), 400, "INVALID_REQUEST"],
    [JSON.stringify({ shopName: "x".repeat(64 * 1024) }), 413, "PAYLOAD_TOO_LARGE"],
  ])("an unreadable body is refused with a code and no stack", async (body, status, error) => {
    const answer = await ask("/api/auth/signup", {
      method: "POST",
      body,
      headers: { "content-type": "application/json" },
    });
    expect(answer.status).toBe(status);
    // A stack trace runs over several lines, so a message without a line break cannot hold one.
    // `toEqual` also rules out any further field.
    expect(await answer.json()).toEqual({ error, message: expect.not.stringContaining("\n") });
  });
});

test("a hostile address holds up nobody", async () => {
  // About 60,000 characters that look like an address until the second `@` at the very end, which
  // is what makes a backtracking pattern try split after split. The body stays below 64 KiB, so
  // the answer is 400 and not 413. Slowness shows only by the test running past its time limit.
  const body = JSON.stringify({ identifier: `a@${"a.".repeat(30_000)}@` });
  const headers = { "content-type": "application/json" };
  expect((await ask("/api/auth/otp/send", { method: "POST", body, headers })).status).toBe(400);
});

test("without a database the health check says so", async () => {
  expect(await (await ask("/api/health")).json()).toEqual({ status: "ok", app: expect.any(String) });
  expect(await (await ask("/api/health/db")).json()).toMatchObject({
    status: "UNCONFIGURED_OR_OFFLINE",
    databaseConfigured: false,
    latencyMs: 0,
    error: "DATABASE_URL is not configured",
    mode: "LOCAL_MEMORY_FALLBACK",
  });
});

describe("the page", () => {
  // `/api/unknown` is among them because a GET that no route takes falls through to the page,
  // unless it lies under `/assets/`.
  test.each(["/", "/app", "/order/sharma/T1", "/api/unknown"])("%s shows the page, fresh every time", async (path) => {
    const answer = await ask(path);
    expect([answer.status, answer.headers.get("cache-control")]).toEqual([200, "no-cache"]);
    expect(answer.headers.get("content-security-policy")).toContain("script-src 'self' https://accounts.google.com");
    expect(await answer.text()).toBe("<html>the page</html>");
  });

  test("scripts come packed and are kept for good; one from an older build is missing and not HTML", async () => {
    const answer = await ask("/assets/app-1a2b.js", { headers: { "accept-encoding": "br" } });
    expect(answer.headers.get("content-encoding")).toBe("br");
    expect(answer.headers.get("content-type")).toContain("javascript");
    expect(answer.headers.get("cache-control")).toContain("immutable");
    // `fetch` unpacks the body by its `content-encoding`, so this also proves that the header fits
    // the bytes. The content type above has to come from the `.js` name, not from the `.br` file
    // that is really sent.
    expect(await answer.text()).toBe("run()");
    expect((await ask("/assets/app-0000.js")).status).toBe(404);
    expect((await ask("/app", { method: "POST" })).status).toBe(404);
  });
});

test("the caller's address is the right-most public one that our own proxies vouch for", () => {
  // Only the two fields that are needed to find the address; the cast stands in for the rest of a
  // request.
  const heard = (remoteAddress: string | undefined, forwarded?: string) =>
    ({ socket: { remoteAddress }, headers: { "x-forwarded-for": forwarded } }) as unknown as Request;
  const from = (...request: Parameters<typeof heard>) => clientAddress(heard(...request));
  // A phone on the shop's Wi-Fi invents as many callers as it likes.
  expect(from("192.168.1.7", "1.2.3.4")).toBe("192.168.1.7");
  expect(from("::ffff:127.0.0.1", "6.6.6.6, 192.168.1.7")).toBe("192.168.1.7");
  vi.stubEnv("TRUSTED_PROXIES", "10.0.0.0/8, 2001:db8::5");
  expect(from("::ffff:127.0.0.1", "6.6.6.6, 1.2.3.4, 10.0.0.1")).toBe("1.2.3.4");
  expect(from("2001:db8::5", "192.168.1.7, 10.0.0.1")).toBe("192.168.1.7");
  // A slip must neither stop every counter nor let the whole internet say where it calls from.
  vi.stubEnv("TRUSTED_PROXIES", "10.0.0.0/80, 10.0.0.0/, balancer");
  expect(from("5.5.5.5", "1.2.3.4")).toBe("5.5.5.5");
  vi.unstubAllEnvs();
  expect(from("5.5.5.5", "1.2.3.4")).toBe("5.5.5.5");
  expect(from("127.0.0.1", "nonsense")).toBe("127.0.0.1");
  expect(from(undefined)).toBe("unknown");
  for (const address of ["2001:db8:1:2:3::4", "2001:0db8:1:2::", "2001:db8:1:2:5:6:7:8"]) {
    // All three share their first four groups, 2001:db8:1:2, however they are written. Whoever
    // holds a whole /64 can change the rest at will, and would otherwise get a new counter each
    // time.
    expect(countedAddress(heard(address))).toBe("2001:db8:1:2::/64");
  }
});

describe("a route", () => {
  // Shaped like the error a database driver reports, and wrapped by `DrizzleQueryError` below. The
  // number in its message is there to show up if the text ever leaks into an answer.
  const databaseReport = (code: string) => Object.assign(new Error(`failed with 98260`), { code, severity: "ERROR" });
  const route = (path: string, handle: Route["handle"], more?: Partial<Route>): Route => ({
    method: "GET",
    path,
    guard: "public",
    handle,
    ...more,
  });
  // As JSON with `success` this is 1,016 characters, just past the 1,000 above which `send` packs
  // an answer; the Hindi text shows that more than ASCII survives it.
  const names = Array.from({ length: 100 }, (_, dish) => `पनीर ${dish}`);
  // `/shops/:id` stands before `/shops/current` on purpose: mounted in this order, it would take
  // the request for `current` and answer 200 instead of 201.
  const table = [
    route("/shops/:id", ({ params }) => ({ shop: params.id })),
    route("/shops/current", () => created({ shop: "current" })),
    route("/long", () => ({ names })),
    route("/refused", () => refuse(409, "DISH_OUT_OF_STOCK", "Paneer is finished.", { dish: "Paneer" })),
    route("/thrown", () => Promise.reject(new Error("Nothing to bill.")), { failureCode: "BILL_FAILED" }),
    route("/disk", () => Promise.reject(Object.assign(new Error("ENOENT /srv/x"), { syscall: "open" }))),
    route("/mistaken", () => Promise.reject(new TypeError("fetch failed"))),
    route("/taken", () => Promise.reject(new DrizzleQueryError("insert secret", ["98260"], databaseReport("23505")))),
    route("/zero", () => Promise.reject(new DrizzleQueryError("insert", ["\0"], databaseReport("22021")))),
    route("/zero-in-json", () => Promise.reject(new DrizzleQueryError("insert", [], databaseReport("22P05")))),
    route("/full", () => Promise.reject(new DrizzleQueryError("insert", [], databaseReport("53100")))),
    route("/away", () => Promise.reject(new DrizzleQueryError("select 1", [], databaseReport("57P01")))),
    route("/guarded", ({ tenant }) => ({ tenant }), { guard: { modules: ["POS_BILLING"] } }),
  ];

  test.each([
    ["/shops/current", 201, { success: true, shop: "current" }],
    ["/shops/7", 200, { success: true, shop: "7" }],
    ["/shops/7?a=1&a=2", 400, { error: "VALIDATION_ERROR", message: "The query field a must be given once." }],
    ["/long", 200, { success: true, names }],
    ["/refused", 409, { error: "DISH_OUT_OF_STOCK", message: "Paneer is finished.", dish: "Paneer" }],
    ["/thrown", 500, { error: "BILL_FAILED", message: "Nothing to bill." }],
    ["/disk", 500, { error: "SERVER_ERROR", message: "The server could not complete this. Please try again." }],
    ["/mistaken", 500, { error: "SERVER_ERROR", message: "The server could not complete this. Please try again." }],
    ["/taken", 500, { error: "SERVER_ERROR", message: "The database refused this change. Nothing was saved." }],
    ["/zero", 400, { error: "VALIDATION_ERROR", message: "A text holds a character that cannot be saved." }],
    ["/zero-in-json", 400, { error: "VALIDATION_ERROR", message: "A text holds a character that cannot be saved." }],
    ["/full", 500, { error: "SERVER_ERROR", message: expect.stringContaining("disk is full") }],
    ["/away", 503, { error: "DB_UNAVAILABLE", message: expect.stringContaining("cannot be reached") }],
    ["/guarded", 401, { error: "UNAUTHENTICATED", message: expect.any(String) }],
    ["/shops/%ff", 400, { error: "INVALID_REQUEST", message: "The request cannot be read." }],
  ])("%s answers %i", async (path, status, body) => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const app = express();
    mountRoutes(app, table);
    // Has to come after the routes, as Express hands an error only to handlers added later.
    // `/shops/%ff` needs it: the path fails to decode before the route's own `try` is entered.
    app.use(lastErrorHandler);
    const listening = app.listen(0);
    const { port } = listening.address() as { port: number };
    const answer = await fetch(`http://127.0.0.1:${port}${path}`);
    // The whole body is compared, so a query text, a parameter or a file path that slipped into an
    // answer would fail the case.
    expect([answer.status, await answer.json()]).toEqual([status, body]);
    listening.close();
  });

  test("every route of the server can be reached: none stands behind another that takes its requests", () => {
    const seen = new Set<string>();
    for (const { method, path } of inMatchingOrder(routes)) {
      // Parameter names make no difference to matching: `/shops/:id` and `/shops/:shop` both
      // become `/shops/:`, and the second would never be reached.
      const shape = `${method} ${path.replace(/:\w+/g, ":")}`;
      expect(seen, `${method} ${path} is listed twice`).not.toContain(shape);
      seen.add(shape);
    }
  });
});

test("a stopping server answers the request it has begun and takes no other; then it can start again", async () => {
  const options = { port: 0, databaseUrl: "", dataFolder: join(folder, "data"), withDuties: false };
  // The second round starts in the same process and on the same data folder, so it fails if the
  // first stop left something held.
  for (let round = 0; round < 2; round++) {
    const other = await startServer(options);
    // With this header Node's server answers 100 as soon as it has read the headers, which tells
    // the test that the request has begun while its body is still missing.
    const headers = { "content-type": "application/json", expect: "100-continue" };
    const slow = request(`${other.url}/api/auth/logout`, { method: "POST", headers });
    const answer = new Promise<IncomingMessage>((resolve, reject) => slow.on("response", resolve).on("error", reject));
    slow.flushHeaders();
    // The server has it in hand now.
    await once(slow, "continue");
    slow.write('{"bill": ');
    // Not awaited yet: the stop waits for the slow request, whose body is finished only below, so
    // waiting here would never end.
    const stopped = other.stop();
    await expect(fetch(`${other.url}/api/health`)).rejects.toThrow();
    // Completes the body to `{"bill": 1}`.
    slow.end("1}");
    expect((await answer).statusCode).toBe(200);
    // Nobody reads this body, so it is drained; left unread, it could keep the connection open and
    // `stopped` waiting.
    (await answer).resume();
    await stopped;
  }
});
