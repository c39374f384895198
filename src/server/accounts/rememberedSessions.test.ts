import pg from "pg";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { startPostgres } from "../../db/testPostgres.ts";
import { hire, openShop } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let database: Awaited<ReturnType<typeof startPostgres>>;
let server: TestServer;
/** Stands for a second server: another connection to the same database. */
let other: pg.Client;

beforeAll(async () => {
  vi.spyOn(console, "log").mockImplementation(() => {});
  database = await startPostgres();
  server = await startTestServer({ database: database.url });
  other = new pg.Client(database.url);
  await other.connect();
});
afterAll(async () => {
  await other.end();
  await server.stop();
  await database.stop();
});

test("a worker who is dismissed on another server is out on this one, and wrong PINs count on both", async () => {
  const owner = await openShop(server);
  const identifier = "9827060001";
  const worker = await hire(server, owner, "CASHIER", { identifier });
  const works = async () => (await server.call("GET /api/tenants/staff", undefined, worker)).status;
  expect(await works()).toBe(200);
  await other.query("begin");
  await other.query("update tenant_member set status = 'SUSPENDED' where id = $1", [worker.memberId]);
  await other.query("select pg_notify('quenvo_notices', $1)", [`accounts ${worker.userId}`]);
  await other.query("commit");
  await expect.poll(works).toBe(403);

  const key = `place ${worker.userId} ${owner.shop} 127.0.0.1`;
  const tries = Array.from({ length: 10 }, () => Date.now());
  await other.query("delete from secret_try");
  const until = new Date(Date.now() + 600_000);
  await other.query("insert into secret_try values ($1, $2, '{}', $3)", [key, tries, until]);
  const refused = await server.call("POST /api/auth/staff-login", { identifier, pin: "4711" });
  expect(refused.body.error).toBe("TOO_MANY_ATTEMPTS");
});

test("whoever signs in again and again fills no table, and the till that is in use stays signed in", async () => {
  const owner = await openShop(server, { phone: "9827060009" });
  await other.query(
    `insert into session (id, user_id, tenant_id, token_hash, expires_at)
      select 's' || at, $1, $2, 's' || at, now() + interval '1 day' from generate_series(1, 1100) at`,
    [owner.userId, owner.shop],
  );
  await other.query(
    "insert into known_device (user_id, device) select $1, 'd' || at from generate_series(1, 1100) at",
    [owner.userId],
  );
  const headers = { "x-device-key": "the-till-of-this-test-only" };
  const login = { identifier: "9827060009", password: "secret1" };
  expect((await server.call("POST /api/auth/password-login", login, { headers })).status).toBe(200);
  const countOf = async (table: string) =>
    (await other.query(`select count(*)::int as count from ${table} where user_id = $1`, [owner.userId])).rows[0].count;
  expect([await countOf("session"), await countOf("known_device")]).toEqual([1000, 1000]);
  expect((await server.call("GET /api/auth/me", undefined, owner)).status).toBe(200);
});

test("who is signed in while the database is away is told to wait, and nobody is told to sign in again", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const owner = await openShop(server);
  other.on("error", () => {});
  await database.stop();
  const answers = ["GET /api/tenants/staff", "GET /api/auth/me"].map((route) => server.call(route, undefined, owner));
  expect((await Promise.all(answers)).map(({ body }) => body.error)).toEqual(["DB_UNAVAILABLE", "DB_UNAVAILABLE"]);
  expect((await server.call("GET /api/tenants/staff")).status).toBe(401);
});
