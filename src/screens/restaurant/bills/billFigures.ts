/** The restaurant's bills of a period: which are shown, and what they come to. */
import { addDays, type DayKey, madeOn, todayKey } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import type { Period } from "../../../ui/kit/hooks/days.ts";
import { type RestaurantBill, recordFigures } from "../../../utils/restaurantOmniEngine/index.ts";

export type Validity = "ALL" | "VALID" | "VOID";

export const isVoid = (bill: RestaurantBill): boolean => bill.approvalStatus === "REJECTED";
export const isPending = (bill: RestaurantBill): boolean => bill.approvalStatus === "PENDING_APPROVAL";

const startOf = (day: DayKey): string => new Date(`${day}T00:00:00`).toISOString();

export function billsOfPeriod(
  bills: readonly RestaurantBill[],
  period: Period,
  customDay: DayKey,
  today: DayKey = todayKey(),
): readonly RestaurantBill[] {
  if (period === "all") return bills;
  if (period === "today") return madeOn(bills, today);
  if (period === "yesterday") return madeOn(bills, addDays(today, -1));
  if (period === "custom") return madeOn(bills, customDay);
  // Times are stored as texts that sort, so that a year of bills is looked through at once.
  const from = startOf(addDays(today, -6));
  const until = startOf(addDays(today, 1));
  return bills.filter(({ createdAt }) => createdAt >= from && createdAt < until);
}

export function billFigures(bills: readonly RestaurantBill[]) {
  const { count, sales, cash, upi, card, udhaar, online } = recordFigures.billFigures;
  return {
    counted: sumOf(bills, count),
    all: bills.length,
    void: bills.filter(isVoid).length,
    sales: sumOf(bills, sales),
    cash: sumOf(bills, cash),
    upi: sumOf(bills, upi),
    card: sumOf(bills, card),
    udhaar: sumOf(bills, udhaar),
    /** Paid out by Zomato and Swiggy. */
    online: sumOf(bills, online),
  };
}
