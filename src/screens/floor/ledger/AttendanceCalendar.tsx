import { PageTitle } from "../../../ui/kit/PageHeader.tsx";
import type { AttendanceStatus } from "../../../utils/payroll/index.ts";
import styles from "./StaffMyLedger.module.css";
import { calendarDays } from "./staffLedger.ts";

const looks: Record<AttendanceStatus, { code: string; label: string }> = {
  PRESENT: { code: "P", label: "Present" },
  HALF_DAY: { code: "H", label: "Half" },
  UNPAID_LEAVE: { code: "G", label: "Gap" },
  ABSENT: { code: "A", label: "Absent" },
  PAID_LEAVE: { code: "L", label: "Paid Leave" },
};

const weekdays = ["Sun", "Mon", "Tue", "Wed", "Thu", "Fri", "Sat"];

export function AttendanceCalendar({ month, marks }: { month: string; marks: Record<string, AttendanceStatus> }) {
  const isOnLeave = Object.values(marks).includes("PAID_LEAVE");
  const legend = Object.entries(looks).filter(([status]) => status !== "PAID_LEAVE" || isOnLeave);
  return (
    <section>
      <PageTitle section title={`Attendance Calendar (${month})`} />
      <p className={styles.legend}>
        {legend.map(([status, { code, label }]) => (
          <span key={status} data-status={status}>
            {code} = {label}
          </span>
        ))}
      </p>
      <div className={styles.calendar}>
        {weekdays.map((day) => (
          <span key={day} className={styles.weekday}>
            {day}
          </span>
        ))}
        {calendarDays(month).map((day, at) => {
          if (!day) return <span key={at} />;
          const status = marks[day];
          const look = status && looks[status];
          return (
            <span key={day} className={styles.day} data-status={status} title={`${day}: ${look?.label ?? "No mark"}`}>
              {Number(day.slice(8))}
              <b>{look?.code}</b>
            </span>
          );
        })}
      </div>
    </section>
  );
}
