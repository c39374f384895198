import { spawnSync } from "node:child_process";
import { mkdirSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { db, disconnectDatabase, openDatabase } from "./client.ts";
import { DatabaseAddressError } from "./connection.ts";
import { isUnreachable } from "./failures.ts";
import { lockFolder } from "./folderLock.ts";
import { tenant } from "./schema.ts";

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
  await openDatabase(`pglite:${folder}/full`);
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
