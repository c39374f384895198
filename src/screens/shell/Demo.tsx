/** Screens of the system for the developer mode: real ones, for a shop of nobody. The till's own choices stay as they are. */
import { type ReactNode, useCallback, useMemo, useState } from "react";
import { DEFAULT_INDUSTRY, resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { demoShop } from "../../shared/demonstration.ts";
import { isViewId } from "../../shared/views.ts";
import { FetchedScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { describeIndustry, IndustryContext } from "../../ui/page/useIndustry.ts";
import type { OpenView, ViewProps } from "../../ui/page/view.ts";
import { buildFallbackProfile, getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import AppShell from "./AppShell.tsx";
import { findView } from "./registry.ts";
import { actorOf, industryOf, shopOf } from "./shopProfile.ts";

/** The kind of shop is kept here and not on the device, where the till reads it. */
function OwnIndustry({ children }: { children: ReactNode }) {
  const [industry, setIndustry] = useState(DEFAULT_INDUSTRY);
  const choose = useCallback((category: string) => {
    const chosen = resolveIndustryType(category);
    setIndustry(chosen);
    return chosen;
  }, []);
  const value = useMemo(
    () =>
      describeIndustry(industry, {
        setIndustry: choose,
        syncTenantIndustry: (_businessId, category) => choose(category),
      }),
    [industry, choose],
  );
  return <IndustryContext value={value}>{children}</IndustryContext>;
}

/** The wizard describes a sample shop that has a profile to go on with. */
const sampleShop = "biz_delhi_retail_01";

export default function Demo({ view }: { view?: string }) {
  return <OwnIndustry>{view ? <DemoView key={view} view={view} /> : <AppShell />}</OwnIndustry>;
}

function DemoView({ view }: { view: string }) {
  const businessId = view === "onboarding-wizard" ? sampleShop : demoShop;
  const [told, tell] = useState<object>({});
  const props = useMemo((): ViewProps => {
    const shop = shopOf(null, getBusinessProfile(businessId), () => buildFallbackProfile(businessId));
    const openView: OpenView = (next, openWith) => {
      // Its tabs work; other views are behind the whole shell.
      if (next === view) tell(openWith ?? {});
    };
    return {
      businessId,
      shop,
      industry: industryOf(shop),
      tenantSlug: businessId,
      actor: actorOf(null),
      openView,
      goBack: () => undefined,
      openedWith: told as ViewProps["openedWith"],
    };
  }, [businessId, view, told]);
  const offer = isViewId(view) && findView(view, { industry: props.industry, staffRoleKind: "OWNER" });
  return offer ? <FetchedScreen load={offer.load} props={props} /> : null;
}
