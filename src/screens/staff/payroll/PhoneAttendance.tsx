/*
 * Shows the attendance of one day on a phone, with steps to the day before and after, a row of
 * mark keys for each working person and the salary due at the bottom. It keeps no state: counts,
 * marks and the due amount are read from the register it is given. A step only reports the new day
 * through onDay, so the parent has to answer with a register for that day.
 */
import { ActionIcon } from "@mantine/core";
import { Check, ChevronLeft, ChevronRight } from "lucide-react";
import { addDays, todayKey } from "../../../shared/days.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import styles from "./Attendance.module.css";
import type { AttendanceProps } from "./Attendance.tsx";
import { type DayRegister, dayWords } from "./dayRegister.ts";
import { KeyWords, MarkKeys } from "./MarkKeys.tsx";

/**
 * The callbacks are picked from the props of Attendance, so their signatures cannot drift apart.
 */
type PhoneAttendanceProps = { register: DayRegister } & Pick<AttendanceProps, "onDay" | "onOpen">;

/** One day at a time. */
export function PhoneAttendance({ register, onDay, onOpen }: PhoneAttendanceProps) {
  const { day, working, left } = register;
  // The step forward is disabled from today on, so it cannot lead into the future. For a marked
  // person "|| undefined" leaves data-waiting out altogether; React would write a plain false as
  // the text "false", and a style that asks only for the attribute would still match. The key in
  // the bottom bar, which marks the rest, disappears once left is 0.
  return (
    <>
      <div className={styles.phone}>
        <div className={styles.dayBar}>
          <p>
            <b>{dayWords(day)}</b>
            <span>
              {register.present} present · {register.half} half · {register.away} absent
            </span>
          </p>
          <ActionIcon aria-label="Day before" onClick={() => onDay(addDays(day, -1))}>
            <ChevronLeft size={20} />
          </ActionIcon>
          <ActionIcon aria-label="Day after" disabled={day >= todayKey()} onClick={() => onDay(addDays(day, 1))}>
            <ChevronRight size={20} />
          </ActionIcon>
        </div>
        <div className={styles.register}>
          <div className={styles.head}>
            <KeyWords register={register} />
          </div>
          {working.map(({ staff }) => (
            <div key={staff.id} className={styles.row} data-waiting={!register.statusOf(staff) || undefined}>
              <MarkKeys staff={staff} register={register} onOpen={onOpen} />
            </div>
          ))}
        </div>
      </div>
      <BottomBar
        summary="Salary baaki"
        total={register.due}
        action={
          left > 0 && (
            <MainButton icon={<Check size={20} aria-hidden />} onClick={register.markRest}>
              {`Mark ${left} Present`}
            </MainButton>
          )
        }
      />
    </>
  );
}
