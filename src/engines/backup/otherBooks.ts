/** The shop's books that have no place of their own in a backup: each travels as it is, under its name. */

import { Refused } from "../../shared/refused.ts";
import type { DefinedBook } from "../../utils/documents/index.ts";
import { allBooks } from "../allBooks.ts";

export type OtherBooks = Readonly<Record<string, object>>;
export type CarriedBooks = ReadonlySet<DefinedBook["book"]>;

const travelling = (carried: CarriedBooks): DefinedBook[] =>
  allBooks().filter(({ backup, book }) => backup === "shop" && !carried.has(book));

export const readOtherBooks = (businessId: string, carried: CarriedBooks): OtherBooks =>
  Object.fromEntries(travelling(carried).map(({ name, book }) => [name, book.read(businessId)]));

/** A book that the backup does not know yet stays as it is. */
export function restoreOtherBooks(businessId: string, saved: OtherBooks, carried: CarriedBooks): void {
  for (const { name, book, complete } of travelling(carried)) {
    const found = saved[name];
    if (!found) continue;
    assertWhole(name, found);
    const restored = complete(found, businessId);
    book.replace(businessId, countingOn(book.read(businessId), restored));
  }
}

const partsOf = (document: object): unknown[] => [document, ...Object.values(document)];

/** A checksum says that a file is as it was written, not that it was written well. */
function assertWhole(name: string, found: unknown): asserts found is object {
  const isDamaged = (part: unknown) =>
    Array.isArray(part) && part.some((record) => record === null || record === undefined);
  if (typeof found !== "object" || partsOf(found!).some(isDamaged))
    throw new Refused("INVALID", `The book ${name} of this backup is damaged.`);
}

/** A number that somebody holds on paper is never given again. */
function countingOn<T extends { counters?: Record<string, number> }>(present: T, restored: T): T {
  const known = present.counters;
  const saved = restored.counters;
  if (!known || !saved) return restored;
  const counters = { ...saved };
  for (const [series, number] of Object.entries(known)) counters[series] = Math.max(number, saved[series] ?? 0);
  return { ...restored, counters };
}
