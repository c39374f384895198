/** The page's addresses. A move pushes the address and tells the router by an event; there is no routing library. */
import { raiseEvent } from "../../shared/events.ts";

export const ROUTE_CHANGE_EVENT = "zr-public-route-change";

const legalPaths = ["/terms", "/privacy", "/refund-policy"];

export function normalizeRoutePath(path?: string | null): string {
  return (path ?? "").toLowerCase().replace(/\/+$/, "") || "/";
}

/** The shop and table of a guest's QR address, such as `/order/swad-sangam/T%205`. */
export function parseQrOrderPath(path?: string | null): { tenantSlug: string; tableId: string } | null {
  const parts = /^\/order\/([^/]+)\/([^/]+)$/i.exec((path ?? "").replace(/\/+$/, ""));
  if (!parts?.[1] || !parts[2]) return null;
  const [, tenantSlug, tableId] = parts;
  try {
    return { tenantSlug: decodeURIComponent(tenantSlug), tableId: decodeURIComponent(tableId) };
  } catch {
    return { tenantSlug, tableId };
  }
}

const isAtOrBelow = (path: string, ...roots: string[]): boolean => {
  const normal = normalizeRoutePath(path);
  return roots.some((root) => normal === root || normal.startsWith(`${root}/`));
};

export const isLegalRegistryPath = (path: string): boolean => legalPaths.includes(normalizeRoutePath(path));
export const isSuperAdminPath = (path: string): boolean => isAtOrBelow(path, "/super-admin", "/admin");
export const isStaffLoginPath = (path: string): boolean => isAtOrBelow(path, "/staff-login");
export const isMerchantAppPath = (path: string): boolean => isAtOrBelow(path, "/app", "/dashboard");

/** Pages for strangers, which open without the shop's books and widgets: the legal ones, and the front page for the rest. */
export const isWebsitePath = (path: string): boolean =>
  !isMerchantAppPath(path) && !isSuperAdminPath(path) && !isStaffLoginPath(path) && !parseQrOrderPath(path);

/** "dev=true" anywhere in the address, whatever the path. */
export const asksForDeveloperMode = ({ search, hash }: Pick<Location, "search" | "hash">): boolean =>
  /dev=true/i.test(search) || /dev=true/i.test(hash);

export function navigateToPath(path: string): void {
  if (typeof window === "undefined") return;
  const target = path.startsWith("/") ? path : `/${path}`;
  if (target !== window.location.pathname) window.history.pushState(null, "", target);
  raiseEvent(ROUTE_CHANGE_EVENT, { path: target });
  window.scrollTo({ top: 0, behavior: "smooth" });
}
