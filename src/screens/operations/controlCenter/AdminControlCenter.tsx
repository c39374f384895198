/** Everything that visitors, customers and partners read about the platform: how it stands, and the way to correct it. */
import { FileText, RefreshCw } from "lucide-react";
import { useState } from "react";
import type { PlatformActor } from "../../../engines/operations/actors.ts";
import {
  CONTROL_CENTER_ADMIN,
  CONTROL_CENTER_PERMISSIONS,
  AdminControlCenterEngine as engine,
  type ModuleHealthStatus,
} from "../../../engines/operations/index.ts";
import type { ViewId } from "../../../shared/views.ts";
import { countOf } from "../../../shared/words.ts";
import { Console, ConsoleTool, Sheet } from "../../../ui/kit/layers/Console.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { LegalAuditLogger, LegalPolicyEngine } from "../../../utils/legal/index.ts";
import { platformActor } from "../actors.ts";
import { TrailTable } from "../TrailTable.tsx";
import { useConsole } from "../useConsole.ts";
import { AppsTab } from "./AppsTab.tsx";
import { CompanyForm } from "./CompanyForm.tsx";
import { DocumentsTab } from "./DocumentsTab.tsx";
import { MeasurementTab } from "./MeasurementTab.tsx";
import { ModulesTab } from "./ModulesTab.tsx";
import { PagesTab } from "./PagesTab.tsx";

/**
 * Entry for the page: turns the page's actor into a platform actor, using the control center's
 * permissions, and passes openView on as the way to other screens.
 */
export default function AdminControlCenterView({ actor, openView }: ViewProps) {
  return <AdminControlCenter currentActor={platformActor(actor, CONTROL_CENTER_PERMISSIONS)} onNavigate={openView} />;
}

/**
 * Gathers what the tabs show in one go, so that figures, lists and trail belong to the same
 * reading. If one of the calls throws, no new picture comes about. The trail is limited to 50
 * entries.
 */
const readControlCenter = () => ({
  modules: engine.getModuleHealthStatuses(),
  metrics: engine.getOverviewMetrics(),
  pages: engine.getSeoAuditList(),
  crawlers: engine.getSitemapRobotsHealth(),
  apps: engine.getAdminApps(),
  cookies: engine.getCookieStorageInventory(),
  agreements: engine.getPartnerAgreementsOverview(),
  drafts: LegalPolicyEngine.getPolicies({ status: "DRAFT" }),
  trail: LegalAuditLogger.getLogs({ limit: 50 }),
});

/**
 * ModulesTab opens some of these by name, so renaming one here means changing its places table
 * too.
 */
type Tab = "overview" | "documents" | "pages" | "apps" | "measurement" | "trail";

interface AdminControlCenterProps {
  /**
   * Without an actor the console acts as CONTROL_CENTER_ADMIN, and that actor is then handed to
   * the engine with each change.
   */
  currentActor?: PlatformActor;
  /**
   * When this is left out, areas whose work is done on another screen show no "Open" button.
   */
  onNavigate?(view: ViewId): void;
}

export function AdminControlCenter({ currentActor = CONTROL_CENTER_ADMIN, onNavigate }: AdminControlCenterProps) {
  // The interval is 3000 ms, or three seconds. read is also called by hand after a save, and act
  // runs a change together with the sentence to show for it, as publishing a draft does.
  const { picture, read, act } = useConsole(readControlCenter, { everyMs: 3000 });
  // The catalogue is part of the program; it changes with a new version only.
  const [events] = useState(engine.getAnalyticsCatalog);
  // Kept here and not inside the Console, so that the overview can switch tabs as well as the tab
  // bar.
  const [tab, openTab] = useState<Tab>("overview");
  const [isEditing, setEditing] = useState(false);
  // Has to stay below the hooks, because React needs them to run in the same order on every
  // render. Until there is a picture, nothing is drawn.
  if (!picture) return null;

  const { modules, metrics, pages, crawlers, apps, cookies, agreements, drafts, trail } = picture;
  return (
    <Console<Tab>
      label="Control center"
      {...stateOf(modules)}
      figures={[
        ["Published policies", metrics.totalPublishedPolicies],
        ["Privacy requests", metrics.pendingPrivacyRequests],
        ["Open tickets", metrics.openSupportTickets],
        ["Pages to correct", metrics.seoWarningsCount],
        ["Live apps", metrics.liveAppsCount],
      ]}
      note="Counts are read from this page's own records. How many partners have signed is a sample figure. Company details and app links last until the page is loaded anew."
      tools={
        <>
          <ConsoleTool label="Refresh" icon={RefreshCw} onClick={read} />
          <ConsoleTool label="Company details" icon={FileText} onClick={() => setEditing(true)} />
        </>
      }
      tabs={[
        { value: "overview", label: "Overview" },
        { value: "documents", label: "Documents & Partners" },
        { value: "pages", label: `Pages (${pages.length})` },
        { value: "apps", label: `Apps (${apps.length})` },
        { value: "measurement", label: "Cookies & Events" },
        { value: "trail", label: "Audit trail" },
      ]}
      tab={tab}
      onTab={openTab}
    >
      {tab === "overview" && <ModulesTab modules={modules} onTab={openTab} onNavigate={onNavigate} />}
      {tab === "documents" && (
        <DocumentsTab
          agreements={agreements}
          drafts={drafts}
          onPublish={(policy) =>
            act(
              () => engine.publishPolicyWithAudit(policy.policyId, currentActor, "Published from the control center"),
              `${policy.title} ${policy.version} is published`,
            )
          }
        />
      )}
      {tab === "pages" && <PagesTab pages={pages} crawlers={crawlers} />}
      {tab === "apps" && (
        <AppsTab
          apps={apps}
          onSave={(appId, changes) => {
            // Reads again at once, so the list shows the new entry without waiting for the next
            // interval. This happens after a refusal too, and the engine's answer goes back to the
            // form either way.
            const answer = engine.updateAppDistribution(appId, changes, currentActor);
            read();
            return answer;
          }}
        />
      )}
      {tab === "measurement" && <MeasurementTab cookies={cookies} events={events} />}
      {tab === "trail" && (
        <Sheet>
          <TrailTable
            lines={trail.map(({ id, timestamp, action, actorName, targetId, details }) => ({
              id,
              at: timestamp,
              action,
              who: actorName,
              on: targetId,
              details,
            }))}
          />
        </Sheet>
      )}
      {isEditing && (
        <CompanyForm
          company={engine.getLegalEntityConfig()}
          onSave={(changes) => {
            // Works like saving an app: change, read again, return the answer. The company itself
            // is not part of the picture but is fetched from the engine whenever this dialog is
            // drawn.
            const answer = engine.updateLegalEntityConfig(changes, currentActor);
            read();
            return answer;
          }}
          onClose={() => setEditing(false)}
        />
      )}
    </Console>
  );
}

/**
 * Sums up all areas in one headline and names the areas behind it. Only the most pressing kind is
 * told: with two areas at ACTION_REQUIRED and three at WARNING, the headline counts the two and
 * the proof lists their titles, while the three go unmentioned.
 */
function stateOf(modules: readonly ModuleHealthStatus[]): { state: string; proof: string } {
  const urgent = modules.filter(({ status }) => status === "ACTION_REQUIRED");
  // Takes in every status other than the two named, so one that is added later calls for a look
  // and does not pass as being in order.
  const others = modules.filter(({ status }) => status !== "ACTION_REQUIRED" && status !== "HEALTHY");
  // If nothing is urgent, the others are named. If both lists are empty, the proof is an empty
  // text beside "Everything is in order".
  const named = urgent.length ? urgent : others;
  return {
    state: urgent.length
      ? `${countOf(urgent.length, "area needs", "areas need")} you`
      : others.length
        ? `${countOf(others.length, "area")} to look at`
        : "Everything is in order",
    proof: named.map(({ title }) => title).join(" · "),
  };
}
