/**
 * The bills of both counters and of the online store as one list, newest first, with its figures. Given the next versions of the counters'
 * lists it looks only at what changed, so that a bill rung up costs the same here after years as on the first day.
 */
import { type Splice, spliceBetween } from "../../shared/lists.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { isBillCountedInTotals } from "../../utils/restaurantOmniEngine/index.ts";
import { actorOf, isPending, isRestaurantBill, isVoid, type ListedBill, totalOf } from "./listedBills.ts";
import { newestFirst } from "./newestFirst.ts";

export interface ListedBills {
  bills: readonly ListedBill[];
  void: number;
  pending: number;
  /** Of the bills that count: neither voided nor waiting for approval. */
  total: number;
  actors: readonly string[];
}

/** From here on sorting everything anew is quicker than finding each bill's place. */
const fewChanges = 50;

export class BillBook {
  private retail: readonly QuickBill[] = [];
  private others: readonly ListedBill[] = [];
  private sums = { void: 0, pending: 0, paise: 0 };
  private actors = new Map<string, number>();
  private now: ListedBills = { bills: [], void: 0, pending: 0, total: 0, actors: [] };

  /** The same object again while both lists are the same. */
  follow(retail: readonly QuickBill[], others: readonly ListedBill[]): ListedBills {
    if (retail === this.retail && others === this.others) return this.now;
    const ofRetail = spliceBetween(this.retail, retail);
    const ofOthers = spliceBetween(this.others, others);
    const removed: readonly ListedBill[] = [...ofRetail.removed, ...ofOthers.removed];
    const added: readonly ListedBill[] = [...ofRetail.added, ...ofOthers.added];
    for (const bill of removed) this.count(bill, -1);
    for (const bill of added) this.count(bill, 1);

    const before = this.now.bills;
    const bills =
      before === this.retail && others.length === 0 && staysInOrder(retail, ofRetail)
        ? retail // Most shops have one counter, and its list needs no copy.
        : removed.length + added.length <= fewChanges
          ? placed(before, removed, added)
          : newestFirst<ListedBill>([retail, others], timeOf);
    this.retail = retail;
    this.others = others;
    const { paise, ...counts } = this.sums;
    this.now = { bills, ...counts, total: paise / 100, actors: [...this.actors.keys()] };
    return this.now;
  }

  private count(bill: ListedBill, by: 1 | -1): void {
    const actor = actorOf(bill);
    const left = (this.actors.get(actor) ?? 0) + by;
    if (left > 0) this.actors.set(actor, left);
    else this.actors.delete(actor);
    if (isVoid(bill)) this.sums.void += by;
    else if (isPending(bill)) this.sums.pending += by;
    const isCounted = isRestaurantBill(bill) ? isBillCountedInTotals(bill) : !isVoid(bill);
    if (isCounted) this.sums.paise += by * Math.round((totalOf(bill) || 0) * 100);
  }
}

const timeOf = ({ createdAt }: ListedBill): string => createdAt;

/** Whether a list that was in order still is; only the changed place can tell. */
function staysInOrder(list: readonly ListedBill[], { at, added }: Splice<ListedBill>): boolean {
  const around = list.slice(Math.max(0, at - 1), at + added.length + 1);
  return around.every((bill, index) => index === 0 || timeOf(around[index - 1]!) >= timeOf(bill));
}

function placed(
  bills: readonly ListedBill[],
  removed: readonly ListedBill[],
  added: readonly ListedBill[],
): readonly ListedBill[] {
  const next = bills.slice();
  for (const bill of removed) next.splice(next.indexOf(bill, placeOf(next, bill)), 1);
  for (const bill of added.toReversed()) next.splice(placeOf(next, bill), 0, bill);
  return next;
}

/** The first place at which nothing newer stands before the bill. */
function placeOf(bills: readonly ListedBill[], { createdAt }: ListedBill): number {
  let from = 0;
  let to = bills.length;
  while (from < to) {
    const middle = (from + to) >> 1;
    if (bills[middle]!.createdAt > createdAt) from = middle + 1;
    else to = middle;
  }
  return from;
}
