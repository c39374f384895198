/** Where the person is in the shell: the open view, its tabs, and the way back. */

export interface Navigation {
  view: string;
  /** The views opened before, oldest first. */
  past: readonly string[];
  /** The tab that each view was last opened on. */
  tabs: Readonly<Record<string, string>>;
  khataCustomerId: string;
}

export const startNavigation = (target: string): Navigation => {
  const [view, tab] = splitTarget(target);
  const tabs = { settings: "general", "restaurant-menu": "READY_MENU", "sales-pos": "fast-touch" };
  return { view, past: [], tabs: tab ? { ...tabs, [view]: tab } : tabs, khataCustomerId: "" };
};

const longestPast = 16;

/** A target is a view, or a view and a tab: "settings:thermal-printer". */
export function splitTarget(target: string): [view: string, tab: string | undefined] {
  const text = target === "settings:whatsapp-connect" ? "whatsapp-connect" : target || "dashboard";
  const colon = text.indexOf(":");
  return colon < 0 ? [text, undefined] : [text.slice(0, colon) || "dashboard", text.slice(colon + 1) || undefined];
}

export function openTarget(now: Navigation, target: string): Navigation {
  const [view, tab] = splitTarget(target);
  const tabs = tab && tab !== now.tabs[view] ? { ...now.tabs, [view]: tab } : now.tabs;
  if (view === now.view) return tabs === now.tabs ? now : { ...now, tabs };
  return { ...now, view, tabs, past: [...now.past, now.view].slice(-longestPast) };
}

/** Where nothing is left to go back to, home is: the dashboard, or a staff member's own first view. */
export function goBack(now: Navigation, home = "dashboard"): Navigation {
  const last = now.past.at(-1);
  return last === undefined ? replaceView(now, home) : { ...now, view: last, past: now.past.slice(0, -1) };
}

/** Replaces the open view without a step in the way back. */
export const replaceView = (now: Navigation, target: string): Navigation => ({
  ...openTarget(now, target),
  past: now.past,
});

/** What a module guard asks about: only the settings differ from tab to tab. */
export const guardTarget = ({ view, tabs }: Pick<Navigation, "view" | "tabs">): string =>
  view === "settings" ? `settings:${tabs.settings ?? "general"}` : view;

/** The first view of the owner's shell, which a browser's address may choose. */
export function firstOwnerView(
  isDesktop: boolean,
  { pathname, search, hash }: Pick<Location, "pathname" | "search" | "hash">,
) {
  const [path, query, fragment] = [pathname, search, hash].map((part) => part.toLowerCase()) as [
    string,
    string,
    string,
  ];
  if (isDesktop) return "dashboard";
  return viewOfPath(path) ?? viewOfQuery(query, fragment) ?? "dashboard";
}

/** The views that stand behind an address of their own. */
export function viewOfPath(pathname: string): string | undefined {
  const path = pathname.toLowerCase();
  if (path.includes("/super-admin") || path.includes("/admin")) return "master-super-admin";
  return ["/pricing", "/landing", "/public"].some((part) => path.includes(part)) ? "public-website" : undefined;
}

function viewOfQuery(query: string, fragment: string): string | undefined {
  if (query.includes("super-admin") || fragment.includes("super-admin")) return "master-super-admin";
  return query.includes("landing") || query.includes("pricing") ? "public-website" : undefined;
}
