import { type KeyboardEvent, type ReactNode, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { type BadgeTone, StateBadge } from "../figures/StateBadge.tsx";
import { useNarrow } from "../hooks/useNarrow.ts";
import { usePrinting } from "../hooks/usePrinting.ts";
import styles from "./DataTable.module.css";
import { ListRow } from "./ListRow.tsx";
import { Pager } from "./Pager.tsx";

export interface Column<T> {
  key: string;
  label: string;
  /** In place of the label at the column's head, such as the tick for all rows. */
  head?: ReactNode;
  cell(row: T): ReactNode;
  /** Amounts and quantities stand right, in figures of equal width. */
  number?: boolean;
  width?: string;
  /** Never breaks: dates and codes. */
  tight?: boolean;
  /** The cell's place in the list row that a phone shows; without one it joins the details. */
  phone?: "name" | "beside" | "amount" | "badge" | "tools" | "time" | "hidden";
}

/** What a record is called, with its details below. */
export const nameColumn = <T,>(
  key: string,
  label: string,
  wordsOf: (row: T) => readonly [name: ReactNode, details: ReactNode],
): Column<T> => ({
  key,
  label,
  phone: "name",
  cell: (row) => {
    const [name, details] = wordsOf(row);
    return <NameCell name={name}>{details}</NameCell>;
  },
});

/** The state that a record is in, or another word that is seen at once. */
export const badgeColumn = <T,>(
  key: string,
  label: string,
  badgeOf: (row: T) => readonly [word: ReactNode, tone?: BadgeTone],
): Column<T> => ({
  key,
  label,
  phone: "badge",
  cell: (row) => {
    const [word, tone] = badgeOf(row);
    return <StateBadge tone={tone}>{word}</StateBadge>;
  },
});

/** Rupees. Those that a phone shows beside the name are what the list is about, and stand out. */
export const rupeeColumn = <T,>(
  key: string,
  label: string,
  amountOf: (row: T) => number,
  phone: "hidden" | "amount" = "hidden",
): Column<T> => ({
  key,
  label,
  number: true,
  phone,
  cell: (row) => (phone === "amount" ? <b>{formatInr(amountOf(row))}</b> : formatInr(amountOf(row))),
});

interface DataTableProps<T> {
  label: string;
  columns: readonly Column<T>[];
  rows: readonly T[];
  keyOf(row: T): string;
  /** Rows on one page; 50 when not given. */
  pageSize?: number;
  selectedKey?: string | undefined;
  onOpen?(row: T): void;
  /** Stands in place of the rows when there are none. */
  empty?: ReactNode;
  /** A last row with sums, one cell for each column. */
  foot?: readonly ReactNode[];
}

/** Records in columns, page by page; on a phone each becomes a list row. */
export function DataTable<T>(props: DataTableProps<T>) {
  const { columns, rows, keyOf, onOpen, selectedKey, label } = props;
  // On paper nobody turns a page; what a thousand lines can't hold is said beneath them.
  const pageSize = usePrinting() ? 1000 : (props.pageSize ?? 50);
  const isNarrow = useNarrow();
  const [wantedPage, setPage] = useState(0);
  const lastPage = Math.max(0, Math.ceil(rows.length / pageSize) - 1);
  const page = Math.min(wantedPage, lastPage);
  const shown = rows.slice(page * pageSize, (page + 1) * pageSize);
  if (!rows.length && props.empty) return props.empty;

  return (
    <div className={styles.frame}>
      {isNarrow ? (
        <section aria-label={label}>
          {shown.map((row) => (
            <PhoneRow key={keyOf(row)} row={row} {...props} />
          ))}
        </section>
      ) : (
        <div className={styles.scroll}>
          <table className={styles.table} aria-label={label}>
            <thead>
              <tr>
                {columns.map((column) => (
                  <th key={column.key} scope="col" data-number={column.number} style={{ width: column.width }}>
                    {column.head ?? column.label}
                  </th>
                ))}
              </tr>
            </thead>
            <tbody onKeyDown={walk}>
              {shown.map((row) => (
                <tr
                  key={keyOf(row)}
                  aria-selected={selectedKey === undefined ? undefined : keyOf(row) === selectedKey}
                  data-open={onOpen ? "" : undefined}
                  tabIndex={onOpen ? 0 : undefined}
                  onClick={(event) => !isOwnControl(event) && onOpen?.(row)}
                  onKeyDown={(event) => {
                    if (event.target === event.currentTarget && event.key === "Enter") onOpen?.(row);
                  }}
                >
                  {columns.map((column) => (
                    <td key={column.key} data-number={column.number} data-tight={column.tight}>
                      {column.cell(row)}
                    </td>
                  ))}
                </tr>
              ))}
            </tbody>
            {props.foot && (
              <tfoot>
                <tr>
                  {columns.map((column, at) => (
                    <td key={column.key} data-number={column.number}>
                      {props.foot?.[at]}
                    </td>
                  ))}
                </tr>
              </tfoot>
            )}
          </table>
        </div>
      )}
      <Pager label={label} page={page + 1} pages={lastPage + 1} onPage={(wanted) => setPage(wanted - 1)}>
        {`${page * pageSize + 1}–${page * pageSize + shown.length} of ${rows.length}`}
      </Pager>
    </div>
  );
}

/** Up and down lead from row to row, and from a row's tool to the same one of the next. */
function walk(event: KeyboardEvent): void {
  const step = { ArrowDown: "nextElementSibling", ArrowUp: "previousElementSibling" } as const;
  const from = event.target as HTMLElement;
  const row = from.closest("tr");
  if (!(event.key in step) || !row || !from.matches("tr, button") || event.defaultPrevented) return;
  event.preventDefault();
  const to = row[step[event.key as keyof typeof step]];
  const tool = [...row.querySelectorAll("button")].indexOf(from as HTMLButtonElement);
  ((to?.querySelectorAll("button")[tool] ?? to) as HTMLElement | null)?.focus();
}

interface NameCellProps {
  icon?: ReactNode;
  name: ReactNode;
  /** The name comes out of the shop's books, and no language rewrites it. */
  isOwnName?: boolean;
  children?: ReactNode;
}

/** The cell that names a record: a mark, the name, and its details in a second line. */
export const NameCell = ({ icon, name, isOwnName, children }: NameCellProps) => (
  <span className={styles.person}>
    {icon}
    <span>
      <b translate={isOwnName ? "no" : undefined}>{name}</b>
      {children && <small>{children}</small>}
    </span>
  </span>
);

/** A button or field inside a row does its own work and does not open the row. */
const isOwnControl = (event: React.MouseEvent): boolean =>
  (event.target as Element).closest("button, a, input, select, label") !== null;

function PhoneRow<T>({ row, columns, keyOf, selectedKey, onOpen }: DataTableProps<T> & { row: T }) {
  const at = (place: Column<T>["phone"]) => columns.find((column) => column.phone === place)?.cell(row);
  const nameColumn = columns.find((column) => column.phone === "name") ?? columns[0];
  const details = columns.filter((column) => !column.phone && column !== nameColumn);
  return (
    <ListRow
      name={nameColumn?.cell(row)}
      beside={at("beside")}
      details={
        details.length > 0 &&
        details.map((column, index) => (
          <span key={column.key} className={styles.detail}>
            {index > 0 && " · "}
            {column.number && column.label && `${column.label} `}
            {column.cell(row)}
          </span>
        ))
      }
      time={at("time")}
      badge={at("badge")}
      amount={at("amount")}
      tools={at("tools")}
      selected={selectedKey !== undefined && keyOf(row) === selectedKey}
      onClick={onOpen ? () => onOpen(row) : undefined}
    />
  );
}
