/** Two windows that do the same thing at the same moment: the money goes back once, and a delivery fills the shelf once. */
import { expect, test } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const shop = "one_account";
const openWindow = () =>
  openTestWindow(async () => ({
    counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
    catalog: (await import("../../utils/productCatalogEngine/index.ts")).productCatalogEngine,
    ...(await import("../../shared/clock.ts")),
    ...(await import("../inventory/index.ts")),
    ...(await import("./shelf.ts")),
  }));

const delivery = (productId: string, productName: string, quantity: number) =>
  ({
    businessId: shop,
    productId,
    productName,
    productSku: "R",
    quantity,
    movementType: "PURCHASE",
    direction: "IN",
    unitCode: "PCS",
    referenceType: "PURCHASE",
    referenceId: "p1",
    unitCost: 400,
    reason: "",
    createdByUserId: "u1",
    createdByUserName: "Asha",
  }) as never;

test("yesterday's bill voided in both, and a delivery seen by both", async () => {
  newBrowser();
  const windows = [await openWindow(), await openWindow()] as const;
  const [till, office] = windows;
  const at = (day: number) =>
    windows.forEach((window, index) => void window.setClock(Date.UTC(2026, 10, day, 6) + index));
  const meet = async () => {
    await Promise.all(windows.map((window) => window.whenSaved()));
    await eventually(() => expect(till.counter.getState(shop)).toEqual(office.counter.getState(shop)));
  };
  at(9);
  const items = [{ id: "rice", name: "Rice", price: 500, quantity: 1 }];
  const sale = { customerName: "", items, subTotal: 500, gstTotal: 0, grandTotal: 500, isGstBill: false };
  const paid = { paymentMode: "CASH", cashPaid: 500, upiPaid: 0, udhaarAmount: 0 } as const;
  till.counter.upsertStockItem({ id: "rice", name: "Rice", availableQty: 40 }, shop);
  const bill = till.counter.addQuickBill({ ...sale, ...paid }, shop);
  const owner = { id: "u1", name: "Asha" };
  const made = till.catalog.createProduct(
    shop,
    { name: "Rice", categoryId: "c", unitId: "unit_pcs", sellingPrice: 500, taxConfig: { taxType: "TAX_EXEMPT" } },
    owner,
  );
  if (!made.success) throw new Error(made.error);
  await meet();

  at(10);
  for (const { counter } of windows) counter.voidQuickBill(bill.id, "wapas", "Owner", shop);
  await meet();
  const before = till.onShelf(shop, made.product.id)!;
  till.inventoryEngine.recordStockMovement(delivery(made.product.id, "Rice", 100));
  await meet();
  for (const window of windows) {
    window.fillShelf(shop);
    const { counter } = window;
    expect(counter.getSummary(shop, "2026-11-09")).toMatchObject({ todaySales: 500, selectedDateNetCash: 500 });
    expect(counter.getSummary(shop, "2026-11-10")).toMatchObject({ todaySales: -500, selectedDateNetCash: -500 });
    expect(counter.getSummary(shop).netCashBalance).toBe(0);
  }
  await meet();
  expect(till.onShelf(shop, made.product.id)).toBe(before + 100);
});

test("both windows open the counter at the same moment, and what was purchased before lies there once", async () => {
  newBrowser();
  const office = await openWindow();
  const product = { name: "Dal", categoryId: "c", unitId: "unit_pcs", sellingPrice: 90 };
  const made = office.catalog.createProduct(
    shop,
    { ...product, taxConfig: { taxType: "TAX_EXEMPT" } },
    { id: "u1", name: "Asha" },
  );
  if (!made.success) throw new Error(made.error);
  const { id } = made.product;
  office.inventoryEngine.recordStockMovement(delivery(id, "Dal", 10));
  await office.whenSaved();
  const windows = [await openWindow(), await openWindow()];
  for (const { openShelf } of windows) openShelf(shop);
  await Promise.all(windows.map(({ whenSaved }) => whenSaved()));
  await eventually(() => expect(windows.map(({ onShelf }) => onShelf(shop, id))).toEqual([10, 10]));
});
