/** Several servers on one PostgreSQL: who does what, and who hears what. */
import pg from "pg";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { idleLinks } from "../server/whatsapp/link/keys.ts";
import { eventually } from "../shared/testEventually.ts";
import { db, disconnectDatabase, openDatabase } from "./client.ts";
import { errands } from "./errands.ts";
import { holdDuty, takeLease } from "./leases.ts";
import { onNotice, tellServers } from "./notices.ts";
import { startPostgres } from "./testPostgres.ts";

let postgres: Awaited<ReturnType<typeof startPostgres>>;
let other: pg.Client;
beforeAll(async () => {
  postgres = await startPostgres();
  await openDatabase(postgres.url);
  other = new pg.Client(postgres.url);
  await other.connect();
});
afterAll(async () => {
  await other.end();
  await disconnectDatabase();
  await postgres.stop();
});

test("a duty has one owner at a time, and the place of a silent one is taken over", async () => {
  // A lease is renewed when this test says so, and not between two of its steps on a busy machine.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const mine = await takeLease("night", "a");
  expect(mine).toBeDefined();
  expect(await takeLease("night", "b")).toBeUndefined();
  // A server that was killed; and one whose clock was a day ahead until then.
  await other.query("update duty_lease set until = now() - interval '1 second'");
  expect(await takeLease("night", "killed")).toBeDefined();
  await other.query("update duty_lease set until = now() + interval '1 day'");
  const theirs = await takeLease("night", "b");
  expect(theirs).toBeDefined();
  vi.advanceTimersByTime(5_000);
  await eventually(() => expect(mine!.lost.aborted).toBe(true));
  await mine!.release();
  expect(await takeLease("night", "c")).toBeUndefined();

  const deeds: string[] = [];
  const stop = holdDuty("night", () => {
    deeds.push("begun");
    return () => void deeds.push("ended");
  });
  expect(deeds).toEqual([]);
  await theirs!.release();
  await eventually(() => expect(deeds).toEqual(["begun"]));
  await stop();
  expect(deeds).toEqual(["begun", "ended"]);
  expect(await takeLease("night", "d")).toBeDefined();
  vi.useRealTimers();
});

test("what only another server can do is sent there, and its answer comes back", async () => {
  const atLink = errands("whatsapp", async (shop, text: string) => ({ said: `${shop} here: ${text}` }));
  expect(await atLink("anna", "hello")).toEqual({ said: "anna here: hello" });
  const lease = "insert into duty_lease values ('whatsapp anna', 'other', now() + interval '20 seconds')";
  await other.query(`listen quenvo_notices; ${lease}`);
  other.on("notification", async ({ payload = "" }) => {
    const [topic, id, owner, ...subject] = payload.split(" ");
    if (topic !== "errand-asked" || owner !== "other") return;
    const { rows } = await other.query("select request from server_errand where id = $1", [id]);
    const answer = JSON.stringify({ said: `${subject.join(" ")} there: ${rows[0].request}` });
    await other.query("update server_errand set answer = $2::json where id = $1", [id, answer]);
    await other.query("select pg_notify('quenvo_notices', 'errand-done ' || $1)", [id]);
  });
  expect(await atLink("anna", "hello")).toEqual({ said: "whatsapp anna there: hello" });
  expect((await other.query("select * from server_errand")).rows).toEqual([]);
  // That server was killed, and its clock had been a day ahead.
  await other.query("insert into shop_document (shop, area) values ('anna', 'wa_link/creds')");
  expect(await idleLinks()).toEqual([]);
  await other.query("update duty_lease set until = now() + interval '1 day'");
  expect(await idleLinks()).toEqual(["anna"]);
  expect(await atLink("anna", "hello")).toEqual({ said: "anna here: hello" });
});

test("a notice reaches every server when its change holds, and a broken line says that some may be missing", async () => {
  const heard: (string | undefined)[] = [];
  const stop = onNotice("sessions", (text) => heard.push(text));
  await other.query("select pg_notify('quenvo_notices', 'sessions u 1')");
  await eventually(() => expect(heard).toContain("u 1"));
  heard.length = 0;
  await db.transaction(async () => {
    await tellServers("sessions", "u2");
    expect(heard).toEqual(["u2"]);
  });
  await eventually(() => expect(heard).toEqual(["u2", "u2"]));
  await other.query("select pg_terminate_backend(pid) from pg_stat_activity where query like 'listen%'");
  await eventually(() => expect(heard.at(-1)).toBeUndefined());
  stop();
});
