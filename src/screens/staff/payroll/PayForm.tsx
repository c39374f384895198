/** Money for one person: his salary, an advance or kharcha. */

import { Select, TextInput } from "@mantine/core";
import {
  type PayrollRegisterRow,
  type SalaryPayment,
  STAFF_PAY_TYPE_LABELS,
  StaffPayrollEngine,
  type StaffPayType,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { type DayKey, todayKey } from "../../../shared/days.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { Payroll } from "./usePayroll.ts";

interface PayFormProps {
  payroll: Payroll;
  row: PayrollRegisterRow;
  /**
   * The kind the form opens with; it can still be changed in the form.
   */
  payType: StaffPayType;
  onPaid(payment: SalaryPayment): void;
  onClose(): void;
}

/**
 * The form starts on GALLA, so that value has to stay in this list for a button to be chosen at
 * the start.
 */
const modes = [
  { value: "GALLA", label: "Galla cash" },
  { value: "UPI", label: "UPI" },
  { value: "BANK_TRANSFER", label: "Bank" },
];

export function PayForm({ payroll, row, payType, onPaid, onClose }: PayFormProps) {
  const { staff, netRemainingPayable: due } = row;
  // Judged by the kind the form was opened with. Choosing another under "Kis liye" later does not
  // change the proposed amount. A salary with 4500 due opens with "4500"; an advance, or a balance
  // of zero or less, opens with an empty field.
  const isExtra = payType === "KHARCHA" || payType === "ADVANCE";
  // Advances and kharcha are deducted already, so the whole balance is what settles him.
  const proposed = !isExtra && due > 0 ? String(due) : "";
  // The amount is kept as typed text and becomes a number below, at each render.
  const form = useForm<{ amount: string; date: DayKey; mode: string; payType: StaffPayType; note: string }>({
    amount: proposed,
    date: todayKey(),
    mode: "GALLA",
    payType,
    note: "",
  });
  const { values, field } = form;
  const say = useSavedToast(4000, "payroll");
  useEntryDay(values.date, (date) => form.set({ date }));
  // Slips are in whole rupees: what is shown here is what will be booked.
  const amount = roundRupee(parseAmount(values.amount));

  // Books the payment, then tells of it, then hands it to the caller. The engine returns the
  // payment directly, so there is nothing to wait for between these steps.
  const save = () => {
    // The amount is the rounded one shown in the total. isAdvance is derived from the chosen kind,
    // so the two cannot disagree.
    const payment = StaffPayrollEngine.recordSalaryPayment(payroll.businessId, {
      staffId: staff.id,
      amount,
      mode: values.mode,
      paymentDate: values.date,
      payType: values.payType,
      isAdvance: values.payType === "ADVANCE",
      note: values.note,
    });
    const kind = STAFF_PAY_TYPE_LABELS[values.payType];
    // Uses the amount from the returned payment, so the toast names what was booked and not what
    // was typed.
    void say(`${formatInr(payment.amount)} (${kind}) recorded for ${staff.name}.`);
    onPaid(payment);
  };

  // The total and its note follow the typing: 1200 entered against a balance of 5000 leaves 3800
  // in the note. The subtitle keeps the balance from before this payment.
  return (
    <FormDialog
      title={`Pay ${staff.name}`}
      subtitle={`${staff.roleLabel} · baaki ${formatInr(due)}`}
      form={form}
      saveLabel="Record payment"
      total={{ label: "Dena hai", note: `Iske baad baaki ${formatInr(due - amount)}`, amount }}
      onSave={save}
      onClose={onClose}
    >
      <MoneyField label="Amount" autoFocus {...field("amount")} />
      <ChoiceButtons label="Kahan se" items={modes} value={values.mode} onChange={(mode) => form.set({ mode })} />
      <Select
        label="Kis liye"
        data={Object.entries(STAFF_PAY_TYPE_LABELS).map(([value, label]) => ({ value, label }))}
        value={values.payType}
        onChange={(chosen) => chosen && form.set({ payType: chosen as StaffPayType })}
      />
      <DayField label="Date" max={todayKey()} {...field("date")} />
      <TextInput label="Note" placeholder="Zaroorat ho to" {...field("note")} />
    </FormDialog>
  );
}
