import { monthName } from "../../../shared/days.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { AttendanceLegend, AttendanceMonth } from "../../../ui/staff/AttendanceMonth.tsx";
import type { AttendanceStatus } from "../../../utils/payroll/index.ts";

const looks: Record<AttendanceStatus, { code: string; label: string }> = {
  PRESENT: { code: "P", label: "Present" },
  HALF_DAY: { code: "H", label: "Half" },
  UNPAID_LEAVE: { code: "G", label: "Gap" },
  ABSENT: { code: "A", label: "Absent" },
  PAID_LEAVE: { code: "L", label: "Paid Leave" },
};

export function AttendanceCalendar({ month, marks }: { month: string; marks: Record<string, AttendanceStatus> }) {
  const isOnLeave = Object.values(marks).includes("PAID_LEAVE");
  return (
    <section>
      <PageTitle section title={`Attendance Calendar (${monthName(month)})`} />
      <AttendanceLegend looks={Object.entries(looks).filter(([status]) => status !== "PAID_LEAVE" || isOnLeave)} />
      <AttendanceMonth month={month} marks={marks} looks={looks} />
    </section>
  );
}
