import { TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { parseAmount } from "../../shared/money.ts";
import { Dialog } from "../../ui/kit/Dialog.tsx";
import { MainButton } from "../../ui/kit/MainButton.tsx";
import { MoneyField } from "../../ui/kit/MoneyField.tsx";
import styles from "./NewItemDialog.module.css";
import type { NewItem } from "./useNewItem.ts";

/** Puts a new thing on the shelf and one of it into the cart. */
export function NewItemDialog({ onCreate, onClose }: { onCreate(item: NewItem): void; onClose(): void }) {
  const [name, setName] = useState("");
  const [price, setPrice] = useState("");
  const [unit, setUnit] = useState("Pc");
  const [isTried, setTried] = useState(false);
  const amount = parseAmount(price);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setTried(true);
    if (!name.trim() || amount <= 0) return;
    onCreate({ name: name.trim(), price: amount, unit });
    onClose();
  };
  return (
    <Dialog
      title="New item"
      width={440}
      onClose={onClose}
      footer={
        <MainButton type="submit" form="new-counter-item">
          Add to bill
        </MainButton>
      }
    >
      <form id="new-counter-item" className={styles.form} onSubmit={submit}>
        <TextInput
          label="Item name"
          data-autofocus
          autoComplete="off"
          value={name}
          error={isTried && !name.trim() && "Naam likhein."}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <MoneyField
          label="Price"
          value={price}
          error={isTried && amount <= 0 ? "Price likhein." : undefined}
          onChange={setPrice}
        />
        <TextInput label="Unit" value={unit} onChange={(event) => setUnit(event.currentTarget.value)} />
      </form>
    </Dialog>
  );
}
