/*
 * Draws the wide attendance register: a summary of the chosen day on top, then a row per working
 * person with marking keys, a cell for each day of the month, payable days, balance and a pay
 * button. The figures come from the register passed in, and nothing is kept here between renders.
 * Marks go straight to the register, while turning the day or month, opening a person and paying
 * go back to the caller through callbacks.
 */
import { Button } from "@mantine/core";
import { Check, ChevronLeft, ChevronRight } from "lucide-react";
import type { CSSProperties } from "react";
import type { AttendanceStatus } from "../../../engines/staff/staffPayrollEngine.ts";
import { addDays, addMonths, daysOfMonth, monthName, todayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { Rupees } from "../../../ui/kit/figures/Rupees.tsx";
import styles from "./Attendance.module.css";
import type { AttendanceProps } from "./Attendance.tsx";
import { type DayRegister, dayWords } from "./dayRegister.ts";
import { KeyWords, MarkKeys } from "./MarkKeys.tsx";
import { ATTENDANCE_STATUS_OPTIONS } from "./payrollRules.ts";

/**
 * Takes the register already worked out in place of the raw marks, and the four callbacks from
 * Attendance, so their signatures are written in one place.
 */
type MonthAttendanceProps = { register: DayRegister } & Pick<AttendanceProps, "onDay" | "onMonth" | "onOpen" | "onPay">;

/** The day's keys with the whole month beside them. */
export function MonthAttendance({ register, onDay, onMonth, onOpen, onPay }: MonthAttendanceProps) {
  // statusOf answers for the chosen day and statusOn for a given one. The first decides whether a
  // row is flagged as waiting, the second fills the month's cells.
  const { day, month, working, statusOf, statusOn } = register;
  // Its length goes to the stylesheet as --days, so the grid can follow months of 28 to 31 days.
  // Each entry is a day key, and slice(8) takes the day out of it: "2024-03-07" gives "07", shown
  // as 7.
  const days = daysOfMonth(month);
  // The heading and each row must have the same cells in the same order: name and keys, a gap, the
  // days, payable days, balance, pay. A column added to one has to be added to the other. The
  // Sunday test puts noon into the date because a bare date is read as UTC and can fall on the day
  // before in local time. Payable days of 21.5 are drawn as 21 and a separate ½.
  return (
    <div className={styles.page}>
      <DaySummary register={register} />
      <section
        className={styles.register}
        aria-label={`Attendance, ${monthName(month)}`}
        style={{ "--days": days.length } as CSSProperties}
      >
        <Turning register={register} onDay={onDay} onMonth={onMonth} />
        <div className={styles.head}>
          <KeyWords register={register} />
          <span />
          {days.map((one) => (
            <span
              key={one}
              className={styles.day}
              data-sunday={new Date(`${one}T12:00:00`).getDay() === 0 || undefined}
              aria-current={one === day ? "date" : undefined}
            >
              {Number(one.slice(8))}
            </span>
          ))}
          <span className={styles.number}>Days</span>
          <span className={styles.number}>Baaki</span>
          <span />
        </div>
        {working.map((row) => (
          <div key={row.staff.id} className={styles.row} data-waiting={!statusOf(row.staff) || undefined}>
            <MarkKeys staff={row.staff} register={register} onOpen={onOpen} />
            <span />
            {days.map((one) => (
              <Cell key={one} status={statusOn(row.staff, one)} isChosen={one === day} />
            ))}
            <span className={styles.number}>
              {Math.floor(row.effectivePayableDays)}
              <span className={styles.half}>{row.effectivePayableDays % 1 ? "½" : ""}</span>
            </span>
            <b className={styles.number}>{formatInr(row.netRemainingPayable)}</b>
            <button
              type="button"
              className={styles.pay}
              aria-label={`Pay ${row.staff.name}`}
              onClick={() => onPay(row)}
            >
              Pay
            </button>
          </div>
        ))}
      </section>
    </div>
  );
}

/** What is owed, how the day went, and one key for everybody who is not marked yet. */
function DaySummary({ register }: { register: DayRegister }) {
  // All figures are counted by the register; nothing is summed here.
  const { day, due, present, half, away, left, markRest } = register;
  // "as const" keeps each entry a pair of label and number. Without it both would be typed as
  // string or number, and the comparison value > 0 below would not compile.
  const figures = [
    ["Present", present],
    ["Half", half],
    ["Absent / leave", away],
    ["Not marked", left],
  ] as const;
  // "Not marked" turns to the warning tone while somebody is left, and the button shows under the
  // same condition. With left at 3 it reads "Mark 3 Present"; at 0 it is gone.
  return (
    <section className={styles.answer} aria-label={dayWords(day)}>
      <div className={styles.strip}>
        <div className={styles.ink}>
          <span>Salary baaki</span>
          <Rupees amount={due} />
        </div>
        {figures.map(([label, value]) => (
          <div
            key={label}
            className={styles.figure}
            data-tone={label === "Not marked" && value > 0 ? "warn" : undefined}
          >
            <b>{value}</b>
            <span>{label}</span>
          </div>
        ))}
      </div>
      {left > 0 && (
        <Button size="lg" leftSection={<Check size={20} aria-hidden />} onClick={markRest}>
          {`Mark ${left} Present`}
        </Button>
      )}
    </section>
  );
}

/**
 * Two separate pairs of arrows: one moves the chosen day, the other the month shown. Each pair
 * calls its own callback.
 */
function Turning({ register, onDay, onMonth }: Pick<MonthAttendanceProps, "register" | "onDay" | "onMonth">) {
  const { day, month } = register;
  // Keys are written year first with leading zeros, so comparing them as text compares them as
  // dates. Going forward stops at today and at the current month; going back has no limit here.
  const today = todayKey();
  // Counts from the first of the month, a day every month has, then cuts the day off again:
  // "2024-12" with 1 goes through "2024-12-01" and "2025-01-01" to "2025-01".
  const turnMonth = (by: number) => onMonth(addMonths(`${month}-01`, by).slice(0, 7));
  return (
    <div className={styles.groups}>
      <span />
      <div data-day="">
        <button type="button" aria-label="Day before" onClick={() => onDay(addDays(day, -1))}>
          <ChevronLeft size={16} aria-hidden />
        </button>
        {dayWords(day)}
        <button type="button" aria-label="Day after" disabled={day >= today} onClick={() => onDay(addDays(day, 1))}>
          <ChevronRight size={16} aria-hidden />
        </button>
      </div>
      <div data-month="">
        <button type="button" aria-label="Previous month" onClick={() => turnMonth(-1)}>
          <ChevronLeft size={16} aria-hidden />
        </button>
        {monthName(month)}
        <button
          type="button"
          aria-label="Next month"
          disabled={month >= today.slice(0, 7)}
          onClick={() => turnMonth(1)}
        >
          <ChevronRight size={16} aria-hidden />
        </button>
      </div>
    </div>
  );
}

/**
 * Built once from the same options as the keys, so a cell in the month shows the same code as the
 * key that set it. PRESENT is drawn as a dot before this lookup is reached, and a day without a
 * mark stays empty.
 */
const codes = Object.fromEntries(ATTENDANCE_STATUS_OPTIONS.map(({ status, code }) => [status, code]));

/** The usual is a dot; what is not catches the eye. */
const Cell = ({ status, isChosen }: { status: AttendanceStatus | undefined; isChosen: boolean }) => (
  <span className={styles.cell} data-today={isChosen || undefined}>
    {status === "PRESENT" ? <i /> : status && <b data-status={status}>{codes[status]}</b>}
  </span>
);
