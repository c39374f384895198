/** A PostgreSQL server, reached through a pool of connections. */
import { setTimeout as pause } from "node:timers/promises";
import { drizzle } from "drizzle-orm/node-postgres";
import { migrate } from "drizzle-orm/node-postgres/migrator";
import pg from "pg";
import { type Connection, type Database, DatabaseAddressError, type Statement } from "./connection.ts";
import { DatabaseUnreachable } from "./failures.ts";
import { migrations } from "./migrations.ts";
import * as schema from "./schema.ts";

// Counts and sums of hand-written statements are numbers too, as the tables' own columns are.
pg.types.setTypeParser(pg.types.builtins.INT8, Number);
pg.types.setTypeParser(pg.types.builtins.NUMERIC, Number);

/** Any fixed number: servers that start at the same moment take turns with the migrations. */
const migrationLock = 7_264_001;
/** After a power cut the database may need longer to come up than this server. */
const patienceMs = 10_000;

export async function connectPostgres(address: string): Promise<Connection> {
  if (!URL.canParse(address)) {
    const hint = "In its password write / as %2F, # as %23 and ? as %3F.";
    throw new DatabaseAddressError(`DATABASE_URL cannot be read as the address of a PostgreSQL server. ${hint}`);
  }
  const pool = new Pool({ connectionString: address, connectionTimeoutMillis: 5_000, onConnect: makeReady });
  // Without a listener a connection that breaks while idle would end the process.
  pool.on("error", (error) => console.warn("[Tolvenu DB] A database connection broke:", error.message));
  try {
    await migrateInTurn(pool);
  } catch (error) {
    await pool.end();
    const cause = (error as Error).cause ?? error;
    throw new DatabaseAddressError(
      `The database at ${whereabouts(address)} cannot be used: ${reasonOf(cause)}. Check DATABASE_URL.`,
      { cause },
    );
  }
  const db = drizzle(pool, { schema, casing: "snake_case" });
  const ears: Ear[] = [];
  return {
    db: db as unknown as Database,
    run: async <Row>(statement: Statement, values: readonly unknown[]) => {
      try {
        return (await pool.query({ ...statement, values: values as unknown[] })).rows as Row[];
      } catch (error) {
        // What the database itself refuses says how bad it is; everything else is a connection that broke.
        if (error instanceof Error && "severity" in error) throw error;
        throw new DatabaseUnreachable("No connection to the database.", { cause: error });
      }
    },
    listen: (channel, hear) => void ears.push(new Ear(address, channel, hear)),
    close: async () => {
      await Promise.all(ears.map((ear) => ear.close()));
      await pool.end();
    },
  };
}

async function makeReady(client: pg.ClientBase): Promise<void> {
  // Nor may one end it that breaks between two statements of a transaction; the next one says so.
  client.on("error", () => undefined);
  // A server that lost its power says no goodbye, and what it had locked would stay so for two hours.
  await client.query("set idle_in_transaction_session_timeout = '1min'");
}

const listenAgainMs = 1_000;

/** A connection of its own that only listens, and is made anew when it breaks. */
class Ear {
  private client?: pg.Client;
  private timer?: NodeJS.Timeout;
  private isClosed = false;

  constructor(
    private readonly address: string,
    private readonly channel: string,
    private readonly hear: (text: string | undefined) => void,
  ) {
    void this.open();
  }

  private async open(): Promise<void> {
    const client = new pg.Client({ connectionString: this.address, keepAlive: true });
    this.client = client;
    const openAgain = () => {
      if (this.isClosed || this.client !== client) return;
      this.client = undefined;
      this.timer = setTimeout(() => void this.open(), listenAgainMs).unref();
      void client.end().catch(() => undefined);
    };
    client.on("error", openAgain);
    client.on("end", openAgain);
    client.on("notification", ({ payload }) => this.hear(payload));
    try {
      await client.connect();
      await client.query(`listen "${this.channel}"`);
      this.hear(undefined);
    } catch {
      openAgain();
    }
  }

  async close(): Promise<void> {
    this.isClosed = true;
    clearTimeout(this.timer);
    await this.client?.end().catch(() => undefined);
  }
}

/** Says which failures are the connection's own, so that a route can ask for patience instead of showing a fault. */
class Pool extends pg.Pool {
  override connect(): Promise<pg.PoolClient>;
  override connect(callback: Parameters<pg.Pool["connect"]>[0]): void;
  override connect(callback?: Parameters<pg.Pool["connect"]>[0]): Promise<pg.PoolClient> | undefined {
    if (callback) {
      super.connect(callback);
      return;
    }
    return super.connect().catch((cause) => {
      throw new DatabaseUnreachable("No connection to the database.", { cause });
    });
  }
}

async function migrateInTurn(pool: pg.Pool): Promise<void> {
  const connection = await firstConnection(pool);
  try {
    await connection.query("select pg_advisory_lock($1)", [migrationLock]);
    await migrate(drizzle(connection, { schema, casing: "snake_case" }), migrations);
  } finally {
    // Closing the connection gives the lock back, also after a failure.
    connection.release(true);
  }
}

async function firstConnection(pool: pg.Pool): Promise<pg.PoolClient> {
  for (const began = performance.now(); ; await pause(500)) {
    try {
      return await pool.connect();
    } catch (error) {
      const { code } = (error as Error).cause as NodeJS.ErrnoException;
      const mayStillCome = code === "ECONNREFUSED" || code === "57P03";
      if (!mayStillCome || performance.now() - began > patienceMs) throw error;
    }
  }
}

/** Host, port and name; never the password. */
export function whereabouts(address: string): string {
  const { host, pathname } = new URL(address);
  return `${host}${pathname}`;
}

function reasonOf(error: unknown): string {
  const { message, code } = error as NodeJS.ErrnoException;
  return message || code || "no answer";
}
