/** What the hub knows of outside services and of a business's connections to them. */

export type ProviderCategory = "GOOGLE" | "CALENDAR" | "COMMUNICATION" | "PAYMENT" | "COMMERCE" | "AI";
export type IntegrationAuthType = "OAUTH2" | "BEARER_TOKEN" | "HMAC_WEBHOOK" | "API_KEY";

export interface IntegrationScope {
  id: string;
  name: string;
  description: string;
  category: string;
  isSensitive: boolean;
  isDefault: boolean;
}

export interface IntegrationAction {
  id: string;
  name: string;
  description: string;
  direction: "INBOUND" | "OUTBOUND";
  requiresUserConfirmation: boolean;
  financialImpact: "NONE" | "READ_ONLY" | "REVENUE" | "STOCK_MOVEMENT" | "PAYMENT";
}

export interface IntegrationProvider {
  providerId: string;
  name: string;
  category: ProviderCategory;
  description: string;
  iconName: string;
  authType: IntegrationAuthType;
  /** Whose consent page opens, where there is one. */
  oauthProvider?: "GOOGLE" | "SHOPIFY";
  status: "IMPLEMENTED" | "CONFIGURATION_REQUIRED" | "MOCK";
  isTwoWaySyncSupported: boolean;
  supportedScopes: readonly IntegrationScope[];
  supportedActions: readonly IntegrationAction[];
  configurationRequirements: { envVariables: readonly string[]; documentationUrl?: string; instructions: string };
  supportedEntities: readonly string[];
}

/** Says that there is a credential; the tokens themselves stay in the vault. */
export interface CredentialRef {
  refId: string;
  vaultKey: string;
  authType: IntegrationAuthType;
  tokenType?: "Bearer";
  issuedAt: string;
  expiresAt?: string;
  hasRefreshToken: boolean;
  /**
   * The type allows only true here, so a reference that leaves the mark out or sets it to false
   * does not compile.
   */
  isRedacted: true;
}

export interface IntegrationAuditEntry {
  id: string;
  businessId: string;
  providerId?: string;
  actorId: string;
  actorName: string;
  actorRole: string;
  action: string;
  status: "SUCCESS" | "WARNING" | "FAILED";
  details: string;
  ipAddress: string;
  timestamp: string;
  /**
   * Only true compiles here. The compiler cannot look into the text of details, though, so whoever
   * writes an entry has to keep tokens and secrets out of it.
   */
  sensitiveDataRedacted: true;
}

export interface IntegrationEvent {
  eventId: string;
  eventType: string;
  businessId: string;
  providerId: string;
  timestamp: string;
  /**
   * Readonly covers the top level alone and only at compile time: an object nested in the payload
   * can still be changed by a receiver.
   */
  payload: Readonly<Record<string, unknown>>;
}

/**
 * Kept apart from the status of a connection, though EXPIRED and DISCONNECTED stand in both. The
 * types let the two disagree, so code that changes one has to think of the other.
 */
export type HealthStatus = "HEALTHY" | "WARNING" | "EXPIRED" | "DISCONNECTED";

export interface IntegrationConnection {
  id: string;
  businessId: string;
  branchId?: string;
  providerId: string;
  status: "CONNECTED" | "DISCONNECTED" | "RECONNECT_REQUIRED" | "EXPIRED";
  authType: IntegrationAuthType;
  account?: IntegrationAccount & { connectedAt: string };
  credentialRef?: CredentialRef;
  settings: Readonly<Record<string, unknown>>;
  healthStatus: HealthStatus;
  lastHealthCheckAt: string;
  lastSyncAt?: string;
  lastSyncStatus?: string;
  lastError?: { code: string; message: string; occurredAt: string };
  connectedByUserId: string;
  connectedByUserRole: string;
  connectedAt: string;
  updatedAt: string;
}

export interface IntegrationAccount {
  accountId: string;
  displayName: string;
  accountEmail?: string;
  scopesGranted: readonly string[];
}

/**
 * These three fields have the same names as in an audit entry, so an actor can be spread straight
 * into one.
 */
export interface IntegrationActor {
  actorId: string;
  actorName: string;
  actorRole: string;
}

/** A refusal begins with its code: "PERMISSION_DENIED: Only …". */
export interface HubRefusal {
  /**
   * The literal false lets TypeScript tell a refusal from a good answer: after a check of success,
   * error can be read without a cast.
   */
  success: false;
  error: string;
}

export interface IntegrationSyncJob {
  id: string;
  businessId: string;
  branchId?: string;
  providerId: string;
  actionId: string;
  direction: "INBOUND" | "OUTBOUND";
  status: "QUEUED" | "RUNNING" | "SUCCESS" | "PARTIAL" | "RETRYING" | "FAILED";
  totalRecords: number;
  processedRecords: number;
  failedRecords: number;
  retryCount: number;
  maxRetries: number;
  startedAt: string;
  /**
   * The types do not tie the optional times to a status. A reader has to check that they are
   * there, even on a job that is marked SUCCESS or RETRYING.
   */
  completedAt?: string;
  nextRetryAt?: string;
  errorSummary?: string;
  details: Readonly<Record<string, unknown>>;
}

export interface WebhookEventRecord {
  id: string;
  eventId: string;
  businessId: string;
  providerId: string;
  eventType: string;
  signature: string;
  payloadJson: string;
  receivedAt: string;
  /**
   * Left out when the signature failed; otherwise it is the same moment as receivedAt.
   */
  processedAt?: string;
  /**
   * There is no value for a stale delivery, because that one is refused before a record is made.
   */
  status: "PROCESSED" | "SIGNATURE_FAILED" | "DUPLICATE_IGNORED";
  idempotencyKey: string;
  errorMessage?: string;
}

export interface IntegrationUsageRecord {
  id: string;
  businessId: string;
  providerId: string;
  /**
   * Year and month as the first seven characters of a day key, in the form YYYY-MM.
   */
  month: string;
  apiCallsCount: number;
  syncsCount: number;
  messagesSentCount: number;
  exportsGeneratedCount: number;
  /**
   * The sum of the bytes reported during the month, not a measure of what is stored now.
   */
  storageBytesUsed: number;
  lastActivityAt: string;
}
