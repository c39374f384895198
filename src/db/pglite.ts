/** PostgreSQL inside this process, its files in one folder. A server gives it a thread of its own. */
import { accessSync, constants, cpSync, existsSync, mkdirSync, readdirSync } from "node:fs";
import { join, resolve } from "node:path";
import type { PGlite } from "@electric-sql/pglite";
import { drizzle } from "drizzle-orm/pglite";
import { migrate } from "drizzle-orm/pglite/migrator";
import { type Connection, type Database, DatabaseAddressError, type Statement } from "./connection.ts";
import { EmbeddedPostgres } from "./embeddedPostgres.ts";
import { lockFolder } from "./folderLock.ts";
import { keepHouse } from "./housekeeping.ts";
import { migrations } from "./migrations.ts";
import * as schema from "./schema.ts";
import { ThreadedPostgres } from "./threadedPostgres.ts";

export async function connectPglite(folder: string, { inOwnThread = false } = {}): Promise<Connection> {
  if (!folder) throw new DatabaseAddressError("DATABASE_URL names no folder: write pglite: and the folder's path.");
  const path = resolve(folder);
  const unlock = await lockFolder(path);
  try {
    if (!existsSync(path)) begin(path);
    const client = inOwnThread ? new ThreadedPostgres(path) : new EmbeddedPostgres(path);
    await client.start();
    const db = drizzle(client as unknown as PGlite, { schema, casing: "snake_case" });
    await migrate(db, migrations);
    const stopHousekeeping = keepHouse(async <Row>(text: string) => (await client.query<Row>(text)).rows);
    return {
      db: db as unknown as Database,
      run: async <Row>({ text }: Statement, values: readonly unknown[]) =>
        (await client.query<Row>(text, values as unknown[])).rows,
      close: async () => {
        await stopHousekeeping();
        await client.close();
        unlock();
      },
    };
  } catch (error) {
    unlock();
    const refused = refusedIn(path);
    if (refused) {
      throw new DatabaseAddressError(
        `The database in ${path} cannot be opened: this user may not use ${refused}. ` +
          "Give this user all files there, or start as the one who has them.",
        { cause: error },
      );
    }
    throw new DatabaseAddressError(
      `The database in ${path} cannot be opened (${(error as Error).message}). ` +
        `If the disk has room, its files are damaged: README.md says under "Backup and restore" how to go back to a copy.`,
      { cause: error },
    );
  }
}

/** A file that somebody else made, such as one start with `sudo`: the engine only says that it cannot begin. */
function refusedIn(path: string): string | undefined {
  try {
    for (const name of readdirSync(path, { recursive: true })) {
      accessSync(join(path, String(name)), constants.R_OK | constants.W_OK);
    }
  } catch (error) {
    return (error as NodeJS.ErrnoException).path;
  }
}

/** A new database may begin as a copy of another folder, which is much faster than from nothing. */
function begin(path: string): void {
  const template = process.env.PGLITE_TEMPLATE;
  if (template) {
    cpSync(template, path, { recursive: true });
  } else {
    console.log("Making the shops' database. Only the first start takes this long …");
    mkdirSync(path, { recursive: true });
  }
}
