/** A shop's day as its strip of figures says it, on the dashboard and at the next start. */
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import type { DukanSummary } from "../../../utils/dukanStoreEngine/types.ts";

export interface CellInWords {
  label: string;
  value: string;
  tone: "due" | "plain";
  line: string;
}

export interface DayInWords {
  sales: { label: string; text: string; parts: readonly (readonly [name: string, text: string])[] };
  /** Galla, UPI, what went out and udhaar. */
  cells: readonly [CellInWords, CellInWords, CellInWords, CellInWords];
}

/** Beneath the sales of several days. */
export const givenBackLine = (amount: number): string[] =>
  amount > 0 ? [`Purana wapas ${formatInr(0 - amount)}`] : [];

/** What the parts of a day's sales have of older bills, and what was given back for those. */
export const ofOlderBills = (paidOtherwise: number, refunds: number) => [
  ...(paidOtherwise === 0 ? [] : [["Purane bill", formatInr(0 - paidOtherwise)] as const]),
  ...(refunds > 0 ? [["Purana wapas", formatInr(0 - refunds)] as const] : []),
];

/** `dues` are missing until the books that they are worked out from are there. */
export function dayInWords(
  figures: DukanSummary,
  dues: { total: number; count: number } | undefined,
  when: "today" | "that day",
): DayInWords {
  const cell = (label: string, value: string, line: string, isDue = false): CellInWords => ({
    label,
    value,
    tone: isDue ? "due" : "plain",
    line,
  });
  // These stand as they are now, whatever day is looked at.
  const abhi = when === "today" ? "" : " abhi";
  const galla = figures.todayMoneyIn > 0 ? `${formatInr(figures.todayMoneyIn)} dala ${when}` : "Cash in drawer";
  const udhaar =
    figures.todayUdhaarRecovered > 0
      ? `${formatInr(figures.todayUdhaarRecovered)} mila ${when}`
      : dues
        ? countOf(dues.count, "customer")
        : "\u00a0";
  return {
    sales: {
      label: `Sales · ${countOf(figures.invoiceCount, "bill")}`,
      text: formatInr(figures.billedSales),
      parts: [
        ["Cash", formatInr(figures.selectedCashSales)],
        ["UPI", formatInr(figures.selectedUpiSales)],
        ["Udhaar", formatInr(figures.selectedUdhaarSales)],
        ...(figures.todayPaidAhead > 0 ? [["Party", formatInr(figures.todayPaidAhead)] as const] : []),
        ...ofOlderBills(figures.todayPaidOtherwise, figures.todayRefunds),
      ],
    },
    cells: [
      cell(`Galla${abhi}`, formatInr(figures.netCashBalance), galla, figures.netCashBalance < 0),
      cell(`UPI${abhi}`, formatInr(figures.netUpiBalance), `${formatInr(figures.selectedDateUpiInflow)} ${when}`),
      // Goods that were bought are in it: the kharcha of the reports, which lowers the profit, is another sum.
      cell("Paisa gaya", formatInr(figures.todayExpenses), `${formatInr(figures.todayCashExpenses)} galla se`),
      cell(`Udhaar baaki${abhi}`, dues ? formatInr(dues.total) : "…", udhaar, !!dues && dues.total > 0),
    ],
  };
}
