/** The register: today's keys first, the month behind them, what is owed last. */
import { ActionIcon, Button } from "@mantine/core";
import { Check, ChevronLeft, ChevronRight, UserPlus } from "lucide-react";
import type { CSSProperties } from "react";
import {
  type AttendanceStatus,
  type PayrollRegisterRow,
  type PayrollStaffProfile,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { addDays, addMonths, type DayKey, daysOfMonth, dmy, monthName, todayKey } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Rupees } from "../../../ui/kit/figures/Rupees.tsx";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Attendance.module.css";
import { ATTENDANCE_STATUS_OPTIONS, isWorking, marksOf, registerTotals, workOf } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

export interface AttendanceProps {
  payroll: Payroll;
  marks: Parameters<typeof marksOf>[0];
  day: DayKey;
  month: string;
  onDay(day: DayKey): void;
  onMonth(month: string): void;
  onOpen(profile: PayrollStaffProfile): void;
  onPay(row: PayrollRegisterRow): void;
  onAdd(): void;
}

export function Attendance({ payroll, marks, day, month, onDay, onMonth, onOpen, onPay, onAdd }: AttendanceProps) {
  const { businessId } = payroll;
  const { t } = useLanguage();
  const isNarrow = useNarrow();
  const rows = StaffPayrollEngine.getPeriodRegisterSummary(businessId, "MONTHLY", `${month}-01`);
  const working = rows.filter(({ staff }) => isWorking(staff));
  const ofMonth = marksOf(marks, month);
  const ofDay = month === day.slice(0, 7) ? ofMonth : marksOf(marks, day.slice(0, 7));
  const statusOf = (staffId: string) => ofDay.get(staffId)?.[day];
  const count = (...statuses: (AttendanceStatus | undefined)[]) =>
    working.filter(({ staff }) => statuses.includes(statusOf(staff.id))).length;
  const left = working.filter(({ staff }) => !statusOf(staff.id));
  const due = registerTotals(working).remaining;

  const mark = (staffId: string, status: AttendanceStatus) =>
    StaffPayrollEngine.markAttendance(businessId, staffId, day, status);
  const markRest = () => {
    for (const { staff } of left) mark(staff.id, "PRESENT");
  };
  if (rows.length === 0) {
    return (
      <EmptyText
        icon={<UserPlus size={24} />}
        hint="Naam aur salary likho; haziri, advance aur hisab yahin se chalega."
        actionLabel="Add staff"
        onAction={onAdd}
      >
        Abhi staff register khaali hai
      </EmptyText>
    );
  }

  const keys = ({ id, name }: PayrollStaffProfile) =>
    ATTENDANCE_STATUS_OPTIONS.map(({ status, code, label, textKey }) => (
      <button
        key={status}
        type="button"
        className={styles.mark}
        data-status={status}
        aria-label={`${name}: ${t(textKey, label)}`}
        title={t(textKey, label)}
        aria-pressed={statusOf(id) === status}
        onClick={() => mark(id, status)}
      >
        <span>{code}</span>
      </button>
    ));
  const words = ATTENDANCE_STATUS_OPTIONS.map(({ status, word }) => (
    <span key={status} className={styles.word}>
      {word}
    </span>
  ));
  const who = (staff: PayrollStaffProfile) => (
    <button
      type="button"
      className={styles.who}
      title={`${staff.name}, ${staff.roleLabel}: Open Full Monthly Attendance Calendar`}
      onClick={() => onOpen(staff)}
    >
      <span className={styles.names}>
        <b>{staff.name}</b>
        <small>
          ₹{groupIndian(staff.perDayRate)}/day · {workOf(staff)}
        </small>
      </span>
    </button>
  );
  const markLabel = `Mark ${left.length} Present`;
  const today = todayKey();

  if (isNarrow) {
    return (
      <>
        <div className={styles.phone}>
          <div className={styles.dayBar}>
            <p>
              <b>{dayWords(day, today)}</b>
              <span>
                {count("PRESENT")} present · {count("HALF_DAY")} half · {count("ABSENT", "UNPAID_LEAVE", "PAID_LEAVE")}{" "}
                absent
              </span>
            </p>
            <ActionIcon aria-label="Day before" onClick={() => onDay(addDays(day, -1))}>
              <ChevronLeft size={20} />
            </ActionIcon>
            <ActionIcon aria-label="Day after" disabled={day >= today} onClick={() => onDay(addDays(day, 1))}>
              <ChevronRight size={20} />
            </ActionIcon>
          </div>
          <div className={styles.register}>
            <div className={styles.head}>
              <span className={styles.who}>{working.length} staff</span>
              {words}
            </div>
            {working.map(({ staff }) => (
              <div key={staff.id} className={styles.row} data-waiting={!statusOf(staff.id) || undefined}>
                {who(staff)}
                {keys(staff)}
              </div>
            ))}
          </div>
        </div>
        <BottomBar
          summary="Salary baaki"
          total={due}
          action={
            left.length > 0 && (
              <MainButton icon={<Check size={20} aria-hidden />} onClick={markRest}>
                {markLabel}
              </MainButton>
            )
          }
        />
      </>
    );
  }

  const days = daysOfMonth(month);
  const figures = [
    ["Present", count("PRESENT")],
    ["Half", count("HALF_DAY")],
    ["Absent / leave", count("ABSENT", "UNPAID_LEAVE", "PAID_LEAVE")],
    ["Not marked", left.length],
  ] as const;
  return (
    <div className={styles.page}>
      <section className={styles.answer} aria-label={dayWords(day, today)}>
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
        {left.length > 0 && (
          <Button size="lg" leftSection={<Check size={20} aria-hidden />} onClick={markRest}>
            {markLabel}
          </Button>
        )}
      </section>
      <section
        className={styles.register}
        aria-label={`Attendance, ${monthName(month)}`}
        style={{ "--days": days.length } as CSSProperties}
      >
        <div className={styles.groups}>
          <span />
          <div data-day="">
            <button type="button" aria-label="Day before" onClick={() => onDay(addDays(day, -1))}>
              <ChevronLeft size={16} aria-hidden />
            </button>
            {dayWords(day, today)}
            <button type="button" aria-label="Day after" disabled={day >= today} onClick={() => onDay(addDays(day, 1))}>
              <ChevronRight size={16} aria-hidden />
            </button>
          </div>
          <div data-month="">
            <button
              type="button"
              aria-label="Previous month"
              onClick={() => onMonth(addMonths(`${month}-01`, -1).slice(0, 7))}
            >
              <ChevronLeft size={16} aria-hidden />
            </button>
            {monthName(month)}
            <button
              type="button"
              aria-label="Next month"
              disabled={month >= today.slice(0, 7)}
              onClick={() => onMonth(addMonths(`${month}-01`, 1).slice(0, 7))}
            >
              <ChevronRight size={16} aria-hidden />
            </button>
          </div>
        </div>
        <div className={styles.head}>
          <span className={styles.who}>{working.length} staff</span>
          {words}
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
          <div key={row.staff.id} className={styles.row} data-waiting={!statusOf(row.staff.id) || undefined}>
            {who(row.staff)}
            {keys(row.staff)}
            <span />
            {days.map((one) => (
              <Cell key={one} status={ofMonth.get(row.staff.id)?.[one]} isChosen={one === day} />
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

const codes = Object.fromEntries(ATTENDANCE_STATUS_OPTIONS.map(({ status, code }) => [status, code]));

/** The usual is a dot; what is not catches the eye. */
const Cell = ({ status, isChosen }: { status: AttendanceStatus | undefined; isChosen: boolean }) => (
  <span className={styles.cell} data-today={isChosen || undefined}>
    {status === "PRESENT" ? <i /> : status && <b data-status={status}>{codes[status]}</b>}
  </span>
);

const weekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

/** "Aaj, Sat 26 Dec" */
function dayWords(day: DayKey, today: DayKey): string {
  const noon = new Date(`${day}T12:00:00`);
  const words = `${weekdays[noon.getDay()]} ${dmy(noon).slice(0, -5)}`;
  return day === today ? `Aaj, ${words}` : words;
}
