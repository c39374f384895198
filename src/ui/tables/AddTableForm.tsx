import { Button, Select, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { parseAmount } from "../../shared/money.ts";
import styles from "../kit/fields/Form.module.css";
import { QuantityField } from "../kit/fields/QuantityField.tsx";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { type SaveResult, useSaving } from "../kit/hooks/useSaving.ts";

export interface NewTable {
  /** Blank lets the store name the table. */
  label: string;
  seats: number;
  floorZone: string;
}

interface AddTableFormProps {
  /** Dining zones to choose from; without them none is asked. */
  zones?: readonly string[];
  zone?: string;
  onSave(table: NewTable): SaveResult;
}

/** Opens in place above the floor; empties itself for the next table. */
export function AddTableForm({ zones = [], zone, onSave }: AddTableFormProps) {
  const [label, setLabel] = useState("");
  const [seats, setSeats] = useState("4");
  const [floorZone, setZone] = useState(zone ?? zones[0] ?? "");
  const { isBusy, error, save } = useSaving();
  const submit = async (event: FormEvent) => {
    event.preventDefault();
    const isSaved = await save(() => onSave({ label: label.trim(), seats: parseAmount(seats) || 4, floorZone }));
    if (!isSaved) return;
    setLabel("");
    setSeats("4");
  };
  return (
    <form className={styles.form} onSubmit={(event) => void submit(event)} noValidate>
      <div className={styles.pair}>
        {zones.length > 0 && (
          <Select
            aria-label="Select Dining Zone"
            data={[...zones]}
            value={floorZone}
            onChange={(chosen) => setZone(chosen ?? "")}
          />
        )}
        <TextInput
          aria-label="Table name"
          placeholder="Table Name (e.g. AC-1, Family-2, blank = auto)"
          value={label}
          onChange={(event) => setLabel(event.currentTarget.value)}
        />
        <QuantityField whole ariaLabel="Seats" suffix="Seats" value={seats} onChange={setSeats} />
        <Button type="submit" loading={isBusy}>
          Create Table
        </Button>
      </div>
      <Refusal>{error}</Refusal>
    </form>
  );
}
