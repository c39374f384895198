/**
 * Which plates a bill took from which part of an order. Every question about a table that several people change at once
 * goes back to this: what is still to be paid, what was paid twice, what nobody has billed yet.
 */
import { listOf } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";
import { isSameLine } from "../lines.ts";
import type { OrderPart, OrderTake, RestaurantBill, TableOrderItem, TakenLine } from "../types.ts";

export const isStanding = (bill: Pick<RestaurantBill, "approvalStatus">): boolean => bill.approvalStatus !== "REJECTED";

export const takesOf = (bill: RestaurantBill): OrderTake[] => listOf(bill?.takes);

/** The ids of all parts that the bill says something about. */
export const partsOfBill = (bill: RestaurantBill): string[] => [
  ...new Set([...listOf<string>(bill?.closedParts), ...takesOf(bill).map(({ part }) => part)]),
];

/**
 * How many plates of a line of a part these bills have settled: those that they charge, and at least what somebody saw
 * who billed the whole table. He has dealt with all of it, also with a plate that was taken off again.
 */
export function settledBy(bills: readonly RestaurantBill[], part: string, line: TableOrderItem | TakenLine): number {
  let [seen, charged] = [0, 0];
  for (const bill of bills) {
    const taken = takesOf(bill)
      .find((take) => take.part === part)
      ?.lines.find((there) => isSameLine(there, line));
    if (taken && bill.closedParts?.includes(part)) seen = Math.max(seen, taken.seen);
    charged += taken?.qty ?? 0;
  }
  return Math.max(seen, charged);
}

/** What a bill takes after some plates went off it. */
export const takesLess = (takes: readonly OrderTake[], gone: readonly OrderTake[]): OrderTake[] =>
  takes.map(({ lines, ...take }) => {
    const off = gone.filter(({ part }) => part === take.part).flatMap((each) => each.lines);
    return {
      ...take,
      lines: lines.map((line) => {
        const qty = sumOf(off, (each) => (isSameLine(each, line) ? each.qty : 0));
        return qty > 0 ? { ...line, qty: line.qty - qty } : line;
      }),
    };
  });

/** One guest has paid for some of the order. */
export const isShare = ({ from, isTakenBack }: OrderPart): boolean => !!from && !isTakenBack;

/** How many plates of a line of a part left the order in one way, paid or taken back. */
export const takenFrom = (takes: readonly OrderTake[], partId: string, line: TableOrderItem | TakenLine): number =>
  sumOf(
    takes.filter(({ part }) => part === partId).flatMap((take) => take.lines),
    (taken) => (isSameLine(taken, line) ? taken.qty : 0),
  );

/** The ticket with which the plates of a part are cooked. */
export const ticketOfPart = ({ id, kotNumber, sentAs }: OrderPart): string | undefined =>
  kotNumber === undefined ? sentAs : id;

/** What the bill of these lines takes from the order, given the bills that took something before. */
export function takeFromParts(
  parts: readonly OrderPart[],
  billed: readonly TableOrderItem[],
  earlier: readonly RestaurantBill[],
  nameOf: (part: OrderPart) => string = ({ id }) => id,
): OrderTake[] {
  const left = billed.map((line) => ({ ...line }));
  const takenBack = parts.flatMap((part) => (part.isTakenBack ? (part.from ?? []) : []));
  return parts.flatMap((part) => {
    const lines = part.lines
      .filter((line) => line.qty > 0)
      .map((line): TakenLine => {
        const { dishId, portion, unitPrice, qty: seen } = line;
        const name = nameOf(part);
        const open = seen - settledBy(earlier, name, line) - takenFrom(takenBack, part.id, line);
        let qty = 0;
        for (const wanted of left.filter((there) => isSameLine(there, line))) {
          const taken = Math.max(0, Math.min(open - qty, wanted.qty));
          wanted.qty -= taken;
          qty += taken;
        }
        return { dishId, portion, unitPrice, qty, seen };
      });
    const ticket = part.kotNumber === undefined && part.sentAs;
    return lines.length > 0 ? [{ part: nameOf(part), ...(ticket && { ticket }), lines }] : [];
  });
}
