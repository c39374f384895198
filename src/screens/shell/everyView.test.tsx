import { act, render, screen } from "@testing-library/react";
import { beforeEach, expect, test, vi } from "vitest";
import { isViewId, PLACES } from "../../shared/views.ts";
import { FetchedScreen, fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { type AuthSession, storeStaffSession } from "../../utils/apiBase.ts";
import { buildFallbackProfile } from "../../utils/onboardingEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import AppShell from "./AppShell.tsx";
import { findView } from "./registry.ts";
import { actorOf, industryOf, shopOf } from "./shopProfile.ts";

const views = PLACES.filter(isViewId);
const owner: AuthSession = {
  token: "t",
  user: { id: "u", role: "OWNER", fullName: "Asha" },
  tenant: { id: "biz", tradeName: "Balaji", businessCategory: "KIRANA" },
};

beforeEach(() => {
  safeStorage.clear();
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("no network")));
});

const offered = (["KIRANA_GENERAL_RETAIL", "RESTAURANT_CAFE_KESTRAVA"] as const).flatMap((industry) =>
  views.filter((view) => findView(view, { industry, staffRoleKind: "OWNER" })).map((view) => [view, industry] as const),
);

test.each(offered)("%s opens in a new shop (%s) without a network", async (view, industry) => {
  const session = { ...owner, tenant: { ...owner.tenant, businessCategory: industry } };
  const shop = shopOf(session, undefined, () => buildFallbackProfile("biz"));
  const props: ViewProps = {
    businessId: "biz",
    shop,
    industry: industryOf(shop),
    tenantSlug: "balaji",
    actor: actorOf(session),
    openView: () => undefined,
    goBack: () => undefined,
    openedWith: {},
  };
  const { load } = findView(view, { industry, staffRoleKind: "OWNER" })!;
  await fetchScreen(load);
  const { container } = render(
    <PageProviders>
      <KitProvider>
        <FetchedScreen load={load} props={props} />
      </KitProvider>
    </PageProviders>,
  );
  await act(async () => undefined);
  expect(container.textContent).not.toBe("");
});

test("no way into a view leads staff past what the owner opened to them", () => {
  const waiter = { ...owner, user: { id: "w", role: "STAFF_WAITER", fullName: "Ravi", allowedModules: ["TABLES"] } };
  for (const view of ["dashboard", "sales-pos", "settings:general", "super-admin", "public-website", "no-such-view"]) {
    storeStaffSession(waiter);
    sessionStorage.setItem("zr_open_view_after_login", view);
    const page = render(
      <PageProviders>
        <KitProvider>
          <AppShell authSession={waiter} />
        </KitProvider>
      </PageProviders>,
    );
    expect(screen.getByText("Waiter Table & Order")).toBeTruthy();
    page.unmount();
  }
});
