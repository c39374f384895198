/** One running server with the built page for all journeys, with empty books in a folder that goes away. */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { TestProject } from "vitest/node";
import { startServer } from "../server.ts";
import "./setup-clock.ts";
import { setup as prepareDatabase } from "./setup-database.ts";

declare module "vitest" {
  export interface ProvidedContext {
    /** Such as `http://localhost:41234`. */
    serverUrl: string;
  }
}

export async function setup(project: TestProject): Promise<() => Promise<void>> {
  // While others change the page's sources, KEEP_PAGE=1 takes the page as it was last built.
  if (!process.env.KEEP_PAGE) execFileSync(process.execPath, ["scripts/build.mjs"], { stdio: "inherit" });
  await prepareDatabase();
  const folder = mkdtempSync(join(tmpdir(), "journeys-"));
  // Journeys bring printers of their own, on ports of this machine.
  process.env.PRINTER_HOSTS ||= "127.0.0.1";
  for (const secret of ["OTP_SECRET", "VORNAXA_MASTER_SECRET"]) process.env[secret] ||= "only for journeys";
  const databaseUrl = `pglite:${join(folder, "postgres")}`;
  const server = await startServer({ port: 0, databaseUrl, dataFolder: join(folder, "data"), withDuties: false });
  project.provide("serverUrl", server.url);
  return async () => {
    await server.stop();
    rmSync(folder, { recursive: true, force: true });
  };
}
