import { type ReactNode, useEffect, useRef } from "react";
import styles from "./Chips.module.css";
import { useWheelScroll } from "./useWheelScroll.ts";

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
}

/** One choice out of a few, always in sight. The strip scrolls sideways and fades where more follows. */
export function Chips<T extends string>({ items, value, onChange, label, counts, wrap }: ChipsProps<T>) {
  const strip = useRef<HTMLDivElement>(null);
  useWheelScroll(strip);
  useFadingEnds(strip);
  return (
    <div ref={strip} className={styles.strip} data-wrap={wrap || undefined} role="group" aria-label={label}>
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

/** Marks on which sides of a strip something is hidden; the style sheet fades those. */
function useFadingEnds(strip: React.RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = strip.current;
    if (!element) return;
    const mark = () => {
      element.toggleAttribute("data-more-before", element.scrollLeft > 1);
      element.toggleAttribute("data-more-behind", element.scrollLeft + element.clientWidth < element.scrollWidth - 1);
    };
    mark();
    element.addEventListener("scroll", mark, { passive: true });
    const sizes = globalThis.ResizeObserver && new ResizeObserver(mark);
    sizes?.observe(element);
    return () => {
      element.removeEventListener("scroll", mark);
      sizes?.disconnect();
    };
  });
}
