import { Button } from "@mantine/core";
import { useState } from "react";
import type { DayKey } from "../../shared/days.ts";
import { dmy } from "../../shared/days.ts";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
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
  /** Fetches the day-book that was kept of a day. */
  onOpenSaved(day: DayKey): void;
  onClose(): void;
}

/** Past days at a glance: a dot for sales, another for a day-book that was kept. */
export function ClosingCalendar(props: ClosingCalendarProps) {
  const { businessId, isRestaurant, today, day, savedDays, onChoose, onClose } = props;
  const [chosenMonth, setMonth] = useState<string>();
  const month = chosenMonth ?? today.slice(0, 7);
  const sold = useStore(
    () =>
      daysWithSales(
        isRestaurant ? RestaurantOmniEngine.getState(businessId).bills : DukanStoreEngine.getState(businessId).bills,
      ),
    [RESTAURANT_OMNI_UPDATED_EVENT, DUKAN_STORE_UPDATED_EVENT],
  );
  const choose = (chosen: DayKey) => {
    onChoose(chosen);
    onClose();
  };
  return (
    <Dialog title="Date Calendar" width={400} onClose={onClose}>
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
              onClick={() => choose(cell.day)}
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
      {isRestaurant && savedDays.length > 0 && (
        <section className={styles.saved}>
          <h2 className={styles.title}>Saved Old Date Reports:</h2>
          {savedDays.slice(0, 6).map((saved) => (
            <Button
              key={saved}
              variant="default"
              onClick={() => {
                choose(saved);
                props.onOpenSaved(saved);
              }}
            >
              {spanText(saved, saved)}
            </Button>
          ))}
        </section>
      )}
    </Dialog>
  );
}
