import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { safeStorage } from "../safeStorage.ts";
import { productCatalogEngine as catalog, type ProductInput } from "./index.ts";

const owner = { id: "u1", name: "Asha" };
const tax = { taxType: "TAXABLE", gstRate: 5 } as const;
const jamun: ProductInput = {
  name: " Gulab Jamun ",
  categoryId: "c",
  unitId: "unit_kg",
  sellingPrice: "320",
  taxConfig: tax,
};
let shop: string;
beforeEach(() => {
  shop = newId("catalog");
});
afterEach(() => setClock());

const filed = (more: Partial<ProductInput> = {}, business = shop) => {
  const outcome = catalog.createProduct(business, { ...jamun, ...more }, owner);
  if (!outcome.success) throw new Error(outcome.errorCode);
  return outcome.product;
};

test("a product is filed with what follows from its unit, price and tax", () => {
  expect(filed({ sku: " abc-1 ", taxConfig: { taxType: "TAX_EXEMPT", gstRate: 12 } })).toMatchObject({
    name: "Gulab Jamun",
    sku: "ABC-1",
    categoryName: "General Category",
    unitCode: "KG",
    allowDecimalQty: true,
    sellingPrice: 320,
    mrp: 320,
    taxConfig: { gstRate: 0, cgstRate: 0, igstRate: 0, hsnCode: "" },
  });
});

test.each([
  [{ name: " " }, "VALIDATION_ERROR"],
  [{ unitId: "" }, "VALIDATION_ERROR"],
  [{ mrp: -1 }, "VALIDATION_ERROR"],
  [{ sku: "taken" }, "DUPLICATE_SKU"],
  [{ barcode: "890" }, "DUPLICATE_BARCODE"],
])("%j is refused with %s, when filing and when editing", (wrong, errorCode) => {
  const first = filed({ sku: "TAKEN", barcode: "890" });
  catalog.archiveProduct(shop, first.id, owner);
  const second = filed();
  expect(catalog.createProduct(shop, { ...jamun, ...wrong }, owner)).toMatchObject({ success: false, errorCode });
  if ("name" in wrong || "unitId" in wrong) return;
  expect(catalog.updateProduct(shop, second.id, wrong, owner)).toMatchObject({ success: false, errorCode });
});

test("a list filed in one moment gets numbers of its own", () => {
  setClock(1_700_000_000_000);
  const products = Array.from({ length: 5 }, () => filed());
  expect(new Set(products.flatMap(({ sku, barcode, id }) => [sku, barcode, id])).size).toBe(15);
});

test("a price change stays on record, with its reason and above it the edit", () => {
  const { id } = filed();
  expect(catalog.updateProduct(shop, id, { sellingPrice: 320 }, owner)).toMatchObject({
    product: { priceHistory: [] },
  });
  catalog.updateProduct(shop, id, { sellingPrice: 340, priceChangeReason: "Khoya mehnga", brandId: "" }, owner);
  const { priceHistory } = catalog.getProductById(shop, id)!;
  expect(priceHistory).toMatchObject([{ oldSellingPrice: 320, newSellingPrice: 340, reason: "Khoya mehnga" }]);
  expect(catalog.getCatalogAuditLogs(shop).map(({ action }) => action)).toEqual([
    "UPDATE",
    "PRICE_CHANGE",
    "UPDATE",
    "CREATE",
  ]);
});

test("the cost weighs the stock on hand", () => {
  const { id } = filed({ purchasePrice: 20 });
  expect(catalog.applyWeightedAverageCost(shop, id, 10, 27, 100)).toMatchObject({
    purchasePrice: 20.64,
    currentStock: 10,
  });
  catalog.setProductStocks(shop, new Map([[id, { currentStock: -3 }]]));
  expect(catalog.applyWeightedAverageCost(shop, id, 5, 30)).toMatchObject({ purchasePrice: 30, currentStock: 5 });
  const pins = filed({ name: "U-Pin", purchasePrice: 0 });
  expect(catalog.applyWeightedAverageCost(shop, pins.id, 10_000, 0.025)).toMatchObject({ purchasePrice: 0.025 });
});

test("a query leaves archived products out unless it asks for them", () => {
  const old = filed();
  const katli = filed({ name: "Kaju Katli" });
  catalog.archiveProduct(shop, old.id, owner);
  const found = (query: object) => catalog.queryProducts({ businessId: shop, ...query }).products.map(({ id }) => id);
  expect([found({}), found({ status: "ARCHIVED" }), found({ search: "KATLI" }), found({ page: 2 })]).toEqual([
    [katli.id],
    [old.id],
    [katli.id],
    [],
  ]);
  expect(catalog.queryProducts({ businessId: "nobody" })).toMatchObject({ totalCount: 0, totalPages: 1 });
});

test("categories are told apart by what their names say, also in Hindi, and go only when empty", () => {
  const create = (name: string, parentId?: string) => catalog.createCategory(shop, { name, parentId }, owner);
  expect(["चाय", "दूध", "चाय", "Sweets", " sweets "].map((name) => create(name).success)).toEqual([
    true,
    true,
    false,
    true,
    false,
  ]);
  const bakery = create("Bakery & Snacks");
  if (!bakery.success) throw new Error(bakery.error);
  expect(bakery.category.slug).toBe("bakery---snacks");
  const { id } = filed({ categoryId: bakery.category.id });
  expect(catalog.archiveCategory(shop, bakery.category.id, owner)).toMatchObject({
    success: false,
    error: expect.stringContaining("1 active products"),
  });
  catalog.archiveProduct(shop, id, owner);
  expect(catalog.archiveCategory(shop, bakery.category.id, owner).success).toBe(true);
  expect(catalog.createUnit(shop, { name: "Piece", code: " pcs", allowDecimal: false }, owner)).toMatchObject({
    success: false,
    error: 'Unit code "PCS" already exists.',
  });
});

test("a shop's catalog is kept, a sample business's is not, and a snapshot carries it to another shop", () => {
  filed();
  expect(safeStorage.getItem(`tolvenu_product_catalog_v1_${shop}`)).toContain("Gulab Jamun");
  const sample = "biz_delhi_retail_01";
  expect(catalog.getTenantProductById("biz_mumbai_garments_02", "prod_gulab_jamun_01")).toBeUndefined();
  expect(catalog.archiveCategory(sample, "cat_sweets_01", owner)).toMatchObject({
    success: false,
    error: expect.stringContaining(" 2 active"),
  });
  filed({}, sample);
  expect(safeStorage.getItem(`tolvenu_product_catalog_v1_${sample}`)).toBeNull();
  const { categories, ...rest } = catalog.exportCatalogSnapshot(shop);
  catalog.importCatalogSnapshot("another", rest);
  expect(catalog.getBusinessProducts("another")).toMatchObject([{ businessId: "another", name: "Gulab Jamun" }]);
  const fromSpreadsheet = rest.products.map((product) => ({ ...product, barcode: 8901719104046 as unknown as string }));
  catalog.importCatalogSnapshot("another", { products: fromSpreadsheet });
  expect(catalog.searchProducts({ businessId: "another", search: "8901719104046" }).products).toHaveLength(1);
  catalog.importCatalogSnapshot("another", { products: [] });
  expect(catalog.getBusinessProducts("another")).toEqual([]);
});
