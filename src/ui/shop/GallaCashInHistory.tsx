/** Cash that was put into the drawer: of one day or of all, with the way to take a wrong entry back. */
import { Button } from "@mantine/core";
import { type DayKey, time12, toLocalDateKey } from "../../shared/days.ts";
import { formatInr, sumOf } from "../../shared/money.ts";
import styles from "../kit/fields/Form.module.css";
import { inPeriod, type Period } from "../kit/hooks/days.ts";
import { type Column, DataTable } from "../kit/lists/DataTable.tsx";
import { PeriodChips } from "../kit/lists/PeriodChips.tsx";

export interface CashInEntry {
  id: string;
  amount: number;
  reason?: string;
  addedBy?: string;
  createdAt: string;
}

export type CashInFilterMode = "ALL" | "TODAY" | "YESTERDAY" | "CUSTOM";

interface GallaCashInHistoryProps {
  /** Newest first. */
  entries: readonly CashInEntry[] | undefined;
  filterMode: CashInFilterMode;
  onChangeFilterMode(mode: CashInFilterMode): void;
  customDate: DayKey;
  onChangeCustomDate(day: DayKey): void;
  onDelete(entryId: string): void;
}

const periods = ["all", "today", "yesterday", "custom"] as const satisfies readonly Period[];
const modeOf = (period: Period) => period.toUpperCase() as CashInFilterMode;

export function GallaCashInHistory(props: GallaCashInHistoryProps) {
  const { entries = [], filterMode, customDate, onDelete } = props;
  if (entries.length === 0) return null;

  const shown = entries.filter((entry) => isShown(entry, filterMode, customDate));
  const latest = shown[0];
  return (
    <section className={styles.form} aria-label="Galla Cash-In History">
      <div>
        <h3>
          Galla Cash-In History ({shown.length}) · {formatInr(sumOf(shown, ({ amount }) => amount))}
        </h3>
        {latest && (
          <p>
            Latest: {dashedDate(latest.createdAt)}: {formatInr(latest.amount)} Galla mein Cash In kiya gaya
          </p>
        )}
      </div>
      <PeriodChips
        periods={periods}
        value={filterMode.toLowerCase() as Period}
        customDay={customDate}
        onChange={(period, day) => {
          props.onChangeFilterMode(modeOf(period));
          if (period === "custom") props.onChangeCustomDate(day);
        }}
      />
      <DataTable
        label="Cash put into the galla"
        columns={[
          ...columns,
          {
            key: "action",
            label: "Action",
            phone: "tools",
            cell: ({ id, amount }) => (
              <Button
                variant="subtle"
                color="gray"
                aria-label={`Remove ${formatInr(amount)}`}
                onClick={() => onDelete(id)}
              >
                Remove
              </Button>
            ),
          },
        ]}
        rows={shown}
        keyOf={({ id }) => id}
        pageSize={20}
        empty={<p>No Cash-In entries for selected date.</p>}
      />
    </section>
  );
}

const columns: readonly Column<CashInEntry>[] = [
  { key: "date", label: "Date", tight: true, cell: ({ createdAt }) => dashedDate(createdAt) },
  { key: "time", label: "Time", tight: true, phone: "time", cell: ({ createdAt }) => time12(createdAt) },
  { key: "amount", label: "Amount", number: true, phone: "amount", cell: ({ amount }) => `+${formatInr(amount)}` },
  { key: "by", label: "Added By", phone: "name", cell: ({ addedBy }) => addedBy || "Owner" },
  { key: "note", label: "Note", cell: ({ reason }) => reason },
];

function isShown(entry: CashInEntry, mode: CashInFilterMode, customDate: DayKey): boolean {
  if (mode === "ALL" || (mode === "CUSTOM" && !customDate)) return true;
  return inPeriod(entry.createdAt, mode.toLowerCase() as Period, customDate);
}

/** "26-12-2026" */
const dashedDate = (time: string): string => toLocalDateKey(time).split("-").reverse().join("-");
