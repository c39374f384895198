import { listOf, oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Difference, differencesOf } from "../lateChanges.ts";
import { cashInto, cashLists } from "../restaurantOmniEngine/merge/drawerCash.ts";
import { lateChangesIn } from "../restaurantOmniEngine/merge/lateOrder.ts";
import { countedFrom, madeAt } from "../restaurantOmniEngine/merge/marks.ts";
import type { Rec } from "../restaurantOmniEngine/merge/records.ts";
import type { RestaurantBooks } from "./restaurantDay.ts";

/**
 * Cash that was taken before the drawer was cleared and stayed in it: a till without a network had it, and whoever cleared
 * the drawer had not heard of it.
 */
export function cashLeftBy(books: RestaurantBooks, clearedAt: string): number {
  const left = cashLists.flatMap((list) =>
    heardLate(listOf<Rec>(books[list]))
      .filter((record) => madeAt(record) <= clearedAt && countedFrom(record) > clearedAt)
      .map((record) => cashInto(list, record)),
  );
  // What was changed on a later day was still whole that evening.
  const changed = differencesOf(lateChangesIn(listOf(books.lateChanges)))
    .filter(({ isOwnDay, at, inDrawerAt }) => isOwnDay && at <= clearedAt && inDrawerAt > clearedAt)
    .map(cashIn);
  return roundPaise(sumOf([...left, ...changed], Number));
}

const heardLate = oncePerVersion((records: readonly Rec[]) => records.filter((record) => record?.countsFrom));

const cashIn = ({ kind, figures: { all = 0, cash = 0 } }: Difference): number =>
  kind === "MONEY_IN" ? all : kind === "EXPENSE" ? 0 - cash : cash;
