/** Which records move cash in the restaurant's drawer, and how much. Each of them is in it until a clearance names it. */
import { isZomatoSwiggyOrderBill } from "../paidBy.ts";
import type { OtherMoney, RestaurantBill, RestaurantLateChange } from "../types.ts";
import { partOfBill } from "./khata.ts";
import { type ListsWith, listRules, recordLists } from "./listRules.ts";
import { billFigures, expenseFigures, moneyInFigures, otherFigures, recoveryFigures } from "./recordFigures.ts";
import type { Rec } from "./records.ts";

/** Also of a bill that the owner has still to approve. Online orders are paid out by the platform. */
export const cashOfBill = (bill: RestaurantBill): number =>
  isZomatoSwiggyOrderBill(bill) ? 0 : partOfBill(bill, "CASH");

export type CashList = ListsWith<"movesCash">;
export const cashLists = recordLists.filter((list): list is CashList => listRules[list].movesCash);

const intoDrawer: Record<CashList, (record: never) => number> = {
  bills: billFigures.cash,
  kitchenExpenses: (expense) => -expenseFigures.cash(expense),
  khataEntries: recoveryFigures.cash,
  gallaMoneyInEntries: moneyInFigures.all,
  lateChanges: ({ drawerCash = 0 }: RestaurantLateChange) => drawerCash,
  otherMoney: otherFigures.cash as (money: OtherMoney) => number,
};

/** What a record brought into the drawer; less than nothing when it took cash out. */
export const cashInto = (list: CashList, record: Rec): number => intoDrawer[list](record as never) || 0;

/** Also a bill that the owner has still to approve: its cash lies in the drawer and leaves it with the next clearance. */
export const movesCash = (list: CashList, record: Rec): boolean =>
  cashInto(list, record) !== 0 ||
  (record.approvalStatus === "PENDING_APPROVAL" && cashOfBill(record as unknown as RestaurantBill) !== 0);
