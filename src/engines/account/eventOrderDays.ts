/** What each day did to each party order, as one change: reports and the counter's day count it alike. */
import { dequal } from "dequal/lite";
import { toLocalDateKey } from "../../shared/days.ts";
import { groupedBy, oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { EventOrderSold, RevenueEntry } from "../../utils/financialEngine/saleBooks.ts";

export type EventOrderEntry = RevenueEntry & { party: EventOrderSold };

export interface EventOrderDay {
  /** As the day left it. */
  sold: EventOrderEntry | undefined;
  /** What an earlier day had sold, or another till on this one. */
  takenBack: EventOrderEntry | undefined;
  isLateChange: boolean;
  /** Bills of the day more or less. */
  count: number;
  sales: number;
  cost: number;
}

const isOfEventOrder = (entry: RevenueEntry): entry is EventOrderEntry => !!entry.party;

export const costOfDishes = (dishes: EventOrderSold["items"]): number =>
  sumOf(dishes, ({ cost = 0, quantity }) => roundPaise(cost * quantity));
const costOf = ({ grossAmount, party }: EventOrderEntry): number => Math.sign(grossAmount) * costOfDishes(party.items);

/**
 * Between two sales in a row, and before this till takes back what it has not sold just so, another till has changed the
 * party: each is a change by itself, as that till counts its own.
 */
function inTurns(steps: readonly EventOrderEntry[]): EventOrderEntry[][] {
  const turns: EventOrderEntry[][] = [];
  for (const step of steps) {
    const turn = turns.at(-1);
    const before = turn?.at(-1)?.grossAmount ?? 0;
    if (turn && (step.grossAmount > 0 ? before < 0 : before === 0 - step.grossAmount)) turn.push(step);
    else turns.push([step]);
  }
  return turns;
}

/**
 * By the entry in whose place it stands. Who reopens a party and completes it again as it was has neither given it back nor
 * sold it.
 */
export const eventOrderDays = oncePerVersion((entries: readonly RevenueEntry[]) => {
  const ofOneDay = ({ saleId, createdAt }: RevenueEntry) => `${saleId} ${toLocalDateKey(createdAt)}`;
  const days = new Map<RevenueEntry, EventOrderDay>();
  for (const steps of [...groupedBy(entries.filter(isOfEventOrder), ofOneDay).values()].flatMap(inTurns)) {
    const takenBack = steps.slice(0, 1).find(({ grossAmount }) => grossAmount < 0);
    const sold = steps.slice(-1).find(({ grossAmount }) => grossAmount > 0);
    if (dequal(sold?.party.items, takenBack?.party.items)) continue;
    const sales = sumOf(steps, ({ grossAmount }) => grossAmount);
    const isLateChange = !!takenBack && !takenBack.party.isOfToday;
    const count = isLateChange ? 0 : Number(!!sold) - Number(!!takenBack);
    days.set((sold ?? takenBack)!, { sold, takenBack, isLateChange, count, sales, cost: sumOf(steps, costOf) });
  }
  return days;
});
