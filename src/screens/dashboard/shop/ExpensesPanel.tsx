import { Button } from "@mantine/core";
import { useState } from "react";
import type { DayKey } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { type Period, rowTime } from "../../../ui/kit/hooks/days.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { PeriodChips } from "../../../ui/kit/lists/PeriodChips.tsx";
import styles from "../Dashboard.module.css";
import { useExpenses } from "./expenses.ts";

interface ExpensesPanelProps {
  businessId: string;
  day: BusinessDay;
  onShowAll(period: Period, customDay: DayKey): void;
}

const rowsShown = 6;

export function ExpensesPanel({ businessId, day, onShowAll }: ExpensesPanelProps) {
  const [period, setPeriod] = useState<Period>("today");
  const [customDay, setCustomDay] = useState("");
  const expenses = useExpenses(businessId, period, customDay, day.today);
  return (
    <section className={styles.side}>
      <PageTitle section compact title="Paisa gaya">
        <b className={styles.sum}>{formatInr(-sumOf(expenses, ({ amount }) => amount))}</b>
      </PageTitle>
      <PeriodChips
        tight
        label="Paisa gaya period"
        value={period}
        customDay={customDay}
        onChange={(next, chosenDay) => {
          setPeriod(next);
          if (next === "custom") setCustomDay(chosenDay);
        }}
      />
      {expenses.length === 0 && <EmptyText>Is period mein kuch nahi gaya</EmptyText>}
      {expenses.slice(0, rowsShown).map((expense) => (
        <ListRow
          key={expense.id}
          name={expense.name}
          beside={expense.note && `"${expense.note}"`}
          details={`${rowTime(expense.createdAt)} · ${expense.source}`}
          amount={formatInr(-expense.amount)}
        />
      ))}
      {expenses.length > 0 && (
        <Button variant="subtle" color="accent" px={0} onClick={() => onShowAll(period, customDay)}>
          {expenses.length > rowsShown ? `Sab ${expenses.length} entries dekhein →` : "Edit ya delete karein →"}
        </Button>
      )}
    </section>
  );
}
