export interface WhatsAppActor {
  id: string;
  name: string;
  role?: string;
}

export type WhatsAppProvider = "META_CLOUD_API" | "MOCK";

/** A number that a business has connected; its access token lies in the vault, under the reference. */
export interface WhatsAppAccount {
  whatsappAccountId: string;
  businessId: string;
  branchId?: string;
  provider: WhatsAppProvider;
  displayName: string;
  phoneNumber: string;
  /** The provider's ids of the number and of the account. */
  phoneNumberId: string;
  businessAccountId: string;
  /** Only a "CONNECTED" one sends. */
  status: string;
  verificationStatus: "VERIFIED";
  webhookStatus: "ACTIVE";
  qualityRating: "GREEN";
  country: "IN";
  accessTokenReference: string;
  webhookUrl: string;
  isDefault: boolean;
  dailyMessageLimit: number;
  createdAt: string;
  updatedAt: string;
}

export type MessageCategory = "TRANSACTIONAL" | "UTILITY" | "MARKETING";

export interface WhatsAppTemplate {
  templateId: string;
  businessId: string;
  name: string;
  category: MessageCategory;
  language: string;
  /** May hold placeholders such as "{{customer_name}}". */
  body: string;
  variables: readonly string[];
  headerText?: string;
  footerText?: string;
  providerTemplateId: string;
  /** Only an "APPROVED" one is sent. */
  status: string;
  createdAt: string;
  updatedAt: string;
}

/** The document that a message is about. */
export interface MessageContentReference {
  documentType: string;
  documentId: string;
  documentNumber: string;
  amount?: number;
  balance?: number;
  dueDate?: string;
}

export type MessageStatus = "QUEUED" | "SENDING" | "SENT" | "DELIVERED" | "READ" | "FAILED";

export interface WhatsAppMessage {
  messageId: string;
  businessId: string;
  branchId?: string;
  whatsappAccountId: string;
  customerId?: string;
  customerName?: string;
  templateId?: string;
  templateName?: string;
  /** The customer's number; of an inbound message its sender. */
  recipient: string;
  messageType: MessageCategory;
  contentReference?: MessageContentReference;
  providerMessageId?: string;
  direction: "OUTBOUND" | "INBOUND";
  status: MessageStatus;
  /** What was said; it never changes afterwards. */
  renderedBody: string;
  idempotencyKey?: string;
  retryCount: number;
  isManualResend: boolean;
  /** No provider has taken it: it is only on record here. */
  isSimulated?: boolean;
  sentAt?: string;
  deliveredAt?: string;
  readAt?: string;
  failedAt?: string;
  failureReason?: string;
  createdAt: string;
  updatedAt: string;
}

export interface WhatsAppInboundMessage {
  inboundId: string;
  businessId: string;
  customerId?: string;
  senderPhone: string;
  messageText: string;
  providerMessageId: string;
  receivedAt: string;
  autoReplied: false;
}

export type WhatsAppAuditEvent =
  | "WHATSAPP_CONNECTED"
  | "WHATSAPP_DISCONNECTED"
  | "WHATSAPP_ACCOUNT_UPDATED"
  | "TEMPLATE_CREATED"
  | "MESSAGE_SENT"
  | "MESSAGE_FAILED"
  | "MESSAGE_RETRIED"
  | "WEBHOOK_RECEIVED"
  | "OPT_OUT_CHANGED"
  | "OPT_IN_CHANGED"
  | "INBOUND_RECEIVED";

export interface WhatsAppAuditLog {
  logId: string;
  businessId: string;
  branchId?: string;
  actorId: string;
  actorName: string;
  customerId?: string;
  messageId?: string;
  eventType: WhatsAppAuditEvent;
  details: string;
  timestamp: string;
}

export type TemplateVariables = Readonly<Record<string, string | number | null | undefined>>;

export interface WhatsAppSendRequest {
  businessId: string;
  branchId?: string | undefined;
  customerId?: string | undefined;
  recipientPhone: string;
  templateId?: string | undefined;
  variables?: TemplateVariables;
  directText?: string | undefined;
  category?: MessageCategory;
  contentReference?: MessageContentReference;
  idempotencyKey?: string;
  /** Sends again what has gone out already. */
  isManualResend?: boolean;
  actor?: WhatsAppActor;
  whatsappAccountId?: string;
}

export interface WhatsAppMessageResult {
  success: boolean;
  message?: WhatsAppMessage;
  error?: string;
  /** An earlier message was answered instead of a new one. */
  isDuplicate?: boolean;
}

/** A provider's report in one form for all providers. */
export interface WhatsAppWebhookEvent {
  /** "message_delivered", "message_read", "message_failed" or "inbound_message". */
  event: string;
  providerMessageId?: string;
  recipient?: string;
  status?: string;
  timestamp?: string;
  failureReason?: string;
  inboundMessage?: { from: string; text: string; messageId: string; timestamp?: string };
}

export interface WhatsAppOverviewStats {
  totalMessagesToday: number;
  totalSent: number;
  totalDelivered: number;
  totalRead: number;
  totalFailed: number;
  totalOptedIn: number;
  totalOptedOut: number;
  deliveryRatePercent: number;
  readRatePercent: number;
  activeAccountsCount: number;
  approvedTemplatesCount: number;
}

export interface WhatsAppRecords {
  /** In the order in which they were made. */
  accounts: readonly WhatsAppAccount[];
  templates: readonly WhatsAppTemplate[];
  /** These newest first. */
  messages: readonly WhatsAppMessage[];
  inbound: readonly WhatsAppInboundMessage[];
  auditLogs: readonly WhatsAppAuditLog[];
  /** Webhook events that were dealt with. */
  seenEvents: ReadonlySet<string>;
}
