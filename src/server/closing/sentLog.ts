/**
 * Whose report of which night went out. A shop's night is taken before its sending begins, so that neither a restart
 * nor a second server sends it twice; where nobody received anything it is given back, for three tries in all.
 * They lie so far apart that a mail server may be away for a while.
 */
import { and, eq, lt, lte, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { closingReport } from "../../db/schema.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { dataPath, readJsonFile, writeJsonFile } from "../jsonFiles.ts";

export interface SentLog {
  /** The shops whose night is taken. */
  taken(day: DayKey): Promise<ReadonlySet<string>>;
  /** False when somebody else has it, had it, or tried it in the last minutes. */
  take(shop: string, day: DayKey): Promise<boolean>;
  giveBack(shop: string, day: DayKey): Promise<void>;
}

const mostTries = 3;
const betweenTriesMs = 9 * 60_000;

const inDatabase: SentLog = {
  async taken(day) {
    const rows = await db
      .select({ shop: closingReport.shop })
      .from(closingReport)
      .where(and(eq(closingReport.day, day), eq(closingReport.isOpen, false)));
    return new Set(rows.map(({ shop }) => shop));
  },
  async take(shop, day) {
    const startedAt = new Date(nowMs());
    const wasAWhileAgo = lte(closingReport.startedAt, new Date(nowMs() - betweenTriesMs));
    const rows = await db
      .insert(closingReport)
      .values({ shop, day, startedAt })
      .onConflictDoUpdate({
        target: [closingReport.shop, closingReport.day],
        set: { startedAt, isOpen: false, tries: sql`${closingReport.tries} + 1` },
        setWhere: and(eq(closingReport.isOpen, true), wasAWhileAgo),
      })
      .returning({ shop: closingReport.shop });
    return rows.length > 0;
  },
  async giveBack(shop, day) {
    const place = and(eq(closingReport.shop, shop), eq(closingReport.day, day), lt(closingReport.tries, mostTries));
    await db.update(closingReport).set({ isOpen: true }).where(place);
  },
};

const filePath = () => dataPath("closing_sent_log.json");

/** `"<shop>_<day>": <when its sending began>` */
export type ClosingSentLog = Record<string, string>;

export async function readClosingSentLog(): Promise<ClosingSentLog> {
  const found = await readJsonFile<unknown>(filePath(), {}).catch(() => ({}));
  return found && typeof found === "object" && !Array.isArray(found) ? (found as ClosingSentLog) : {};
}

export const writeClosingSentLog = (log: ClosingSentLog): Promise<void> => writeJsonFile(filePath(), log, 2);

/** Without a database there is one server, which changes the file one step after the other. */
let lastChange: Promise<unknown> = Promise.resolve();
function changeLog<Result>(change: (log: ClosingSentLog) => Result): Promise<Result> {
  const changed = lastChange.then(async () => {
    const log = await readClosingSentLog();
    const result = change(log);
    await writeClosingSentLog(log);
    return result;
  });
  lastChange = changed.catch(() => undefined);
  return changed;
}

const tries = new Map<string, { count: number; lastMs: number }>();

const inFile: SentLog = {
  async taken(day) {
    const keys = Object.keys(await readClosingSentLog()).filter((key) => key.endsWith(`_${day}`));
    return new Set(keys.map((key) => key.slice(0, -day.length - 1)));
  },
  take: (shop, day) =>
    changeLog((log) => {
      const key = `${shop}_${day}`;
      const { count, lastMs } = tries.get(key) ?? { count: 0, lastMs: 0 };
      if (Object.hasOwn(log, key) || lastMs > nowMs() - betweenTriesMs) return false;
      log[key] = nowIso();
      tries.set(key, { count: count + 1, lastMs: nowMs() });
      return true;
    }),
  async giveBack(shop, day) {
    const key = `${shop}_${day}`;
    if ((tries.get(key)?.count ?? 0) < mostTries) await changeLog((log) => delete log[key]);
  },
};

export const sentLog = (): SentLog => (isDatabaseConfigured ? inDatabase : inFile);
