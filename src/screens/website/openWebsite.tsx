/** The website in its own right, without the stores, widgets and routes of the shop's own people. */
import { StrictMode, useEffect } from "react";
import { createRoot } from "react-dom/client";
import { AppErrorBoundary } from "../../ui/page/AppErrorBoundary.tsx";
import { isWebsitePath, navigateToPath, normalizeRoutePath } from "../../ui/page/paths.ts";
import { wearPlatformColours } from "../../ui/page/platformColours.ts";
import { ThemeProvider } from "../../ui/page/providers/ThemeProvider.tsx";
import { usePath } from "../../ui/page/usePath.ts";
import LegalRegistryPage from "./legalPages/LegalRegistryPage.tsx";

export function openWebsite(root: HTMLElement): void {
  createRoot(root).render(
    <StrictMode>
      <ThemeProvider>
        <Website />
      </ThemeProvider>
    </StrictMode>,
  );
}

function Website() {
  const path = usePath();
  const isHere = isWebsitePath(path);
  // Once there is something to read.
  useEffect(() => void wearPlatformColours(), []);
  // The shop's page is another one: its code and its books are loaded with it.
  useEffect(() => {
    if (!isHere) window.location.reload();
  }, [isHere]);
  if (!isHere) return null;
  return (
    <AppErrorBoundary contextLabel="Statutory Legal Registry" onBackHome={() => navigateToPath("/")}>
      <LegalRegistryPage
        route={normalizeRoutePath(path)}
        onNavigate={navigateToPath}
        onLaunchMerchantApp={() => navigateToPath("/app")}
      />
    </AppErrorBoundary>
  );
}
