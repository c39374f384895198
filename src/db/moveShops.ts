/**
 * Shops move from the database inside the server to another one, such as a PostgreSQL server's. One transaction
 * writes everything, so a move that was cut off has left nothing behind and is simply begun again.
 */
import { existsSync, readFileSync, renameSync } from "node:fs";
import { join } from "node:path";
import { sql } from "drizzle-orm";
import { writeFileWhole } from "../server/jsonFiles.ts";
import { countOf } from "../shared/words.ts";
import { db, isDatabaseConfigured } from "./client.ts";
import { type Database, DatabaseAddressError, type Transaction } from "./connection.ts";
import { connectPglite } from "./pglite.ts";
import { whereabouts } from "./postgres.ts";
import { tenant, user } from "./schema.ts";

/**
 * An operator who names another database would find it empty and every owner locked out, while the shops still lie in
 * the folder of before. So the server brings them along when it is told to, and does not start without them otherwise.
 */
export async function bringShopsAlong(folder: string, address: string, isToldTo: boolean): Promise<void> {
  if (!isDatabaseConfigured || !existsSync(join(folder, "PG_VERSION"))) return;
  const [begun, done] = marksIn(folder);
  const isBegunHere = existsSync(begun) && readFileSync(begun, "utf8") === whereabouts(address);
  if (!(await isEmpty(db))) {
    if (isBegunHere) renameSync(begun, done);
    if (!isToldTo) return;
    if (existsSync(done)) {
      console.log(`The shops have moved already, to the database at ${readFileSync(done, "utf8")}.`);
      return;
    }
  }
  // A move that was cut off goes on, but only to the same place: the shops may have arrived there.
  if (!isBegunHere) refuseLeftShops(folder);
  const before = await connectPglite(folder);
  try {
    const shops = await before.db.$count(tenant);
    if (shops === 0 && (await isEmpty(before.db))) return;
    if (!isToldTo) {
      throw new DatabaseAddressError(
        `The database that DATABASE_URL names is empty, and ${folder} holds ${countOf(shops, "shop")}. Move them there: ` +
          `npm start -- --move-shops\nTo begin without them, put that folder somewhere else first.`,
      );
    }
    console.log(`Moving ${countOf(shops, "shop")} out of ${folder} …`);
    const rows = await moveShops(before.db, db, () => writeFileWhole(begun, whereabouts(address)));
    renameSync(begun, done);
    console.log(`${countOf(shops, "shop")} moved; all ${rows} records were counted again. ${folder} stays as it is.`);
  } finally {
    await before.close();
  }
}

/** The first is there before the shops have moved: a server that is killed, or whose disk is full, could not say it after. */
const marksIn = (folder: string) => [join(folder, "moving-to"), join(folder, "moved-to")] as const;

/** Started without the setting, or with a slip in it, a server would go on with the books of before the move. */
export function refuseLeftShops(folder: string): void {
  const [begun, done] = marksIn(folder);
  const mark = [done, begun].find(existsSync);
  if (!mark) return;
  const have = mark === done ? "have" : "may have";
  throw new DatabaseAddressError(
    `The shops of ${folder} ${have} moved to the database at ${readFileSync(mark, "utf8")}. Name it in DATABASE_URL.\n` +
      `To go back to the shops as they were before, delete ${mark} first.`,
  );
}

const isEmpty = async (database: Database | Transaction) =>
  (await database.$count(tenant)) === 0 && (await database.$count(user)) === 0;

/** What a server without shops writes for itself: who does the nightly work, wrong passwords, its own release. */
const ownRows: Record<string, number> = {
  duty_lease: Number.POSITIVE_INFINITY,
  server_errand: Number.POSITIVE_INFINITY,
  secret_try: Number.POSITIVE_INFINITY,
  software_release: 1,
};

const rowsAtOnce = 200;

/**
 * Answers how many rows there are; both databases have the same tables, brought up to date when they were opened.
 * What comes last can still undo the move by failing.
 */
async function moveShops(from: Database, to: Database, last: () => Promise<void>): Promise<number> {
  return from.transaction((before) =>
    to.transaction(async (after) => {
      const tables = await tablesInOrder(after);
      const all = sql.join(
        tables.map(({ name }) => sql.identifier(name)),
        sql`, `,
      );
      // Two servers may be told to at the same moment, and a third one may take an enquiry.
      await after.execute(sql`lock table ${all} in access exclusive mode`);
      for (const { name } of tables) {
        const rows = await rowsIn(after, name);
        if (rows <= (ownRows[name] ?? 0)) continue;
        throw new DatabaseAddressError(
          `Nothing was moved: the database holds ${countOf(rows, "row")} of ${name} already, which would be lost. ` +
            "Name an empty one in DATABASE_URL, or start without --move-shops.",
        );
      }
      await after.execute(sql`truncate ${all}`);
      let moved = 0;
      for (const table of tables) moved += await moveTable(before, after, table);
      await last();
      return moved;
    }),
  );
}

interface Table {
  name: string;
  /** Without those that the database works out itself. */
  columns: string[];
  /** Tables whose rows must be there first. */
  parents: string[];
}

async function tablesInOrder(database: Transaction): Promise<Table[]> {
  const { rows } = await database.execute<Table & Record<string, unknown>>(sql`
    select relname as name,
      (select json_agg(attname order by attnum) from pg_attribute
        where attrelid = pg_class.oid and attnum > 0 and not attisdropped and attgenerated = '') as columns,
      (select coalesce(json_agg(confrelid::regclass::text), '[]') from pg_constraint
        where conrelid = pg_class.oid and contype = 'f') as parents
    from pg_class where relkind = 'r' and relnamespace = 'public'::regnamespace`);
  const ordered: Table[] = [];
  const add = (table: Table) => {
    if (ordered.includes(table)) return;
    for (const parent of table.parents) add(rows.find(({ name }) => name === parent.replaceAll('"', ""))!);
    ordered.push(table);
  };
  for (const table of rows) add(table);
  return ordered;
}

/** Each row travels as the text that PostgreSQL itself writes and reads, so that nothing of it is rounded. */
async function moveTable(before: Transaction, after: Transaction, { name, columns }: Table): Promise<number> {
  const table = sql.identifier(name);
  const fields = sql.join(
    columns.map((column) => sql.identifier(column)),
    sql`, `,
  );
  const values = sql.join(
    columns.map((column) => sql`(whole).${sql.identifier(column)}`),
    sql`, `,
  );
  await before.execute(sql`declare leaving cursor for select whole::text as line from ${table} whole`);
  for (;;) {
    const { rows } = await before.execute<{ line: string }>(sql.raw(`fetch ${rowsAtOnce} from leaving`));
    if (rows.length === 0) break;
    const lines = sql.param(rows.map(({ line }) => line));
    // The offset keeps the database from reading a line again for each of its fields.
    await after.execute(sql`insert into ${table} (${fields}) select ${values}
      from (select line::${table} as whole from unnest(${lines}::text[]) line offset 0) lines`);
  }
  await before.execute(sql`close leaving`);
  const [left, arrived] = await Promise.all([before, after].map((each) => rowsIn(each, name)));
  if (left !== arrived) throw new Error(`Of ${left} rows of ${name} ${arrived} arrived; nothing was moved.`);
  return arrived!;
}

const rowsIn = async (database: Transaction, name: string) =>
  Number((await database.execute(sql`select count(*) as rows from ${sql.identifier(name)}`)).rows[0]!.rows);
