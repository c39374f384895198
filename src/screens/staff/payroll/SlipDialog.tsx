/*
 * Shows one payment as a slip and lets the user print it, send it or delete it. The lines are
 * worked out from the payment at each render; the only state is the text that comes back from
 * sending and the busy flag of useSaving. Printing takes the slip element alone, so the buttons
 * and that text stay off the paper.
 */
import { Button } from "@mantine/core";
import { MessageCircle, Printer } from "lucide-react";
import { useRef, useState } from "react";
import {
  type SalaryPayment,
  STAFF_PAY_TYPE_LABELS,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { dateTimeText, dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { printPart } from "../../../ui/kit/hooks/usePrinting.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import styles from "./Payroll.module.css";
import { modeText, payTypeOf } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

/** A salary slip, to be printed, sent, or taken back when it was a mistake. */
export function SlipDialog({
  payroll,
  payment,
  onClose,
}: {
  payroll: Payroll;
  payment: SalaryPayment;
  onClose(): void;
}) {
  // Points at the list that holds the slip, which is what printPart is given. Anything to be
  // printed has to stand inside it.
  const slip = useRef<HTMLDListElement>(null);
  // Stays empty until a send has answered; sending again replaces the text.
  const [status, setStatus] = useState("");
  const { isBusy, save } = useSaving();
  // The names double as React keys and must differ from each other. The id fills in for an empty
  // slip number, a missing balance shows as zero, and the Note line is left out when there is no
  // note.
  const lines: [name: string, value: string][] = [
    ["Slip", payment.slipNumber || payment.id],
    ["Staff", payment.staffName],
    ["Kaam", payment.roleLabel],
    ["Date", dmy(payment.paymentDate)],
    ["Kis liye", STAFF_PAY_TYPE_LABELS[payTypeOf(payment)]],
    ["Mode", modeText(payment.mode)],
    ["Amount", formatInr(payment.amount)],
    ["Remaining", formatInr(payment.remainingBalanceAfter ?? 0)],
    ...(payment.note ? ([["Note", payment.note]] as [string, string][]) : []),
  ];
  // Closing comes last, after the deletion and its message, because the slip on show no longer
  // stands for a recorded payment. The message can still name it, as the payment object was passed
  // in as a prop.
  const remove = () => {
    StaffPayrollEngine.deleteSalaryPayment(payroll.businessId, payment.id);
    payroll.say.success(
      `${payment.slipNumber || "Payment"} of ${payment.staffName} deleted; its kharcha is in the Recycle Bin.`,
    );
    onClose();
  };
  // Sending runs through save, whose busy flag reaches both the dialog and the WhatsApp button
  // while the answer is awaited.
  return (
    <Dialog
      title="Salary slip"
      width={440}
      busy={isBusy}
      onClose={onClose}
      footer={
        <>
          <Button variant="subtle" color="gray" onClick={remove}>
            Delete
          </Button>
          <Button
            variant="default"
            leftSection={<Printer size={18} aria-hidden />}
            onClick={() => printPart(slip.current)}
          >
            Print
          </Button>
          <Button
            leftSection={<MessageCircle size={18} aria-hidden />}
            loading={isBusy}
            onClick={() => void save(async () => setStatus(await payroll.sendSlip(payment)))}
          >
            WhatsApp
          </Button>
        </>
      }
    >
      <dl ref={slip} className={styles.slip}>
        <header>
          {payroll.businessName}
          <br />
          Salary Slip
        </header>
        {lines.map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
        <div>
          <dt>Recorded</dt>
          <dd>{dateTimeText(payment.createdAt)}</dd>
        </div>
      </dl>
      {status && <p role="status">{status}</p>}
    </Dialog>
  );
}
