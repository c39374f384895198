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
async function start(databaseUrl: string): Promise<string> {
  const server = spawn(process.execPath, [resolve("build/server.js"), "--port", String(await freePort())], {
    cwd: folder,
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
