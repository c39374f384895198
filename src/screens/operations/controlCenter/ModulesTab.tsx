/*
 * Lists the platform's areas by health and leads the operator to where each one is put right. The
 * places table maps an area's key to a tab of this console or to another screen, and the "Open"
 * button calls onTab or onNavigate accordingly. ModuleBadge turns a status into the same badge for
 * the row and the detail.
 */
import { Button } from "@mantine/core";
import { CircleCheck, TriangleAlert } from "lucide-react";
import type { ModuleHealthStatus } from "../../../engines/operations/index.ts";
import { isViewId, type ViewId } from "../../../shared/views.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { WorkList } from "../WorkList.tsx";

/**
 * The tabs that an area may lead to. Each name must also be a tab of AdminControlCenter, which
 * receives it.
 */
type OwnTab = "documents" | "pages" | "apps" | "measurement";

/** Where an area's work is done: a tab of this console, or a screen of its own. */
const places: Partial<Record<string, { tab: OwnTab } | { view: string }>> = {
  LEGAL: { view: "admin-legal-management" },
  CONSENT: { tab: "documents" },
  PRIVACY: { view: "admin-trust-console" },
  DELETIONS: { view: "admin-trust-console" },
  SUPPORT: { view: "admin-trust-console" },
  GRIEVANCES: { view: "admin-trust-console" },
  WEBSITE: { tab: "pages" },
  SEO: { tab: "pages" },
  APPS: { tab: "apps" },
  COOKIES: { tab: "measurement" },
  ANALYTICS: { view: "admin-analytics-measurement" },
  ATTRIBUTION: { view: "admin-analytics-measurement" },
};

interface ModulesTabProps {
  modules: readonly ModuleHealthStatus[];
  onTab(tab: OwnTab): void;
  onNavigate?: ((view: ViewId) => void) | undefined;
}

/**
 * Splits the areas on HEALTHY alone, so any other status, even an unknown one, lands under "Needs
 * you".
 */
export const ModulesTab = ({ modules, onTab, onNavigate }: ModulesTabProps) => (
  <WorkList
    label="Areas"
    groups={[
      ["Needs you", modules.filter(({ status }) => status !== "HEALTHY")],
      ["In order", modules.filter(({ status }) => status === "HEALTHY")],
    ]}
    keyOf={({ moduleKey }) => moduleKey}
    row={({ title, summary, status }) => ({ name: title, details: summary, badge: <ModuleBadge status={status} /> })}
    detail={({ title, summary, status, actionItem, itemCount, lastCheckedAt }) => (
      <>
        <PageTitle section title={title} badge={<ModuleBadge status={status} />} />
        <p>{summary}</p>
        <Details
          items={[
            ["Next step", actionItem ?? "Nothing to do"],
            ["Records", itemCount ?? "–"],
            ["Checked", rowTime(lastCheckedAt)],
          ]}
        />
      </>
    )}
    actions={({ moduleKey }) => {
      // An area whose key is not in the table gets no button.
      const place = places[moduleKey];
      if (!place) return null;
      if ("tab" in place) return <Button onClick={() => onTab(place.tab)}>Open</Button>;
      // A constant of its own keeps the type that isViewId proves, so the click handler below may
      // pass it as a ViewId.
      const { view } = place;
      // The table holds views as plain strings, so the name is checked at run time. The button is
      // left out if the view is unknown or the caller gave no way to navigate.
      return onNavigate && isViewId(view) && <Button onClick={() => onNavigate(view)}>Open</Button>;
    }}
    empty="There are no areas."
  />
);

/**
 * Badge text and tone for the known statuses; CONFIGURATION_REQUIRED is shortened to "CONFIG
 * REQUIRED".
 */
const words: Record<string, readonly [text: string, tone: BadgeTone]> = {
  HEALTHY: ["HEALTHY", "green"],
  CONFIGURATION_REQUIRED: ["CONFIG REQUIRED", "orange"],
  ACTION_REQUIRED: ["ACTION REQUIRED", "red"],
  WARNING: ["WARNING", "yellow"],
};

function ModuleBadge({ status }: { status: string }) {
  // A status without an entry reads "DISABLED" in gray, and the check further down leaves out its
  // icon.
  const [text, tone] = words[status] ?? ["DISABLED", "gray"];
  // Only HEALTHY gets the check mark; the other known statuses share the warning triangle.
  const Icon = status === "HEALTHY" ? CircleCheck : TriangleAlert;
  return (
    <StateBadge tone={tone}>
      {words[status] && <Icon size={14} aria-hidden />} {text}
    </StateBadge>
  );
}
