/** A restaurant's money as the reports read all money: bills, kharcha, khata, parties, vendors and wages. */
import { listOf, oncePerVersion } from "../../shared/lists.ts";
import { DukanStoreEngine, type OutsideMoney, outsideMoney } from "../../utils/dukanStoreEngine/index.ts";
import {
  type EventPayment,
  lateChangesIn,
  type MirroredPayment,
  paymentsOf,
  RestaurantOmniEngine,
  type RestaurantOmniState,
  recordFigures,
  timeOfPayment,
} from "../../utils/restaurantOmniEngine/index.ts";
import { counterBesideTables, isRestaurant } from "./besideTables.ts";
import { type CounterMovement, lateMovements, moneyOfCounter, movementsOf } from "./counterMoney.ts";
import { clearancesOf } from "./drawer.ts";

type Payment = Pick<MirroredPayment, "id" | "amount" | "mode" | "paymentDate" | "createdAt">;

const ofPayments = (payments: readonly Payment[], flow: CounterMovement["flow"], reference: string, sign: 1 | -1) =>
  payments.flatMap((payment) => {
    const { id, amount, mode } = payment;
    const isCash = mode === "CASH" || mode === "GALLA";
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

const moneyOfTables = oncePerVersion((books: RestaurantOmniState): readonly CounterMovement[] => {
  const { billFigures: bill, expenseFigures: spent, recoveryFigures: repaid } = recordFigures;
  const { businessId } = books;
  const nameOf = new Map(books.khataCustomers.map(({ id, name }) => [id, name]));
  return [
    ...books.bills.flatMap((one) =>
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

const both = oncePerVersion((counter: readonly CounterMovement[]) =>
  oncePerVersion((tables: readonly CounterMovement[]): readonly CounterMovement[] => counter.concat(tables)),
);

/** Worked out when somebody asks, once for each version of all money that may lie in the drawer. */
const withClearances = oncePerVersion((money: readonly CounterMovement[]) =>
  oncePerVersion((_backOffice: readonly OutsideMoney[]) => {
    let all: readonly CounterMovement[] | undefined;
    return (businessId: string) => {
      all ??= money.concat(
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
      return all;
    };
  }),
);

/** What the counter and the tables took and paid, each rupee once, and what the owner took out of the drawer. */
export function shopMoney(businessId: string): readonly CounterMovement[] {
  const money = isRestaurant(businessId)
    ? both(moneyOfCounter(counterBesideTables(businessId)))(moneyOfTables(RestaurantOmniEngine.getState(businessId)))
    : moneyOfCounter(DukanStoreEngine.getState(businessId));
  return withClearances(money)(outsideMoney(businessId))(businessId);
}
