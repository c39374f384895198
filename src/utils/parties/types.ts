/** What customers and suppliers have in common: who they are, where they are filed, what was booked and who did it. */
import type { AuditRecord, WrittenRecord } from "../books/records.ts";

/** Who changes a register; the name goes into its log and ledger. */
export interface PartyActor {
  id: string;
  name: string;
}

export type TaxRegistrationType =
  "UNREGISTERED" | "REGISTERED_REGULAR" | "REGISTERED_COMPOSITION" | "CONSUMER" | "OVERSEAS" | "SPECIAL_ECONOMIC_ZONE";

export type PartyType = "INDIVIDUAL" | "BUSINESS";
export type PartyStatus = "ACTIVE" | "ARCHIVED";

export interface Party {
  id: string;
  businessId: string;
  name: string;
  companyName: string;
  groupId: string;
  /** As it read when the group was set; renaming a group changes no party. */
  groupName: string;
  mobile: string;
  alternateMobile: string;
  email: string;
  contactPerson: string;
  address: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
  gstin: string;
  taxRegistrationType: TaxRegistrationType;
  /** In rupees; 0 sets no limit. */
  creditLimit: number;
  creditDays: number;
  openingBalance: number;
  /** What is owed, from the ledger; below zero when paid in advance. */
  netOutstanding: number;
  totalAdvance: number;
  status: PartyStatus;
  notes: string;
  createdAt: string;
  updatedAt: string;
}

export interface PartyGroup {
  id: string;
  businessId: string;
  name: string;
  description: string;
  status: "ACTIVE";
  createdAt: string;
  updatedAt: string;
}

/** One line of a khata. It is never changed or taken out: a mistake is undone by a line of its own. */
export interface PartyLedgerEntry extends WrittenRecord {
  /** When it counts from; a ledger is listed by it. */
  entryDate: string;
  referenceId: string;
  debit: number;
  credit: number;
  /** What was owed right after this entry, when it was posted. */
  runningBalance: number;
  description: string;
}

export interface PartyAuditLog extends AuditRecord {
  action: string;
}

/** The person's details as a form sends them; amounts may be typed texts. */
export interface PartyDetails {
  name?: string;
  companyName?: string;
  groupId?: string;
  mobile?: string;
  alternateMobile?: string;
  email?: string;
  contactPerson?: string;
  address?: string;
  city?: string;
  state?: string;
  postalCode?: string;
  country?: string;
  gstin?: string;
  taxRegistrationType?: TaxRegistrationType;
  creditLimit?: number | string;
  creditDays?: number | string;
  notes?: string;
}

export interface PartyMetrics {
  totalAdvance: number;
  totalNetOutstanding: number;
  creditExceededCount: number;
}
