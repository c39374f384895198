/** Where the page finds its server. */

/** Where the desktop build finds the server; set when the page is built. */
export const PRODUCTION_API_ORIGIN: string = import.meta.env?.VITE_PRODUCTION_API_ORIGIN ?? "";

export const apiUrl = (path: string): string => `${getApiBaseUrl()}${path.startsWith("/") ? "" : "/"}${path}`;

/** A desktop build that was given no server looks for one on its own machine, as developers have it. */
const localServer = "http://127.0.0.1:3000";

/** Empty in a browser: the page calls the server that served it. */
export function getApiBaseUrl(): string {
  const setting = String(import.meta.env?.VITE_API_BASE_URL ?? "").trim();
  return (setting || (isDesktopAppEnvironment() ? PRODUCTION_API_ORIGIN || localServer : "")).replace(/\/+$/, "");
}

export const isDesktopAppEnvironment = (): boolean =>
  typeof window !== "undefined" && !!(window as { quenvoDesktop?: unknown }).quenvoDesktop;
