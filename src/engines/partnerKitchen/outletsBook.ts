/**
 * What one shop has of its partner restaurants, as its backups carry it: the device keeps those of all its shops
 * together. Partners' own accounts stay behind; whoever opens the portal for the shop works there without one.
 */
import { cleanBizId } from "../../shared/ids.ts";
import { append, withoutHoles } from "../../shared/lists.ts";
import { type Book, documentInCopy, enterDefinition } from "../../utils/documents/index.ts";
import { identityOf } from "../../utils/documents/records.ts";
import {
  allBusinesses,
  papers,
  profiles,
  RESTAURANT_DOCUMENTS_KEY,
  RESTAURANT_PROFILES_KEY,
} from "../partner/books.ts";
import { raiseOutletNumbers } from "../partner/outletNumbers.ts";
import * as menu from "../partnerMenu/books.ts";
import type { OutletRecord as MenuRecord } from "../partnerMenu/types.ts";
import { ORDERS_STORAGE_KEY, orderNumbers, orders } from "../partnerOrders/books.ts";
import type { RestaurantOrder } from "../partnerOrders/types.ts";
import * as kitchen from "./books.ts";
import type { KitchenOrderTicket } from "./types.ts";

interface OutletRecord {
  businessId: string;
}
type Records = readonly OutletRecord[];
type Outlets = Readonly<Record<string, Records>>;

interface Kept {
  storageKey: string;
  // biome-ignore lint/suspicious/noExplicitAny: records of every kind go the same way
  book: Book<any>;
  /** Where a record stands in a book that is a map. */
  placeOf?(record: OutletRecord): string;
}

const kept: Readonly<Record<string, Kept>> = {
  outlets: {
    storageKey: RESTAURANT_PROFILES_KEY,
    book: profiles,
    placeOf: (profile) => String(identityOf(profile)),
  },
  papers: { storageKey: RESTAURANT_DOCUMENTS_KEY, book: papers },
  categories: { storageKey: menu.MENU_CATEGORIES_KEY, book: menu.categories },
  dishes: { storageKey: menu.MENU_ITEMS_KEY, book: menu.dishes },
  addons: { storageKey: menu.MENU_ADDONS_KEY, book: menu.addons },
  manifests: {
    storageKey: menu.MENU_MANIFESTS_KEY,
    book: menu.manifests,
    placeOf: (manifest) => menu.manifestKey(manifest as MenuRecord),
  },
  orders: { storageKey: ORDERS_STORAGE_KEY, book: orders },
  stations: { storageKey: kitchen.KITCHEN_STATIONS_KEY, book: kitchen.stations },
  routings: { storageKey: kitchen.KITCHEN_ROUTINGS_KEY, book: kitchen.routings },
  tickets: { storageKey: kitchen.KITCHEN_TICKETS_KEY, book: kitchen.tickets },
};

const ownOf = (found: object | undefined, businessId: string): Records =>
  withoutHoles<OutletRecord>(Object.values(found ?? {})).filter((record) => record.businessId === businessId);

const eachOf = (recordsOf: (kept: Kept, name: string) => Records): Outlets =>
  Object.fromEntries(Object.entries(kept).map(([name, one]) => [name, recordsOf(one, name)]));

const read = (businessId: string): Outlets => eachOf(({ book }) => ownOf(book.read(allBusinesses), businessId));

const hasRecords = (outlets: Outlets): boolean => Object.values(outlets).some(({ length }) => length > 0);

const entriesOfOthers = ({ book }: Kept, businessId: string) =>
  Object.entries<OutletRecord>(book.read(allBusinesses)).filter(([, record]) => record.businessId !== businessId);

/**
 * The books of a shop may be copied into a second one on the same device. Both then have the outlet, and what one does to
 * its own never touches the other's: the copy goes by ids of its own.
 */
function withOwnIds(businessId: string, outlets: Outlets): Outlets {
  const idsOf = (records: Records) => records.map(identityOf).filter((id) => typeof id === "string");
  const taken = new Set(
    Object.values(kept).flatMap((one) => idsOf(entriesOfOthers(one, businessId).map(([, record]) => record))),
  );
  const copied = Object.values(outlets).flatMap(idsOf);
  if (!copied.some((id) => taken.has(id))) return outlets;
  return withNames(outlets, new Map(copied.map((id) => [id, `${id}_${cleanBizId(businessId)}`])));
}

/** The same with new names wherever one of these stood, as a value or as the name of a field. */
function withNames<T>(value: T, names: ReadonlyMap<string, string>): T {
  const nameOf = (text: string) => names.get(text) ?? text;
  if (typeof value === "string") return nameOf(value) as T;
  if (Array.isArray(value)) return value.map((part) => withNames(part, names)) as T;
  if (typeof value !== "object" || value === null) return value;
  return Object.fromEntries(Object.entries(value).map(([name, part]) => [nameOf(name), withNames(part, names)])) as T;
}

function put(businessId: string, found: Outlets): Outlets {
  const outlets = withOwnIds(businessId, found);
  for (const [name, one] of Object.entries(kept)) {
    const { book, placeOf } = one;
    const others = entriesOfOthers(one, businessId);
    const own = ownOf(outlets[name], businessId);
    const after = placeOf
      ? Object.fromEntries([...others, ...own.map((record) => [placeOf(record), record] as const)])
      : append(
          others.map(([, record]) => record),
          own,
        );
    book.replace(allBusinesses, after);
  }
  raiseOutletNumbers(orderNumbers, outlets.orders as readonly RestaurantOrder[], ({ orderNumber }) => orderNumber);
  raiseOutletNumbers(
    kitchen.ticketNumbers,
    outlets.tickets as readonly KitchenOrderTicket[],
    ({ kotNumber }) => kotNumber,
  );
  return read(businessId);
}

const ofShop: Book<Outlets> = {
  read,
  exists: (businessId) => hasRecords(read(businessId)),
  advance: put,
  replace: put,
  subscribe(listener) {
    const stops = Object.values(kept).map(({ book }) => book.subscribe((id) => listener(id, read(id))));
    return () => {
      for (const stop of stops) stop();
    };
  },
};

enterDefinition({
  name: "tolvenu_partner_restaurants_v1_shop",
  book: ofShop,
  blank: () => eachOf(() => []),
  complete: (found, businessId) => eachOf((_, name) => ownOf((found as Partial<Outlets>)[name], businessId)),
  inCopy(entries, businessId) {
    const found = eachOf(({ storageKey }) => ownOf(documentInCopy(entries[storageKey]), businessId));
    return hasRecords(found) ? found : undefined;
  },
  backup: "shop",
  reset: "never",
});
