/** The website in its own right, without the stores, widgets and routes of the shop's own people. */
import { StrictMode, useEffect } from "react";
import { createRoot } from "react-dom/client";
import { FetchedScreen, fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import { isLegalRegistryPath, isWebsitePath, navigateToPath, normalizeRoutePath } from "../../ui/page/paths.ts";
import { wearPlatformColours } from "../../ui/page/platformColours.ts";
import { ThemeProvider } from "../../ui/page/providers/ThemeProvider.tsx";
import { usePath } from "../../ui/page/usePath.ts";
import type { PageProps } from "../../ui/page/view.ts";

type LoadSignIn = PageProps["landing"]["loadSignIn"];

const loadLanding = () => import("./landing/MerchantLandingPage.tsx");
const loadLegalPages = () => import("./legalPages/LegalRegistryPage.tsx");

export async function openWebsite(root: HTMLElement, loadSignIn: LoadSignIn): Promise<void> {
  const isLegal = isLegalRegistryPath(window.location.pathname);
  await (isLegal ? fetchScreen(loadLegalPages) : fetchScreen(loadLanding)).catch(() => undefined);
  createRoot(root).render(
    <StrictMode>
      <ThemeProvider>
        <Website loadSignIn={loadSignIn} />
      </ThemeProvider>
    </StrictMode>,
  );
}

const openApp = () => navigateToPath("/app");

function Website({ loadSignIn }: { loadSignIn: LoadSignIn }) {
  const path = usePath();
  const isHere = isWebsitePath(path);
  // Once there is something to read.
  useEffect(() => void wearPlatformColours(), []);
  // The shop's page is another one: its code and its books are loaded with it.
  useEffect(() => {
    if (!isHere) window.location.reload();
  }, [isHere]);
  if (!isHere) return null;
  const isLegal = isLegalRegistryPath(path);
  return (
    <AppErrorBoundary
      key={String(isLegal)}
      contextLabel={isLegal ? "Statutory Legal Registry" : "Quenvo Public Website"}
      onBackHome={() => navigateToPath("/")}
    >
      {isLegal ? (
        <FetchedScreen
          load={loadLegalPages}
          props={{ route: normalizeRoutePath(path), onNavigate: navigateToPath, onLaunchMerchantApp: openApp }}
        />
      ) : (
        <FetchedScreen load={loadLanding} props={{ onLaunchMerchantApp: openApp, loadSignIn }} />
      )}
    </AppErrorBoundary>
  );
}
