/**
 * How often secrets were tried, as all servers of one database count it together; without one, this process alone.
 * A try that is still being checked takes room like a wrong one, so that many at once get no more than many in a row.
 */
import { eq, inArray, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { secretTry } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";

export const tenMinutes = 10 * 60 * 1000;
/** Nothing is counted for longer. */
const longest = 24 * 60 * 60 * 1000;
/** What is open longer was being checked by a server that died. */
const openForMs = 60_000;

/** How many wrong tries each key allows. */
export type Limits = Readonly<Record<string, number>>;

export interface TakenTry {
  keys: string[];
  mark: number;
}
/** A key without room. Without `retryAt` it depends on how open tries end; with it, nothing is free before that time. */
export interface Full {
  key: string;
  retryAt?: number;
}

interface Tries {
  key: string;
  failed: number[];
  open: number[];
}

/** Takes room under all of the keys, or under none. */
export async function takeTry(limits: Limits, countForMs = tenMinutes): Promise<TakenTry | Full> {
  // No two tries of one moment are the same entry.
  const mark = nowMs() + Math.random();
  const wanted = Object.keys(limits);
  const keys = isDatabaseConfigured
    ? await takeInDatabase(limits, mark, countForMs)
    : wanted.filter(takeInMemory(limits, mark, countForMs));
  const key = wanted.find((each) => !keys.includes(each));
  if (!key) return { keys, mark };
  if (keys.length > 0) await settleTries([{ keys, mark }], false);
  const failed = await failedUnder(key, countForMs);
  return failed.length < limits[key]! ? { key } : { key, retryAt: Math.min(...failed) + countForMs };
}

/** Whether anything was counted under the key. */
export const wasTried = async (key: string, withinMs: number): Promise<boolean> =>
  (await failedUnder(key, withinMs)).length > 0;

async function failedUnder(key: string, countForMs: number): Promise<number[]> {
  const [tries] = isDatabaseConfigured
    ? await db.select().from(secretTry).where(eq(secretTry.key, key))
    : [inMemory.get(key)];
  return recent(tries ?? { key, failed: [], open: [] }, countForMs).failed;
}

/** Says how tries ended. */
export async function settleTries(taken: readonly TakenTry[], isWrong: boolean): Promise<void> {
  const marks = taken.map(({ mark }) => mark);
  const keys = taken.flatMap((each) => each.keys);
  if (keys.length === 0) return;
  const failedAt = isWrong ? [nowMs() + Math.random()] : [];
  if (isDatabaseConfigured) {
    const open = sql.raw(`array(select at from unnest(open) at where at not in (${marks.join()}))`);
    const failed = sql.raw(`failed || array[${failedAt.join()}]::float8[]`);
    await db.update(secretTry).set({ open, failed }).where(inArray(secretTry.key, keys));
    return;
  }
  for (const key of keys) {
    const tries = inMemory.get(key);
    if (!tries) continue;
    const open = tries.open.filter((mark) => !marks.includes(mark));
    inMemory.set(key, { key, open, failed: [...tries.failed, ...failedAt] });
  }
}

/** Takes away what was counted under the key, and under all that continue it after a blank. */
export async function forgetTries(key: string): Promise<void> {
  for (const each of inMemory.keys()) if (each === key || each.startsWith(`${key} `)) inMemory.delete(each);
  if (!isDatabaseConfigured) return;
  await db.delete(secretTry).where(sql`${secretTry.key} = ${key} or starts_with(${secretTry.key}, ${`${key} `})`);
}

/** Tests begin with nobody under suspicion. */
export async function forgetAllTries(): Promise<void> {
  inMemory.clear();
  if (isDatabaseConfigured) await db.delete(secretTry);
}

const inMemory = new Map<string, Tries>();

/** A time far ahead comes from a clock that has been set back since. */
const isWithin = (ms: number) => (at: number) => Math.abs(nowMs() - at) < ms;
const recent = ({ key, failed, open }: Tries, countForMs: number): Tries => ({
  key,
  failed: failed.filter(isWithin(countForMs)),
  open: open.filter(isWithin(openForMs)),
});

const takeInMemory = (limits: Limits, mark: number, countForMs: number) => (key: string) => {
  if (inMemory.size > 10_000) {
    for (const [each, { failed, open }] of inMemory) {
      if (![...failed, ...open].some(isWithin(longest))) inMemory.delete(each);
    }
  }
  const tries = recent(inMemory.get(key) ?? { key, failed: [], open: [] }, countForMs);
  if (tries.failed.length + tries.open.length >= limits[key]!) return false;
  inMemory.set(key, { ...tries, open: [...tries.open, mark] });
  return true;
};

/** One statement, so that two servers never give out the same room. Rows come in one order, or two might wait for each other. */
async function takeInDatabase(limits: Limits, mark: number, countForMs: number): Promise<string[]> {
  const now = nowMs();
  const until = new Date(now + countForMs).toISOString();
  const within = (column: "failed" | "open", ms: number) =>
    sql.raw(`array(select at from unnest(t.${column}) at where abs(${now} - at) < ${ms})`);
  const failed = within("failed", countForMs);
  const open = within("open", openForMs);
  const keys = Object.keys(limits).sort();
  const rows = keys.map((key) => sql`(${key}, '{}'::float8[], array[${mark}]::float8[], ${until}::timestamptz)`);
  const limit = sql.join(
    keys.map((key) => sql`when ${key} then ${limits[key]}::int`),
    sql` `,
  );
  const taken = await db.execute<{ key: string }>(sql`
    insert into ${secretTry} as t (key, failed, open, until) values ${sql.join(rows, sql`, `)}
    on conflict (key) do update set failed = ${failed}, open = ${open} || excluded.open, until = excluded.until
    where cardinality(${failed}) + cardinality(${open}) < case t.key ${limit} end
    returning key`);
  // Now and then is enough to keep the table small.
  if (Math.random() < 0.02) {
    await db.delete(secretTry).where(sql`${secretTry.until} < ${new Date(now).toISOString()}::timestamptz`);
  }
  return taken.rows.map(({ key }) => key);
}
