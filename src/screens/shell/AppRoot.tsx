/** The page's root: the choices that every screen reads, and the screen that the address asks for. */
import { useEffect, useLayoutEffect } from "react";
import { FetchedScreen, fetchScreen } from "../../ui/kit/layers/FetchedScreen.tsx";
import { isMerchantAppPath } from "../../ui/page/paths.ts";
import { PageProviders } from "../../ui/page/providers/index.tsx";
import { loadThemeConfig } from "../../ui/page/themeConfig.ts";
import { usePath } from "../../ui/page/usePath.ts";
import { isDesktopAppEnvironment } from "../../utils/apiBase.ts";
import { loadMerchantGate } from "./loadMerchantGate.ts";

const loadRoutes = () => import("./Routes.tsx");

export function AppRoot() {
  const path = usePath();
  // Before the page is measured and painted, which would be done twice.
  useLayoutEffect(() => void loadThemeConfig(), []);
  useEffect(() => {
    if (path) document.title = "Quenvo Rezu";
  }, [path]);

  return (
    <PageProviders>
      <FetchedScreen load={loadRoutes} props={{ path }} />
    </PageProviders>
  );
}

/** Fetches the code behind an address before the page is drawn; whatever fails is fetched again when it is shown. */
export async function prepareScreen(path: string): Promise<void> {
  await Promise.all([fetchScreen(loadRoutes), isMerchants(path) && prepareGate()]).catch(() => undefined);
}

const isMerchants = (path: string): boolean => isMerchantAppPath(path) || isDesktopAppEnvironment();

/** Whether the screen behind an address can stand before the bills of years are there. */
export async function canOpenEarly(path: string): Promise<boolean> {
  return isMerchants(path) && (await loadMerchantGate()).prepareEarly();
}

async function prepareGate(): Promise<void> {
  const [{ fetchFirstView }] = await Promise.all([loadMerchantGate(), fetchScreen(loadMerchantGate)]);
  // The gate stands without it; on a slow line the view follows.
  void fetchFirstView().catch(() => undefined);
}
