/** PostgreSQL inside this process, its files in one folder. */
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname, resolve } from "node:path";
import type { PGlite } from "@electric-sql/pglite";
import { drizzle } from "drizzle-orm/pglite";
import { migrate } from "drizzle-orm/pglite/migrator";
import { type Connection, type Database, DatabaseAddressError } from "./connection.ts";
import { EmbeddedPostgres } from "./embeddedPostgres.ts";
import { migrations } from "./migrations.ts";
import * as schema from "./schema.ts";

export async function connectPglite(folder: string): Promise<Connection> {
  if (!folder) throw new DatabaseAddressError("DATABASE_URL names no folder: write pglite: and the folder's path.");
  const path = resolve(folder);
  const unlock = lock(path);
  try {
    if (!existsSync(path)) begin(path);
    const client = new EmbeddedPostgres(path);
    await client.start();
    const db = drizzle(client as unknown as PGlite, { schema, casing: "snake_case" });
    await migrate(db, migrations);
    return {
      db: db as unknown as Database,
      close: async () => {
        await client.close();
        unlock();
      },
    };
  } catch (error) {
    unlock();
    throw new DatabaseAddressError(`The database in ${path} cannot be opened: ${(error as Error).message}`, {
      cause: error,
    });
  }
}

/** A new database may begin as a copy of another folder, which is much faster than from nothing. */
function begin(path: string): void {
  const template = process.env.PGLITE_TEMPLATE;
  if (template) cpSync(template, path, { recursive: true });
  else mkdirSync(path, { recursive: true });
}

/** Two processes writing the same files would destroy them, so the folder belongs to one at a time. */
function lock(path: string): () => void {
  const file = `${path}.lock`;
  mkdirSync(dirname(file), { recursive: true });
  for (;;) {
    try {
      writeFileSync(file, `${process.pid} ${birthOf(process.pid)}`, { flag: "wx" });
      return () => rmSync(file, { force: true });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") {
        throw new DatabaseAddressError(`The folder ${dirname(path)} cannot be written: ${(error as Error).message}`);
      }
    }
    const [owner, birth] = readFileSync(file, "utf8").split(" ");
    if (isRunning(Number(owner)) && (!birth || birth === birthOf(Number(owner)))) {
      throw new DatabaseAddressError(
        `The database in ${path} is in use by another running server (process ${owner}). Stop it first. ` +
          `If that process is something else, delete the file ${file}.`,
      );
    }
    // Its server was killed or lost power, and its number may be another program's by now.
    rmSync(file, { force: true });
  }
}

/** When a process began, as far as this machine tells: numbers are given out again, in a container at every start. */
function birthOf(pid: number): string {
  try {
    const afterName = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ").at(-1)!;
    return `${readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim()}/${afterName.split(" ")[19]}`;
  } catch {
    return "";
  }
}

function isRunning(pid: number): boolean {
  if (!pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}
