/** Joining lists of records: by id, the later change wins, nothing is lost. */

// biome-ignore lint/suspicious/noExplicitAny: records of every list pass through here
export type Rec = { id: string; updatedAt?: string } & Record<string, any>;

/** By its key, "<list>/<id>", every device speaks of a record. */
export function splitKey(key: string): { list: string; id: string } {
  const slash = key.indexOf("/");
  return { list: key.slice(0, slash), id: key.slice(slash + 1) };
}

export const idsIn = (keys: readonly string[], list: string): string[] =>
  keys.filter((key) => key.startsWith(`${list}/`)).map((key) => key.slice(list.length + 1));

/** The stored and the arriving form of one record, and the one that holds. */
export type JoinRecord<T> = (stored: T, arrived: T) => T;

/**
 * The later change holds whole. Where a side does not say when it was changed, the arriving fields lie over the
 * stored ones: such a copy may know only some of the fields.
 */
export function laterRecord<T extends Rec>(stored: T, arrived: T): T {
  if (!stored.updatedAt || !arrived.updatedAt) return { ...stored, ...arrived };
  return stored.updatedAt > arrived.updatedAt ? stored : arrived;
}

/**
 * Where each id stands in a list. Kept from version to version while records are only replaced or appended, so
 * that one more bill does not cost a walk over a year of them.
 */
const places = new WeakMap<readonly unknown[], Map<string, number>>();

function placesIn(list: readonly Rec[]): Map<string, number> {
  let known = places.get(list);
  if (!known) {
    known = new Map(list.map((record, place) => [record.id, place]));
    places.set(list, known);
  }
  return known;
}

export function findById<T extends Rec>(list: readonly T[] | undefined, id: string): T | undefined {
  if (!list) return undefined;
  const known = places.get(list) ?? indexOfMuchAsked(list);
  const place = known?.get(id);
  if (place !== undefined && list[place]?.id === id) return list[place];
  return known ? undefined : findFromEnds(list, id);
}

const searches = new WeakMap<readonly unknown[], number>();

/** A few searches cost less than an index, thousands in one long list would hold up everybody. */
function indexOfMuchAsked(list: readonly Rec[]): Map<string, number> | undefined {
  if (list.length < 100) return undefined;
  const count = (searches.get(list) ?? 0) + 1;
  searches.set(list, count);
  return count > 16 ? placesIn(list) : undefined;
}

const findFromEnds = <T extends Rec>(list: readonly T[], id: string): T | undefined => list[placeOf(list, id)];

/** What is looked for is mostly recent, and lists begin or end with the newest. */
export function placeOf(list: readonly Rec[], id: string): number {
  for (let first = 0, last = list.length - 1; first <= last; first++, last--) {
    if (list[first]?.id === id) return first;
    if (list[last]?.id === id) return last;
  }
  return -1;
}

/** Before many look-ups in one list. */
export const prepareLookups = (list: readonly Rec[]): void => void placesIn(list);

export interface Placement {
  /** The time by which a list is ordered. */
  timeOf(record: Rec): string;
  newestFirst: boolean;
}

/** The list with these records in place of their old forms; new ones stand last, or where their time puts them. */
export function withRecords<T extends Rec>(list: readonly T[], records: readonly T[], placement?: Placement): T[] {
  if (records.length === 0) return list as T[];
  const next = list.slice();
  const added: T[] = [];
  // A list with new records in its middle loses its index; a few look-ups then cost less than a new one.
  const known = placement && records.length < 20 ? undefined : placesIn(list);
  for (const record of records) {
    const place = known ? known.get(record.id) : next.findIndex((there) => there.id === record.id);
    if (place !== undefined && next[place]?.id === record.id) next[place] = record;
    else added.push(record);
  }
  if (placement) return added.length ? placeByTime(next, added, placement) : next;
  for (const record of added) known?.set(record.id, next.push(record) - 1);
  if (known) places.set(next, known);
  return next;
}

function placeByTime<T extends Rec>(list: T[], added: T[], { timeOf, newestFirst }: Placement): T[] {
  const orderKey = (record: T) => `${timeOf(record)} ${record.id}`;
  if (added.length > 50) {
    const isBefore = (a: string, b: string) => (newestFirst ? a > b : a < b);
    const inOrder = added.toSorted((a, b) => (isBefore(orderKey(a), orderKey(b)) ? -1 : 1));
    // Whole months come one after the other, before or after everything that is there.
    const first = list[0];
    const last = list.at(-1);
    if (!first || !last || isBefore(orderKey(last), orderKey(inOrder[0]!))) return list.concat(inOrder);
    if (isBefore(orderKey(inOrder.at(-1)!), orderKey(first))) return inOrder.concat(list);
    const all = [...list, ...added].map((record) => ({ record, key: orderKey(record) }));
    all.sort((a, b) => (a.key === b.key ? 0 : a.key < b.key === newestFirst ? 1 : -1));
    return all.map(({ record }) => record);
  }
  for (const record of added) {
    const key = orderKey(record);
    if (newestFirst) {
      const place = list.findIndex((there) => orderKey(there) < key);
      list.splice(place < 0 ? list.length : place, 0, record);
    } else {
      list.splice(list.findLastIndex((there) => orderKey(there) < key) + 1, 0, record);
    }
  }
  return list;
}

export function withoutRecords<T extends Rec>(list: readonly T[], isGone: (record: T) => boolean): T[] {
  return list.some(isGone) ? list.filter((record) => !isGone(record)) : (list as T[]);
}

/** Whether two JSON values say the same; an absent field and an undefined one do. */
export function isSame(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (typeof a !== "object" || typeof b !== "object" || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false;
  const left = a as Record<string, unknown>;
  const right = b as Record<string, unknown>;
  for (const key of Object.keys(left)) if (!isSame(left[key], right[key])) return false;
  for (const key of Object.keys(right)) if (right[key] !== undefined && left[key] === undefined) return false;
  return true;
}
