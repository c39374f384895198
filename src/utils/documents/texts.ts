/** Everything the page keeps, as texts under keys: documents in their text form, small texts as they are. */

import { documentAt, keptAt, keysInMemory, put, textOf } from "./inMemory.ts";
import { keepUnchanged } from "./keepUnchanged.ts";
import { windowOfKey } from "./leftovers.ts";
import { ordinaryStore } from "./ordinaryStore.ts";

const documentKeys: ((key: string) => boolean)[] = [];

/** A book names the keys of its documents, so that a text for one becomes the document. */
export function registerDocumentKeys(isKey: (key: string) => boolean): void {
  documentKeys.push(isKey);
}

const damaged = /_damaged(_\d+)?$/;
const isDocument = (key: string): boolean => !damaged.test(key) && documentKeys.some((isKey) => isKey(key));

/**
 * Lists are records of the shop: like everything long they go to the store that has room and outlives a power cut.
 * A session or a setting stays in the ordinary store, where other windows read it at once.
 */
const belongsInMemory = (text: string): boolean => text.startsWith("[") || text.length > 4096;

export function readText(key: string): string | null {
  const value = keptAt(key);
  return value === undefined ? ordinaryStore.get(key) : textOf(value);
}

export function writeText(key: string, text: string): void {
  if (isDocument(key)) {
    put(key, documentFrom(key, text));
    return;
  }
  // A text that was once kept among the documents stays there: two places could not tell which holds the newer one.
  const isInMemory = keptAt(key) !== undefined;
  if (isInMemory || belongsInMemory(text) || !ordinaryStore.set(key, text)) put(key, text);
}

export function removeText(key: string): void {
  if (keptAt(key) !== undefined) put(key, undefined);
  ordinaryStore.remove(key);
}

export const allKeys = (): string[] =>
  [...new Set([...ordinaryStore.keys(), ...keysInMemory()])].filter((key) => windowOfKey(key) === null);

/** Keeps what cannot be read under a key of its own, before anything replaces it. */
export function setAsideDamaged(key: string, found: unknown): void {
  const text = textOf(found);
  let place = `${key}_damaged`;
  for (let copy = 2; ![null, text].includes(readText(place)); copy++) place = `${key}_damaged_${copy}`;
  put(place, text);
}

/** Unreadable text stays a text: its book sets it aside when it is asked. */
function documentFrom(key: string, text: string): unknown {
  try {
    const found = JSON.parse(text);
    if (typeof found !== "object" || found === null) return text;
    const document = documentAt(key);
    return keepUnchanged(document.value, document.complete?.(found) ?? found);
  } catch {
    return text;
  }
}
