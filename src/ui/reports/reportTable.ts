import type { ReactNode } from "react";
import type { Column } from "../kit/lists/DataTable.tsx";

/** A column that knows its plain value, so that screen, paper and file say the same. */
export interface ReportColumn<T> extends Omit<Column<T>, "cell"> {
  /** What stands in the file, and in the table too unless `cell` draws it. */
  value(row: T): string | number;
  /** An amount in rupees: "₹1,24,860", and "–" for nothing. */
  rupees?: boolean;
  cell?(row: T): ReactNode;
}

export interface ReportTable<T> {
  /** Names the table where a report has several: "Products", "Days". */
  name: string;
  columns: readonly ReportColumn<T>[];
  rows: readonly T[];
  keyOf(row: T): string;
  /** What stands in its place while nothing is in it. */
  empty: string;
  hint?: string;
  onOpen?(row: T): void;
  /** The sums below the last row, a plain value for each column. */
  sums?: readonly (string | number | undefined)[];
}

// biome-ignore lint/suspicious/noExplicitAny: a report holds tables of different records side by side
export type AnyReportTable = ReportTable<any>;

/** Lets the columns know what the rows are; a report's list of tables can't. */
export const reportTable = <T>(table: ReportTable<T>): AnyReportTable => table;

/** Without the keys at the end of each row, which nobody presses on paper or in a file. */
export const withoutKeys = ({ columns }: AnyReportTable): AnyReportTable["columns"] =>
  columns.filter(({ phone }) => phone !== "tools");

/** The same table as plain values: column names, and one line for each row on screen. */
export function plainTable(table: AnyReportTable): { headers: string[]; rows: (string | number)[][] } {
  const columns = withoutKeys(table);
  return {
    headers: columns.map(({ label }) => label),
    rows: table.rows.map((row) => columns.map((column) => column.value(row))),
  };
}
