/** The bridge in a window of Chromium; bundled and put before the page's own scripts. */
import { type BridgeEvent, buildBridge } from "../bridge.ts";

declare const TRUSTED_ORIGIN: string;
declare const PLATFORM: string;
declare global {
  interface Window {
    quenvoRequest(name: string, argument?: unknown): Promise<unknown>;
    quenvoOpen(url: string): Promise<void>;
  }
}

// A frame inside the page, or a page of another origin, gets neither the bridge nor the changed
// window.open.
if (location.origin === TRUSTED_ORIGIN && window === window.top) {
  const listeners = new Set<{ event: BridgeEvent; listener: (payload: unknown) => void }>();
  const tell = (event: BridgeEvent, payload: unknown) => {
    for (const each of listeners) if (each.event === event) each.listener(payload);
  };
  const bridge = buildBridge({
    platform: PLATFORM,
    request: (name, argument) => window.quenvoRequest(name, argument),
    listen: (event, listener) => {
      // A new object for each call: the same function can listen twice, and taking one back leaves
      // the other in the set.
      const mine = { event, listener };
      listeners.add(mine);
      return () => listeners.delete(mine);
    },
    // With no usable zoom in the style the number is 0 or NaN, and 1 is answered.
    getZoom: () => Number(document.documentElement.style.zoom) || 1,
    setZoom: (factor) => {
      document.documentElement.style.zoom = String(factor);
    },
  });
  // As Electron does: every new window is refused, and the program hears of its address.
  window.open = (url = "") => {
    void window.quenvoOpen(new URL(url, location.href).href);
    return null;
  };
  document.addEventListener("click", (event) => {
    // The click may land on a picture inside the link, so the search goes upwards; links marked
    // for download stay with the browser.
    const link = (event.target as Element | null)?.closest?.<HTMLAnchorElement>(
      "a[target=_blank][href]:not([download])",
    );
    if (!link) return;
    event.preventDefault();
    void window.quenvoOpen(link.href);
  });
  // Properties defined this way can't be overwritten or deleted by the page's scripts.
  Object.defineProperty(window, "quenvoTell", { value: tell });
  Object.defineProperty(window, "quenvoDesktop", { value: Object.freeze(bridge) });
}
