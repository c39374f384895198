/** Expense vouchers until they are posted: written, corrected, cancelled, found. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDay } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { append, oncePerVersion, replaced, without } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { Refused, refused } from "../../shared/refused.ts";
import { getExpenseCategory, seedDefaultExpenseCategories } from "./categories.ts";
import {
  aboutVoucher,
  amountText,
  audited,
  changeExpenses,
  type ExpensesState,
  getExpenseDraft,
  hasExpensePermission,
  nextExpenseNumber,
  readExpenses,
  withAudit,
} from "./expenseBook.ts";
import { scheduleOfVoucher } from "./schedules.ts";
import { calculateExpenseTotals } from "./totals.ts";
import type {
  ExpenseActor,
  ExpenseAttachment,
  ExpenseAttachmentInput,
  ExpenseDraft,
  ExpenseDraftInput,
  ExpenseListQuery,
  ExpenseListResult,
  ExpenseTotalsInput,
  Outcome,
} from "./types.ts";

/**
 * Entries must be in lower case, because validateExpenseAttachment lowers the given type before it
 * looks here. The wording of its error names the same formats and has to be changed along with
 * this list.
 */
export const ALLOWED_EXPENSE_ATTACHMENT_TYPES = ["application/pdf", "image/jpeg", "image/png", "image/webp"];
/**
 * 10,485,760 bytes. A file of exactly this size still passes, since only a larger one is turned
 * down.
 */
export const MAX_EXPENSE_ATTACHMENT_BYTES = 10 * 1024 * 1024;

/**
 * Answers the first fault found. updateExpenseDraft turns the answer into a refusal, while
 * attached throws it.
 */
export function validateExpenseAttachment(
  file: Pick<ExpenseAttachmentInput, "fileName" | "fileType" | "fileSize">,
): { valid: true } | { valid: false; error: string } {
  const unfit = (error: string) => ({ valid: false as const, error });
  if (!file.fileName?.trim()) return unfit("File name cannot be empty.");
  // A missing type becomes an empty text, which is not in the list, so it is refused like an
  // unknown one. "IMAGE/PNG" passes.
  if (!ALLOWED_EXPENSE_ATTACHMENT_TYPES.includes(String(file.fileType ?? "").toLowerCase())) {
    return unfit(`Invalid file type "${file.fileType}". Only PDF and images (JPEG, PNG, WEBP) are allowed.`);
  }
  if (file.fileSize > MAX_EXPENSE_ATTACHMENT_BYTES) return unfit("File size exceeds 10MB limit.");
  return { valid: true };
}

/**
 * Permission and plain faults are answered before a voucher number is drawn, so such refusals use
 * up no number. Everything is then put together outside the book and stored in one change at the
 * end.
 */
export function createExpenseDraft(
  businessId: string,
  actor: ExpenseActor,
  input: ExpenseDraftInput,
): Outcome<{ expense: ExpenseDraft }> {
  if (!hasExpensePermission(actor.role, "expenses.create")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to create expense drafts.");
  }
  // A category fault is always passed here, so a new voucher must name an existing category. That,
  // with the title and date checks, is what the non-null marks on the input below rest on.
  const fault = faultIn(businessId, input, "Invalid or non-existent expense category.");
  if (fault) return refused("INVALID", fault);

  const now = nowIso();
  const id = newId(`exp_draft_${businessId}`, 4);
  const expenseNumber = nextExpenseNumber(businessId);
  // Attachment ids hold the voucher's id and a position counted from 1, so the first file ends in
  // _1.
  const attachments = (input.attachments ?? []).map((file, at) => attached(file, `att_${id}_${at + 1}`));
  const category = getExpenseCategory(businessId, input.categoryId!)!;
  // The payee is copied, so later changes to the input's own fields do not reach the voucher. An
  // empty due date is stored as undefined, and a missing payment method becomes CASH. The sums
  // come from calculateExpenseTotals and are not taken over from the input directly.
  const voucher: ExpenseDraft = {
    id,
    businessId,
    expenseNumber,
    ...textsOf(input),
    title: input.title!.trim(),
    categoryId: category.id,
    categoryName: category.name,
    payee: input.payee ? { ...input.payee } : undefined,
    expenseDate: input.expenseDate!,
    dueDate: input.dueDate || undefined,
    status: "DRAFT",
    ...calculateExpenseTotals(input),
    paymentMethod: input.paymentMethod || "CASH",
    attachments: attachments.map((file) => ({ ...file, businessId, expenseId: id, uploadedByUserId: actor.userId })),
    ...(input.drawerEntryId && { drawerEntryId: input.drawerEntryId }),
    createdByUserId: actor.userId,
    createdByUserName: actor.userName,
    createdAt: now,
    updatedAt: now,
  };
  // The schedule is derived from the finished voucher, so the voucher has to exist first. If there
  // is one, it is kept both on the draft and in the list of recurring expenses.
  const schedule = scheduleOfVoucher(voucher, input.recurringConfig);
  const expense = schedule ? { ...voucher, recurringConfig: schedule } : voucher;
  const details = `Created draft "${expense.title}" (${expenseNumber}) for ₹${amountText(expense.grandTotal)}`;
  // Draft, schedule and audit entry are added together, so none of them can be seen without the
  // others.
  return changeExpenses(businessId, (state) => [
    withAudit(
      {
        ...state,
        drafts: append(state.drafts, [expense]),
        recurringExpenses: schedule ? append(state.recurringExpenses, [schedule]) : state.recurringExpenses,
      },
      audited(aboutVoucher(expense), actor, "EXPENSE_DRAFT_CREATED", details),
    ),
    { success: true, expense },
  ]);
}

/** What is not given stays as the voucher has it; what is given meets the same checks as on a new one. */
export function updateExpenseDraft(
  businessId: string,
  expenseId: string,
  actor: ExpenseActor,
  input: ExpenseDraftInput,
): Outcome<{ expense: ExpenseDraft }> {
  if (!hasExpensePermission(actor.role, "expenses.update")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to update expenses.");
  }
  const known = getExpenseDraft(businessId, expenseId);
  if (!known) return refused("NOT_FOUND", "Expense draft not found in this business.");
  if (!isOpen(known)) return refused("WRONG_STATE", `Cannot edit expense in ${known.status} state.`);
  // An empty title is kept as given and then fails the check in faultIn, so a title cannot be
  // blanked. An empty category or date counts as not given and falls back to what the voucher has.
  const merged = {
    title: input.title ?? known.title,
    categoryId: input.categoryId || known.categoryId,
    expenseDate: input.expenseDate || known.expenseDate,
  };
  // Only a change of category makes faultIn look the category up. With the old one kept, its name
  // is also taken from the voucher and not fetched again.
  const isRefiled = merged.categoryId !== known.categoryId;
  const fault = faultIn(businessId, merged, isRefiled ? "Invalid expense category." : undefined);
  if (fault) return refused("INVALID", fault);
  // All files are checked before anything is built, so a bad one gives a refusal here and the
  // throw inside attached is not reached on this path.
  for (const file of input.attachments ?? []) {
    const checked = validateExpenseAttachment(file);
    if (!checked.valid) return refused("INVALID", checked.error);
  }

  const now = nowIso();
  // For payee and due date, undefined keeps the old value and any other empty value clears it.
  // Totals are worked out anew from the known voucher with the given terms laid over it: if only
  // paidAmount is sent, gross amount and tax rate still come from the voucher. A given attachment
  // list replaces the old one entirely, so an empty list removes all files. The time in the
  // attachment ids sets a new list apart from the one it replaces.
  const expense: ExpenseDraft = {
    ...known,
    ...textsOf(input),
    title: merged.title.trim(),
    categoryId: merged.categoryId,
    categoryName: isRefiled ? getExpenseCategory(businessId, merged.categoryId)!.name : known.categoryName,
    payee: input.payee === undefined ? known.payee : input.payee ? { ...input.payee } : undefined,
    expenseDate: merged.expenseDate,
    dueDate: input.dueDate === undefined ? known.dueDate : input.dueDate || undefined,
    ...calculateExpenseTotals({ ...known, ...givenTerms(input) }),
    paymentMethod: input.paymentMethod || known.paymentMethod,
    attachments:
      input.attachments?.map((file, at) => ({
        ...attached(file, `att_${expenseId}_${at + 1}_${nowMs()}`),
        businessId,
        expenseId,
        uploadedByUserId: actor.userId,
      })) ?? known.attachments,
    updatedAt: now,
  };
  const total = amountText(expense.grandTotal);
  const details = `Updated draft "${expense.title}" (${expense.expenseNumber}) - Grand Total: ₹${total}`;
  return changeExpenses(businessId, (state) => [
    withAudit(
      { ...state, drafts: replaced(state.drafts, known, expense) },
      audited(aboutVoucher(expense), actor, "EXPENSE_DRAFT_UPDATED", details),
    ),
    { success: true, expense },
  ]);
}

/** Only what is not in the books yet; a posted voucher is taken back by a void. */
export function cancelExpenseDraft(
  businessId: string,
  expenseId: string,
  actor: ExpenseActor,
  reason = "User cancelled draft",
): Outcome {
  if (!hasExpensePermission(actor.role, "expenses.cancel")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to cancel expenses.");
  }
  const known = getExpenseDraft(businessId, expenseId);
  if (!known) return refused("NOT_FOUND", "Expense draft not found in this business.");
  // Tested before isOpen, which is false for a cancelled voucher too and would answer with the
  // general WRONG_STATE.
  if (known.status === "CANCELLED") return refused("ALREADY_EXISTS", "Expense draft is already cancelled.");
  if (!isOpen(known)) return refused("WRONG_STATE", `Cannot cancel expense in ${known.status} state.`);
  const details = `Cancelled expense draft "${known.title}" (${known.expenseNumber}). Reason: ${reason}`;
  // The voucher stays in the list with its number and amounts; only status and updatedAt change.
  // listNonCancelledExpenses leaves it out from then on, while listExpenses still shows it.
  return changeExpenses(businessId, (state) => [
    withAudit(
      {
        ...state,
        drafts: replaced(state.drafts, known, { ...known, status: "CANCELLED" as const, updatedAt: nowIso() }),
      },
      audited(aboutVoucher(known), actor, "EXPENSE_CANCELLED", details),
    ),
    { success: true },
  ]);
}

/**
 * Takes the draft out of the list altogether. It needs the same permission as cancelling but is
 * stricter about the status: a PENDING voucher can be cancelled, not deleted.
 */
export function deleteExpenseDraft(businessId: string, expenseId: string, actor: ExpenseActor): Outcome {
  if (!hasExpensePermission(actor.role, "expenses.cancel")) {
    return refused("PERMISSION_DENIED", "Unauthorized: You do not have permission to delete expenses.");
  }
  const known = getExpenseDraft(businessId, expenseId);
  if (!known) return refused("NOT_FOUND", "Expense draft not found.");
  if (known.status !== "DRAFT") return refused("WRONG_STATE", "Only DRAFT expenses can be deleted. Cancel instead.");
  // The voucher is gone from the drafts afterwards, so this entry is what still names its number.
  const log = audited(
    aboutVoucher(known),
    actor,
    "EXPENSE_DELETED",
    `Permanently deleted draft ${known.expenseNumber}`,
  );
  return changeExpenses(businessId, (state) => [
    withAudit({ ...state, drafts: without(state.drafts, known) }, log),
    { success: true },
  ]);
}

/**
 * The result may depend on the drafts list alone. Nothing from a query or from the business may be
 * read in here, because one result stands for one version of the list.
 */
const notCancelled = oncePerVersion((drafts: ExpensesState["drafts"]) =>
  drafts.filter(({ status }) => status !== "CANCELLED"),
);

/** In the order in which they were written. */
export function listNonCancelledExpenses(businessId: string): readonly ExpenseDraft[] {
  // Seeding comes before the read, so that anything it stores is already in the state that is
  // read.
  seedDefaultExpenseCategories(businessId);
  return notCancelled(readExpenses(businessId).drafts);
}

/**
 * createdAt is compared as text, which for ISO times is the order in time. Equal times give 0 and,
 * as the sort is stable, stay in the order of writing. toSorted makes a new list and leaves the
 * book's own order alone.
 */
const newestFirst = oncePerVersion((drafts: ExpensesState["drafts"]) =>
  drafts.toSorted((a, b) => (a.createdAt > b.createdAt ? -1 : Number(a.createdAt < b.createdAt))),
);

/** One page of the vouchers that fit; the sums are of all that fit. */
export function listExpenses(query: ExpenseListQuery): ExpenseListResult {
  seedDefaultExpenseCategories(query.businessId);
  const found = newestFirst(readExpenses(query.businessId).drafts).filter(filterOf(query));
  // Fractions are cut off and anything below 1 becomes 1: a limit of 0 gives 1, and 2.7 gives 2.
  // The page gets the same treatment.
  const limit = Math.max(1, Math.floor(query.limit ?? 10));
  const page = Math.max(1, Math.floor(query.page ?? 1));
  // With 23 vouchers found, a limit of 10 and page 3, the slice runs from 20 to 30 and holds the
  // last 3, and totalPages is 3. A page past the end gives an empty list and is reported as asked.
  // With nothing found, totalPages is still 1.
  return {
    expenses: found.slice((page - 1) * limit, page * limit),
    total: found.length,
    page,
    limit,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    metrics: {
      totalGrossAmount: sumOf(found, ({ grossAmount }) => grossAmount),
      totalTaxAmount: sumOf(found, ({ taxAmount }) => taxAmount),
      totalGrandTotal: sumOf(found, ({ grandTotal }) => grandTotal),
      totalPaidAmount: sumOf(found, ({ paidAmount }) => paidAmount),
      totalOutstandingAmount: sumOf(found, ({ outstandingAmount }) => outstandingAmount),
    },
  };
}

/**
 * Prepares the search term once and answers a test to be run on each voucher. All conditions must
 * hold, and one that was not given lets everything through.
 */
function filterOf(query: ExpenseListQuery): (voucher: ExpenseDraft) => boolean {
  const term = query.search?.trim().toLowerCase() ?? "";
  // Both an empty value and the word "ALL" mean no restriction.
  const isMeant = (wanted: string | undefined, value: string) => !wanted || wanted === "ALL" || wanted === value;
  // One matching text is enough. Texts the voucher lacks are passed over, and case is ignored on
  // both sides.
  const says = (voucher: ExpenseDraft) =>
    [
      voucher.expenseNumber,
      voucher.title,
      voucher.referenceNumber,
      voucher.payee?.payeeName,
      voucher.payee?.companyName,
      voucher.categoryName,
      voucher.description,
    ].some((text) => text?.toLowerCase().includes(term));
  // Days are compared as text, which gives calendar order for the YYYY-MM-DD form that faultIn
  // demands. Both ends belong to the range.
  return (voucher) =>
    isMeant(query.categoryId, voucher.categoryId) &&
    isMeant(query.status, voucher.status) &&
    isMeant(query.paymentMethod, voucher.paymentMethod) &&
    (!query.payeeId || voucher.payee?.payeeId === query.payeeId) &&
    (!query.startDate || voucher.expenseDate >= query.startDate) &&
    (!query.endDate || voucher.expenseDate <= query.endDate) &&
    (!term || says(voucher));
}

/**
 * The states in which a voucher may still be edited or cancelled.
 */
const isOpen = ({ status }: ExpenseDraft): boolean => status === "DRAFT" || status === "PENDING";

/** `categoryFault` is left out where the category stays: it may have been deleted since. */
function faultIn(
  businessId: string,
  { title, categoryId, expenseDate }: Pick<ExpenseDraftInput, "title" | "categoryId" | "expenseDate">,
  categoryFault: string | undefined,
): string | undefined {
  // Answers the first fault as text, or undefined if there is none.
  if (!title?.trim()) return "Expense title is required.";
  if (categoryFault && !getExpenseCategory(businessId, categoryId ?? "")) return categoryFault;
  if (!expenseDate || !isDay(expenseDate)) return "A valid expense date (YYYY-MM-DD) is required.";
  return undefined;
}

/**
 * A field named here is trimmed, can be cleared and becomes part of the return type of textsOf,
 * which is derived from this list.
 */
const texts = [
  "description",
  "referenceNumber",
  "paymentReference",
  "internalNotes",
  "paymentNotes",
  "vendorNotes",
] as const;

/**
 * Leaves out fields that were not given, so a spread over a known voucher keeps them. A blank text
 * yields the key with undefined, and the spread then clears the old value. "  abc " is stored as
 * "abc".
 */
const textsOf = (input: ExpenseDraftInput): Partial<Pick<ExpenseDraft, (typeof texts)[number]>> =>
  Object.fromEntries(
    texts.flatMap((field) => (input[field] === undefined ? [] : [[field, input[field].trim() || undefined]])),
  );

/**
 * The input fields that an update hands on to calculateExpenseTotals. A term missing from this
 * list would be ignored on update, though creation passes the whole input.
 */
const terms = [
  "grossAmount",
  "discountType",
  "discountValue",
  "taxRate",
  "isTaxExempt",
  "isZeroRated",
  "isInterState",
  "paymentMethod",
  "paidAmount",
] as const;

/**
 * An empty text counts as not given, so a blank form field leaves the voucher's term as it is. 0
 * and false do pass, so a discount can be set back to 0. The cast is there because the field types
 * do not provide for an empty text.
 */
const givenTerms = (input: ExpenseDraftInput): ExpenseTotalsInput =>
  Object.fromEntries(
    terms
      .filter((field) => input[field] !== undefined && (input[field] as unknown) !== "")
      .map((field) => [field, input[field]]),
  );

/** The voucher number is drawn by then, so a file that was not checked before ends the whole operation. */
function attached(
  file: ExpenseAttachmentInput,
  id: string,
): Omit<ExpenseAttachment, "businessId" | "expenseId" | "uploadedByUserId"> {
  const checked = validateExpenseAttachment(file);
  // Throws where the other checks in these functions return a refusal, since this helper answers
  // an attachment and not an outcome.
  if (!checked.valid) throw new Refused("INVALID", checked.error);
  // Business, voucher and uploader are missing on purpose: both callers add them. A file without a
  // document type is filed as RECEIPT.
  return {
    id,
    fileName: file.fileName,
    fileType: file.fileType,
    fileSize: file.fileSize,
    fileUrl: file.fileUrl || `blob:mock/secure/${file.fileName}`,
    documentType: file.documentType || "RECEIPT",
    uploadedAt: nowIso(),
  };
}
