import { Button, Select, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { dateTimeText } from "../../../shared/days.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import { hasReachedServer } from "../../../ui/page/serverLink.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import {
  type KitchenExpense,
  type KitchenExpenseCategory,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { bannerMs } from "./bannerMs.ts";
import styles from "./CashierDashboard.module.css";

interface KharchaTabProps {
  businessId: string;
  staffName: string;
  expenses: readonly KitchenExpense[];
}

const categories: Record<KitchenExpenseCategory, string> = {
  SABZI_DAIRY: "Sabzi, Paneer & Milk",
  RATION_OIL: "Ration, Atta & Oil",
  GAS_CYLINDER: "Gas Cylinder / Fuel",
  STAFF_WAGES: "Staff Tea / Daily Wages",
  PACKAGING_RENT: "Packaging & Counter Supplies",
};

export function KharchaTab({ businessId, staffName, expenses }: KharchaTabProps) {
  const say = useSavedToast(bannerMs, "cashier");
  const [category, setCategory] = useState<KitchenExpenseCategory>("SABZI_DAIRY");
  const [typed, setTyped] = useState("");
  const [note, setNote] = useState("");
  const amount = roundRupee(parseAmount(typed));

  const save = (event: FormEvent) => {
    event.preventDefault();
    if (amount <= 0) return;
    const categoryLabel = categories[category];
    RestaurantOmniEngine.addKitchenExpense(businessId, {
      category,
      categoryLabel,
      amount,
      note: note.trim() || `Cashier: ${staffName}`,
    });
    setTyped("");
    setNote("");
    void hasReachedServer(businessId).then((isThere) =>
      say(`Expense ${formatInr(amount)} (${categoryLabel}) saved${isThere ? " & synced" : ""}!`),
    );
  };
  return (
    <div className={styles.pair}>
      <form className={styles.form} onSubmit={save} noValidate>
        <PageTitle section title="Add Daily Kitchen / Shop Kharcha" />
        <Select
          label="Expense Category"
          data={Object.entries(categories).map(([value, label]) => ({ value, label }))}
          value={category}
          allowDeselect={false}
          onChange={(chosen) => setCategory((chosen as KitchenExpenseCategory | null) ?? category)}
        />
        <MoneyField label="Amount (₹)" required placeholder="e.g. 450" value={typed} onChange={setTyped} />
        <TextInput
          label="Details / Note"
          placeholder="e.g. 5 kg tomato + 2L milk"
          value={note}
          onChange={(event) => setNote(event.currentTarget.value)}
        />
        <Button type="submit" size="lg" variant="default" disabled={amount <= 0}>
          Save Daily Expense
        </Button>
      </form>
      <section>
        <PageTitle section ruled title="Recorded Expenses (Synced to Admin)" />
        {expenses.length === 0 && <EmptyText>No daily expenses logged yet.</EmptyText>}
        <VirtualList items={expenses} keyOf={({ id }) => id} label="Expenses">
          {(expense) => (
            <ListRow
              name={expense.categoryLabel}
              details={expense.note}
              time={dateTimeText(expense.createdAt)}
              amount={formatInr(-expense.amount)}
            />
          )}
        </VirtualList>
      </section>
    </div>
  );
}
