/**
 * Which trade this business is in: figures and assistant speak of it. The modules' switches, settings and versions are
 * played in sample businesses only; in a shop nothing would follow from them, so they are not there.
 */

import { Button } from "@mantine/core";
import { RotateCw } from "lucide-react";
import { useState } from "react";
import { findIndustryModule, listIndustryModuleDefinitions } from "../../engines/industryModules/catalogue.ts";
import { listIndustryFeatureRegistry } from "../../engines/industryModules/features.ts";
import type { IndustryModuleDefinition } from "../../engines/industryModules/types.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { AuditTrail } from "./AuditTrail.tsx";
import { Catalogue } from "./Catalogue.tsx";
import { FeatureMatrix } from "./FeatureMatrix.tsx";
import styles from "./industry.module.css";
import { ModuleIcon } from "./ModuleIcon.tsx";
import { SettingsDialog } from "./SettingsDialog.tsx";
import { SuspendDialog } from "./SuspendDialog.tsx";
import { useIndustryModules } from "./useIndustryModules.ts";

/**
 * The tab's value decides which panel is mounted below; "features" is offered in sample businesses
 * only.
 */
type ManagerTab = "catalog" | "features" | "audit";

/**
 * Read once when the module loads, as neither list depends on the business. What differs from shop
 * to shop comes from `useIndustryModules`.
 */
const definitions = listIndustryModuleDefinitions();
const features = listIndustryFeatureRegistry();

/**
 * Calls the hook once and hands the same `modules` to the tabs and both dialogs, so that they all
 * work on one state. A card asks for a dialog through `setConfigured` or `setToSuspend`; the
 * dialog then calls `modules` itself and reports back only to be closed. Were each child to call
 * the hook for itself, a change made in one could go unseen in the others.
 */
export default function IndustryModuleManager({ businessId, actor, openView }: ViewProps) {
  const modules = useIndustryModules(businessId, actor);
  // Decides what is drawn, not what the actor may do; the actor is given to the hook above.
  const isSample = isDemonstrationBusiness(businessId);
  // Only the chosen panel is mounted, so leaving the catalogue also drops its search and filters.
  const [tab, setTab] = useState<ManagerTab>("catalog");
  // Undefined means closed. The dialog is mounted when this is set and unmounted on closing, so
  // each opening starts with a fresh draft of the settings.
  const [configured, setConfigured] = useState<IndustryModuleDefinition>();
  // The code alone is enough here, as the suspend dialog uses nothing else of the module. In a
  // shop neither of these two is ever set, because the cards there draw no switches.
  const [toSuspend, setToSuspend] = useState<string>();
  const { config, audit } = modules;
  // Undefined when the catalogue lacks the stored code; the page then shows the code itself with
  // the default icon.
  const primary = findIndustryModule(config.primaryIndustry);
  // Counted over the definitions and not over the installed modules, so that "x of y" speaks of
  // one and the same list. With one module ENABLED, one SUSPENDED and one AVAILABLE it reads 1 of
  // 3.
  const enabledCount = definitions.filter((module) => modules.statusOf(module.industryCode) === "ENABLED").length;

  // In a shop the spread among the tab items adds an empty list, which leaves the catalogue and
  // the audit trail. `as const` keeps "features" from widening to a plain string, which
  // `ManagerTab` would not accept.
  return (
    <div className={styles.screen}>
      <PageTools>
        <SelfTest businessId={businessId} label="Run Phase 12 Tests" onClick={() => openView("phase12-tester")} />
        <Button
          variant="subtle"
          color="gray"
          title="Refresh State"
          aria-label="Refresh State"
          onClick={modules.refresh}
        >
          <RotateCw size={20} aria-hidden />
        </Button>
      </PageTools>
      <PageTitle
        title={isSample ? "Industry Module Architecture" : "Aapka dhandha"}
        line={
          isSample
            ? "Phase 12 Core Extension Framework & Multi-Industry Engine"
            : "Analytics aur Assistant isi dhandhe ki baat karte hain"
        }
      />
      <dl className={styles.facts}>
        <div>
          <dt>Primary Business Industry:</dt>
          <dd>
            <ModuleIcon name={primary?.iconName} />
            {primary?.displayName ?? config.primaryIndustry}
          </dd>
          {isSample && <dd className={styles.quiet}>Tenant ID: {businessId}</dd>}
        </div>
        {isSample && (
          <div>
            <dt>Enabled Modules:</dt>
            <dd>
              {enabledCount} of {definitions.length}
            </dd>
          </div>
        )}
      </dl>
      <Tabs<ManagerTab>
        label="Industry modules"
        value={tab}
        onChange={setTab}
        items={[
          { value: "catalog", label: isSample ? `Industry Catalog (${definitions.length})` : "Sab dhandhe" },
          ...(isSample ? [{ value: "features" as const, label: `Feature Registry Matrix (${features.length})` }] : []),
          { value: "audit", label: isSample ? `Audit Trail Logs (${audit.length})` : "Kisne badla" },
        ]}
      />
      {tab === "catalog" && (
        <Catalogue
          definitions={definitions}
          modules={modules}
          isSample={isSample}
          onConfigure={setConfigured}
          onSuspend={setToSuspend}
        />
      )}
      {tab === "features" && <FeatureMatrix features={features} modules={modules} />}
      {tab === "audit" && <AuditTrail records={audit} />}

      {configured && <SettingsDialog module={configured} modules={modules} onClose={() => setConfigured(undefined)} />}
      {toSuspend && <SuspendDialog code={toSuspend} modules={modules} onClose={() => setToSuspend(undefined)} />}
    </div>
  );
}
