import styles from "../kit/fields/NumberField.module.css";
import { NumberField } from "../kit/fields/NumberField.tsx";

export type DiscountType = "FLAT" | "PERCENT";

interface DiscountFieldProps {
  /** As typed. */
  value: string;
  type: DiscountType;
  onChange(value: string, type: DiscountType): void;
}

const signs = [
  ["FLAT", "₹", "Discount in rupees"],
  ["PERCENT", "%", "Discount in per cent"],
] as const;

/** A discount in rupees or in per cent, changed over inside the field. */
export function DiscountField({ value, type, onChange }: DiscountFieldProps) {
  return (
    <NumberField
      label="Discount"
      decimals={2}
      value={value}
      onChange={(typed) => onChange(typed, type)}
      suffix={signs.map(([kind, sign, name]) => (
        <button
          key={kind}
          type="button"
          className={styles.sign}
          aria-pressed={kind === type}
          aria-label={name}
          onClick={() => onChange(value, kind)}
        >
          {sign}
        </button>
      ))}
    />
  );
}
