/*
 * Offers two ways to add a line: a searchable list whose buttons run each item's own `add`, and a
 * free row that hands over a typed name and rate. The search text and both free fields are local
 * state, while the bill itself stays with the caller. Picking from the list leaves the search as
 * it is; adding a free line empties its two fields for the next one.
 */
import { Button, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { parseAmount } from "../../../shared/money.ts";
import styles from "./ItemPicker.module.css";
import { MoneyField } from "./MoneyField.tsx";
import { SearchBox } from "./SearchBox.tsx";

/**
 * `id` must differ between items, and `label` between the choices of one item, since both serve as
 * React keys.
 */
export interface PickableItem {
  id: string;
  name: string;
  /**
   * Searched along with the name, but not shown in the row.
   */
  category: string;
  /** Under the name. */
  details: string;
  /** One button for each way to add it: "+ Half ₹130", "+ Full ₹210". */
  choices: readonly { label: string; add(): void }[];
}

interface ItemPickerProps {
  title: string;
  countText?: string;
  items: readonly PickableItem[];
  searchText: string;
  /** The row for something that is on no list. */
  freeRow: { placeholder: string; label: string; add(name: string, rate: number): void };
}

/**
 * Limits the rows drawn, not the items searched.
 */
const mostShown = 8;

/** Adds one line to a bill that is being written or corrected: from a list, or typed by name and rate. */
export function ItemPicker({ title, countText, items, searchText, freeRow }: ItemPickerProps) {
  const [search, setSearch] = useState("");
  const [name, setName] = useState("");
  const [rate, setRate] = useState("");
  // An empty search matches every item, so the first eight stand there before anything is typed.
  const text = search.trim().toLowerCase();
  // Filtering comes before the cut: an item in twentieth place is still found once the text
  // narrows the list.
  const shown = items
    .filter((item) => item.name.toLowerCase().includes(text) || item.category.toLowerCase().includes(text))
    .slice(0, mostShown);

  // The rate is kept as typed text and parsed here. A name of spaces alone or a rate of 0 keeps
  // the button disabled.
  const canAdd = name.trim() !== "" && parseAmount(rate) > 0;
  const addFree = () => {
    if (!canAdd) return;
    freeRow.add(name.trim(), parseAmount(rate));
    // Emptying the name makes `canAdd` false again, so the same line is not added twice by a
    // further tap.
    setName("");
    setRate("");
  };
  return (
    <section className={styles.picker} aria-label={title}>
      <p className={styles.head}>
        <b>{title}</b> {countText && <span>{countText}</span>}
      </p>
      {items.length > 0 && <SearchBox value={search} placeholder={searchText} onChange={setSearch} />}
      {shown.length > 0 && (
        <ul className={styles.list}>
          {shown.map((item) => (
            <li key={item.id}>
              <span className={styles.words}>
                <b translate="no">{item.name}</b>
                <small>{item.details}</small>
              </span>
              {item.choices.map((choice) => (
                <Button key={choice.label} variant="default" px="sm" onClick={choice.add}>
                  {choice.label}
                </Button>
              ))}
            </li>
          ))}
        </ul>
      )}
      <div className={styles.free}>
        <TextInput
          aria-label={freeRow.placeholder}
          placeholder={freeRow.placeholder}
          value={name}
          onChange={(event) => setName(event.currentTarget.value)}
        />
        <MoneyField prefix="" ariaLabel="Rate" placeholder="₹ Rate" value={rate} onChange={setRate} />
        <Button variant="default" leftSection={<Plus size={18} aria-hidden />} disabled={!canAdd} onClick={addFree}>
          {freeRow.label}
        </Button>
      </div>
    </section>
  );
}
