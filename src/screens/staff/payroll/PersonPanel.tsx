/** One person of the payroll: his month, and everything that was earned and paid since he came. */
import { Button } from "@mantine/core";
import { useState } from "react";
import {
  type PayrollRegisterRow,
  STAFF_PAY_TYPE_LABELS,
  StaffPayrollEngine,
  type StaffPayrollState,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { dmy, todayKey } from "../../../shared/days.ts";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { RecordPanel } from "../../../ui/kit/layers/RecordPanel.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { AttendanceMonth } from "../../../ui/staff/AttendanceMonth.tsx";
import type { AttendanceStatus } from "../../../utils/payroll/index.ts";
import { PersonState } from "./PersonState.tsx";
import {
  ATTENDANCE_STATUS_OPTIONS,
  type AttendanceOption,
  isWorking,
  modeText,
  payTypeOf,
  usualPayType,
} from "./payrollRules.ts";
import type { PersonDeeds } from "./SalaryTable.tsx";
import type { Payroll } from "./usePayroll.ts";

/**
 * Here firstTab and startMonth say where the panel opens. The row carries one person's figures,
 * while the register is needed for the payments behind them.
 */
interface PersonPanelProps {
  payroll: Payroll;
  row: PayrollRegisterRow;
  register: StaffPayrollState;
  firstTab: "calendar" | "history";
  startMonth: string;
  deeds: PersonDeeds;
  onClose(): void;
}

/**
 * Payments and profile changes go out through the deeds shared with the salary table, and the
 * switch between active and inactive goes to the payroll. The panel itself keeps no state.
 */
export function PersonPanel({ payroll, row, register, firstTab, startMonth, deeds, onClose }: PersonPanelProps) {
  const { t } = useLanguage();
  const { staff } = row;
  const isNarrow = useNarrow();
  const isActive = isWorking(staff);
  // The keys are built once and laid out below in two ways: extras above settle on a narrow
  // screen, all in one row on a wide one.
  const extras = (
    <>
      <InkKey onClick={() => deeds.pay(row, "KHARCHA")}>{t("staff.addKharcha")}</InkKey>
      <InkKey onClick={() => deeds.pay(row, "ADVANCE")}>{t("staff.giveAdvance")}</InkKey>
    </>
  );
  // The pay type follows from how the person is paid. The exclamation mark silences the compiler,
  // so a new rate mode needs an entry in usualPayType or undefined would be passed on.
  const settle = (
    <MainButton onClick={() => deeds.pay(row, usualPayType[staff.rateMode]!)}>{t("staff.paySettle")}</MainButton>
  );
  // Empty parts are filtered out before joining, so a missing phone leaves no stray dot: a role of
  // Cook at 500 reads "Cook · ₹500/day".
  return (
    <RecordPanel
      title={staff.name}
      label="Staff"
      beside={<PersonState payroll={payroll} staff={staff} />}
      line={[staff.roleLabel, `₹${groupIndian(staff.perDayRate)}/day`, staff.phone].filter(Boolean).join(" · ")}
      tools={
        <>
          <Button variant="subtle" color="gray" px="xs" onClick={() => deeds.edit(staff)}>
            Edit
          </Button>
          <Button variant="subtle" color="gray" px="xs" onClick={() => deeds.openLogin(staff)}>
            {t("staff.loginAccess")}
          </Button>
          <Button
            variant="subtle"
            color="gray"
            px="xs"
            title="Send Login Details on WhatsApp"
            onClick={() => deeds.shareLogin(staff)}
          >
            WA Login
          </Button>
          <Button variant="subtle" color="gray" px="xs" onClick={() => void payroll.toggleActive(staff)}>
            {isActive ? t("staff.deactivate") : t("staff.rejoin")}
          </Button>
        </>
      }
      firstTab={firstTab}
      tabs={[
        {
          value: "calendar",
          label: t("staff.fullCalendar"),
          // Somebody who has left can still have his calendar looked at, but not marked.
          content: () => <Month payroll={payroll} staffId={staff.id} startMonth={startMonth} canMark={isActive} />,
        },
        {
          value: "history",
          label: t("staff.historyTimeline"),
          content: () => <Timeline row={row} register={register} />,
        },
      ]}
      footer={
        <TotalsBox inline label="Salary baaki" total={row.netRemainingPayable}>
          {isNarrow ? (
            <>
              <KeyRow>{extras}</KeyRow>
              <KeyRow>{settle}</KeyRow>
            </>
          ) : (
            <KeyRow>
              {extras}
              {settle}
            </KeyRow>
          )}
        </TotalsBox>
      }
      onClose={onClose}
    />
  );
}

/**
 * Finds the option that belongs to a status. Object.fromEntries forgets which keys it was given,
 * hence the cast, which holds only while the options list has an entry for each AttendanceStatus.
 */
const looks = Object.fromEntries(ATTENDANCE_STATUS_OPTIONS.map((option) => [option.status, option])) as Record<
  AttendanceStatus,
  AttendanceOption
>;
/**
 * The sequence of the options is also the sequence of taps, so reordering that list changes what
 * the next tap on a day writes.
 */
const order = ATTENDANCE_STATUS_OPTIONS.map(({ status }) => status);

interface MonthProps {
  payroll: Payroll;
  staffId: string;
  startMonth: string;
  canMark: boolean;
}

/** A tap on a day goes on to the next mark: present, half, leave, absent, unpaid. */
function Month({ payroll, staffId, startMonth, canMark }: MonthProps) {
  // startMonth counts only at mount; after that the calendar's own month steps decide.
  const [month, setMonth] = useState(startMonth);
  // Read from the engine at each render instead of being copied into state, so there is no second
  // set of marks to keep in step after a tap.
  const marks = StaffPayrollEngine.getAttendanceCalendarForMonth(payroll.businessId, staffId, month);
  // Day keys run year-month-day, so plain string comparison puts them in date order and the first
  // seven characters are the month. Both are relied on below.
  const today = todayKey();
  // An unmarked day gets the first status, a marked one the status after its own, and the
  // remainder wraps the last round to the first. With five statuses, index 4 gives (4 + 1) % 5 =
  // 0. A status not in the list has index -1 and so also starts again at 0.
  const markNext = (day: string) => {
    const status = marks[day];
    const next = order[(status ? order.indexOf(status) + 1 : 0) % order.length]!;
    StaffPayrollEngine.markAttendance(payroll.businessId, staffId, day, next);
  };
  // A day can be tapped if the person is still working and the day is not after today; today
  // itself is open.
  return (
    <AttendanceMonth
      month={month}
      onMonth={setMonth}
      latest={today.slice(0, 7)}
      marks={marks}
      looks={looks}
      onDay={markNext}
      isOpen={(day) => canMark && day <= today}
    />
  );
}

/**
 * The totals come ready from the row, and the list comes from the register's payments. Those are
 * matched by staff id, since two people may share a name, and keep the register's order.
 */
function Timeline({ row, register }: { row: PayrollRegisterRow; register: StaffPayrollState }) {
  const { staff } = row;
  const payments = register.payments.filter(({ staffId }) => staffId === staff.id);
  const turns = [
    ["Joined", staff.joinedDate],
    ["Left", staff.leftDate],
    ["Rejoined", staff.rejoinedDate],
  ] as const;
  // A turn without a day returns an empty list, which flatMap drops, so somebody who never left
  // has no "Left" line.
  return (
    <>
      <Details
        items={[
          ...turns.flatMap(([name, day]) => (day ? [[name, dmy(day)] as const] : [])),
          ["Earned", formatInr(row.totalEarnedAllTime)],
          ["Advance", formatInr(row.advanceTaken)],
          ["Kharcha", formatInr(row.kharchaDeductions)],
          ["Salary paid", formatInr(row.salaryAlreadyPaid)],
        ]}
      />
      {payments.length === 0 && <EmptyText>Abhi koi payment nahi hua</EmptyText>}
      {payments.map((payment) => (
        <ListRow
          key={payment.id}
          name={STAFF_PAY_TYPE_LABELS[payTypeOf(payment)]}
          beside={payment.slipNumber}
          details={[modeText(payment.mode), payment.note].filter(Boolean).join(" · ")}
          time={dmy(payment.paymentDate)}
          amount={formatInr(payment.amount)}
        />
      ))}
    </>
  );
}
