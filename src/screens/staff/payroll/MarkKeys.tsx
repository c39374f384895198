/*
 * Draws the name and marking keys of one person for one day, and the heading that stands over such
 * rows. Both walk the same list of status options, so words and keys keep the same number and
 * order. The register passed in holds the state: it tells which key is pressed and takes the new
 * mark when one is tapped.
 */
import type { PayrollStaffProfile } from "../../../engines/staff/staffPayrollEngine.ts";
import { groupIndian } from "../../../shared/money.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import styles from "./Attendance.module.css";
import type { DayRegister } from "./dayRegister.ts";
import { ATTENDANCE_STATUS_OPTIONS, workOf } from "./payrollRules.ts";

interface PersonProps {
  staff: PayrollStaffProfile;
  /**
   * One register serves the whole list; the chosen day lies in it, so no day is passed here.
   */
  register: DayRegister;
  onOpen(profile: PayrollStaffProfile): void;
}

/** Who it is, and a key for each way in which he can have spent the chosen day. */
export function MarkKeys({ staff, register, onOpen }: PersonProps) {
  const { t } = useLanguage();
  // A fragment, so the name and the keys become direct children of the caller's row, where the
  // month view sets its own cells after them. For somebody not marked yet no key is pressed.
  return (
    <>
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
      {ATTENDANCE_STATUS_OPTIONS.map(({ status, code, label, textKey }) => (
        <button
          key={status}
          type="button"
          className={styles.mark}
          data-status={status}
          aria-label={`${staff.name}: ${t(textKey, label)}`}
          title={t(textKey, label)}
          aria-pressed={register.statusOf(staff) === status}
          onClick={() => register.mark(staff, status)}
        >
          <span>{code}</span>
        </button>
      ))}
    </>
  );
}

/** What stands over the keys. */
export const KeyWords = ({ register }: { register: DayRegister }) => (
  <>
    <span className={styles.who}>{register.working.length} staff</span>
    {ATTENDANCE_STATUS_OPTIONS.map(({ status, word }) => (
      <span key={status} className={styles.word}>
        {word}
      </span>
    ))}
  </>
);
