/**
 * The documents in memory. What stands here is what the whole window reads; behind it the keeper brings changes
 * to the store and what other windows changed from there.
 */
import { join } from "./join.ts";
import { isMap } from "./records.ts";
import { changedRows, layOut, putTogether, type Row, type StoredFields, withRows } from "./storedFields.ts";
import type { RowLength, Totals } from "./types.ts";

export interface Document {
  readonly key: string;
  /** What this window reads and changes; undefined when there is no such document. Texts stand here as texts. */
  value: unknown;
  /** What `value` was when the store and this window last agreed. */
  agreed: unknown;
  /** The document as it lies in the store. */
  stored: StoredFields;
  isUnsaved: boolean;
  /** What stands beside its bills, as long as those are still being read. Without them there is no `value`. */
  beginning?: object | undefined;
  /** Of a sample business: it ends with the window and is never saved. */
  isSample?: boolean;
  /** How the document's book completes it; known once the book has read it. */
  complete?: (found: unknown) => unknown;
  /** How it puts right what was joined of two windows' changes. */
  settle?: (joined: object, mine: object, theirs: object, base: object) => object;
  /** Which of its numbers add up what happened. */
  totals?: Totals | undefined;
  /** Its book's listeners. */
  announce?: () => void;
  /** How many records one row of the store holds, where the book wants other rows than the usual ones. */
  rowLength?: RowLength | undefined;
}

const documents = new Map<string, Document>();
const none: StoredFields = new Map();

export function documentAt(key: string): Document {
  let document = documents.get(key);
  if (!document) {
    document = { key, value: undefined, agreed: undefined, stored: none, isUnsaved: false };
    documents.set(key, document);
  }
  return document;
}

const valueAt = (key: string): unknown => documents.get(key)?.value;

/** Without the samples, which nobody keeps. */
export const keptAt = (key: string): unknown => (documents.get(key)?.isSample ? undefined : valueAt(key));

export const keysInMemory = (): string[] =>
  [...documents.values()].filter(({ value, isSample }) => value !== undefined && !isSample).map(({ key }) => key);

export const textOf = (value: unknown): string => (typeof value === "string" ? value : JSON.stringify(value));

let whenChanged = (): void => {};

/** The keeper asks to be told of every change made in this window. */
export function onChangeHere(tell: () => void): void {
  whenChanged = tell;
}

/** Puts a value among the documents; undefined takes the document away. */
export function put(key: string, value: unknown): void {
  const document = documentAt(key);
  if (document.value === value) return;
  document.value = frozenInTests(value);
  if (!document.isSample) {
    document.isUnsaved = true;
    whenChanged();
  }
  document.announce?.();
}

export const unsavedDocuments = (): Document[] => [...documents.values()].filter((document) => document.isUnsaved);

/** Shows books whose bills are still being read. */
export function showBeginnings(rows: ReadonlyMap<string, readonly Row[]>): void {
  for (const [key, beginning] of rows) {
    const found = putTogether(withRows(none, beginning));
    if (isMap(found)) documentAt(key).beginning = found;
  }
}

/** What a document was, and what became of it. */
export interface Change {
  from: unknown;
  to: unknown;
}

/** Lays rows from the store under the documents: what this window has not saved yet is joined with them. */
export function takeIn(rows: ReadonlyMap<string, readonly Row[]>, unsaved: (document: Document) => Change[]): void {
  for (const [key, news] of rows) {
    const document = documentAt(key);
    document.stored = withRows(document.stored, news);
    const found = putTogether(document.stored);
    const theirs = found === undefined ? found : frozenInTests(document.complete?.(found) ?? found);
    const before = document.value;
    document.beginning = undefined;
    document.value = frozenInTests(
      unsaved(document).reduce<unknown>((value, { from, to }) => joinChanges(document, from, to, value), theirs),
    );
    document.agreed = theirs;
    // Screens redraw after the rows are on their way; the store waits for nobody.
    if (document.value !== before) queueMicrotask(() => announceFromOutside(document, before));
  }
}

/** What `mine` changed since `base`, brought into `theirs`. */
export function joinChanges({ settle, totals }: Document, base: unknown, mine: unknown, theirs: unknown): unknown {
  const joined = join(base, mine, theirs, totals);
  const isMixed = joined !== mine && joined !== theirs;
  if (!settle || !isMixed || !isMap(joined) || !isMap(mine) || !isMap(theirs)) return joined;
  return settle(joined, mine, theirs, isMap(base) ? base : {});
}

function announceFromOutside({ key, value, announce }: Document, before: unknown): void {
  announce?.();
  // Whoever follows a text hears of it as from the browser's own store.
  const oldValue = typeof before === "string" ? before : null;
  const newValue = typeof value === "string" ? value : null;
  if (oldValue === newValue || typeof window === "undefined" || typeof StorageEvent === "undefined") return;
  window.dispatchEvent(new StorageEvent("storage", { key, oldValue, newValue }));
}

/** The store is empty again; every document counts as unsaved. */
export function forgetStore(): void {
  for (const document of documents.values()) {
    document.isUnsaved = document.value !== undefined && !document.isSample;
    document.stored = none;
  }
}

export interface Saving {
  rows: Omit<Row, "stamp">[];
  /** The documents and what they are at this moment. */
  values: ReadonlyMap<Document, unknown>;
  /** To be called once the rows stand safely in the store. */
  isStored(): void;
}

/** What has to be written so that the store holds what this window reads at this moment. */
export function startSaving(): Saving {
  const parts = unsavedDocuments().map((document) => {
    const after = layOut(document.value, document.stored, document.rowLength);
    return { document, value: document.value, after, rows: changedRows(document.key, document.stored, after) };
  });
  return {
    rows: parts.flatMap(({ rows }) => rows),
    values: new Map(parts.map(({ document, value }) => [document, value])),
    isStored: () => {
      for (const { document, value, after } of parts) {
        document.stored = after;
        document.agreed = value;
        if (document.value === value) document.isUnsaved = false;
      }
    },
  };
}

export const isTest = typeof process !== "undefined" && process.env?.VITEST !== undefined;

/** Writing to what was read would never be saved. A test that does so fails at the very line. */
export function frozenInTests<T>(value: T): T {
  if (isTest && typeof value === "object" && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const part of Object.values(value)) frozenInTests(part);
  }
  return value;
}
