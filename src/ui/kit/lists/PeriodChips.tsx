import { CalendarDays } from "lucide-react";
import { useRef, useState } from "react";
import { flushSync } from "react-dom";
import { type DayKey, dmy, todayKey } from "../../../shared/days.ts";
import type { Period } from "../hooks/days.ts";
import styles from "./Chips.module.css";
import { Chips } from "./Chips.tsx";

const periodLabels: Record<Period, string> = {
  all: "All",
  today: "Today",
  yesterday: "Yesterday",
  week: "Week",
  month: "Month",
  custom: "Date",
};

interface PeriodChipsProps {
  periods?: readonly Period[];
  value: Period;
  /** The day behind "Date", as `YYYY-MM-DD`. */
  customDay: DayKey;
  onChange(period: Period, customDay: DayKey): void;
  label?: string;
  /** Six of them fit beside a list. */
  tight?: boolean;
}

/** Periods as chips; "Date" opens the device's own calendar and then carries the chosen day. */
export function PeriodChips({ periods, value, customDay, onChange, label = "Period", tight }: PeriodChipsProps) {
  const calendar = useRef<HTMLInputElement>(null);
  // A calendar costs a slow phone a tenth of a second, and most days nobody opens it.
  const [isAskedFor, setAskedFor] = useState(value === "custom");
  const openCalendar = () => {
    // The browser shows its calendar only on a field for dates, and only during the tap.
    flushSync(() => setAskedFor(true));
    try {
      calendar.current?.showPicker();
    } catch {
      calendar.current?.focus(); // an old browser types the date instead
    }
  };
  const items = (periods ?? (Object.keys(periodLabels) as Period[])).map((period) => ({
    value: period,
    label:
      period !== "custom" ? (
        periodLabels[period]
      ) : (
        <>
          {!tight && <CalendarDays size={16} aria-hidden />}
          {value === "custom" && customDay ? dmy(customDay) : periodLabels.custom}
        </>
      ),
  }));
  return (
    <div className={styles.withCalendar}>
      <Chips
        tight={tight}
        items={items}
        value={value}
        label={label}
        onChange={(period) => {
          onChange(period, customDay || todayKey());
          if (period === "custom") openCalendar();
        }}
      />
      <input
        ref={calendar}
        type={isAskedFor ? "date" : "text"}
        className={styles.calendar}
        tabIndex={-1}
        aria-label="Choose a date"
        max={todayKey()}
        value={customDay}
        onChange={(event) => event.currentTarget.value && onChange("custom", event.currentTarget.value)}
      />
    </div>
  );
}
