/** A figure beside the one before it. */
import { addDays, todayKey } from "../../shared/days.ts";
import { groupIndian, roundPaise } from "../../shared/money.ts";
import { type DateRange, type ReportPeriod, resolveComparisonPeriod } from "../reports/periods.ts";

export type Trend = "UP" | "DOWN" | "NEUTRAL";

export interface PeriodComparison {
  currentPeriodLabel: string;
  previousPeriodLabel: string;
  currentValue: number;
  previousValue: number;
  difference: number;
  percentageChange: number;
  /** "+12.5%" */
  formattedChange: string;
  trendDirection: Trend;
  /** There was nothing to divide by. */
  isSafeZeroDivision: boolean;
}

export function comparePeriodValues(
  currentValue: number,
  previousValue: number,
  currentPeriodLabel = "Current Period",
  previousPeriodLabel = "Previous Period",
): PeriodComparison {
  const now = roundPaise(currentValue);
  const before = roundPaise(previousValue);
  return {
    currentPeriodLabel,
    previousPeriodLabel,
    currentValue: now,
    previousValue: before,
    difference: roundPaise(now - before),
    ...changeOf(now, before),
  };
}

type Change = Pick<PeriodComparison, "percentageChange" | "formattedChange" | "trendDirection" | "isSafeZeroDivision">;

function changeOf(now: number, before: number): Change {
  const change = (
    percentageChange: number,
    formattedChange: string,
    trendDirection: Trend,
    isSafeZeroDivision = true,
  ) => ({ percentageChange, formattedChange, trendDirection, isSafeZeroDivision });
  if (before === 0) return now > 0 ? change(100, "+100.0% (New)", "UP") : change(0, "0.0%", "NEUTRAL", now === 0);
  if (before > 0 && now === 0) return change(-100, "-100.0%", "DOWN");
  const percent = roundPaise(((now - before) / Math.abs(before)) * 100);
  const text = `${percent > 0 ? "+" : ""}${percent.toFixed(1)}%`;
  return change(percent, text, percent > 0 ? "UP" : percent < 0 ? "DOWN" : "NEUTRAL", false);
}

/** What a running period is fairly compared with: as many days as it has had, up to today. */
export function sameDaysBefore(period: ReportPeriod): DateRange {
  const before = resolveComparisonPeriod(period);
  const today = todayKey();
  if (today < period.startDate || period.endDate <= today) return before;
  const daysSoFar = Math.round((Date.parse(today) - Date.parse(period.startDate)) / 86_400_000);
  const [endDate = ""] = [addDays(before.startDate, daysSoFar), before.endDate].sort();
  return { startDate: before.startDate, endDate };
}

export interface KpiCard {
  key: string;
  label: string;
  value: number;
  formattedValue: string;
  previousValue: number;
  formattedPreviousValue: string;
  changeAmount: number;
  changePercentage: number;
  formattedChange: string;
  trend: "UP" | "DOWN" | "FLAT";
  periodLabel: string;
  isPositiveImprovement: boolean;
  unit?: string;
  infoTip?: string;
}

interface KpiOptions {
  isCurrency?: boolean;
  unit?: string;
  isPositiveImprovement?: boolean;
  infoTip?: string;
}

/** Without a previous value the card says nothing about a change. */
export function buildKpiCard(
  key: string,
  label: string,
  currentValue: number,
  previousValue: number | undefined,
  periodLabel: string,
  { isCurrency = true, unit, isPositiveImprovement, infoTip }: KpiOptions = {},
): KpiCard {
  const isCompared = previousValue !== undefined;
  const change = comparePeriodValues(currentValue, previousValue ?? currentValue, periodLabel, "Prev Period");
  const textOf = (value: number) =>
    isCurrency ? `₹${groupIndian(value, "paise")}` : unit ? `${value} ${unit}` : String(value);
  const trend = change.trendDirection === "NEUTRAL" ? "FLAT" : change.trendDirection;
  return {
    key,
    label,
    value: change.currentValue,
    formattedValue: textOf(change.currentValue),
    previousValue: isCompared ? change.previousValue : 0,
    formattedPreviousValue: isCompared ? textOf(change.previousValue) : "",
    changeAmount: change.difference,
    changePercentage: change.percentageChange,
    formattedChange: isCompared ? change.formattedChange : "",
    trend,
    periodLabel,
    isPositiveImprovement: isPositiveImprovement ?? trend === "UP",
    ...(unit !== undefined && { unit }),
    ...(infoTip !== undefined && { infoTip }),
  };
}
