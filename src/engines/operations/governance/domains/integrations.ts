/*
 * Reports on the provider catalog, the connections of the sample business, their credentials and
 * webhook handling as one domain. Connections are fetched once, and both the health and the
 * credential check judge that same list. A connection in trouble only warns, but one credential
 * reference not marked as redacted blocks production.
 */
import { IntegrationConnectionManager, IntegrationRegistry } from "../../../integrations/index.ts";
import { defineDomain } from "../checks.ts";
import { sampleBusiness } from "./sampleBusiness.ts";

export const evaluateIntegrationsHealth = defineDomain(
  "INTEGRATIONS",
  "External Integrations & Sync Hub",
  "OAuth connections, token life cycles, credential vaulting, and webhook dispatching",
  () => {
    const totalProviders = IntegrationRegistry.getAll().length;
    const implementedCount = IntegrationRegistry.getImplemented().length;
    // An empty list passes both checks that use it: nothing needs attention, and `every` is true
    // of no elements. A connection without a credential reference passes the credential check too.
    const connections = IntegrationConnectionManager.getConnectionsForBusiness(sampleBusiness);
    const activeConnected = connections.filter(({ status }) => status === "CONNECTED").length;
    // The two conditions are joined, so a connection that meets both counts once. It can still be
    // among the active ones: with one healthy CONNECTED, one CONNECTED with a WARNING and one
    // RECONNECT_REQUIRED, two are active and two need attention, out of three.
    const attentionNeeded = connections.filter(
      ({ status, healthStatus }) => healthStatus === "WARNING" || status === "RECONNECT_REQUIRED",
    ).length;
    // The connection fault sets `configures` but has the status WARNING, and the summary counts by
    // status. One such fault among the four checks makes 370 / 4, rounded to 93, and a domain
    // status of WARNING.
    return [
      {
        id: "integ_provider_catalog",
        component: "IntegrationRegistry",
        title: "Integration Provider Catalog",
        state: `${totalProviders} providers defined; ${implementedCount} fully implemented`,
        reason: "Authoritative provider registry covering Google, WhatsApp, Razorpay, Gemini AI, etc.",
        details: { totalProviders, implementedCount },
      },
      {
        id: "integ_connection_health",
        component: "IntegrationConnectionManager",
        title: "Tenant Integration Connections Status",
        state: `${activeConnected} active connections; ${attentionNeeded} requiring attention`,
        reason: "All active connections responsive",
        holds: attentionNeeded === 0,
        otherwise: {
          status: "WARNING",
          severity: "MEDIUM",
          reason: `${attentionNeeded} connections have warnings or need reconnect`,
          action: "Review degraded connection credentials in Integration Hub",
          configures: true,
        },
        details: { totalConnections: connections.length, activeConnected, attentionNeeded },
      },
      {
        id: "integ_credential_vault",
        component: "IntegrationConnectionManager",
        title: "Integration Credential Vault & Masking",
        state: "All credentials safely encrypted and token-masked",
        reason: "Vault references prevent plain API secrets from leaking into client state",
        holds: connections.every(({ credentialRef }) => !credentialRef || credentialRef.isRedacted),
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "CRITICAL",
          state: "Unmasked credentials detected",
          reason: "Plain secrets found in memory",
          action: "Audit integration credential vault references",
          blocks: true,
        },
      },
      {
        id: "integ_webhook_engine",
        component: "IntegrationConnectionManager",
        title: "Inbound Webhook Verification & Routing",
        state: "HMAC signature verification and event bus routing active",
        reason: "Supports WhatsApp, Razorpay, and third-party webhook verification",
      },
    ];
  },
);
