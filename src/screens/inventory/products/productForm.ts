/** What the product form holds as it is typed, and what the catalog gets of it. */
import { nowMs } from "../../../shared/clock.ts";
import { parseAmount } from "../../../shared/money.ts";
import {
  PRODUCT_PLACEHOLDER_IMAGE,
  type Product,
  type ProductChanges,
  type ProductInput,
  type TaxType,
} from "../../../utils/productCatalogEngine/index.ts";

export interface ProductFields {
  name: string;
  sku: string;
  barcode: string;
  description: string;
  categoryId: string;
  brandId: string;
  unitId: string;
  purchasePrice: string;
  sellingPrice: string;
  mrp: string;
  priceChangeReason: string;
  taxType: TaxType;
  hsnCode: string;
  /** Empty: the shop's usual one. */
  gstRate: string;
  isInclusiveOfTax: boolean;
  imageUrl: string;
}

export const newProductFields = (categoryId = "", unitId = "", barcode = ""): ProductFields => ({
  name: "",
  sku: "",
  barcode,
  description: "",
  categoryId,
  brandId: "",
  unitId,
  purchasePrice: "",
  sellingPrice: "",
  mrp: "",
  priceChangeReason: "",
  taxType: "TAXABLE",
  hsnCode: "",
  gstRate: "",
  isInclusiveOfTax: false,
  imageUrl: PRODUCT_PLACEHOLDER_IMAGE,
});

export const fieldsOfProduct = (product: Product): ProductFields => ({
  name: product.name,
  sku: product.sku,
  barcode: product.barcode,
  description: product.description,
  categoryId: product.categoryId,
  brandId: product.brandId ?? "",
  unitId: product.unitId,
  purchasePrice: String(product.purchasePrice),
  sellingPrice: String(product.sellingPrice),
  mrp: String(product.mrp),
  priceChangeReason: "",
  taxType: product.taxConfig.taxType,
  hsnCode: product.taxConfig.hsnCode,
  gstRate: product.taxConfig.isUsualRate ? "" : String(product.taxConfig.gstRate),
  isInclusiveOfTax: product.taxConfig.isInclusiveOfTax,
  imageUrl: product.imageUrl || PRODUCT_PLACEHOLDER_IMAGE,
});

/** `usualGstRate` is what a new product without a rate of its own follows; one that is there keeps what it follows. */
export function productInputOf(
  fields: ProductFields,
  isNew: boolean,
  usualGstRate?: number,
): ProductInput & ProductChanges {
  const sellingPrice = parseAmount(fields.sellingPrice);
  const isUsualRate = isNew && !fields.gstRate && fields.taxType === "TAXABLE";
  return {
    name: fields.name.trim(),
    sku: fields.sku.trim() || `SKU-${String(nowMs()).slice(-6)}`,
    barcode: fields.barcode.trim() || `BC${String(nowMs()).slice(-8)}`,
    description: fields.description.trim(),
    categoryId: fields.categoryId,
    brandId: fields.brandId || (isNew ? undefined : ""),
    unitId: fields.unitId,
    purchasePrice: parseAmount(fields.purchasePrice),
    sellingPrice,
    mrp: parseAmount(fields.mrp) || sellingPrice,
    taxConfig: {
      taxType: fields.taxType,
      hsnCode: fields.hsnCode.trim(),
      ...(fields.gstRate && { gstRate: fields.taxType === "TAXABLE" ? parseAmount(fields.gstRate) : 0 }),
      ...(isUsualRate && { gstRate: usualGstRate, isUsualRate }),
      isInclusiveOfTax: fields.isInclusiveOfTax,
    },
    imageUrl: fields.imageUrl,
    ...(!isNew && { priceChangeReason: fields.priceChangeReason }),
  };
}

/** "SKU-KAJ-4821" for a name that begins with "Kaju". */
export function proposedSku(name: string, random = Math.random()): string {
  const prefix = name
    ? name
        .slice(0, 3)
        .toUpperCase()
        .replace(/[^A-Z]/g, "PRD")
    : "PRD";
  return `SKU-${prefix}-${1000 + Math.floor(random * 9000)}`;
}

export const proposedBarcode = (): string => `890${String(nowMs()).slice(-10)}`;

const texts: readonly (keyof ProductFields)[] = ["name", "sku", "barcode", "purchasePrice", "sellingPrice", "mrp"];

type Conflicts = Partial<Record<keyof ProductFields, string>>;

/**
 * Two people have the same product open. What only one of them changed goes together; where both changed the same
 * field, the second one is told what stands there now.
 */
export function joinEdits(
  opened: ProductFields,
  typed: ProductFields,
  now: ProductFields,
): { fields: ProductFields; conflicts: Conflicts } {
  const conflicts: Conflicts = {};
  const names = Object.keys(typed) as (keyof ProductFields)[];
  const joined = names.map((name) => {
    if (typed[name] === opened[name]) return [name, now[name]];
    const isChangedByBoth = now[name] !== opened[name] && now[name] !== typed[name];
    const change = texts.includes(name) ? `made this "${now[name]}"` : "changed this";
    if (isChangedByBoth) conflicts[name] = `Someone ${change} meanwhile. Save again to keep yours.`;
    return [name, typed[name]];
  });
  return { fields: Object.fromEntries(joined) as ProductFields, conflicts };
}
