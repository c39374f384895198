import type { BusinessTotals } from "../../../engines/workbook/index.ts";
import { addDays, dateTimeText, time12, todayKey, toLocalDateKey } from "../../../shared/days.ts";
import { groupIndian } from "../../../shared/money.ts";

/** "1,23,456.5" */
export const plainAmount = (amount: number): string => groupIndian(amount, "upToThree");

/** What goes along with the file, for whoever receives it. */
export const summaryText = (shopName: string, totals: BusinessTotals): string =>
  [
    `*Quenvo Rezu — Business Backup (${shopName})*`,
    `Date: ${new Date().toLocaleDateString("en-IN")}`,
    `Total Bills: ${totals.totalBills}`,
    `Total Sales: ₹${plainAmount(totals.billedSales)}`,
    `Net Profit/Loss: ₹${plainAmount(totals.netProfit)}`,
    `Customer Udhaari Pending: ₹${plainAmount(totals.totalUdhaariPending)}`,
    `Vendor Payables Pending: ₹${plainAmount(totals.totalVendorDue)}`,
  ].join("\n");

/** "Today, 06:40 pm", "24 Dec 2026, 09:04 pm" */
export function whenText(time: string): string {
  const day = toLocalDateKey(time);
  if (day === todayKey()) return `Today, ${time12(time)}`;
  if (day === addDays(todayKey(), -1)) return `Yesterday, ${time12(time)}`;
  return dateTimeText(time);
}

/** "4.6 MB", "320 KB" */
export const sizeText = (bytes: number): string =>
  bytes >= 1_000_000 ? `${(bytes / 1_000_000).toFixed(1)} MB` : `${Math.max(1, Math.round(bytes / 1000))} KB`;
