import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { groupIndian, parseAmount } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import styles from "./Dishes.module.css";

interface PriceKeyProps {
  /** "Half" or "Full". */
  portion: string;
  price: number;
  dishName: string;
  onPrice(price: number): void;
}

/** A price that a tap opens: type the new one and press Enter. Esc leaves the old one, and so does an emptied field. */
export function PriceKey({ portion, price, dishName, onPrice }: PriceKeyProps) {
  const [typed, setTyped] = useState<string>();
  const key = useRef<HTMLButtonElement>(null);
  const wantsFocusBack = useRef(false);
  const isEditing = typed !== undefined;

  useEffect(() => {
    if (isEditing || !wantsFocusBack.current) return;
    wantsFocusBack.current = false;
    key.current?.focus();
  }, [isEditing]);

  const close = (isKept: boolean) => {
    if (!isEditing) return;
    setTyped(undefined);
    const amount = parseAmount(typed);
    if (isKept && amount > 0 && amount !== price) onPrice(amount);
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if (event.key !== "Enter" && event.key !== "Escape") return;
    event.preventDefault();
    event.stopPropagation();
    wantsFocusBack.current = true;
    close(event.key === "Enter");
  };

  return (
    <span className={styles.price}>
      <button
        ref={key}
        type="button"
        className={styles.priceKey}
        title={`Change the ${portion.toLowerCase()} price`}
        aria-label={`${dishName}: ${portion} ₹${groupIndian(price)}`}
        onClick={() => setTyped(String(price))}
      >
        {portion} <b>₹{groupIndian(price)}</b>
      </button>
      {isEditing && (
        <form className={styles.priceField} onKeyDown={onKeyDown}>
          <MoneyField
            value={typed}
            onChange={setTyped}
            ariaLabel={`${portion} price of ${dishName}`}
            autoFocus
            onBlur={() => close(true)}
          />
        </form>
      )}
    </span>
  );
}
