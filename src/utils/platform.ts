/** Where the page runs, and what a phone's or browser's shell lets it do there. */
import { nowMs } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";

export type RuntimePlatform = "DESKTOP_SHELL" | "ANDROID_SHELL" | "WEB_BROWSER";

/** May be raised by any part of the page to act as a press of the phone's back button. */
export const ANDROID_BACK_EVENT = "quenvo:android-back";
/** Its detail is a text to show briefly. */
export const APP_TOAST_EVENT = "quenvo:toast";

/** What the Android shell lends the page. Older shells lack some of it, so every use is guarded. */
interface AndroidShell {
  platform?: string;
  app?: {
    onBackButton?(pressed: (event: { canGoBack?: boolean }) => void): RemovableListener | Promise<RemovableListener>;
    exit?(): unknown;
  };
  statusBar?: {
    setOverlay?(overlaysPage: boolean): unknown;
    setBackground?(color: string): unknown;
    setStyle?(style: "dark" | "light"): unknown;
  };
}
interface RemovableListener {
  remove?(): unknown;
}

declare global {
  interface Window {
    quenvoAndroid?: AndroidShell;
  }
}

export function detectRuntimePlatform(): RuntimePlatform {
  if (typeof window === "undefined") return "WEB_BROWSER";
  try {
    if ((window as { quenvoDesktop?: { isDesktop?: boolean } }).quenvoDesktop?.isDesktop) return "DESKTOP_SHELL";
    const shell = window.quenvoAndroid;
    const isShellPage = window.location.protocol === "quenvo:" || window.location.hostname === "localhost";
    const isWrapped = /android/i.test(navigator.userAgent) && isShellPage && !!(shell?.app || shell?.statusBar);
    return shell?.platform === "android" || isWrapped ? "ANDROID_SHELL" : "WEB_BROWSER";
  } catch {
    return "WEB_BROWSER";
  }
}

/** Opened from the home screen, as an app of its own. */
export const runsAsApp = (): boolean =>
  window.matchMedia?.("(display-mode: standalone)").matches || !!(navigator as { standalone?: boolean }).standalone;

/** Safari, and on an iPhone every browser, throws away what a page keeps when nobody visits it for seven days. */
export const forgetsAfterAWeek = (): boolean => navigator.vendor?.startsWith("Apple") && !runsAsApp();

/** Gives the phone's bars the colour of the page's theme. */
export async function applyStatusBarTheme(theme: "light" | "dark"): Promise<void> {
  if (typeof document === "undefined") return;
  const color = theme === "dark" ? "#0F172A" : "#FFFFFF";
  document.querySelector('meta[name="theme-color"]')?.setAttribute("content", color);
  try {
    const bar = window.quenvoAndroid?.statusBar;
    await bar?.setOverlay?.(false);
    await bar?.setBackground?.(color);
    await bar?.setStyle?.(theme);
  } catch {
    // The bar keeps its colour; the page works all the same.
  }
}

const exitWindowMs = 1800;

/**
 * Lets the page use the phone's back button: `consume` answers true when a screen used the press itself.
 * Otherwise it steps back, and a second press within 1.8 seconds leaves the app. Answers the way to stop.
 */
export function registerAndroidBackHandler(consume: () => boolean): () => void {
  if (typeof window === "undefined") return () => undefined;
  let lastPressMs = 0;

  const press = (canGoBack: boolean) => {
    if (consume()) return;
    if (canGoBack && window.history.length > 1) {
      window.history.back();
    } else if (nowMs() - lastPressMs < exitWindowMs) {
      quietly(() => window.quenvoAndroid?.app?.exit?.());
    } else {
      lastPressMs = nowMs();
      raiseEvent(APP_TOAST_EVENT, "App band karne ke liye dobara Back dabayein");
    }
  };

  const onPageEvent = () => press(false);
  window.addEventListener(ANDROID_BACK_EVENT, onPageEvent);
  const listener = quietly(() => window.quenvoAndroid?.app?.onBackButton?.((event) => press(!!event?.canGoBack)));
  return () => {
    window.removeEventListener(ANDROID_BACK_EVENT, onPageEvent);
    void quietly(async () => (await listener)?.remove?.());
  };
}

/** Missing or failing parts of a shell leave the page as it is in a plain browser. */
async function quietly<T>(call: () => T | Promise<T>): Promise<T | undefined> {
  try {
    return await call();
  } catch {
    return undefined;
  }
}
