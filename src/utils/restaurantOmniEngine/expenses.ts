/** Kitchen kharcha: the small spends of the day, in cash or by UPI. */

import { wholeRupees } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { roundRupee } from "../../shared/money.ts";
import { currentActor } from "../actor.ts";
import type { RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { logActivity } from "./activity.ts";
import { changeRestaurant, loadState } from "./books.ts";
import { resolveKitchenExpensePaymentMode } from "./paidBy.ts";
import type { KitchenExpenseUpdates, NewKitchenExpense } from "./payloads.ts";
import { moveToRecycleBin } from "./recycleBin.ts";
import type { KitchenExpense } from "./types.ts";

export const getKitchenExpenses = (businessId: string): KitchenExpense[] => loadState(businessId).kitchenExpenses;

export function addKitchenExpense(businessId: string, payload: NewKitchenExpense): KitchenExpense {
  const expense = changeRestaurant(businessId, (books) => {
    const actor = currentActor();
    const note = payload.note?.trim() ?? "";
    return books.add("kitchenExpenses", {
      id: newId("kexp", 3),
      category: payload.category,
      categoryLabel: payload.categoryLabel,
      amount: roundRupee(Number(payload.amount) || 0),
      note,
      paymentMode: payload.paymentMode || resolveKitchenExpensePaymentMode({ note }),
      addedByName: actor.name,
      addedByRole: actor.role,
      actorLabel: actor.label,
      createdAt: payload.createdAt ?? books.now,
      isToday: true,
    });
  });
  const { amount, categoryLabel, note, paymentMode } = expense;
  const summary = `Added expense: ${categoryLabel} — ${note || "Kitchen expense"} (${paymentMode})`;
  logActivity(businessId, "EXPENSE_ADDED", summary, categoryLabel, amount);
  return expense;
}

export const updateKitchenExpense = (
  businessId: string,
  expenseId: string,
  updates: KitchenExpenseUpdates,
): KitchenExpense | null =>
  changeRestaurant(businessId, (books) => {
    const expense = books.find("kitchenExpenses", expenseId);
    if (!expense) return null;
    return books.put("kitchenExpenses", {
      ...expense,
      amount: updates.amount === undefined ? expense.amount : wholeRupees(updates.amount),
      note: updates.note === undefined ? expense.note : updates.note.trim(),
      categoryLabel: updates.categoryLabel || expense.categoryLabel,
      paymentMode: updates.paymentMode || expense.paymentMode,
    });
  });

export const softDeleteKitchenExpense = (
  businessId: string,
  expenseId: string,
  deletedBy = "Owner",
): RecycleBinEntry | null =>
  moveToRecycleBin(businessId, "KITCHEN_EXPENSE", expenseId, deletedBy, (expense) => ({
    title: expense.categoryLabel,
    subtitle: expense.note || "Kitchen Expense",
    amount: expense.amount,
  }));
