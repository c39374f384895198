import { Search, X } from "lucide-react";
import { type CSSProperties, type KeyboardEvent, type ReactNode, useEffect, useId, useRef, useState } from "react";
import { parseAmount } from "../../../shared/money.ts";
import { askForQuantity, readQuantity } from "../../../shared/units.ts";
import styles from "./EntryGrid.module.css";
import { asNumberText } from "./NumberField.tsx";
import { useScanner } from "./scanner.ts";

export interface EntryColumn<Line> {
  key: string;
  label: string;
  /** In rem. */
  width: number;
  value(line: Line): number;
  /** Nothing typed stands as "–". */
  optional?: boolean;
  /** As read when nobody types in it: "212.00". */
  decimals?: number;
  /** The unit of a quantity: "250 g" can be typed for a quarter of a kilo. */
  unit?(line: Line): string;
  suffix?: string;
  /** What it was the last time; shown when it is no longer the same, amber when dearer and green when cheaper. */
  before?(line: Line): number | undefined;
}

export interface FoundEntry {
  id: string;
  name: ReactNode;
  /** Beside the name: "PKT". */
  unit?: string;
  /** At the right: "Stock 6", "pehle ₹24.50". */
  notes?: readonly ReactNode[];
}

interface EntryGridProps<Line> {
  /** What the lines are: "Saman". */
  label: string;
  lines: readonly Line[];
  keyOf(line: Line): string;
  nameOf(line: Line): string;
  unitOf?(line: Line): string;
  columns: readonly EntryColumn<Line>[];
  onChange(key: string, column: string, value: number): void;
  onRemove(key: string): void;
  /** What a line comes to. */
  totalOf(line: Line): ReactNode;
  /** The last line looks for the next thing; Enter takes the marked one. */
  search: {
    placeholder: string;
    find(text: string): readonly FoundEntry[];
    /** What to do when nothing is found: "Pehle Products mein jodein." */
    nothingHint?: string;
    /** Answers the key of its line, which then gets the keyboard. */
    onPick(id: string): string | undefined;
    /** A barcode read anywhere in the grid. */
    onScan?(code: string): void;
  };
}

/**
 * Lines typed in by keyboard, as from a supplier's bill: cells look like text until they are entered, Enter goes to the
 * next one and at last to the search, which adds a line.
 */
export function EntryGrid<Line>(props: EntryGridProps<Line>) {
  const { lines, columns, keyOf, label, search } = props;
  const grid = useRef<HTMLDivElement>(null);
  const wanted = useRef<string>(undefined);
  const hear = useScanner(search.onScan ?? (() => undefined));
  const widths = columns.map(({ width }) => `${width}rem`).join(" ");
  const shares = columns.map(({ width }) => `minmax(0, ${width}fr)`).join(" ");
  const template = { "--cells": widths, "--shares": shares } as CSSProperties;

  // The line of what was just picked is there only when the caller has drawn it.
  useEffect(() => {
    if (!wanted.current) return;
    const cell = [...(grid.current?.querySelectorAll<HTMLElement>("[data-line]") ?? [])]
      .find((line) => line.dataset.line === wanted.current)
      ?.querySelector("input");
    if (cell) wanted.current = undefined;
    cell?.focus();
  });

  const walk = (event: KeyboardEvent<HTMLDivElement>) => {
    const cell = event.target;
    if (!(cell instanceof HTMLInputElement) || !grid.current) return;
    const line = cell.closest<HTMLElement>("[data-line]");
    const inputs = [...grid.current.querySelectorAll<HTMLInputElement>("input")];
    const at = inputs.indexOf(cell);
    const steps: Record<string, number> = { Enter: 1, ArrowDown: columns.length, ArrowUp: -columns.length };
    if (event.key === "Delete" && event.ctrlKey && line?.dataset.line) {
      event.preventDefault();
      (inputs[at + columns.length] ?? inputs.at(-1))?.focus();
      props.onRemove(line.dataset.line);
    } else if (!line && event.key === "ArrowUp") {
      event.preventDefault();
      inputs.at(-1 - columns.length)?.focus();
    } else if (line && steps[event.key]) {
      event.preventDefault();
      inputs[Math.min(Math.max(at + steps[event.key]!, at % columns.length), inputs.length - 1)]?.focus();
    }
  };

  return (
    <div
      ref={grid}
      className={styles.grid}
      style={template}
      role="group"
      aria-label={label}
      onKeyDown={walk}
      onKeyDownCapture={search.onScan && hear}
    >
      <div className={styles.head} aria-hidden>
        <span />
        <span>{label}</span>
        {columns.map((column) => (
          <span key={column.key} data-number="">
            {column.label}
          </span>
        ))}
        <span data-number="">Total</span>
        <span />
      </div>
      {lines.map((line, at) => {
        const key = keyOf(line);
        const name = props.nameOf(line);
        return (
          <div key={key} data-line={key} className={styles.line} role="group" aria-label={name}>
            <span className={styles.at}>{at + 1}</span>
            <span className={styles.name} title={name}>
              <b translate="no">{name}</b> <small>{props.unitOf?.(line)}</small>
            </span>
            {columns.map((column) => (
              <Cell
                key={column.key}
                column={column}
                line={line}
                name={`${column.label}, ${name}`}
                onChange={(value) => props.onChange(key, column.key, value)}
              />
            ))}
            <output>{props.totalOf(line)}</output>
            <button type="button" aria-label={`Remove ${name}`} onClick={() => props.onRemove(key)}>
              <X size={16} aria-hidden />
            </button>
          </div>
        );
      })}
      <NextLine
        number={lines.length + 1}
        search={{
          ...search,
          onPick: (id) => {
            wanted.current = search.onPick(id);
            return wanted.current;
          },
        }}
      />
    </div>
  );
}

interface CellProps<Line> {
  column: EntryColumn<Line>;
  line: Line;
  name: string;
  onChange(value: number): void;
}

/** Keeps the text as typed while it is entered: "41." is on its way to 41.5. */
function Cell<Line>({ column, line, name, onChange }: CellProps<Line>) {
  const [typed, setTyped] = useState<string>();
  const value = column.value(line);
  const before = column.before?.(line);
  const text = !value && column.optional ? "" : column.decimals ? value.toFixed(column.decimals) : String(value);
  const isUnread = !!typed?.trim() && !!column.unit && readQuantity(typed, column.unit(line)) === undefined;
  return (
    <label className={styles.cell}>
      <span className={styles.phoneLabel}>{column.label}</span>
      {before !== undefined && before !== value && (
        <small data-up={value > before || undefined}>pehle {before.toFixed(column.decimals ?? 0)}</small>
      )}
      <input
        value={typed ?? text}
        aria-label={name}
        inputMode="decimal"
        autoComplete="off"
        placeholder="–"
        onFocus={(event) => event.currentTarget.select()}
        onChange={(event) => {
          const written = event.currentTarget.value;
          // Somebody began the next name one field too early: the number stays, or the line would have no tax.
          if (written && !/\d|\./.test(written)) return;
          const unit = column.unit?.(line);
          const next = unit === undefined ? asNumberText(written, 2) : written;
          setTyped(next);
          onChange(unit === undefined ? parseAmount(next) : (readQuantity(next, unit) ?? 0));
        }}
        aria-invalid={isUnread || undefined}
        data-unread={isUnread ? askForQuantity(column.unit?.(line)) : undefined}
        onBlur={() => !isUnread && setTyped(undefined)}
      />
      {column.suffix}
    </label>
  );
}

function NextLine({ number, search }: { number: number; search: EntryGridProps<never>["search"] }) {
  const id = useId();
  const [text, setText] = useState("");
  const [marked, setMarked] = useState(0);
  const [isOpen, setOpen] = useState(false);
  const found = text.trim() ? search.find(text.trim()).slice(0, 8) : [];
  const at = Math.min(marked, found.length - 1);
  const pick = (entry: FoundEntry | undefined) => {
    if (!entry) return;
    setText("");
    setMarked(0);
    search.onPick(entry.id);
  };
  const choose = (event: KeyboardEvent) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key];
    if (event.key === "Enter") {
      event.preventDefault();
      pick(found[at]);
    } else if (event.key === "Escape" && text) {
      event.preventDefault();
      event.stopPropagation();
      setText("");
    } else if (step && found.length) {
      event.preventDefault();
      event.stopPropagation();
      setMarked((at + step + found.length) % found.length);
    }
  };
  return (
    <div className={styles.next}>
      <span className={styles.at}>{number}</span>
      <div className={styles.search}>
        <Search size={18} aria-hidden />
        <input
          value={text}
          placeholder={search.placeholder}
          aria-label={search.placeholder}
          role="combobox"
          aria-expanded={isOpen && found.length > 0}
          aria-controls={id}
          aria-activedescendant={found[at] && `${id}-${at}`}
          autoComplete="off"
          data-autofocus=""
          data-mantine-stop-propagation={text ? "true" : undefined}
          onFocus={() => setOpen(true)}
          onBlur={() => setOpen(false)}
          onChange={(event) => {
            setText(event.currentTarget.value);
            setMarked(0);
          }}
          onKeyDown={choose}
        />
      </div>
      {isOpen && text.trim() && (
        <div className={styles.found} id={id} role="listbox" aria-label={search.placeholder}>
          {found.map((entry, place) => (
            <button
              type="button"
              key={entry.id}
              id={`${id}-${place}`}
              role="option"
              tabIndex={-1}
              aria-selected={place === at}
              className={styles.option}
              // The search keeps the keyboard until the tap has been heard.
              onMouseDown={(event) => event.preventDefault()}
              onClick={() => pick(entry)}
            >
              <span>
                <b translate="no">{entry.name}</b> <small>{entry.unit}</small>
              </span>
              {entry.notes?.map((note, which) => (
                <span key={which}>{note}</span>
              ))}
            </button>
          ))}
          {!found.length && <p className={styles.nothing}>Kuch nahi mila. {search.nothingHint}</p>}
        </div>
      )}
    </div>
  );
}
