/** Expenses and udhaar collections as one list of money entries. */
import { oncePerVersion } from "../../shared/lists.ts";
import type { PettyExpense, UdhaarPayment } from "../../utils/dukanStoreEngine/index.ts";
import type { KitchenExpense } from "../../utils/restaurantOmniEngine/index.ts";
import { newestFirst } from "./newestFirst.ts";

interface EntryWords {
  id: string;
  at: string;
  title: string;
  subtitle: string;
  mode: string;
  amount: number;
  actor: string;
}

export type MoneyEntry = EntryWords &
  (
    | { kind: "EXPENSE"; record: PettyExpense }
    | { kind: "KITCHEN_EXPENSE"; record: KitchenExpense }
    | { kind: "UDHAAR_PAYMENT"; record: UdhaarPayment }
  );

const pettyEntries = oncePerVersion((expenses: readonly PettyExpense[]) =>
  expenses.map(
    (record): MoneyEntry => ({
      kind: "EXPENSE",
      record,
      id: record.id,
      at: record.createdAt,
      title: `Expense: ${record.categoryLabel}`,
      subtitle: record.note || record.paidBy || "Dukan Kharcha",
      mode: record.paidBy,
      amount: record.amount,
      actor: record.actorLabel || record.addedByName || "Admin",
    }),
  ),
);

const kitchenEntries = oncePerVersion((expenses: readonly KitchenExpense[]) =>
  expenses.map(
    (record): MoneyEntry => ({
      kind: "KITCHEN_EXPENSE",
      record,
      id: record.id,
      at: record.createdAt,
      title: `Kitchen: ${record.categoryLabel}`,
      subtitle: record.note || "Kitchen Kharcha",
      mode: record.paymentMode || "CASH",
      amount: record.amount,
      actor: record.actorLabel || record.addedByName || "Admin",
    }),
  ),
);

const collectionEntries = oncePerVersion((payments: readonly UdhaarPayment[]) =>
  payments.map(
    (record): MoneyEntry => ({
      kind: "UDHAAR_PAYMENT",
      record,
      id: record.id,
      at: record.paidAt,
      title: `Udhaar Jama: ${record.customerName}`,
      subtitle: record.note || record.customerPhone,
      mode: record.paymentMode,
      amount: record.amountPaid,
      actor: "Counter",
    }),
  ),
);

export interface MoneyBooks {
  expenses: readonly PettyExpense[];
  kitchenExpenses: readonly KitchenExpense[];
  udhaarPayments: readonly UdhaarPayment[];
}

export const moneyEntries = ({ expenses, kitchenExpenses, udhaarPayments }: MoneyBooks): readonly MoneyEntry[] =>
  newestFirst(
    [pettyEntries(expenses), kitchenEntries(kitchenExpenses), collectionEntries(udhaarPayments)],
    ({ at }) => at,
  );

/** Who has put in expenses, in order of first appearance. */
export const expenseActors = ({ expenses, kitchenExpenses }: MoneyBooks): readonly string[] =>
  [...expenses, ...kitchenExpenses].flatMap(({ actorLabel, addedByName }) => actorLabel || addedByName || []);

export function entryMatcher(filter: { actor: string; search: string }): ((entry: MoneyEntry) => boolean) | undefined {
  const text = filter.search.trim().toLowerCase();
  if (filter.actor === "ALL" && !text) return undefined;
  return ({ title, subtitle, actor, mode }) =>
    (filter.actor === "ALL" || actor === filter.actor) &&
    (!text || [title, subtitle, actor, mode].some((words) => !!words && words.toLowerCase().includes(text)));
}
