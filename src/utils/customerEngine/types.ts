/*
 * Declares the shapes that the customer register and its ledger exchange, most of them extending
 * or renaming the general party types. Input for a new customer builds on the changes allowed to
 * an existing one, so both pass through the same detail fields. A ledger posting is what a caller
 * hands in, and the ledger entry is the completed record made from it. Operations that can be
 * refused answer with a union, to be told apart by its success field before anything else is read.
 */
import type { Refusal } from "../../shared/refused.ts";
import type {
  Party,
  PartyActor,
  PartyAuditLog,
  PartyDetails,
  PartyGroup,
  PartyLedgerEntry,
  PartyMetrics,
  PartyType,
} from "../parties/types.ts";

export type CustomerActor = PartyActor;
export type CustomerGroup = PartyGroup;
export type OpeningBalanceType = "RECEIVABLE" | "ADVANCE";
export type WhatsAppOptIn = "OPTED_IN" | "OPTED_OUT";

export interface Customer extends Party {
  customerCode: string;
  customerType: PartyType;
  openingBalanceType: OpeningBalanceType;
  totalReceivable: number;
  whatsappNumber?: string;
  /**
   * The present answer. Both dates below can be filled at once, since a switch sets one and leaves
   * the other, so a date alone does not tell whether consent holds.
   */
  whatsappOptIn?: WhatsAppOptIn;
  whatsappOptInAt?: string;
  whatsappOptOutAt?: string;
  whatsappSource?: string;
}

export type CustomerEntryType =
  | "OPENING_BALANCE"
  | "INVOICE"
  | "PAYMENT"
  | "RECEIPT"
  | "ADJUSTMENT_DEBIT"
  | "ADJUSTMENT_CREDIT"
  | "REVERSAL"
  | "CREDIT_NOTE";

export type CustomerReferenceType =
  "OPENING" | "POS_SALE" | "SALES_INVOICE" | "PAYMENT_RECEIPT" | "MANUAL_ADJUSTMENT" | "REVERSAL";

/** A debit raises what the customer owes, a credit lowers it. */
export interface CustomerLedgerEntry extends PartyLedgerEntry {
  customerId: string;
  customerCode: string;
  customerName: string;
  entryType: CustomerEntryType;
  referenceType: CustomerReferenceType;
  /** The entry that this one undoes. */
  reversesEntryId?: string;
}

/**
 * A change of WhatsApp consent made through updateCustomer is logged as "CUSTOMER_UPDATED"; it has
 * no action of its own.
 */
export type CustomerAuditAction =
  | "GROUP_CREATED"
  | "GROUP_UPDATED"
  | "CUSTOMER_CREATED"
  | "CUSTOMER_UPDATED"
  | "CREDIT_LIMIT_CHANGED"
  | "CUSTOMER_ARCHIVED"
  | "CUSTOMER_RESTORED"
  | "LEDGER_ADJUSTMENT";

export interface CustomerAuditLog extends PartyAuditLog {
  action: CustomerAuditAction;
  /**
   * Optional because an entry about a group concerns no single customer.
   */
  customerId?: string;
  customerCode?: string;
}

export interface CustomerChanges extends PartyDetails {
  customerType?: PartyType;
  whatsappNumber?: string;
  whatsappOptIn?: WhatsAppOptIn;
}

export interface CustomerInput extends CustomerChanges {
  name: string;
  mobile: string;
  /**
   * Taken without its sign; the type below decides whether it is owed or paid ahead, and
   * "RECEIVABLE" holds if none is given.
   */
  openingBalance?: number | string;
  openingBalanceType?: OpeningBalanceType;
  /**
   * Trimmed and upper-cased before use; if blank, a code is generated.
   */
  customCustomerCode?: string;
  /** He is known already as somebody of his own: only one with both his name and his mobile is he. */
  mayShare?: boolean;
}

export type CustomerOutcome = { success: true; customer: Customer } | Refusal;

export interface CustomerQuery {
  businessId: string;
  search?: string;
  groupId?: string;
  customerType?: PartyType | "ALL";
  /** "ALL" leaves out the archived ones. */
  status?: "ACTIVE" | "ARCHIVED" | "ALL";
  /**
   * "WITH_OUTSTANDING" covers advances as well as debts: any net balance but zero.
   */
  creditStatus?: "ALL" | "WITH_CREDIT_LIMIT" | "CREDIT_EXCEEDED" | "WITH_OUTSTANDING";
  sortBy?: keyof Customer;
  sortOrder?: "asc" | "desc";
  page?: number;
  limit?: number;
}

export interface CustomerMetrics extends PartyMetrics {
  /**
   * Counts everyone not archived, whatever the query filtered; the number of matches is the total
   * of the result.
   */
  totalCustomers: number;
  activeCustomers: number;
  totalReceivable: number;
}

export interface CustomerQueryResult {
  customers: Customer[];
  total: number;
  page: number;
  totalPages: number;
  metrics: CustomerMetrics;
}

export interface CustomerMergePreview {
  canMerge: boolean;
  summary: string;
  totalHistoryEntries: number;
}

/**
 * Each list may be missing, so a partial snapshot can be restored; an export always fills all
 * four.
 */
export interface CustomerSnapshot {
  customers?: readonly Customer[];
  groups?: readonly CustomerGroup[];
  ledgers?: readonly CustomerLedgerEntry[];
  auditLogs?: readonly CustomerAuditLog[];
}

/**
 * Both sides must be given, the unused one as zero. The other optional fields get defaults on
 * posting or stay absent, and a missing entryType follows from the debit: above zero it is
 * "INVOICE", else "PAYMENT".
 */
export interface CustomerLedgerPosting {
  customerId: string;
  debit: number;
  credit: number;
  id?: string;
  entryDate?: string;
  entryType?: CustomerEntryType;
  referenceType?: CustomerReferenceType;
  referenceId?: string;
  description?: string;
  reversesEntryId?: string;
  createdByUserId?: string;
  createdByUserName?: string;
}

export interface CustomerBalance {
  totalReceivable: number;
  totalAdvance: number;
  /**
   * Signed: above zero the customer owes, below zero he has paid ahead.
   */
  netOutstanding: number;
}
