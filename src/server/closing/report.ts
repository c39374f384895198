/** One shop's day as the nightly report, its PDF and the owner's page show it. Compiling only reads. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { nowIso } from "../../shared/clock.ts";
import { addDays, type DayKey } from "../../shared/days.ts";
import { sumOf } from "../../shared/money.ts";
import {
  billsOn,
  closingFigures,
  type DailyClosingReport,
  type DayEntries,
  expensesOn,
  indianDay,
  type RestaurantBooks,
  restaurantDay,
} from "../../utils/closing/index.ts";
import { readBetween, readBooks } from "../restaurant/snapshots.ts";
import { salesBreakdowns } from "./breakdowns.ts";
import { getIstClock, getIstDateKey, istTimeText } from "./indianTime.ts";

const shops = new PostgresRepositoryAdapter("tenant");

const dayMs = 24 * 60 * 60 * 1000;

/**
 * What of a shop's books its closing needs: the day and the nine before it. Books that cannot be read now are empty, so
 * that the owner's page still gets its answer.
 */
export async function readOmniSnapForTenant(tenantId: string, day: DayKey): Promise<RestaurantBooks> {
  const until = Date.parse(indianDay(day).until);
  // A record can stand a little behind its own time, where a clock had to be put right.
  const span = { from: until - 10 * dayMs, before: until + dayMs };
  try {
    const [books, bills, kitchenExpenses, gallaMoneyInEntries, khataEntries] = await Promise.all([
      readBooks(tenantId, [
        ...(["restaurantMeta", "menu", "khataCustomers", "eventOrders"] as const),
        ...(["rawMaterialState", "staffPayrollState"] as const),
      ]),
      ...(Number.isNaN(until)
        ? []
        : ([
            readBetween(tenantId, "bills", span),
            readBetween(tenantId, "kitchenExpenses", span),
            readBetween(tenantId, "gallaMoneyInEntries", span),
            readBetween(tenantId, "khataEntries", span),
          ] as const)),
    ]);
    return { ...books, bills, kitchenExpenses, gallaMoneyInEntries, khataEntries };
  } catch (error) {
    console.error(`[DailyClosing] The books of ${tenantId} could not be read:`, error);
    return {};
  }
}

/** Without a day: India's today. */
export async function compileDailyClosingReport(tenantId: string, dayKey?: string): Promise<DailyClosingReport> {
  const dateKey = (dayKey || getIstDateKey()).slice(0, 10);
  const books = await readOmniSnapForTenant(tenantId, dateKey);
  const day = restaurantDay(books, indianDay(dateKey));
  const { billsCount, totalSales, cashReceived, ...totals } = closingFigures(day);
  return {
    tenantId,
    ...(await readShopHeader(tenantId, books)),
    dateKey,
    generatedAt: nowIso(),
    billsCount,
    totalSales,
    cashReceived,
    ...totals,
    hourlySeries: hourlySeries(day),
    tenDaySeries: tenDaySeries(books, dateKey),
    ...salesBreakdowns(billsOn(books, indianDay(dateKey)), books.menu),
    gallaEntries: day.moneyIn.map(({ at, amount, reason, addedBy }) => ({
      time: istTimeText(at),
      amount,
      reason,
      addedBy,
    })),
    bills: day.bills.map(({ line }) => line),
    udhaarEntries: day.bills
      .filter(({ paid }) => paid.udhaar > 0)
      .map(({ line, paid, customerPhone = "—" }) => ({
        customerName: line.customerName,
        customerPhone,
        billNumber: line.billNumber,
        amount: paid.udhaar,
        time: istTimeText(line.createdAt),
      })),
    recoveryEntries: day.recoveries.map(({ at, ...recovery }) => ({ ...recovery, time: istTimeText(at) })),
    rawPurchases: [...day.rawPurchases],
    vendorPayouts: [...day.vendorPayouts],
    staffPayouts: [...day.staffPayouts],
    expenses: [...day.expenses],
  };
}

async function readShopHeader(tenantId: string, { restaurantMeta }: RestaurantBooks) {
  const account = isDatabaseConfigured ? await shops.findById(tenantId).catch(() => null) : null;
  return {
    shopName: restaurantMeta?.name || account?.tradeName || account?.legalName || "Quenvo Restaurant",
    shopPhone: restaurantMeta?.phone || account?.phone || "",
    shopAddress: restaurantMeta?.address || account?.address || "",
  };
}

function hourlySeries({ bills, moneyIn }: DayEntries): DailyClosingReport["hourlySeries"] {
  const isIn = (hour: number, at: string) => getIstClock(at).hour === hour;
  return Array.from({ length: 24 }, (_, hour) => ({
    hour,
    label: `${hour % 12 || 12} ${hour < 12 ? "AM" : "PM"}`,
    sales: sumOf(
      bills.filter(({ line }) => isIn(hour, line.createdAt)),
      ({ line }) => line.grossTotal,
    ),
    moneyIn: sumOf(
      moneyIn.filter(({ at }) => isIn(hour, at)),
      ({ amount }) => amount,
    ),
  }));
}

/** The nine days before and the day itself; years of bills are looked through once. */
function tenDaySeries(books: RestaurantBooks, last: DayKey): DailyClosingReport["tenDaySeries"] {
  const days = Array.from({ length: 10 }, (_, at) => addDays(last, at - 9));
  const [first, end] = [indianDay(days[0]!), indianDay(last)];
  const span = { day: last, from: first.from, until: end.until };
  const [bills, expenses] = [billsOn(books, span), expensesOn(books, span)];
  return days.map((dateKey) => {
    const ofDay = <T extends { createdAt: string }>(records: readonly T[]) =>
      records.filter(({ createdAt }) => getIstDateKey(createdAt) === dateKey);
    const sold = ofDay(bills);
    return {
      dateKey,
      label: `${dateKey.slice(8)}/${dateKey.slice(5, 7)}`,
      sales: sumOf(sold, ({ grossTotal }) => Number(grossTotal)),
      expenses: sumOf(ofDay(expenses), ({ amount }) => Number(amount)),
      billsCount: sold.length,
    };
  });
}
