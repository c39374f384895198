/** The master list of what a business sells, with its categories, brands and units. */
import type { Refusal } from "../../shared/refused.ts";
import type { AuditRecord } from "../books/records.ts";

export type ProductStatus = "ACTIVE" | "INACTIVE" | "ARCHIVED";
export type TaxType = "TAXABLE" | "TAX_EXEMPT" | "ZERO_RATED";

export interface Product {
  id: string;
  businessId: string;
  name: string;
  sku: string;
  barcode: string;
  description: string;
  categoryId: string;
  categoryName: string;
  brandId?: string;
  brandName?: string;
  unitId: string;
  unitCode: string;
  allowDecimalQty: boolean;
  /** Also the running weighted-average cost. */
  purchasePrice: number;
  sellingPrice: number;
  mrp: number;
  currency: string;
  taxConfig: ProductTaxConfig;
  status: ProductStatus;
  imageUrl: string;
  imageFileSizeBytes?: number;
  priceHistory: readonly PriceHistoryEntry[];
  createdAt: string;
  updatedAt: string;
  /** The catalog's own figure, moved by purchases; the inventory keeps its balances by location. */
  currentStock?: number;
  trackInventory?: boolean;
  minStock?: number;
  reorderLevel?: number;
}

export interface ProductTaxConfig {
  taxType: TaxType;
  hsnCode: string;
  gstRate: number;
  cgstRate: number;
  sgstRate: number;
  igstRate: number;
  isInclusiveOfTax: boolean;
  /** Nobody has said a rate of this product: it has the shop's usual one, and follows that. */
  isUsualRate?: true;
}

export interface PriceHistoryEntry {
  id: string;
  productId: string;
  businessId: string;
  oldPurchasePrice: number;
  newPurchasePrice: number;
  oldSellingPrice: number;
  newSellingPrice: number;
  oldMrp: number;
  newMrp: number;
  changedByUserId: string;
  changedByUserName: string;
  reason: string;
  changedAt: string;
}

export interface ProductCategory {
  id: string;
  businessId: string;
  name: string;
  slug: string;
  description: string;
  parentId: string | null;
  parentName?: string;
  status: "ACTIVE" | "ARCHIVED";
  /** How many products were ever filed here. */
  productCount: number;
  createdAt: string;
  updatedAt: string;
}

export interface Brand {
  id: string;
  businessId: string;
  name: string;
  code: string;
  description: string;
  status: "ACTIVE" | "ARCHIVED";
  createdAt: string;
  updatedAt: string;
}

export interface UnitOfMeasure {
  id: string;
  /** None for the units that every business shares. */
  businessId: string | null;
  name: string;
  code: string;
  allowDecimal: boolean;
  isSystemDefault: boolean;
  status: "ACTIVE";
  createdAt: string;
  updatedAt: string;
}

export interface CatalogAuditLog extends AuditRecord {
  entityType: "PRODUCT" | "CATEGORY" | "UNIT";
  entityId: string;
  action: "CREATE" | "UPDATE" | "PRICE_CHANGE" | "ARCHIVE" | "RESTORE";
}

/** One business's whole catalog; `units` are its own ones only. New records stand first. */
export interface CatalogState {
  products: readonly Product[];
  categories: readonly ProductCategory[];
  brands: readonly Brand[];
  units: readonly UnitOfMeasure[];
  auditLogs: readonly CatalogAuditLog[];
}
export type CatalogSnapshot = Partial<CatalogState>;

export interface CatalogActor {
  id: string;
  name: string;
}

export interface ProductQuery {
  businessId: string;
  search?: string;
  categoryId?: string;
  brandId?: string;
  status?: ProductStatus | "ALL";
  taxType?: TaxType | "ALL";
  sortBy?: "updatedAt" | "name" | "sku" | "purchasePrice" | "sellingPrice";
  sortOrder?: "asc" | "desc";
  page?: number;
  limit?: number;
}

export interface ProductPage {
  success: true;
  products: Product[];
  totalCount: number;
  page: number;
  totalPages: number;
  limit: number;
}

export interface ProductInput {
  name?: string;
  sku?: string;
  barcode?: string;
  description?: string;
  categoryId?: string;
  brandId?: string;
  unitId?: string;
  purchasePrice?: number | string;
  sellingPrice?: number | string;
  mrp?: number | string;
  currency?: string;
  taxConfig: ProductTaxInput;
  imageUrl?: string;
  imageFileSizeBytes?: number;
}
export type ProductTaxInput = Pick<ProductTaxConfig, "taxType"> &
  Partial<Pick<ProductTaxConfig, "hsnCode" | "gstRate" | "isInclusiveOfTax" | "isUsualRate">>;

export type ProductChanges = Partial<ProductInput> & { status?: ProductStatus; priceChangeReason?: string };

export type ProductErrorCode = "VALIDATION_ERROR" | "DUPLICATE_SKU" | "DUPLICATE_BARCODE" | "NOT_FOUND_OR_FORBIDDEN";

export type ProductOutcome = { success: true; product: Product } | (Refusal & { errorCode: ProductErrorCode });
export type MessageOutcome = { success: true; message: string } | Refusal;
export type CategoryOutcome = { success: true; category: ProductCategory } | Refusal;
export type UnitOutcome = { success: true; unit: UnitOfMeasure } | Refusal;

export interface CategoryInput {
  name: string;
  description?: string;
  parentId?: string | null;
}

export interface UnitInput {
  name: string;
  code: string;
  allowDecimal: boolean;
}
