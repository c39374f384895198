/** What an operator starts by hand: several servers of one database, and never two that share the shops' files. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { sql } from "drizzle-orm";
import { afterAll, beforeAll, expect, test } from "vitest";
import { db, disconnectDatabase, openDatabase } from "../src/db/client.ts";
import { bringShopsAlong } from "../src/db/moveShops.ts";
import { platformAdminConfig, tenant } from "../src/db/schema.ts";
import { startPostgres } from "../src/db/testPostgres.ts";
import { groupedBy } from "../src/shared/lists.ts";

const running: ChildProcess[] = [];
let folder: string;
let postgres: Awaited<ReturnType<typeof startPostgres>>;

beforeAll(async () => {
  postgres = await startPostgres();
  folder = mkdtempSync(join(tmpdir(), "servers-"));
  mkdirSync(join(folder, "dist"));
  writeFileSync(join(folder, "dist/index.html"), "<html></html>");
});
afterAll(async () => {
  for (const server of running) {
    if (server.exitCode !== null || server.signalCode !== null) continue;
    server.kill("SIGTERM");
    await once(server, "exit");
  }
  await postgres.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** Answers what it says first: where it is to be found, or why it does not start. */
async function start(databaseUrl: string, cwd = folder, ...options: string[]): Promise<string> {
  const args = [resolve("build/server.js"), "--port", "0", ...options];
  const server = spawn(process.execPath, args, {
    cwd,
    env: { ...process.env, DATABASE_URL: databaseUrl },
  });
  running.push(server);
  return new Promise((resolve) => {
    for (const output of [server.stdout, server.stderr]) {
      output.on(
        "data",
        (text) =>
          /Open http|in use by|Moving|cannot be|Move them|have moved/.test(String(text)) && resolve(String(text)),
      );
    }
  });
}

test("servers of one database start from one folder, also at the same moment; shops' files belong to one", async () => {
  const together = await Promise.all([start(postgres.url), start(postgres.url)]);
  expect(together).toEqual([1, 2].map(() => expect.stringContaining("Open http")));
  expect(await start("")).toContain("Open http");
  expect(await start("")).toContain("in use by another running server");
});

test("the built server keeps a large book in its own database and draws the day's report beside it", async () => {
  const own = join(folder, "own");
  mkdirSync(join(own, "dist"), { recursive: true });
  const url = /Open (http\S+) /.exec(await start("pglite:postgres", own))![1]!;
  let token = "";
  const call = async (path: string, body?: object) => {
    const headers = { "Content-Type": "application/json", ...(token && { Authorization: `Bearer ${token}` }) };
    return fetch(url + path, { method: body ? "POST" : "GET", headers, body: body && JSON.stringify(body) });
  };
  const owner = { ownerName: "Asha", phone: "9826012345", email: "asha@example.in", password: "secret1" };
  const shop = { shopName: "Kesar", city: "Indore", businessCategory: "Restaurant / Cafe" };
  token = (await (await call("/api/auth/signup", { ...owner, ...shop })).json()).token;

  const createdAt = new Date().toISOString();
  const bills = Array.from({ length: 700 }, (_, at) => {
    const notes = `${"ग्राहक ".repeat(200)}${at}`;
    return { id: `b${at}`, billNumber: `K-${at}`, items: [], grossTotal: 10, cashPaid: 10, createdAt, notes };
  });
  expect((await call("/api/tenants/omni-sync", { state: { bills } })).status).toBe(200);
  const { state } = await (await call("/api/tenants/omni-sync")).json();
  expect(state.bills.map(({ notes }: { notes: string }) => notes).sort()).toEqual(
    bills.map(({ notes }) => notes).sort(),
  );
  for (let time = 0; time < 2; time++) {
    const pdf = await (await call("/api/tenants/closing-report/pdf")).text();
    expect([pdf.slice(0, 5), pdf.trimEnd().slice(-5)]).toEqual(["%PDF-", "%%EOF"]);
  }
});

test("shops move to another database whole, also after a move that was killed, and nobody starts without them", async () => {
  const own = join(folder, "moving");
  mkdirSync(join(own, "dist"), { recursive: true });
  const before = `pglite:${join(own, ".data/postgres")}`;
  await inDatabase(before, fillEveryTable);
  const left = await inDatabase(before, everyRow);
  expect(Object.values(left).every(({ rows }) => rows === 100)).toBe(true);

  const after = new URL(postgres.url);
  after.pathname = "/moved";
  await inDatabase(postgres.url, () => db.execute("create database moved"));
  expect(await start(after.href, own)).toMatch(
    /is empty, and .* holds 100 shops. Move them there: npm start -- --move/,
  );
  // The move waits between two of its tables until it is killed there, however quick the machine is.
  await inDatabase(after.href, async () => {
    await db.execute(sql`create function hold() returns trigger language plpgsql as
      'begin perform pg_advisory_xact_lock(1); return null; end'`);
    await db.execute(sql`create trigger hold before insert on session execute function hold()`);
    await db.transaction(async (tx) => {
      await tx.execute(sql`set local idle_in_transaction_session_timeout = 0`);
      await tx.execute(sql`select pg_advisory_xact_lock(1)`);
      expect(await start(after.href, own, "--move-shops")).toContain("Moving 100 shops");
      const waiting = sql`select from pg_locks where locktype = 'advisory' and not granted`;
      await expect.poll(async () => (await tx.execute(waiting)).rows.length).toBe(1);
      const killed = running.at(-1)!;
      killed.kill("SIGKILL");
      await once(killed, "exit");
    });
    await db.execute(sql`drop function hold cascade`);
  });
  expect(await inDatabase(after.href, () => db.$count(tenant))).toBe(0);

  // Not by a server: it would begin its nightly duties at once, and write down what it did.
  const move = () => inDatabase(after.href, () => bringShopsAlong(join(own, ".data/postgres"), after.href, true));
  await inDatabase(after.href, () => db.insert(platformAdminConfig).values({}));
  await expect(move()).rejects.toThrow("1 row of platform_admin_config already, which would be lost");
  await inDatabase(after.href, () => db.delete(platformAdminConfig));
  await move();
  expect(await inDatabase(after.href, everyRow)).toEqual(left);
  // As a server leaves it that was killed as soon as the shops had moved.
  renameSync(join(own, ".data/postgres/moved-to"), join(own, ".data/postgres/moving-to"));
  expect(await start("pglite:.data/postgres", own)).toContain(`may have moved to the database at ${after.host}/moved`);
  // Also not into a third database, whose name may be a slip: the shops have worked on in the second one.
  const third = new URL("/third", after);
  await inDatabase(postgres.url, () => db.execute("create database third"));
  expect(await start(third.href, own, "--move-shops")).toContain(`may have moved to the database at ${after.host}`);
  expect(await start(after.href, own)).toContain("Open http");
  for (const place of [third.href, "pglite:.data/postgres"]) {
    expect(await start(place, own, "--move-shops")).toContain(`have moved to the database at ${after.host}/moved`);
  }
  // Who went back to the folder has its newer books there: the server must not start with the others as if these had moved.
  rmSync(join(own, ".data/postgres/moved-to"));
  await expect(move()).rejects.toThrow("already, which would be lost");
});

async function inDatabase<Answer>(url: string, work: () => Promise<Answer>): Promise<Answer> {
  await openDatabase(url);
  try {
    return await work();
  } finally {
    await disconnectDatabase();
  }
}

/** A hundred rows in each table, with what is easily lost on the way: quotes, other scripts, nothing, many digits. */
async function fillEveryTable(): Promise<void> {
  const sample: Record<string, string> = {
    text: `'चाय "x", \\ (' || n`,
    ids: "'id' || n",
    boolean: "n % 2 = 0",
    integer: "n",
    bigint: "9007199254740991 - n",
    numeric: "n + 0.1",
    "double precision": "n / 3::float8",
    "timestamp with time zone": "'2026-12-31 23:59:59.123456+05:30'::timestamptz + n * interval '1 day'",
    json: `case n % 3 when 0 then 'null' else '{"b": 1.10,  "a": ["\\u0905"]}' end::json`,
    jsonb: `'{"b": 1.10, "a": null}'::jsonb`,
    ARRAY: `array[n::text]::text[]`,
    "USER-DEFINED": "'RESTAURANT'",
  };
  const { rows: columns } = await db.execute<Record<"table" | "name" | "type" | "of", string>>(sql`
    select table_name as "table", column_name as name, data_type as type, udt_name as of
    from information_schema.columns where table_schema = 'public' and is_generated = 'NEVER'`);
  const tables = groupedBy(columns, ({ table }) => table);
  const parents = ["tenant", "user", "role", "customer_emi_contract"];
  for (const table of new Set([...parents, ...tables.keys()])) {
    const values = tables.get(table)!.map(({ name, type, of }) => {
      if (of === "_float8") return "array[n / 7::float8]";
      return sample[/(^|_)id$/.test(name) ? "ids" : type]!;
    });
    const names = tables.get(table)!.map(({ name }) => `"${name}"`);
    await db.execute(
      sql.raw(`insert into "${table}" (${names}) select ${values.join(", ")} from generate_series(1, 100) n`),
    );
  }
}

async function everyRow(): Promise<Record<string, { rows: number; print: string }>> {
  const { rows } = await db.execute<{ name: string }>(
    sql`select relname as name from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace`,
  );
  const found: Record<string, { rows: number; print: string }> = {};
  await db.transaction(async (tx) => {
    await tx.execute(sql`set local timezone = 'UTC'`);
    for (const { name } of rows) {
      const print = sql`md5(string_agg(whole::text, '' order by whole::text collate "C"))`;
      const [row] = (
        await tx.execute(sql`select count(*) as rows, ${print} as print from ${sql.identifier(name)} whole`)
      ).rows;
      found[name] = row as { rows: number; print: string };
    }
  });
  return found;
}
