import { ActionIcon, Button, VisuallyHidden } from "@mantine/core";
import { Download, ListFilter, Printer } from "lucide-react";
import { type ReactNode, useRef, useState } from "react";
import { nowMs } from "../../shared/clock.ts";
import { toCsv } from "../../shared/csv.ts";
import { dateTimeText } from "../../shared/days.ts";
import { formatInr, groupIndian } from "../../shared/money.ts";
import { Refusal } from "../kit/fields/Refusal.tsx";
import { StatStrip } from "../kit/figures/StatCard.tsx";
import { useNarrow } from "../kit/hooks/useNarrow.ts";
import { printPart, usePrintedAlone, usePrinting } from "../kit/hooks/usePrinting.ts";
import { PageTools } from "../kit/layers/PageTools.tsx";
import { Chips } from "../kit/lists/Chips.tsx";
import { type Column, DataTable } from "../kit/lists/DataTable.tsx";
import { EmptyText } from "../kit/lists/EmptyText.tsx";
import { type TabItem, Tabs } from "../kit/lists/Tabs.tsx";
import { downloadText } from "../page/download.ts";
import styles from "./ReportFrame.module.css";
import { type AnyReportTable, plainTable, type ReportColumn, withoutKeys } from "./reportTable.ts";

interface ReportFrameProps<Tab extends string> {
  /** Heads the printed sheet: "Sales". */
  name: string;
  shopName: string;
  /** The days it speaks of, in words. */
  dates?: string;
  /** Several reports in one view. Up to four stand in the page bar. */
  tabs?: { items: readonly (Tab | TabItem<Tab>)[]; value: Tab; onChange(tab: Tab): void };
  /** `PeriodBar`. */
  period?: ReactNode;
  /** Selects and the search, beside the period. */
  filters?: ReactNode;
  /** Why there is nothing to see; stands in place of the figures, while tabs and period stay. */
  refusal?: string | undefined;
  /** The answer: `InkStat` first, then `StatCard`s. */
  figures?: ReactNode;
  /** Drawings, between the answer and the tables. */
  children?: ReactNode;
  /** One is shown; counted chips lead to the others. */
  tables?: readonly AnyReportTable[];
  /** The file's name without its ending. A function makes the whole file itself. */
  csv?: string | ((shown: AnyReportTable | undefined) => void);
  /** Further tools in the page bar. */
  tools?: ReactNode;
}

/** One report: its period, the answer, the drawing, the table, and the same on paper and in a file. */
export function ReportFrame<Tab extends string>(props: ReportFrameProps<Tab>) {
  const { name, tabs, tables = [], csv, refusal } = props;
  const isNarrow = useNarrow();
  const sheet = useRef<HTMLDivElement>(null);
  usePrintedAlone(sheet);
  const [tableName, showTable] = useState("");
  const [isFiltering, setFiltering] = useState(false);
  const shown = tables.find((table) => table.name === tableName) ?? tables[0];
  const isInBar = !isNarrow && tabs !== undefined && tabs.items.length <= 4;
  const row = tabs && <Tabs items={tabs.items} value={tabs.value} onChange={tabs.onChange} label={name} />;

  const exportCsv = () => {
    if (typeof csv === "function") csv(shown);
    else if (shown) {
      const { headers, rows } = plainTable(shown);
      downloadText(`${csv}.csv`, toCsv([headers, ...rows]));
    }
  };
  return (
    <>
      <PageTools>
        {isInBar && row}
        {props.tools}
        {isNarrow && props.filters && (
          <ReportTool icon={ListFilter} label="Filter" onClick={() => setFiltering(!isFiltering)} />
        )}
        <ReportTool icon={Printer} label="Print" onClick={() => printPart(sheet.current)} />
        {csv && !refusal && <ReportTool icon={Download} label="Export CSV" onClick={exportCsv} />}
      </PageTools>
      {tabs && !isInBar && <div className={styles.tabs}>{row}</div>}
      <div ref={sheet} className={styles.page}>
        <VisuallyHidden component="h1">{name}</VisuallyHidden>
        <header data-print-only="" className={styles.printHead}>
          <span>
            <b>{name}</b>
            {props.dates}
          </span>
          <span>
            <b>{props.shopName}</b>
            Printed {dateTimeText(nowMs())}
          </span>
        </header>
        {(props.period || props.filters) && (
          <div className={styles.filters} data-screen-only="">
            {props.period}
            {props.filters && (!isNarrow || isFiltering) && <div className={styles.others}>{props.filters}</div>}
          </div>
        )}
        {refusal ? (
          <Refusal band>{refusal}</Refusal>
        ) : (
          <>
            {props.figures && (
              <StatStrip label={[name, props.dates].filter(Boolean).join(", ")}>{props.figures}</StatStrip>
            )}
            {props.children}
            {tables.length > 1 && shown && (
              <div className={styles.tableNames} data-screen-only="">
                <Chips
                  items={tables.map((table) => table.name)}
                  counts={Object.fromEntries(tables.map((table) => [table.name, table.rows.length]))}
                  value={shown.name}
                  onChange={showTable}
                  label="Table"
                />
              </div>
            )}
            {shown && <ReportRows key={shown.name} table={shown} />}
          </>
        )}
      </div>
    </>
  );
}

/** One table of a report; also stands alone beside a drawing. */
export function ReportRows({ table }: { table: AnyReportTable }) {
  const columns = usePrinting() ? withoutKeys(table) : table.columns;
  const sumOf = (column: (typeof columns)[number]) => table.sums?.[table.columns.indexOf(column)] ?? "";
  return (
    <DataTable
      label={table.name}
      columns={columns.map(asColumn)}
      rows={table.rows}
      keyOf={table.keyOf}
      onOpen={table.onOpen}
      foot={table.sums && columns.map((column) => shownValue(column, sumOf(column)))}
      empty={<EmptyText hint={table.hint}>{table.empty}</EmptyText>}
    />
  );
}

const asColumn = <T,>(column: ReportColumn<T>): Column<T> => ({
  ...column,
  number: column.number ?? column.rupees,
  cell:
    column.cell ??
    ((row) => {
      const text = shownValue(column, column.value(row));
      if (column.phone === "name") return <b className={styles.name}>{text}</b>;
      return column.phone === "amount" ? <b>{text}</b> : text;
    }),
});

function shownValue(column: ReportColumn<never>, value: string | number): string {
  if (typeof value === "string") return value;
  if (column.rupees) return value ? formatInr(value) : "–";
  return groupIndian(value, "upToThree");
}

/** A tool in the page bar; on a phone only its icon has room. */
export function ReportTool({ icon: Icon, label, onClick }: { icon: typeof Printer; label: string; onClick(): void }) {
  return useNarrow() ? (
    <ActionIcon aria-label={label} onClick={onClick}>
      <Icon size={20} aria-hidden />
    </ActionIcon>
  ) : (
    <Button variant="subtle" color="gray" leftSection={<Icon size={18} aria-hidden />} onClick={onClick}>
      {label}
    </Button>
  );
}
