import { type KeyboardEvent, type ReactNode, useEffect, useRef } from "react";
import { useStrip } from "../hooks/useStrip.ts";
import styles from "./Tabs.module.css";

export interface TabItem<T extends string> {
  value: T;
  label: ReactNode;
}

interface TabsProps<T extends string> {
  items: readonly (T | TabItem<T>)[];
  value: T;
  onChange(value: T): void;
  label: string;
  /** The tabs share the whole width equally. */
  grow?: boolean;
}

const steps: Record<string, (at: number, last: number) => number> = {
  ArrowRight: (at, last) => (at === last ? 0 : at + 1),
  ArrowLeft: (at, last) => (at === 0 ? last : at - 1),
  Home: () => 0,
  End: (_at, last) => last,
};

/** One row of views of the same thing; arrow keys walk it, Tab leaves it. */
export function Tabs<T extends string>({ items, value, onChange, label, grow }: TabsProps<T>) {
  const strip = useRef<HTMLDivElement>(null);
  useStrip(strip);
  const tabs = items.map((item) => (typeof item === "string" ? { value: item, label: item } : item));

  const isAnySelected = tabs.some((tab) => tab.value === value);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the new tab is brought into sight when the value changes
  useEffect(() => showInStrip(strip.current), [value]);

  const walk = (event: KeyboardEvent) => {
    const step = steps[event.key];
    if (!step) return;
    event.preventDefault();
    const at = step(
      tabs.findIndex((tab) => tab.value === value),
      tabs.length - 1,
    );
    if (!tabs[at]) return;
    onChange(tabs[at].value);
    (strip.current?.children[at] as HTMLElement | undefined)?.focus();
  };

  return (
    <div
      ref={strip}
      className={styles.strip}
      data-grow={grow || undefined}
      role="tablist"
      aria-label={label}
      onKeyDown={walk}
    >
      {tabs.map((tab, place) => (
        <button
          key={tab.value}
          type="button"
          role="tab"
          className={styles.tab}
          aria-selected={tab.value === value}
          tabIndex={tab.value === value || (place === 0 && !isAnySelected) ? 0 : -1}
          onClick={() => onChange(tab.value)}
        >
          {tab.label}
        </button>
      ))}
    </div>
  );
}

/** Moves only the strip: tabs far down a page must not pull the page to them. */
function showInStrip(strip: HTMLElement | null): void {
  const tab = strip?.querySelector('[aria-selected="true"]')?.getBoundingClientRect();
  if (!strip || !tab) return;
  const frame = strip.getBoundingClientRect();
  if (tab.left < frame.left) strip.scrollLeft -= frame.left - tab.left;
  else if (tab.right > frame.right) strip.scrollLeft += tab.right - frame.right;
}
