/** The state of one open shell: whose shop, which view, and the moves between views. */
import { useCallback, useEffect, useLayoutEffect, useMemo, useRef, useState } from "react";
import type { IndustryType } from "../../config/industryRegistry/counter.ts";
import { oneLineAddress } from "../../shared/address.ts";
import { canAccessView, splitPlace, VIEWS } from "../../shared/views.ts";
import { showToast } from "../../ui/kit/hooks/useToast.ts";
import { ROUTE_CHANGE_EVENT } from "../../ui/page/paths.ts";
import { useBooksOpen } from "../../ui/page/useBooksOpen.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import type { OpenView } from "../../ui/page/view.ts";
import { type AuthSession, isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import { type BusinessCategory, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import {
  BUSINESS_PROFILE_UPDATED_EVENT,
  type BusinessProfile,
  buildFallbackProfile,
  getBusinessProfile,
} from "../../utils/onboardingEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { takeFirstView } from "./firstView.ts";
import {
  goBack,
  guardTarget,
  type Navigation,
  openPlace,
  openView,
  replaceView,
  startNavigation,
  viewOfPath,
} from "./navigation.ts";
import { rememberNewShop } from "./refreshSession.ts";
import { startShopWork } from "./registry.ts";
import { actorOf, industryOf, shopOf, shopTrade } from "./shopProfile.ts";

export type Shell = ReturnType<typeof useShell>;

export function useShell(session: AuthSession | null, initialBusinessId: string) {
  const [chosenBusinessId, setChosenBusinessId] = useState(initialBusinessId);
  const businessId = session?.tenant.id || chosenBusinessId;
  const person = useMemo(() => personOf(session), [session]);
  const actor = useMemo(() => actorOf(session), [session]);
  const shop = useShopProfile(session, businessId);
  const industry = industryOf(shop);
  const areBooksOpen = useBooksOpen();
  useOpenBooks(businessId, industry, shop, session, areBooksOpen);

  const isStaff = person.mode === "STAFF";
  const [navigation, setNavigation] = useState<Navigation>(() => startNavigation(takeFirstView(person)));
  const mayOpen = useCallback(
    (place: string) => canAccessView(splitPlace(place)[0], person.allowedModules, !isStaff, place),
    [person, isStaff],
  );
  const open: OpenView = useCallback(
    (view, openWith) => {
      const { tab } = (openWith ?? {}) as { tab?: string };
      if (mayOpen(tab ? `${view}:${tab}` : view)) setNavigation((now) => openView(now, view, openWith));
      else showToast(`${VIEWS[view].name} aapke login mein nahi hai. Owner se access maang lein.`, "warning");
    },
    [mayOpen],
  );
  /** For menus and stored choices, which write a place as text. */
  const openAsWritten = useCallback(
    (place: string) => {
      if (mayOpen(place)) setNavigation((now) => openPlace(now, place));
    },
    [mayOpen],
  );
  const isAllowed = mayOpen(guardTarget(navigation));

  // The owner may take a module away while its screen is open here.
  useEffect(() => {
    if (!isAllowed) setNavigation((now) => replaceView(now, person.defaultView || "help-support"));
  }, [isAllowed, person.defaultView]);

  useEffect(() => {
    if (isDesktopAppEnvironment()) return;
    const follow = () => {
      const view = viewOfPath(window.location.pathname);
      if (view) setNavigation((now) => replaceView(now, view));
    };
    window.addEventListener("popstate", follow);
    window.addEventListener(ROUTE_CHANGE_EVENT, follow);
    return () => {
      window.removeEventListener("popstate", follow);
      window.removeEventListener(ROUTE_CHANGE_EVENT, follow);
    };
  }, []);

  const back = useCallback(() => setNavigation((now) => goBack(now, person.defaultView)), [person.defaultView]);
  /** Only without a session: a signed-in person changes shops through the server. */
  const switchBusiness = useCallback((id: string) => {
    setChosenBusinessId(id);
    setNavigation(startNavigation("dashboard"));
  }, []);

  return useUnchanged({
    session,
    businessId,
    shop,
    industry,
    isRestaurant: industry === "RESTAURANT_CAFE_KESTRAVA",
    areBooksOpen,
    actor,
    person,
    isStaff,
    navigation,
    isAllowed,
    mayOpen,
    openView: open,
    openPlace: openAsWritten,
    goBack: back,
    switchBusiness,
  });
}

/** The same object until one of its parts changes, so that opening a menu does not draw the whole view again. */
function useUnchanged<T extends Record<string, unknown>>(parts: T): T {
  const kept = useRef(parts);
  if (Object.entries(parts).some(([name, part]) => kept.current[name] !== part)) kept.current = parts;
  return kept.current;
}

/** Without a session it is the demonstration owner, whoever is signed in on this device. */
function personOf(session: AuthSession | null) {
  const person = getActiveSession();
  return session
    ? person
    : { ...person, mode: "OWNER" as const, staffRoleKind: "OWNER" as const, defaultView: "dashboard" };
}

function useShopProfile(session: AuthSession | null, businessId: string): BusinessProfile {
  const [revision, setRevision] = useState(0);
  useEffect(() => {
    const reread = () => setRevision((count) => count + 1);
    window.addEventListener(BUSINESS_PROFILE_UPDATED_EVENT, reread);
    return () => window.removeEventListener(BUSINESS_PROFILE_UPDATED_EVENT, reread);
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a saved profile is read again
  return useMemo(
    () => shopOf(session, getBusinessProfile(businessId), () => buildFallbackProfile(businessId)),
    [session, businessId, revision],
  );
}

const counterCategories: { readonly [Industry in IndustryType]?: BusinessCategory } = {
  USED_CAR_DEALER_AUTO: "USED_CARS",
  MOBILE_ELECTRONICS: "MOBILE_REPAIR",
};

/** Points the engines at this shop, and starts and ends what runs beside its screens. */
function useOpenBooks(
  businessId: string,
  industry: IndustryType,
  shop: BusinessProfile,
  session: AuthSession | null,
  areBooksOpen: boolean,
): void {
  const { syncTenantIndustry } = useIndustry();
  const isSignedIn = session !== null;
  const trade = shopTrade(shop);

  // Before the first view reads a book.
  useState(() => DukanStoreEngine.setActiveTenant(businessId));

  // Before the paint: screens read the shop's kind from the page's own industry.
  useLayoutEffect(() => {
    DukanStoreEngine.setActiveTenant(businessId);
    // Other windows print and save for the shop named here: a demonstration has no part in that.
    for (const key of isSignedIn ? ["zr_active_tenant_id", "tolvenu_active_tenant_id"] : [])
      safeStorage.setItem(key, businessId);
    syncTenantIndustry(businessId, trade);
    if (areBooksOpen) DukanStoreEngine.setBusinessCategory(counterCategories[industry] ?? "RETAIL", businessId);
  }, [businessId, industry, trade, isSignedIn, areBooksOpen, syncTenantIndustry]);

  useEffect(
    () => (isSignedIn && areBooksOpen ? startShopWork({ businessId, industry }) : undefined),
    [businessId, industry, isSignedIn, areBooksOpen],
  );

  useEffect(() => {
    if (session) rememberNewShop(session);
  }, [session]);

  const slug = session?.tenant.slug || businessId;
  const isSaved = getBusinessProfile(businessId) !== undefined;
  const meta = useMemo(() => JSON.stringify(restaurantMeta(shop, slug, isSaved)), [shop, slug, isSaved]);
  useEffect(() => {
    if (!isSignedIn || industry !== "RESTAURANT_CAFE_KESTRAVA") return;
    void import("../../utils/restaurantOmniEngine/index.ts").then(({ RestaurantOmniEngine }) =>
      RestaurantOmniEngine.followShopProfile(businessId, JSON.parse(meta)),
    );
  }, [businessId, industry, isSignedIn, meta]);
}

/** What table menus and receipts of other devices say about the restaurant. */
function restaurantMeta(shop: BusinessProfile, slug: string, isSaved: boolean) {
  // Removed by somebody; a till without a profile of its own has nothing to say.
  const empty = isSaved ? "" : undefined;
  return {
    name: shop.businessName,
    tagline: shop.tagline || empty,
    logoUrl: shop.logoUrl || empty,
    // Of whoever signs in, unless the profile has them.
    phone: shop.ownerMobile || undefined,
    ownerEmail: shop.ownerEmail || undefined,
    address: oneLineAddress(shop.address) || empty,
    fssai: shop.fssaiNumber || empty,
    headerNote: shop.invoiceSettings.headerNote || empty,
    footerNote: shop.invoiceSettings.defaultNotes || empty,
    slug,
  };
}
