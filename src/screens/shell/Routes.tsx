/** Which screen stands behind an address. The first route that fits is shown. */
import { type ReactNode, useState } from "react";
import { FetchedScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import { KitProvider } from "../../ui/page/KitProvider.tsx";
import {
  asksForDeveloperMode,
  isLegalRegistryPath,
  isMerchantAppPath,
  isStaffLoginPath,
  isSuperAdminPath,
  navigateToPath,
  normalizeRoutePath,
} from "../../ui/page/paths.ts";
import { isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { loadMerchantGate } from "./loadMerchantGate.ts";
import { Page } from "./Page.tsx";
import { PhoneFrame } from "./PhoneFrame.tsx";
import { findPage } from "./registry.ts";
import { StaffDoor } from "./StaffDoor.tsx";

const loadDemo = () => import("./Demo.tsx");
const openApp = () => navigateToPath("/app");
const openWebsite = () => navigateToPath("/");

export default function Routes({ path }: { path: string }) {
  const [isDeveloper, setDeveloper] = useState(() => !!findPage("developer") && asksForDeveloperMode(window.location));
  const leaveDeveloperMode = () => {
    setDeveloper(false);
    const query = new URLSearchParams(window.location.search);
    query.delete("dev");
    window.history.pushState(null, "", `${window.location.pathname}${query.size ? `?${query}` : ""}`);
  };
  return (
    <PhoneFrame>
      <KitProvider>
        {isDeveloper ? (
          <Page id="developer" props={{ onExitDev: leaveDeveloperMode, DemoScreen, Phase4aSuite }} />
        ) : (
          <RoutedScreen path={path} />
        )}
      </KitProvider>
    </PhoneFrame>
  );
}

/** A shell that belongs to nobody: it asks the server for nothing and leaves the device's sign-in alone. */
const DemoScreen = (props: { view?: string }) => <FetchedScreen load={loadDemo} props={props} />;
const Phase4aSuite = () => <Page id="phase4a-tester" props={{}} />;

/** Inside the desktop shell every address but the legal pages is the merchant's app. */
function RoutedScreen({ path }: { path: string }) {
  const isDesktop = isDesktopAppEnvironment();
  if (isLegalRegistryPath(path)) {
    const props = { route: normalizeRoutePath(path), onNavigate: navigateToPath, onLaunchMerchantApp: openApp };
    return routed("Statutory Legal Registry", <Page id="legal" props={props} />);
  }
  if (isDesktop || isMerchantAppPath(path)) {
    return routed(
      "Quenvo Merchant App",
      <FetchedScreen load={loadMerchantGate} props={{ isDesktopShell: isDesktop }} />,
    );
  }
  if (isSuperAdminPath(path)) return routed("Master Super Admin Portal", <Page id="super-admin" props={{}} />);
  if (isStaffLoginPath(path)) return routed("Quenvo Staff Portal", <StaffDoor />);
  return routed(
    "Quenvo Public Website",
    <Page id="landing" props={{ onLaunchMerchantApp: openApp, loadSignIn: findPage("sign-in")?.load }} />,
  );
}

const routed = (label: string, screen: ReactNode) => (
  <AppErrorBoundary key={label} contextLabel={label} onBackHome={openWebsite}>
    {screen}
  </AppErrorBoundary>
);
