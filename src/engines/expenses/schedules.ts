/** Expenses that come again: a schedule, its next due date, and the draft that it makes on each. */

import { nowIso } from "../../shared/clock.ts";
import { addDays, addMonths, type DayKey, todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced, without } from "../../shared/lists.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { getExpenseCategory } from "./categories.ts";
import {
  aboutVoucher,
  amountText,
  audited,
  changeExpenses,
  getExpenseDraft,
  hasExpensePermission,
  nextExpenseNumber,
  readExpenses,
  withAudit,
} from "./expenseBook.ts";
import { calculateExpenseTotals } from "./totals.ts";
import type {
  ExpenseActor,
  ExpenseDraft,
  ExpenseDraftInput,
  ExpenseFrequency,
  ExpensePermission,
  Outcome,
  RecurringExpense,
  RecurringExpenseInput,
  RecurringGenerationRequest,
  RecurringGenerationResult,
  RecurringOccurrence,
  RecurringSweepResult,
} from "./types.ts";

const monthsIn: Readonly<Record<string, number>> = { MONTHLY: 1, QUARTERLY: 3, YEARLY: 12 };
const dayOfMonth = (date: string): number => Number(date.slice(8, 10));

/** The day that a schedule aims at stays with it, so that one of the 31st is back on the 31st after February. */
export function computeNextDueDate(date: string, frequency: ExpenseFrequency, anchorDay = dayOfMonth(date)): string {
  if (frequency === "WEEKLY") return addDays(date, 7);
  const months = monthsIn[frequency];
  return months ? addMonths(date, months, anchorDay) : date;
}

export const listRecurringExpenses = (businessId: string): readonly RecurringExpense[] =>
  readExpenses(businessId).recurringExpenses;

export const listRecurringOccurrences = (businessId: string): RecurringOccurrence[] =>
  readExpenses(businessId).occurrences.toSorted((a, b) => b.createdAt.localeCompare(a.createdAt));

const find = (businessId: string, id: string): RecurringExpense | undefined =>
  listRecurringExpenses(businessId).find((schedule) => schedule.id === id);

/** The schedule that a new voucher asks for. The voucher itself is its first occurrence, so the next is a period later. */
export function scheduleOfVoucher(
  voucher: ExpenseDraft,
  config: ExpenseDraftInput["recurringConfig"],
): RecurringExpense | undefined {
  const frequency = config?.frequency;
  if (!config || !frequency) return undefined;
  const { id, businessId, title, expenseDate, grossAmount, discountType, discountValue, taxRate } = voucher;
  const anchorDay = dayOfMonth(expenseDate);
  const earliest = computeNextDueDate(expenseDate, frequency, anchorDay);
  const { isTaxExempt, isZeroRated, isInterState, payee, categoryId, categoryName, paymentMethod } = voucher;
  const isActive = config.isActive ?? true;
  return {
    id: `rec_${id}`,
    businessId,
    title: config.title?.trim() || title,
    templateName: config.title?.trim() || title,
    categoryId,
    categoryName,
    payee,
    payeeId: payee?.payeeId,
    estimatedAmount: voucher.grandTotal,
    grossAmount,
    discountType,
    discountValue,
    taxRate,
    isTaxExempt,
    isZeroRated,
    isInterState,
    frequency,
    startDate: config.startDate || expenseDate,
    endDate: config.endDate || undefined,
    nextDueDate: config.nextDueDate && config.nextDueDate > earliest ? config.nextDueDate : earliest,
    anchorDay: config.nextDueDate && config.nextDueDate > earliest ? dayOfMonth(config.nextDueDate) : anchorDay,
    status: isActive ? "ACTIVE" : "INACTIVE",
    isActive,
    autoGenerate: false,
    generationCount: 0,
    paymentMethod,
    notes: config.notes?.trim(),
    createdByUserId: voucher.createdByUserId,
    createdByUserName: voucher.createdByUserName,
    createdAt: voucher.createdAt,
    updatedAt: voucher.createdAt,
  };
}

/** The day of the first due date; on a short month's last day it may stand for the later day of the start. */
function anchorOf(startDate: DayKey, nextDueDate: DayKey): number {
  const isShortened = addMonths(nextDueDate, 0, dayOfMonth(startDate)) === nextDueDate;
  return dayOfMonth(isShortened ? startDate : nextDueDate);
}

export function createRecurringExpense(
  businessId: string,
  actor: ExpenseActor,
  input: RecurringExpenseInput,
): Outcome<{ config: RecurringExpense }> {
  if (!hasExpensePermission(actor.role, "expenses.create")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to configure recurring expenses.");
  }
  const category = getExpenseCategory(businessId, input.categoryId ?? "");
  if (!category) return refused("INVALID", "Invalid expense category.");
  const startDate = input.startDate || todayKey();
  const amount = input.grossAmount ?? input.estimatedAmount ?? input.amount ?? 0;
  const now = nowIso();
  const title = input.title?.trim() ?? "";
  const config: RecurringExpense = {
    id: newId(`rec_${businessId}`, 4),
    businessId,
    title,
    templateName: input.templateName?.trim() || title,
    categoryId: category.id,
    categoryName: category.name,
    payeeId: input.payeeId,
    payee: input.payee ? { ...input.payee } : undefined,
    description: input.description?.trim(),
    referenceNumber: input.referenceNumber?.trim(),
    estimatedAmount: amount,
    amount,
    grossAmount: amount,
    discountType: input.discountType ?? "FIXED",
    discountValue: input.discountValue ?? 0,
    taxRate: input.taxRate ?? 0,
    isTaxExempt: input.isTaxExempt ?? false,
    isZeroRated: input.isZeroRated ?? false,
    isInterState: input.isInterState ?? false,
    frequency: input.frequency ?? "MONTHLY",
    startDate,
    endDate: input.endDate || undefined,
    nextDueDate: input.nextDueDate || startDate,
    anchorDay: input.anchorDay ?? anchorOf(startDate, input.nextDueDate || startDate),
    status: "ACTIVE",
    isActive: true,
    autoGenerate: input.autoGenerate ?? false,
    generationCount: 0,
    paymentMethod: input.paymentMethod ?? "BANK_TRANSFER",
    notes: input.notes?.trim(),
    createdByUserId: actor.userId,
    createdByUserName: actor.userName,
    createdAt: now,
    updatedAt: now,
  };
  const details = `Configured recurring expense "${title}" (${config.frequency}) - Next Due: ${config.nextDueDate}`;
  return changeExpenses(businessId, (state) => [
    withAudit(
      { ...state, recurringExpenses: append(state.recurringExpenses, [config]) },
      audited(aboutSchedule(config), actor, "RECURRING_EXPENSE_CREATED", details),
    ),
    { success: true, config },
  ]);
}

export function updateRecurringExpense(
  businessId: string,
  scheduleId: string,
  actor: ExpenseActor,
  changes: RecurringExpenseInput,
): Outcome<{ config: RecurringExpense }> {
  if (!mayOne(actor, "expenses.update", "expenses.create")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to update recurring expenses.");
  }
  const known = find(businessId, scheduleId);
  if (!known) return refused("NOT_FOUND", "Recurring expense schedule not found.");
  const categoryId = changes.categoryId || known.categoryId;
  const category = categoryId === known.categoryId ? undefined : getExpenseCategory(businessId, categoryId);
  if (categoryId !== known.categoryId && !category) return refused("INVALID", "Invalid expense category.");

  const amount = changes.grossAmount ?? changes.estimatedAmount ?? changes.amount;
  const status = changes.status || known.status;
  const given = Object.entries(changes).flatMap(([field, value]) => {
    if (value === undefined || (value === "" && neverEmpty.has(field))) return [];
    return [[field, typeof value === "string" ? value.trim() : value]];
  });
  const isMoved = changes.nextDueDate && changes.nextDueDate !== known.nextDueDate;
  const config: RecurringExpense = {
    ...known,
    ...Object.fromEntries(given),
    categoryId,
    categoryName: category?.name ?? known.categoryName,
    payee: changes.payee === undefined ? known.payee : changes.payee ? { ...changes.payee } : undefined,
    endDate: changes.endDate === undefined ? known.endDate : changes.endDate || undefined,
    ...(amount !== undefined && { estimatedAmount: amount, amount, grossAmount: amount }),
    // Whoever moves the date means that day from now on.
    anchorDay: changes.anchorDay ?? (isMoved ? dayOfMonth(changes.nextDueDate!) : known.anchorDay),
    status,
    isActive: status === "ACTIVE",
    updatedAt: nowIso(),
  };
  const details = `Updated recurring expense schedule "${config.title}" (${config.frequency})`;
  return keep(known, config, actor, "RECURRING_EXPENSE_UPDATED", details);
}

const neverEmpty = new Set(["title", "categoryId", "frequency", "startDate", "nextDueDate", "status", "paymentMethod"]);

export const activateRecurringExpense = (businessId: string, scheduleId: string, actor: ExpenseActor): Outcome =>
  setRecurringExpenseActive(businessId, scheduleId, actor, true);

export const pauseRecurringExpense = (businessId: string, scheduleId: string, actor: ExpenseActor): Outcome =>
  setRecurringExpenseActive(businessId, scheduleId, actor, false);

export function setRecurringExpenseActive(
  businessId: string,
  scheduleId: string,
  actor: ExpenseActor,
  isActive: boolean,
): Outcome {
  if (!mayOne(actor, "expenses.update", "expenses.create")) {
    return refused("PERMISSION_DENIED", "Unauthorized: Insufficient permissions.");
  }
  const known = find(businessId, scheduleId);
  if (!known) return refused("NOT_FOUND", "Recurring expense schedule not found.");
  const status = isActive ? ("ACTIVE" as const) : ("INACTIVE" as const);
  const next = { ...known, status, isActive, updatedAt: nowIso() };
  const [action, word] = isActive
    ? (["RECURRING_EXPENSE_ACTIVATED", "Activated"] as const)
    : (["RECURRING_EXPENSE_DEACTIVATED", "Paused"] as const);
  return keep(known, next, actor, action, `${word} recurring schedule "${known.title}"`);
}

/** What it has made stays. */
export function deleteRecurringExpense(businessId: string, scheduleId: string, actor: ExpenseActor): Outcome {
  if (!mayOne(actor, "expenses.cancel")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to delete recurring schedules.");
  }
  const known = find(businessId, scheduleId);
  if (!known) return refused("NOT_FOUND", "Recurring expense schedule not found.");
  const details = `Permanently deleted recurring schedule "${known.title}"`;
  return changeExpenses(businessId, (state) => [
    withAudit(
      { ...state, recurringExpenses: without(state.recurringExpenses, known) },
      audited(aboutSchedule(known), actor, "RECURRING_EXPENSE_DELETED", details),
    ),
    { success: true },
  ]);
}

/** One draft for one date, whatever is repeated. */
export function generateRecurringOccurrence(request: RecurringGenerationRequest): RecurringGenerationResult {
  const answers = answersOf<RecurringGenerationResult>(request.businessId, "generate");
  return replayable(request.idempotencyKey, answers, () => generate(request));
}

function generate(request: RecurringGenerationRequest): RecurringGenerationResult {
  const { businessId, occurrenceDate, generationSource = "RECURRING_AUTOMATION", forceFailAtStage } = request;
  const actor = {
    userId: request.actorUserId ?? "usr_sys_scheduler",
    userName: request.actorUserName ?? "Recurring Scheduler",
    role: request.actorRole ?? "CLIENT_ADMIN",
  };
  if (!mayOne(actor, "expenses.create", "expenses.recurring.generate")) {
    return refused("UNAUTHORIZED", "Unauthorized: You do not have permission to generate recurring expenses.");
  }
  const schedule = find(businessId, request.recurringExpenseId);
  if (!schedule) return refused("TEMPLATE_NOT_FOUND", "Recurring expense schedule not found for this business.");
  const refusal = refusalOfDate(schedule, occurrenceDate);
  if (refusal) return refusal;
  const occurrenceId = `occ_${businessId}_${schedule.id}_${occurrenceDate}`;
  const before = readExpenses(businessId).occurrences.find(({ id }) => id === occurrenceId);
  if (before && before.status !== "FAILED") {
    const draft = getExpenseDraft(businessId, before.expenseDraftId ?? "");
    return { success: true, draft, occurrence: before, recurringConfig: schedule, isDuplicateBlocked: true };
  }

  const now = nowIso();
  const occurrence: RecurringOccurrence = {
    id: occurrenceId,
    businessId,
    recurringExpenseId: schedule.id,
    templateName: schedule.title,
    occurrenceDate,
    status: "GENERATED",
    amount: plannedAmount(schedule),
    generatedAt: now,
    generatedByUserId: actor.userId,
    generatedByUserName: actor.userName,
    generationSource,
    createdAt: now,
    updatedAt: now,
  };
  return forceFailAtStage
    ? failedOccurrence(schedule, before, occurrence, actor, forceFailAtStage)
    : draftOccurrence(schedule, before, occurrence, actor);
}

function refusalOfDate(schedule: RecurringExpense, occurrenceDate: DayKey): Refusal | undefined {
  const { startDate, endDate } = schedule;
  if (!mayGenerate(schedule)) {
    return refused("SCHEDULE_INACTIVE", "Cannot generate draft from an inactive or completed recurring schedule.");
  }
  if (occurrenceDate < startDate) {
    return refused(
      "BEFORE_START_DATE",
      `Occurrence date (${occurrenceDate}) cannot be earlier than schedule start date (${startDate}).`,
    );
  }
  if (endDate && occurrenceDate > endDate) {
    return refused("PAST_END_DATE", `Occurrence date (${occurrenceDate}) is beyond schedule end date (${endDate}).`);
  }
  return undefined;
}

const plannedAmount = ({ grossAmount, estimatedAmount, amount }: RecurringExpense): number =>
  grossAmount ?? estimatedAmount ?? amount ?? 0;

/** Writes down a date whose draft could not be made; the next try takes its place. */
function failedOccurrence(
  schedule: RecurringExpense,
  before: RecurringOccurrence | undefined,
  occurrence: RecurringOccurrence,
  actor: ExpenseActor,
  stage: string,
): RecurringGenerationResult {
  const { businessId, occurrenceDate } = occurrence;
  const error = `Simulated failure at stage: ${stage}`;
  keepOccurrence(businessId, before, { ...occurrence, status: "FAILED", errorMessage: error });
  tellOf(schedule, occurrenceDate, "RECURRING_EXPENSE_GENERATION_FAILED", { stage, error });
  const details = `Recurring generation failed for schedule "${schedule.title}" on ${occurrenceDate}: Simulated failure at stage ${stage}`;
  const log = audited(aboutSchedule(schedule), actor, "RECURRING_EXPENSE_GENERATION_FAILED", details);
  changeExpenses(businessId, (state) => [withAudit(state, log), undefined]);
  return refused("SIMULATED_FAILURE", error);
}

/** Makes the draft of one date, and moves the schedule on to its next one. */
function draftOccurrence(
  schedule: RecurringExpense,
  before: RecurringOccurrence | undefined,
  occurrence: RecurringOccurrence,
  actor: ExpenseActor,
): RecurringGenerationResult {
  const { businessId, occurrenceDate } = occurrence;
  const draft = draftOf(schedule, occurrence);
  const { expenseNumber, grandTotal } = draft;
  const made = { ...occurrence, amount: grandTotal, expenseDraftId: draft.id, expenseNumber };
  const recurringConfig: RecurringExpense = {
    ...movedOn(schedule, occurrenceDate),
    lastGeneratedDate: occurrence.createdAt,
    lastGeneratedOccurrenceDate: occurrenceDate,
    generationCount: schedule.generationCount + 1,
  };
  const { nextDueDate } = recurringConfig;
  const details = `Generated recurring draft ${expenseNumber} for "${schedule.title}" on ${occurrenceDate} - Total: ₹${amountText(grandTotal)}. Next Due: ${nextDueDate}`;
  changeExpenses(businessId, (state) => [
    withAudit(
      {
        ...state,
        drafts: append(state.drafts, [draft]),
        occurrences: before ? replaced(state.occurrences, before, made) : append(state.occurrences, [made]),
        recurringExpenses: replaced(state.recurringExpenses, schedule, recurringConfig),
      },
      audited(aboutVoucher(draft), actor, "RECURRING_EXPENSE_OCCURRENCE_GENERATED", details),
    ),
    undefined,
  ]);
  const news = { expenseDraftId: draft.id, expenseNumber, grandTotal, nextDueDate };
  tellOf(schedule, occurrenceDate, "RECURRING_EXPENSE_DRAFT_CREATED", news);
  return { success: true, draft, occurrence: made, recurringConfig };
}

function draftOf(schedule: RecurringExpense, occurrence: RecurringOccurrence): ExpenseDraft {
  const { businessId, occurrenceDate, amount, createdAt } = occurrence;
  const { title, payee } = schedule;
  return {
    id: newId(`exp_rec_${businessId}`, 4),
    businessId,
    expenseNumber: nextExpenseNumber(businessId),
    title,
    description: schedule.description || `Recurring overhead for ${occurrenceDate}`,
    referenceNumber: schedule.referenceNumber,
    categoryId: schedule.categoryId,
    categoryName: schedule.categoryName,
    payee: payee && { ...payee },
    expenseDate: occurrenceDate,
    dueDate: occurrenceDate,
    status: "DRAFT",
    ...calculateExpenseTotals({ ...schedule, grossAmount: amount, paidAmount: 0 }),
    paymentMethod: schedule.paymentMethod || "BANK_TRANSFER",
    attachments: [],
    internalNotes: `Generated from recurring schedule: ${title} (${schedule.frequency}). Occurrence: ${occurrenceDate}`,
    recurringConfig: schedule,
    recurringExpenseId: schedule.id,
    occurrenceDate,
    generationSource: occurrence.generationSource,
    createdByUserId: occurrence.generatedByUserId,
    createdByUserName: occurrence.generatedByUserName,
    createdAt,
    updatedAt: createdAt,
  };
}

/** For the systems that follow the shop's expenses. */
function tellOf(
  { businessId, id: recurringExpenseId }: RecurringExpense,
  occurrenceDate: DayKey,
  eventType: string,
  news: Record<string, unknown>,
): void {
  financialEngine.recordOutboxEvent({
    businessId,
    eventType,
    aggregateType: "RECURRING_EXPENSE",
    aggregateId: recurringExpenseId,
    payload: { recurringExpenseId, occurrenceDate, ...news },
  });
}

/** So that a schedule that nobody looked at for years does not fill the book in one go. */
const mostRounds = 12;

/** Makes the drafts of every date that has come. It runs only when somebody asks for it. */
export function runRecurringExpenseSweeper(
  businessId: string,
  asOfDate = todayKey(),
  actor: ExpenseActor = {
    userId: "usr_sys_scheduler",
    userName: "Recurring Scheduler Sweeper",
    role: "CLIENT_ADMIN",
  },
): RecurringSweepResult {
  const sweep: RecurringSweepResult = {
    businessId,
    asOfDate,
    processedTemplates: 0,
    generatedDrafts: 0,
    skippedOrUpToDate: 0,
    failedOccurrences: 0,
    generatedDraftIds: [],
    errors: [],
    timestamp: "",
  };
  for (const { id, title } of listRecurringExpenses(businessId).filter(mayGenerate)) {
    sweep.processedTemplates++;
    let rounds = 0;
    for (
      let now = find(businessId, id);
      now && isDue(now, asOfDate) && rounds < mostRounds;
      now = find(businessId, id)
    ) {
      rounds++;
      const { nextDueDate } = now;
      const result = generateRecurringOccurrence({
        businessId,
        recurringExpenseId: id,
        occurrenceDate: nextDueDate,
        actorUserId: actor.userId,
        actorUserName: actor.userName,
        actorRole: actor.role,
      });
      if (!result.success) {
        sweep.failedOccurrences++;
        const error = result.error || "Unknown generation failure";
        sweep.errors.push({ recurringExpenseId: id, title, error });
        break;
      }
      if (result.isDuplicateBlocked) {
        const next = movedOn(now, nextDueDate);
        // A frequency that nobody knows never comes to a next date.
        if (next.nextDueDate === nextDueDate) break;
        const known = now;
        changeExpenses(businessId, (state) => [
          { ...state, recurringExpenses: replaced(state.recurringExpenses, known, next) },
          undefined,
        ]);
      } else {
        sweep.generatedDrafts++;
        sweep.generatedDraftIds.push(result.draft!.id);
      }
    }
    if (rounds === 0) sweep.skippedOrUpToDate++;
  }
  return { ...sweep, timestamp: nowIso() };
}

const mayGenerate = ({ status, isActive }: RecurringExpense): boolean => status === "ACTIVE" && isActive;

const isDue = (schedule: RecurringExpense, asOfDate: string): boolean =>
  mayGenerate(schedule) &&
  schedule.nextDueDate <= asOfDate &&
  (!schedule.endDate || schedule.nextDueDate <= schedule.endDate);

/** The schedule after one of its dates; past its end date it is completed. */
function movedOn(schedule: RecurringExpense, from: string): RecurringExpense {
  const nextDueDate = computeNextDueDate(from, schedule.frequency, schedule.anchorDay);
  const isOver = Boolean(schedule.endDate && nextDueDate > schedule.endDate);
  return {
    ...schedule,
    nextDueDate,
    updatedAt: nowIso(),
    ...(isOver && { status: "COMPLETED" as const, isActive: false }),
  };
}

const mayOne = (actor: ExpenseActor, ...permissions: ExpensePermission[]): boolean =>
  permissions.some((permission) => hasExpensePermission(actor.role, permission));

const aboutSchedule = ({ businessId, id }: RecurringExpense) => ({
  businessId,
  expenseId: id,
  expenseNumber: "RECURRING",
});

const keep = (
  known: RecurringExpense,
  config: RecurringExpense,
  actor: ExpenseActor,
  action: string,
  details: string,
): { success: true; config: RecurringExpense } =>
  changeExpenses(known.businessId, (state) => [
    withAudit(
      { ...state, recurringExpenses: replaced(state.recurringExpenses, known, config) },
      audited(aboutSchedule(config), actor, action, details),
    ),
    { success: true, config },
  ]);

const keepOccurrence = (
  businessId: string,
  before: RecurringOccurrence | undefined,
  occurrence: RecurringOccurrence,
): void =>
  changeExpenses(businessId, (state) => {
    const { occurrences } = state;
    const next = before ? replaced(occurrences, before, occurrence) : append(occurrences, [occurrence]);
    return [{ ...state, occurrences: next }, undefined];
  });
