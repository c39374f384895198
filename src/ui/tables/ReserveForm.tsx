import { Button, TextInput } from "@mantine/core";
import { type FormEvent, type ReactNode, useState } from "react";
import styles from "../kit/fields/Form.module.css";
import { KeyRow } from "../kit/fields/MainButton.tsx";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { type SaveResult, useSaving } from "../kit/hooks/useSaving.ts";

export interface Reservation {
  guestName: string;
  timeSlot: string;
  phone: string;
  waiter: string;
}

interface ReserveFormProps {
  defaults?: Partial<Reservation>;
  texts?: { guest?: string; phone?: string; save?: string };
  /** Without it a blank guest name is refused. */
  onCancel?(): void;
  /** What is asked before the guest, such as which table. */
  children?: ReactNode;
  /** Every text trimmed. */
  onSave(reservation: Reservation): SaveResult;
}

/** Holds a table for a guest; stands in a dialog that names the table. */
export function ReserveForm({ defaults, texts = {}, onCancel, children, onSave }: ReserveFormProps) {
  const [form, setForm] = useState<Reservation>({ guestName: "", timeSlot: "", phone: "", waiter: "", ...defaults });
  const { isBusy, error, save } = useSaving();
  const field = (name: keyof Reservation) => ({
    value: form[name],
    onChange: (event: { currentTarget: { value: string } }) => {
      const { value } = event.currentTarget;
      setForm((old) => ({ ...old, [name]: value }));
    },
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() => {
      const guestName = form.guestName.trim();
      if (!guestName) return "Guest / Party Name darj karein.";
      return onSave({
        guestName,
        timeSlot: form.timeSlot.trim(),
        phone: form.phone.trim(),
        waiter: form.waiter.trim(),
      });
    });
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      {children}
      <div className={styles.pair}>
        <TextInput
          label={texts.guest ?? "Guest / Family Name"}
          withAsterisk
          data-autofocus
          placeholder="e.g. Verma Family (6)"
          {...field("guestName")}
        />
        <TextInput label="Time Slot" withAsterisk placeholder="8:30 PM" {...field("timeSlot")} />
      </div>
      <div className={styles.pair} data-foot="">
        <TextInput
          label={texts.phone ?? "Mobile Number"}
          type="tel"
          inputMode="tel"
          placeholder="10-digit Mobile"
          {...field("phone")}
        />
        <TextInput label="Assigned Waiter (Optional)" placeholder="Waiter Name" {...field("waiter")} />
      </div>
      <Refusal>{error}</Refusal>
      <KeyRow>
        {onCancel && (
          <Button size="lg" variant="default" onClick={onCancel}>
            Cancel
          </Button>
        )}
        <Button size="lg" type="submit" loading={isBusy}>
          {texts.save ?? "Confirm Reservation"}
        </Button>
      </KeyRow>
    </form>
  );
}
