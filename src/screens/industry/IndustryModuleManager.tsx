/** Which industry modules this business runs: the catalogue, what the modules can do, and who changed them. */
import { Button } from "@mantine/core";
import { RotateCw } from "lucide-react";
import { useState } from "react";
import { findIndustryModule, listIndustryModuleDefinitions } from "../../engines/industryModules/catalogue.ts";
import { listIndustryFeatureRegistry } from "../../engines/industryModules/features.ts";
import type { IndustryModuleDefinition } from "../../engines/industryModules/types.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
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

type ManagerTab = "catalog" | "features" | "audit";

const definitions = listIndustryModuleDefinitions();
const features = listIndustryFeatureRegistry();

export default function IndustryModuleManager({ businessId, actor, openView }: ViewProps) {
  const _isNarrow = useNarrow();
  const modules = useIndustryModules(businessId, actor);
  const [tab, setTab] = useState<ManagerTab>("catalog");
  const [configured, setConfigured] = useState<IndustryModuleDefinition>();
  const [toSuspend, setToSuspend] = useState<string>();
  const { config, audit } = modules;
  const primary = findIndustryModule(config.primaryIndustry);
  const enabledCount = definitions.filter((module) => modules.statusOf(module.industryCode) === "ENABLED").length;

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
        title="Industry Module Architecture"
        line={
          isDemonstrationBusiness(businessId)
            ? "Phase 12 Core Extension Framework & Multi-Industry Engine"
            : "Kis dhandhe ke tools is dukan mein chalu hain"
        }
      />
      <dl className={styles.facts}>
        <div>
          <dt>Primary Business Industry:</dt>
          <dd>
            <ModuleIcon name={primary?.iconName} />
            {primary?.displayName ?? config.primaryIndustry}
          </dd>
          <dd className={styles.quiet}>Tenant ID: {businessId}</dd>
        </div>
        <div>
          <dt>Enabled Modules:</dt>
          <dd>
            {enabledCount} of {definitions.length}
          </dd>
        </div>
      </dl>
      <Tabs<ManagerTab>
        label="Industry modules"
        value={tab}
        onChange={setTab}
        items={[
          { value: "catalog", label: `Industry Catalog (${definitions.length})` },
          { value: "features", label: `Feature Registry Matrix (${features.length})` },
          { value: "audit", label: `Audit Trail Logs (${audit.length})` },
        ]}
      />
      {tab === "catalog" && (
        <Catalogue definitions={definitions} modules={modules} onConfigure={setConfigured} onSuspend={setToSuspend} />
      )}
      {tab === "features" && <FeatureMatrix features={features} modules={modules} />}
      {tab === "audit" && <AuditTrail records={audit} />}

      {configured && <SettingsDialog module={configured} modules={modules} onClose={() => setConfigured(undefined)} />}
      {toSuspend && <SuspendDialog code={toSuspend} modules={modules} onClose={() => setToSuspend(undefined)} />}
    </div>
  );
}
