import { memo, type ReactNode, useRef } from "react";
import { useStrip } from "../hooks/useStrip.ts";
import styles from "./Chips.module.css";

export interface ChipItem<T extends string> {
  value: T;
  label: ReactNode;
}

interface ChipsProps<T extends string> {
  /** Texts, or values with a label of their own. */
  items: readonly (T | ChipItem<T>)[];
  value: T;
  onChange(value: T): void;
  /** What the choice is about, for people who hear the page. */
  label: string;
  /** How many records stand behind each value; shown in brackets. */
  counts?: Partial<Record<T, number>>;
  /** Several lines instead of one that scrolls sideways. */
  wrap?: boolean;
  /** Less room inside each, for a strip beside a search box on a phone. */
  tight?: boolean;
}

function ChipStrip<T extends string>({ items, value, onChange, label, counts, wrap, tight }: ChipsProps<T>) {
  const strip = useRef<HTMLDivElement>(null);
  useStrip(strip);
  return (
    <div
      ref={strip}
      className={styles.strip}
      data-wrap={wrap || undefined}
      data-tight={tight || undefined}
      role="group"
      aria-label={label}
    >
      {items.map((item) => {
        const chip = typeof item === "string" ? { value: item, label: item } : item;
        const count = counts?.[chip.value];
        return (
          <button
            key={chip.value}
            type="button"
            className={styles.chip}
            aria-pressed={chip.value === value}
            onClick={() => onChange(chip.value)}
          >
            {chip.label}
            {count !== undefined && ` (${count})`}
          </button>
        );
      })}
    </div>
  );
}

/**
 * One choice out of a few, always in sight. The strip scrolls sideways and fades where more follows. A tap elsewhere on the
 * screen leaves it alone.
 */
export const Chips = memo(ChipStrip) as typeof ChipStrip;
