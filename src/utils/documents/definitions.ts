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

/** Which business's document of this book stands under the key. */
function businessAt(key: string, { name }: DefinedBook): string | undefined {
  const [before = "", after] = name.split("shop");
  if (after === undefined) return key === name ? "" : undefined;
  return key.startsWith(before) && key.endsWith(after)
    ? key.slice(before.length, key.length - after.length)
    : undefined;
}

/** Has its book look at a document, which knows only from then on how it is completed and settled. */
export function openDocument(key: string): void {
  for (const definition of defined) {
    const businessId = businessAt(key, definition);
    if (businessId !== undefined) definition.book.read(businessId);
  }
}

let defineOthers: () => Promise<unknown> = async () => undefined;

/** Many books come with the screens that need them first. This defines all the others. */
export function fetchBooksBy(define: () => Promise<unknown>): void {
  defineOthers = define;
}

const longestFetchMs = 3000;

/** Fetches the books of these documents where they are not there yet. Not for long: the shop waits to be opened. */
export async function areBooksDefined(keys: readonly string[]): Promise<boolean> {
  if (keys.every((key) => defined.some((book) => businessAt(key, book) !== undefined))) return true;
  const tooLate = new Promise<false>((resolve) => setTimeout(resolve, longestFetchMs, false));
  const fetched = defineOthers().then(
    () => true,
    () => false,
  );
  return Promise.race([fetched, tooLate]);
}
