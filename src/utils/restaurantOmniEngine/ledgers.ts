/** Sums over the years' lists, kept up to date bill by bill, so that drawer and dashboard answer at once. */
import { DayLedger } from "../../shared/dayLedger.ts";
import { type DayKey, madeOn, toLocalDateKey } from "../../shared/days.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { listOf, oncePerName, oncePerVersion } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { isFromDrawer } from "../../shared/waysToPay.ts";
import { readJson } from "../documents/index.ts";
import { changedBills, figuresOf, givenBack, type LateChange, paidOtherwise } from "../lateChanges.ts";
import { loadState } from "./books.ts";
import { cashOfBill } from "./merge/drawerCash.ts";
import { lateChangesIn } from "./merge/lateOrder.ts";
import { billFigures, expenseFigures, moneyInFigures, otherFigures, recoveryFigures } from "./merge/recordFigures.ts";
import type { Clearable, KhataEntry } from "./merge/types.ts";
import type {
  EventPayment,
  KitchenExpense,
  MirroredBook,
  MirroredPayment,
  OtherMoney,
  RestaurantBill,
  RestaurantGallaMoneyIn,
  RestaurantOmniState,
} from "./types.ts";

const countsFrom = (record: Clearable) => record.countsFrom;

type Payment = Pick<MirroredPayment, "id" | "amount" | "mode" | "paymentDate" | "createdAt">;

/** A payment that a person dates earlier belongs to that date; else it counts from the moment when it was written. */
export function timeOfPayment({ createdAt = "", paymentDate }: Pick<Payment, "createdAt" | "paymentDate">): string {
  const day = paymentDate?.slice(0, 10);
  if (!day || (createdAt && day === toLocalDateKey(createdAt))) return createdAt;
  const end = Date.parse(`${day}T23:59:59`);
  // Of a restored book, or of somebody who sent "1 Jan 2027": no screen with the drawer on it would open.
  return Number.isFinite(end) ? new Date(end).toISOString() : createdAt;
}

const isCash = ({ mode }: Payment): boolean => isFromDrawer(mode);
const paymentFigures = {
  all: ({ amount }: Payment) => Number(amount) || 0,
  cash: (payment: Payment) => (isCash(payment) ? Number(payment.amount) || 0 : 0),
  upi: (payment: Payment) => (isCash(payment) ? 0 : Number(payment.amount) || 0),
};
const payments = () => new DayLedger(timeOfPayment, paymentFigures);

const newLedgers = () => ({
  bills: new DayLedger(
    (bill: RestaurantBill) => bill.createdAt,
    {
      ...billFigures,
      pendingCash: (bill: RestaurantBill) => (bill.approvalStatus === "PENDING_APPROVAL" ? cashOfBill(bill) : 0),
    },
    countsFrom,
  ),
  expenses: new DayLedger((expense: KitchenExpense) => expense.createdAt, expenseFigures, countsFrom),
  khata: new DayLedger((entry: KhataEntry) => entry.dateIso, recoveryFigures, countsFrom),
  moneyIn: new DayLedger((entry: RestaurantGallaMoneyIn) => entry.createdAt, moneyInFigures, countsFrom),
  other: new DayLedger((money: OtherMoney) => money.createdAt, otherFigures, countsFrom),
  events: payments(),
  vendors: payments(),
  staff: payments(),
});

const ledgersFor = oncePerName(newLedgers);
const none: never[] = [];

const eventPayments = oncePerVersion((orders: RestaurantOmniState["eventOrders"]): readonly EventPayment[] =>
  orders.flatMap((order) => listOf<EventPayment>(order.payments)),
);

/** From the copy in the restaurant's books, else from the other area's own document. */
export function paymentsOf(
  businessId: string,
  book: MirroredBook | undefined,
  document: "raw_material_suppliers" | "staff_payroll",
): MirroredPayment[] {
  if (Array.isArray(book?.payments)) return book.payments;
  const own = readJson<MirroredBook | null>(`zr_${cleanBizId(businessId)}_${document}_v1`, null);
  return listOf(own?.payments ?? none);
}

export function ledgersOf(state: RestaurantOmniState) {
  const { businessId } = state;
  const ledgers = ledgersFor(businessId);
  return {
    bills: ledgers.bills.follow(state.bills),
    expenses: ledgers.expenses.follow(state.kitchenExpenses),
    khata: ledgers.khata.follow(state.khataEntries ?? none),
    moneyIn: ledgers.moneyIn.follow(state.gallaMoneyInEntries),
    other: ledgers.other.follow(state.otherMoney ?? none),
    events: ledgers.events.follow(eventPayments(state.eventOrders)),
    vendors: ledgers.vendors.follow(paymentsOf(businessId, state.rawMaterialState, "raw_material_suppliers")),
    staff: ledgers.staff.follow(paymentsOf(businessId, state.staffPayrollState, "staff_payroll")),
  };
}

/** All bills with their sums by day, as the dashboard keeps them. */
export const getBillsByDay = (businessId: string) => ledgersOf(loadState(businessId)).bills;

/** What a restaurant's records of some days count for, both days included; `after` a moment of a single day, if it is given. */
export function getFigures(businessId: string, from: DayKey, to: DayKey, after = "") {
  const state = loadState(businessId);
  const ledgers = ledgersOf(state);
  const changes = lateChangesIn(state.lateChanges ?? none);
  const of = <Entry, Figure extends string>(ledger: DayLedger<Entry, Figure>, kind?: LateChange["kind"]) =>
    figuresOf(ledger, kind && { changes, kind }, from, to, after);
  return {
    bills: of(ledgers.bills, "BILL"),
    expenses: of(ledgers.expenses, "EXPENSE"),
    recovered: of(ledgers.khata, "PAYMENT"),
    moneyIn: of(ledgers.moneyIn, "MONEY_IN"),
    other: of(ledgers.other),
    events: of(ledgers.events),
    vendors: of(ledgers.vendors),
    staff: of(ledgers.staff),
  };
}

export type RestaurantFigures = ReturnType<typeof getFigures>;

/**
 * What the tables and the quick counter sold on a day, or after a moment of it, and how it was paid. What was given back for
 * bills of earlier days stands apart: it is money that goes out, and no negative sale.
 */
export function getSales(businessId: string, day: DayKey, after = "") {
  const { lateChanges = none, otherMoney = none } = loadState(businessId);
  const { bills, other } = getFigures(businessId, day, day, after);
  const isMeant = (time: string) => time > after && toLocalDateKey(time) === day;
  const changed = changedBills(lateChangesIn(lateChanges), madeOn(otherMoney, day), isMeant);
  const refunded = givenBack(changed);
  const sales = roundPaise(bills.sales + other.sales + refunded("sales"));
  const paid = {
    cash: roundPaise(bills.cash + other.cashSold + refunded("cash")),
    upi: roundPaise(bills.upi + other.upiSold + refunded("upi")),
    card: roundPaise(bills.card + refunded("card")),
    udhaar: roundPaise(bills.udhaar + other.udhaar + refunded("udhaar")),
  };
  const otherwise = paidOtherwise(changed);
  const byPlatforms = bills.online + refunded("online");
  return {
    count: bills.count + other.count,
    sales,
    refunds: refunded("sales"),
    paidOtherwise: otherwise,
    ...paid,
    /** For parties, whose money came as it was taken. */
    paidAhead: roundPaise(sales + otherwise - byPlatforms - sumOf(Object.values(paid), (amount) => amount)),
  };
}

/**
 * What else than bills, kharcha and khata moved cash, by the names that a clearance writes down; paid out is below zero. A
 * payment may be dated ahead, and has gone with its clearance all the same.
 */
export function otherCashSince(businessId: string, books: RestaurantOmniState, clearedAt = "") {
  const isTaken = (key: string) => books.gallaClearances.some(({ otherCash }) => Object.hasOwn(otherCash ?? {}, key));
  const moved = (list: readonly Payment[], name: string, sign: 1 | -1) =>
    list
      .filter((payment) => isCash(payment) && timeOfPayment(payment) > clearedAt)
      .map(({ id, amount }) => ({ key: `${name}/${id}`, cash: sign * (Number(amount) || 0) }))
      .filter(({ key }) => !isTaken(key));
  return [
    ...moved(eventPayments(books.eventOrders), "event", 1),
    ...moved(paymentsOf(businessId, books.rawMaterialState, "raw_material_suppliers"), "raw_material_suppliers", -1),
    ...moved(paymentsOf(businessId, books.staffPayrollState, "staff_payroll"), "staff_payroll", -1),
  ];
}
