/** All that was spent in a period. Kharcha of the drawer is corrected here, everything else on its own paper. */

import { useState } from "react";
import type { SpendingLine } from "../../../engines/account/spending.ts";
import { type DayKey, todayKey } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { type Period, rowTime } from "../../../ui/kit/hooks/days.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { PeriodChips } from "../../../ui/kit/lists/PeriodChips.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import { deleteDrawerEntry } from "../../../ui/shop/followDrawerEntry.ts";
import { currentActor } from "../../../utils/actor.ts";
import type { PettyExpense } from "../../../utils/dukanStoreEngine/index.ts";
import styles from "../Dashboard.module.css";
import { useExpenses } from "./expenses.ts";

interface ExpensesDialogProps {
  businessId: string;
  /** The period to begin with. */
  start: { period: Period; customDay: DayKey };
  openView: OpenView;
  onClose(): void;
}

export function ExpensesDialog({ businessId, start, openView, onClose }: ExpensesDialogProps) {
  const [period, setPeriod] = useState(start.period);
  const [customDay, setCustomDay] = useState(start.customDay);
  const [leaving, setLeaving] = useState<PettyExpense>();
  const expenses = useExpenses(businessId, period, customDay, todayKey());
  return (
    <>
      <Dialog
        title="Paisa gaya"
        subtitle={`${countOf(expenses.length, "entry", "entries")} · ${formatInr(-sumOf(expenses, ({ amount }) => amount))}`}
        width={860}
        onClose={onClose}
      >
        <div className={styles.form}>
          <PeriodChips
            label="Paisa gaya period"
            value={period}
            customDay={customDay}
            onChange={(next, chosenDay) => {
              setPeriod(next);
              if (next === "custom") setCustomDay(chosenDay);
            }}
          />
          <DataTable
            label="Paisa gaya"
            columns={[
              ...columns,
              {
                key: "tools",
                label: "",
                tight: true,
                phone: "tools",
                cell: ({ entry, paper, name }) => (
                  <>
                    {entry && (
                      <RowTool
                        label="Edit"
                        hint="Edit Expense"
                        of={nameOf(entry)}
                        onClick={() => openView("sales-invoices")}
                      />
                    )}
                    {entry && (
                      <RowTool
                        label="Trash"
                        hint="Move to Recycle Bin"
                        of={nameOf(entry)}
                        onClick={() => setLeaving(entry)}
                      />
                    )}
                    {paper && (
                      <RowTool label="Kholein" hint="Open its paper" of={name} onClick={() => openView(paper)} />
                    )}
                  </>
                ),
              },
            ]}
            rows={expenses}
            keyOf={({ id }) => id}
            pageSize={25}
            empty={<EmptyText>Is period mein kuch nahi gaya</EmptyText>}
          />
        </div>
      </Dialog>
      {leaving && (
        <Confirm
          danger
          title={`Move ${leaving.categoryLabel} (${formatInr(leaving.amount)}) to Recycle Bin?`}
          message="Recycle Bin se wapas la sakte hain."
          confirmLabel="Move to Recycle Bin"
          onCancel={() => setLeaving(undefined)}
          onConfirm={async () => {
            await deleteDrawerEntry(businessId, leaving.id, currentActor().label);
            setLeaving(undefined);
          }}
        />
      )}
    </>
  );
}

const nameOf = ({ categoryLabel, amount }: PettyExpense) => `${categoryLabel} ${formatInr(amount)}`;

const columns: readonly Column<SpendingLine>[] = [
  {
    key: "date",
    label: "Date",
    tight: true,
    phone: "time",
    cell: ({ createdAt }) => rowTime(createdAt),
  },
  { key: "category", label: "Category", phone: "name", cell: ({ name }) => <b>{name}</b> },
  { key: "note", label: "Note", cell: ({ note }) => note || "—" },
  { key: "source", label: "Source", cell: ({ source }) => source },
  { key: "amount", label: "Amount", number: true, phone: "amount", cell: ({ amount }) => formatInr(-amount) },
];
