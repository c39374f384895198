/**
 * Lists of records are never written to: each change makes a new list around the old records
 * and remembers what it did, so that figures of a year of bills need not look at all of them again.
 * `concat` and `slice` copy such a list several times faster than spreading it.
 */
export const prepend = <T>(record: T, list: readonly T[]): readonly T[] =>
  made([record].concat(list), list, { at: 0, removed: [], added: [record] });

export const append = <T>(list: readonly T[], added: readonly T[]): readonly T[] =>
  added.length > 0 ? made(list.concat(added), list, { at: list.length, removed: [], added }) : list;

export function replaced<T>(list: readonly T[], old: T, next: T): readonly T[] {
  if (next === old) return list;
  const at = list.indexOf(old);
  const copy = list.slice();
  copy[at] = next;
  return made(copy, list, { at, removed: [old], added: [next] });
}

export function without<T>(list: readonly T[], record: T): readonly T[] {
  const at = list.indexOf(record);
  return at < 0 ? list : made(list.toSpliced(at, 1), list, { at, removed: [record], added: [] });
}

/** A stored list as it is; anything else is an empty one. */
export const listOf = <T>(found: unknown): T[] => (Array.isArray(found) ? found : []);

/** A stored list without its holes: one bad entry must not close a whole book. */
export function withoutHoles<T>(found: unknown): T[] {
  const list = listOf<T>(found);
  const isThere = (record: T) => record !== null && record !== undefined;
  return list.every(isThere) ? list : list.filter(isThere);
}

/** What turned one version of a list into another: from `at` on, some records gave way to others. */
export interface Splice<T> {
  at: number;
  removed: readonly T[];
  added: readonly T[];
}

const origins = new WeakMap<object, { from: WeakRef<object>; splice: Splice<unknown> }>();

function made<T>(next: readonly T[], from: readonly T[], splice: Splice<T>): readonly T[] {
  origins.set(next, { from: new WeakRef(from), splice });
  return next;
}

export function spliceBetween<T>(before: readonly T[], after: readonly T[]): Splice<T> {
  const known = knownSplice(before, after);
  if (known) return known;
  const [at, tail] = commonEnds(before, after);
  return { at, removed: before.slice(at, before.length - tail), added: after.slice(at, after.length - tail) };
}

/** What one change made here did; two versions further apart have to be compared. */
function knownSplice<T>(before: readonly T[], after: readonly T[]): Splice<T> | undefined {
  const origin = origins.get(after);
  return origin?.from.deref() === before ? (origin.splice as Splice<T>) : undefined;
}

/** How many records at the start and at the end of two lists are the same objects; plain loops over years of bills. */
export function commonEnds(before: readonly unknown[], after: readonly unknown[]): [head: number, tail: number] {
  const known = knownSplice(before, after);
  if (known) return [known.at, before.length - known.at - known.removed.length];
  const shorter = Math.min(before.length, after.length);
  let head = 0;
  while (head < shorter && before[head] === after[head]) head++;
  const longestTail = shorter - head;
  let old = before.length - 1;
  let now = after.length - 1;
  let tail = 0;
  while (tail < longestTail && before[old] === after[now]) {
    old--;
    now--;
    tail++;
  }
  return [head, tail];
}

/** The earlier list where the later one holds the same records, so that whoever compares versions sees no change. */
export const unlessSame = <T>(before: readonly T[] | undefined, after: readonly T[]): readonly T[] =>
  before?.length === after.length && after.every((record, at) => record === before[at]) ? before : after;

/** Works figures out once for each version of a list, map or document that is never written to. */
export function oncePerVersion<Source extends object, Figures>(
  compute: (source: Source) => Figures,
): (source: Source) => Figures {
  const known = new WeakMap<Source, Figures>();
  return (source) => {
    let figures = known.get(source);
    if (figures === undefined) {
      figures = compute(source);
      known.set(source, figures);
    }
    return figures;
  };
}

interface Known<Figures> {
  figures?: Figures;
  /** By the next source. */
  versions?: WeakMap<object, Known<Figures>>;
  names?: Map<Name, Known<Figures>>;
}

type Name = string | number | undefined;

/**
 * The same for figures that follow from several of them, and from names such as a day or whose books they are. A version
 * comes first: what was worked out goes with it.
 */
export function oncePerVersions<Sources extends readonly [object, ...(object | Name)[]], Figures>(
  compute: (...sources: Sources) => Figures,
): (...sources: Sources) => Figures {
  const first: Known<Figures> = {};
  return (...sources) => {
    let known = first;
    for (const source of sources) {
      let next = typeof source === "object" ? known.versions?.get(source) : known.names?.get(source);
      if (!next) {
        next = {};
        if (typeof source === "object") {
          known.versions ??= new WeakMap();
          known.versions.set(source, next);
        } else {
          known.names ??= new Map();
          known.names.set(source, next);
        }
      }
      known = next;
    }
    known.figures ??= compute(...sources);
    return known.figures;
  };
}

/** One for each name, such as a business's own ledgers: made when somebody first asks for it, and kept. */
export function oncePerName<Made>(make: (name: string) => Made): (name: string) => Made {
  const known = new Map<string, Made>();
  return (name) => {
    const made = known.get(name) ?? make(name);
    known.set(name, made);
    return made;
  };
}

export function groupedBy<T>(list: readonly T[], keyOf: (record: T) => string): Map<string, T[]> {
  const groups = new Map<string, T[]>();
  // Neighbours mostly belong together, and then need no look into the map.
  let last: T[] | undefined;
  let lastKey = "";
  for (const record of list) {
    const key = keyOf(record);
    if (!last || key !== lastKey) {
      last = groups.get(key) ?? [];
      groups.set(key, last);
      lastKey = key;
    }
    last.push(record);
  }
  return groups;
}

/** The first few of each kind, in their order: a flood of one kind pushes no other out. */
export function firstOfEach<Entry>(list: readonly Entry[], most: number, kindOf: (entry: Entry) => unknown): Entry[] {
  const counts = new Map<unknown, number>();
  return list.filter((entry) => {
    const kind = kindOf(entry);
    const count = (counts.get(kind) ?? 0) + 1;
    counts.set(kind, count);
    return count <= most;
  });
}
