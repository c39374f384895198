import type { RetainedRecords } from "../legal/deletions.ts";

export interface AccountStatusRecord {
  customerId: string;
  status: "ACTIVE" | "DEACTIVATED";
  /** When the customer first asked; a repeated wish renews only `deactivatedAt`. */
  requestedAt?: string;
  deactivatedAt?: string;
  reason?: string;
  feedback?: string;
  reactivatedAt?: string;
}

export interface CustomerAddress {
  id: string;
  customerId: string;
  businessId?: string;
  /** "HOME", "WORK" or "OTHER". */
  label: string;
  customLabel?: string | undefined;
  contactName: string;
  phone: string;
  alternatePhone?: string | undefined;
  addressLine1: string;
  addressLine2?: string | undefined;
  city: string;
  state: string;
  postalCode: string;
  country: string;
  landmark?: string | undefined;
  deliveryInstructions?: string | undefined;
  isDefault: boolean;
  createdAt: string;
  updatedAt: string;
}

type AddressFields = Omit<CustomerAddress, "id" | "customerId" | "businessId" | "createdAt" | "updatedAt">;
export type NewAddress = Pick<
  AddressFields,
  "contactName" | "phone" | "addressLine1" | "city" | "state" | "postalCode"
> &
  Partial<AddressFields>;
export type AddressChanges = Partial<AddressFields>;

export const NOTIFICATION_CHANNELS = ["email", "whatsapp", "sms", "push"] as const;
export type NotificationChannel = (typeof NOTIFICATION_CHANNELS)[number];

export interface NotificationPreference {
  category: string;
  label: string;
  description: string;
  /** It must keep a channel: bills and security notices have to reach the customer. */
  isRequired: boolean;
  channels: Readonly<Record<NotificationChannel, boolean>>;
}

export const DATA_REQUEST_TYPES = [
  "DATA_ACCESS",
  "DATA_CORRECTION",
  "ACCOUNT_DELETION",
  "PERSONAL_DATA_DELETION",
] as const;
export const DATA_REQUEST_DECISIONS = ["UNDER_REVIEW", "COMPLETED", "REJECTED"] as const;

export interface PrivacyDataRequest {
  requestId: string;
  customerId: string;
  customerEmail: string;
  customerName: string;
  businessId?: string | undefined;
  requestType: string;
  status: "REQUESTED" | (typeof DATA_REQUEST_DECISIONS)[number];
  subject: string;
  description: string;
  createdAt: string;
  updatedAt: string;
  retainedRecordsSummary?: RetainedRecords;
  /** The answer that the customer reads. */
  customerResponse?: string;
  /** For staff alone. */
  internalNotes?: string;
  reviewedBy?: string;
  completedAt?: string;
  anonymizedFields?: readonly string[];
  /** The deletion that was filed with it. */
  deletionRequestId?: string | undefined;
}

export const TICKET_STATUSES = ["OPEN", "IN_PROGRESS", "WAITING_FOR_CUSTOMER", "RESOLVED", "CLOSED"] as const;
export const TICKET_PRIORITIES = ["MEDIUM", "HIGH", "URGENT"] as const;
export const TICKET_CATEGORIES = [
  "ORDER_ISSUE",
  "PAYMENT_ISSUE",
  "DELIVERY_ISSUE",
  "REFUND_ISSUE",
  "ACCOUNT_ISSUE",
  "PRIVACY_REQUEST",
  "GENERAL_INQUIRY",
] as const;

export interface TicketMessage {
  messageId: string;
  senderId: string;
  senderName: string;
  senderRole: string;
  message: string;
  timestamp: string;
  attachments?: readonly string[] | undefined;
  /** Never shown to the customer. */
  isInternalNote?: boolean;
}

export interface SupportTicket {
  ticketId: string;
  /** "TKT-2026-48213" */
  ticketNumber: string;
  customerId: string;
  customerName: string;
  customerEmail: string;
  customerPhone?: string | undefined;
  businessId?: string | undefined;
  category: string;
  subject: string;
  description: string;
  priority: (typeof TICKET_PRIORITIES)[number];
  status: (typeof TICKET_STATUSES)[number];
  assignedToId?: string;
  assignedToName?: string;
  createdAt: string;
  updatedAt: string;
  resolvedAt?: string;
  closedAt?: string;
  orderId?: string | undefined;
  canReopen: boolean;
  /** Oldest first. */
  messages: readonly TicketMessage[];
}

export const GRIEVANCE_STATUSES = ["SUBMITTED", "ACKNOWLEDGED", "INVESTIGATING", "RESOLVED", "DISMISSED"] as const;
export const GRIEVANCE_CATEGORIES = [
  "CONSENT_VIOLATION",
  "REFUND_DISPUTE",
  "DATA_PRIVACY_BREACH",
  "DECEPTIVE_PRACTICE",
  "UNRESOLVED_SUPPORT_ESCALATION",
] as const;

export interface GrievanceOfficer {
  name: string;
  email: string;
  phone: string;
  designation: string;
}

export interface Grievance {
  grievanceId: string;
  /** "GRV-2026-31007" */
  referenceNumber: string;
  customerId: string;
  customerName: string;
  customerEmail: string;
  customerPhone?: string | undefined;
  businessId?: string | undefined;
  category: string;
  subject: string;
  description: string;
  linkedSupportTicketId?: string | undefined;
  status: (typeof GRIEVANCE_STATUSES)[number];
  submittedAt: string;
  acknowledgedAt?: string;
  /** Fifteen days after the filing. */
  resolutionDeadline?: string;
  resolvedAt?: string;
  /** The written finding. */
  resolutionSummary?: string;
  grievanceOfficer: GrievanceOfficer;
  internalNotes?: string;
}
