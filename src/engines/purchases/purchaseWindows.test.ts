/** Two people who book two suppliers' bills at the same moment, each in a window of their own. */
import { beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const shop = "biz_two_desks";
const asha = { userId: "u1", userName: "Asha", role: "OWNER" };
const person = { id: "u1", name: "Asha" };

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./index.ts")),
    ...(await import("../../utils/books/bookAndSave.ts")),
    ...(await import("../inventory/index.ts")),
    ...(await import("../suppliers/index.ts")),
    ...(await import("../../utils/financialEngine/index.ts")),
    ...(await import("../../utils/productCatalogEngine/index.ts")),
  }));
type Window = Awaited<ReturnType<typeof openWindow>>;

function write({ purchaseEngine }: Window, supplierId: string, productId: string, quantity: number): string {
  const items = [{ productId, quantity, unitCost: 100, taxRate: 0 }];
  const made = purchaseEngine.createPurchaseDraft(shop, { supplierId, items, paymentTerms: "CREDIT" }, asha);
  if (!made.success) throw new Error(made.message);
  return made.draft.id;
}

function buy(window: Window, supplierId: string, productId: string, quantity: number): void {
  const purchaseId = write(window, supplierId, productId, quantity);
  const done = window.purchaseEngine.finalizePurchase({ businessId: shop, purchaseId });
  if (!done.success) throw new Error(done.error);
}

async function openShop() {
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
  return { desk, supplierId: supplier.supplier.id, productId: product.product.id };
}

const booksOf = ({ purchaseEngine, inventoryEngine, supplierEngine, financialEngine }: Window) => {
  const [supplier] = supplierEngine.getBusinessSuppliers(shop);
  return {
    bills: purchaseEngine.listPurchaseInvoices(shop).length,
    stock: inventoryEngine.getStockBalances(shop).map(({ currentStock, totalStockIn }) => [currentStock, totalStockIn]),
    moved: inventoryEngine.getStockMovements(shop).reduce((sum, { quantity }) => sum + quantity, 0),
    owed: supplierEngine.calculateSupplierLedgerBalance(shop, supplier!.id).netOutstanding,
    events: financialEngine.getOutboxEvents(shop).length,
  };
};

const finalise = (window: Window, purchaseId: string) =>
  window.bookAndSave(shop, undefined, () => window.purchaseEngine.finalizePurchase({ businessId: shop, purchaseId }));

beforeEach(newBrowser);

test("two bills booked at once are both in every book", async () => {
  const { desk, supplierId, productId } = await openShop();
  buy(desk, supplierId, productId, 1);
  await desk.whenSaved();
  const office = await openWindow();

  buy(desk, supplierId, productId, 10);
  buy(office, supplierId, productId, 20);

  const all = { bills: 3, stock: [[31, 31]], moved: 31, owed: 3100, events: 9 };
  for (const window of [desk, office, await openWindow()]) await eventually(() => expect(booksOf(window)).toEqual(all));
});

test("one bill that both windows finalise at once is booked once", async () => {
  const { desk, supplierId, productId } = await openShop();
  const purchaseId = write(desk, supplierId, productId, 10);
  await desk.whenSaved();
  const office = await openWindow();

  const [first, second] = await Promise.all([finalise(desk, purchaseId), finalise(office, purchaseId)]);

  expect([first, second]).toMatchObject([{ success: true }, { success: true, isIdempotentReplay: true }]);
  const once = { bills: 1, stock: [[10, 10]], moved: 10, owed: 1000, events: 3 };
  for (const window of [desk, office, await openWindow()])
    await eventually(() => expect(booksOf(window)).toEqual(once));
});

test("a bill that the device has no room for is not booked, and can be once there is room", async () => {
  const { desk, supplierId, productId } = await openShop();
  const purchaseId = write(desk, supplierId, productId, 10);
  await desk.whenSaved();
  const before = [booksOf(desk), desk.productCatalogEngine.getProductById(shop, productId)?.currentStock];
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  expect(await finalise(desk, purchaseId)).toMatchObject({
    success: false,
    error: expect.stringContaining("Nothing was booked"),
  });
  expect([booksOf(desk), desk.productCatalogEngine.getProductById(shop, productId)?.currentStock]).toEqual(before);
  expect(desk.purchaseEngine.getPurchaseDraft(shop, purchaseId)?.status).toBe("DRAFT");

  full.mockRestore();
  await eventually(() => expect(desk.savingTrouble()).toBeNull());
  expect(await finalise(desk, purchaseId)).toMatchObject({ success: true });
  expect(booksOf(await openWindow())).toMatchObject({ bills: 1, moved: 10, owed: 1000 });
});
