/** What the hub's engines know of a business, read anew after each action, and the actions with what they say. */
import { useReducer } from "react";
import {
  type HubRefusal,
  IntegrationAuditLogger,
  IntegrationConnectionManager,
  IntegrationHealthMonitor,
  type IntegrationProvider,
  IntegrationRegistry,
  IntegrationUsageTracker,
} from "../../engines/integrations/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import type { ViewActor } from "../../ui/page/view.ts";
import { runProviderAction } from "./providerActions.ts";

const linkedStates = new Set(["CONNECTED", "RECONNECT_REQUIRED", "EXPIRED"]);

export function useHub(businessId: string, businessName: string, { email, role }: Pick<ViewActor, "email" | "role">) {
  const [, refresh] = useReducer((count: number) => count + 1, 0);
  const toast = useToast(4000, "integrations");
  const busy = useSaving();
  const actor = { businessId, actorId: email, actorName: email.split("@")[0] ?? "", actorRole: role };

  const connections = IntegrationConnectionManager.getConnectionsForBusiness(businessId);
  const connected = connections.filter(({ status }) => status === "CONNECTED").length;
  const inNeed = connections.filter(
    ({ status, healthStatus }) => status === "RECONNECT_REQUIRED" || healthStatus === "EXPIRED",
  ).length;
  const health = inNeed === 0 ? 100 : Math.max(0, Math.round(((connected - inNeed) / Math.max(1, connected)) * 100));

  /** Says what was done, or why not. */
  const tell = (answer: { success: true } | HubRefusal, done: string, failed: string, tone: "success" | "info") => {
    if (!answer.success) return void toast.error(answer.error || failed);
    toast[tone](done);
    refresh();
  };
  /** One at a time; whatever fails is told and leaves the screen usable. */
  const work = (act: () => Promise<void>) =>
    busy.save(async () => {
      try {
        await act();
      } catch (failure) {
        toast.error(sentenceOf(failure));
      }
      refresh();
    });

  return {
    providers: IntegrationRegistry.getAll(),
    connectionOf: (providerId: string) =>
      connections.find((connection) => connection.providerId === providerId && linkedStates.has(connection.status)),
    connected,
    inNeed,
    health,
    stats: IntegrationUsageTracker.getAggregatedStats(businessId),
    usage: IntegrationUsageTracker.getUsageForBusiness(businessId),
    logs: IntegrationAuditLogger.getLogsForBusiness(businessId, 50),
    isBusy: busy.isBusy,

    /** Answers a sentence when it was refused. */
    connect(provider: IntegrationProvider, displayName: string, accountEmail: string): string | undefined {
      const answer = IntegrationConnectionManager.connectIntegration({
        ...actor,
        providerId: provider.providerId,
        account: {
          accountId: `acc_${provider.providerId}_${nowMs()}`,
          displayName: displayName.trim() || `${businessName} Account`,
          accountEmail: accountEmail.trim() || email,
          scopesGranted: provider.supportedScopes.map(({ id }) => id),
        },
      });
      if (!answer.success) return answer.error || "Connection failed";
      toast.success(`Successfully connected ${provider.name}`);
      refresh();
      return undefined;
    },
    disconnect(providerId: string): void {
      const reason = "User disconnected via Integration Hub console";
      const answer = IntegrationConnectionManager.disconnectIntegration({ ...actor, providerId, reason });
      tell(answer, `Disconnected ${providerId}`, "Disconnect failed", "info");
    },
    reconnect(providerId: string): void {
      const answer = IntegrationConnectionManager.reconnect({ ...actor, providerId });
      tell(answer, `Reconnected and refreshed credentials for ${providerId}`, "Reconnect failed", "success");
    },
    sweep: () =>
      work(async () => {
        const results = await IntegrationHealthMonitor.runFullDiagnostic(businessId);
        toast.success(`Health diagnostic completed for ${results.length} integrations.`);
      }),
    run: (providerId: string, actionId: string) =>
      work(async () => toast.success(await runProviderAction({ businessId, businessName, providerId, actionId }))),
  };
}

export type Hub = ReturnType<typeof useHub>;
