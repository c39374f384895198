/**
 * What one account has made one: people, suppliers and goods that both books knew. Equal mobiles and barcodes leave no
 * doubt; who shares only a name is shown to the owner once, who may say that they are two.
 */
import { oncePerVersion } from "../../shared/lists.ts";
import { formatInr } from "../../shared/money.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { apartKey } from "./pairs.ts";
import { peopleByName, peopleOf } from "./people.ts";
import { fillShelf } from "./shelf.ts";
import { suppliersByName, suppliersOf } from "./suppliers.ts";

export interface NameJoin {
  key: string;
  kind: "PERSON" | "SUPPLIER" | "PRODUCT";
  name: string;
  /** How each book knows it. */
  sides: readonly [string, string];
}

export interface Joins {
  people: number;
  suppliers: number;
  products: number;
  /** Those that nobody has looked at yet. */
  byName: readonly NameJoin[];
}

const goodsOfBoth = oncePerVersion((stock: Readonly<Record<string, StockItem>>) =>
  Object.values(stock).filter(({ id, productId }) => productId !== undefined && productId !== id),
);

const contact = (phone: string, due: string): string => [phone || "mobile nahi", due].join(" · ");

/** Nothing when there is nothing to tell. */
export function joinsToTell(businessId: string): Joins | undefined {
  const { stockOverrides, sameAs, booksJoinedAt = "", bills, customers } = DukanStoreEngine.getState(businessId);
  const seen = new Set(sameAs);
  const goods = goodsOfBoth(stockOverrides);
  const byName: NameJoin[] = [
    ...peopleByName(businessId).map(({ a, b }) => ({
      key: apartKey(a.id, b.id),
      kind: "PERSON" as const,
      name: a.name,
      sides: [
        contact(a.phone, formatInr(a.totalUdhaar)),
        contact(b.phone, formatInr(b.record.netOutstanding)),
      ] as const,
    })),
    ...suppliersByName(businessId).map(({ a, b }) => ({
      key: apartKey(a.id, b.id),
      kind: "SUPPLIER" as const,
      name: a.name,
      sides: [contact(a.phone, formatInr(a.due)), contact(b.phone, formatInr(b.due))] as const,
    })),
    ...goods
      .filter(({ isNamesake }) => isNamesake)
      .flatMap((item) => {
        const product = productCatalogEngine.getProductById(businessId, item.productId!);
        if (!product) return [];
        const sides = [formatInr(item.sellingRate), formatInr(product.sellingPrice)] as const;
        return [{ key: apartKey(item.id, product.id), kind: "PRODUCT" as const, name: item.name, sides }];
      }),
  ].filter(({ key }) => !seen.has(key));
  const hadBoth = [bills.at(-1)?.createdAt, customers.at(-1)?.udhaarGivenAt].some((at) => at && at <= booksJoinedAt);
  const people = peopleOf(businessId).filter(({ counter, office }) => counter && office).length;
  const suppliers = suppliersOf(businessId).filter(
    ({ vendor, kitchen, office }) => [vendor, kitchen, office].filter(Boolean).length > 1,
  ).length;
  const isNews = sameAs === undefined && hadBoth && people + suppliers + goods.length > 0;
  return byName.length > 0 || isNews ? { people, suppliers, products: goods.length, byName } : undefined;
}

/** The owner has seen them; those named here are two. */
export function answerJoins(businessId: string, { byName }: Joins, apart: ReadonlySet<string>): void {
  const keys = byName.map(({ key }) => key);
  DukanStoreEngine.answerJoins(
    { same: keys.filter((key) => !apart.has(key)), apart: keys.filter((key) => apart.has(key)) },
    businessId,
  );
  // Goods that are two things after all have a place each.
  fillShelf(businessId);
}
