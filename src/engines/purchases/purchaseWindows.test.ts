/** Two people who book two suppliers' bills at the same moment, each in a window of their own. */
import { beforeEach, expect, test } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const shop = "biz_two_desks";
const asha = { userId: "u1", userName: "Asha", role: "OWNER" };
const person = { id: "u1", name: "Asha" };

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./index.ts")),
    ...(await import("../inventory/index.ts")),
    ...(await import("../parties/index.ts")),
    ...(await import("../../utils/financialEngine/index.ts")),
    ...(await import("../../utils/productCatalogEngine/index.ts")),
  }));
type Window = Awaited<ReturnType<typeof openWindow>>;

function buy({ purchaseEngine }: Window, supplierId: string, productId: string, quantity: number): void {
  const items = [{ productId, quantity, unitCost: 100, taxRate: 0 }];
  const made = purchaseEngine.createPurchaseDraft(shop, { supplierId, items, paymentTerms: "CREDIT" }, asha);
  if (!made.success) throw new Error(made.message);
  const done = purchaseEngine.finalizePurchase({ businessId: shop, purchaseId: made.draft.id });
  if (!done.success) throw new Error(done.error);
}

beforeEach(newBrowser);

test("two bills booked at once are both in every book", async () => {
  const desk = await openWindow();
  const supplier = desk.supplierEngine.createSupplier(shop, person, { name: "Agarwal", mobile: "9811111111" });
  const taxConfig = { taxType: "TAXABLE", gstRate: 5 } as const;
  const cheeni = {
    name: "Cheeni",
    categoryId: "c",
    unitId: "unit_pcs",
    purchasePrice: 100,
    sellingPrice: 120,
    taxConfig,
  };
  const product = desk.productCatalogEngine.createProduct(shop, cheeni, person);
  if (!supplier.success || !product.success) throw new Error("not created");
  const [supplierId, productId] = [supplier.supplier.id, product.product.id];
  buy(desk, supplierId, productId, 1);
  await desk.whenSaved();
  const office = await openWindow();

  buy(desk, supplierId, productId, 10);
  buy(office, supplierId, productId, 20);

  const booksOf = ({ purchaseEngine, inventoryEngine, supplierEngine, financialEngine }: Window) => ({
    bills: purchaseEngine.listPurchaseInvoices(shop).length,
    stock: inventoryEngine.getStockBalances(shop).map(({ currentStock, totalStockIn }) => [currentStock, totalStockIn]),
    moved: inventoryEngine.getStockMovements(shop).reduce((sum, { quantity }) => sum + quantity, 0),
    owed: supplierEngine.calculateSupplierLedgerBalance(shop, supplierId).netOutstanding,
    events: financialEngine.getOutboxEvents(shop).length,
  });
  const all = { bills: 3, stock: [[31, 31]], moved: 31, owed: 3100, events: 9 };
  for (const window of [desk, office, await openWindow()]) await eventually(() => expect(booksOf(window)).toEqual(all));
});
