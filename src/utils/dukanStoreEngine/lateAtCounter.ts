/** Every step of the counter's books comes here, so that a day that is over keeps what it showed. */
import { dequal } from "dequal/lite";
import type { SoldGoods, SoldLine } from "../../shared/bill.ts";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { groupedBy, spliceBetween } from "../../shared/lists.ts";
import { roundQuantity } from "../../shared/units.ts";
import { type Figures, type LateChange, lateChange } from "../lateChanges.ts";
import { customerOfBill } from "./billRules.ts";
import { drawerMark } from "./gallaRules.ts";
import { momentFor } from "./moments.ts";
import { billFigures, expenseFigures, moneyInFigures, paymentFigures } from "./recordFigures.ts";
import type { DrawerRecord, DukanState, QuickBill } from "./types.ts";

type Dated = DrawerRecord & { id: string; createdAt?: string; paidAt?: string };
type Kind = LateChange["kind"];

const kinds: readonly { kind: Kind; list: keyof DukanState; figures: Figures<never> }[] = [
  { kind: "BILL", list: "bills", figures: billFigures },
  { kind: "EXPENSE", list: "expenses", figures: expenseFigures },
  { kind: "PAYMENT", list: "udhaarPayments", figures: paymentFigures },
  { kind: "MONEY_IN", list: "moneyInEntries", figures: moneyInFigures },
];

const timeOf = ({ createdAt, paidAt }: Dated): string => createdAt ?? paidAt ?? "";

/** Notes what the records of earlier days counted for before a step and after it. Every step of the books comes here. */
export function withLateChanges(before: DukanState, after: DukanState): DukanState {
  const today = todayKey();
  const changes = kinds.flatMap(({ kind, list, figures }) => {
    if (before[list] === after[list]) return [];
    const splice = spliceBetween(before[list] as readonly Dated[], after[list] as readonly Dated[]);
    const isCleared = (record: Dated) => (record.inDrawerAt ?? timeOf(record)) <= (after.gallaClearedAtIso ?? "");
    // Once a record has been changed late, all its changes follow each other here, also when a clock is put back.
    const isOver = (record: Dated) =>
      toLocalDateKey(timeOf(record)) < today ||
      isCleared(record) ||
      !!before.lateChanges?.some(({ recordId }) => recordId === record.id);
    const at = momentFor(after);
    const { inDrawerAt: movedAt } = drawerMark(after, at);
    const changed = splice.removed.filter(isOver).map((record) => {
      const next = splice.added.find(({ id }) => id === record.id);
      return { record, was: record, is: next && timeOf(next) === timeOf(record) ? next : undefined };
    });
    // What comes back from the bin; a new record with an earlier date was meant for that day.
    const isBack = ({ id }: Dated) => before.recycleBin.some(({ originalId }) => originalId === id);
    const back = splice.added
      .filter((record) => isOver(record) && !splice.removed.some(({ id }) => id === record.id) && isBack(record))
      .map((record) => ({ record, was: undefined, is: record }));
    return [...changed, ...back].flatMap(({ record, was, is }) =>
      lateChange(figures, was, is, {
        kind,
        recordId: record.id,
        text: textOf(record),
        of: timeOf(record),
        ...(record.inDrawerAt && { inDrawerAt: record.inDrawerAt }),
        at,
        ...(movedAt && { movedAt }),
        ...(kind === "BILL" && {
          sold: { was: goodsOf(was), is: goodsOf(is) },
          buyer: customerOfBill((is ?? record) as QuickBill),
        }),
        ...cashOfChange(isCleared(record), !!was && !!is && !dequal(piecesOf(was), piecesOf(is))),
      }),
    );
  });
  return changes.length > 0 ? { ...after, lateChanges: (after.lateChanges ?? []).concat(changes) } : after;
}

const cashOfChange = (isCleared: boolean, isPaidBack: boolean): Pick<LateChange, "cash"> =>
  isPaidBack ? { cash: "PAID_BACK" } : isCleared ? { cash: "NONE" } : {};

/**
 * Goods that come back, or go out after all, are paid for at that moment. A price or a way to pay was only mistyped, and
 * the lines say nothing: each counter has its own order, and a piece at another price stands on one of its own.
 */
function piecesOf(record: object): string[] | undefined {
  const { items } = goodsOf(record) ?? {};
  const goods = items && [...groupedBy(items, ({ id, unit }) => `${unit} ${id}`).values()];
  const countOf = (lines: SoldLine[]) => roundQuantity(lines.reduce((sum, { quantity }) => sum + Number(quantity), 0));
  return goods?.map((lines) => `${countOf(lines)} ${lines[0]!.id}`).toSorted();
}

/** Nothing of a void bill, which sold nothing. */
function goodsOf(record: object | undefined): SoldGoods | undefined {
  if (!record || isVoid(record)) return undefined;
  const { items, subTotal, discountAmount = 0, gstTotal, grandTotal, isTaxInPrice, isInterState } = record as QuickBill;
  return { items, subTotal, discountAmount, gstTotal, grandTotal, isTaxInPrice, isInterState };
}

const isVoid = (record: object): boolean => (record as QuickBill).approvalStatus === "REJECTED";

const textOf = (record: object): string => {
  const { billNumber, customerName, categoryLabel, reason } = record as Record<string, string | undefined>;
  return [billNumber, customerName ?? categoryLabel ?? reason].filter(Boolean).join(" · ");
};
