/** The running numbers of a business's documents, kept in the book that holds these. */
export interface Numbered {
  /** The number last given in each series, such as `purchase` or `return`. */
  readonly counters: Readonly<Record<string, number>>;
}

/**
 * Draws the next number of a series, as a step of its book. A number is never given again, also when its document is
 * deleted, so it is drawn only once the document is sure to be stored.
 */
export function nextNumber<Book extends Numbered>(book: Book, series: string): [Book, number] {
  const number = (book.counters[series] ?? 0) + 1;
  return [{ ...book, counters: { ...book.counters, [series]: number } }, number];
}
