/** The payroll register: who came, what each is owed, and every payment. */
import { useState } from "react";
import {
  type PayrollRegisterRow,
  type PayrollStaffProfile,
  type SalaryPayment,
  StaffPayrollEngine,
  type StaffPayType,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import type { StaffLoginShare } from "../loginShare.ts";
import { ShareLogin } from "../ShareLogin.tsx";
import { useSignal } from "../useSignal.ts";
import { Attendance } from "./Attendance.tsx";
import { LoginAccessForm } from "./LoginAccessForm.tsx";
import { PayForm } from "./PayForm.tsx";
import { PaymentHistory } from "./PaymentHistory.tsx";
import styles from "./Payroll.module.css";
import { PersonPanel } from "./PersonPanel.tsx";
import { usualPayType } from "./payrollRules.ts";
import { type PersonDeeds, SalaryTable } from "./SalaryTable.tsx";
import { SlipDialog } from "./SlipDialog.tsx";
import { StaffForm } from "./StaffForm.tsx";
import { usePayroll } from "./usePayroll.ts";

export type PayrollTab = "payroll" | "salary" | "payments";

interface StaffPayrollScreenProps {
  businessId: string;
  businessName?: string;
  tab?: PayrollTab;
  /** Each change to a number above 0 opens the form for somebody new. */
  openAddSignal?: number;
}

type Layer =
  | { is: "form"; profile?: PayrollStaffProfile }
  | { is: "login"; profile: PayrollStaffProfile }
  | { is: "pay"; staffId: string; payType: StaffPayType }
  | { is: "slip"; payment: SalaryPayment }
  | { is: "share"; share: StaffLoginShare };

export function StaffPayrollScreen(props: StaffPayrollScreenProps) {
  const { businessId, businessName = "Quenvo", tab = "payroll", openAddSignal = 0 } = props;
  const { selected: day, select } = useBusinessDay();
  /** Another month than the day's. */
  const [otherMonth, setOtherMonth] = useState<string>();
  const month = otherMonth ?? day.slice(0, 7);
  const { payroll, register, sync } = usePayroll(businessId, businessName, `${day} ${month}`);
  const [layer, setLayer] = useState<Layer>();
  const [person, setPerson] = useState<{ staffId: string; tab: "calendar" | "history" }>();
  /** Closes what asks to be closed, and not what has taken its place: a slip follows its payment. */
  const close = (is: Layer["is"]) => () => setLayer((open) => (open?.is === is ? undefined : open));
  const add = () => setLayer({ is: "form" });
  useSignal(openAddSignal, add);

  const rows = StaffPayrollEngine.getPeriodRegisterSummary(businessId, "MONTHLY", `${month}-01`);
  const rowOf = (staffId: string | undefined) => rows.find(({ staff }) => staff.id === staffId);
  const copy = async ({ name, message }: StaffLoginShare): Promise<boolean> => {
    try {
      await navigator.clipboard.writeText(message);
      payroll.say.success(`Copied Login Link & Credentials for ${name}!`);
      return true;
    } catch {
      payroll.say.error("Unable to copy automatically. Use Send Login Details on WhatsApp.");
      return false;
    }
  };
  const deeds: PersonDeeds = {
    openCalendar: ({ id }) => setPerson({ staffId: id, tab: "calendar" }),
    openHistory: ({ id }) => setPerson({ staffId: id, tab: "history" }),
    openLogin: (profile) => setLayer({ is: "login", profile }),
    shareLogin: (profile) => {
      window.open(payroll.shareOf(profile).waUrl, "_blank", "noopener");
      payroll.say.info(`Opened WhatsApp to share login details with ${profile.name}.`);
    },
    copyLogin: (profile) => void copy(payroll.shareOf(profile)),
    pay: ({ staff }, payType) => setLayer({ is: "pay", staffId: staff.id, payType }),
    edit: (profile) => setLayer({ is: "form", profile }),
  };
  const open = rowOf(person?.staffId);
  const paid = layer?.is === "pay" ? rowOf(layer.staffId) : undefined;

  return (
    <>
      {!sync.isSynced && sync.message && (
        <p className={styles.notSynced} role="status">
          Not synced: {sync.message}
        </p>
      )}
      {tab === "payroll" && (
        <Attendance
          businessId={businessId}
          marks={register.attendanceMarks}
          day={day}
          month={month}
          onDay={(chosen) => {
            select(chosen);
            setOtherMonth(undefined);
          }}
          onMonth={setOtherMonth}
          onOpen={deeds.openCalendar}
          onPay={(row: PayrollRegisterRow) => deeds.pay(row, usualPayType[row.staff.rateMode]!)}
          onAdd={add}
        />
      )}
      {tab === "salary" && <SalaryTable payroll={payroll} day={day} month={month} deeds={deeds} onAdd={add} />}
      {tab === "payments" && (
        <PaymentHistory
          payroll={payroll}
          payments={register.payments}
          day={day}
          month={month}
          onSlip={(payment) => setLayer({ is: "slip", payment })}
        />
      )}

      {open && person && (
        <PersonPanel
          key={open.staff.id}
          payroll={payroll}
          row={open}
          register={register}
          firstTab={person.tab}
          startMonth={month}
          deeds={deeds}
          onClose={() => setPerson(undefined)}
        />
      )}
      {layer?.is === "form" && (
        <StaffForm
          payroll={payroll}
          profile={layer.profile}
          onLoginMade={(profile, login, typedId) =>
            setLayer({ is: "share", share: payroll.shareOf(profile, typedId, login) })
          }
          onClose={close("form")}
        />
      )}
      {layer?.is === "login" && (
        <LoginAccessForm
          payroll={payroll}
          profile={layer.profile}
          onSaved={(profile, login) => setLayer({ is: "share", share: payroll.shareOf(profile, undefined, login) })}
          onClose={close("login")}
        />
      )}
      {layer?.is === "pay" && paid && (
        <PayForm
          payroll={payroll}
          row={paid}
          payType={layer.payType}
          onPaid={(payment) => setLayer({ is: "slip", payment })}
          onClose={close("pay")}
        />
      )}
      {layer?.is === "slip" && <SlipDialog payroll={payroll} payment={layer.payment} onClose={close("slip")} />}
      {layer?.is === "share" && (
        <ShareLogin share={layer.share} onCopy={() => copy(layer.share)} onClose={close("share")} />
      )}
    </>
  );
}
