/** The places that the search knows by heart. */
import { canAccessView, type MenuPlace, PLACES, type Place, splitPlace, VIEWS } from "../../../shared/views.ts";
import { SUPPORTED_LANGUAGES, translate } from "../../../ui/kit/hooks/translations.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";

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

/** A tab is a page of its own where the menu has it. */
const isPage = (place: Place): boolean => (place.includes(":") ? !!VIEWS[place].menu : !isListed(place));
const known = new Set(shortcuts.map(({ place }) => place));

const otherViews: PaletteRoute[] = PLACES.filter((place) => isPage(place) && !known.has(place)).map((place) => ({
  place,
  target: place,
  title: VIEWS[place].fullName ?? VIEWS[place].name,
  line: "",
  words: place.replace(/[-:]/g, " "),
  tag: "Page",
}));

const mostRoutes = 6;

/** "Hisaab" is "hisab", and "udhar" is "udhaar". */
const asHeard = (text: string): string => text.toLowerCase().replace(/([aeiou])\1+/g, "$1");

const menuWords = ({ text, label = "" }: MenuPlace = {}): string =>
  text ? SUPPORTED_LANGUAGES.map(({ code }) => translate(code, text, label)).join(" ") : label;

/** What only a restaurant works with: its tables, dishes and kitchen. */
const isOfRestaurant = ({ place }: PaletteRoute): boolean =>
  place.startsWith("restaurant-") || place === "waiter-app" || place === "raw-materials";

/** Staff find what they may open; an owner who types also finds every view that no menu lists. */
export function searchRoutes(
  query: string,
  person: Pick<ActiveStaffSession, "mode" | "allowedModules">,
  isRestaurant = true,
): PaletteRoute[] {
  const isStaff = person.mode === "STAFF";
  const maySee = ({ place, forOwner }: PaletteRoute) =>
    !isStaff || (!forOwner && canAccessView(splitPlace(place)[0], person.allowedModules, false, place));
  const heard = asHeard(query);
  const words = heard.split(/\s+/);
  const fits = ({ place, title, line, words: ownWords }: PaletteRoute) => {
    const { name, said, menu } = VIEWS[place];
    // Also what the menu calls it: people search for what they have read.
    const text = asHeard(
      [title, line, ownWords, name, said, menuWords(menu?.shop), menuWords(menu?.restaurant)].join(" "),
    );
    return words.every((word) => text.includes(word));
  };
  // Whoever types a page's name means that page, before those that only speak of the same things.
  const namedFirst = (routes: readonly PaletteRoute[]) => {
    const isNamed = ({ place, title }: PaletteRoute) =>
      [title, VIEWS[place].name].some((name) => asHeard(name).includes(heard));
    return [...routes.filter(isNamed), ...routes.filter((route) => !isNamed(route))];
  };
  // A number is a bill, a phone or an amount, and no page.
  const offered = [...namedFirst(shortcuts), ...(/\D/.test(query) && !isStaff ? namedFirst(otherViews) : [])];
  const found = offered.filter((route) => maySee(route) && (!query || fits(route)));
  const ofTrade = isRestaurant
    ? found
    : [...found.filter((route) => !isOfRestaurant(route)), ...found.filter(isOfRestaurant)];
  return ofTrade.slice(0, mostRoutes);
}
