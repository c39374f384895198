/** The restaurant's days keep what they showed, at every till: its operations note here what they change of earlier days. */
import type { Buyer, SoldGoods } from "../../shared/bill.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { listOf } from "../../shared/lists.ts";
import { type Figures, type LateChange, lateChange } from "../lateChanges.ts";
import { isBillCountedInTotals } from "./merge/khata.ts";
import { countedFrom, madeAt, own } from "./merge/marks.ts";
import { billFigures, expenseFigures, moneyInFigures, recoveryFigures } from "./merge/recordFigures.ts";
import { findById, idsIn, isSame, type Rec } from "./merge/records.ts";
import { summedUp } from "./ticketLines.ts";
import type { RestaurantBill, RestaurantLateChange, RestaurantOmniState, TableOrderItem } from "./types.ts";

/** The lists whose records count as money, and for how much. */
export const moneyLists = [
  { kind: "BILL", list: "bills", figures: billFigures },
  { kind: "EXPENSE", list: "kitchenExpenses", figures: expenseFigures },
  { kind: "PAYMENT", list: "khataEntries", figures: recoveryFigures },
  { kind: "MONEY_IN", list: "gallaMoneyInEntries", figures: moneyInFigures },
] as const satisfies readonly { kind: LateChange["kind"]; list: keyof RestaurantOmniState; figures: Figures<never> }[];

/** `keys` name what one step has changed: "<list>/<id>", and under "deletedIds" what went or came back. */
export function lateChangesOf(
  before: RestaurantOmniState,
  after: RestaurantOmniState,
  keys: readonly string[],
  now: string,
): RestaurantLateChange[] {
  const today = toLocalDateKey(now);
  const clearedAt = after.restaurantMeta?.gallaClearedAtIso ?? "";
  const isCleared = (record: Rec) => countedFrom(record) <= clearedAt;
  const isOver = (record: Rec) =>
    toLocalDateKey(madeAt(record)) < today ||
    isCleared(record) ||
    !!before.lateChanges?.some(({ recordId }) => recordId === record.id);
  return moneyLists.flatMap(({ kind, list, figures }) => {
    const ids = new Set([...idsIn(keys, list), ...idsIn(keys, "deletedIds")]);
    return [...ids].flatMap((id): RestaurantLateChange[] => {
      const is = findById(listOf<Rec>(after[list]), id);
      // Most changes are of this evening, and need no look into the years before.
      if (is && !isOver(is)) return [];
      const was = findById(listOf<Rec>(before[list]), id);
      const record = was ?? is;
      const isBack = !was && !!own(before.deletedIds, id)?.deleted;
      if (!record || !isOver(record) || !(was || isBack)) return [];
      const isPaidBack = !!was && !!is && !isSame(platesOf(was), platesOf(is)) && !isPending(was) && !isPending(is);
      const cash = isPaidBack ? "PAID_BACK" : isCleared(record) ? "NONE" : undefined;
      const about: Omit<LateChange, "id" | "was" | "is"> = {
        kind,
        recordId: id,
        text: nameOfRecord(record),
        of: madeAt(record),
        inDrawerAt: countedFrom(record),
        at: now,
        ...(cash && { cash }),
        ...(kind === "BILL" && {
          sold: { was: countedGoods(was), is: countedGoods(is) },
          buyer: guestOfBill(is ?? record),
        }),
      };
      return lateChange(figures, was, is, about).map((change) => {
        const drawerCash = isPaidBack && isCleared(record) ? change.is.cash! - change.was.cash! : 0;
        const isTakenOut = !is || is.approvalStatus === "REJECTED";
        return { ...change, ...(isTakenOut && { isTakenOut }), ...(drawerCash !== 0 && { drawerCash }) };
      });
    });
  });
}

const countedGoods = (bill: Rec | undefined): SoldGoods | undefined =>
  bill && isBillCountedInTotals(bill as unknown as RestaurantBill)
    ? goodsOfBill(bill as unknown as RestaurantBill)
    : undefined;

/** What a table ate, in the form in which the counter has its goods. */
export const goodsOfBill = (bill: RestaurantBill): SoldGoods => ({
  items: (bill.items ?? []).map(({ dishId, name, unitPrice, qty, unitMakingCost }) => ({
    id: dishId,
    name,
    price: unitPrice,
    quantity: qty,
    cost: unitMakingCost || 0,
    gstRate: bill.gstEnabled ? bill.gstSlabPercent : 0,
    unit: "Plate",
  })),
  subTotal: bill.subTotalBeforeDiscount,
  discountAmount: bill.discountAmount,
  gstTotal: bill.gstAmount || 0,
  ...(bill.roundOffAdjustment && { roundOff: bill.roundOffAdjustment }),
  grandTotal: bill.grossTotal,
});

const guestOfBill = ({ khataCustomerId, khataCustomerName, customerName = "", customerPhone = "" }: Rec): Buyer => ({
  id: khataCustomerId || customerPhone,
  name: khataCustomerName || customerName,
  mobile: customerPhone,
});

/**
 * Plates that are taken off a bill, or come to it after all, are paid for at that moment. A price or a way to pay was only
 * mistyped, and the lines say nothing: a plate that was taken off by mistake comes back on one of its own. Nothing of a
 * void bill, which sold nothing.
 */
const platesOf = (record: Rec) =>
  record.approvalStatus === "REJECTED"
    ? "void"
    : summedUp(listOf<TableOrderItem>(record.items), ({ portion, dishId }) => `${portion} ${dishId}`)
        .map(({ dishId, portion, qty }) => `${qty} ${portion} ${dishId}`)
        .toSorted();

/** Its cash has lain in the drawer all the time. */
const isPending = ({ approvalStatus }: Rec): boolean => approvalStatus === "PENDING_APPROVAL";

export const nameOfRecord = ({ billNumber, tableLabel, categoryLabel, reason, shown }: Rec): string =>
  [billNumber, tableLabel ?? categoryLabel ?? reason ?? shown?.note].filter(Boolean).join(" · ");
