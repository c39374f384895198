/**
 * A shop that sells over the counter has one shelf, and the counter counts it. The movements here say what came and went;
 * how much lies there is asked, by product.
 */
export type CounterShelf = ReadonlyMap<string, ShelfCount>;
interface ShelfCount {
  unit: string;
  availableQty: number;
  /** What one such unit costs. */
  buyingRate: number;
  /** Where it is another unit than the catalogue's, whose price is for that one. */
  sellingRate?: number;
}

const noShelf: CounterShelf = new Map();
let source: (businessId: string) => CounterShelf = () => noShelf;

export function countOnShelf(read: typeof source): void {
  source = read;
}

/** The same map until something moves; empty where nothing is sold over the counter. */
export const counterShelf = (businessId: string): CounterShelf => source(businessId);
