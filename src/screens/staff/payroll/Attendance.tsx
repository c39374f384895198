/** The register: today's keys first, the month behind them, what is owed last. */
import { UserPlus } from "lucide-react";
import type { PayrollRegisterRow, PayrollStaffProfile } from "../../../engines/staff/staffPayrollEngine.ts";
import type { DayKey } from "../../../shared/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { dayRegister, type Marks } from "./dayRegister.ts";
import { MonthAttendance } from "./MonthAttendance.tsx";
import { PhoneAttendance } from "./PhoneAttendance.tsx";

/**
 * The day and the month are separate values owned by the caller; turning either one goes back
 * through onDay or onMonth.
 */
export interface AttendanceProps {
  businessId: string;
  marks: Marks;
  day: DayKey;
  month: string;
  onDay(day: DayKey): void;
  onMonth(month: string): void;
  onOpen(profile: PayrollStaffProfile): void;
  onPay(row: PayrollRegisterRow): void;
  onAdd(): void;
}

/**
 * Works out one register and hands it to the layout that fits the screen, so both draw from the
 * same figures. onAdd is taken out of the rest because the empty state alone uses it.
 */
export function Attendance({ businessId, marks, day, month, onAdd, ...on }: AttendanceProps) {
  const isNarrow = useNarrow();
  const register = dayRegister(businessId, marks, day, month);
  if (register.isEmpty) {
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
  // The phone layout is given onDay and onOpen only; turning the month and paying from a row
  // belong to the wide one.
  return isNarrow ? (
    <PhoneAttendance register={register} onDay={on.onDay} onOpen={on.onOpen} />
  ) : (
    <MonthAttendance register={register} {...on} />
  );
}
