/** Each business's expenses: one document with its vouchers, schedules, and all that posting them leaves. */
import { nowIso } from "../../shared/clock.ts";
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { oncePerVersion, prepend } from "../../shared/lists.ts";
import { groupIndian } from "../../shared/money.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { hasRight } from "../hasRight.ts";
import {
  INITIAL_EXPENSE_AUDIT_LOGS,
  INITIAL_EXPENSE_DRAFTS,
  INITIAL_RECURRING_EXPENSES,
  initialCategories,
} from "./samples.ts";
import type {
  ExpenseActor,
  ExpenseAuditLog,
  ExpenseDraft,
  ExpenseLedgerEntry,
  ExpensePermission,
  ExpenseSnapshot,
  RecurringExpense,
} from "./types.ts";

export const EXPENSES_UPDATED_EVENT = "tolvenu:expenses-updated";

/** New records stand at the end, but for the audit log, whose newest comes first. */
export interface ExpensesState extends Omit<ExpenseSnapshot, "recurringConfigs" | "ledgers"> {
  recurringExpenses: readonly RecurringExpense[];
  ledgerEntries: readonly ExpenseLedgerEntry[];
  /** The last number given to a voucher. */
  counters: Readonly<Record<string, number>>;
}

export const book = defineBackOfficeBook<ExpensesState>({
  area: "expenses",
  backup: "shop",
  reset: "never",
  afterFailure: ["counters"],
  updatedEvent: EXPENSES_UPDATED_EVENT,
  begin: (businessId) => {
    const isOwn = (record: { businessId: string }) => record.businessId === businessId;
    const drafts = INITIAL_EXPENSE_DRAFTS.filter(isOwn);
    return {
      categories: initialCategories(businessId),
      drafts,
      recurringExpenses: INITIAL_RECURRING_EXPENSES.filter(isOwn),
      occurrences: [],
      auditLogs: INITIAL_EXPENSE_AUDIT_LOGS.filter(isOwn),
      payments: [],
      ledgerEntries: [],
      payables: [],
      traces: [],
      reversals: [],
      counters: { voucher: highestNumber(drafts) },
    };
  },
});

export const readExpenses = (businessId: string): ExpensesState => book.read(businessId);

/** On which day each voided voucher was voided, by its id. */
export const voidDays = oncePerVersion(
  (reversals: ExpensesState["reversals"]): ReadonlyMap<string, DayKey> =>
    new Map(reversals.map(({ originalExpenseId, reversalDate }) => [originalExpenseId, toLocalDateKey(reversalDate)])),
);

export const changeExpenses = <Result>(businessId: string, step: Step<ExpensesState, Result>): Result =>
  takeStep(book, businessId, step);

/** A number once drawn is not given again, whatever becomes of its voucher. */
export function nextExpenseNumber(businessId: string): string {
  const number = changeExpenses(businessId, (state) => nextNumber(state, "voucher"));
  return `EXP-${String(number).padStart(6, "0")}`;
}

export const getExpenseDraft = (businessId: string, expenseId: string): ExpenseDraft | undefined =>
  readExpenses(businessId).drafts.find(({ id }) => id === expenseId);

/** Only the demonstration businesses: a check must never empty a shop's book. */
export const resetExpenseEngineState = (): void => book.resetDemonstrations();

const highestNumber = (drafts: readonly ExpenseDraft[]): number =>
  drafts.reduce((most, { expenseNumber }) => Math.max(most, Number(/^EXP-(\d+)/i.exec(expenseNumber)?.[1] ?? 0)), 0);

/** A role that is not given is the owner's own till; an empty one is just another unknown role. */
export const hasExpensePermission = (role: string | undefined, permission: ExpensePermission): boolean =>
  hasRight(role ?? "CLIENT_ADMIN", permission, ["expenses.view", "expenses.create", "expenses.update"]);

type About = Pick<ExpenseAuditLog, "businessId" | "expenseId" | "expenseNumber">;
export const aboutVoucher = ({ businessId, id, expenseNumber }: ExpenseDraft): About => ({
  businessId,
  expenseId: id,
  expenseNumber,
});

export const audited = (about: About, actor: ExpenseActor, action: string, details: string): ExpenseAuditLog => ({
  id: newId("aud", 4),
  timestamp: nowIso(),
  ...about,
  action,
  actorUserId: actor.userId,
  actorUserName: actor.userName,
  details,
});

export const withAudit = (state: ExpensesState, ...entries: ExpenseAuditLog[]): ExpensesState => ({
  ...state,
  auditLogs: entries.reduce((logs, entry) => prepend(entry, logs), state.auditLogs),
});

export const logExpenseAudit = (entry: Omit<ExpenseAuditLog, "id" | "timestamp">): void =>
  changeExpenses(entry.businessId, (state) => {
    const log = { id: newId("aud", 4), timestamp: nowIso(), ...entry };
    return [withAudit(state, log), undefined];
  });

/** "53,100" */
export const amountText = (amount: number): string => groupIndian(amount, "upToThree");

export const exportExpenseSnapshot = (businessId: string): ExpenseSnapshot => {
  const state = readExpenses(businessId);
  const { drafts, categories, recurringExpenses, auditLogs, payments, payables, ledgerEntries } = state;
  const { occurrences, traces, reversals } = state;
  return {
    drafts,
    categories,
    recurringConfigs: recurringExpenses,
    auditLogs,
    payments,
    payables,
    ledgers: ledgerEntries,
    occurrences,
    traces,
    reversals,
  };
};

/** Puts the given sections in the place of the business's own; the next voucher's number lies above all of them. */
export function importExpenseSnapshot(businessId: string, snapshot: Partial<ExpenseSnapshot>): void {
  const sections = {
    drafts: snapshot.drafts,
    categories: snapshot.categories,
    recurringExpenses: snapshot.recurringConfigs,
    auditLogs: snapshot.auditLogs,
    payments: snapshot.payments,
    payables: snapshot.payables,
    ledgerEntries: snapshot.ledgers,
    occurrences: snapshot.occurrences,
    traces: snapshot.traces,
    reversals: snapshot.reversals,
  };
  changeExpenses(businessId, (state) => {
    const taken = Object.entries(sections).flatMap(([list, records]) =>
      Array.isArray(records) ? [[list, records.map((record) => ({ ...record, businessId }))]] : [],
    );
    const voucher = Math.max(state.counters.voucher ?? 0, highestNumber(snapshot.drafts ?? []));
    return [{ ...state, ...Object.fromEntries(taken), counters: { ...state.counters, voucher } }, undefined];
  });
}
