/**
 * Every book of the shop, also those of screens that nobody has opened yet. A file called `books.ts`, `…Book.ts` or
 * `…Books.ts` is found here by itself.
 */
import { definedBooks, type ResetSwitch } from "../utils/documents/index.ts";

import.meta.glob(["./**/{books,*Book,*Books}.ts", "../utils/**/{books,*Book,*Books}.ts"], { eager: true });

export const allBooks = definedBooks;

/** Empties the books whose switch says so. Their running numbers go on: somebody may hold a paper with the old ones. */
export function emptyBooks(businessId: string, choices: Readonly<Partial<Record<ResetSwitch, boolean>>>): void {
  const isMeant = (chosen: ResetSwitch) => choices[chosen] === !chosen.startsWith("keep");
  for (const { reset, book, blank } of allBooks()) {
    if (reset === "never" || !isMeant(reset)) continue;
    const { counters } = book.read(businessId);
    const fresh = blank(businessId);
    book.replace(businessId, counters ? { ...fresh, counters } : fresh);
  }
}
