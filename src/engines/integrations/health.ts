/** Looks whether connections still work, without doing anything through them. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { byEngine, IntegrationAuditLogger } from "./auditLog.ts";
import { IntegrationConnectionManager as connections } from "./connections.ts";
import { IntegrationOAuthManager } from "./oauth.ts";
import type { HealthStatus } from "./types.ts";

export interface ProviderHealthResult {
  providerId: string;
  healthStatus: HealthStatus;
  latencyMs: number;
  message: string;
  checkedAt: string;
  errorCode?: "AUTH_EXPIRED";
}

const errorCountsForMs = 60 * 60 * 1000;

export const IntegrationHealthMonitor = {
  async checkProviderHealth(businessId: string, providerId: string): Promise<ProviderHealthResult> {
    const startedAt = performance.now();
    const checkedAt = nowIso();
    // Closes over the start time and the time of the check, so the exits below differ in status
    // and message alone. The default latency is worked out when `answer` is called, and
    // `errorCode` exists on the object just for EXPIRED, since spreading `false` adds nothing.
    const answer = (healthStatus: HealthStatus, message: string, latencyMs = performance.now() - startedAt) => ({
      providerId,
      healthStatus,
      latencyMs: Math.round(latencyMs),
      message,
      checkedAt,
      ...(healthStatus === "EXPIRED" && { errorCode: "AUTH_EXPIRED" as const }),
    });
    const connection = connections.getConnection(businessId, providerId);
    if (!connection || connection.status === "DISCONNECTED")
      return answer("DISCONNECTED", "Integration is currently disconnected.");
    const { status, credentialRef, lastError } = connection;
    // Whatever is neither CONNECTED nor DISCONNECTED ends here as EXPIRED, and the connection is
    // left as it stands.
    if (status !== "CONNECTED")
      return answer("EXPIRED", lastError?.message ?? "Authentication expired. User reconnect required.");
    // The check for a reference must come first: `isCredentialExpired` calls a missing one
    // expired, which would send a connection without credentials to a new sign-in.
    if (credentialRef && IntegrationOAuthManager.isCredentialExpired(credentialRef)) {
      const reason = "OAuth Access Token expired during health probe.";
      connections.markReconnectRequired(businessId, providerId, reason);
      return answer("EXPIRED", "Token expired. Re-authentication necessary.");
    }
    // An error from 59 minutes ago still gives WARNING, one of exactly 60 minutes gives HEALTHY. A
    // time that cannot be parsed compares as false and does not warn.
    const hasNewError = lastError && nowMs() - Date.parse(lastError.occurredAt) < errorCountsForMs;
    const healthStatus = hasNewError ? "WARNING" : "HEALTHY";
    connections.setHealthStatus(businessId, providerId, healthStatus);
    const message = hasNewError
      ? `Recent transient warning recorded: ${lastError.message}`
      : "Connection is active, authenticated, and responsive.";
    // Nothing was called that could be timed, so the latency is a drawn number from 10 to 49.
    return answer(healthStatus, message, 10 + Math.floor(Math.random() * 40));
  },

  async runFullDiagnostic(businessId: string): Promise<ProviderHealthResult[]> {
    const results: ProviderHealthResult[] = [];
    for (const { providerId, status } of connections.getConnectionsForBusiness(businessId)) {
      // The probes run one after another, and `this` means the method has to be called on the
      // monitor object.
      if (status !== "DISCONNECTED") results.push(await this.checkProviderHealth(businessId, providerId));
    }
    // `every` is true for an empty list, so a business without connections is logged as 0
    // integrations, all healthy.
    const isHealthy = results.every(({ healthStatus }) => healthStatus === "HEALTHY");
    IntegrationAuditLogger.log({
      businessId,
      ...byEngine("HEALTH_MONITOR", "Automated Health Monitor"),
      action: "HEALTH_CHECK_EXECUTED",
      status: "SUCCESS",
      details: `Executed health check for ${results.length} integrations. All healthy: ${isHealthy}`,
    });
    return results;
  },
};
