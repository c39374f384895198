import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import styles from "../TouchPos.module.css";
import type { Lowered } from "../useOrderLines.ts";
import type { TableOrder } from "../useTableOrder.ts";

const reasons = ["Guest ne mana kiya", "Galti se likha", "Khatam ho gaya", "Der ho gayi", "Pasand nahi aaya"];

/** A dish that was sent is not taken off, or made cheaper, without a word; the owner reads it. */
export function LowerLineDialog({ order, lowered }: { order: TableOrder; lowered: Lowered }) {
  const { was, is } = lowered;
  const [qty, setQty] = useState(is.qty);
  const [reason, setReason] = useState("");
  const [error, setError] = useState<string>();
  const isCount = was.unitPrice === is.unitPrice;
  const off = was.qty * was.unitPrice - qty * is.unitPrice;
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (reason.trim()) order.lower({ was, is: { ...is, qty } }, reason.trim());
    else setError("Reason likhna zaroori hai.");
  };
  return (
    <Dialog
      title={qty === 0 ? `${was.name} hatayein?` : `${was.name} kam karein?`}
      subtitle={isCount ? `${was.qty} → ${qty}` : `${formatInr(was.unitPrice)} → ${formatInr(is.unitPrice)}`}
      width={440}
      onClose={order.keepLine}
    >
      <form className={formStyles.form} onSubmit={submit} noValidate>
        {isCount && was.qty > 1 && (
          <div className={styles.share}>
            <span>
              <b>Ab kitne chahiye</b>
            </span>
            <QtyStepper
              qty={qty}
              label={was.name}
              onStep={(step) => setQty((now) => Math.min(was.qty - 1, Math.max(0, now + step)))}
            />
          </div>
        )}
        <Chips<string>
          label="Common reasons"
          items={reasons.map((value) => ({ value, label: value }))}
          value={reason}
          onChange={(chosen) => {
            setReason(chosen);
            setError(undefined);
          }}
        />
        <TextInput
          label="Reason"
          withAsterisk
          data-autofocus
          value={reason}
          error={error}
          onChange={(event) => {
            setReason(event.currentTarget.value);
            setError(undefined);
          }}
        />
        <Button type="submit" size="lg">
          {formatInr(off)} {qty === 0 ? "Hatayein" : "Kam Karein"}
        </Button>
      </form>
    </Dialog>
  );
}
