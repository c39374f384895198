/*
 * Declares the shapes that pass between the supplier master, its ledger, and the import and export
 * of lists. Records, logs and ledger entries extend the general party types, adding the supplier's
 * code and the payable side. Inputs and changes come in loosely, with amounts as numbers or typed
 * text, and leave as a Supplier or a Refusal. There is no code here that runs, so the rules on
 * signs and empty values are kept by the functions that use these types.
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
} from "../../utils/parties/types.ts";

export type SupplierActor = PartyActor;
export type SupplierGroup = PartyGroup;
export type SupplierOpeningType = "PAYABLE" | "ADVANCE";

/**
 * Balances are held twice over, as a signed net and as the payable and advance parts derived from
 * it, so they have to be set together, as totalsOf does.
 */
export interface Supplier extends Party {
  supplierCode: string;
  supplierType: PartyType;
  /**
   * Gives the opening balance its direction, since the amount itself is entered without a sign:
   * PAYABLE is owed to the supplier, ADVANCE was paid ahead.
   */
  openingBalanceType: SupplierOpeningType;
  totalPayable: number;
  /** The customer record of the same party; the two ledgers stay apart. */
  linkedCustomerId?: string;
}

export type SupplierLedgerEntryType =
  | "OPENING_BALANCE"
  | "PURCHASE_INVOICE"
  | "SUPPLIER_PAYMENT"
  | "PURCHASE_RETURN"
  | "REVERSAL"
  | "ADJUSTMENT_CREDIT"
  | "ADJUSTMENT_DEBIT";

export type SupplierLedgerReferenceType =
  "OPENING" | "PURCHASE_INVOICE" | "SUPPLIER_PAYMENT" | "PURCHASE_RETURN" | "REVERSAL" | "MANUAL_ADJUSTMENT";

/** A credit raises what the shop owes the supplier, a debit lowers it. */
export interface SupplierLedgerEntry extends PartyLedgerEntry {
  supplierId: string;
  supplierCode: string;
  supplierName: string;
  entryType: SupplierLedgerEntryType;
  referenceType: SupplierLedgerReferenceType;
}

/**
 * What a caller states about a movement. The supplier's name and code and the running balance are
 * absent, as they belong to the entry that results.
 */
export interface SupplierLedgerPosting {
  supplierId: string;
  entryType: SupplierLedgerEntryType;
  referenceType: SupplierLedgerReferenceType;
  referenceId: string;
  /**
   * An amount below zero counts as 0, and a posting with nothing left on either side is refused.
   */
  debit: number;
  credit: number;
  description: string;
  /** YYYY-MM-DD; today unless given. */
  entryDate?: string;
}

export type SupplierAuditAction =
  | "GROUP_CREATED"
  | "GROUP_UPDATED"
  | "SUPPLIER_CREATED"
  | "OPENING_BALANCE_RECORDED"
  | "SUPPLIER_UPDATED"
  | "CREDIT_LIMIT_CHANGED"
  | "SUPPLIER_ARCHIVED"
  | "SUPPLIER_RESTORED"
  | "LEDGER_ADJUSTMENT"
  | "SUPPLIER_EXPORTED"
  | "SUPPLIER_IMPORTED";

/**
 * The supplier fields are optional because deeds on groups or whole lists are logged here too.
 */
export interface SupplierAuditLog extends PartyAuditLog {
  action: SupplierAuditAction;
  supplierId?: string;
  supplierCode?: string;
}

/**
 * An absent field means no change. Code, opening balance and its type can only be given on
 * creation, in SupplierInput.
 */
export interface SupplierChanges extends PartyDetails {
  supplierType?: PartyType;
  linkedCustomerId?: string;
}

export interface SupplierInput extends SupplierChanges {
  name: string;
  mobile: string;
  /**
   * Text is accepted as typed, grouping commas included: "1,00,000" is read as 100,000.
   */
  openingBalance?: number | string;
  openingBalanceType?: SupplierOpeningType;
  customSupplierCode?: string;
  /** He is known already as somebody of his own: only one with both his name and his mobile is he. */
  mayShare?: boolean;
}

/**
 * Check success first; only then does the compiler allow access to the supplier, or to the error
 * of a refusal.
 */
export type SupplierOutcome = { success: true; supplier: Supplier } | Refusal;
export type SupplierDone = { success: true } | Refusal;

/**
 * Only the business is required. Left at that, the query lists ACTIVE suppliers of any group, type
 * and credit status.
 */
export interface SupplierQuery {
  businessId: string;
  search?: string;
  groupId?: string;
  supplierType?: PartyType | "ALL";
  status?: "ACTIVE" | "ARCHIVED" | "ALL";
  creditStatus?: "ALL" | "WITH_CREDIT_LIMIT" | "CREDIT_EXCEEDED" | "WITH_PAYABLE";
  sortBy?: keyof Supplier;
  sortOrder?: "asc" | "desc";
  page?: number;
  limit?: number;
}

export interface SupplierMetrics extends PartyMetrics {
  totalSuppliers: number;
  activeSuppliers: number;
  totalPayable: number;
}

/**
 * The total and the pages follow the filters of the query, while the metrics describe the whole
 * business.
 */
export interface SupplierQueryResult {
  suppliers: Supplier[];
  total: number;
  page: number;
  totalPages: number;
  metrics: SupplierMetrics;
}

/**
 * Each detail may be missing or blank, as in a form half filled in, and is then not compared.
 */
export interface SupplierProbe {
  mobile?: string;
  email?: string;
  gstin?: string;
  companyName?: string;
  name?: string;
  excludeSupplierId?: string;
}

export interface SupplierDuplicateMatch {
  supplier: Supplier;
  matchReasons: string[];
}

export interface SupplierSnapshot {
  suppliers?: readonly Supplier[];
  groups?: readonly SupplierGroup[];
  ledgers?: readonly SupplierLedgerEntry[];
  auditLogs?: readonly SupplierAuditLog[];
}

/**
 * The net equals payable less advance, and at least one of those two is zero.
 */
export interface SupplierBalance {
  totalPayable: number;
  totalAdvance: number;
  netOutstanding: number;
}

/** One line of a list to be taken over, as typed. */
export interface SupplierImportRow {
  name: string;
  companyName?: string;
  supplierType?: string;
  groupId?: string;
  mobile: string;
  email?: string;
  gstin?: string;
  creditLimit?: number | string;
  creditDays?: number | string;
  openingBalance?: number | string;
  openingBalanceType?: string;
  /** Why the line cannot be read. */
  fault?: string;
}

/**
 * Success does not mean that each line was taken: a list with two good lines and four refused ones
 * reports true, a count of 2 and four errors.
 */
export interface SupplierImportResult {
  success: boolean;
  importedCount: number;
  errors: string[];
}
