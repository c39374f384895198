/**
 * The one profit of a shop, of any days: what was sold without tax and what instalments earned, less what the goods had
 * cost, less what the shop itself cost.
 */
import { DayLedger } from "../../shared/dayLedger.ts";
import type { DayKey } from "../../shared/days.ts";
import { oncePerName, oncePerVersions } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  type OutsideSale,
  type PettyExpense,
} from "../../utils/dukanStoreEngine/index.ts";
import { changesOfDays, type Difference, type LateChange } from "../../utils/lateChanges.ts";
import {
  lateChangesIn,
  type OtherMoney,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  type RestaurantOmniState,
} from "../../utils/restaurantOmniEngine/index.ts";
import { type InstalmentEarning, instalmentEarnings } from "../emi/earned.ts";
import { EMI_UPDATED_EVENT } from "../emi/registerBook.ts";
import { EXPENSES_UPDATED_EVENT } from "../expenses/expenseBook.ts";
import { readPayroll, STAFF_PAYROLL_UPDATED_EVENT } from "../staff/payrollBook.ts";
import { isRestaurant } from "./besideTables.ts";
import { backOfficeSales } from "./invoices.ts";
import { moneyOfOtherTills } from "./otherMoney.ts";
import { type RunningCost, voucherCosts } from "./runningCosts.ts";

/** Whoever shows a profit reads it again when one of these is raised. */
export const PROFIT_EVENTS = [
  DUKAN_STORE_UPDATED_EVENT,
  RESTAURANT_OMNI_UPDATED_EVENT,
  EXPENSES_UPDATED_EVENT,
  STAFF_PAYROLL_UPDATED_EVENT,
  EMI_UPDATED_EVENT,
].join(" ");

/** A restaurant counts wages from its payroll, which knows those of every till; the drawer has a second note of each. */
const wagesInDrawer = oncePerVersions(
  (expenses: readonly PettyExpense[], payments: readonly { createdAt: string }[]): readonly PettyExpense[] => {
    const paidAt = new Set(payments.map(({ createdAt }) => createdAt));
    return expenses.filter(({ category, createdAt }) => category === "STAFF_SALARY" && paidAt.has(createdAt));
  },
);

/** What was given back for bills of earlier days, of one book's changes. */
const ledgerOfChanges = () =>
  new DayLedger(({ at }: Difference) => at, {
    back: ({ kind, isOwnDay, figures: { sales = 0 } }) => (kind === "BILL" && !isOwnDay ? Math.max(0, 0 - sales) : 0),
  });
const noChanges: readonly LateChange[] = [];
const noneAtTables: NonNullable<RestaurantOmniState["lateChanges"]> = [];

const newLedgers = () => ({
  changes: ledgerOfChanges(),
  changesAtTables: ledgerOfChanges(),
  // A void of the back office is a sale of its own, below zero.
  office: new DayLedger(({ createdAt }: OutsideSale) => createdAt, {
    count: ({ sale }) => sale.count,
    sales: ({ sale }) => sale.sales,
    gst: ({ sale }) => sale.gst,
    cost: ({ sale }) => sale.cost,
    back: ({ isLateChange, sale }) => (isLateChange ? Math.max(0, 0 - sale.sales) : 0),
  }),
  otherTills: new DayLedger(({ createdAt }: OtherMoney) => createdAt, {
    count: ({ sale }) => sale?.count ?? 0,
    sales: ({ sale }) => sale?.sales ?? 0,
    gst: ({ sale }) => sale?.gst ?? 0,
    cost: ({ sale }) => sale?.cost ?? 0,
    udhaar: ({ sale }) => sale?.udhaar ?? 0,
    back: ({ isLateChange, sale }) => (isLateChange && sale ? Math.max(0, 0 - sale.sales) : 0),
    running: ({ running = 0 }) => running,
  }),
  vouchers: new DayLedger(({ day }: RunningCost) => `${day}T12:00:00`, { all: ({ amount }) => amount }),
  instalments: new DayLedger(({ day }: InstalmentEarning) => `${day}T12:00:00`, {
    interest: ({ interest }) => interest,
    fees: ({ fees }) => fees,
  }),
  wagesInDrawer: new DayLedger(({ createdAt }: PettyExpense) => createdAt, { all: ({ amount }) => amount }),
});
const ledgersOf = oncePerName(newLedgers);

/** What a restaurant's other tills sold and spent beside the tables, of which these books know only the sums. */
export const atOtherTills = (businessId: string, startDate: DayKey, endDate: DayKey) =>
  ledgersOf(businessId).otherTills.follow(moneyOfOtherTills(businessId)).sumsBetween(startDate, endDate);

export function profitIn(businessId: string, startDate: DayKey, endDate: DayKey) {
  const ledgers = ledgersOf(businessId);
  const { bills, expenses } = DukanStoreEngine.getFigures(startDate, endDate, businessId);
  const tables = RestaurantOmniEngine.getFigures(businessId, startDate, endDate);
  const between = <Entry, Figure extends string>(ledger: DayLedger<Entry, Figure>, list: readonly Entry[]) =>
    ledger.follow(list).sumsBetween(startDate, endDate);
  const office = between(ledgers.office, backOfficeSales(businessId));
  const others = atOtherTills(businessId, startDate, endDate);
  const vouchers = between(ledgers.vouchers, voucherCosts(businessId));
  const instalments = between(ledgers.instalments, instalmentEarnings(businessId));
  const wages = isRestaurant(businessId)
    ? tables.staff.all - between(ledgers.wagesInDrawer, wagesTwice(businessId)).all
    : 0;

  const { lateChanges = noChanges } = DukanStoreEngine.getState(businessId);
  const { lateChanges: changesAtTables = noneAtTables } = RestaurantOmniEngine.getState(businessId);
  const backAtTables = between(ledgers.changesAtTables, changesOfDays(lateChangesIn(changesAtTables))).back;
  const givenBack = roundPaise(
    between(ledgers.changes, changesOfDays(lateChanges)).back + backAtTables + office.back + others.back,
  );

  const sales = roundPaise(bills.sales + tables.bills.sales + office.sales + others.sales);
  const gst = roundPaise(bills.gst + tables.bills.gst + office.gst + others.gst);
  const instalmentsEarned = roundPaise(instalments.interest + instalments.fees);
  const netRevenue = roundPaise(sales - gst + instalmentsEarned);
  const goodsCost = roundPaise(bills.cost + tables.bills.cost + office.cost + others.cost);
  const runningCosts = roundPaise(expenses.running + tables.expenses.all + vouchers.all + others.running + wages);
  const profit = roundPaise(netRevenue - goodsCost - runningCosts);
  return {
    billCount: bills.count + tables.bills.count + office.count + others.count,
    /** With tax, as the customers paid it, and less what was given back for bills of earlier days. */
    sales,
    givenBack,
    /** Of the days' own bills: what people call their sales. */
    billedSales: roundPaise(sales + givenBack),
    billedAtTables: roundPaise(tables.bills.sales + backAtTables),
    gst,
    /** Interest and fees of plans, which stand on no bill. */
    instalmentsEarned,
    instalmentInterest: instalments.interest,
    instalmentFees: instalments.fees,
    /** Without tax; what instalments earned is in it. */
    netRevenue,
    goodsCost,
    runningCosts,
    profit,
    marginPercent: netRevenue > 0 ? Math.round((profit / netRevenue) * 100) : 0,
  };
}

const wagesTwice = (businessId: string): readonly PettyExpense[] =>
  wagesInDrawer(DukanStoreEngine.getState(businessId).expenses, readPayroll(businessId).payments);
