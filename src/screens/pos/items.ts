/** What a retail counter rings up: its own stock first, then the shop's product catalogue. */
import type { StockItem } from "../../utils/dukanStoreEngine/index.ts";

export interface CounterItem {
  id: string;
  name: string;
  price: number;
  /** Percent. */
  gstRate: number;
  /** The rate is the item's own, and not only the shop's usual one. */
  hasOwnRate?: true;
  /** Somebody has said so of this very product. */
  isTaxInPrice?: true | undefined;
  unit: string;
  category: string;
  barcode?: string;
}

/** What the counter needs to know of a catalogue product. */
export interface SoldProduct {
  id: string;
  name: string;
  status: string;
  sellingPrice: number;
  unitCode?: string;
  categoryName?: string;
  barcode?: string;
  sku?: string;
  taxConfig?: { taxType?: string; gstRate?: number; isInclusiveOfTax?: boolean };
}

export const usualGstRate = 5;

/** `usualRate` taxes what has no rate of its own. */
export function counterItems(
  stock: readonly StockItem[],
  products: readonly SoldProduct[] = [],
  usualRate = usualGstRate,
): CounterItem[] {
  const items = new Map<string, CounterItem>();
  const offer = (item: CounterItem) => {
    if (!items.has(item.id)) items.set(item.id, item);
  };
  const taxOf = (product: SoldProduct | undefined, ofItem?: number) => {
    const { gstRate = ofItem, isInclusiveOfTax } = product?.taxConfig ?? {};
    return {
      ...(gstRate === undefined ? { gstRate: usualRate } : { gstRate, hasOwnRate: true as const }),
      ...(isInclusiveOfTax && { isTaxInPrice: true as const }),
    };
  };
  const filed = new Map(products.map((product) => [product.id, product]));
  const shelved = new Set(stock.map(({ productId }) => productId));
  for (const { id, productId, name, sellingRate, unit, category, barcode, gstRate } of stock) {
    offer({
      id,
      name,
      price: sellingRate,
      ...taxOf(filed.get(productId ?? ""), gstRate),
      unit: unit || "Pc",
      category: category || "Store Stock",
      ...(barcode && { barcode }),
    });
  }
  for (const product of products) {
    if (product.status !== "ACTIVE" || shelved.has(product.id)) continue;
    const barcode = product.barcode || product.sku;
    offer({
      id: product.id,
      name: product.name,
      price: product.sellingPrice,
      ...taxOf(product),
      unit: product.unitCode || "Pc",
      category: product.categoryName || "Catalog",
      ...(barcode && { barcode }),
    });
  }
  return [...items.values()];
}

/** Items whose name or barcode has the text, in any case. */
export function findItems<Item extends Pick<CounterItem, "name" | "barcode">>(
  items: readonly Item[],
  search: string,
): readonly Item[] {
  const text = search.trim().toLowerCase();
  if (!text) return items;
  return items.filter(
    ({ name, barcode }) => name.toLowerCase().includes(text) || barcode?.toLowerCase().includes(text),
  );
}

/**
 * The one item that has this very code, in its barcode field or, as many shops write it, in its name. A part of a code,
 * or a code that two items have, leads to tiles and to no item.
 */
export function itemWithCode<Item extends Pick<CounterItem, "name" | "barcode">>(
  items: readonly Item[],
  code: string,
): Item | undefined {
  const meant = codeKey(code);
  const withIt = items.filter(({ name, barcode }) =>
    [barcode ?? "", ...name.split(/\s+/)].map(codeKey).includes(meant),
  );
  return withIt.length === 1 ? withIt[0] : undefined;
}

/** The same article is printed with and without a zero in front. */
const codeKey = (code: string): string => code.toLowerCase().replace(/^0+|[()]/g, "");
