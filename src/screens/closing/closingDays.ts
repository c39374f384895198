/** The calendar of days that can be looked at again. */
import { type DayKey, localDays, monthCells } from "../../shared/days.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";
import { isBillCountedInTotals } from "../../utils/restaurantOmniEngine/index.ts";

export interface ClosingCalendarDay {
  day: DayKey;
  number: number;
  hasSales: boolean;
  isSaved: boolean;
}

/** Every day on which something was sold; years of bills are looked through once for each version of the list. */
export const daysWithSales = oncePerVersion((bills: readonly Pick<RestaurantBill, "createdAt">[]) => {
  const days = new Set<DayKey>();
  const dayOf = localDays();
  for (const bill of bills) {
    if (isBillCountedInTotals(bill as RestaurantBill)) days.add(dayOf(bill.createdAt));
  }
  return days;
});

/** The month's days after the empty cells that bring the first one under its weekday. */
export function buildClosingCalendarDays(
  month: string,
  sold: ReadonlySet<DayKey>,
  saved: readonly DayKey[],
): (ClosingCalendarDay | undefined)[] {
  return monthCells(month).map((day) =>
    day ? { day, number: Number(day.slice(8)), hasSales: sold.has(day), isSaved: saved.includes(day) } : undefined,
  );
}
