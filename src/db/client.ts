/**
 * The one database of the process. `DATABASE_URL` chooses it: `postgres://…` a server, `pglite:<folder>` PostgreSQL
 * inside this process, nothing at all: no database, and the routes keep what they can in memory.
 */
import { AsyncLocalStorage } from "node:async_hooks";
import { type Connection, type Database, DatabaseAddressError, type Statement } from "./connection.ts";
import { diskFull, isOutOfRoom, reportOf } from "./failures.ts";
import { connectPglite } from "./pglite.ts";
import { connectPostgres } from "./postgres.ts";

export type { Database, Transaction } from "./connection.ts";

/** True from `openDatabase` with an address until it is closed, also while that database cannot be reached. */
export let isDatabaseConfigured = false;

/**
 * The open database. Inside `db.transaction(…)` it is that transaction, so that everything called from there
 * belongs to it and nothing waits for a second connection.
 */
export const db: Database = new Proxy({} as Database, {
  get(_, name) {
    const target = transactions.getStore() ?? opened;
    if (!target) throw new Error("No database is open. Ask isDatabaseConfigured first.");
    if (name === "transaction") return transact(target);
    const member = Reflect.get(target, name);
    return typeof member === "function" ? member.bind(target) : member;
  },
});

export const isInTransaction = (): boolean => transactions.getStore() !== undefined;

const transactions = new AsyncLocalStorage<Database>();
const transact =
  (target: Database): Database["transaction"] =>
  (work, settings) =>
    target.transaction((tx) => transactions.run(tx as unknown as Database, () => work(tx)), settings);

/** The short way for what is asked hundreds of times a second; it belongs to no transaction. */
export function run<Row>(statement: Statement, values: readonly unknown[]): Promise<Row[]> {
  if (!connection) throw new Error("No database is open. Ask isDatabaseConfigured first.");
  if (isInTransaction()) throw new Error(`The statement ${statement.name} must not wait inside a transaction.`);
  return connection.run<Row>(statement, values);
}

/** Called with each database that is opened, for what has to listen to it. */
export function onDatabaseOpened(begin: (connection: Connection) => void): void {
  beginners.push(begin);
}
const beginners: ((connection: Connection) => void)[] = [];

let connection: Connection | undefined;
let opened: Database | undefined;
let open: { url: string; users: number; connection: Promise<Connection> | null } | undefined;

interface Settings {
  /** Gives an embedded database its own thread. Without one it opens sooner, which is what a test wants. */
  inOwnThread?: boolean;
}

/**
 * Opens the database and brings its tables up to date. Several servers of one process share it;
 * an address that cannot be used throws a `DatabaseAddressError` with a sentence for the person who set it.
 */
export async function openDatabase(url = process.env.DATABASE_URL ?? "", settings: Settings = {}): Promise<void> {
  const address = url.trim();
  if (open && open.url !== address) throw new Error("This process already has another database open.");
  if (!open) {
    open = { url: address, users: 0, connection: address ? connect(address, settings) : null };
    if (!address) console.warn(memoryWarning);
  }
  const mine = open;
  mine.users++;
  try {
    const made = (await mine.connection) ?? undefined;
    if (made && made !== connection) for (const begin of beginners) begin(made);
    connection = made;
    opened = made?.db;
    isDatabaseConfigured = opened !== undefined;
  } catch (error) {
    open = undefined;
    throw error;
  }
}

const memoryWarning =
  "[Tolvenu DB] WARNING: DATABASE_URL environment variable is not defined or empty. " +
  "The system will initialize in fallback offline/in-memory mode for development.";

/** Closes it when its last user has gone; a failure is logged and never reaches the caller. */
export async function disconnectDatabase(): Promise<void> {
  if (!open || --open.users > 0) return;
  const closing = open.connection;
  open = undefined;
  isDatabaseConfigured = false;
  opened = undefined;
  connection = undefined;
  try {
    await (await closing)?.close();
  } catch (error) {
    console.error("[Tolvenu DB] Error during database disconnection:", error);
  }
}

export async function checkDatabaseConnection(): Promise<{ isConnected: boolean; latencyMs: number; error?: string }> {
  if (!isDatabaseConfigured) return { isConnected: false, latencyMs: 0, error: "DATABASE_URL is not configured" };
  const began = performance.now();
  const latencyMs = () => Math.round(performance.now() - began);
  try {
    await db.execute("SELECT 1 as ping");
    const ping = { isConnected: true, latencyMs: latencyMs() };
    return (await hasRoom()) ? ping : { ...ping, error: diskFull };
  } catch (error) {
    return { isConnected: false, latencyMs: latencyMs(), error: reportOf(error).message || "Database ping failed" };
  }
}

/**
 * On a full disk reading goes on working, and so do small changes. A sort that its memory can't hold writes half a
 * megabyte beside the tables, and changes nothing.
 */
async function hasRoom(): Promise<boolean> {
  const long = "select repeat('x', 1000) || n from generate_series(1, 500) n order by 1";
  try {
    await db.transaction(async (tx) => {
      await tx.execute("set local work_mem = '64kB'");
      await tx.execute(`select count(*) from (${long}) sorted`);
    });
    return true;
  } catch (error) {
    return !isOutOfRoom(error);
  }
}

function connect(address: string, settings: Settings): Promise<Connection> {
  if (address.startsWith("pglite:")) return connectPglite(address.slice("pglite:".length), settings);
  if (/^postgres(ql)?:\/\//.test(address)) return connectPostgres(address);
  return Promise.reject(
    new DatabaseAddressError(
      "DATABASE_URL must begin with postgres:// (a PostgreSQL server) or pglite: (a folder of this machine).",
    ),
  );
}
