/** What a restaurant sold, by channel, payment, category and dish, and what its kitchen and staff cost. */
import { addDays, type DayKey, localDays, todayKey } from "../../shared/days.ts";
import { roundRupee } from "../../shared/money.ts";
import {
  isBillCountedInTotals,
  type RestaurantBill,
  type RestaurantOmniState,
  recordFigures,
} from "../../utils/restaurantOmniEngine/index.ts";
import { type PayrollRegisterRow, StaffPayrollEngine } from "../staff/staffPayrollEngine.ts";
import { type DateRange, inPeriod, monthOf } from "./periods.ts";

export type RestaurantPeriod = "TODAY" | "7D" | "MONTH" | "ALL";

export interface DishRow {
  name: string;
  category: string;
  quantity: number;
  sales: number;
  profit: number;
}

export const daysOfPeriod = (period: RestaurantPeriod, today: DayKey = todayKey()): DateRange =>
  ({
    TODAY: { startDate: today, endDate: today },
    "7D": { startDate: addDays(today, -6), endDate: today },
    MONTH: monthOf(today),
    ALL: { startDate: "", endDate: "9999" },
  })[period];

export type RestaurantReport = ReturnType<typeof buildRestaurantReport>;

export function buildRestaurantReport(
  books: Pick<RestaurantOmniState, "bills" | "kots" | "menu" | "khataCustomers" | "kitchenExpenses">,
  register: readonly PayrollRegisterRow[],
  period: RestaurantPeriod,
  today: DayKey = todayKey(),
) {
  const days = daysOfPeriod(period, today);
  const isMeant = inPeriod(days);
  const bills = books.bills.filter(({ createdAt }) => isMeant(createdAt));
  const approved = bills.filter(isBillCountedInTotals);
  const counted = (status: string) => bills.filter((bill) => bill.approvalStatus === status).length;
  const paid = recordFigures.billFigures;
  const sum = <T>(records: readonly T[], amountOf: (record: T) => number | undefined) =>
    records.reduce((total, record) => total + (amountOf(record) || 0), 0);

  const sales = sum(approved, ({ grossTotal }) => grossTotal);
  const makingCost = sum(approved, ({ makingCostTotal }) => makingCostTotal);
  const pettyCash = sum(
    books.kitchenExpenses.filter(({ createdAt, deletedAt }) => !deletedAt && isMeant(createdAt)),
    ({ amount }) => amount,
  );
  const staffEarned = sum(register, ({ earnedSalary }) => earnedSalary);
  const recoveries = books.khataCustomers.flatMap(({ recoveryHistory = [] }) => recoveryHistory);
  return {
    billCount: approved.length,
    pendingCount: counted("PENDING_APPROVAL"),
    rejectedCount: counted("REJECTED"),
    sales,
    makingCost,
    pettyCash,
    staffEarned,
    channels: channelsOf(approved, books.kots),
    payments: {
      cash: sum(approved, paid.cash),
      upi: sum(approved, paid.upi),
      card: sum(approved, paid.card),
      udhaar: sum(approved, paid.udhaar),
      /** By Zomato and Swiggy, into none of these purses. */
      online: sum(approved, paid.online),
      recovered: sum(
        recoveries.filter(({ dateIso }) => isMeant(dateIso)),
        ({ amount }) => amount,
      ),
    },
    ...dishesOf(approved, books.menu),
    staffPaid: sum(register, ({ totalPaidAllTime }) => totalPaidAllTime),
    /** Vendor payouts are not in it: the cost of the dishes already is. */
    netProfit: sales - makingCost - pettyCash - staffEarned,
  };
}

/** The wages of the same days as the sales. */
export const registerOf = (businessId: string, period: RestaurantPeriod, today: DayKey = todayKey()) =>
  StaffPayrollEngine.getPeriodRegisterSummary(
    businessId,
    ({ TODAY: "DAILY", "7D": "LAST_7_DAYS", MONTH: "MONTHLY", ALL: "ALL" } as const)[period],
    today,
  );

const channelNames = {
  DINE_IN: "Dine-In Table Sales",
  PARCEL: "Parcel / Takeaway & Online",
  QR_TABLE: "QR Table Orders",
} as const;
type Channel = keyof typeof channelNames;

/** A bill of a table at which a guest ordered by QR on that day counts as a QR order. */
function channelsOf(bills: readonly RestaurantBill[], kots: RestaurantOmniState["kots"]) {
  const dayOf = localDays();
  const at = ({ createdAt, tableLabel }: { createdAt: string; tableLabel: string }) =>
    `${dayOf(createdAt)} ${tableLabel}`;
  const ordered = new Set(kots.filter(({ orderSource }) => orderSource === "QR_CUSTOMER").map(at));
  const sums: Record<Channel, { count: number; total: number }> = {
    DINE_IN: { count: 0, total: 0 },
    PARCEL: { count: 0, total: 0 },
    QR_TABLE: { count: 0, total: 0 },
  };
  for (const bill of bills) {
    const isParcel = bill.orderType === "PARCEL" || bill.orderType === "ZOMATO_SWIGGY";
    const channel = sums[isParcel ? "PARCEL" : ordered.has(at(bill)) ? "QR_TABLE" : "DINE_IN"];
    channel.count++;
    channel.total += bill.grossTotal || 0;
  }
  const all = sums.DINE_IN.total + sums.PARCEL.total + sums.QR_TABLE.total;
  return (Object.keys(channelNames) as Channel[]).map((channel) => ({
    channel,
    name: channelNames[channel],
    ...sums[channel],
    share: all > 0 ? Math.round((sums[channel].total / all) * 100) : 0,
  }));
}

/** Both lists with what sold most first; a dish that left the menu is a main course. */
function dishesOf(bills: readonly RestaurantBill[], menu: RestaurantOmniState["menu"]) {
  const known = new Map<string, string>();
  for (const { id, name, category } of menu) {
    known.set(name.toLowerCase(), category || "Main Course");
    known.set(id, category || "Main Course");
  }
  const dishes = new Map<string, DishRow>();
  const categories = new Map<string, DishRow>();
  const rowOf = (rows: Map<string, DishRow>, name: string, category: string): DishRow => {
    const row = rows.get(name) ?? { name, category, quantity: 0, sales: 0, profit: 0 };
    if (row.quantity === 0) rows.set(name, row);
    return row;
  };
  for (const { items } of bills) {
    for (const { dishId, name = "", qty, unitPrice, unitMakingCost } of items ?? []) {
      const category = known.get(dishId) ?? known.get(name.toLowerCase()) ?? "Main Course";
      const quantity = qty || 1;
      const sales = roundRupee((unitPrice || 0) * quantity);
      const profit = sales - roundRupee((unitMakingCost || 0) * quantity);
      for (const row of [rowOf(dishes, name, category), rowOf(categories, category, category)]) {
        row.quantity += quantity;
        row.sales += sales;
        row.profit += profit;
      }
    }
  }
  const bySales = (a: DishRow, b: DishRow) => b.sales - a.sales;
  return { dishes: [...dishes.values()].sort(bySales), categories: [...categories.values()].sort(bySales) };
}
