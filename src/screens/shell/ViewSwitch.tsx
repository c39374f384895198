/** The open view: its screen, a notice where the person may not look, or word that it is still to come. */
import { Button } from "@mantine/core";
import { Hourglass, LockKeyhole } from "lucide-react";
import { memo } from "react";
import { isViewId, VIEWS } from "../../shared/views.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { FetchedScreen, ScreenOpening } from "../../ui/kit/layers/FetchedScreen.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import styles from "./AppShell.module.css";
import { findView } from "./registry.ts";
import type { Shell } from "./useShell.ts";

export const viewPropsOf = (shell: Shell, view: string): ViewProps => ({
  businessId: shell.businessId,
  shop: shell.shop,
  industry: shell.industry,
  tenantSlug: shell.session?.tenant.slug || shell.businessId,
  actor: shell.actor,
  openView: shell.openView,
  goBack: shell.goBack,
  openedWith: shell.navigation.told[view] ?? {},
});

/** An unknown view is the dashboard, as for somebody who followed an old link. */
export const offerOf = (shell: Shell, view = shell.navigation.view) =>
  findView(isViewId(view) ? view : "dashboard", {
    industry: shell.industry,
    staffRoleKind: shell.person.staffRoleKind,
  });

export const nameOf = (view: string): string => {
  const { name, fullName = name } = VIEWS[isViewId(view) ? view : "dashboard"];
  return fullName;
};

export const ViewSwitch = memo(function ViewSwitch({ shell }: { shell: Shell }) {
  const { view } = shell.navigation;
  // A screen left open overnight is drawn anew, so that whatever says "today" means the new day.
  useBusinessDay();
  if (!shell.isAllowed) return <Restricted shell={shell} />;
  const offer = offerOf(shell);
  const name = nameOf(view);
  if (!offer) {
    const { defaultView } = shell.person;
    return <StillToCome name={name} onLeave={view === defaultView ? undefined : () => shell.openPlace(defaultView)} />;
  }
  if (!shell.areBooksOpen && !offer.opensEarly) return <ScreenOpening />;
  return (
    <AppErrorBoundary contextLabel={name} onBackHome={() => shell.openPlace(shell.person.defaultView)}>
      <FetchedScreen load={offer.load} props={viewPropsOf(shell, view)} />
    </AppErrorBoundary>
  );
});

function Restricted({ shell }: { shell: Shell }) {
  return (
    <section className={styles.notice}>
      <LockKeyhole size={24} aria-hidden />
      <h1>Module Access Restricted</h1>
      <p>Your Store Admin has not enabled access to this module for your account ({shell.person.staffName}).</p>
      <Button onClick={() => shell.openPlace(shell.person.defaultView || "help-support")}>
        Go to Allowed Workspace
      </Button>
    </section>
  );
}

export const StillToCome = ({ name, onLeave }: { name: string; onLeave?: (() => void) | undefined }) => (
  <EmptyText
    icon={<Hourglass size={24} />}
    hint="Yeh screen is version mein abhi nahi hai."
    {...(onLeave && { actionLabel: "Return to Dashboard", onAction: onLeave })}
  >
    {name}
  </EmptyText>
);
