/** The engines of the stock room without screens: a shop of any size, its searches and its postings. */
import { inventoryEngine } from "../../../src/engines/inventory/index.ts";
import { purchaseEngine } from "../../../src/engines/purchases/index.ts";
import { supplierEngine } from "../../../src/engines/suppliers/index.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { type Product, productCatalogEngine } from "../../../src/utils/productCatalogEngine/index.ts";

const person = { id: "u1", name: "Asha" };
const firstDay = Date.parse("2024-01-01T06:00:00Z");
/**
 * One minute per index, so records are dated in the order of their numbers: 0 is 06:00 UTC on the
 * first day, 90 is 07:30.
 */
const timeOf = (at: number): string => new Date(firstDay + at * 60_000).toISOString();
const names = ["Chakki Atta", "Toor Dal", "Sarson Tel", "Chai Patti", "Basmati Rice", "Besan", "Haldi Powder"];

/**
 * The same index gives the same product apart from its shop: 47 is "Besan 47" in `cat_7`, bought
 * at 57, sold at 67, with an MRP of 72. One remainder goes into all three prices, so they keep
 * their order. `fill` and `timePostings` build the `prod_` ids again by themselves, so a change of
 * the pattern has to be made there too.
 */
const productAt = (businessId: string, at: number): Product => ({
  id: `prod_${at}`,
  businessId,
  name: `${names[at % names.length]} ${at}`,
  sku: `SKU-${at}`,
  barcode: String(8_900_000_000_000 + at),
  description: "",
  categoryId: `cat_${at % 40}`,
  categoryName: `Category ${at % 40}`,
  unitId: "unit_pcs",
  unitCode: "PCS",
  allowDecimalQty: false,
  purchasePrice: 10 + (at % 90),
  sellingPrice: 20 + (at % 90),
  mrp: 25 + (at % 90),
  currency: "INR",
  taxConfig: {
    taxType: "TAXABLE",
    hsnCode: "210690",
    gstRate: 5,
    cgstRate: 2.5,
    sgstRate: 2.5,
    igstRate: 5,
    isInclusiveOfTax: false,
  },
  status: "ACTIVE",
  imageUrl: "",
  priceHistory: [],
  createdAt: timeOf(at),
  updatedAt: timeOf(at),
});

const stockRoom = {
  // `movements` should be a multiple of `products`, since each balance is their quotient: 1,000
  // movements over 10 products leave 100 pieces of each. With movements there must be at least one
  // product, or the remainders below are NaN.
  async fill(businessId: string, products: number, movements: number) {
    productCatalogEngine.importCatalogSnapshot(businessId, {
      products: Array.from({ length: products }, (_, at) => productAt(businessId, at)),
    });
    const locationId = `loc_main_${businessId}`;
    // Movements go round the products in turn, one piece each. With 100 products, movement 250
    // belongs to `prod_50` and leaves a balance of 3, after numbers 50 and 150. Without movements
    // no balances are written either.
    inventoryEngine.restoreStock(businessId, {
      movements: Array.from({ length: movements }, (_, at) => ({
        id: `mvt_${at}`,
        businessId,
        productId: `prod_${at % products}`,
        productName: names[at % names.length]!,
        productSku: `SKU-${at % products}`,
        locationId,
        locationName: "Main Store",
        quantity: 1,
        movementType: "PURCHASE",
        direction: "IN",
        unitCode: "PCS",
        referenceType: "PURCHASE",
        referenceId: `pur_${at}`,
        unitCost: 10,
        totalCost: 10,
        balanceAfterMovement: 1 + Math.floor(at / products),
        createdByUserId: "u1",
        createdByUserName: "Asha",
        createdAt: timeOf(at),
      })),
      balances: Array.from({ length: movements > 0 ? products : 0 }, (_, at) => ({
        id: `bal_prod_${at}_${locationId}`,
        businessId,
        productId: `prod_${at}`,
        locationId,
        currentStock: movements / products,
        openingStock: 0,
        openingStockRecorded: false,
        totalStockIn: movements / products,
        totalStockOut: 0,
        updatedAt: timeOf(at),
      })),
    });
    // `timePostings` buys from the first supplier of the shop, so one has to exist before it runs.
    supplierEngine.createSupplier(businessId, person, { name: "Sharma Traders", mobile: "9811111111" });
    return whenSaved();
  },

  /** Completes purchases of eight lines: milliseconds until the engine answered, and until all was on disk. */
  async timePostings(businessId: string, count: number) {
    // Needs a shop that `fill` has stocked: the supplier and the product ids are taken from there.
    const [supplier] = supplierEngine.getBusinessSuppliers(businessId);
    const products = productCatalogEngine.exportCatalogSnapshot(businessId).products.length;
    const items = Array.from({ length: 8 }, (_, at) => {
      // Spreads the eight lines evenly over the catalog: 800 products give `prod_0`, `prod_100`
      // and so on up to `prod_700`. With fewer than eight products some lines name the same one.
      const productId = `prod_${Math.floor((at * products) / 8)}`;
      return { productId, quantity: 2, unitCost: 12 };
    });
    const actor = { userId: "u1", userName: "Asha", role: "OWNER" };
    const times: { engine: number; stored: number }[] = [];
    for (let at = 0; at < count; at++) {
      const drafted = purchaseEngine.createPurchaseDraft(businessId, { supplierId: supplier!.id, items }, actor);
      if (!drafted.success) throw new Error(drafted.message);
      // The draft has to be on disk before the clock starts, or its writing would count towards
      // the posting.
      await whenSaved();
      await new Promise((rest) => setTimeout(rest, 20));
      const start = performance.now();
      const done = purchaseEngine.finalizePurchase({ businessId, purchaseId: drafted.draft.id });
      if (!done.success) throw new Error(done.error);
      // Read before the first await, so it holds only the synchronous work of the engine. `stored`
      // runs from the same start and therefore includes it.
      const engine = performance.now() - start;
      await whenSaved();
      times.push({ engine, stored: performance.now() - start });
    }
    // Every sample goes back in the order of posting; choosing a middle or a slowest one is left
    // to the caller.
    return times;
  },

  /** Milliseconds of each letter of a name typed into the catalog's and the inventory's search. */
  timeSearch(businessId: string, text: string): number[] {
    // Two entries per letter, the catalog's at even positions and the inventory's at odd ones:
    // "dal" gives six numbers. An empty text gives none.
    const times: number[] = [];
    for (let letters = 1; letters <= text.length; letters++) {
      // Searches what stands in the field after each key: "d", "da", "dal".
      const search = text.slice(0, letters);
      const start = performance.now();
      productCatalogEngine.queryProducts({ businessId, search, limit: 8 });
      // Ends the first search and starts the second, so neither is counted in the other.
      const between = performance.now();
      inventoryEngine.queryInventoryProducts({ businessId, search });
      times.push(between - start, performance.now() - between);
    }
    return times;
  },
};

declare global {
  // Optional, because the property is missing until the documents are open.
  interface Window {
    stockRoom?: typeof stockRoom;
  }
}

await openDocuments();
// Set last, so whoever waits for this property finds the documents already open.
window.stockRoom = stockRoom;
