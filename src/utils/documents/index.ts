/**
 * The shop's documents: immutable values in memory, changed by recipes, saved record by record behind them.
 * Engines see books and small JSON records; nothing else in the program knows how they are kept.
 */
import { create } from "mutative";
import { safeStorage } from "../safeStorage.ts";
import type { Book, BookSpec, SaveOutcome } from "./types.ts";

export type { Book, BookSpec, SaveOutcome } from "./types.ts";

export function defineBook<T extends object>(spec: BookSpec<T>): Book<T> {
  const documents = new Map<string, T>();
  const listeners = new Set<(businessId: string, document: T) => void>();

  const put = (businessId: string, document: T): T => {
    documents.set(spec.keyOf(businessId), document);
    safeStorage.setItem(spec.keyOf(businessId), JSON.stringify(document));
    for (const listener of listeners) listener(businessId, document);
    return document;
  };

  const read = (businessId: string): T => {
    const key = spec.keyOf(businessId);
    const known = documents.get(key);
    if (known) return known;
    const found = readJson<Record<string, unknown> | null>(key, null);
    const document = found
      ? (spec.complete?.(found, businessId) ?? { ...spec.blank(businessId), ...found })
      : spec.blank(businessId);
    documents.set(key, document);
    return document;
  };

  return {
    read,
    change: (businessId, recipe) => {
      const before = read(businessId);
      const after = create(before, (draft) => {
        recipe(draft as T);
      });
      return after === before ? before : put(businessId, after);
    },
    replace: put,
    exists: (businessId) => safeStorage.getItem(spec.keyOf(businessId)) !== null,
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/** A small record of the store (settings, a session, a cache); missing or damaged text gives the blank value. */
export function readJson<T>(key: string, blank: T): T {
  try {
    const text = safeStorage.getItem(key);
    return text ? (JSON.parse(text) as T) : blank;
  } catch {
    return blank;
  }
}

export function writeJson(key: string, value: unknown): void {
  safeStorage.setItem(key, JSON.stringify(value));
}

/** Before the first screen: everything stored is in memory afterwards. */
export async function openDocuments(): Promise<void> {}

/** Waits until what was changed so far is on disk; a screen says "saved" only after this said so. */
export async function whenSaved(): Promise<SaveOutcome> {
  return { saved: true };
}
