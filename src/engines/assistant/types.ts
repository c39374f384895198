import type { PeriodPreset } from "../reports/periods.ts";

/** What a question is about. */
export type AiIntent =
  | "SALES_QUERY"
  | "PURCHASE_QUERY"
  | "PROFIT_QUERY"
  | "EXPENSE_QUERY"
  | "INVENTORY_QUERY"
  | "RECEIVABLE_QUERY"
  | "PAYABLE_QUERY"
  | "CUSTOMER_QUERY"
  | "SUPPLIER_QUERY"
  | "CASH_FLOW_QUERY"
  | "BUSINESS_HEALTH_QUERY"
  | "ANOMALY_QUERY"
  | "FORECAST_QUERY"
  | "GST_QUERY"
  | "BRANCH_QUERY"
  | "ONLINE_STORE_QUERY"
  | "RESTAURANT_QUERY"
  | "SAFE_ACTION_REQUEST"
  | "GENERAL_BUSINESS_QUERY"
  | "UNKNOWN_QUERY";

export interface AiClassification {
  intent: AiIntent;
  periodPreset: PeriodPreset;
  detectedAction?: AiActionType;
  /** Days that were named and that nobody here can look up: "parso". */
  unreadPeriod?: string;
}

/** Who asks, about which business and which days. */
export interface AiRequestContext {
  businessId: string;
  userId: string;
  /** A role code, such as `CLIENT_ADMIN` or `CASHIER`. */
  userRole: string;
  /** Keys such as `reports.view`; `*` stands for all. */
  permissions: readonly string[];
  /** Absent, or `ALL_BRANCHES`, for the whole business. */
  branchId?: string | undefined;
  periodPreset?: PeriodPreset | undefined;
  startDate?: string | undefined;
  endDate?: string | undefined;
}

/** Where a figure comes from. */
export interface AiSourceRef {
  sourceEngine: string;
  sourceMetric: string;
  periodLabel: string;
  branchId?: string | undefined;
  timestamp: string;
  /** The report that has the same figures. */
  reportLink?: string | undefined;
}

/** All that an answer may quote. */
export interface AiDataContext {
  businessId: string;
  businessName: string;
  branchId?: string | undefined;
  branchName: string;
  industryType: string;
  periodLabel: string;
  hasAccess: boolean;
  accessDeniedReason?: string;
  /** Its fields depend on the intent. */
  metrics: Readonly<Record<string, unknown>>;
  sources: readonly AiSourceRef[];
}

export type AiBlockedActionType =
  | "DELETE_INVOICE"
  | "TRANSFER_FUNDS"
  | "MODIFY_LEDGER"
  | "ADJUST_STOCK"
  | "CHANGE_PRICE"
  | "UPDATE_GST_RATES"
  | "MODIFY_PERMISSIONS"
  | "AUTONOMOUS_PAYMENT";

export type AiActionType =
  | "NAVIGATE_TO_REPORT"
  | "VIEW_CUSTOMER_RECEIVABLE"
  | "VIEW_LOW_STOCK_ITEMS"
  | "DRAFT_WHATSAPP_REMINDER"
  | "CREATE_TASK"
  | AiBlockedActionType;

type Fields = Readonly<Record<string, unknown>>;

export interface AiActionProposal {
  actionId: string;
  actionType: AiActionType | (string & {});
  title: string;
  description: string;
  requiredPermission: string;
  targetEntityId?: string;
  targetEntityType?: "CUSTOMER";
  /** What carrying it out needs. */
  parameters: Fields;
  /** What the person sees before saying yes. */
  previewData: Fields;
  isDangerous: boolean;
  confirmationRequired: boolean;
  status: "PROPOSED" | "REJECTED" | "EXECUTED" | "FAILED";
  executionResult?: AiActionResult;
}

export interface AiActionResult {
  success: boolean;
  message: string;
  /** The view or report that opens next. */
  targetRoute?: string;
  details?: Fields;
}

export interface AiAuditEntry {
  id: string;
  businessId: string;
  userId: string;
  userRole: string;
  branchId?: string | undefined;
  intent: AiIntent;
  queryText: string;
  actionType?: string | undefined;
  actionStatus?: string | undefined;
  sourceDataRef?: string | undefined;
  sanitizedResponseLength: number;
  hasConfirmation: boolean;
  isBlocked: boolean;
  blockReason?: string | undefined;
  timestamp: string;
}

export interface AiRateLimitState {
  requestsThisMinute: number;
  requestsToday: number;
  maxRequestsPerMinute: number;
  maxRequestsPerDay: number;
  lastRequestTimestamp: number;
  isThrottled: boolean;
}

export interface AiMessage {
  id: string;
  role: "user" | "assistant";
  /** Lines; two stars on each side stand for bold, one for italics. */
  content: string;
  timestamp: string;
  intent?: AiIntent;
  sources?: readonly AiSourceRef[];
  suggestedQuestions?: readonly string[];
  actionProposal?: AiActionProposal | undefined;
  metrics?: Fields;
  periodLabel?: string;
  branchLabel?: string;
  /** False for a question that tried to give orders. */
  isSafe: boolean;
}

export interface AiConversation {
  id: string;
  businessId: string;
  userId: string;
  branchId?: string | undefined;
  title: string;
  /** Oldest first. */
  messages: readonly AiMessage[];
  lastIntent?: AiIntent | undefined;
  /** The days of the last answer, for "and which products?". */
  lastPeriod?: PeriodPreset | undefined;
  createdAt: string;
  updatedAt: string;
}

export interface AiProviderReply {
  content: string;
  suggestedQuestions: readonly string[];
  actionProposal?: AiActionProposal | undefined;
}

/** Who puts an answer into words. */
export interface AiResponseProvider {
  type: string;
  name: string;
  generateResponse(
    query: string,
    context: AiDataContext,
    intent: AiIntent,
    history: readonly AiMessage[],
  ): Promise<AiProviderReply>;
}

export interface AiSendResult {
  success: boolean;
  message: AiMessage;
  rateLimitState: AiRateLimitState;
  auditId: string;
  error?: "RATE_LIMIT_EXCEEDED";
}
