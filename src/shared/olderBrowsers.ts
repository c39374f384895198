/**
 * Many counters stand on a PC with Windows 7 or 8, for which Chrome ended with version 109, or on a phone of those years.
 * What the page uses beyond them is added here, before anything else of it runs.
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
};
for (const [name, value] of Object.entries(listMethods)) {
  if (!(name in Array.prototype))
    Object.defineProperty(Array.prototype, name, { value, writable: true, configurable: true });
}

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
