/** The places that the search knows by heart. */
import { canAccessView, PLACES, type Place, splitPlace, VIEWS } from "../../../shared/views.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngineSession.ts";

export interface PaletteRoute {
  place: Place;
  /** The place, and the tab on which the search opens it. */
  target: string;
  title: string;
  line: string;
  words: string;
  tag: string;
  forOwner?: true | undefined;
}

const targetOf = (place: Place): string => {
  const { startTab } = VIEWS[place];
  return startTab ? `${place}:${startTab}` : place;
};

const shortcuts: PaletteRoute[] = PLACES.flatMap((place) => {
  const { search } = VIEWS[place];
  return search ? [{ place, target: targetOf(place), ...search }] : [];
}).sort((a, b) => a.at - b.at);

const isListed = (place: Place): boolean => shortcuts.some(({ target }) => splitPlace(target)[0] === place);

const otherViews: PaletteRoute[] = PLACES.filter((place) => !place.includes(":") && !isListed(place)).map((place) => ({
  place,
  target: place,
  title: VIEWS[place].fullName ?? VIEWS[place].name,
  line: "",
  words: place.replaceAll("-", " "),
  tag: "Page",
}));

const mostRoutes = 6;

/** Staff find what they may open; an owner who types also finds every view that no menu lists. */
export function searchRoutes(
  query: string,
  person: Pick<ActiveStaffSession, "mode" | "allowedModules">,
): PaletteRoute[] {
  const isStaff = person.mode === "STAFF";
  const maySee = ({ place, forOwner }: PaletteRoute) =>
    !isStaff || (!forOwner && canAccessView(splitPlace(place)[0], person.allowedModules, false, place));
  const words = query.split(/\s+/);
  const fits = (route: PaletteRoute) => {
    const known = `${route.title} ${route.line} ${route.words} ${VIEWS[route.place].said ?? ""}`.toLowerCase();
    return words.every((word) => known.includes(word));
  };
  // A number is a bill, a phone or an amount, and no page.
  const offered = /\D/.test(query) && !isStaff ? [...shortcuts, ...otherViews] : shortcuts;
  return offered.filter((route) => maySee(route) && (!query || fits(route))).slice(0, mostRoutes);
}
