/** What each kind of record counts for, once for days, drawer and later changes; page and server go by the same rules. */
import type { PaymentParts } from "../../../shared/bill.ts";
import type { Figures } from "../../lateChanges.ts";
import { isZomatoSwiggyOrderBill, resolveKitchenExpensePaymentMode } from "../paidBy.ts";
import type { KitchenExpense, OtherMoney, RestaurantBill, RestaurantGallaMoneyIn } from "../types.ts";
import { isBillCountedInTotals, partOfBill } from "./khata.ts";
import type { KhataEntry } from "./types.ts";

const whenCounted = (amountOf: (bill: RestaurantBill) => number) => (bill: RestaurantBill) =>
  isBillCountedInTotals(bill) ? amountOf(bill) || 0 : 0;

/** Online orders are paid out by the platform: their money is in no purse of the shop. */
const inPurse = (mode: Parameters<typeof partOfBill>[1]) =>
  whenCounted((bill) => (isZomatoSwiggyOrderBill(bill) ? 0 : partOfBill(bill, mode)));

export const billFigures = {
  count: whenCounted(() => 1),
  sales: whenCounted((bill) => bill.grossTotal),
  gst: whenCounted((bill) => bill.gstAmount),
  cost: whenCounted((bill) => bill.makingCostTotal),
  cash: inPurse("CASH"),
  upi: inPurse("UPI"),
  card: inPurse("CARD"),
  udhaar: inPurse("UDHAAR"),
  online: whenCounted((bill) => (isZomatoSwiggyOrderBill(bill) ? bill.grossTotal : 0)),
} satisfies Figures<RestaurantBill> & Record<keyof PaymentParts, unknown>;

const spentBy = (mode: "CASH" | "UPI") => (expense: KitchenExpense) =>
  resolveKitchenExpensePaymentMode(expense) === mode ? expense.amount : 0;

export const expenseFigures = {
  all: ({ amount }: KitchenExpense) => amount,
  cash: spentBy("CASH"),
  upi: spentBy("UPI"),
} satisfies Figures<KitchenExpense>;

const repaid = (isMeant: (mode: unknown) => boolean) => (entry: KhataEntry) =>
  entry.kind === "RECOVERY" && isMeant(entry.shown?.mode) ? entry.paid : 0;

/** Recoveries come from the khata's entries, so that those of a deleted account stay in the drawer. */
export const recoveryFigures = {
  all: repaid(() => true),
  cash: repaid((mode) => mode === "CASH"),
  upi: repaid((mode) => mode !== "CASH"),
} satisfies Figures<KhataEntry>;

export const moneyInFigures = {
  all: ({ amount }: RestaurantGallaMoneyIn) => amount,
} satisfies Figures<RestaurantGallaMoneyIn>;

const isKharcha = ({ purpose }: OtherMoney) => purpose === "EXPENSE" || purpose === "OTHER_OUT";
const isSpent = (money: OtherMoney) => isKharcha(money) || money.purpose === "PURCHASE";
const ofSale = (figure: keyof NonNullable<OtherMoney["sale"]>) => (money: OtherMoney) => money.sale?.[figure] ?? 0;

/** Below zero what was paid. */
export const otherFigures = {
  cash: ({ cash }: OtherMoney) => cash,
  upi: ({ upi }: OtherMoney) => upi,
  cashSpent: (money: OtherMoney) => (isSpent(money) ? money.cash : 0),
  /** Vendors stand apart from it. */
  kharcha: (money: OtherMoney) => (isKharcha(money) ? 0 - money.cash - money.upi : 0),
  kharchaInCash: (money: OtherMoney) => (isKharcha(money) ? 0 - money.cash : 0),
  cashSold: (money: OtherMoney) => (money.sale ? money.cash : 0),
  upiSold: (money: OtherMoney) => (money.sale ? money.upi : 0),
  running: ({ running = 0 }: OtherMoney) => running,
  count: ofSale("count"),
  sales: ofSale("sales"),
  gst: ofSale("gst"),
  cost: ofSale("cost"),
  udhaar: ofSale("udhaar"),
} satisfies Figures<OtherMoney>;
