/** What the sample business has connected, so that the hub shows something before anybody has. */
import { dayMs, nowMs } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { keyOf, monthlyKeyOf } from "./keys.ts";
import type {
  IntegrationAuditEntry,
  IntegrationAuthType,
  IntegrationConnection,
  IntegrationUsageRecord,
} from "./types.ts";

const businessId = "biz_delhi_retail_01";
const owner = { id: "usr_sample_owner", name: "Sample Owner", role: "CLIENT_ADMIN" };

const hourMs = 3_600_000;
/**
 * Sample times are ages counted back from the clock at the moment of the call, so they look recent
 * whenever the hub is started.
 */
const before = (ms: number): string => new Date(nowMs() - ms).toISOString();

/**
 * A function and not a constant, so a fresh memory gets fresh entries and times. `as const` keeps
 * each row a pair, which lets the parameters be taken apart with their types.
 */
export const sampleLogs = (): IntegrationAuditEntry[] =>
  (
    [
      ["whatsapp", "Connected WhatsApp Cloud API account (Phone ID: ...7890)"],
      ["razorpay", "Registered Razorpay Webhook listener with HMAC SHA256 verification"],
      ["gemini_ai", "Initialized Gemini AI Business Intelligence Copilot"],
    ] as const
  ).map(([providerId, details], at) => ({
    id: `aud_int_00${at + 1}`,
    businessId,
    providerId,
    actorId: owner.id,
    actorName: owner.name,
    actorRole: owner.role,
    action: "INTEGRATION_CONNECTED",
    status: "SUCCESS",
    details,
    // Of the addresses that are kept for documentation.
    ipAddress: "203.0.113.10",
    timestamp: before((3 - at) * dayMs),
    sensitiveDataRedacted: true,
  }));

/**
 * Days and hours are ages before now, not points in time, and may be fractions: 0.5 hours is 30
 * minutes ago.
 */
interface Sample {
  providerId: string;
  authType: IntegrationAuthType;
  account: [accountId: string, displayName: string, scope: string];
  connectedDays: number;
  checkedHours: number;
  syncedHours: number;
  settings: Record<string, unknown>;
}

/**
 * The `settings` objects are handed on without a copy, so repeated calls share them. Code that
 * changes settings has to replace the object, because a change in place would show up in later
 * samples too.
 */
const connected: readonly Sample[] = [
  {
    providerId: "whatsapp",
    authType: "BEARER_TOKEN",
    account: ["waba_sample_01", "Sample Store WhatsApp", "whatsapp_business_messaging"],
    connectedDays: 5,
    checkedHours: 1,
    syncedHours: 0.5,
    settings: { autoSendPosReceipts: true, autoSendPaymentReminders: true, phoneNumberId: "100000000007890" },
  },
  {
    providerId: "razorpay",
    authType: "HMAC_WEBHOOK",
    account: ["acc_sample_01", "Sample Store Payments", "payment_capture"],
    connectedDays: 4,
    checkedHours: 2,
    syncedHours: 1,
    settings: { webhookUrl: "https://app.example.in/api/webhooks/razorpay", keyIdMasked: "rzp_live_•••••••4821" },
  },
  {
    providerId: "gemini_ai",
    authType: "API_KEY",
    account: ["project_sample_01", "Google Gemini Pro Copilot", "gemini_content_generation"],
    connectedDays: 3,
    checkedHours: 0.5,
    syncedHours: 0.25,
    settings: { model: "gemini-2.5-flash", enableDailyInsights: true, languagePreference: "Hinglish" },
  },
];

/**
 * Gives pairs of key and connection, the shape that the constructor of a Map takes.
 */
export const sampleConnections = (): [string, IntegrationConnection][] =>
  connected.map((sample) => {
    const { providerId, authType, settings } = sample;
    const [accountId, displayName, scope] = sample.account;
    // Worked out once and used for the account, the credential and the connection, so that the
    // three agree to the millisecond.
    const connectedAt = before(sample.connectedDays * dayMs);
    // The credential has no `expiresAt`, so the expiry check never calls it run out. Adding one
    // would make the sample connection ask for a new sign-in once that time has passed.
    const connection: IntegrationConnection = {
      id: `conn_${businessId}_${providerId}`,
      businessId,
      providerId,
      status: "CONNECTED",
      authType,
      account: { accountId, displayName, scopesGranted: [scope], connectedAt },
      credentialRef: {
        refId: `cref_${businessId}_${providerId}`,
        vaultKey: `vault:tenant:${businessId}:${providerId}`,
        authType,
        issuedAt: connectedAt,
        hasRefreshToken: false,
        isRedacted: true,
      },
      settings,
      healthStatus: "HEALTHY",
      lastHealthCheckAt: before(sample.checkedHours * hourMs),
      lastSyncAt: before(sample.syncedHours * hourMs),
      lastSyncStatus: "SUCCESS",
      connectedByUserId: owner.id,
      connectedByUserRole: owner.role,
      connectedAt,
      updatedAt: before(0),
    };
    // The key has to come from `keyOf`, here for example "biz_delhi_retail_01:::whatsapp", because
    // a connection stored under another spelling would not be found by it.
    return [keyOf(businessId, providerId), connection];
  });

export const sampleUsage = (): [string, IntegrationUsageRecord][] => {
  // Takes the year and month from the front of the day: YYYY-MM-DD becomes YYYY-MM. The usage thus
  // falls in the month in which the samples are made.
  const month = todayKey().slice(0, 7);
  // Columns go by position: API calls, syncs, messages, exports, bytes. Their order must match the
  // parameters below, as swapped numbers would still pass the type check. A test adds these
  // figures up, so changing one means changing its totals.
  const used = [
    ["whatsapp", 428, 38, 392, 0, 18_450_000],
    ["razorpay", 186, 22, 0, 0, 0],
    ["gemini_ai", 142, 14, 0, 12, 5_200_000],
  ] as const;
  // The month stands both in the key and in the record, and the two have to agree.
  return used.map(([providerId, apiCallsCount, syncsCount, messagesSentCount, exportsGeneratedCount, bytes]) => [
    monthlyKeyOf(businessId, providerId, month),
    {
      id: `usg_${businessId}_${providerId}_${month}`,
      businessId,
      providerId,
      month,
      apiCallsCount,
      syncsCount,
      messagesSentCount,
      exportsGeneratedCount,
      storageBytesUsed: bytes,
      lastActivityAt: before(0),
    },
  ]);
};
