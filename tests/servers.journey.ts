/** What an operator starts by hand: several servers of one database, and never two that share the shops' files. */
import { type ChildProcess, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { afterAll, beforeAll, expect, test } from "vitest";
import { freePort, startPostgres } from "../src/db/testPostgres.ts";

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
    if (server.exitCode !== null) continue;
    server.kill("SIGTERM");
    await once(server, "exit");
  }
  await postgres.stop();
  rmSync(folder, { recursive: true, force: true });
});

/** Answers what it says first: where it is to be found, or why it does not start. */
async function start(databaseUrl: string, cwd = folder): Promise<string> {
  const server = spawn(process.execPath, [resolve("build/server.js"), "--port", String(await freePort())], {
    cwd,
    env: { ...process.env, DATABASE_URL: databaseUrl },
  });
  running.push(server);
  return new Promise((resolve) => {
    for (const output of [server.stdout, server.stderr]) {
      output.on("data", (text) => /Open http|in use by/.test(String(text)) && resolve(String(text)));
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
