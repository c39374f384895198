import { spawnSync } from "node:child_process";
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import { inspect } from "node:util";
import pg from "pg";
import { afterAll, expect, test } from "vitest";
import { db, disconnectDatabase, openDatabase, run } from "./client.ts";
import { DatabaseAddressError } from "./connection.ts";
import { isTaken, isUnreachable } from "./failures.ts";
import { lockFolder } from "./folderLock.ts";
import { tenant } from "./schema.ts";
import { startPostgres } from "./testPostgres.ts";

const folder = mkdtempSync(join(tmpdir(), "client-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("what was saved is there again, and a folder that another server uses stays untouched", async () => {
  const address = `pglite:${folder}/books`;
  await openDatabase(address);
  await db.insert(tenant).values({ slug: "dukan", legalName: "Dukan", tradeName: "Dukan" });
  const [flushing] = (await db.execute("show fsync")).rows;
  expect(flushing).toEqual({ fsync: "on" });
  await disconnectDatabase();

  const unlock = await lockFolder(`${folder}/books`);
  await expect(openDatabase(address)).rejects.toThrow(`in use by another running server (process ${process.pid})`);
  unlock();
  // What a power cut leaves behind locks nobody out.
  const diesListening = `net.createServer().listen("${folder}/books.lock-1-dead", () => process.kill(process.pid, "SIGKILL"))`;
  expect(spawnSync(process.execPath, ["-e", diesListening]).signal).toBe("SIGKILL");
  await openDatabase(address);
  expect(await db.$count(tenant)).toBe(1);
  await disconnectDatabase();
  expect(readdirSync(folder)).toEqual(["books"]);
});

test("of servers that start at the same moment one gets the folder", async () => {
  const starts = await Promise.allSettled([1, 2, 3].map(() => lockFolder(`${folder}/together`)));
  expect(starts.map(({ status }) => status).sort()).toEqual(["fulfilled", "rejected", "rejected"]);
});

test("a database that could not write its log goes on as soon as it can", async () => {
  await openDatabase(`pglite:${folder}/full`, { inOwnThread: true });
  await db.insert(tenant).values({ slug: "dukan", legalName: "Dukan", tradeName: "Dukan" });
  // The next piece of the log is begun under this name.
  const inTheWay = `${folder}/full/pg_wal/xlogtemp.42`;
  mkdirSync(inTheWay);
  const fillLog = db.transaction((tx) => tx.execute("select pg_logical_emit_message(true, '', repeat('x', 17000000))"));
  expect(isUnreachable(await fillLog.catch((error) => error))).toBe(true);
  rmSync(inTheWay, { recursive: true });
  expect(await db.$count(tenant)).toBe(1);
  await disconnectDatabase();
});

test("a connection that breaks between two statements of a transaction fails that one, and not the server", async () => {
  const postgres = await startPostgres();
  await openDatabase(postgres.url);
  const other = new pg.Client(postgres.url);
  await other.connect();
  const cutOff = db.transaction(async (tx) => {
    await tx.execute("select 1");
    await other.query("select pg_terminate_backend(pid) from pg_stat_activity where state = 'idle in transaction'");
    await setTimeout(100);
    await tx.execute("select 1");
  });
  expect(isUnreachable(await cutOff.catch((error) => error))).toBe(true);
  expect(await db.$count(tenant)).toBe(0);
  // One that loses its power leaves the others waiting no longer than this.
  const [patience] = (await db.execute("show idle_in_transaction_session_timeout")).rows;
  expect(patience).toEqual({ idle_in_transaction_session_timeout: "1min" });
  await other.end();
  await disconnectDatabase();
  await postgres.stop();
});

test("a database in its own thread answers as one in the server's", async () => {
  const answers: unknown[] = [];
  for (const inOwnThread of [false, true]) {
    await openDatabase(`pglite:${folder}/thread-${inOwnThread}`, { inOwnThread });
    const dukan = { id: "t1", slug: "dukan", legalName: "Dukan", tradeName: "Dukan", createdAt: new Date(0) };
    await db.insert(tenant).values(dukan);
    const taken = await db
      .insert(tenant)
      .values(dukan)
      .catch((error) => error);
    // A log that shows the failure holds nothing of what the shop wrote.
    expect(inspect({ error: taken })).toMatch(/^(?!.*Dukan).*duplicate key/s);
    const givenUp = db.transaction(async (tx) => {
      await tx.insert(tenant).values({ ...dukan, id: "t2", slug: "lost" });
      throw new Error("Changed my mind");
    });
    // Whoever asks outside waits until the transaction is over, and sees nothing of what it took back.
    const [message, count] = await Promise.all([givenUp.catch((error) => error.message), db.$count(tenant)]);
    await db.transaction(async (tx) => {
      await tx.insert(tenant).values({ ...dukan, id: "t3", slug: "kept" });
      const inner = tx.transaction((deeper) => deeper.insert(tenant).values(dukan));
      await inner.catch(() => undefined);
    });
    const statement =
      "select $1::json as json, $2::timestamptz as at, 2::int8 as big, 1.5::numeric as sum, null as none";
    answers.push({
      isTaken: isTaken(taken, "tenant_pkey"),
      message,
      count,
      rows: await db.select().from(tenant).orderBy(tenant.id),
      run: await run({ name: "", text: statement }, [{ a: [1, "२"] }, new Date(5)]),
      executed: (await db.execute("select '[1]'::jsonb as list, now() > '2020-01-01' as later")).rows,
    });
    await disconnectDatabase();
  }
  const [here, there] = answers as { isTaken: boolean; rows: unknown[] }[];
  expect(here).toMatchObject({
    isTaken: true,
    message: "Changed my mind",
    count: 1,
    rows: [{ id: "t1" }, { id: "t3" }],
  });
  expect(there).toEqual(here);
});

test.each([
  ["mysql://host/shop", "must begin with postgres:// (a PostgreSQL server) or pglite:"],
  ["pglite:", "names no folder"],
  ["postgres://user:secret#1@host/shop", "In its password write"],
  ["postgres://user:secret@nowhere.invalid/shop", "The database at nowhere.invalid/shop cannot be used"],
])("%s is refused with a sentence that holds no password", async (address, sentence) => {
  const refusal = await openDatabase(address).catch((error) => error);
  expect(refusal).toBeInstanceOf(DatabaseAddressError);
  expect(refusal.message).toContain(sentence);
  expect(refusal.message).not.toContain("secret");
});
