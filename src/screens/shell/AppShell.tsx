/** The merchant's workspace: sidebar, header and the open view, with what lies over them. */
import { type CSSProperties, useLayoutEffect, useMemo, useState } from "react";
import { sellsOnInstalments, wordsOfTrade } from "../../config/industryRegistry/counter.ts";
import { demoShop } from "../../shared/demonstration.ts";
import { splitPlace } from "../../shared/views.ts";
import { useLanguage } from "../../ui/kit/hooks/useLanguage.ts";
import { useMobilePreview } from "../../ui/kit/hooks/useMobilePreview.ts";
import { useStillPage } from "../../ui/kit/hooks/useStillPage.ts";
import { PageBar } from "../../ui/kit/layers/PageHeader.tsx";
import { PageToolsPlace } from "../../ui/kit/layers/PageTools.tsx";
import { languageOfView } from "../../ui/page/hindi/views.ts";
import { navigateToPath } from "../../ui/page/paths.ts";
import { ScreenFitControls } from "../../ui/page/ScreenFitControls.tsx";
import { signOut } from "../../ui/page/signOut.ts";
import { useOnline } from "../../ui/page/useOnline.ts";
import { type AuthSession, isDesktopAppEnvironment, isOwnerSession } from "../../utils/apiBase.ts";
import { savingTrouble } from "../../utils/documents/index.ts";
import styles from "./AppShell.module.css";
import { AppHeader } from "./header/AppHeader.tsx";
import { DesktopUpdateBanner } from "./layout/DesktopUpdateBanner.tsx";
import { MobileBottomNav } from "./layout/MobileBottomNav.tsx";
import { Notices } from "./layout/Notices.tsx";
import { ShellLayers } from "./layout/ShellLayers.tsx";
import { guardTarget } from "./navigation.ts";
import { shopTrade } from "./shopProfile.ts";
import { buildSidebarMenu } from "./sidebar/menu.ts";
import { Sidebar } from "./sidebar/Sidebar.tsx";
import { useLayer, useViewFocus } from "./useFocus.ts";
import { useNews } from "./useNews.ts";
import { useOpenKots } from "./useOpenKots.ts";
import { useOwnNames } from "./useOwnNames.ts";
import { usePresence } from "./usePresence.ts";
import { useShell } from "./useShell.ts";
import { useShellKeys } from "./useShellKeys.ts";
import { useWhatsAppLink } from "./useWhatsAppLink.ts";
import { nameOf, offerOf, ViewSwitch } from "./ViewSwitch.tsx";

export interface AppShellProps {
  /** Used only without a session, by the developer mode. */
  initialBusinessId?: string;
  authSession?: AuthSession | null;
  /** The server no longer knows this session: the till works on, and asks for a new sign-in. */
  isRefusedByServer?: boolean;
  /** The server sees this person otherwise than the session does. */
  onSessionOutdated?(): void;
  onLogoutSession?(options: { openStaffTab: boolean }): void;
}

export default function AppShell({
  initialBusinessId = demoShop,
  authSession = null,
  isRefusedByServer = false,
  onSessionOutdated,
  onLogoutSession,
}: AppShellProps) {
  const shell = useShell(authSession, initialBusinessId);
  const { businessId, shop, industry, person, isStaff, isRestaurant, navigation, openView, openPlace } = shell;
  const { layer, open, close } = useLayer();
  const main = useViewFocus(navigation.view);

  const { t, language } = useLanguage();
  const viewLanguage = language === "hi" ? languageOfView(navigation.view) : undefined;
  useOwnNames(businessId, isRestaurant, shell.areBooksOpen);
  const { isMobileView } = useMobilePreview();
  const mayLinkWhatsApp = !isStaff || person.allowedModules.includes("WHATSAPP");
  // While the books are still opening the counter has better things to do than to ask the server for news.
  const asksServer = authSession !== null && shell.areBooksOpen;
  const whatsApp = useWhatsAppLink(asksServer && mayLinkWhatsApp ? businessId : undefined, layer === "whatsapp");
  const openKots = useOpenKots(businessId, isRestaurant && shell.mayOpen("restaurant-kot"));
  const token = asksServer ? authSession.token : undefined;
  usePresence(businessId, navigation.view, token, isRefusedByServer ? undefined : onSessionOutdated);
  const offer = offerOf(shell);
  useNews(isRestaurant, !(shell.isAllowed && offer?.saysGuestOrders));

  const isDesktop = isDesktopAppEnvironment();
  const isOnline = useOnline();
  const logOut = () => {
    if (authSession) signOut();
    if (onLogoutSession) onLogoutSession({ openStaffTab: false });
    else navigateToPath("/");
  };
  // A wrong tap would close the counter until the network is back, or hide that the last bills are not saved.
  const askToLogOut = () => (savingTrouble() || (authSession && !isOnline) ? open("log-out") : logOut());
  const openStaffLogin = () => (isDesktop ? open("staff-login") : navigateToPath("/staff-login"));
  const returnToAdmin = isStaff && isOwnerSession() ? () => open("owner-check") : undefined;

  useShellKeys({
    onQuickBill: person.canAccessBilling ? () => open("quick-bill") : undefined,
    onPalette: () => open("palette"),
    onBack: () => {
      const [home] = splitPlace(person.defaultView);
      if (layer) close();
      else if (navigation.view !== home) openPlace(person.defaultView);
      else return false;
      return true;
    },
  });

  const menu = useMemo(
    () =>
      buildSidebarMenu({
        isRestaurant,
        sellsInInstalments: sellsOnInstalments(industry),
        person,
        t,
      }),
    [isRestaurant, industry, person, t],
  );
  const [zoomPercent, setZoomPercent] = useState(100);
  useLayoutEffect(() => {
    const { style } = document.documentElement;
    style.setProperty("--page-zoom", String(zoomPercent / 100));
    return () => void style.removeProperty("--page-zoom");
  }, [zoomPercent]);
  const [isZoomBarOpen, setZoomBarOpen] = useState(false);
  const [toolsPlace, setToolsPlace] = useState<HTMLElement | null>(null);
  const hasPageBar = navigation.view !== "dashboard" && !offer?.drawsPageBar;

  // The platform's console and the public pages bring a frame of their own.
  const fillsPage =
    shell.isAllowed &&
    (navigation.view === "public-website" || (!isDesktop && navigation.view.endsWith("super-admin")));
  useStillPage(!fillsPage);
  // Each view is drawn anew with what scrolls it, and so begins at its top.
  const opening = `${navigation.view} ${navigation.beginnings}`;
  if (fillsPage) return <ViewSwitch key={opening} shell={shell} />;

  return (
    <>
      <div className={styles.shell} style={zoomPercent === 100 ? undefined : zoomed(zoomPercent / 100)}>
        <Sidebar
          shop={shop}
          menu={menu}
          activeView={navigation.view}
          activeTarget={guardTarget(navigation)}
          industry={wordsOfTrade(shopTrade(shop))}
          trade={industry}
          isRestaurant={isRestaurant}
          homeView={person.defaultView}
          isWhatsAppLive={whatsApp.link.status === "CONNECTED"}
          showsWebsite={!isDesktop && !isStaff}
          onNavigate={openPlace}
          onOpenWhatsAppDrawer={() => open("whatsapp-drawer")}
          onReturnToAdmin={returnToAdmin}
          isMobileOpen={layer === "menu"}
          onCloseMobile={close}
        />
        <div className={styles.column}>
          <AppHeader
            shopName={shop.businessName}
            actor={shell.actor}
            roleLabel={person.staffTitle}
            openKots={openKots}
            whatsApp={mayLinkWhatsApp ? whatsApp : undefined}
            isWhatsAppOpen={layer === "whatsapp"}
            onWhatsAppToggle={(isOpen) => (isOpen ? open("whatsapp") : close())}
            onOpenPalette={() => open("palette")}
            onOpenBusinessSwitcher={isStaff ? undefined : () => open("switcher")}
            onToggleSidebar={() => open("menu")}
            onNavigate={openPlace}
            onOpenFastPos={person.canAccessBilling ? () => openView("sales-pos", { tab: "fast-touch" }) : undefined}
            onSwitchToStaffLogin={openStaffLogin}
            onReturnToAdmin={returnToAdmin}
            onToggleZoomBar={() => setZoomBarOpen((isOpen) => !isOpen)}
            onLogout={askToLogOut}
          />
          <Notices
            businessId={businessId}
            isRefusedByServer={isRefusedByServer}
            onSignIn={() => (isStaff ? openStaffLogin() : open("sign-in"))}
          />
          {isDesktop && <DesktopUpdateBanner businessId={businessId} />}
          <main className={styles.main} key={`${businessId}:${industry}`} ref={main} tabIndex={-1}>
            {hasPageBar && (
              <PageBar name={nameOf(navigation.view)} onBack={shell.goBack}>
                <div className={styles.tools} lang={viewLanguage} ref={setToolsPlace} />
              </PageBar>
            )}
            <PageToolsPlace value={toolsPlace}>
              <div className={styles.view} key={opening} lang={viewLanguage} data-view="">
                <ViewSwitch shell={shell} />
              </div>
            </PageToolsPlace>
          </main>
          {isMobileView && (
            <MobileBottomNav
              isStaff={isStaff}
              isRestaurant={isRestaurant}
              allowedModules={person.allowedModules}
              activeView={navigation.view}
              onNavigate={openPlace}
            />
          )}
        </div>
        <ShellLayers shell={shell} layer={layer} onClose={close} onReturnToAdmin={returnToAdmin} onLogOut={logOut} />
      </div>
      {/* Always there, because it applies the stored zoom; in sight only when asked for, so that it covers no bill.
          It stays as large as it is, or its buttons would run away from the pointer. */}
      <div hidden={!isZoomBarOpen}>
        <ScreenFitControls isMobileView={isMobileView} onWebZoomChange={setZoomPercent} />
      </div>
    </>
  );
}

/** Scaled, and still exactly as large as the window. */
const zoomed = (factor: number): CSSProperties => ({
  zoom: factor,
  height: `calc(var(--page-height, 100dvh) / ${factor})`,
});
