/*
 * Draws one detected dish as a line of editable fields, with a badge for what the import will do
 * with it. It keeps no state: each edit goes up through onChange as a partial row, and the new
 * values come back as props. Prices stay text throughout, so a half-typed or emptied field can be
 * shown as it is.
 */
import { Trash2 } from "lucide-react";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import styles from "./MenuCardScan.module.css";
import { type ScanRow, withFullPrice } from "./scanRows.ts";

interface ScanReviewRowProps {
  row: ScanRow;
  /** What the import will do with it. */
  effect: { tone: BadgeTone; text: string };
  /**
   * Gets only the fields that change; the caller merges them into the row, so fields left out keep
   * their values.
   */
  onChange(changes: Partial<ScanRow>): void;
  onRemove(): void;
}

export function ScanReviewRow({ row, effect, onChange, onRemove }: ScanReviewRowProps) {
  // Called as a function rather than used as a component: a component defined in here would be a
  // new type on each render, and the input would lose focus while typing.
  const text = (key: "name" | "category", label: string) => (
    <input
      className={styles.text}
      data-field={key}
      aria-label={`${label} of ${row.name}`}
      placeholder={label}
      value={row[key]}
      onChange={(event) => onChange({ [key]: event.currentTarget.value })}
    />
  );
  // Emptying the half price also switches half plates off, and typing one switches them on. The
  // full price goes through withFullPrice, which may change the cost too.
  return (
    <div className={styles.row}>
      <button
        type="button"
        className={styles.veg}
        aria-label={`${row.name}: ${row.isVeg ? "Veg" : "Non-Veg"}, tap to change`}
        onClick={() => onChange({ isVeg: !row.isVeg })}
      >
        <VegMark kind={row.isVeg ? "veg" : "nonVeg"} />
      </button>
      {text("name", "Name")}
      {text("category", "Category")}
      <MoneyField
        prefix="Half"
        ariaLabel={`Half price of ${row.name}`}
        value={row.supportsHalf ? row.halfPrice : ""}
        onChange={(halfPrice) => onChange({ halfPrice, supportsHalf: halfPrice !== "" })}
      />
      <MoneyField
        prefix="Full"
        ariaLabel={`Full price of ${row.name}`}
        value={row.fullPrice}
        onChange={(fullPrice) => onChange(withFullPrice(row, fullPrice))}
      />
      <MoneyField
        prefix="Cost"
        ariaLabel={`Making cost of ${row.name}`}
        value={row.makingCost}
        onChange={(makingCost) => onChange({ makingCost })}
      />
      <span className={styles.effect}>
        <StateBadge tone={effect.tone}>{effect.text}</StateBadge>
      </span>
      <button type="button" className={styles.remove} aria-label={`Remove ${row.name}`} onClick={onRemove}>
        <Trash2 size={18} aria-hidden />
      </button>
    </div>
  );
}
