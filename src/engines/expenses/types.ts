/** The records of the expense book. */
import type { GstSplit } from "../../shared/splitGst.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import type { AuditRecord, WrittenRecord } from "../../utils/books/records.ts";
import type { FinancialMovement } from "../../utils/financialEngine/index.ts";
import type { TaxedPaper } from "../../utils/gstBilling.ts";

export type ExpenseStatus = "DRAFT" | "PENDING" | "COMPLETED" | "CANCELLED" | "VOIDED";
/**
 * "CREDIT" is more than a label: `calculateExpenseTotals` then sets the paid amount to 0 and
 * leaves the whole grand total outstanding, even if a paid amount was given.
 */
export type ExpensePaymentMethod = WayToPay | "CREDIT" | "OTHER";
export type ExpenseFrequency = "WEEKLY" | "MONTHLY" | "QUARTERLY" | "YEARLY";
/** "NONE" is what a form sends without a discount; it counts as a fixed one of nothing. */
export type ExpenseDiscountType = "FIXED" | "PERCENTAGE" | "NONE";

/**
 * Cancelling and voiding are separate rights, as "CANCELLED" and "VOIDED" are separate statuses,
 * so holding one does not imply the other.
 */
export type ExpensePermission =
  | "expenses.view"
  | "expenses.create"
  | "expenses.update"
  | "expenses.cancel"
  | "expenses.category.manage"
  | "expenses.finalize"
  | "expenses.void"
  | "expenses.recurring.generate";

/** Who does it; the name stands in the books. */
export interface ExpenseActor {
  userId: string;
  userName: string;
  role?: string | undefined;
}

export interface ExpenseCategory {
  id: string;
  businessId: string;
  name: string;
  code: string;
  description?: string | undefined;
  color: string;
  icon: string;
  isSystemDefault: boolean;
  /**
   * A category can be switched off as well as used; vouchers and schedules hold its id together
   * with a copy of its name.
   */
  status: "ACTIVE" | "INACTIVE";
  createdAt: string;
  updatedAt: string;
}

/** Copied onto the voucher: a payee who moves does not change old vouchers. */
export interface ExpensePayee {
  /** A supplier's id, where the payee is one. */
  payeeId?: string | undefined;
  payeeName?: string | undefined;
  companyName?: string | undefined;
  mobile?: string | undefined;
  email?: string | undefined;
  gstin?: string | undefined;
  address?: string | undefined;
  state?: string | undefined;
  /**
   * Separate from `payeeId`: the type does not tie the two together, so code must not take one as
   * proof of the other.
   */
  isExistingSupplier?: boolean | undefined;
}

export interface ExpenseAttachmentInput {
  fileName: string;
  fileType: string;
  fileSize: number;
  fileUrl?: string | undefined;
  documentType?: string | undefined;
}

/** What is known of an attached bill; the file itself stays with whoever chose it. */
export interface ExpenseAttachment extends Required<Omit<ExpenseAttachmentInput, "fileUrl" | "documentType">> {
  id: string;
  businessId: string;
  expenseId: string;
  /**
   * Optional in the input but required here, as is `documentType`, so whoever builds the record
   * has to fill in a value when the input has none.
   */
  fileUrl: string;
  documentType: string;
  uploadedAt: string;
  uploadedByUserId: string;
}

/** What a voucher's sums are made from. */
export interface ExpenseTotalsInput {
  /**
   * Each field may be missing, and `calculateExpenseTotals` supplies the default: 0 for the sums
   * and the rate, "FIXED" for the discount type, false for the flags and "CASH" for the payment
   * method.
   */
  grossAmount?: number | undefined;
  discountType?: ExpenseDiscountType | undefined;
  discountValue?: number | undefined;
  taxRate?: number | undefined;
  isTaxExempt?: boolean | undefined;
  isZeroRated?: boolean | undefined;
  isInterState?: boolean | undefined;
  paymentMethod?: ExpensePaymentMethod | undefined;
  /**
   * Leaving this out is not the same as 0. Without it the voucher counts as fully paid, unless the
   * method is "CREDIT"; with 0 the whole total stays outstanding.
   */
  paidAmount?: number | undefined;
}

/**
 * The result of `calculateExpenseTotals`, with the tax parts coming from `GstSplit`. The figures
 * depend on each other, so changing one term means working out the whole set again rather than
 * patching a single field.
 */
export interface ExpenseTotals extends GstSplit {
  grossAmount: number;
  discountType: ExpenseDiscountType;
  /**
   * The figure the discount was entered as, a percentage or a sum depending on `discountType`;
   * `discountAmount` is the money taken off. For 10 percent on a gross of 1000 they are 10 and
   * 100.
   */
  discountValue: number;
  discountAmount: number;
  taxableAmount: number;
  /**
   * The rate that was applied, not necessarily the one entered: an exempt or zero-rated expense
   * holds 0 here, and the entered rate is not kept in the totals.
   */
  taxRate: number;
  isTaxExempt: boolean;
  isZeroRated: boolean;
  isInterState: boolean;
  roundOff: number;
  /** Whole rupees. */
  grandTotal: number;
  paidAmount: number;
  /**
   * Grand total less paid amount, never below 0: 400 paid on 1062 leaves 662.
   */
  outstandingAmount: number;
}

/**
 * Despite its name this record serves for a voucher in any `ExpenseStatus`, posted and voided ones
 * included. The totals are stored with it, so they must be renewed together whenever a term behind
 * them changes.
 */
export interface ExpenseDraft extends ExpenseTotals, TaxedPaper, WrittenRecord {
  expenseNumber: string;
  title: string;
  description?: string | undefined;
  referenceNumber?: string | undefined;
  categoryId: string;
  /**
   * A copy beside the id, so the voucher can be shown without looking up the category; renaming
   * the category does not by itself change this text.
   */
  categoryName: string;
  payee?: ExpensePayee | undefined;
  expenseDate: string;
  dueDate?: string | undefined;
  status: ExpenseStatus;
  paymentMethod: ExpensePaymentMethod;
  paymentReference?: string | undefined;
  attachments: readonly ExpenseAttachment[];
  internalNotes?: string | undefined;
  paymentNotes?: string | undefined;
  vendorNotes?: string | undefined;
  /** The schedule that was made with the voucher, or the one that made it. */
  recurringConfig?: RecurringExpense | undefined;
  recurringExpenseId?: string | undefined;
  /**
   * With `recurringExpenseId` this names the schedule and the due date the voucher stands for, the
   * same pair that a `RecurringOccurrence` holds.
   */
  occurrenceDate?: string | undefined;
  generationSource?: string | undefined;
  /** The expense in the drawer's own book that is the same money. */
  drawerEntryId?: string | undefined;
  /**
   * The void fields are optional one by one, and the type does not link them to the "VOIDED"
   * status. Code that sets the status has to set them as well.
   */
  voidedAt?: string | undefined;
  voidedByUserId?: string | undefined;
  voidedByUserName?: string | undefined;
  voidReason?: string | undefined;
  reversalId?: string | undefined;
  updatedAt: string;
}

/**
 * What a caller may send for a new or changed voucher. The number, the status and the calculated
 * sums have no place here; the terms inherited from `ExpenseTotalsInput` are what the sums are
 * derived from.
 */
export interface ExpenseDraftInput extends ExpenseTotalsInput {
  title?: string | undefined;
  description?: string | undefined;
  referenceNumber?: string | undefined;
  categoryId?: string | undefined;
  /** `null` takes the payee off an existing voucher. */
  payee?: ExpensePayee | null | undefined;
  expenseDate?: string | undefined;
  dueDate?: string | undefined;
  paymentReference?: string | undefined;
  attachments?: readonly ExpenseAttachmentInput[] | undefined;
  internalNotes?: string | undefined;
  paymentNotes?: string | undefined;
  vendorNotes?: string | undefined;
  /** Only with a new voucher, as in `ExpenseDraft`. */
  drawerEntryId?: string | undefined;
  /** Only with a new voucher: the same expense comes again. */
  recurringConfig?:
    | {
        frequency?: ExpenseFrequency | undefined;
        title?: string | undefined;
        startDate?: string | undefined;
        endDate?: string | undefined;
        nextDueDate?: string | undefined;
        isActive?: boolean | undefined;
        notes?: string | undefined;
      }
    | undefined;
}

/**
 * The paid amount is left out of the inherited terms. Passed to `calculateExpenseTotals` as it
 * stands, a schedule therefore yields a fully paid voucher, or a wholly outstanding one when its
 * method is "CREDIT".
 */
export interface RecurringExpense extends Omit<ExpenseTotalsInput, "paidAmount"> {
  id: string;
  businessId: string;
  title: string;
  templateName?: string | undefined;
  categoryId: string;
  categoryName: string;
  payeeId?: string | undefined;
  payee?: ExpensePayee | undefined;
  description?: string | undefined;
  referenceNumber?: string | undefined;
  /**
   * Required, whereas `amount` and the inherited `grossAmount` are optional. The totals
   * calculation reads `grossAmount` alone, so a sum held just here has to be carried over to it
   * first.
   */
  estimatedAmount: number;
  amount?: number | undefined;
  frequency: ExpenseFrequency;
  startDate: string;
  endDate?: string | undefined;
  /**
   * With an `anchorDay` of 31, a monthly schedule falls on 28 February in a common year and on 31
   * March after that. Taking the day from this date instead would leave the schedule stuck on the
   * 28th.
   */
  nextDueDate: string;
  /** The day of the month that its dates aim at; shorter months end earlier. */
  anchorDay?: number | undefined;
  status: "ACTIVE" | "INACTIVE" | "COMPLETED";
  /**
   * Kept beside `status`, and the type allows the two to disagree, so they must be changed
   * together. `RecurringExpenseInput` leaves this one out and accepts `status`.
   */
  isActive: boolean;
  autoGenerate: boolean;
  generationCount: number;
  lastGeneratedDate?: string | undefined;
  lastGeneratedOccurrenceDate?: string | undefined;
  paymentMethod: ExpensePaymentMethod;
  notes?: string | undefined;
  createdByUserId?: string | undefined;
  createdByUserName?: string | undefined;
  createdAt: string;
  updatedAt: string;
}

/**
 * Identity, progress and authorship fields cannot be sent in. `payee` is removed and then added
 * back because an intersection with the original field would rule out `null`.
 */
export type RecurringExpenseInput = Partial<
  Omit<
    RecurringExpense,
    | "id"
    | "businessId"
    | "categoryName"
    | "payee"
    | "isActive"
    | "generationCount"
    | "lastGeneratedDate"
    | "lastGeneratedOccurrenceDate"
    | "createdByUserId"
    | "createdByUserName"
    | "createdAt"
    | "updatedAt"
  >
> & { payee?: ExpensePayee | null | undefined };

/** One due date of a schedule, and the voucher that was made for it. */
export interface RecurringOccurrence {
  /**
   * The occurrence's own id; the schedule and the voucher are reached through `recurringExpenseId`
   * and `expenseDraftId`.
   */
  id: string;
  businessId: string;
  recurringExpenseId: string;
  /**
   * Required here but optional on the schedule, so a schedule without a template name needs
   * another text when the occurrence is written.
   */
  templateName: string;
  occurrenceDate: string;
  status: "GENERATED" | "FINALIZED" | "FAILED";
  /**
   * Optional because an occurrence can also be "FAILED", a case in which `errorMessage` has room
   * for the reason. Check for it before following it to a voucher.
   */
  expenseDraftId?: string | undefined;
  expenseNumber?: string | undefined;
  amount: number;
  generatedAt: string;
  generatedByUserId: string;
  generatedByUserName: string;
  generationSource: string;
  errorMessage?: string | undefined;
  createdAt: string;
  updatedAt: string;
}

export interface ExpenseAuditLog extends AuditRecord {
  /** The voucher, category or schedule it is about. */
  expenseId: string;
  expenseNumber: string;
  action: string;
}

export interface ExpensePayment extends WrittenRecord {
  expenseId: string;
  expenseNumber: string;
  amount: number;
  paymentMethod: ExpensePaymentMethod;
  /**
   * A payment is either standing or reversed. Code that adds up payments has to look at this,
   * since the amount alone does not tell the two apart.
   */
  status: "PAID" | "REVERSED";
  referenceNumber?: string | undefined;
  notes?: string | undefined;
}

export interface ExpenseLedgerEntry extends WrittenRecord {
  expenseId: string;
  expenseNumber: string;
  categoryId: string;
  categoryName: string;
  /**
   * A reversal is an entry type of its own, so voiding can be recorded beside the first entry
   * instead of erasing it.
   */
  entryType: "EXPENSE_RECORD" | "EXPENSE_REVERSAL";
  debit: number;
  credit: number;
  taxableAmount: number;
  taxAmount: number;
  cgstAmount: number;
  sgstAmount: number;
  igstAmount: number;
  isTaxExempt: boolean;
  description: string;
  entryDate: string;
}

export interface ExpensePayable {
  id: string;
  businessId: string;
  expenseId: string;
  expenseNumber: string;
  payeeName: string;
  payeeId?: string | undefined;
  totalAmount: number;
  paidAmount: number;
  outstandingAmount: number;
  /**
   * Required, although the voucher's `dueDate` is optional, and the same holds for `payeeName`.
   * Whoever opens a payable must have a value for both when the voucher lacks them.
   */
  dueDate: string;
  /**
   * "PARTIAL" lies between the other two: with a total of 1000 and 400 paid, 600 is still open.
   */
  status: "UNPAID" | "PARTIAL" | "PAID" | "VOIDED";
  notes?: string | undefined;
  createdAt: string;
  updatedAt: string;
}

/** What one posting wrote, so that it can be followed. */
export interface ExpenseCascadeTrace
  extends Pick<
    ExpenseTotals,
    | "grossAmount"
    | "taxableAmount"
    | "taxAmount"
    | "cgstAmount"
    | "sgstAmount"
    | "igstAmount"
    | "roundOff"
    | "grandTotal"
    | "paidAmount"
    | "outstandingAmount"
  > {
  /** The voucher's own id: a voucher is posted once. */
  id: string;
  expenseId: string;
  expenseNumber: string;
  categoryId: string;
  categoryName: string;
  payeeSnapshot?: ExpensePayee | undefined;
  paymentIds: readonly string[];
  financialMovementIds: readonly string[];
  expenseLedgerEntryId: string;
  /**
   * Optional, while the ledger entry and audit log ids are required: a posting may have no
   * payable, but its trace cannot be built without the other two.
   */
  expensePayableId?: string | undefined;
  outboxEventIds: readonly string[];
  auditLogId: string;
  completedAt: string;
}

export interface ExpenseReversalRecord {
  id: string;
  businessId: string;
  originalExpenseId: string;
  originalExpenseNumber: string;
  reason: string;
  reversalDate: string;
  reversedByUserId: string;
  reversedByUserName: string;
  /**
   * The sums are held in the record itself, so what was reversed can be read without going back to
   * the voucher.
   */
  originalGrandTotal: number;
  reversedGrossAmount: number;
  reversedTaxableAmount: number;
  reversedTaxAmount: number;
  reversedPaidAmount: number;
  reversedOutstandingAmount: number;
  paymentReversalIds: readonly string[];
  financialMovementReversalIds: readonly string[];
  ledgerReversalEntryId: string;
  payableReversalId?: string | undefined;
  outboxEventIds: readonly string[];
  auditLogId: string;
  /**
   * The type knows no pending or failed reversal, so a record of this kind stands for one that
   * went through.
   */
  status: "COMPLETED";
  createdAt: string;
}

/**
 * Testing `success` narrows the type: after a true the fields of `Success` can be read, after a
 * false `error` is certain to be there. Without a type argument, success carries nothing further.
 */
export type Outcome<Success extends object = object> =
  ({ success: true } & Success) | { success: false; error: string };

/**
 * The actor fields are optional here, unlike in `ExpenseActor`, where id and name are required, so
 * a request does not by its type guarantee that somebody is named.
 */
interface ActingRequest {
  businessId: string;
  actorUserId?: string | undefined;
  actorUserName?: string | undefined;
  actorRole?: string | undefined;
  /**
   * Lets a request that is sent again be recognised as the same one; `isIdempotentReplay` in the
   * result marks such an answer. A retry has to reuse the key of the first attempt.
   */
  idempotencyKey?: string | undefined;
}

/**
 * Unlike `Outcome`, testing `success` narrows nothing here. The records in the results built on it
 * stay optional, and callers must check each one before use.
 */
interface PostingResult {
  success: boolean;
  isIdempotentReplay?: boolean | undefined;
  error?: string | undefined;
  errorCode?: string | undefined;
}

export interface ExpenseFinalizeRequest extends ActingRequest {
  expenseId: string;
  /** Without any, the voucher's own terms hold; nothing paid is one payment of 0. */
  payments?: readonly { method: ExpensePaymentMethod; amount: number; reference?: string | undefined }[] | undefined;
  notes?: string | undefined;
  /** Lets a check see that a posting that breaks off leaves nothing behind. */
  forceFailAtStage?: "PAYMENT" | "MOVEMENT" | "LEDGER" | "PAYABLE" | "OUTBOX" | "AUDIT" | undefined;
}

export interface ExpenseFinalizeResult extends PostingResult {
  expense?: ExpenseDraft | undefined;
  payments?: readonly ExpensePayment[] | undefined;
  financialMovements?: readonly FinancialMovement[] | undefined;
  ledgerEntry?: ExpenseLedgerEntry | undefined;
  payable?: ExpensePayable | undefined;
  cascadeTrace?: ExpenseCascadeTrace | undefined;
}

/** A later payment of what a posted voucher left open. */
export interface ExpenseDueRequest extends ActingRequest {
  expenseId: string;
  method: ExpensePaymentMethod;
  /**
   * One method and one amount per request, so a due settled partly in cash and partly another way
   * takes two requests.
   */
  amount: number;
  reference?: string | undefined;
  notes?: string | undefined;
}

export interface ExpenseVoidRequest extends ActingRequest {
  expenseId: string;
  /**
   * Required by the type, though an empty text would satisfy it just as well.
   */
  reason: string;
  forceFailAtStage?: "REVERSAL_RECORD" | "PAYMENT" | "MOVEMENT" | "LEDGER" | "PAYABLE" | "OUTBOX" | "AUDIT" | undefined;
}

export interface ExpenseVoidResult extends PostingResult {
  expense?: ExpenseDraft | undefined;
  reversalRecord?: ExpenseReversalRecord | undefined;
  reversalPayments?: readonly ExpensePayment[] | undefined;
  reversalMovements?: readonly FinancialMovement[] | undefined;
  reversalLedgerEntry?: ExpenseLedgerEntry | undefined;
  reversedPayable?: ExpensePayable | undefined;
}

export interface RecurringGenerationRequest extends ActingRequest {
  recurringExpenseId: string;
  occurrenceDate: string;
  generationSource?: string | undefined;
  /**
   * Plain text here, where the finalize and void requests list their stages, so the compiler will
   * not catch a misspelt stage.
   */
  forceFailAtStage?: string | undefined;
}

export interface RecurringGenerationResult extends PostingResult {
  draft?: ExpenseDraft | undefined;
  occurrence?: RecurringOccurrence | undefined;
  recurringConfig?: RecurringExpense | undefined;
  /**
   * Separate from `isIdempotentReplay`: one speaks of a repeated request, the other of a due date
   * already taken, which a request with a new key can also run into.
   */
  isDuplicateBlocked?: boolean | undefined;
}

export interface RecurringSweepResult {
  businessId: string;
  asOfDate: string;
  processedTemplates: number;
  generatedDrafts: number;
  skippedOrUpToDate: number;
  failedOccurrences: number;
  generatedDraftIds: string[];
  /**
   * Failures are listed one by one with their schedule, so a sweep can report drafts made and
   * errors side by side.
   */
  errors: { recurringExpenseId: string; title: string; error: string }[];
  timestamp: string;
}

export interface ExpenseListQuery {
  businessId: string;
  search?: string | undefined;
  /** "ALL" means any, here and in the two below. */
  categoryId?: string | undefined;
  /**
   * Typed as text so that "ALL" fits beside the real statuses; the price is that a misspelt status
   * compiles.
   */
  status?: string | undefined;
  paymentMethod?: string | undefined;
  payeeId?: string | undefined;
  startDate?: string | undefined;
  endDate?: string | undefined;
  page?: number | undefined;
  limit?: number | undefined;
}

export interface ExpenseListResult {
  expenses: ExpenseDraft[];
  /**
   * The count that `totalPages` goes with, as opposed to the length of `expenses`: 45 matches at a
   * limit of 20 make 3 pages, the last holding 5.
   */
  total: number;
  page: number;
  limit: number;
  totalPages: number;
  metrics: {
    totalGrossAmount: number;
    totalTaxAmount: number;
    totalGrandTotal: number;
    totalPaidAmount: number;
    totalOutstandingAmount: number;
  };
}

/**
 * `readonly` stops callers from adding to or reordering the lists, but it does not reach into the
 * records, whose fields can still be assigned.
 */
export interface ExpenseSnapshot {
  drafts: readonly ExpenseDraft[];
  categories: readonly ExpenseCategory[];
  recurringConfigs: readonly RecurringExpense[];
  auditLogs: readonly ExpenseAuditLog[];
  payments: readonly ExpensePayment[];
  payables: readonly ExpensePayable[];
  ledgers: readonly ExpenseLedgerEntry[];
  occurrences: readonly RecurringOccurrence[];
  traces: readonly ExpenseCascadeTrace[];
  reversals: readonly ExpenseReversalRecord[];
}
