/** What each of the business reports hands to the screen. */
import type { ReactNode } from "react";
import type { ReportFilter } from "../../../engines/reports/index.ts";
import type { DayKey } from "../../../shared/days.ts";
import {
  type AnyReportTable,
  type ReportColumn,
  type ReportTable,
  reportTable,
} from "../../../ui/reports/reportTable.ts";

export interface Ask {
  filter: ReportFilter;
  role: string;
  /** One figure was opened: the papers behind it come first. */
  isNarrowed: boolean;
  /** Shows the same report for one customer, product, supplier or day, with the papers behind the figure. */
  narrow(only: Only): void;
  /** Goes to the report that tells more, of one day if it is given. */
  open(report: TellsMore, day?: DayKey): void;
}

export type TellsMore =
  "SALES" | "PURCHASES" | "EXPENSES" | "PAYMENTS" | "RECEIVABLES" | "PAYABLES" | "INVENTORY" | "LEDGER";

export interface Only {
  name: string;
  filter: Partial<ReportFilter>;
}

export interface SheetTable {
  table: AnyReportTable;
  /** Heads the file. */
  title: string;
  /** Names the file's columns where they are not those on screen. */
  file?: { headers: readonly string[]; cells(row: never): readonly (string | number)[] };
}

export interface Sheet {
  figures: ReactNode;
  drawing?: ReactNode;
  tables: readonly SheetTable[];
  /** What the file holds where the screen shows no table. */
  file?: SheetTable;
}

type More<T> = Partial<ReportColumn<T>>;

/** The kinds of columns; a phone shows the name, and of the others those whose `phone` says where they go. */
const columnsFor = <T>() => ({
  name: (label: string, value: (row: T) => string, more: More<T> = {}): ReportColumn<T> => ({
    key: label,
    label,
    value,
    phone: "name",
    ...more,
  }),
  text: (label: string, value: (row: T) => string, more: More<T> = {}): ReportColumn<T> => ({
    key: label,
    label,
    value,
    phone: "hidden",
    ...more,
  }),
  count: (label: string, value: (row: T) => number, more: More<T> = {}): ReportColumn<T> => ({
    key: label,
    label,
    value,
    number: true,
    phone: "hidden",
    ...more,
  }),
  rupees: (label: string, value: (row: T) => number, more: More<T> = {}): ReportColumn<T> => ({
    key: label,
    label,
    value,
    rupees: true,
    phone: "hidden",
    ...more,
  }),
});

export type Columns<T> = ReturnType<typeof columnsFor<T>>;

export function sheetTable<T>(
  title: string,
  rows: readonly T[],
  describe: (column: Columns<T>) => Omit<ReportTable<T>, "rows">,
  file?: { headers: readonly string[]; cells(row: T): readonly (string | number)[] },
): SheetTable {
  const table = reportTable({ rows, ...describe(columnsFor<T>()) });
  return { title, table, ...(file && { file: file as SheetTable["file"] & object }) };
}
