import { Button } from "@mantine/core";
import { Plus, Trash2 } from "lucide-react";
import { type KeyboardEvent, useEffect, useId, useRef } from "react";
import styles from "./LineRows.module.css";
import { MoneyField } from "./MoneyField.tsx";
import { QuantityField } from "./QuantityField.tsx";

export interface LineColumn<K extends string> {
  key: K;
  label: string;
  kind?: "text" | "money" | "quantity" | "choice";
  /** For a choice: value and text of each. */
  options?: readonly (readonly [value: string, text: string])[];
  /** The field in which the unit of a quantity stands. */
  unitIn?: K;
  /** Offered while a text is typed. */
  known?: readonly string[];
  /** Its share of the width; 1 when not given. */
  share?: number;
  placeholder?: string;
}

interface LineRowsProps<K extends string> {
  label: string;
  columns: readonly LineColumn<K>[];
  /** Every field as typed. */
  rows: readonly (Record<K, string> & { id: string })[];
  onChange(id: string, key: K, text: string): void;
  onAdd(): void;
  onRemove(id: string): void;
  addLabel?: string;
  /** What a line comes to, behind its fields: "Line Total: ₹600". */
  totalOf?(row: Record<K, string>): string;
  /** The last line that is left can't be removed. */
  keepsOne?: boolean;
}

/**
 * Lines of a bill, a purchase or an order that a person fills in one below the other. Enter goes on to the next line
 * and makes one at the end, so that it never sends off a list half typed.
 */
export function LineRows<K extends string>(props: LineRowsProps<K>) {
  const { columns, rows, label, onChange, onAdd, onRemove, addLabel = "Add line" } = props;
  const { totalOf, keepsOne } = props;
  const fields = columns.map((column) => `minmax(0, ${column.share ?? 1}fr)`).join(" ");
  const widths = totalOf ? `${fields} 9.25rem` : fields;
  const list = useRef<HTMLFieldSetElement>(null);
  const wantsNewLine = useRef(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the line asked for is there when their number has changed
  useEffect(() => {
    if (wantsNewLine.current) firstFields(list.current).at(-1)?.focus();
    wantsNewLine.current = false;
  }, [rows.length]);

  const goOn = (event: KeyboardEvent<HTMLFieldSetElement>) => {
    const field = event.target;
    if (event.key !== "Enter" || !(field instanceof HTMLInputElement)) return;
    event.preventDefault();
    const next = firstFields(list.current).find(
      (first) => first.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_PRECEDING,
    );
    if (next) return next.focus();
    wantsNewLine.current = true;
    onAdd();
  };
  return (
    <fieldset ref={list} className={styles.lines} aria-label={label} onKeyDown={goOn}>
      <div className={styles.head} style={{ gridTemplateColumns: `${widths} 2.75rem` }} aria-hidden>
        {columns.map((column) => (
          <span key={column.key}>{column.label}</span>
        ))}
      </div>
      {rows.map((row, at) => (
        <div key={row.id} data-line="" className={styles.line} style={{ gridTemplateColumns: `${widths} 2.75rem` }}>
          {columns.map((column) => (
            <LineCell
              key={column.key}
              column={column}
              name={`${column.label}, line ${at + 1}`}
              value={row[column.key]}
              unit={column.unitIn && row[column.unitIn]}
              onChange={(text) => onChange(row.id, column.key, text)}
            />
          ))}
          {totalOf && <output className={styles.total}>{totalOf(row)}</output>}
          {!(keepsOne && rows.length === 1) && (
            <button
              type="button"
              className={styles.remove}
              aria-label={`Remove line ${at + 1}`}
              onClick={() => onRemove(row.id)}
            >
              <Trash2 size={18} aria-hidden />
            </button>
          )}
        </div>
      ))}
      <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={onAdd}>
        {addLabel}
      </Button>
    </fieldset>
  );
}

const firstFields = (list: HTMLElement | null): HTMLInputElement[] => [
  ...(list?.querySelectorAll<HTMLInputElement>(
    "[data-line] > :first-child:is(input), [data-line] > :first-child input",
  ) ?? []),
];

interface LineCellProps<K extends string> {
  column: LineColumn<K>;
  name: string;
  value: string;
  unit: string | undefined;
  onChange(text: string): void;
}

function LineCell<K extends string>({ column, name, value, unit, onChange }: LineCellProps<K>) {
  const listId = useId();
  const common = { value, placeholder: column.placeholder ?? column.label };
  if (column.kind === "money") return <MoneyField {...common} ariaLabel={name} onChange={onChange} />;
  if (column.kind === "quantity") return <QuantityField {...common} unit={unit} ariaLabel={name} onChange={onChange} />;
  if (column.kind === "choice") {
    return (
      <select
        className={styles.text}
        aria-label={name}
        value={value}
        onChange={(event) => onChange(event.currentTarget.value)}
      >
        {column.options?.map(([option, text]) => (
          <option key={option} value={option}>
            {text}
          </option>
        ))}
      </select>
    );
  }
  return (
    <>
      <input
        {...common}
        className={styles.text}
        aria-label={name}
        list={column.known && listId}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
      {column.known && (
        <datalist id={listId}>
          {column.known.map((text) => (
            <option key={text} value={text} />
          ))}
        </datalist>
      )}
    </>
  );
}
