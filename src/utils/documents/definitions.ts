/** All books that are defined so far. Backup, restore and reset go through them, so that nobody has to keep a list. */
import type { Book, BookFate } from "./types.ts";

// biome-ignore lint/suspicious/noExplicitAny: books of every kind stand side by side
export interface DefinedBook<T extends object = any> extends BookFate {
  /** The same in every shop: its storage key in one called "shop". */
  name: string;
  book: Book<T>;
  /** What a business reads that has no such document. */
  blank(businessId: string): T;
  /** Fills what a document from elsewhere lacks; throws when it is no such document at all. */
  complete(found: object, businessId: string): T;
  /** The shop's document in a copy of everything that a device keeps, by key. */
  inCopy(entries: Readonly<Record<string, string>>, businessId: string): object | undefined;
}

/** Nothing for a text that is missing or damaged. */
export function documentInCopy(text: string | undefined): object | undefined {
  try {
    const found: unknown = JSON.parse(text ?? "null");
    return typeof found === "object" ? (found ?? undefined) : undefined;
  } catch {
    return undefined;
  }
}

const defined: DefinedBook[] = [];

export const enterDefinition = (definition: DefinedBook): void => void defined.push(definition);

export const definedBooks = (): readonly DefinedBook[] => defined;

/** Has its book look at a document, which knows only from then on how it is completed and settled. */
export function openDocument(key: string): void {
  for (const { name, book } of defined) {
    const [before = "", after] = name.split("shop");
    if (after === undefined ? key === name : key.startsWith(before) && key.endsWith(after)) {
      book.read(after === undefined ? "" : key.slice(before.length, key.length - after.length));
    }
  }
}
