/**
 * What a window could not save before it closed. It leaves the changes in the ordinary store, which takes a text
 * at once; the next window finds them there and saves them, each exactly once.
 */
import { dequal } from "dequal/lite";
import { hasIdentities, isMap, unchangedEnds } from "./records.ts";

/** What one window changed in one document, from the last state it knows to be stored. */
export interface Leftover {
  /** The number of the window's save that carries this change: a save that succeeded has already brought it. */
  save: number;
  key: string;
  from?: unknown;
  to?: unknown;
}

/** Only the changed records, each list's with a neighbour to show where they stand. */
export function leftover(save: number, key: string, from: unknown, to: unknown): Leftover {
  if (!isMap(from) || !isMap(to)) {
    const [before, after] = changedPart(from, to);
    return { save, key, from: before, to: after };
  }
  const changed = [...new Set([...Object.keys(from), ...Object.keys(to)])].filter((field) => from[field] !== to[field]);
  const parts = changed.map((field) => [field, ...changedPart(from[field], to[field])] as const);
  const side = (at: 1 | 2) =>
    Object.fromEntries(parts.filter((part) => part[at] !== undefined).map((part) => [part[0], part[at]]));
  return { save, key, from: side(1), to: side(2) };
}

function changedPart(from: unknown, to: unknown): [from: unknown, to: unknown] {
  // Records that nobody can tell apart could not be joined with the others again.
  if (Array.isArray(from) && Array.isArray(to) && hasIdentities(from) && hasIdentities(to)) {
    const [head, tail] = unchangedEnds({ items: from }, { items: to });
    const cut = (list: unknown[]) => list.slice(Math.max(0, head - 1), list.length - Math.max(0, tail - 1));
    return [cut(from), cut(to)];
  }
  if (isMap(from) && isMap(to)) {
    const differs = ([name]: [string, unknown]) => !dequal(from[name], to[name]);
    const cut = (map: Record<string, unknown>) => Object.fromEntries(Object.entries(map).filter(differs));
    return [cut(from), cut(to)];
  }
  return [from, to];
}

const prefix = "quenvo_unsaved_changes_v1_";

export const leftoversKey = (windowId: string): string => `${prefix}${windowId}`;
export const windowOfKey = (key: string): string | null => (key.startsWith(prefix) ? key.slice(prefix.length) : null);
