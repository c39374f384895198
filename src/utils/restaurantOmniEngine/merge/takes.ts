/**
 * Which plates a bill took from which part of an order. Every question about a table that several people change at once
 * goes back to this: what is still to be paid, what was paid twice, what nobody has billed yet.
 */
import { listOf } from "../../../shared/lists.ts";
import { isSameLine } from "../lines.ts";
import type { OrderPart, OrderTake, RestaurantBill, TableOrderItem, TakenLine } from "../types.ts";

export const isStanding = (bill: Pick<RestaurantBill, "approvalStatus">): boolean => bill.approvalStatus !== "REJECTED";

export const takesOf = (bill: RestaurantBill): OrderTake[] => listOf(bill?.takes);

/** The ids of all parts that the bill says something about. */
export const partsOfBill = (bill: RestaurantBill): string[] => [
  ...new Set([...listOf<string>(bill?.closedParts), ...takesOf(bill).map(({ part }) => part)]),
];

/**
 * How many plates of a line of a part are settled by a bill. Whoever billed the whole table has dealt with all that he
 * saw, also with a plate that was taken off again; whoever billed one guest only with what that guest paid.
 */
export function settledBy(bill: RestaurantBill, part: string, line: TableOrderItem | TakenLine): number {
  const taken = takesOf(bill)
    .find((take) => take.part === part)
    ?.lines.find((there) => isSameLine(there, line));
  if (!taken) return 0;
  return bill.closedParts?.includes(part) ? taken.seen : taken.qty;
}

/** What the bill of these lines takes from the order, given the bills that took something before. */
export function takeFromParts(
  parts: readonly OrderPart[],
  billed: readonly TableOrderItem[],
  earlier: readonly RestaurantBill[],
  nameOf: (part: OrderPart) => string = ({ id }) => id,
): OrderTake[] {
  const left = billed.map((line) => ({ ...line }));
  return parts.flatMap((part) => {
    const lines = part.lines
      .filter((line) => line.qty > 0)
      .map((line): TakenLine => {
        const { dishId, portion, unitPrice, qty: seen } = line;
        const name = nameOf(part);
        const open = seen - earlier.reduce((sum, bill) => sum + settledBy(bill, name, line), 0);
        const wanted = left.find((there) => isSameLine(there, line) && there.qty > 0);
        const qty = Math.max(0, Math.min(open, wanted?.qty ?? 0));
        if (wanted) wanted.qty -= qty;
        return { dishId, portion, unitPrice, qty, seen };
      });
    return lines.length > 0 ? [{ part: nameOf(part), lines }] : [];
  });
}
