/** What each person earned, got and is still owed, for a day, a week or a month. */
import { ActionIcon, Button, Menu, Select } from "@mantine/core";
import { Ellipsis } from "lucide-react";
import { useState } from "react";
import {
  type PayrollPeriod,
  type PayrollRegisterRow,
  type PayrollStaffProfile,
  STAFF_PAYROLL_ROLE_TYPES,
  StaffPayrollEngine,
  type StaffPayType,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { type DayKey, monthName, weekOf } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { type Column, DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Payroll.module.css";
import { PersonState } from "./PersonState.tsx";
import { isWorking, registerTotals, usualPayType, workOf } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

/**
 * What can be done for a person, supplied from above and shared by this table and the person's
 * panel. Paying takes the whole register row, the others just the profile.
 */
export interface PersonDeeds {
  openCalendar(profile: PayrollStaffProfile): void;
  openHistory(profile: PayrollStaffProfile): void;
  openLogin(profile: PayrollStaffProfile): void;
  shareLogin(profile: PayrollStaffProfile): void;
  copyLogin(profile: PayrollStaffProfile): void;
  pay(row: PayrollRegisterRow, payType: StaffPayType): void;
  edit(profile: PayrollStaffProfile): void;
}

/**
 * Day serves the daily and weekly periods, month the monthly one. onAdd is offered only while the
 * register holds nobody.
 */
interface SalaryTableProps {
  payroll: Payroll;
  day: DayKey;
  month: string;
  deeds: PersonDeeds;
  onAdd(): void;
}

type StatusFilter = "ACTIVE" | "INACTIVE" | "ALL";

/**
 * The engine's summary for the chosen period is filtered by status and role into rows, and the
 * cards and the table both work from those. Period, status and role are local state and start
 * again when the table is mounted anew.
 */
export function SalaryTable({ payroll, day, month, deeds, onAdd }: SalaryTableProps) {
  const { t } = useLanguage();
  const isNarrow = useNarrow();
  const [period, setPeriod] = useState<PayrollPeriod>("MONTHLY");
  const [status, setStatus] = useState<StatusFilter>("ACTIVE");
  const [role, setRole] = useState("ALL");
  // A month is asked for by its first day, so "2024-05" becomes "2024-05-01". For a day or a week
  // the register's day is passed as it is, not the start of the week.
  const from = period === "MONTHLY" ? `${month}-01` : day;
  const all = StaffPayrollEngine.getPeriodRegisterSummary(payroll.businessId, period, from);
  // Counted before any filter, so the numbers in the status choice stay put whatever is selected.
  // With 12 people of whom 9 work, it offers Active (9), Inactive (3) and All (12).
  const active = all.filter(({ staff }) => isWorking(staff)).length;
  // One comparison serves both states: for "INACTIVE" the right side is false, so those for whom
  // isWorking is false pass. "ALL" skips the test, and the role must match in addition.
  const rows = all.filter(
    ({ staff }) =>
      (status === "ALL" || isWorking(staff) === (status === "ACTIVE")) && (role === "ALL" || staff.roleType === role),
  );
  // Summed over the filtered rows, so choosing one role turns the cards into the totals of that
  // role.
  const totals = registerTotals(rows);
  const week = weekOf(day);
  // All three texts are built and the period picks one. It names the whole strip and, on a wide
  // screen, also the card with the earnings of the period.
  const label = {
    DAILY: `${t("common.today", "Today")} (${spanText(day, day)})`,
    WEEKLY: `Weekly (${spanText(week.start, week.end)})`,
    MONTHLY: `Monthly (${monthName(month)})`,
  }[period];

  // An empty table has two causes with different ways out: if all is empty there are no staff yet
  // and the "Add staff" action is spread in, otherwise the filters hide everybody and the hint is
  // to choose others. A cleared status or role choice falls back to "ALL".
  return (
    <div className={styles.page}>
      <StatStrip label={label}>
        <InkStat label={`Salary baaki · ${rows.length} staff`} amount={totals.remaining} />
        {!isNarrow && (
          <StatCard
            label={label}
            value={formatInr(totals.earned)}
            lines={[`${formatInr(totals.earnedInAll)} ab tak`]}
          />
        )}
        <StatCard label="Advance" value={formatInr(totals.advances)} />
        <StatCard label="Kharcha" value={formatInr(totals.kharcha)} />
        {!isNarrow && <StatCard label="Salary paid" value={formatInr(totals.paid)} />}
      </StatStrip>
      <div className={styles.filters}>
        <Chips<PayrollPeriod>
          label="Register period"
          items={[
            { value: "DAILY", label: "Day" },
            { value: "WEEKLY", label: "Week" },
            { value: "MONTHLY", label: "Month" },
          ]}
          value={period}
          onChange={setPeriod}
        />
        <Select
          aria-label="Status"
          data={[
            { value: "ACTIVE", label: `Active (${active})` },
            { value: "INACTIVE", label: `Inactive (${all.length - active})` },
            { value: "ALL", label: `All (${all.length})` },
          ]}
          value={status}
          onChange={(chosen) => setStatus((chosen as StatusFilter) ?? "ALL")}
        />
        <Select
          aria-label="Role"
          data={[
            { value: "ALL", label: "All roles" },
            ...STAFF_PAYROLL_ROLE_TYPES.map(({ value, label }) => ({ value, label })),
          ]}
          value={role}
          onChange={(chosen) => setRole(chosen ?? "ALL")}
        />
      </div>
      <DataTable
        label="Salary register"
        columns={isNarrow ? phoneColumns : columnsOf(payroll, period, deeds, t)}
        rows={rows}
        keyOf={({ staff }) => staff.id}
        onOpen={({ staff }) => deeds.openHistory(staff)}
        empty={
          <EmptyText
            hint={all.length ? "Upar se dusra status ya role chunein." : "Pehle staff ka naam aur salary likhein."}
            {...(!all.length && { actionLabel: "Add staff", onAction: onAdd })}
          >
            {all.length ? "Is filter mein koi nahi hai" : "Abhi staff register khaali hai"}
          </EmptyText>
        }
      />
    </div>
  );
}

/**
 * Taken from the hook so that it follows any change there. The functions below receive t as an
 * argument, because columnsOf is no component and may not call a hook itself.
 */
type Text = ReturnType<typeof useLanguage>["t"];

/** Name, work and days, what is owed; a tap opens the person, where everything else is done. */
const phoneColumns: Column<PayrollRegisterRow>[] = [
  { key: "person", label: "Staff", phone: "name", cell: ({ staff }) => staff.name },
  { key: "work", label: "Kaam", cell: ({ staff }) => workOf(staff) },
  { key: "days", label: "Days", phone: "time", cell: ({ effectivePayableDays }) => `${effectivePayableDays}d` },
  {
    key: "remaining",
    label: "Remaining",
    phone: "amount",
    // The same figure that the wide table shows last before its buttons.
    cell: ({ netRemainingPayable }) => formatInr(netRemainingPayable),
  },
];

/**
 * Builds the wide table's columns for the current render. The period merely labels the second line
 * of Earned; payroll, deeds and t are handed on to the cells that need them.
 */
function columnsOf(payroll: Payroll, period: PayrollPeriod, deeds: PersonDeeds, t: Text): Column<PayrollRegisterRow>[] {
  return [
    {
      key: "person",
      label: "Staff",
      width: "15rem",
      // The tooltip adds the role and email that the cell has no room for. Missing parts are
      // dropped before joining.
      cell: ({ staff }) => (
        <span title={[staff.roleLabel, staff.phone, staff.email].filter(Boolean).join(" · ")}>
          <NameCell name={staff.name}>{[workOf(staff), staff.phone].filter(Boolean).join(" · ")}</NameCell>
        </span>
      ),
    },
    {
      key: "state",
      label: "Login",
      phone: "badge",
      cell: ({ staff }) => <PersonState payroll={payroll} staff={staff} />,
    },
    {
      key: "rate",
      label: "Rate",
      number: true,
      tight: true,
      // The daily rate stands first for everybody, so that people paid in different ways can be
      // compared. Below it is the agreed salary; any mode other than daily or weekly is shown by
      // the month.
      cell: ({ staff }) => (
        <TwoLines first={`${formatInr(staff.perDayRate)}/d`}>
          {staff.rateMode === "DAILY"
            ? "Daily Wage"
            : staff.rateMode === "WEEKLY"
              ? `${formatInr(staff.weeklySalary)}/wk`
              : `${formatInr(staff.monthlySalary)}/mo`}
        </TwoLines>
      ),
    },
    {
      key: "days",
      label: "Days",
      number: true,
      tight: true,
      // Unpaid leave is counted with the absences while paid leave has its own figure: 2 absent
      // days and 1 unpaid leave show as A:3.
      cell: (row) => (
        <TwoLines first={`${row.effectivePayableDays}d`}>
          P:{row.presentDays} H:{row.halfDays} PL:{row.paidLeaves} A:{row.absentDays + row.unpaidLeaves}
        </TwoLines>
      ),
    },
    {
      key: "earned",
      label: "Earned",
      number: true,
      tight: true,
      // The bold figure is everything earned so far and the small one what the chosen period
      // brought, so changing the period alters the lower line.
      cell: (row) => (
        <TwoLines first={formatInr(row.totalEarnedAllTime)}>
          {period}: {formatInr(row.earnedSalary)}
        </TwoLines>
      ),
    },
    {
      key: "deductions",
      label: "Advance, kharcha",
      number: true,
      tight: true,
      cell: (row) => (
        <TwoLines first={`Adv: ${formatInr(row.advanceTaken)}`}>Kharcha: {formatInr(row.kharchaDeductions)}</TwoLines>
      ),
    },
    {
      key: "paid",
      label: "Salary paid",
      number: true,
      cell: (row) => formatInr(row.salaryAlreadyPaid),
    },
    {
      key: "remaining",
      label: "Remaining",
      number: true,
      cell: (row) => <b>{formatInr(row.netRemainingPayable)}</b>,
    },
    {
      key: "deeds",
      label: "",
      cell: (row) => <RowDeeds row={row} payroll={payroll} deeds={deeds} t={t} />,
    },
  ];
}

/**
 * A main figure with a smaller line beneath it, shared by the cells that show two values.
 */
const TwoLines = ({ first, children }: { first: string; children: React.ReactNode }) => (
  <span className={styles.lines}>
    <b>{first}</b>
    <small>{children}</small>
  </span>
);

/**
 * Settling has a button of its own in each row, and the other deeds sit behind the menu to keep
 * the row short.
 */
function RowDeeds({
  row,
  payroll,
  deeds,
  t,
}: Pick<SalaryTableProps, "payroll" | "deeds"> & { row: PayrollRegisterRow; t: Text }) {
  const { staff } = row;
  const isActive = isWorking(staff);
  // The rate mode decides what kind of pay is settled. As in the panel, a mode without an entry in
  // usualPayType would slip past the compiler.
  const settle = () => deeds.pay(row, usualPayType[staff.rateMode]!);
  // Each entry is a label, a longer tooltip and the act. The label also serves as the React key,
  // so no two may read the same, translations included. The last entry depends on whether the
  // person works, yet both forms call the same toggleActive.
  const items: [label: string, title: string, act: () => void][] = [
    [t("staff.addKharcha"), "Kharcha / Allowance", () => deeds.pay(row, "KHARCHA")],
    [t("staff.giveAdvance"), "Advance", () => deeds.pay(row, "ADVANCE")],
    [t("staff.fullCalendar"), "Open Full Monthly Attendance Calendar", () => deeds.openCalendar(staff)],
    [t("staff.historyTimeline"), t("staff.historyTimeline"), () => deeds.openHistory(staff)],
    [t("staff.loginAccess"), "Create / Reset Password or PIN & Module Permissions", () => deeds.openLogin(staff)],
    ["WA Login", "Send Login Details on WhatsApp", () => deeds.shareLogin(staff)],
    ["Copy login", "Copy Login Link & Credentials", () => deeds.copyLogin(staff)],
    ["Edit", "Edit Salary Rate & Profile", () => deeds.edit(staff)],
    isActive
      ? [
          t("staff.deactivate"),
          "Deactivate Staff (Preserves Attendance & Ledger)",
          () => void payroll.toggleActive(staff),
        ]
      : [t("staff.rejoin"), "Rejoin Staff (Restores History)", () => void payroll.toggleActive(staff)],
  ];
  return (
    <span className={styles.deeds}>
      <Button variant="subtle" color="gray" px="xs" onClick={settle}>
        {t("staff.paySettle")}
      </Button>
      <Menu position="bottom-end">
        <Menu.Target>
          <ActionIcon aria-label={`${staff.name}: more`}>
            <Ellipsis size={20} aria-hidden />
          </ActionIcon>
        </Menu.Target>
        <Menu.Dropdown>
          {items.map(([label, title, act]) => (
            <Menu.Item key={label} title={title} onClick={act}>
              {label}
            </Menu.Item>
          ))}
        </Menu.Dropdown>
      </Menu>
    </span>
  );
}
