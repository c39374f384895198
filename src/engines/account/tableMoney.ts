/** A restaurant's money as the reports read all money: bills, kharcha, khata, parties, vendors and wages. */
import { addDays, type DayKey } from "../../shared/days.ts";
import { listOf, oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { isFromDrawer } from "../../shared/waysToPay.ts";
import { type DukanState, DukanStoreEngine, type OutsideMoney } from "../../utils/dukanStoreEngine/index.ts";
import {
  type EventPayment,
  lateChangesIn,
  type MirroredPayment,
  paymentsOf,
  type RestaurantBill,
  RestaurantOmniEngine,
  type RestaurantOmniState,
  recordFigures,
  timeOfPayment,
} from "../../utils/restaurantOmniEngine/index.ts";
import { counterBesideTables, isRestaurant } from "./besideTables.ts";
import { type CounterMovement, lateMovements, moneyBesideBills, moneyOfBills, movementsOf } from "./counterMoney.ts";
import { clearancesOf } from "./drawer.ts";
import { outsideMoney } from "./money.ts";

type Payment = Pick<MirroredPayment, "id" | "amount" | "mode" | "paymentDate" | "createdAt">;

const ofPayments = (payments: readonly Payment[], flow: CounterMovement["flow"], reference: string, sign: 1 | -1) =>
  payments.flatMap((payment) => {
    const { id, amount, mode } = payment;
    const isCash = isFromDrawer(mode);
    const named = payment as { staffName?: string; supplierName?: string };
    return movementsOf({
      id,
      at: timeOfPayment(payment),
      flow,
      reference,
      description: named.staffName ?? named.supplierName ?? "",
      cash: isCash ? sign * amount : 0,
      upi: isCash ? 0 : sign * amount,
    });
  });

const { billFigures: bill, expenseFigures: spent, recoveryFigures: repaid } = recordFigures;

const ofTableBills = oncePerVersion((bills: readonly RestaurantBill[]): readonly CounterMovement[] =>
  bills.flatMap((one) =>
    movementsOf({
      id: one.id,
      at: one.createdAt,
      flow: "SALE",
      reference: one.billNumber,
      description: one.khataCustomerName || one.customerName || one.tableLabel,
      cash: bill.cash(one),
      upi: bill.upi(one) + bill.card(one),
    }),
  ),
);

const besideTableBills = oncePerVersion((books: RestaurantOmniState): readonly CounterMovement[] => {
  const { businessId } = books;
  const nameOf = new Map(books.khataCustomers.map(({ id, name }) => [id, name]));
  return [
    ...books.kitchenExpenses.flatMap((one) =>
      movementsOf({
        id: one.id,
        at: one.createdAt,
        flow: "EXPENSE",
        reference: one.categoryLabel,
        description: one.note ?? "",
        cash: -spent.cash(one),
        upi: -spent.upi(one),
      }),
    ),
    ...(books.khataEntries ?? []).flatMap((one) =>
      movementsOf({
        id: one.id,
        at: one.dateIso,
        flow: "COLLECTION",
        reference: "Jama",
        description: nameOf.get(one.accountId) ?? "",
        cash: repaid.cash(one),
        upi: repaid.upi(one),
      }),
    ),
    ...books.gallaMoneyInEntries.flatMap(({ id, createdAt, reason, amount }) =>
      movementsOf({
        id,
        at: createdAt,
        flow: "OWNER_IN",
        reference: "Galla",
        description: reason,
        cash: amount,
        upi: 0,
      }),
    ),
    ...books.eventOrders.flatMap((order) =>
      ofPayments(listOf<EventPayment>(order.payments), "COLLECTION", order.hostName, 1),
    ),
    ...ofPayments(paymentsOf(businessId, books.rawMaterialState, "raw_material_suppliers"), "PURCHASE", "Vendor", -1),
    ...ofPayments(paymentsOf(businessId, books.staffPayrollState, "staff_payroll"), "EXPENSE", "Staff", -1),
    ...lateMovements(lateChangesIn(books.lateChanges ?? none)),
  ];
});
const none: NonNullable<RestaurantOmniState["lateChanges"]> = [];

const both = oncePerVersions(
  (counter: readonly CounterMovement[], tables: readonly CounterMovement[]): readonly CounterMovement[] =>
    counter.concat(tables),
);

/** What its owner took out of the drawer; worked out once for each version of all money that may lie in it. */
const taken = oncePerVersions(
  (
    _counter: DukanState,
    _tables: RestaurantOmniState,
    _backOffice: readonly OutsideMoney[],
    businessId: string,
  ): readonly CounterMovement[] =>
    clearancesOf(businessId).flatMap(({ at, amount }) =>
      movementsOf({
        id: `cleared ${at}`,
        at,
        flow: "OWNER_OUT",
        reference: "Galla",
        description: "Galla khali kiya",
        cash: 0 - amount,
        upi: 0,
      }),
    ),
);

function booksOf(businessId: string) {
  const tables = RestaurantOmniEngine.getState(businessId);
  const counter = isRestaurant(businessId) ? counterBesideTables(businessId) : DukanStoreEngine.getState(businessId);
  return { counter, tables, cleared: taken(counter, tables, outsideMoney(businessId), businessId) };
}

/** What the counter and the tables took and paid, each rupee once, and what the owner took out of the drawer. */
export function shopMoney(businessId: string): readonly CounterMovement[] {
  const { counter, tables, cleared } = booksOf(businessId);
  const atCounter = both(moneyOfBills(counter.bills), moneyBesideBills(counter));
  const atTables = isRestaurant(businessId) ? both(ofTableBills(tables.bills), besideTableBills(tables)) : [];
  return both(atTables.length > 0 ? both(atCounter, atTables) : atCounter, cleared);
}

/** The same up to the end of some days, in any order: all bills before them are one sum, as nobody asks for each. */
export function shopMoneyUntil(businessId: string, from: DayKey, to: DayKey): readonly CounterMovement[] {
  const { counter, tables, cleared } = booksOf(businessId);
  const dayBefore = addDays(from, -1);
  const atCounter = DukanStoreEngine.getBillsByDay(businessId);
  const sold = atCounter.sumsBetween("", dayBefore);
  const money = [
    asOneSum(sold.cash, sold.upi),
    ...atCounter.daysBetween(from, to).map((day) => moneyOfBills(atCounter.on(day))),
    moneyBesideBills(counter),
  ];
  if (isRestaurant(businessId)) {
    const atTables = RestaurantOmniEngine.getBillsByDay(businessId);
    const served = atTables.sumsBetween("", dayBefore);
    money.push(
      asOneSum(served.cash, served.upi + served.card),
      ...atTables.daysBetween(from, to).map((day) => ofTableBills(atTables.on(day))),
      besideTableBills(tables),
    );
  }
  return [...money, cleared].flat();
}

const asOneSum = (cash: number, upi: number): readonly CounterMovement[] =>
  movementsOf({
    id: "earlier bills",
    at: new Date(0).toISOString(),
    flow: "SALE",
    reference: "",
    description: "",
    cash,
    upi,
  });
