import { useCallback, useEffect, useState } from "react";
import { runsAsApp } from "../../utils/platform.ts";

interface InstallOffer extends Event {
  prompt(): Promise<unknown>;
  userChoice: Promise<{ outcome: string }>;
}

export interface InstallPromptState {
  /** The browser has offered to install the page as an app. */
  isInstallable: boolean;
  isInstalled: boolean;
  isIOS: boolean;
  /** Shows the browser's own question; true when the person accepted. */
  install(): Promise<boolean>;
}

/** The browser offers once in a page's life, perhaps before anybody has signed in. */
let firstOffer: InstallOffer | null = null;

export function awaitInstallOffer(): void {
  window.addEventListener("beforeinstallprompt", (event) => {
    event.preventDefault();
    firstOffer = event as InstallOffer;
  });
}

export function usePwaInstallPrompt(): InstallPromptState {
  const [offer, setOffer] = useState(firstOffer);
  const [isInstalled, setIsInstalled] = useState(runsAsApp);

  useEffect(() => {
    const keepOffer = (event: Event) => {
      event.preventDefault();
      setOffer(event as InstallOffer);
    };
    const noteInstalled = () => {
      firstOffer = null;
      setIsInstalled(true);
      setOffer(null);
    };
    window.addEventListener("beforeinstallprompt", keepOffer);
    window.addEventListener("appinstalled", noteInstalled);
    return () => {
      window.removeEventListener("beforeinstallprompt", keepOffer);
      window.removeEventListener("appinstalled", noteInstalled);
    };
  }, []);

  const install = useCallback(async () => {
    if (!offer) return false;
    await offer.prompt();
    const isAccepted = (await offer.userChoice).outcome === "accepted";
    if (isAccepted) {
      setIsInstalled(true);
      setOffer(null);
    }
    return isAccepted;
  }, [offer]);

  return { isInstallable: offer !== null, isInstalled, isIOS: /iphone|ipad|ipod/i.test(navigator.userAgent), install };
}
