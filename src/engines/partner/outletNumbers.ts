/** Running numbers that each outlet counts for itself. One is never given again, whatever becomes of its document. */
import { type Book, defineBook } from "../../utils/documents/index.ts";
import { allBusinesses, sharedFate } from "./books.ts";

/** The number last given, by `<businessId>:<restaurantId>`. */
export type OutletNumbers = Readonly<Record<string, number>>;

export const defineOutletNumbers = (key: string): Book<OutletNumbers> =>
  defineBook<OutletNumbers>({
    keyOf: () => key,
    isKey: (found) => found === key,
    blank: () => ({}),
    settle: (joined, mine, theirs) =>
      Object.fromEntries(
        Object.entries(joined).map(([outlet, last]) => [
          outlet,
          Math.max(last, mine[outlet] ?? 0, theirs[outlet] ?? 0),
        ]),
      ),
    ...sharedFate,
  });

/** Such as "ORD-000123". */
export function drawOutletNumber(
  book: Book<OutletNumbers>,
  prefix: string,
  businessId: string,
  restaurantId: string,
): string {
  const outlet = `${businessId}:${restaurantId}`;
  const numbers = book.read(allBusinesses);
  const next = (numbers[outlet] ?? 0) + 1;
  book.advance(allBusinesses, { ...numbers, [outlet]: next });
  return `${prefix}-${String(next).padStart(6, "0")}`;
}

/** After documents have come back from a backup: the next number follows the highest of them. */
export function raiseOutletNumbers<Numbered extends { businessId: string; restaurantId: string }>(
  book: Book<OutletNumbers>,
  documents: readonly Numbered[],
  numberOf: (document: Numbered) => string | undefined,
): void {
  const numbers: Record<string, number> = { ...book.read(allBusinesses) };
  for (const document of documents) {
    const outlet = `${document.businessId}:${document.restaurantId}`;
    const number = Number(/\d+$/.exec(numberOf(document) ?? "")?.[0] ?? 0);
    if (number > (numbers[outlet] ?? 0)) numbers[outlet] = number;
  }
  book.replace(allBusinesses, numbers);
}
