/** The page's root: what every screen needs around it, and the screen that the address asks for. */
import { type ReactNode, useEffect, useState } from "react";
import { AppErrorBoundary } from "../../ui/AppErrorBoundary.tsx";
import { KitProvider } from "../../ui/KitProvider.tsx";
import {
  isLegalRegistryPath,
  isMerchantAppPath,
  isStaffLoginPath,
  isSuperAdminPath,
  navigateToPath,
  normalizeRoutePath,
  parseQrOrderPath,
  ROUTE_CHANGE_EVENT,
} from "../../ui/paths.ts";
import { PageProviders } from "../../ui/providers/index.tsx";
import { loadThemeConfig } from "../../ui/themeConfig.ts";
import { isDesktopAppEnvironment, isOwnerSession } from "../../utils/apiBase.ts";
import { FetchedScreen, fetchScreen } from "./FetchedScreen.tsx";
import { Page } from "./Page.tsx";
import { PhoneFrame } from "./PhoneFrame.tsx";

const openApp = () => navigateToPath("/app");
const openWebsite = () => navigateToPath("/");

export function AppRoot() {
  const path = usePath();
  useEffect(() => void loadThemeConfig(), []);
  const [isDeveloper, setDeveloper] = useState(() => asksForDeveloperMode(window.location));
  const leaveDeveloperMode = () => {
    setDeveloper(false);
    const query = new URLSearchParams(window.location.search);
    query.delete("dev");
    window.history.pushState(null, "", `${window.location.pathname}${query.size ? `?${query}` : ""}`);
  };

  return (
    <PageProviders>
      <KitProvider>
        <PhoneFrame>
          {isDeveloper ? (
            <Page id="developer" props={{ onExitDev: leaveDeveloperMode }} />
          ) : (
            <RoutedScreen path={path} />
          )}
        </PhoneFrame>
      </KitProvider>
    </PageProviders>
  );
}

/** The first route that fits is shown; inside the desktop shell every other address is the merchant's app. */
function RoutedScreen({ path }: { path: string }) {
  const isDesktop = isDesktopAppEnvironment();
  const table = parseQrOrderPath(path);
  if (table) return routed("Table QR Self-Ordering Menu", <Page id="table-menu" props={table} />);
  if (isLegalRegistryPath(path)) {
    const props = { route: normalizeRoutePath(path), onNavigate: navigateToPath, onLaunchMerchantApp: openApp };
    return routed("Statutory Legal Registry", <Page id="legal" props={props} />);
  }
  if (!isDesktop && isSuperAdminPath(path)) {
    return routed("Master Super Admin Portal", <Page id="super-admin" props={{}} />);
  }
  if (!isDesktop && isStaffLoginPath(path)) {
    const props = {
      onAuthenticated: openApp,
      onBackToWebsite: openWebsite,
      onBackToAdmin: isOwnerSession() ? openApp : undefined,
    };
    return routed("Quenvo Staff Portal", <Page id="staff-login" props={props} />);
  }
  if (isDesktop || isMerchantAppPath(path)) {
    return routed(
      "Quenvo Merchant App",
      <FetchedScreen load={loadMerchantGate} props={{ isDesktopShell: isDesktop }} />,
    );
  }
  return routed("Quenvo Public Website", <Page id="landing" props={{ onLaunchMerchantApp: openApp }} />);
}

const loadMerchantGate = () => import("./MerchantGate.tsx");

/** Fetches the code behind an address before the page is drawn; whatever fails is fetched again when it is shown. */
export async function prepareScreen(path: string): Promise<void> {
  const isMerchant = isMerchantAppPath(path) || isDesktopAppEnvironment();
  if (isMerchant && !parseQrOrderPath(path)) await fetchScreen(loadMerchantGate).catch(() => undefined);
}

const routed = (label: string, screen: ReactNode) => (
  <AppErrorBoundary key={label} contextLabel={label} onBackHome={openWebsite}>
    {screen}
  </AppErrorBoundary>
);

const asksForDeveloperMode = ({ search, hash }: Location): boolean =>
  /dev=true/i.test(search) || /dev=true/i.test(hash);

function usePath(): string {
  const [path, setPath] = useState(() => window.location.pathname);
  useEffect(() => {
    const read = () => setPath(window.location.pathname);
    window.addEventListener("popstate", read);
    window.addEventListener(ROUTE_CHANGE_EVENT, read);
    return () => {
      window.removeEventListener("popstate", read);
      window.removeEventListener(ROUTE_CHANGE_EVENT, read);
    };
  }, []);
  useEffect(() => {
    if (path) document.title = "Quenvo Rezu";
  }, [path]);
  return path;
}
