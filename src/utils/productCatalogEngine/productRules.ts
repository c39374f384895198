/** How a product's tax, cost and place in a search follow from what is known of it. */
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { parseAmount, roundHalfUp, roundPaise } from "../../shared/money.ts";
import { isService } from "../../shared/units.ts";
import type { Product, ProductPage, ProductQuery, ProductTaxConfig, ProductTaxInput } from "./types.ts";

/** Exempt and zero-rated goods carry no tax, whatever rate was left in the form. */
export function taxConfigFrom(input: ProductTaxInput, known?: ProductTaxConfig): ProductTaxConfig {
  const gstRate = input.taxType === "TAXABLE" ? parseAmount(input.gstRate ?? known?.gstRate) : 0;
  const isLeftAlone = input.gstRate === undefined && input.taxType === known?.taxType;
  const isUsualRate = input.isUsualRate ?? (isLeftAlone && known.isUsualRate);
  return {
    taxType: input.taxType,
    hsnCode: input.hsnCode ?? known?.hsnCode ?? "",
    gstRate,
    cgstRate: gstRate / 2,
    sgstRate: gstRate / 2,
    igstRate: gstRate,
    isInclusiveOfTax: Boolean(input.isInclusiveOfTax),
    ...(isUsualRate && { isUsualRate }),
  };
}

export const taxAt = (gstRate: number): ProductTaxInput => ({
  taxType: gstRate > 0 ? "TAXABLE" : "TAX_EXEMPT",
  gstRate,
});

/**
 * What a piece costs after a receipt: 10 at ₹20 and 5 at ₹26 make 15 at ₹22. Goods of which nobody knows the cost don't
 * make the others cheaper.
 */
export function weightedAverage(stock: number, price: number, quantity: number, unitCost: number): number {
  const onHand = price > 0 ? Math.max(0, stock) : 0;
  if (onHand + quantity <= 0) return unitCost;
  return roundCost((onHand * price + quantity * unitCost) / (onHand + quantity));
}

/** To the paisa; but ten thousand pins, or ten kilos sold by the gram, make rupees of what is less than that. */
export const roundCost = (cost: number): number => (cost < 1 ? roundHalfUp(cost, 6) : roundPaise(cost));

/** Work lies on no shelf and never runs out. */
export const isKeptInStock = ({ trackInventory, unitCode }: Product): boolean =>
  trackInventory !== false && !isService(unitCode);

export function pageOf(all: readonly Product[], query: ProductQuery): ProductPage {
  const { categoryId, brandId, status = "ALL", taxType = "ALL", page = 1, limit = 10 } = query;
  const term = (query.search ?? "").trim().toLowerCase();
  const found = inOrder(all, query.sortBy ?? "updatedAt", query.sortOrder).filter(
    (product) =>
      (status === "ALL" ? product.status !== "ARCHIVED" : product.status === status) &&
      (!categoryId || product.categoryId === categoryId) &&
      (!brandId || product.brandId === brandId) &&
      (taxType === "ALL" || product.taxConfig.taxType === taxType) &&
      (!term || textOf(product).includes(term)),
  );
  return {
    success: true,
    products: found.slice((page - 1) * limit, page * limit),
    totalCount: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    limit,
  };
}

/** What a search looks through, put together once for each product: somebody is typing into ten thousand of them. */
const textOf = oncePerVersion(({ name, sku, barcode, categoryName, brandName = "", taxConfig }: Product): string =>
  [name, sku, barcode, categoryName, brandName, taxConfig.hsnCode].join("\n").toLowerCase(),
);

/** The whole catalog in the order asked for, sorted once for each version of it. */
const inOrder = oncePerVersions((all: readonly Product[], sortBy: string, sortOrder: string | undefined) => {
  const compare = comparisons[sortBy];
  const direction = sortOrder === "asc" ? 1 : -1;
  return compare ? all.toSorted((a, b) => direction * compare(a, b)) : all;
});

const { compare: inAlphabet } = new Intl.Collator();

const comparisons: Readonly<Partial<Record<string, (a: Product, b: Product) => number>>> = {
  name: (a, b) => inAlphabet(a.name, b.name),
  sku: (a, b) => inAlphabet(a.sku, b.sku),
  purchasePrice: (a, b) => a.purchasePrice - b.purchasePrice,
  sellingPrice: (a, b) => a.sellingPrice - b.sellingPrice,
  updatedAt: (a, b) => timeOf(a) - timeOf(b),
};

const timeOf = oncePerVersion(({ updatedAt }: Product): number => Date.parse(updatedAt));
