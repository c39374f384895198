import type { DayKey } from "../../shared/days.ts";
import { roundPaise } from "../../shared/money.ts";
import { billedFor, salesIn } from "./records.ts";
import { assertReportPermission } from "./rights.ts";

/** What each of the day's 24 hours sold. */
export function salesByHour(businessId: string, day: DayKey, role = "CLIENT_ADMIN"): number[] {
  assertReportPermission(role, "sales.report.view");
  const hours = Array<number>(24).fill(0);
  for (const sale of salesIn(businessId, { startDate: day, endDate: day })) {
    hours[new Date(sale.createdAt).getHours()]! += billedFor(sale);
  }
  return hours.map(roundPaise);
}
