import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { mayOwe } from "../../shared/bill.ts";
import styles from "../kit/fields/Form.module.css";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { type SaveResult, useSaving } from "../kit/hooks/useSaving.ts";
import { Chips } from "../kit/lists/Chips.tsx";

export interface NewKhataAccount {
  name: string;
  phone: string;
  accountTag: string;
}

interface KhataAccountFormProps {
  /** Kinds of account, the usual one first; a restaurant has `dinerTags`. */
  tags?: readonly string[];
  defaults?: Partial<NewKhataAccount>;
  saveLabel?: string;
  onSave(account: NewKhataAccount): SaveResult;
}

export function KhataAccountForm({
  tags = [],
  defaults = {},
  saveLabel = "Create Account",
  onSave,
}: KhataAccountFormProps) {
  const [name, setName] = useState(defaults.name ?? "");
  const [phone, setPhone] = useState(defaults.phone ?? "");
  const [accountTag, setTag] = useState(defaults.accountTag ?? tags[0] ?? "");
  const { isBusy, error, save } = useSaving();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void save(() =>
      mayOwe.atCounter({ name, phone })
        ? onSave({ name: name.trim(), phone: phone.trim(), accountTag })
        : "Regular Khata Customer ke liye Name aur 10-digit Mobile darj karein.",
    );
  };
  return (
    <form className={styles.form} onSubmit={submit} noValidate>
      <div className={styles.pair}>
        <TextInput
          label="Customer Name"
          withAsterisk
          data-autofocus
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <TextInput
          label="10-Digit Mobile"
          withAsterisk
          type="tel"
          inputMode="tel"
          value={phone}
          onChange={(event) => setPhone(event.currentTarget.value)}
        />
      </div>
      {tags.length > 0 && <Chips items={tags} value={accountTag} onChange={setTag} label="Account tag" wrap />}
      <Refusal>{error}</Refusal>
      <Button type="submit" size="lg" loading={isBusy}>
        {saveLabel}
      </Button>
    </form>
  );
}
