import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import type { PayMode } from "../../shared/bill.ts";
import type { DayKey } from "../../shared/days.ts";
import { dueChangedText } from "../../shared/khata.ts";
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";
import { DayField } from "../kit/fields/DayField.tsx";
import styles from "../kit/fields/Form.module.css";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { PayModes } from "../kit/fields/PayModes.tsx";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { useBegunWith } from "../kit/hooks/useBegunWith.ts";
import { type SaveResult, useSaving } from "../kit/hooks/useSaving.ts";

export interface CollectedPayment<M extends PayMode> {
  amount: number;
  mode: M;
  date: DayKey;
  note: string;
}

interface CollectFormProps<M extends PayMode> {
  /** What is owed; the field starts with it. */
  due: number;
  /** Takes at most the due; without it a customer may pay ahead, once the cashier has said so. */
  cap?: boolean;
  modes?: readonly M[];
  modeLabels?: Partial<Record<M, string>>;
  /** The day to start with; without it none is asked. */
  date?: DayKey;
  /** Asks for a note. */
  note?: boolean;
  texts?: { due?: string; amount?: string; mode?: string; save?(amount: number): string };
  onSave(payment: CollectedPayment<M>): SaveResult;
}

/** Money that somebody pays on what is owed. Give it a `key` of the account, so that each starts with its own due. */
export function CollectForm<M extends PayMode = "CASH" | "UPI">(props: CollectFormProps<M>) {
  const { due, cap, texts = {}, modes = ["CASH", "UPI"] as unknown as readonly M[] } = props;
  const [typed, setTyped] = useState(due > 0 ? String(due) : "");
  const [mode, setMode] = useState(modes[0] as M);
  const [date, setDate] = useState(props.date ?? "");
  const [note, setNote] = useState("");
  /** Paying so much ahead has been asked about. */
  const [askedFor, askFor] = useState(0);
  const [shownDue, lookAgain] = useBegunWith(due);
  const { isBusy, error, save } = useSaving();
  const amount = parseAmount(typed);
  const tooMuch = cap && amount > due ? `At most ${formatInr(due)} is due.` : undefined;

  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() => {
      if (amount <= 0) return "Enter the amount received.";
      if (due !== shownDue) {
        lookAgain();
        return dueChangedText(due);
      }
      if (!cap && amount > due && askedFor !== amount) {
        askFor(amount);
        return aheadText(due, amount);
      }
      return tooMuch ?? props.onSave({ amount, mode, date, note: note.trim() });
    });
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <div className={styles.sum}>
        <span>{texts.due ?? "Total Pending Baaki:"}</span>
        <output>{formatInr(due)}</output>
      </div>
      <MoneyField
        label={texts.amount ?? "Kitna Paisa Mila (₹)"}
        required
        autoFocus
        placeholder="Amount"
        value={typed}
        onChange={setTyped}
        error={tooMuch}
      />
      {modes.length > 1 && (
        <div>
          {texts.mode && <b className={styles.caption}>{texts.mode}</b>}
          <PayModes<M> modes={modes} labels={props.modeLabels ?? {}} value={mode} onChange={setMode} />
        </div>
      )}
      {(props.date !== undefined || props.note) && (
        <div className={styles.pair}>
          {props.date !== undefined && <DayField label="Payment date" value={date} onChange={setDate} />}
          {props.note && (
            <TextInput label="Note" value={note} onChange={(event) => setNote(event.currentTarget.value)} />
          )}
        </div>
      )}
      <Refusal>{error !== tooMuch && error}</Refusal>
      <Button type="submit" size="lg" loading={isBusy}>
        {texts.save?.(amount) ?? `Receive ${formatInr(amount)}`}
      </Button>
    </form>
  );
}

/** Usually a slip of the finger; a customer who really pays ahead takes a second press. */
export const aheadText = (due: number, amount: number): string =>
  `Baaki sirf ${formatInr(Math.max(0, due))} hai. ${formatInr(roundPaise(amount - Math.max(0, due)))} advance rakhna hai to dobara dabayein.`;
