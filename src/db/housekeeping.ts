/**
 * The embedded engine runs none of PostgreSQL's background work: without this, its folder grows with every change, and
 * a start after a power cut plays back all that was ever written. Nobody is served meanwhile, so each round does little.
 */
import { nowMs } from "../shared/clock.ts";
import { indiaOffsetMs } from "../shared/days.ts";

type Ask = <Row>(text: string, values?: readonly unknown[]) => Promise<Row[]>;

/** A new shop may bring its whole book in its first minute, and each look into it would read all of it. */
const learnEveryMs = 2_000;
/** Every tenth time it also tidies up. */
const tidyEvery = 10;
/** What a round may tidy while shops are at work. */
const smallTable = 256 * 1024 * 1024;
const isQuietHour = (): boolean => [2, 3, 4].includes(new Date(nowMs() + indiaOffsetMs).getUTCHours());

interface Untidy {
  name: string;
  size: number;
}

/** Old versions of rows, also of the long texts that stand in a table beside their own. */
const untidyTables = `
  select quote_ident(own.relname) as name, pg_total_relation_size(own.relid) as size
  from pg_stat_user_tables own
  join pg_class table_ on table_.oid = own.relid
  left join pg_stat_all_tables texts on texts.relid = table_.reltoastrelid
  where own.n_dead_tup + coalesce(texts.n_dead_tup, 0) > 50 + (own.n_live_tup + coalesce(texts.n_live_tup, 0)) / 10
  order by own.n_dead_tup + coalesce(texts.n_dead_tup, 0) desc`;

/**
 * Tables of which the engine has an old idea, or none. It would look for each record of a shop by reading that shop's
 * whole list, as if it were still as short as on the first day.
 */
const misjudgedTables = `
  select quote_ident(relname) as name from pg_stat_user_tables where n_mod_since_analyze > 100 + n_live_tup / 5`;

/** Answers the way to stop, which waits for a round that is under way. */
export function keepHouse(ask: Ask): () => Promise<void> {
  let round: Promise<unknown> | undefined;
  let rounds = 0;
  const timer = setInterval(() => {
    if (round) return;
    round = (++rounds % tidyEvery === 0 ? tidyUp(ask) : learnSizes(ask))
      .catch((error) => console.warn("[Tolvenu DB] Tidying up failed:", error))
      .finally(() => {
        round = undefined;
      });
  }, learnEveryMs);
  timer.unref();
  return async () => {
    clearInterval(timer);
    await round;
  };
}

async function learnSizes(ask: Ask): Promise<void> {
  // The engine counts changes with a delay of its own.
  await ask("select pg_stat_force_next_flush()");
  for (const { name } of await ask<{ name: string }>(misjudgedTables)) await ask(`analyze ${name}`);
}

export async function tidyUp(ask: Ask, isQuiet = isQuietHour()): Promise<void> {
  await learnSizes(ask);
  const untidy = await ask<Untidy>(untidyTables);
  const chosen = isQuiet ? untidy : untidy.filter(({ size }) => size < smallTable).slice(0, 1);
  for (const { name } of chosen) await ask(`vacuum ${name}`);
  // Often, so that little is left to write down at once, and to play back at the next start.
  await ask("checkpoint");
}
