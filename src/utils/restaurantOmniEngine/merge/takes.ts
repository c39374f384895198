/**
 * Which plates a bill took from which part of an order. Every question about a table that several people change at once
 * goes back to this: what is still to be paid, what was paid twice, what nobody has billed yet.
 */
import { listOf } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";
import { addLines, isSameLine } from "../lines.ts";
import type { OrderPart, OrderTake, RestaurantBill, TableOrderItem, TakenLine } from "../types.ts";
import { lineNow, platesIn, takenOf } from "./plates.ts";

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
  let seen = 0;
  let charged = 0;
  for (const bill of bills) {
    for (const taken of takesOf(bill).flatMap((take) => (take.part === part ? take.lines : []))) {
      if (!isSameLine(taken, line)) continue;
      if (bill.closedParts?.includes(part)) seen = Math.max(seen, taken.seen);
      charged += taken.qty;
    }
  }
  return Math.max(seen, charged);
}

/** What a bill takes after some plates went off it. */
export const takesLess = (takes: readonly OrderTake[], gone: readonly OrderTake[]): OrderTake[] =>
  takes.map(({ lines, ...take }) => {
    const off = gone.flatMap(({ part, lines: some }) => (part === take.part ? some.map((line) => ({ ...line })) : []));
    const withoutThose = (line: TakenLine): TakenLine => {
      let { qty } = line;
      for (const each of off) {
        if (!isSameLine(each, line) || !isSameLine(lineNow(each), lineNow(line))) continue;
        const less = Math.min(qty, each.qty);
        qty -= less;
        each.qty -= less;
      }
      return { ...line, qty };
    };
    return { ...take, lines: lines.map(withoutThose) };
  });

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
  return platesIn(parts).flatMap(({ part, plates }) => {
    const name = nameOf(part);
    const lines = addLines(
      [],
      part.lines.filter(({ qty }) => qty > 0),
    ).flatMap((ordered): TakenLine[] => {
      let open = ordered.qty - settledBy(earlier, name, ordered) - takenFrom(takenBack, part.id, ordered);
      const taken = plates.flatMap((each) => {
        if (!isSameLine(each.ordered, ordered)) return [];
        let qty = 0;
        for (const wanted of left.filter((there) => isSameLine(there, each.is))) {
          const more = Math.max(0, Math.min(open, each.is.qty - qty, wanted.qty));
          wanted.qty -= more;
          open -= more;
          qty += more;
        }
        return qty > 0 ? [takenOf(each, qty)] : [];
      });
      // Also what nothing is left of: whoever bills the whole table has dealt with it.
      return taken.length > 0 ? taken : [takenOf({ ordered, is: ordered }, 0)];
    });
    const ticket = part.kotNumber === undefined && part.sentAs;
    return lines.length > 0 ? [{ part: name, ...(ticket && { ticket }), lines }] : [];
  });
}
