/** Pieces that several business reports draw alike. */
import { comparePeriodValues, sameDaysBefore } from "../../../engines/analytics/comparison.ts";
import type { DateRange, ReportPeriod } from "../../../engines/reports/index.ts";
import { addDays, type DayKey, dmy, stepMonth, todayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { type WayToPay, waysToPay } from "../../../shared/waysToPay.ts";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { type Bar, Bars, ChartBox } from "../../../ui/reports/charts.tsx";
import type { ReportColumn } from "../../../ui/reports/reportTable.ts";
import styles from "./Business.module.css";

/** How the period stands against as many days before it; nothing while there was nothing then. */
export function Before({ period, amount, then, isGood = true }: BeforeProps) {
  const days = sameDaysBefore(period);
  const before = then(days);
  if (before <= 0) return null;
  const { formattedChange, trendDirection } = comparePeriodValues(amount, before);
  const tone = trendDirection === "NEUTRAL" ? "plain" : (trendDirection === "UP") === isGood ? "paid" : "warn";
  return (
    <StatCard
      label={`vs ${spanText(days.startDate, days.endDate).replace(/ \d{4}$/, "")}`}
      value={formattedChange}
      lines={[`${formatInr(before)} then`]}
      tone={tone}
    />
  );
}

interface BeforeProps {
  period: ReportPeriod;
  amount: number;
  then(days: DateRange): number;
  /** Whether more of it is better. */
  isGood?: boolean;
}

const dayMs = 86_400_000;
/** "Dec" */
const monthWord = (month: string): string => dmy(`${month.slice(0, 7)}-15`).split(" ")[1] ?? "";

/** What came back of bills from before the day or period; the sum above is without it. */
export const givenBackPart = (amount: number): (readonly [name: string, text: string])[] =>
  amount > 0 ? [["Purana wapas", formatInr(0 - amount)]] : [];

/** A bar for each day of up to a month, else for each month. */
export function Course({ title, name, period, days, hasAverage }: CourseProps) {
  const count = Math.round((Date.parse(period.endDate) - Date.parse(period.startDate)) / dayMs) + 1;
  if (count < 2 || days.length === 0) return null;
  const isDaily = count <= 31;
  const keys = isDaily
    ? Array.from({ length: count }, (_, at) => addDays(period.startDate, at))
    : monthsOf(period).slice(-24);
  const sums = new Map<string, number>();
  for (const { date, amount } of days) {
    const key = isDaily ? date : date.slice(0, 7);
    sums.set(key, (sums.get(key) ?? 0) + amount);
  }
  const now = isDaily ? todayKey() : todayKey().slice(0, 7);
  const most = Math.max(...keys.map((key) => sums.get(key) ?? 0));
  const best = keys.find((key) => (sums.get(key) ?? 0) === most);
  const over = keys.filter((key) => key < now && sums.has(key));
  const average = over.reduce((sum, key) => sum + sums.get(key)!, 0) / over.length;
  const bars = keys.map((key): Bar => {
    const amount = sums.get(key) ?? 0;
    const isNow = key === now;
    return {
      label: isDaily ? String(Number(key.slice(8))) : monthWord(key),
      value: key > now ? null : amount,
      ...(isNow && { look: "open", note: isDaily ? "Aaj" : "" }),
      ...(key === best && !isNow && { look: "top", note: `${nameOf(key)} ${formatInr(amount, "whole")}` }),
    };
  });
  return (
    <ChartBox title={`${title} by ${isDaily ? "day" : "month"}`}>
      <Bars bars={bars} name={name} average={hasAverage && over.length > 1 ? Math.round(average) : undefined} />
    </ChartBox>
  );
}

interface CourseProps {
  title: string;
  /** What a bar shows. */
  name: string;
  period: DateRange;
  days: readonly { date: DayKey; amount: number }[];
  /** For what happens every day. */
  hasAverage?: boolean;
}

const nameOf = (key: string): string =>
  key.length > 7 ? new Date(`${key}T12:00:00`).toLocaleDateString("en-IN", { weekday: "short" }) : monthWord(key);

function monthsOf({ startDate, endDate }: DateRange): string[] {
  const found: string[] = [];
  for (let month = startDate.slice(0, 7); month <= endDate.slice(0, 7); month = stepMonth(month, 1)) found.push(month);
  return found;
}

/** What part of the whole a row is, as a bar and a percentage. */
export const shareColumn = <T,>(amountOf: (row: T) => number, rows: readonly T[], whole: number): ReportColumn<T> => {
  const most = Math.max(...rows.slice(0, 1).map(amountOf), 0);
  const percent = (row: T) => (whole > 0 ? `${((amountOf(row) / whole) * 100).toFixed(1)}%` : "–");
  return {
    key: "share",
    label: "Share",
    number: true,
    width: "9rem",
    phone: "hidden",
    value: percent,
    cell: (row) => (
      <span className={styles.share}>
        <i style={{ width: `${most > 0 ? Math.max(0, (amountOf(row) / most) * 100) : 0}%` }} />
        <span>{percent(row)}</span>
      </span>
    ),
  };
};

const otherMethods: Readonly<Record<string, string>> = {
  BANK: "Bank",
  STORE_CREDIT: "Udhaar",
  CREDIT: "Udhaar",
  OTHER: "Other",
};

export function methodName(method: string): string {
  const code = method.toUpperCase();
  return waysToPay[code as WayToPay]?.label ?? otherMethods[code] ?? method;
}
