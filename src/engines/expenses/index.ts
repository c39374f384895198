/** The shop's running costs: vouchers under categories, those that come again, and what posting them does to the books. */
import {
  createExpenseCategory,
  getExpenseCategory,
  listExpenseCategories,
  seedDefaultExpenseCategories,
  updateExpenseCategory,
} from "./categories.ts";
import { bookDrawerVoucher, followDrawerEntry, removeDrawerEntry } from "./drawerVouchers.ts";
import {
  exportExpenseSnapshot,
  getExpenseDraft,
  hasExpensePermission,
  importExpenseSnapshot,
  logExpenseAudit,
  nextExpenseNumber,
  readExpenses,
  resetExpenseEngineState,
} from "./expenseBook.ts";
import {
  finalizeExpense,
  getExpenseCascadeTrace,
  listExpenseFinancialMovements,
  listExpenseLedgerEntries,
  listExpensePayables,
  listExpensePayments,
} from "./finalize.ts";
import { payExpenseDue } from "./payDue.ts";
import {
  activateRecurringExpense,
  computeNextDueDate,
  createRecurringExpense,
  deleteRecurringExpense,
  generateRecurringOccurrence,
  listRecurringExpenses,
  listRecurringOccurrences,
  pauseRecurringExpense,
  runRecurringExpenseSweeper,
  setRecurringExpenseActive,
  updateRecurringExpense,
} from "./schedules.ts";
import { calculateExpenseTotals } from "./totals.ts";
import { getExpenseReversal, listExpenseReversals, voidExpense } from "./voidExpense.ts";
import {
  cancelExpenseDraft,
  createExpenseDraft,
  deleteExpenseDraft,
  listExpenses,
  listNonCancelledExpenses,
  updateExpenseDraft,
  validateExpenseAttachment,
} from "./vouchers.ts";

export { drawerUser, isOfDrawer } from "./drawerUser.ts";
export { EXPENSES_UPDATED_EVENT } from "./expenseBook.ts";
export { DEFAULT_EXPENSE_CATEGORIES } from "./samples.ts";
export type * from "./types.ts";
export { ALLOWED_EXPENSE_ATTACHMENT_TYPES, MAX_EXPENSE_ATTACHMENT_BYTES } from "./vouchers.ts";

export const expenseEngine = {
  hasExpensePermission,
  calculateExpenseTotals,
  validateExpenseAttachment,

  seedDefaultExpenseCategories,
  listExpenseCategories,
  getExpenseCategory,
  createExpenseCategory,
  updateExpenseCategory,

  nextExpenseNumber,
  createExpenseDraft,
  updateExpenseDraft,
  cancelExpenseDraft,
  deleteExpenseDraft,
  getExpenseDraft,
  listExpenses,
  listNonCancelledExpenses,
  /** The same list by its other name. */
  listOpenExpenseDrafts: listNonCancelledExpenses,

  computeNextDueDate,
  listRecurringExpenses,
  listRecurringOccurrences,
  createRecurringExpense,
  updateRecurringExpense,
  activateRecurringExpense,
  pauseRecurringExpense,
  setRecurringExpenseActive,
  deleteRecurringExpense,
  generateRecurringOccurrence,
  runRecurringExpenseSweeper,

  finalizeExpense,
  payExpenseDue,
  voidExpense,
  listExpensePayments,
  listExpenseLedgerEntries,
  listExpensePayables,
  getExpenseCascadeTrace,
  listExpenseFinancialMovements,
  listExpenseReversals,
  getExpenseReversal,

  bookDrawerVoucher,
  followDrawerEntry,
  removeDrawerEntry,

  logExpenseAudit,
  listExpenseAuditLogs: (businessId: string, expenseId?: string) => {
    const { auditLogs } = readExpenses(businessId);
    return expenseId ? auditLogs.filter((entry) => entry.expenseId === expenseId) : auditLogs;
  },
  resetExpenseEngineState,
  exportExpenseSnapshot,
  importExpenseSnapshot,
};
