/**
 * The records of one long list by a key: a customer's entries, an invoice's payments. Given the list's next version
 * it looks only at what changed, so that finding a customer's records costs the same after years.
 */
import { groupedBy, oncePerName, replaced, spliceBetween } from "./lists.ts";

export class ListGroups<Entry extends object> {
  private list: readonly Entry[] = [];
  private groups: Map<string, readonly Entry[]> = new Map();

  constructor(private readonly keyOf: (entry: Entry) => string) {}

  follow(next: readonly Entry[]): this {
    if (next === this.list) return this;
    if (this.list.length === 0) {
      this.groups = groupedBy(next, this.keyOf);
      this.list = next;
      return this;
    }
    const { at, removed, added } = spliceBetween(this.list, next);
    if (this.replaceInPlace(removed, added)) {
      this.list = next;
      return this;
    }
    const isAtEnd = at + removed.length === this.list.length;
    const gone = groupedBy(removed, this.keyOf);
    const come = groupedBy(added, this.keyOf);
    for (const key of new Set([...gone.keys(), ...come.keys()])) {
      const group = this.of(key);
      const leaving = gone.get(key) ?? [];
      const arriving = come.get(key) ?? [];
      const start = at === 0 ? 0 : isAtEnd ? group.length - leaving.length : group.indexOf(leaving[0]!);
      // What was put between others looks for its place in the whole list.
      const after =
        start < 0
          ? next.filter((entry) => this.keyOf(entry) === key)
          : group.slice(0, start).concat(arriving, group.slice(start + leaving.length));
      if (after.length > 0) this.groups.set(key, after);
      else this.groups.delete(key);
    }
    this.list = next;
    return this;
  }

  /** A few records that changed far apart, each of them in its place: all between them are looked at and left alone. */
  private replaceInPlace(removed: readonly Entry[], added: readonly Entry[]): boolean {
    const isInPlace =
      removed.length === added.length &&
      removed.every((old, place) => old === added[place] || this.keyOf(old) === this.keyOf(added[place]!));
    if (!isInPlace) return false;
    removed.forEach((old, place) => {
      const now = added[place]!;
      if (now !== old) this.groups.set(this.keyOf(old), replaced(this.of(this.keyOf(old)), old, now));
    });
    return true;
  }

  /** In the order of the list; the same array until something in it changes. */
  of(key: string): readonly Entry[] {
    return this.groups.get(key) ?? none;
  }

  keys(): Iterable<string> {
    return this.groups.keys();
  }
}

const none: readonly never[] = [];

/** One grouping for the lists of each business, so that looking at another one costs nothing. */
export function groupsOfBusinesses<Entry extends object>(keyOf: (entry: Entry) => string) {
  const groupsOf = oncePerName(() => new ListGroups(keyOf));
  return { of: (businessId: string, list: readonly Entry[]): ListGroups<Entry> => groupsOf(businessId).follow(list) };
}
