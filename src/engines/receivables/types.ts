/*
 * Describes the data that passes between dues, collections, reminders, risk and reports; it holds
 * types alone, so nothing here runs. Receivable is the centre: aging amounts, risk profiles and
 * statements are figured from receivables, and payment allocations point back at them by id. A
 * collection goes in as a CollectionRequest and comes out as a CollectionResult, whose success
 * flag tells the two outcomes apart. Notes and promises share one base and have separate input
 * types. Moments are kept as strings, except in PeriodWindow, which holds Date objects.
 */
import type { WrittenRecord } from "../../utils/books/records.ts";
import type { Customer, CustomerLedgerEntry } from "../../utils/customerEngine/index.ts";

/** Who works; the role decides what the person may do with dues. */
export interface ReceivablesActor {
  id: string;
  name: string;
  /**
   * May be missing, so a check of rights also has to settle what somebody without a role may do.
   */
  role?: string;
}

/**
 * An invoice has one of these at a time. Reminders are refused for PAID and VOIDED by name, and
 * the lists of overdue invoices take OVERDUE alone, so a new status needs a look at both.
 */
export type ReceivableStatus = "VOIDED" | "PAID" | "OVERDUE" | "PARTIAL" | "OPEN";
/**
 * The same six steps as the fields of AgingAmounts under other names: 31_60 here is days31_60
 * there. A new step has to go into both.
 */
export type AgingBucket = "CURRENT" | "1_30" | "31_60" | "61_90" | "91_180" | "180_PLUS";

/** What an invoice still brings in. Nobody edits it: it follows from the sale, its payments and the clock. */
export interface Receivable {
  id: string;
  businessId: string;
  customerId: string;
  customerName: string;
  customerCode: string;
  invoiceId: string;
  invoiceNumber: string;
  saleId: string;
  invoiceDate: string;
  dueDate: string;
  originalAmount: number;
  paidAmount: number;
  outstandingAmount: number;
  status: ReceivableStatus;
  /** 0 unless a balance is past its due date; a few hours late is one day. */
  daysOverdue: number;
  agingBucket: AgingBucket;
  createdAt: string;
  /** When its figures last changed. */
  updatedAt: string;
}

/** Amounts by how long they are overdue. */
export interface AgingAmounts {
  /**
   * Not late. The other fields go by days past the due date. The labels in agingNames are keyed by
   * these fields, so a field added here does not compile until it has a label there.
   */
  current: number;
  days1_30: number;
  days31_60: number;
  days61_90: number;
  days91_180: number;
  days180Plus: number;
}

/**
 * The six amounts lie directly on the object, beside the totals, and not in a nested breakdown as
 * in ReceivablesSummary.
 */
export interface CustomerAgingSummary extends AgingAmounts {
  customerId: string;
  customerName: string;
  customerCode: string;
  creditLimit: number;
  totalOutstanding: number;
  totalInvoicesCount: number;
  overdueInvoicesCount: number;
}

export interface ReceivablesSummary {
  totalReceivables: number;
  totalPaid: number;
  totalOutstanding: number;
  totalOverdue: number;
  openInvoicesCount: number;
  overdueInvoicesCount: number;
  paidInvoicesCount: number;
  agingBreakdown: AgingAmounts;
}

export interface ReceivablesQuery {
  businessId: string;
  customerId?: string;
  status?: ReceivableStatus | "ALL";
  agingBucket?: AgingBucket | "ALL";
  search?: string;
  startDate?: string;
  endDate?: string;
  /**
   * The odd string & {} accepts any text and still lets editors suggest the four named fields; a
   * plain string would swallow them.
   */
  sortBy?: "dueDate" | "invoiceDate" | "outstandingAmount" | "customerName" | (string & {});
  sortOrder?: "asc" | "desc";
}

/** The part of a collected payment that went to one invoice. */
export interface PaymentAllocation extends WrittenRecord {
  paymentId: string;
  customerId: string;
  invoiceId: string;
  invoiceNumber: string;
  /**
   * The receivable that was paid, kept beside the invoice's own id and number.
   */
  receivableId: string;
  allocatedAmount: number;
}

/** The part of a payment that an invoice gets. */
export interface Share {
  receivable: Receivable;
  amount: number;
}

export interface PaymentCollection extends WrittenRecord {
  customerId: string;
  customerName: string;
  customerCode: string;
  /**
   * The whole sum received. Of 1000 with 700 and 200 allocated, 100 is left as unallocatedAmount.
   */
  amount: number;
  paymentMethod: string;
  referenceNumber?: string;
  notes?: string;
  paymentDate: string;
  allocations: readonly PaymentAllocation[];
  /** What no invoice needed: it stays on the customer's account. */
  unallocatedAmount: number;
  idempotencyKey?: string;
}

/**
 * What a caller hands in to book a payment. The customer's name and code are not part of it,
 * though the stored PaymentCollection carries both.
 */
export interface CollectionRequest {
  businessId: string;
  customerId: string;
  paymentMethod: string;
  amount: number;
  paymentDate?: string;
  referenceNumber?: string;
  notes?: string;
  idempotencyKey?: string;
  /** Without it the oldest invoices are paid first. */
  allocations?: readonly { invoiceId: string; amount: number }[];
  actorUser: ReceivablesActor;
  /** Lets a check see that a failure at any step leaves nothing behind. */
  forceFailStepForRollbackTest?:
    | "AFTER_PAYMENT_CREATE"
    | "AFTER_FIN_MOVEMENT_CREATE"
    | "AFTER_LEDGER_POST"
    | "AFTER_ALLOCATION_POST"
    | "AFTER_RECEIVABLE_UPDATE";
}

export interface CollectionSuccess {
  /**
   * The literal true, against false in CollectionFailure, lets the compiler narrow a
   * CollectionResult: after a test of success, paymentId or errorCode can be read without a cast.
   */
  success: true;
  message: string;
  paymentId: string;
  payment: PaymentCollection;
  allocationsCount: number;
  ledgerEntryId: string;
  financialMovementId: string;
  /**
   * Optional, so a missing flag has to be read like false.
   */
  isIdempotentReplay?: boolean;
}

export type CollectionErrorCode =
  | "RBAC_FORBIDDEN"
  | "AMOUNT_NON_POSITIVE"
  | "TENANT_MISMATCH"
  | "CUSTOMER_NOT_ACTIVE"
  | "INVALID_ALLOCATION_TARGET"
  | "ALLOCATION_EXCEEDS_OUTSTANDING"
  | "ALLOCATION_OVERFLOW"
  | "TOTAL_OVERPAYMENT"
  | "TRANSACTION_ROLLBACK";

export interface CollectionFailure {
  success: false;
  message: string;
  error: string;
  /**
   * For code to branch on; message and error are free text.
   */
  errorCode: CollectionErrorCode;
}

export type CollectionResult = CollectionSuccess | CollectionFailure;

/**
 * Unlike CollectionResult this is no union: success is a plain boolean, so the compiler does not
 * promise an error text when it is false.
 */
export interface MessageResult {
  success: boolean;
  message: string;
  error?: string;
}

export type CollectionActionType =
  "CALL" | "WHATSAPP" | "VISIT" | "EMAIL" | "REMINDER" | "PROMISE_TO_PAY" | "PAYMENT_COMMITMENT" | "OTHER";

/**
 * Common base of CollectionNote and PromiseToPay, not exported; a field changed here changes both.
 * Without an invoiceId the entry belongs to the customer and to no particular bill.
 */
interface FollowUp extends WrittenRecord {
  customerId: string;
  customerName: string;
  customerCode: string;
  invoiceId?: string;
  invoiceNumber?: string;
  idempotencyKey?: string;
  updatedAt: string;
}

export interface CollectionNote extends FollowUp {
  note: string;
  actionType: CollectionActionType;
  followUpDate?: string;
  amountMentioned?: number;
}

export interface PromiseToPay extends FollowUp {
  promisedAmount: number;
  promiseDate: string;
  notes?: string;
  /** PENDING at first; then what became of it, such as KEPT or BROKEN. */
  status: string;
  /**
   * This and the payment id are optional because a promise starts out unresolved.
   */
  resolvedAt?: string;
  resolvedPaymentId?: string;
}

/**
 * Carries just the customer's id, while the stored CollectionNote also has his name and code;
 * whoever saves it has to look those up.
 */
export interface CollectionNoteInput {
  customerId: string;
  invoiceId?: string;
  note: string;
  actionType: CollectionActionType;
  followUpDate?: string;
  amountMentioned?: number;
  idempotencyKey?: string;
  actorUser: ReceivablesActor;
}

export interface PromiseInput {
  customerId: string;
  invoiceId?: string;
  promisedAmount: number;
  promiseDate: string;
  notes?: string;
  idempotencyKey?: string;
  actorUser: ReceivablesActor;
}

export interface ReminderTemplate {
  id: string;
  title: string;
  category: string;
  /**
   * May hold {{customerName}}, {{invoiceNumber}}, {{outstandingAmount}}, {{dueDate}} and
   * {{businessName}}, written without spaces inside the braces; renderReminderTemplate leaves
   * anything else as it is.
   */
  bodyTemplate: string;
}

/**
 * The field names are also the placeholder names. A field added here reaches no message until
 * renderReminderTemplate puts it into its table.
 */
export interface ReminderFields {
  customerName: string;
  invoiceNumber?: string;
  outstandingAmount: number;
  dueDate?: string;
  businessName: string;
}

export interface DunningStage {
  stageNumber: number;
  name: string;
  /** Days from the due date: before it when negative. */
  daysOffset: number;
  channel: "WHATSAPP" | "EMAIL" | "SMS";
  /**
   * Id of a ReminderTemplate. It is a plain string, so the compiler does not notice an id that no
   * template has.
   */
  templateId: string;
  enabled: boolean;
  priority: PriorityLevel;
}

/**
 * The two scales share their lower three steps and differ at the top, CRITICAL against URGENT, so
 * a value of one cannot simply stand in for the other.
 */
export type RiskLevel = "LOW" | "MEDIUM" | "HIGH" | "CRITICAL";
export type PriorityLevel = "LOW" | "MEDIUM" | "HIGH" | "URGENT";

export interface CustomerRiskProfile {
  customerId: string;
  customerName: string;
  customerCode: string;
  mobile: string;
  outstandingAmount: number;
  /**
   * The late part of outstandingAmount, not an addition to it.
   */
  overdueAmount: number;
  overdueInvoiceCount: number;
  totalInvoiceCount: number;
  creditLimit: number;
  /**
   * In percent, and above 100 when the limit is exceeded; 100 if something is owed and there is no
   * limit.
   */
  creditUtilizationPct: number;
  daysOverdueMax: number;
  riskLevel: RiskLevel;
  riskScore: number;
  /**
   * At most four, one for each topic in riskSigns, and empty when the score is 0.
   */
  riskReasons: string[];
  priorityLevel: PriorityLevel;
  priorityScore: number;
}

/**
 * A risk profile without its score, reasons and invoice total, joined by what a caller needs: the
 * promise still pending and the follow-up dates.
 */
export interface CollectionQueueEntry
  extends Omit<CustomerRiskProfile, "totalInvoiceCount" | "riskScore" | "riskReasons"> {
  id: string;
  oldestDueDate?: string;
  pendingPromise?: PromiseToPay;
  lastFollowUpDate?: string;
  nextFollowUpDate?: string;
  activeInvoicesCount: number;
}

export interface CustomerStatement {
  customer: Customer;
  periodStart: string;
  periodEnd: string;
  openingBalance: number;
  totalDebits: number;
  totalCredits: number;
  closingBalance: number;
  agingSummary: CustomerAgingSummary;
  entries: CustomerLedgerEntry[];
}

export type ReceivablesPeriod =
  "TODAY" | "THIS_WEEK" | "THIS_MONTH" | "LAST_MONTH" | "THIS_QUARTER" | "THIS_YEAR" | "LAST_YEAR" | "CUSTOM";

export interface PeriodWindow {
  start: Date;
  end: Date;
  days: number;
}

export interface AgingShare {
  amount: number;
  invoiceCount: number;
  customerCount: number;
  percentageShare: number;
}

/**
 * Shares and plain totals lie on one object, so a loop over all its keys would meet numbers among
 * the shares. exportAgingReportCsv goes by the keys of agingNames for that reason.
 */
export type AgingDistribution = Record<keyof AgingAmounts, AgingShare> & {
  totalOutstanding: number;
  totalInvoicesCount: number;
};

export interface CollectionsAnalytics {
  period: ReceivablesPeriod;
  startDate: string;
  endDate: string;
  totalReceivables: number;
  totalCreditSales: number;
  totalCollected: number;
  totalOutstanding: number;
  totalOverdue: number;
  totalCurrent: number;
  collectionRate: number;
  averageOutstanding: number;
  averageCollectionAmount: number;
  dso: number;
  overdueRate: number;
  partialPaymentRate: number;
  averageDaysToCollect: number;
  invoiceCounts: { total: number; open: number; partial: number; paid: number; overdue: number };
  agingDistribution: AgingDistribution;
}

export interface CollectionTrendPoint {
  date: string;
  label: string;
  collectedAmount: number;
  invoiceAmount: number;
  outstandingAmount: number;
  collectionRate: number;
}

export interface OutstandingTrendPoint {
  date: string;
  label: string;
  openingOutstanding: number;
  newCreditSales: number;
  collections: number;
  adjustments: number;
  closingOutstanding: number;
}

/**
 * Holds both periods in full beside the differences, so a reader can show the figures that a
 * change comes from.
 */
export interface PeriodComparison {
  current: CollectionsAnalytics;
  previous: CollectionsAnalytics;
  changes: {
    collectionsChange: number;
    collectionsPctChange: number;
    outstandingChange: number;
    outstandingPctChange: number;
    overdueChange: number;
    overduePctChange: number;
    collectionRateChange: number;
    dsoChange: number;
  };
}

export interface CollectionForecast {
  expectedCollections7Days: number;
  expectedCollections30Days: number;
  expectedOutstanding30Days: number;
  confidenceScore: number;
  /**
   * The literal true: a forecast cannot be built without being marked as an estimate.
   */
  isEstimate: true;
}

export interface OverdueInvoice extends Receivable {
  /** The customer's. */
  riskLevel: RiskLevel;
}
