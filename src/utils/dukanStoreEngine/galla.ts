/** The cash drawer: money put in, petty expenses, the evening's clearance and the start of a new day. */
import { nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced, without } from "../../shared/lists.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../actor.ts";
import { hasAdminSecurityPin, verifyAdminSecurityPin } from "../adminSecurityPinEngine.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { WAGES_LABEL } from "../payroll/types.ts";
import { StaffActivityEngine } from "../staffActivityEngine.ts";
import { businessOf, changeAround, changeCounter, momentFor, readBooks } from "./books.ts";
import { clearedUpTo, drawerMark, moveDrawer, timesInDrawer } from "./gallaRules.ts";
import { outsideCashAfter } from "./outsideMoney.ts";
import { binned } from "./recycleBinRules.ts";
import { getSummary } from "./summary.ts";
import type {
  DukanState,
  GallaClearance,
  GallaMoneyIn,
  PaymentSource,
  PettyExpense,
  PettyExpenseUpdates,
  RecycleBinEntry,
} from "./types.ts";

export const EXPENSE_LABELS: Readonly<Record<string, string>> = {
  CHAI_SAMOSA: "Chai-Nashta",
  PETROL: "Petrol",
  SAFAAI_WATER: "Safaai & Water",
  KIRAYA: "Kiraya",
  BIJLI: "Bijli",
  STAFF_SALARY: WAGES_LABEL,
  SAMAN_PURCHASE: "Saman",
  PACKING_MISC: "Packing & Misc",
};
const labelOf = (category: string): string | undefined =>
  Object.hasOwn(EXPENSE_LABELS, category) ? EXPENSE_LABELS[category] : undefined;

const paidByLabels: Readonly<Record<string, string>> = { UPI: "UPI", OWNER_PERSONAL: "Owner Pocket" };
const paidByOf = (source: PaymentSource): string => paidByLabels[source] ?? "Gallay Ka Cash";

export function addGallaMoneyIn(
  amountGiven: number,
  reason = "",
  addedBy = "Owner",
  tenantId?: string,
): GallaMoneyIn | undefined {
  const amount = roundRupee(parseAmount(amountGiven));
  if (amount <= 0) return undefined;
  const entry = changeCounter(tenantId, (books) => {
    const createdAt = momentFor(books);
    const moneyIn: GallaMoneyIn = {
      id: newId("dmi", 3),
      amount,
      reason: reason.trim() || "Added Cash into Galla",
      addedBy: addedBy.trim() || "Owner",
      createdAt,
      ...drawerMark(books, createdAt),
    };
    const after = moveDrawer(books, amount, moneyIn);
    return [{ ...after, moneyInEntries: prepend(moneyIn, books.moneyInEntries) }, moneyIn];
  });
  void StaffActivityEngine.logAction({
    businessId: businessOf(tenantId),
    actionType: "BILL_CREATED",
    actionSummary: `Galla Money In: +${formatInr(amount, "upToThree")} (${entry.reason})`,
    amount,
    tableOrRef: "Galla Drawer",
  });
  return entry;
}

export function deleteGallaMoneyIn(entryId: string, tenantId?: string): void {
  changeAround(tenantId, "moneyInEntries", entryId, (books, entry) => {
    const after = moveDrawer(books, -entry.amount, entry);
    return [{ ...after, moneyInEntries: without(books.moneyInEntries, entry) }, undefined];
  });
}

export function addPettyExpense(
  amount: number,
  category: string,
  note?: string,
  paymentSource: PaymentSource = "GALLAH",
  customDateIso?: string,
  tenantId?: string,
): PettyExpense {
  const categoryLabel = labelOf(category) ?? "General Kharcha";
  const expense = changeCounter(tenantId, (books) => {
    const actor = currentActor();
    const createdAt = customDateIso || momentFor(books);
    const spent: PettyExpense = {
      id: newId("exp", 3),
      createdAt,
      ...drawerMark(books, createdAt),
      amount,
      category,
      categoryLabel,
      note,
      paymentSource,
      paidBy: paidByOf(paymentSource),
      addedByName: actor.name,
      addedByRole: actor.role,
      actorLabel: actor.label,
    };
    return [{ ...books, expenses: prepend(spent, books.expenses) }, spent];
  });
  OfflineSyncEngine.enqueueOperation(
    "EXPENSE",
    `Kharcha: ${categoryLabel} ₹${amount}`,
    { expenseId: expense.id, amount, category, paymentSource, note: note ?? "" },
    businessOf(tenantId),
  );
  void StaffActivityEngine.logAction({
    businessId: businessOf(tenantId),
    actionType: "EXPENSE_ADDED",
    actionSummary: `Expense (${categoryLabel}): ${note || expense.paidBy}`,
    amount,
    tableOrRef: categoryLabel,
  });
  return expense;
}

export function updatePettyExpense(
  expenseId: string,
  updates: PettyExpenseUpdates,
  tenantId?: string,
): PettyExpense | undefined {
  return changeAround(tenantId, "expenses", expenseId, (books, expense) => {
    const category = updates.category || expense.category;
    const paymentSource = updates.paymentSource || expense.paymentSource || "GALLAH";
    const next: PettyExpense = {
      ...expense,
      amount: Math.max(0, parseAmount(updates.amount ?? expense.amount)),
      category,
      categoryLabel: labelOf(category) ?? expense.categoryLabel,
      note: updates.note === undefined ? expense.note : updates.note.trim(),
      paymentSource,
      paidBy: paidByOf(paymentSource),
      createdAt: updates.createdAt || expense.createdAt,
      updatedAt: momentFor(books),
    };
    return [{ ...books, expenses: replaced(books.expenses, expense, next) }, next];
  });
}

export function softDeletePettyExpense(
  expenseId: string,
  deletedBy = "Owner",
  tenantId?: string,
  payout?: PettyExpense["payout"],
): RecycleBinEntry | undefined {
  return changeAround(tenantId, "expenses", expenseId, (books, expense) => {
    return binned({ ...books, expenses: without(books.expenses, expense) }, momentFor(books), {
      originalId: expense.id,
      originalType: "EXPENSE",
      businessId: businessOf(tenantId),
      title: `${expense.categoryLabel} Expense`,
      subtitle: `${expense.note || expense.paidBy || "Expense Voucher"} · ${expense.paidBy}`,
      amount: expense.amount,
      deletedBy,
      payload: payout ? { ...expense, payout } : expense,
    });
  });
}

/** Today's figures begin anew from now; the cash in the drawer is carried on untouched. */
export function startNewDashboardDay(
  businessId?: string,
  actorName = "Owner",
): { dayStartCutoffIso: string; dateKey: string } {
  const now = nowMs();
  const dayStartCutoffIso = new Date(now).toISOString();
  const dateKey = toLocalDateKey(now);
  changeCounter(businessId, (books) => [{ ...books, dayStartCutoffIso, dayStartCutoffDateKey: dateKey }, undefined]);
  void StaffActivityEngine.logAction({
    businessId: businessOf(businessId),
    actionType: "BILL_CREATED",
    actionSummary: `Started New Dashboard Day (${dateKey}) by ${actorName} — Galla Cash carried forward untouched`,
    amount: 0,
    tableOrRef: "Day-End Reset",
  });
  return { dayStartCutoffIso, dateKey };
}

export function clearGallaWithPin(
  businessId: string,
  pin: string,
  note?: string,
): { clearedAmount: number; clearedAt: string } {
  if (!hasAdminSecurityPin(businessId) || !verifyAdminSecurityPin(businessId, pin)) {
    throw new Refused("INVALID", "Invalid Admin Security PIN. Galla Cash cannot be cleared.");
  }
  const clearedBy = currentActor().label;
  const { clearedAmount, clearedAt } = changeCounter(businessId, (books) => {
    const now = momentFor(books);
    const upTo = clearedUpTo(now, timesInDrawer(books));
    const clearance: GallaClearance = {
      id: newId("gclr", 3),
      clearedAmount: roundRupee(getSummary(businessId).netCashBalance),
      clearedAt: now,
      upTo,
      datedAhead: outsideCashAfter(now, businessId),
      clearedBy,
      note: note?.trim() || "PIN-verified Galla Cash clearance",
    };
    const after: DukanState = {
      ...books,
      openingCash: 0,
      gallaClearedAtIso: upTo,
      gallaClearances: prepend(clearance, books.gallaClearances),
    };
    return [after, clearance];
  });
  void StaffActivityEngine.logAction({
    businessId,
    actionType: "EXPENSE_ADDED",
    actionSummary: `PIN-Verified Galla Clearance: ${formatInr(clearedAmount, "upToThree")} cleared from Galla Cashbook by ${clearedBy}`,
    amount: clearedAmount,
    tableOrRef: "Galla Cashbook",
  });
  return { clearedAmount, clearedAt };
}

/** In a restaurant all tills share the drawer that its own books keep; the counter's records lie in it, too. */
export function followClearance(clearedAt: string | undefined, tenantId?: string): void {
  if (!clearedAt || clearedAt <= (readBooks(tenantId).gallaClearedAtIso ?? "")) return;
  changeCounter(tenantId, (books) => [{ ...books, openingCash: 0, gallaClearedAtIso: clearedAt }, undefined]);
}
