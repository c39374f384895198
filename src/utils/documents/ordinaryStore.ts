/** The browser's own small key-value store of texts, or the one that the process offers instead. It may refuse. */

interface TextStore {
  getItem(key: string): string | null;
  setItem(key: string, text: string): void;
  removeItem(key: string): void;
  clear(): void;
  key(index: number): string | null;
  readonly length: number;
}

let facade: TextStore | null = null;

/** Where the process has no default store, the facade over this one becomes it, and must not be asked in turn. */
export function offerAsDefaultStore(store: TextStore): void {
  facade = store;
  if (sharedStore()) return;
  try {
    Object.defineProperty(globalThis, "localStorage", { value: store, configurable: true, writable: true });
  } catch {
    // A process that guards its globals goes without; every engine reads through the facade anyway.
  }
}

const sharedStore = (): TextStore | null => {
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
};

function store(): TextStore | null {
  const own = typeof window === "undefined" ? null : window.localStorage;
  const found = own ?? sharedStore();
  return found === facade ? null : found;
}

/** Undefined when there is no such store or it refuses. */
function attempt<T>(act: (store: TextStore) => T): T | undefined {
  try {
    const found = store();
    return found ? act(found) : undefined;
  } catch {
    return undefined;
  }
}

export const ordinaryStore = {
  isThere: (): boolean => attempt(() => true) ?? false,
  get: (key: string): string | null => attempt((found) => found.getItem(key)) ?? null,
  /** Whether the store took the text. */
  set: (key: string, text: string): boolean =>
    attempt((found) => {
      found.setItem(key, text);
      return true;
    }) ?? false,
  remove: (key: string): void => attempt((found) => found.removeItem(key)),
  clear: (): void => attempt((found) => found.clear()),
  keys: (): string[] => attempt((found) => Array.from({ length: found.length }, (_, at) => found.key(at) ?? "")) ?? [],
};
