/** Where the person is in the shell: the open view, what it was told, and the way back. */
import { splitPlace } from "../../shared/views.ts";

export interface Navigation {
  view: string;
  /** The views opened before, oldest first. */
  past: readonly string[];
  /** What each view was told when it was opened last. */
  told: Readonly<Record<string, Told>>;
  /** Grows with each word that counts once: the view then begins anew, also where it was open already. */
  beginnings: number;
}

/** A tab and a khata's customer stay until another one is named; anything else counts for one opening. */
type Told = Readonly<{ tab?: string; customerId?: string; [once: string]: unknown }>;

const whatStays = ({ tab, customerId }: Told = {}): Told => ({
  ...(tab && { tab }),
  ...(customerId && { customerId }),
});

export const startNavigation = (place: string): Navigation => ({
  ...openPlace({ view: "", past: [], told: {}, beginnings: 0 }, place),
  past: [],
});

const longestPast = 16;

export function openPlace(now: Navigation, place: string): Navigation {
  const [view, tab] = splitPlace(place);
  return openView(now, view, tab ? { tab } : {});
}

export function openView(now: Navigation, view: string, told: Told = {}): Navigation {
  const isOpen = view === now.view;
  if (isOpen && Object.keys(told).length === 0) return now;
  const { tab: _, customerId: _customer, ...once } = told;
  return {
    view,
    past: isOpen ? now.past : [...now.past, now.view].slice(-longestPast),
    told: { ...now.told, [view]: { ...whatStays(now.told[view]), ...told } },
    beginnings: now.beginnings + (Object.keys(once).length > 0 ? 1 : 0),
  };
}

/** Where nothing is left to go back to, home is: the dashboard, or a staff member's own first view. */
export function goBack(now: Navigation, home = "dashboard"): Navigation {
  const last = now.past.at(-1);
  if (last === undefined) return replaceView(now, home);
  return { ...now, view: last, past: now.past.slice(0, -1), told: { ...now.told, [last]: whatStays(now.told[last]) } };
}

/** Replaces the open view without a step in the way back. */
export const replaceView = (now: Navigation, place: string): Navigation => ({
  ...openPlace(now, place),
  past: now.past,
});

/** What a module guard asks about: only the settings differ from tab to tab. */
export const guardTarget = ({ view, told }: Pick<Navigation, "view" | "told">): string =>
  view === "settings" ? `settings:${told.settings?.tab ?? "general"}` : view;

/** The first view of the owner's shell, which a browser's address may choose. */
export function firstOwnerView(
  isDesktop: boolean,
  { pathname, search, hash }: Pick<Location, "pathname" | "search" | "hash">,
) {
  if (isDesktop) return "dashboard";
  return viewOfPath(pathname) ?? viewOfQuery(search.toLowerCase(), hash.toLowerCase()) ?? "dashboard";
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
