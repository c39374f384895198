/** The bridge in a window of Chromium; bundled and put before the page's own scripts. */
import { type BridgeEvent, buildBridge } from "../bridge.ts";

declare const TRUSTED_ORIGIN: string;
declare const PLATFORM: string;
declare global {
  interface Window {
    quenvoRequest(name: string, argument?: unknown): Promise<unknown>;
  }
}

if (location.origin === TRUSTED_ORIGIN && window === window.top) {
  const listeners = new Set<{ event: BridgeEvent; listener: (payload: unknown) => void }>();
  const tell = (event: BridgeEvent, payload: unknown) => {
    for (const each of listeners) if (each.event === event) each.listener(payload);
  };
  const bridge = buildBridge({
    platform: PLATFORM,
    request: (name, argument) => window.quenvoRequest(name, argument),
    listen: (event, listener) => {
      const mine = { event, listener };
      listeners.add(mine);
      return () => listeners.delete(mine);
    },
    getZoom: () => Number(document.documentElement.style.zoom) || 1,
    setZoom: (factor) => {
      document.documentElement.style.zoom = String(factor);
    },
  });
  Object.defineProperty(window, "quenvoTell", { value: tell });
  Object.defineProperty(window, "quenvoDesktop", { value: Object.freeze(bridge) });
}
