import { useState } from "react";
import type { DayKey } from "../../shared/days.ts";
import { dmy } from "../../shared/days.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { MonthGrid } from "../../ui/kit/lists/MonthGrid.tsx";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "./Closing.module.css";
import { buildClosingCalendarDays, daysWithSales } from "./closingDays.ts";

interface ClosingCalendarProps {
  businessId: string;
  isRestaurant: boolean;
  today: DayKey;
  day: DayKey;
  savedDays: readonly DayKey[];
  onChoose(day: DayKey): void;
}

/** Past days at a glance: a dot for sales, another for a day-book that was kept. */
export function ClosingCalendar({ businessId, isRestaurant, today, day, savedDays, onChoose }: ClosingCalendarProps) {
  const [chosenMonth, setMonth] = useState<string>();
  const month = chosenMonth ?? today.slice(0, 7);
  const sold = useStore(
    () =>
      daysWithSales(
        isRestaurant ? RestaurantOmniEngine.getState(businessId).bills : DukanStoreEngine.getState(businessId).bills,
      ),
    [RESTAURANT_OMNI_UPDATED_EVENT, DUKAN_STORE_UPDATED_EVENT],
  );
  return (
    <div>
      <MonthGrid
        month={month}
        onMonth={setMonth}
        label="Date-Wise Closing & PDF Statement Calendar (Pick Any Past Date)"
      >
        {buildClosingCalendarDays(month, sold, savedDays).map((cell, at) =>
          cell ? (
            <button
              key={cell.day}
              type="button"
              className={styles.day}
              title={`Open ${cell.day} Closing Statement & PDF`}
              aria-pressed={cell.day === day}
              disabled={cell.day > today}
              data-dot={cell.isSaved ? "saved" : cell.hasSales ? "sales" : undefined}
              onClick={() => onChoose(cell.day)}
            >
              {cell.number}
            </button>
          ) : (
            <span key={at} />
          ),
        )}
      </MonthGrid>
      <p className={styles.legend}>
        <span data-dot="saved">Saved PDF Archive</span>
        <span data-dot="sales">Active Sales Date</span>
        <span>Selected: {dmy(day)}</span>
      </p>
    </div>
  );
}
