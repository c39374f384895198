import { type DayKey, monthCells } from "../../shared/days.ts";
import type { AttendanceStatus } from "../../utils/payroll/index.ts";
import { MonthGrid } from "../kit/lists/MonthGrid.tsx";
import styles from "./AttendanceMonth.module.css";

interface AttendanceMonthProps {
  month: string;
  onMonth?(month: string): void;
  latest?: string;
  marks: Readonly<Record<DayKey, AttendanceStatus>>;
  /** Letter and word of each mark, as its screen calls them. */
  looks: Readonly<Record<AttendanceStatus, { code: string; label: string }>>;
  /** A tap on a day; without it the days only tell. */
  onDay?(day: DayKey): void;
  isOpen?(day: DayKey): boolean;
}

/** One person's days at work: a letter for each mark, its colour beneath. */
export const AttendanceMonth = ({ marks, looks, onDay, isOpen, ...month }: AttendanceMonthProps) => (
  <MonthGrid {...month} label={`Attendance, ${month.month}`}>
    {monthCells(month.month).map((day, at) => {
      if (!day) return <span key={at} />;
      const status = marks[day];
      const look = status && looks[status];
      const words = `${day}: ${look?.label ?? "No mark"}`;
      const content = (
        <>
          {Number(day.slice(8))}
          <b>{look?.code}</b>
        </>
      );
      return onDay ? (
        <button
          key={day}
          type="button"
          className={styles.day}
          data-status={status}
          disabled={isOpen?.(day) === false}
          title={words}
          aria-label={words}
          onClick={() => onDay(day)}
        >
          {content}
        </button>
      ) : (
        <span key={day} className={styles.day} data-status={status} title={words}>
          {content}
        </span>
      );
    })}
  </MonthGrid>
);

/** What the letters mean. */
export const AttendanceLegend = ({ looks }: { looks: readonly [string, { code: string; label: string }][] }) => (
  <p className={styles.legend}>
    {looks.map(([status, { code, label }]) => (
      <span key={status} data-status={status}>
        {code} = {label}
      </span>
    ))}
  </p>
);
