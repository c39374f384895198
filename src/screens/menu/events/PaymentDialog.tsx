import { TextInput } from "@mantine/core";
import { type FormEvent, useId, useState } from "react";
import type { DayKey } from "../../../shared/days.ts";
import { dueChangedText } from "../../../shared/khata.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { NumberField } from "../../../ui/kit/fields/NumberField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useBegunWith } from "../../../ui/kit/hooks/useBegunWith.ts";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { type SaveResult, useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import type { EventOrder } from "../../../utils/restaurantOmniEngine/index.ts";
import { paymentModes } from "./eventRules.ts";

export interface EventPaymentInput {
  amount: number;
  mode: string;
  paymentDate: DayKey;
  note: string;
}

interface PaymentDialogProps {
  order: EventOrder;
  onSave(payment: EventPaymentInput): SaveResult;
  onClose(): void;
}

/** An instalment or the rest of a booking's bill; more than is due is taken whole. */
export function PaymentDialog({ order, onSave, onClose }: PaymentDialogProps) {
  const { bookingNumber, hostName, totalAmount, totalPaid, remainingBalance } = order;
  const [typed, setTyped] = useState(String(remainingBalance));
  const [mode, setMode] = useState("CASH");
  const { selected: paymentDate, select: setDate } = useBusinessDay();
  const [note, setNote] = useState("");
  const formId = useId();
  const amount = Math.max(0, roundRupee(parseAmount(typed)));
  const [shownDue, lookAgain] = useBegunWith(remainingBalance);
  const { isBusy, error, save } = useSaving();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (amount <= 0) return;
    void save(() => {
      if (remainingBalance === shownDue) return onSave({ amount, mode, paymentDate, note });
      lookAgain();
      return dueChangedText(remainingBalance);
    });
  };
  return (
    <Dialog
      title={`Receive Event Payment · ${bookingNumber}`}
      subtitle={`${hostName} · Baaki Due: ${formatInr(remainingBalance)}`}
      width={560}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          total={amount}
          label="Amount Received"
          note={`Baaki after this: ${formatInr(Math.max(0, totalAmount - totalPaid - amount))}`}
        >
          <MainButton type="submit" form={formId} busy={isBusy} disabled={amount <= 0}>
            Save Payment
          </MainButton>
        </TotalsBox>
      }
    >
      <form id={formId} className={formStyles.form} onSubmit={submit} noValidate>
        <NumberField
          label="Amount Received (₹)"
          prefix="₹"
          decimals={0}
          required
          autoFocus
          value={typed}
          onChange={setTyped}
        />
        <ChoiceButtons label="Mode" items={paymentModes} value={mode} onChange={setMode} />
        <div className={formStyles.pair}>
          <DayField label="Date" value={paymentDate} onChange={setDate} />
          <TextInput
            label="Note (Optional)"
            placeholder="e.g. 2nd installment / Final settlement"
            value={note}
            onChange={(event) => setNote(event.currentTarget.value)}
          />
        </div>
      </form>
    </Dialog>
  );
}
