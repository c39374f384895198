/** One connection for each business and provider. Only owners and administrators change them; readers get copies. */
import { nowIso } from "../../shared/clock.ts";
import { declined } from "../../shared/refused.ts";
import { IntegrationAuditLogger } from "./auditLog.ts";
import { IntegrationRegistry } from "./catalogue.ts";
import { IntegrationEventBus } from "./events.ts";
import { keyOf } from "./keys.ts";
import { memory } from "./memory.ts";
import { IntegrationOAuthManager } from "./oauth.ts";
import { redactIntegrationSecrets } from "./redact.ts";
import type { HealthStatus, HubRefusal, IntegrationAccount, IntegrationActor, IntegrationConnection } from "./types.ts";

/**
 * Who asks, and for which connection. The methods that people call take this;
 * markReconnectRequired, setHealthStatus and noteSync take no actor and check no role.
 */
type Asked = IntegrationActor & { businessId: string; providerId: string };
type Connected = { success: true; connection: IntegrationConnection };

/**
 * Compared exactly, capitals included. SYSTEM, the role that byEngine gives, is not among them, so
 * an engine acting under it is refused by the methods that check.
 */
const adminRoles = new Set(["CLIENT_ADMIN", "OWNER", "SUPER_ADMIN"]);
/**
 * Builds a refusal to be returned and throws nothing, so callers must look at the result.
 */
const denied = (what: string) => declined(`PERMISSION_DENIED: Only ${what}.`);

/**
 * Hands out the stored object itself and not a copy. It is for use within this module; what goes
 * out to readers is copied first.
 */
const stored = (businessId: string, providerId: string): IntegrationConnection | undefined =>
  memory.now.connections.get(keyOf(businessId, providerId));

/**
 * Replaces the whole record under its key, so callers spread the old one first to keep fields. The
 * copy it returns is shallow: account and settings are still shared with the stored record.
 */
function store(connection: IntegrationConnection): IntegrationConnection {
  memory.now.connections.set(keyOf(connection.businessId, connection.providerId), connection);
  return { ...connection };
}

export const IntegrationConnectionManager = {
  getConnectionsForBusiness: (businessId: string): IntegrationConnection[] =>
    [...memory.now.connections.values()]
      .filter((connection) => connection.businessId === businessId)
      .map((connection) => ({ ...connection })),

  getConnection(businessId: string, providerId: string): IntegrationConnection | undefined {
    const connection = stored(businessId, providerId);
    return connection && { ...connection };
  },

  connectIntegration(
    asked: Asked & { branchId?: string; account: IntegrationAccount; settings?: Record<string, unknown> },
  ): Connected | HubRefusal {
    const { businessId, branchId, providerId, actorId, actorRole, settings = {} } = asked;
    // Looked up before the role is checked, so an unknown provider is reported as such to any
    // role.
    const provider = IntegrationRegistry.getById(providerId);
    if (!provider) return declined("UNKNOWN_PROVIDER: Integration provider not found in registry.");
    if (!adminRoles.has(actorRole)) return denied("business owners and administrators can connect integrations");

    // Cleaned before anything else uses it, because the stored record, the audit sentence and the
    // event below all draw on this account.
    const account = withoutSecrets(asked.account);
    const { scopesGranted, displayName, accountEmail, accountId } = account;
    const { authType } = provider;
    // Yields a reference to keep in the connection. The code handed over is a fixed text, so no
    // sign-in code of a real account passes through here.
    const credentialRef = IntegrationOAuthManager.exchangeCodeForCredentialRef({
      businessId,
      providerId,
      authCode: "simulated_code",
      scopesGranted,
    });
    const now = nowIso();
    // Written from scratch and not merged: connecting again replaces the earlier record, and its
    // old settings, last error and last sync are gone. The id is made of business and provider and
    // so stays the same.
    const connection = store({
      id: `conn_${businessId}_${providerId}`,
      businessId,
      ...(branchId && { branchId }),
      providerId,
      status: "CONNECTED",
      authType,
      account: { ...account, connectedAt: now },
      credentialRef,
      settings: withoutSecrets(settings),
      healthStatus: "HEALTHY",
      lastHealthCheckAt: now,
      connectedByUserId: actorId,
      connectedByUserRole: actorRole,
      connectedAt: now,
      updatedAt: now,
    });
    const details = `Successfully connected ${provider.name} for account ${displayName} (${accountEmail ?? accountId})`;
    log(asked, "INTEGRATION_CONNECTED", details);
    IntegrationEventBus.publish("integration.connected", businessId, providerId, { account, authType });
    return { success: true, connection };
  },

  disconnectIntegration(asked: Asked & { reason?: string }): { success: true } | HubRefusal {
    const { businessId, providerId, actorRole } = asked;
    if (!adminRoles.has(actorRole)) return denied("administrators can disconnect integrations");
    const connection = stored(businessId, providerId);
    if (!connection) return declined("CONNECTION_NOT_FOUND: Integration is not connected.");
    // Takes the credential reference and the account out of what is kept; the record itself stays,
    // with its settings, and is marked as disconnected.
    const { credentialRef, account: _, ...rest } = connection;
    // Must use the reference taken from the old record, as the one stored next no longer has it. A
    // second disconnect therefore finds nothing to revoke and still succeeds.
    if (credentialRef) IntegrationOAuthManager.revokeCredential(credentialRef);
    store({ ...rest, status: "DISCONNECTED", healthStatus: "DISCONNECTED", updatedAt: nowIso() });
    // A missing or empty reason passes through unchanged, and the audit sentence then falls back
    // to its standard wording. The event carries the cleaned reason, not the original one.
    const reason = asked.reason && redactIntegrationSecrets(asked.reason).redactedText;
    log(
      asked,
      "INTEGRATION_DISCONNECTED",
      `Disconnected ${providerId}. Reason: ${reason || "User initiated disconnect."}`,
    );
    IntegrationEventBus.publish("integration.disconnected", businessId, providerId, { reason });
    return { success: true };
  },

  updateSettings(asked: Asked & { settings: Record<string, unknown> }): Connected | HubRefusal {
    const { businessId, providerId, actorRole } = asked;
    if (!adminRoles.has(actorRole)) return denied("administrators can change integration settings");
    const before = stored(businessId, providerId);
    if (!before) return declined("CONNECTION_NOT_FOUND: Integration not found.");
    // Merges at the top level: { a: 1, b: 2 } with { b: 3 } becomes { a: 1, b: 3 }. A nested
    // object is replaced as a whole, and leaving a key out does not remove it.
    const settings = { ...before.settings, ...withoutSecrets(asked.settings) };
    const connection = store({ ...before, settings, updatedAt: nowIso() });
    log(asked, "SETTINGS_UPDATED", `Updated settings for ${providerId}`);
    return { success: true, connection };
  },

  markReconnectRequired(businessId: string, providerId: string, reason: string): void {
    const connection = stored(businessId, providerId);
    // Without a connection there is nothing to mark, so no event goes out either.
    if (!connection) return;
    const now = nowIso();
    // Cleaned once and used twice, for lastError in the record and for the event.
    const message = redactIntegrationSecrets(reason).redactedText;
    store({
      ...connection,
      status: "RECONNECT_REQUIRED",
      healthStatus: "EXPIRED",
      lastError: { code: "AUTH_EXPIRED", message, occurredAt: now },
      updatedAt: now,
    });
    IntegrationEventBus.publish("integration.reconnect_required", businessId, providerId, { reason: message });
  },

  reconnect(asked: Asked): Connected | HubRefusal {
    const { businessId, providerId, actorRole } = asked;
    if (!adminRoles.has(actorRole)) return denied("administrators can reconnect integrations");
    const before = stored(businessId, providerId);
    if (!before) return declined("CONNECTION_NOT_FOUND");
    // lastError is taken out here because spreading the old record would carry it into the
    // restored connection.
    const { lastError: _, credentialRef, ...rest } = before;
    const now = nowIso();
    // refreshCredentials returns the reference to keep from now on, which replaces the old one. A
    // record without a reference skips the refresh and gets no such key.
    const connection = store({
      ...rest,
      ...(credentialRef && { credentialRef: IntegrationOAuthManager.refreshCredentials(credentialRef) }),
      status: "CONNECTED",
      healthStatus: "HEALTHY",
      lastHealthCheckAt: now,
      updatedAt: now,
    });
    log(asked, "INTEGRATION_RECONNECTED", `Successfully restored active status for ${providerId}`);
    return { success: true, connection };
  },

  setHealthStatus(
    businessId: string,
    providerId: string,
    healthStatus: HealthStatus,
    error?: { code: string; message: string },
  ): void {
    const connection = stored(businessId, providerId);
    if (!connection) return;
    const now = nowIso();
    // Code and message both pass through the cleaning before they are stored.
    const lastError = error && { ...withoutSecrets(error), occurredAt: now };
    // Changes the health and leaves the connection's status alone. If no error is given, the
    // earlier lastError stays in the record.
    store({ ...connection, healthStatus, lastHealthCheckAt: now, updatedAt: now, ...(lastError && { lastError }) });
  },

  // Records the time and outcome of a sync; an unknown connection is ignored and none is created.
  noteSync(businessId: string, providerId: string, status: string): void {
    const connection = stored(businessId, providerId);
    if (connection) store({ ...connection, lastSyncAt: nowIso(), lastSyncStatus: status });
  },
};

/**
 * Picks the fields by name, so an account or settings that came with the request do not travel on
 * to the audit log.
 */
const log = ({ businessId, providerId, actorId, actorName, actorRole }: Asked, action: string, details: string) =>
  IntegrationAuditLogger.log({
    businessId,
    providerId,
    actorId,
    actorName,
    actorRole,
    action,
    status: "SUCCESS",
    details,
  });

/**
 * Matches anywhere in a field name and in any case: apiKey, API_KEY, api-key and accessToken are
 * all caught. It has no g flag, so repeated tests do not depend on one another.
 */
const secretName = /secret|password|token|api[_-]?key|private/i;

/** Nothing here is used to sign in anywhere, so a key that somebody types or pastes is kept nowhere at all. */
function withoutSecrets<T>(value: T, name = ""): T {
  if (typeof value === "string") {
    // Under a telling name the whole text is replaced; under another name just the parts that the
    // redaction recognises are.
    const text = secretName.test(name) ? "[REDACTED_SECRET]" : redactIntegrationSecrets(value).redactedText;
    return text as T;
  }
  // Parts of a list inherit the name of the field that holds it, so { tokens: ["a", "b"] } loses
  // both texts.
  if (Array.isArray(value)) return value.map((part) => withoutSecrets(part, name)) as T;
  if (typeof value !== "object" || value === null) return value;
  // Builds a new object and leaves the caller's as it was, checking each field under its own name:
  // { apiKey: "k", region: "north" } keeps the region and gets [REDACTED_SECRET] for the key. The
  // value must not contain itself, or the recursion would not end.
  return Object.fromEntries(Object.entries(value).map(([field, part]) => [field, withoutSecrets(part, field)])) as T;
}
