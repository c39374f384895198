/** Products: filed, changed with their prices on record, archived but never deleted. */

import { PRODUCT_PLACEHOLDER_IMAGE, SYSTEM_UNITS } from "../../data/productCatalogData.ts";
import { nowIso } from "../../shared/clock.ts";
import { drawnNumber, newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { parseAmount } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { withLog } from "../books/bookSteps.ts";
import { changeCatalog, logged, readCatalog } from "./catalogBook.ts";
import { pageOf, taxAt, taxConfigFrom, weightedAverage } from "./productRules.ts";
import type {
  CatalogActor,
  CatalogState,
  MessageOutcome,
  PriceHistoryEntry,
  Product,
  ProductChanges,
  ProductInput,
  ProductOutcome,
  ProductPage,
  ProductQuery,
} from "./types.ts";

export const queryProducts = (query: ProductQuery): ProductPage =>
  pageOf(readCatalog(query.businessId).products, query);

export const searchProducts = (
  query: Pick<ProductQuery, "businessId" | "search" | "limit">,
): { products: Product[] } => ({ products: queryProducts({ ...query, limit: query.limit ?? 50 }).products });

export const getBusinessProducts = (businessId: string): Product[] =>
  readCatalog(businessId).products.filter(({ status }) => status !== "ARCHIVED");

/** Of any status: old bills and purchases still name archived products. */
export function getProductById(businessId: string, productId: string): Product | undefined {
  const { products } = readCatalog(businessId);
  return products[placeOf(products, productId)];
}

/** Where each product stood when it was last asked for: a bill asks for the same few among thousands many times. */
const lastPlaces = new Map<string, number>();

function placeOf(products: readonly Product[], productId: string): number {
  const last = lastPlaces.get(productId) ?? -1;
  if (products[last]?.id === productId) return last;
  const at = products.findIndex(({ id }) => id === productId);
  if (at >= 0) lastPlaces.set(productId, at);
  return at;
}

export function createProduct(businessId: string, input: ProductInput, actor: CatalogActor): ProductOutcome {
  const name = input.name?.trim();
  if (!name) return refused("VALIDATION_ERROR", "Product name is required.");
  if (!input.categoryId) return refused("VALIDATION_ERROR", "Product category is required.");
  if (!input.unitId) return refused("VALIDATION_ERROR", "Product unit of measurement is required.");
  if (hasNegativePrice(input)) return refused("VALIDATION_ERROR", "Prices cannot be negative values.");

  return changeCatalog<ProductOutcome>(businessId, (catalog) => {
    const { products } = catalog;
    const hasSku = (sku: string) => products.some((known) => known.sku.toUpperCase() === sku);
    const hasBarcode = (barcode: string) => products.some((known) => known.barcode === barcode);
    const sku = input.sku?.trim().toUpperCase() || drawnNumber("SKU-", 6, hasSku);
    if (hasSku(sku)) {
      const error = `SKU "${sku}" is already assigned to another product in your business store.`;
      return [catalog, refused("DUPLICATE_SKU", error)];
    }
    const barcode = input.barcode?.trim() || drawnNumber("BC", 8, hasBarcode);
    if (hasBarcode(barcode)) {
      const error = `Barcode "${barcode}" is already in use by another product in your store.`;
      return [catalog, refused("DUPLICATE_BARCODE", error)];
    }

    const now = nowIso();
    const category = catalog.categories.find(({ id }) => id === input.categoryId);
    const unit = unitOf(catalog, input.unitId);
    const sellingPrice = parseAmount(input.sellingPrice);
    const product: Product = {
      id: newId("prod", 3),
      businessId,
      name,
      sku,
      barcode,
      description: input.description ?? "",
      categoryId: input.categoryId!,
      categoryName: category?.name ?? "General Category",
      brandId: input.brandId || undefined,
      brandName: brandNameOf(catalog, input.brandId),
      unitId: input.unitId!,
      unitCode: unit?.code ?? "PCS",
      allowDecimalQty: unit?.allowDecimal ?? false,
      purchasePrice: parseAmount(input.purchasePrice),
      sellingPrice,
      mrp: parseAmount(input.mrp) || sellingPrice,
      currency: input.currency || "INR",
      taxConfig: taxConfigFrom(input.taxConfig),
      status: "ACTIVE",
      imageUrl: input.imageUrl || PRODUCT_PLACEHOLDER_IMAGE,
      imageFileSizeBytes: input.imageFileSizeBytes,
      priceHistory: [],
      createdAt: now,
      updatedAt: now,
    };
    const entry = logged(businessId, actor, {
      entityType: "PRODUCT",
      entityId: product.id,
      action: "CREATE",
      details: `Created product "${name}" (SKU: ${sku}, Selling Price: ₹${sellingPrice}).`,
    });
    const counted = category && { ...category, productCount: category.productCount + 1 };
    const after: CatalogState = {
      ...catalog,
      products: prepend(product, products),
      categories: counted ? replaced(catalog.categories, category, counted) : catalog.categories,
    };
    return [withLog(after, entry), { success: true, product }];
  });
}

const hasNegativePrice = ({ purchasePrice, sellingPrice, mrp }: ProductChanges): boolean =>
  [purchasePrice, sellingPrice, mrp].some((price) => parseAmount(price) < 0);

const unitOf = (catalog: CatalogState, unitId: string | undefined) =>
  [...SYSTEM_UNITS, ...catalog.units].find(({ id }) => id === unitId);
const brandNameOf = (catalog: CatalogState, brandId: string | undefined) =>
  catalog.brands.find(({ id }) => id === brandId)?.name;

export function updateProduct(
  businessId: string,
  productId: string,
  changes: ProductChanges,
  actor: CatalogActor,
): ProductOutcome {
  return changeCatalog<ProductOutcome>(businessId, (catalog) => {
    const { products } = catalog;
    const known = products.find(({ id }) => id === productId);
    if (!known) {
      const error = "Product not found or access denied due to tenant authorization check.";
      return [catalog, refused("NOT_FOUND_OR_FORBIDDEN", error)];
    }
    const others = products.filter((product) => product !== known);
    const sku = changes.sku?.trim().toUpperCase() || known.sku;
    if (sku !== known.sku && others.some((product) => product.sku.toUpperCase() === sku)) {
      return [catalog, refused("DUPLICATE_SKU", `SKU "${sku}" is already assigned to another product.`)];
    }
    const barcode = changes.barcode?.trim() || known.barcode;
    if (barcode !== known.barcode && others.some((product) => product.barcode === barcode)) {
      return [catalog, refused("DUPLICATE_BARCODE", `Barcode "${barcode}" is already assigned to another product.`)];
    }
    if (hasNegativePrice(changes)) {
      return [catalog, refused("VALIDATION_ERROR", "Prices cannot be negative values.")];
    }

    const category = catalog.categories.find(({ id }) => id === changes.categoryId);
    const unit = changes.unitId === known.unitId ? undefined : unitOf(catalog, changes.unitId);
    const changed: Product = {
      ...known,
      name: changes.name?.trim() || known.name,
      sku,
      barcode,
      description: changes.description ?? known.description,
      ...(category && { categoryId: category.id, categoryName: category.name }),
      ...(changes.brandId !== undefined && {
        brandId: changes.brandId || undefined,
        brandName: brandNameOf(catalog, changes.brandId),
      }),
      ...(unit && { unitId: unit.id, unitCode: unit.code, allowDecimalQty: unit.allowDecimal }),
      purchasePrice: parseAmount(changes.purchasePrice ?? known.purchasePrice),
      sellingPrice: parseAmount(changes.sellingPrice ?? known.sellingPrice),
      mrp: parseAmount(changes.mrp ?? known.mrp),
      taxConfig: changes.taxConfig ? taxConfigFrom(changes.taxConfig, known.taxConfig) : known.taxConfig,
      status: changes.status || known.status,
      imageUrl: changes.imageUrl || known.imageUrl,
      imageFileSizeBytes: changes.imageFileSizeBytes ?? known.imageFileSizeBytes,
      updatedAt: nowIso(),
    };
    const price = priceChange(known, changed, actor, changes.priceChangeReason);
    const product = price ? { ...changed, priceHistory: [price, ...known.priceHistory] } : changed;
    const deed = { entityType: "PRODUCT", entityId: productId } as const;
    const selling = `Selling ₹${known.sellingPrice} → ₹${product.sellingPrice}`;
    const mrp = `MRP ₹${known.mrp} → ₹${product.mrp}`;
    let after: CatalogState = { ...catalog, products: replaced(products, known, product) };
    if (price) {
      const details = `Price updated for "${known.name}": ${selling}, ${mrp}.`;
      after = withLog(after, logged(businessId, actor, { ...deed, action: "PRICE_CHANGE", details }));
    }
    const details = `Updated product attributes for "${product.name}".`;
    after = withLog(after, logged(businessId, actor, { ...deed, action: "UPDATE", details }));
    return [after, { success: true, product }];
  });
}

function priceChange(before: Product, after: Product, actor: CatalogActor, reason = ""): PriceHistoryEntry | undefined {
  const isSame =
    before.purchasePrice === after.purchasePrice &&
    before.sellingPrice === after.sellingPrice &&
    before.mrp === after.mrp;
  if (isSame) return undefined;
  return {
    id: newId("ph", 3),
    productId: before.id,
    businessId: before.businessId,
    oldPurchasePrice: before.purchasePrice,
    newPurchasePrice: after.purchasePrice,
    oldSellingPrice: before.sellingPrice,
    newSellingPrice: after.sellingPrice,
    oldMrp: before.mrp,
    newMrp: after.mrp,
    changedByUserId: actor.id,
    changedByUserName: actor.name,
    reason: reason || "Regular pricing update",
    changedAt: after.updatedAt,
  };
}

export const archiveProduct = (businessId: string, productId: string, actor: CatalogActor): MessageOutcome =>
  setStatus(businessId, productId, actor, "ARCHIVED");
export const restoreProduct = (businessId: string, productId: string, actor: CatalogActor): MessageOutcome =>
  setStatus(businessId, productId, actor, "ACTIVE");

function setStatus(
  businessId: string,
  productId: string,
  actor: CatalogActor,
  status: "ARCHIVED" | "ACTIVE",
): MessageOutcome {
  return changeCatalog<MessageOutcome>(businessId, (catalog) => {
    const known = catalog.products.find(({ id }) => id === productId);
    if (!known) return [catalog, refused("NOT_FOUND", "Product not found or unauthorized.")];
    const { name, sku } = known;
    const [message, details] =
      status === "ARCHIVED"
        ? [
            `Product "${name}" safely archived.`,
            `Archived product "${name}" (SKU: ${sku}). Historical transaction relationships preserved.`,
          ]
        : [`Product "${name}" restored successfully.`, `Restored product "${name}" to ACTIVE status.`];
    const action = status === "ARCHIVED" ? "ARCHIVE" : "RESTORE";
    const entry = logged(businessId, actor, { entityType: "PRODUCT", entityId: productId, action, details });
    const products = replaced(catalog.products, known, { ...known, status, updatedAt: nowIso() });
    return [withLog({ ...catalog, products }, entry), { success: true, message }];
  });
}

/**
 * Books a receipt on the catalog's own stock and cost. `unitCost` is net of discounts. `stockBefore` is what the
 * inventory held before it: without that, goods that never came through a purchase would not weigh in.
 */
export function applyWeightedAverageCost(
  businessId: string,
  productId: string,
  quantity: number,
  unitCost: number,
  stockBefore?: number,
): Product | undefined {
  const known = getProductById(businessId, productId);
  if (!known) return undefined;
  const { currentStock = 0, purchasePrice = 0 } = known;
  const figures = {
    currentStock: Math.max(0, currentStock) + quantity,
    purchasePrice: weightedAverage(stockBefore ?? currentStock, purchasePrice, quantity, unitCost),
  };
  setProductStocks(businessId, new Map([[productId, figures]]));
  return getProductById(businessId, productId);
}

type StockFigures = Partial<Pick<Product, "currentStock" | "purchasePrice">>;

/** For whoever works out stock and cost himself. All at once, as the shelf looks through the catalog after each change. */
export const setProductStocks = (businessId: string, figures: ReadonlyMap<string, StockFigures>): void =>
  changeCatalog(businessId, (catalog) => {
    if (figures.size === 0) return [catalog, undefined];
    const updatedAt = nowIso();
    const products = catalog.products.slice();
    for (const [id, changed] of figures) {
      const at = placeOf(products, id);
      if (at >= 0) products[at] = { ...products[at]!, ...changed, updatedAt };
    }
    return [{ ...catalog, products }, undefined];
  });

/** The shop taxes at another rate from now on, and with it all goods that have no rate of their own. */
export const setUsualGstRate = (businessId: string, gstRate: number): void =>
  changeCatalog(businessId, (catalog) => {
    const follows = ({ taxConfig }: Product) => taxConfig.isUsualRate && taxConfig.gstRate !== gstRate;
    if (!catalog.products.some(follows)) return [catalog, undefined];
    const updatedAt = nowIso();
    const products = catalog.products.map((product) => {
      if (!follows(product)) return product;
      return { ...product, taxConfig: taxConfigFrom({ ...product.taxConfig, ...taxAt(gstRate) }), updatedAt };
    });
    return [{ ...catalog, products }, undefined];
  });
