/**
 * Many counters stand on a PC with Windows 7 or 8, for which Chrome ended with version 109, and guests order on phones
 * that stopped at Chrome 92 or iOS 15. What the page uses beyond them is added here, before anything else of it runs.
 */

const listMethods = {
  toSorted(this: unknown[], compare?: (a: unknown, b: unknown) => number) {
    return [...this].sort(compare);
  },
  toReversed(this: unknown[]) {
    return [...this].reverse();
  },
  toSpliced(this: unknown[], ...change: [start: number, count: number, ...items: unknown[]]) {
    const changed = [...this];
    changed.splice(...change);
    return changed;
  },
  with(this: unknown[], at: number, item: unknown) {
    const changed = [...this];
    changed[at < 0 ? at + changed.length : at] = item;
    return changed;
  },
  findLast(this: unknown[], is: (item: unknown, at: number, list: unknown[]) => unknown) {
    return this[this.findLastIndex(is)];
  },
  findLastIndex(this: unknown[], is: (item: unknown, at: number, list: unknown[]) => unknown) {
    let at = this.length - 1;
    while (at >= 0 && !is(this[at], at, this)) at--;
    return at;
  },
};
for (const [name, value] of Object.entries(listMethods)) {
  if (!(name in Array.prototype))
    Object.defineProperty(Array.prototype, name, { value, writable: true, configurable: true });
}

Object.hasOwn ??= (owner, name) => Reflect.getOwnPropertyDescriptor(Object(owner), name) !== undefined;

/** The page copies nothing but plain records, their lists, dates and maps. */
globalThis.structuredClone ??= copyOf;
function copyOf<T>(value: T): T {
  if (typeof value !== "object" || value === null) return value;
  if (Array.isArray(value)) return value.map(copyOf) as T;
  if (value instanceof Date) return new Date(value) as T;
  if (value instanceof Map) return new Map([...value].map(copyOf)) as T;
  if (value instanceof Set) return new Set([...value].map(copyOf)) as T;
  return Object.fromEntries(Object.entries(value).map(copyOf)) as T;
}

AbortSignal.timeout ??= (ms) => {
  const waiting = new AbortController();
  setTimeout(() => waiting.abort(new DOMException("signal timed out", "TimeoutError")), ms);
  return waiting.signal;
};

URL.parse ??= (address, base) => {
  try {
    return new URL(address, base);
  } catch {
    return null;
  }
};
URL.canParse ??= (address, base) => URL.parse(address, base) !== null;

// An iPhone that still runs iOS 16 lacks it, too.
if (!("size" in URLSearchParams.prototype)) {
  Object.defineProperty(URLSearchParams.prototype, "size", {
    get(this: URLSearchParams) {
      return [...this].length;
    },
    configurable: true,
  });
}
