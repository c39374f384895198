/*
 * Heads the dashboard with the title and date of the selected day, and offers the way to another
 * day or to a new start. The selected day is compared with today and the day before to find the
 * active chip, and a chosen chip is turned back into a day key for onSelect. The selection itself
 * is held by the parent. On a narrow screen the new-day button shrinks to a labelled icon.
 */
import { ActionIcon, Button } from "@mantine/core";
import { Sunrise } from "lucide-react";
import { addDays, type DayKey, dmy, time12 } from "../../shared/days.ts";
import { type BusinessDay, dayTitle, weekdayOf } from "../../ui/kit/hooks/businessDay.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PeriodChips } from "../../ui/kit/lists/PeriodChips.tsx";

interface DayHeadProps {
  day: BusinessDay;
  /** Since when the day's figures count, where it was started anew. */
  startedAt: string;
  onSelect(day: DayKey): void;
  onStartNewDay(): void;
}

/** Whose day is on the screen, and the way to another one. */
export function DayHead({ day, startedAt, onSelect, onStartNewDay }: DayHeadProps) {
  const isNarrow = useNarrow();
  const { today, selected } = day;
  const yesterday = addDays(today, -1);
  // If today is 5 March, then 5 March gives "today", 4 March "yesterday" and 1 March "custom".
  const chosen = selected === today ? "today" : selected === yesterday ? "yesterday" : "custom";
  const date = `${weekdayOf(selected)}, ${dmy(selected)}`;
  return (
    <PageTitle title={dayTitle(day)} aside={startedAt ? `${date} · ${time12(startedAt)} se` : date}>
      <PeriodChips
        label="Day"
        periods={["today", "yesterday", "custom"]}
        value={chosen}
        customDay={selected}
        onChange={(period, customDay) =>
          onSelect(period === "today" ? today : period === "yesterday" ? yesterday : customDay)
        }
      />
      {isNarrow ? (
        <ActionIcon variant="subtle" color="gray" size={44} aria-label="Start New Day" onClick={onStartNewDay}>
          <Sunrise size={20} aria-hidden />
        </ActionIcon>
      ) : (
        <Button variant="subtle" color="gray" leftSection={<Sunrise size={18} aria-hidden />} onClick={onStartNewDay}>
          Start New Day
        </Button>
      )}
    </PageTitle>
  );
}
