import { Button, Textarea } from "@mantine/core";
import { Trash2 } from "lucide-react";
import { type FormEvent, type ReactNode, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import styles from "../kit/fields/Form.module.css";
import { type SaveResult, useSaving } from "../kit/hooks/useSaving.ts";

interface VoidedBill {
  billNumber: string;
  total: number;
  cashPaid?: number | undefined;
  upiPaid?: number | undefined;
  cardPaid?: number | undefined;
  udhaarAmount?: number | undefined;
}

interface VoidFormProps {
  bill: VoidedBill;
  /** Shown when no reason was typed. */
  missingText?: string;
  confirmLabel?: string;
  /** What else ends with the bill. */
  children?: ReactNode;
  onConfirm(reason: string): SaveResult;
}

/** A bill is never voided without a reason. */
export function VoidForm({ bill, missingText, confirmLabel, children, onConfirm }: VoidFormProps) {
  const [reason, setReason] = useState("");
  const { isBusy, error, save } = useSaving();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() =>
      reason.trim() ? onConfirm(reason.trim()) : (missingText ?? "Please enter a Void / Reject reason note."),
    );
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <p>
        <b>
          {bill.billNumber} ({formatInr(bill.total)})
        </b>{" "}
        leaves sales, collections and profit{whatIsTakenBack(bill)}.
      </p>
      {children}
      <Textarea
        label="Reason"
        withAsterisk
        data-autofocus
        autosize
        minRows={2}
        value={reason}
        error={error}
        onChange={(event) => setReason(event.currentTarget.value)}
      />
      <Button
        type="submit"
        variant="outline"
        color="red"
        loading={isBusy}
        leftSection={<Trash2 size={18} aria-hidden />}
      >
        {confirmLabel ?? `Void ${bill.billNumber}`}
      </Button>
    </form>
  );
}

/** Whoever gives the money back reads from where: ": Galla −₹100 · Udhaar −₹28". */
function whatIsTakenBack({ cashPaid, upiPaid, cardPaid, udhaarAmount }: VoidedBill): string {
  const parts = Object.entries({ Galla: cashPaid, UPI: upiPaid, Card: cardPaid, Udhaar: udhaarAmount });
  const taken = parts.flatMap(([from, amount = 0]) => (amount > 0 ? [`${from} −${formatInr(amount)}`] : []));
  return taken.length ? `: ${taken.join(" · ")}` : "";
}
