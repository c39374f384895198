/**
 * The integration hub: what can be connected, what is, whether it works, and what came in. All of it is played inside the
 * page; no service is called, and nothing outlives the page.
 */
import { memory } from "./memory.ts";
import { IntegrationOAuthManager } from "./oauth.ts";
import { IntegrationTokenVault } from "./vault.ts";

export { IntegrationAuditLogger } from "./auditLog.ts";
export { IntegrationRegistry } from "./catalogue.ts";
export { CommerceAdapters } from "./commerce.ts";
export { IntegrationConnectionManager } from "./connections.ts";
export { IntegrationEventBus } from "./events.ts";
export { IntegrationHealthMonitor } from "./health.ts";
export { redactIntegrationSecrets } from "./redact.ts";
export { IntegrationSyncEngine } from "./syncJobs.ts";
export type * from "./types.ts";
export { IntegrationUsageTracker } from "./usage.ts";
export { WebhookSecurityEngine } from "./webhooks.ts";
export { GoogleWorkspaceAdapters } from "./workspace.ts";
export { IntegrationOAuthManager, IntegrationTokenVault };

/** For suites that try out what real people use. */
export const integrationHub = {
  keepState(): () => void {
    const putBack = [memory, IntegrationOAuthManager, IntegrationTokenVault].map((one) => one.keepState());
    return () => {
      for (const restore of putBack) restore();
    };
  },
};
