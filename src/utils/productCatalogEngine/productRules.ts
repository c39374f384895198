/** How a product's tax, cost and place in a search follow from what is known of it. */
import { parseAmount, roundPaise } from "../../shared/money.ts";
import type { Product, ProductPage, ProductQuery, ProductTaxConfig, ProductTaxInput } from "./types.ts";

/** Exempt and zero-rated goods carry no tax, whatever rate was left in the form. */
export function taxConfigFrom(input: ProductTaxInput, known?: ProductTaxConfig): ProductTaxConfig {
  const gstRate = input.taxType === "TAXABLE" ? parseAmount(input.gstRate) : 0;
  return {
    taxType: input.taxType,
    hsnCode: input.hsnCode || known?.hsnCode || "210690",
    gstRate,
    cgstRate: gstRate / 2,
    sgstRate: gstRate / 2,
    igstRate: gstRate,
    isInclusiveOfTax: Boolean(input.isInclusiveOfTax),
  };
}

/** What a piece costs after a receipt: 10 at ₹20 and 5 at ₹26 make 15 at ₹22. */
export function weightedAverage(stock: number, price: number, quantity: number, unitCost: number): number {
  const onHand = Math.max(0, stock);
  return onHand + quantity > 0 ? roundPaise((onHand * price + quantity * unitCost) / (onHand + quantity)) : unitCost;
}

export function pageOf(all: readonly Product[], query: ProductQuery): ProductPage {
  const { categoryId, brandId, status = "ALL", taxType = "ALL", page = 1, limit = 10 } = query;
  const term = (query.search ?? "").trim().toLowerCase();
  const found = all.filter(
    (product) =>
      (status === "ALL" ? product.status !== "ARCHIVED" : product.status === status) &&
      (!categoryId || product.categoryId === categoryId) &&
      (!brandId || product.brandId === brandId) &&
      (taxType === "ALL" || product.taxConfig.taxType === taxType) &&
      (!term || says(product, term)),
  );
  const compare = comparisons[query.sortBy ?? "updatedAt"];
  const direction = query.sortOrder === "asc" ? 1 : -1;
  const sorted = compare ? found.sort((a, b) => direction * compare(a, b)) : found;
  return {
    success: true,
    products: sorted.slice((page - 1) * limit, page * limit),
    totalCount: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    limit,
  };
}

const says = ({ name, sku, barcode, categoryName, brandName = "", taxConfig }: Product, term: string): boolean =>
  [name, sku, barcode, categoryName, brandName].some((text) => text.toLowerCase().includes(term)) ||
  taxConfig.hsnCode.includes(term);

const comparisons: Readonly<Partial<Record<string, (a: Product, b: Product) => number>>> = {
  name: (a, b) => a.name.localeCompare(b.name),
  sku: (a, b) => a.sku.localeCompare(b.sku),
  purchasePrice: (a, b) => a.purchasePrice - b.purchasePrice,
  sellingPrice: (a, b) => a.sellingPrice - b.sellingPrice,
  updatedAt: (a, b) => Date.parse(a.updatedAt) - Date.parse(b.updatedAt),
};
