/** How expenses are filed. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { refused } from "../../shared/refused.ts";
import { audited, changeExpenses, hasExpensePermission, readExpenses, withAudit } from "./expenseBook.ts";
import { defaultCategories } from "./samples.ts";
import type { ExpenseActor, ExpenseCategory, Outcome } from "./types.ts";

/** Every book begins with them; this is for one whose last category a restore has taken away. */
export function seedDefaultExpenseCategories(businessId: string): void {
  if (readExpenses(businessId).categories.length > 0) return;
  const categories = defaultCategories(businessId, (at) => `exp_cat_${businessId}_${at}_${nowMs()}`, nowIso());
  changeExpenses(businessId, (state) => [{ ...state, categories }, undefined]);
}

export function listExpenseCategories(businessId: string, includeInactive = false): readonly ExpenseCategory[] {
  seedDefaultExpenseCategories(businessId);
  const { categories } = readExpenses(businessId);
  return includeInactive ? categories : categories.filter(({ status }) => status === "ACTIVE");
}

export const getExpenseCategory = (businessId: string, categoryId: string): ExpenseCategory | undefined =>
  readExpenses(businessId).categories.find(({ id }) => id === categoryId);

const unauthorized = "Unauthorized: You do not have permission to manage expense categories.";
const aboutCategory = ({ businessId, id, code }: ExpenseCategory) => ({
  businessId,
  expenseId: id,
  expenseNumber: code,
});

export function createExpenseCategory(
  businessId: string,
  actor: ExpenseActor,
  input: Pick<ExpenseCategory, "name"> & Partial<Pick<ExpenseCategory, "description" | "color" | "icon">>,
): Outcome<{ category: ExpenseCategory }> {
  if (!hasExpensePermission(actor.role, "expenses.category.manage")) return refused("INVALID", unauthorized);
  const name = input.name?.trim();
  if (!name) return refused("INVALID", "Category name is required.");
  if (isNameTaken(businessId, name)) {
    return refused("ALREADY_EXISTS", `An expense category named "${name}" already exists in this business.`);
  }
  const now = nowIso();
  const category: ExpenseCategory = {
    id: newId(`exp_cat_${businessId}`, 4),
    businessId,
    name,
    code: name
      .toUpperCase()
      .replace(/[^A-Z0-9]/g, "_")
      .slice(0, 20),
    description: input.description?.trim(),
    color: input.color || "#6366F1",
    icon: input.icon || "Folder",
    isSystemDefault: false,
    status: "ACTIVE",
    createdAt: now,
    updatedAt: now,
  };
  const log = audited(
    aboutCategory(category),
    actor,
    "EXPENSE_CATEGORY_CREATED",
    `Created custom expense category "${name}"`,
  );
  return changeExpenses(businessId, (state) => [
    withAudit({ ...state, categories: append(state.categories, [category]) }, log),
    { success: true, category },
  ]);
}

export function updateExpenseCategory(
  businessId: string,
  categoryId: string,
  actor: ExpenseActor,
  changes: Partial<Pick<ExpenseCategory, "name" | "description" | "color" | "icon" | "status">>,
): Outcome<{ category: ExpenseCategory }> {
  if (!hasExpensePermission(actor.role, "expenses.category.manage")) return refused("INVALID", unauthorized);
  const known = getExpenseCategory(businessId, categoryId);
  if (!known) return refused("NOT_FOUND", "Expense category not found.");
  const name = changes.name === undefined ? known.name : changes.name.trim();
  if (!name) return refused("INVALID", "Category name cannot be empty.");
  if (isNameTaken(businessId, name, categoryId)) {
    return refused("ALREADY_EXISTS", `Another expense category named "${name}" already exists.`);
  }
  const category = {
    ...known,
    name,
    description: changes.description === undefined ? known.description : changes.description.trim(),
    color: changes.color ?? known.color,
    icon: changes.icon ?? known.icon,
    status: changes.status ?? known.status,
    updatedAt: nowIso(),
  };
  const details = `Updated category "${name}" (Status: ${category.status})`;
  return changeExpenses(businessId, (state) => [
    withAudit(
      { ...state, categories: replaced(state.categories, known, category) },
      audited(aboutCategory(category), actor, "EXPENSE_CATEGORY_UPDATED", details),
    ),
    { success: true, category },
  ]);
}

const isNameTaken = (businessId: string, name: string, except?: string): boolean =>
  listExpenseCategories(businessId, true).some(
    (other) => other.id !== except && other.name.toLowerCase() === name.toLowerCase(),
  );
