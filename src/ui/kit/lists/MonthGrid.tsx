import { ActionIcon } from "@mantine/core";
import { ChevronLeft, ChevronRight } from "lucide-react";
import type { KeyboardEvent, ReactNode } from "react";
import { monthName, stepMonth } from "../../../shared/days.ts";
import styles from "./MonthGrid.module.css";

interface MonthGridProps {
  /** `YYYY-MM` */
  month: string;
  /** With it the month's name stands above, between the keys that turn it. */
  onMonth?(month: string): void;
  /** The last month there is anything to see of. */
  latest?: string;
  /** What the days tell, for people who hear the page. */
  label: string;
  /** A cell for each of `monthCells(month)`, the empty ones included. */
  children: ReactNode;
}

const weekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 };

/** Arrows lead to the day beside, above and below. */
function walk(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key];
  if (!step) return;
  event.preventDefault();
  const cells = [...event.currentTarget.children];
  (cells[cells.indexOf(event.target as Element) + step] as HTMLElement | undefined)?.focus();
}

/** A month as it hangs on the wall: the days in rows of seven under their weekdays. */
export const MonthGrid = ({ month, onMonth, latest, label, children }: MonthGridProps) => (
  <section aria-label={label}>
    {onMonth && (
      <header className={styles.bar}>
        <ActionIcon aria-label="Previous month" onClick={() => onMonth(stepMonth(month, -1))}>
          <ChevronLeft size={20} aria-hidden />
        </ActionIcon>
        <b title={label}>{monthName(month)}</b>
        <ActionIcon
          aria-label="Next month"
          disabled={latest !== undefined && month >= latest}
          onClick={() => onMonth(stepMonth(month, 1))}
        >
          <ChevronRight size={20} aria-hidden />
        </ActionIcon>
      </header>
    )}
    {/* biome-ignore lint/a11y/noStaticElementInteractions: the days are the buttons, and hear their own keys. */}
    <div className={styles.grid} onKeyDown={walk}>
      {weekdays.map((name) => (
        <span key={name} className={styles.weekday}>
          {name}
        </span>
      ))}
      {children}
    </div>
  </section>
);
