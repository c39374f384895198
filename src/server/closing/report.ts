/** One shop's day as the nightly report, its PDF and the owner's page show it. Compiling only reads. */

import { isDatabaseConfigured } from "../../db/client.ts";
import { letOthersIn } from "../../db/longWork.ts";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { dayMs, nowIso, nowMs } from "../../shared/clock.ts";
import { addDays, type DayKey } from "../../shared/days.ts";
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import {
  billsOn,
  cashLeftBy,
  closingFigures,
  type DailyClosingReport,
  type DayEntries,
  type DaySpan,
  type DrawerOfDay,
  drawerOfDay,
  indianDay,
  type RestaurantBooks,
  restaurantDay,
} from "../../utils/closing/index.ts";
import type { RestaurantGallaClearance } from "../../utils/restaurantOmniEngine/types.ts";
import { hasBetween, readBetween, readBooks } from "../restaurant/snapshots.ts";
import { salesBreakdowns } from "./breakdowns.ts";
import { getIstClock, getIstDateKey, istTimeText } from "./indianTime.ts";

const shops = new PostgresRepositoryAdapter("tenant");

/** Who never empties the drawer is not told what lies in it, once that would mean reading months of books every night. */
const longestDrawerMs = 60 * dayMs;

/**
 * What of a shop's books its closing needs: the day, the nine before it, and whatever lies in the drawer since it was last
 * emptied. Books that cannot be read now are empty, so that the owner's page still gets its answer.
 */
export async function readOmniSnapForTenant(tenantId: string, day: DayKey): Promise<ClosingBooks> {
  const { from, until } = indianDay(day);
  const end = Date.parse(until);
  try {
    const books = await readBooks(tenantId, [
      ...(["restaurantMeta", "menu", "khataCustomers", "eventOrders", "gallaClearances"] as const),
      ...(["rawMaterialState", "staffPayrollState"] as const),
    ]);
    if (Number.isNaN(end)) return books;
    const oldest = end - longestDrawerMs;
    const clearances = listOf<RestaurantGallaClearance>(books.gallaClearances).map(({ clearedAt }) => clearedAt);
    // Of a day on which it was emptied the morning is told as well.
    const earlier = clearances.filter((time) => time < from && Date.parse(time) >= oldest);
    const cleared = earlier.sort().at(-1) ?? "";
    const isWhole = !!cleared || !(await hasOlder(tenantId, oldest));
    const since = Math.min(end - 10 * dayMs, cleared ? Date.parse(cleared) : isWhole ? oldest : end);
    // A record can stand a little behind its own time, where a clock had to be put right.
    const span = { from: since - dayMs, before: end + dayMs };
    const [bills, kitchenExpenses, gallaMoneyInEntries, khataEntries, otherMoney, lateChanges] = await Promise.all([
      readBetween(tenantId, "bills", span),
      readBetween(tenantId, "kitchenExpenses", span),
      readBetween(tenantId, "gallaMoneyInEntries", span),
      readBetween(tenantId, "khataEntries", span),
      readBetween(tenantId, "otherMoney", span),
      // Bills read as they are now: what was changed since then tells what they were.
      readBetween(tenantId, "lateChanges", { from: span.from, before: nowMs() + dayMs }),
    ]);
    const read = { ...books, bills, kitchenExpenses, gallaMoneyInEntries, khataEntries, otherMoney, lateChanges };
    return isWhole ? { ...read, drawerSince: cleared } : read;
  } catch (error) {
    console.error(`[DailyClosing] The books of ${tenantId} could not be read:`, error);
    return {};
  }
}

interface ClosingBooks extends RestaurantBooks {
  /** The last clearance before the day, from which on the books are here; empty where all of them are. */
  drawerSince?: string;
}

async function hasOlder(tenantId: string, time: number): Promise<boolean> {
  for (const list of ["bills", "gallaMoneyInEntries"] as const) {
    if (await hasBetween(tenantId, list, { from: 1, before: time })) return true;
  }
  return false;
}

function drawerIn(books: ClosingBooks, day: DayKey): DrawerOfDay | undefined {
  const { drawerSince } = books;
  if (drawerSince === undefined) return undefined;
  const first = drawerSince
    ? getIstDateKey(drawerSince)
    : getIstDateKey(Date.parse(indianDay(day).until) - longestDrawerMs);
  const cashOf = (span: DaySpan) => closingFigures(restaurantDay(books, span)).netCashInHand;
  const sums = new Map<DayKey, number>();
  for (let at = first; at <= day; at = addDays(at, 1)) sums.set(at, cashOf(indianDay(at)));
  return drawerOfDay(day, {
    clearances: listOf<RestaurantGallaClearance>(books.gallaClearances)
      .map(({ clearedAt }) => clearedAt)
      .filter((time) => time >= drawerSince),
    dayOf: getIstDateKey,
    cashOn: (from, to) => sumOf([...sums], ([at, cash]) => (from <= at && at <= to ? cash : 0)),
    cashAfter: (time) =>
      cashOf({ ...indianDay(getIstDateKey(time)), from: time, after: time }) + cashLeftBy(books, time),
  });
}

/** Without a day: India's today. */
export async function compileDailyClosingReport(tenantId: string, dayKey?: string): Promise<DailyClosingReport> {
  const dateKey = (dayKey || getIstDateKey()).slice(0, 10);
  const books = await readOmniSnapForTenant(tenantId, dateKey);
  const day = restaurantDay(books, indianDay(dateKey));
  const totals = closingFigures(day);
  const lines = day.bills.map(({ line }) => line);
  await letOthersIn();
  const drawer = drawerIn(books, dateKey);
  return {
    tenantId,
    ...(await readShopHeader(tenantId, books)),
    dateKey,
    generatedAt: nowIso(),
    ...totals,
    ...(drawer && { drawer }),
    hourlySeries: hourlySeries(day),
    tenDaySeries: await tenDaySeries(books, dateKey),
    ...salesBreakdowns(lines, billsOn(books, indianDay(dateKey)), books.menu),
    gallaEntries: day.moneyIn.map(({ at, amount, reason, addedBy }) => ({
      time: istTimeText(at),
      amount,
      reason,
      addedBy,
    })),
    bills: lines,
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
  const hours = Array.from({ length: 24 }, (_, hour) => ({
    hour,
    label: `${hour % 12 || 12} ${hour < 12 ? "AM" : "PM"}`,
    sales: [] as number[],
    moneyIn: [] as number[],
  }));
  const ofToday = bills.filter(({ line }) => !line.isLateChange);
  for (const { line } of ofToday) hours[getIstClock(line.createdAt).hour]?.sales.push(line.grossTotal);
  for (const { at, amount } of moneyIn) hours[getIstClock(at).hour]?.moneyIn.push(amount);
  return hours.map((each) => ({ ...each, sales: sumOf(each.sales, Number), moneyIn: sumOf(each.moneyIn, Number) }));
}

/** The nine days before and the day itself; between two of them others have their turn. */
async function tenDaySeries(books: RestaurantBooks, last: DayKey): Promise<DailyClosingReport["tenDaySeries"]> {
  const series: DailyClosingReport["tenDaySeries"] = [];
  for (let before = 9; before >= 0; before--) {
    await letOthersIn();
    const dateKey = addDays(last, -before);
    const { billedSales, kitchenExpensesTotal, billsCount } = closingFigures(restaurantDay(books, indianDay(dateKey)));
    series.push({
      dateKey,
      label: `${dateKey.slice(8)}/${dateKey.slice(5, 7)}`,
      sales: billedSales,
      expenses: kitchenExpensesTotal,
      billsCount,
    });
  }
  return series;
}
