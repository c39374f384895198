/** What both kinds of database offer, whichever one was chosen. */
import type { PgDatabase, PgQueryResultHKT } from "drizzle-orm/pg-core";
import type * as schema from "./schema.ts";

/** Both answer hand-written statements with their rows. */
interface Rows<Row> {
  rows: Row[];
}
interface RowsResult extends PgQueryResultHKT {
  type: Rows<this["row"]>;
}

export type Database = PgDatabase<RowsResult, typeof schema>;

/** What `db.transaction(async (tx) => …)` hands over. */
export type Transaction = Parameters<Parameters<Database["transaction"]>[0]>[0];

/** A statement that is sent again and again: the server prepares it once under its name. */
export interface Statement {
  name: string;
  text: string;
}

export interface Connection {
  db: Database;
  run<Row>(statement: Statement, values: readonly unknown[]): Promise<Row[]>;
  /**
   * Hears what any server of this database notifies the channel of; without a text, messages may have been missed.
   * Absent where only this process can have the database open.
   */
  listen?(channel: string, hear: (text: string | undefined) => void): void;
  close(): Promise<void>;
}

/** An address that names no usable database; the message tells the person at the console what to do. */
export class DatabaseAddressError extends Error {}
