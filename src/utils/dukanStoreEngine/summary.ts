import { todayKey } from "../../shared/days.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { businessOf, readBooks } from "./books.ts";
import { createLedgers, type Ledgers, summarise } from "./summaryRules.ts";
import type { DukanState, DukanSummary } from "./types.ts";

const ledgersOf = new Map<string, Ledgers>();
const known = new WeakMap<DukanState, Map<string, DukanSummary>>();

/** The counter's figures of a day (today, unless told). The same object until the books or the date change. */
export function getSummary(tenantId?: string, targetDateKey?: string): DukanSummary {
  const books = readBooks(tenantId);
  const today = todayKey();
  const selectedDay = targetDateKey?.slice(0, 10) || today;
  const summaries = known.get(books) ?? new Map<string, DukanSummary>();
  known.set(books, summaries);

  const which = `${selectedDay} on ${today}`;
  const summary = summaries.get(which) ?? summarise(books, ledgersFor(businessOf(tenantId)), selectedDay, today);
  summaries.set(which, summary);
  return summary;
}

function ledgersFor(businessId: string): Ledgers {
  const key = cleanBizId(businessId);
  const ledgers = ledgersOf.get(key) ?? createLedgers();
  ledgersOf.set(key, ledgers);
  return ledgers;
}
