/** The business's industry modules and everything that can be done with them; each action tells how it went. */
import { useCallback, useEffect, useMemo, useState } from "react";
import {
  disableIndustryModule,
  enableIndustryModule,
  getIndustryConfig,
  initializeIndustryConfig,
  reactivateIndustryModule,
  suspendIndustryModule,
  updateIndustryModuleSettings,
  upgradeIndustryModuleVersion,
} from "../../engines/industryModules/configuration.ts";
import { getIndustryAuditLog } from "../../engines/industryModules/store.ts";
import type {
  IndustryActor,
  IndustryModuleDefinition,
  IndustryModuleStatus,
  IndustryOperationResult,
  IndustrySettings,
} from "../../engines/industryModules/types.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import type { ViewActor } from "../../ui/page/view.ts";

export type IndustryModules = ReturnType<typeof useIndustryModules>;

export function useIndustryModules(businessId: string, person: ViewActor) {
  const toast = useToast(4500);
  const read = useCallback(
    () => ({ config: getIndustryConfig(businessId), audit: getIndustryAuditLog(businessId) }),
    [businessId],
  );
  const [state, setState] = useState(read);
  const refresh = useCallback(() => setState(read()), [read]);
  useEffect(refresh, [refresh]);

  return useMemo(() => {
    const actor: IndustryActor = { actorId: person.id, actorEmail: person.email, actorRole: person.roleCode };

    /** True when the operation was done; a refusal is shown and changes nothing. */
    const act = (operation: () => IndustryOperationResult | string, tone: "success" | "info" = "success"): boolean => {
      try {
        const result = operation();
        refresh();
        toast[tone](typeof result === "string" ? result : result.message);
        return true;
      } catch (error) {
        toast.error(sentenceOf(error));
        return false;
      }
    };
    const { config, audit } = state;
    return {
      config,
      audit,
      refresh,
      statusOf: (code: string): IndustryModuleStatus => config.installedModules[code]?.status ?? "AVAILABLE",
      versionOf: (module: IndustryModuleDefinition) =>
        config.installedModules[module.industryCode]?.version ?? module.version,
      settingsOf: (module: IndustryModuleDefinition): IndustrySettings =>
        config.installedModules[module.industryCode]?.settings ?? module.defaultSettings,

      makePrimary: (module: IndustryModuleDefinition) =>
        act(() => {
          initializeIndustryConfig(businessId, module.industryCode, config.optionalSecondaryIndustries, actor);
          return `Primary business industry updated to ${module.displayName}`;
        }),
      enable: (code: string) => act(() => enableIndustryModule(businessId, code, actor)),
      disable: (code: string) =>
        act(() => disableIndustryModule(businessId, code, actor, "Deactivated from Industry Manager"), "info"),
      reactivate: (code: string) => act(() => reactivateIndustryModule(businessId, code, actor)),
      suspend: (code: string, reason: string) => {
        if (reason.trim()) return act(() => suspendIndustryModule(businessId, code, actor, reason), "info");
        toast.error("Please provide a valid suspension reason.");
        return false;
      },
      saveSettings: (code: string, settings: IndustrySettings) =>
        act(() => updateIndustryModuleSettings(businessId, code, settings, actor)),
      upgrade: (code: string, version: string) =>
        act(() => upgradeIndustryModuleVersion(businessId, code, version, actor)),
    };
  }, [businessId, person, refresh, state, toast]);
}
