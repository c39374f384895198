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

export interface Connection {
  db: Database;
  close(): Promise<void>;
}

/** An address that names no usable database; the message tells the person at the console what to do. */
export class DatabaseAddressError extends Error {}
