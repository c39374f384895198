/**
 * The shop's documents: immutable values in memory, saved record by record behind them.
 * Engines see books and small JSON records; nothing else in the program knows how they are kept.
 */
import { Refused } from "../../shared/refused.ts";
import { safeStorage } from "../safeStorage.ts";
import { noteChange } from "./changes.ts";
import { documentInCopy, enterDefinition } from "./definitions.ts";
import { beginningThere, isStoreKnown } from "./exchange.ts";
import { type Document, documentAt, frozenInTests, put } from "./inMemory.ts";
import { keepUnchanged } from "./keepUnchanged.ts";
import { ordinaryStore } from "./ordinaryStore.ts";
import { registerDocumentKeys, setAsideDamaged } from "./texts.ts";
import type { Book, BookSpec, Totals } from "./types.ts";

export { changesOf, keepSamples, takingBack } from "./changes.ts";
export { type DefinedBook, definedBooks, documentInCopy, enterDefinition } from "./definitions.ts";
export {
  areBooksOpen,
  isPageOutdated,
  keepBeside,
  onSavingTrouble,
  openDocuments,
  savingTrouble,
  whenBooksOpen,
  whenSaved,
} from "./keeper.ts";
export { callLimit, inTurn, standStill } from "./turns.ts";
export type { Book, BookFate, BookSpec, ResetSwitch, SaveOutcome } from "./types.ts";
export { beginningThere };

export function defineBook<T extends object>(spec: BookSpec<T>): Book<T> {
  const listeners = new Set<(businessId: string, document: T) => void>();
  const blanks = new Map<string, T>();
  registerDocumentKeys(spec.isKey);

  const read = (businessId: string): T => {
    const document = documentAt(spec.keyOf(businessId));
    if (document.beginning) return beginningOf(document, document.beginning, businessId);
    if (!document.complete || typeof document.value === "string") begin(document, businessId);
    return (document.value as T | undefined) ?? blankFor(document.key, businessId);
  };

  const announceTo = (document: Document, businessId: string): void => {
    document.announce = () => {
      for (const listener of listeners) listener(businessId, read(businessId));
    };
  };

  const beginnings = new WeakMap<object, T>();

  /** A book whose bills are still being read. Whoever asks for them must not take it for one without bills. */
  const beginningOf = (document: Document, found: object, businessId: string): T => {
    const known = beginnings.get(found);
    if (known) return known;
    announceTo(document, businessId);
    const beginning = Object.defineProperty({ ...completed(found, businessId) }, "bills", {
      enumerable: true,
      get: refuseUntilOpen,
    });
    beginnings.set(found, beginning);
    return beginning;
  };

  /** The first look at a document in this window; also after a text was put in its place. */
  const begin = (document: Document, businessId: string): void => {
    const { key } = document;
    announceTo(document, businessId);
    document.totals = spec.totals as Totals | undefined;
    // Until the store is open nobody knows whether this document is new.
    if (document.value === undefined && !isStoreKnown()) return;

    document.complete = (found) => complete(key, found, businessId);
    document.settle = spec.settle as Document["settle"];
    document.rowLength = spec.rowLength;
    document.isSample = spec.isSample?.(businessId) ?? false;
    const text = document.value === undefined && !document.isSample ? ordinaryStore.get(key) : document.value;
    if (typeof text === "string") put(key, document.complete(text));
    else if (document.value !== undefined) {
      // What it lacked is saved with its next change.
      const completed = document.complete(document.value);
      if (document.value === document.agreed) document.agreed = completed;
      document.value = completed;
    }
  };

  const complete = (key: string, found: unknown, businessId: string): T => {
    try {
      const fields = typeof found === "string" ? JSON.parse(found) : found;
      if (typeof fields !== "object" || fields === null) throw new TypeError("not a document");
      return completed(fields, businessId);
    } catch {
      setAsideDamaged(key, found);
      return spec.blank(businessId);
    }
  };

  const completed = (fields: object, businessId: string): T =>
    spec.complete?.(fields as Record<string, unknown>, businessId) ?? { ...spec.blank(businessId), ...fields };

  /** What a business without a document reads. It is the same for all windows, so it is what they start from. */
  const blankFor = (key: string, businessId: string): T => {
    const blank = blanks.get(key) ?? frozenInTests(spec.blank(businessId));
    blanks.set(key, blank);
    documentAt(key).agreed ??= blank;
    return blank;
  };

  const write = (businessId: string, before: T, after: T): void => {
    const document = documentAt(spec.keyOf(businessId));
    if (document.beginning) refuseUntilOpen();
    noteChange(businessId, document, before, spec.afterFailure);
    put(document.key, after);
  };

  const book: Book<T> = {
    read,
    advance: (businessId, next) => {
      write(businessId, read(businessId), next);
      return next;
    },
    replace: (businessId, document) => {
      const before = read(businessId);
      const after = keepUnchanged(before, document);
      write(businessId, before, after);
      return after;
    },
    exists: (businessId) => {
      read(businessId);
      const { value, beginning } = documentAt(spec.keyOf(businessId));
      return (value ?? beginning) !== undefined;
    },
    subscribe: (listener) => {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
  const { backup, reset, afterFailure } = spec;
  enterDefinition({
    name: spec.keyOf("shop"),
    backup,
    reset,
    afterFailure,
    book,
    blank: spec.blank,
    complete: completed,
    inCopy: (entries, businessId) => documentInCopy(entries[spec.keyOf(businessId)]),
  });
  return book;
}

function refuseUntilOpen(): never {
  throw new Refused("BOOKS_OPENING", "Purane bills abhi khul rahe hain. Ek pal baad dobara try karein.");
}

/** A small record of the store (settings, a session, a cache); missing or damaged text gives the blank value. */
export function readJson<T>(key: string, blank: T): T {
  const text = safeStorage.getItem(key);
  if (!text) return blank;
  try {
    const value: unknown = JSON.parse(text);
    if (isOfKind(value, blank)) return value as T;
  } catch {
    // Not even JSON; set aside like everything else that cannot be read.
  }
  setAsideDamaged(key, text);
  return blank;
}

/** Whoever starts from a list or a map must not be handed anything else, or every later read would fail. */
const isOfKind = (value: unknown, blank: unknown): boolean =>
  typeof blank !== "object" ||
  blank === null ||
  (typeof value === "object" && value !== null && Array.isArray(value) === Array.isArray(blank));

export function writeJson(key: string, value: unknown): void {
  safeStorage.setItem(key, JSON.stringify(value));
}
