/** "Meri Haziri & Hisab": what a staff member worked, earned, got and may still expect. */
import { ActionIcon, Button } from "@mantine/core";
import { ChevronLeft, ChevronRight, KeyRound, RefreshCw } from "lucide-react";
import { useEffect, useState } from "react";
import { monthName, stepMonth, todayKey } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { getActiveSession } from "../../../utils/counterStaffEngine/session.ts";
import type { PayrollStaffProfile } from "../../../utils/payroll/index.ts";
import { AttendanceCalendar } from "./AttendanceCalendar.tsx";
import { dutiesOf } from "./dutyModules.ts";
import { PasswordPanel } from "./PasswordPanel.tsx";
import { PaymentHistory } from "./PaymentHistory.tsx";
import styles from "./StaffMyLedger.module.css";
import { readStaffLedger, type StaffLedgerResponse } from "./staffLedger.ts";

export default function StaffMyLedger({ businessId, industry, openView }: ViewProps) {
  const [session] = useState(getActiveSession);
  const [chosenMonth, setMonth] = useState<string>();
  const month = chosenMonth ?? todayKey().slice(0, 7);
  /** Where the browser draws a plain field, a month is typed letter by letter. */
  const [typed, setTyped] = useState<string>();
  const showMonth = (next: string) => {
    setTyped(undefined);
    setMonth(next);
  };
  const [reloads, setReloads] = useState(0);
  const [isLoading, setLoading] = useState(true);
  const [ledger, setLedger] = useState<StaffLedgerResponse>();
  const [isChangingPassword, setChangingPassword] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every press of the reload button reads again
  useEffect(() => {
    let isOvertaken = false;
    setLoading(true);
    void readStaffLedger(businessId, month, session).then((read) => {
      if (isOvertaken) return;
      setLedger(read);
      setLoading(false);
    });
    return () => {
      isOvertaken = true;
    };
  }, [businessId, month, session, reloads]);

  const account = ledger?.staffAccount;
  const allowed = account?.allowedModules.length ? account.allowedModules : session.allowedModules;
  const duties = dutiesOf(allowed, session.staffRoleKind, industry === "RESTAURANT_CAFE_KESTRAVA");
  return (
    <div className={styles.page}>
      <PageTitle
        title={account?.name || session.staffName}
        badge={<StateBadge tone="accent">Meri Haziri & Hisab</StateBadge>}
        line={[
          account?.staffTitle || session.staffTitle || "Staff",
          ledger?.shop.name,
          rateText(ledger?.payrollProfile),
        ]
          .filter(Boolean)
          .join(" · ")}
      >
        <div className={styles.months}>
          <ActionIcon
            variant="subtle"
            color="gray"
            size={44}
            aria-label="Previous Month"
            onClick={() => showMonth(stepMonth(month, -1))}
          >
            <ChevronLeft size={20} aria-hidden />
          </ActionIcon>
          <input
            type="month"
            aria-label="Month"
            value={typed ?? month}
            onChange={({ currentTarget: { value } }) =>
              /^\d{4}-(0[1-9]|1[0-2])$/.test(value) ? showMonth(value) : setTyped(value)
            }
          />
          <ActionIcon
            variant="subtle"
            color="gray"
            size={44}
            aria-label="Next Month"
            onClick={() => showMonth(stepMonth(month, 1))}
          >
            <ChevronRight size={20} aria-hidden />
          </ActionIcon>
        </div>
        <Button
          variant="default"
          leftSection={<KeyRound size={18} aria-hidden />}
          title="Change My Password / PIN"
          aria-expanded={isChangingPassword}
          onClick={() => setChangingPassword(!isChangingPassword)}
        >
          Change Password
        </Button>
        <ActionIcon
          variant="subtle"
          color="gray"
          size={44}
          title="Refresh Live Data"
          aria-label="Refresh Live Data"
          onClick={() => setReloads(reloads + 1)}
        >
          <RefreshCw size={18} aria-hidden className={isLoading ? styles.turning : undefined} />
        </ActionIcon>
      </PageTitle>
      {isChangingPassword && <PasswordPanel />}
      {duties.length > 0 && (
        <nav className={styles.duties} aria-label="My Duty Modules (Admin Approved)">
          <h2>My Duty Modules (Admin Approved)</h2>
          {duties.map(({ view, openWith, label, subtitle }) => (
            <button key={view} type="button" onClick={() => openView(view, openWith)}>
              <b>{label}</b>
              <span>{subtitle}</span>
            </button>
          ))}
        </nav>
      )}
      {ledger ? <Hisab ledger={ledger} /> : <EmptyText>Loading your attendance & hisab...</EmptyText>}
    </div>
  );
}

function rateText(profile: PayrollStaffProfile | null | undefined): string | undefined {
  if (!profile) return undefined;
  const { rateMode, perDayRate, weeklySalary, monthlySalary } = profile;
  if (rateMode === "DAILY") return `Daily Roji: ${formatInr(perDayRate)}/day`;
  if (rateMode === "WEEKLY") return `Weekly: ${formatInr(weeklySalary)}/wk (${formatInr(perDayRate)}/day)`;
  return `Monthly Salary: ${formatInr(monthlySalary)}/mo (${formatInr(perDayRate)}/day)`;
}

function Hisab({ ledger: { summary, month, payrollProfile, calendarMap, payments } }: { ledger: StaffLedgerResponse }) {
  const { advanceTaken, kharchaDeductions, netRemainingPayable } = summary;
  return (
    <>
      <StatStrip label="Hisab">
        <InkStat
          label="Net Payable Balance"
          amount={netRemainingPayable}
          parts={
            netRemainingPayable < 0
              ? [["Extra Advance", "Paid by Owner"]]
              : [["Salary Paid:", formatInr(summary.salaryAlreadyPaid)]]
          }
        />
        <StatCard
          label="Present / Duty"
          value={`${summary.presentDays} Full`}
          lines={[
            `Half: ${summary.halfDays} · Paid Leave: ${summary.paidLeaves}`,
            `Gap/Absent: ${summary.absentDays + summary.unpaidLeaves}`,
          ]}
        />
        <StatCard
          label={`Month Kamai (${monthName(month)})`}
          value={formatInr(summary.earnedInMonth)}
          lines={[`${summary.effectivePayableDays} payable days`, `All-time: ${formatInr(summary.totalEarnedAllTime)}`]}
        />
        <StatCard
          label="Advance & Kharcha"
          value={formatInr(advanceTaken + kharchaDeductions)}
          lines={[`Advance: ${formatInr(advanceTaken)}`, `Kharcha: ${formatInr(kharchaDeductions)}`]}
        />
      </StatStrip>
      {!payrollProfile && (
        <p className={styles.unlinked}>
          Aapka Haziri/Salary card abhi Owner ne Staff Payroll Register me link nahi kiya hai. Shop Owner se Payroll
          Register mein aapka Mobile Number ya Staff Login link karne ko kahein.
        </p>
      )}
      <div className={styles.pair}>
        <AttendanceCalendar month={month} marks={calendarMap} />
        <PaymentHistory payments={payments} />
      </div>
    </>
  );
}
