import { expect, test } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import { eventually } from "../../shared/testEventually.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { hmacHex } from "../../utils/hmac.ts";
import { updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { sumLines } from "../../utils/printing/receiptFacts.ts";
import { productCatalogEngine as catalog, type Product } from "../../utils/productCatalogEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import "../account/money.ts";
import { billsOnline } from "../account/onlineSales.ts";
import { onShelf, openShelf } from "../account/shelf.ts";
import { readOtherBooks, restoreOtherBooks } from "../backup/otherBooks.ts";
import { inventoryEngine, type StockMovementRequest } from "../inventory/index.ts";
import { counterReceipt, getReceiptShopHeader } from "../printing/index.ts";
import { buildSalesReport } from "../reports/index.ts";
import {
  onlineStoreEngine as engine,
  type FulfillmentMode,
  type NewStore,
  type OrderRequest,
  type OrderStatus,
  type PaymentEvent,
  type StoreSettings,
} from "./index.ts";
import { forgetOrders } from "./orders.ts";

const admin = { id: "u1", name: "Asha" };
let shops = 0;

const newStore = (slug: string, settings: Partial<StoreSettings> = {}): NewStore => ({
  storeName: "Sharma Online",
  slug,
  description: "",
  contactPhone: "98260 12345",
  contactEmail: "",
  address: { addressLine1: "", city: "Pune", state: "", pincode: "" },
  settings,
});

function openStore(settings: Partial<StoreSettings> = {}, businessId = `online_shop_${++shops}`) {
  const made = engine.createOnlineStore(businessId, newStore(` Sharma-${businessId.replaceAll("_", "-")} `, settings));
  if (!made.success) throw new Error(made.error);
  return { businessId, storeId: made.store.storeId, store: made.store };
}

const newProduct = (name: string, sellingPrice: number, gstRate: number) => ({
  name,
  categoryId: "c",
  unitId: "unit_pcs",
  sellingPrice,
  taxConfig: { taxType: gstRate ? "TAXABLE" : "TAX_EXEMPT", gstRate } as const,
});

function sell(businessId: string, name: string, sellingPrice: number, gstRate: number, stock: number): string {
  const made = catalog.createProduct(businessId, newProduct(name, sellingPrice, gstRate), admin);
  if (!made.success) throw new Error(made.error);
  inventoryEngine.recordStockMovement(delivery(businessId, made.product, stock));
  return made.product.id;
}

const delivery = (
  businessId: string,
  { id, name, sku }: Pick<Product, "id" | "name" | "sku">,
  quantity: number,
): StockMovementRequest => ({
  businessId,
  productId: id,
  productName: name,
  productSku: sku,
  quantity,
  movementType: "PURCHASE",
  direction: "IN",
  unitCode: "PCS",
  unitCost: 5,
  referenceType: "PURCHASE",
  referenceId: "p1",
  createdByUserId: "u1",
  createdByUserName: "Asha",
});

const request = (
  { businessId, storeId }: { businessId: string; storeId: string },
  productId: string,
  quantity: number,
  more: Partial<OrderRequest> = {},
): OrderRequest => ({
  businessId,
  storeId,
  cart: { items: [{ productId, quantity }], fulfillmentMode: "PICKUP" },
  customer: { fullName: "Ravi", phone: "9826099999", isGuest: true },
  paymentMethod: "COD",
  ...more,
});

test.each<[string, Partial<StoreSettings>, FulfillmentMode, number, number, object]>([
  ["GST within", {}, "DELIVERY", 118, 18, { taxAmount: 18, subtotal: 118, deliveryFee: 40, grandTotal: 158 }],
  ["GST on top", { taxInclusivePricing: false }, "PICKUP", 100, 18, { taxAmount: 18, grandTotal: 118 }],
  ["a third of a paisa", {}, "PICKUP", 100, 5, { taxAmount: 4.76, isValid: true }],
  ["free from here", {}, "DELIVERY", 500, 0, { deliveryFee: 0 }],
  ["a paisa below", {}, "DELIVERY", 499.99, 0, { deliveryFee: 40 }],
  ["never free", { freeDeliveryThreshold: 0 }, "DELIVERY", 900, 0, { deliveryFee: 40 }],
  [
    "too small",
    {},
    "PICKUP",
    99,
    0,
    {
      isValid: false,
      validationErrors: ["Minimum order amount for this store is ₹100. Current subtotal: ₹99.00."],
    },
  ],
])("a cart: %s", (_, settings, mode, price, gstRate, expected) => {
  const { businessId, storeId } = openStore(settings);
  const productId = sell(businessId, "Atta", price, gstRate, 5);
  const cart = engine.calculateStorefrontCart(businessId, storeId, [{ productId, quantity: 1 }], mode);
  expect(cart).toMatchObject(expected);
});

test("goods marked with the tax in the price cost that price where the store adds it to others", async () => {
  const { businessId, storeId } = openStore({ taxInclusivePricing: false });
  const bag = sell(businessId, "Bag", 118, 18, 5);
  const taxConfig = { taxType: "TAXABLE", gstRate: 18, isInclusiveOfTax: true } as const;
  catalog.updateProduct(businessId, bag, { taxConfig }, admin);
  const items = [bag, sell(businessId, "Atta", 100, 5, 5)].map((productId) => ({ productId, quantity: 1 }));
  const cart = { items, fulfillmentMode: "PICKUP" } as const;
  const placed = await engine.placeOnlineOrder(request({ businessId, storeId }, bag, 1, { cart, shownTotal: 223 }));
  if (!placed.success) throw new Error(placed.error);
  await engine.updateOnlineOrderStatus(businessId, placed.order.orderId, "COMPLETED");

  const [bill] = billsOnline(businessId);
  const slip = counterReceipt(businessId, bill!, { shop: getReceiptShopHeader(businessId) });
  expect(sumLines(slip).map(({ label, amount }) => `${label} ${amount}`)).toEqual([
    "CGST (2.5%) 2.5",
    "SGST (2.5%) 2.5",
    "CGST (9.0%) incl. 9",
    "SGST (9.0%) incl. 9",
  ]);
  expect(buildSalesReport({ businessId, preset: "TODAY" }).byGstRate).toMatchObject([
    { gstRate: 5, taxableAmount: 100, tax: 5 },
    { gstRate: 18, taxableAmount: 100, tax: 18 },
  ]);
});

test("work is sold online as often as somebody asks for it, from no shelf and at no cost", async () => {
  const store = openStore();
  const { businessId } = store;
  counter.upsertStockItem({ id: "cut", name: "Haircut", unit: "Service", sellingRate: 1000 }, businessId);
  const placed = await engine.placeOnlineOrder(request(store, "cut", 2));
  if (!placed.success) throw new Error(placed.error);
  await engine.updateOnlineOrderStatus(businessId, placed.order.orderId, "COMPLETED");
  expect(financialEngine.getCogsEntries(businessId)).toMatchObject([{ quantity: 2, totalCost: 0 }]);
  expect(inventoryEngine.getStockBalances(businessId)).toEqual([]);
});

test("goods of unknown cost are taken to cost a part of their price, whatever unit the catalogue counts them in", async () => {
  const store = openStore();
  const { businessId } = store;
  counter.upsertStockItem({ id: "haldi", name: "Haldi", unit: "Kg", sellingRate: 200, availableQty: 50 }, businessId);
  const made = catalog.createProduct(businessId, { ...newProduct("Haldi", 0, 0), unitId: "unit_gm" }, admin);
  if (!made.success) throw new Error(made.error);
  openShelf(businessId);
  const placed = await engine.placeOnlineOrder(request(store, made.product.id, 2));
  if (!placed.success) throw new Error(placed.error);
  await engine.updateOnlineOrderStatus(businessId, placed.order.orderId, "COMPLETED");
  expect(financialEngine.getCogsEntries(businessId)).toMatchObject([{ quantity: 2000, totalCost: 280 }]);
});

test("two lines of one product take from the same pieces; what is hidden or gone is not sold", () => {
  const { businessId, storeId } = openStore();
  const productId = sell(businessId, "Atta", 100, 0, 5);
  const errors = (items: { productId: string; quantity: number }[]) =>
    engine.calculateStorefrontCart(businessId, storeId, items).validationErrors;
  const line = { productId, quantity: 3 };
  expect(errors([line, line])).toEqual(['Insufficient stock for "Atta". Requested: 6, Available: 5']);
  expect(errors([line, { productId, quantity: 0 }])).toEqual([]);
  engine.setProductVisibility(businessId, storeId, productId, "HIDDEN");
  expect(engine.getStorefrontCatalog(businessId, storeId)).toEqual([]);
  expect(errors([line])[0]).toContain("no longer listed");
  expect(errors([{ productId: "x", quantity: 1 }])[0]).toContain("no longer available");

  // Copies from elsewhere keep what a store hides under a key of its own.
  const other = openStore();
  const hidden = sell(other.businessId, "Ghee", 100, 0, 5);
  safeStorage.setItem(`tolvenu_store_prod_vis_v1_${other.storeId}_${other.businessId}`, `{"${hidden}":"HIDDEN"}`);
  expect(engine.getStorefrontCatalog(other.businessId, other.storeId)).toEqual([]);
});

test("a slug belongs to one store on this device; settings of an update stand whole", () => {
  const { businessId, storeId, store } = openStore({ deliveryFee: 10 });
  expect(store).toMatchObject({ slug: `sharma-${businessId.replaceAll("_", "-")}`, contactPhone: "+919826012345" });
  expect(store.settings).toMatchObject({ deliveryFee: 10, minOrderAmount: 100 });
  const isValid = (slug: string, except?: string) => engine.validateStoreSlug(slug, except).valid;
  expect([isValid(store.slug.toUpperCase()), isValid(store.slug, storeId)]).toEqual([false, true]);
  expect(["delhi-retail-hub", "ab", "a b c", "", "x".repeat(51)].map((slug) => isValid(slug))).not.toContain(true);
  expect([isValid("abc"), isValid("x".repeat(50))]).toEqual([true, true]);
  expect(engine.updateOnlineStore(businessId, storeId, { businessId: "other", storeId: "x" })).toMatchObject({
    store: { businessId, storeId },
  });
  expect(engine.updateOnlineStore("other", storeId, {})).toMatchObject({ success: false });
});

test("one shelf: what the counter sold cannot be ordered, and what was ordered is off the counter", async () => {
  const shop = openStore({ minOrderAmount: 0 });
  const { businessId, storeId } = shop;
  const atta = sell(businessId, "Atta", 245, 5, 10);
  counter.upsertStockItem({ id: "sev", name: "Sev", sellingRate: 110, buyingRate: 80, availableQty: 6 }, businessId);
  openShelf(businessId);
  const stock = () =>
    Object.fromEntries(
      engine.getStorefrontCatalog(businessId, storeId).map(({ name, availableStock }) => [name, availableStock]),
    );
  expect(stock()).toEqual({ Atta: 10, Sev: 6 });
  const items = [{ id: atta, name: "Atta", quantity: 8, price: 245 }];
  const paid = { paymentMode: "CASH", cashPaid: 1960, upiPaid: 0, udhaarAmount: 0 } as const;
  counter.addQuickBill(
    { customerName: "", items, subTotal: 1960, gstTotal: 0, isGstBill: false, grandTotal: 1960, ...paid },
    businessId,
  );
  expect(stock()).toEqual({ Atta: 2, Sev: 6 });
  expect(await engine.placeOnlineOrder(request(shop, atta, 3))).toMatchObject({
    error: 'Insufficient stock for "Atta". Requested: 3, Available: 2',
  });

  // A thing that only the counter knew is ordered and given back like any other.
  const sev = [3, 1].map((quantity) => ({ productId: "sev", quantity }));
  const placed = await engine.placeOnlineOrder(
    request(shop, "sev", 4, { cart: { items: sev, fulfillmentMode: "PICKUP" } }),
  );
  if (!placed.success) throw new Error(placed.error);
  // It lies in another cart, too, which knows it by the counter's id.
  expect(await engine.placeOnlineOrder(request(shop, "sev", 3))).toMatchObject({
    error: 'Insufficient stock for "Sev". Requested: 3, Available: 2',
  });
  const [line] = placed.order.items;
  expect([line?.productName, onShelf(businessId, line!.productId), stock().Sev]).toEqual(["Sev", 2, 2]);
  // The stock ledger tells what left by its cost, as for a sale at the counter.
  const left = inventoryEngine.getStockMovements(businessId).filter(({ productName }) => productName === "Sev");
  expect(left.map(({ quantity, totalCost }) => [quantity, totalCost])).toEqual([
    [3, 240],
    [1, 80],
  ]);
  await engine.updateOnlineOrderStatus(businessId, placed.order.orderId, "CANCELLED");
  await engine.updateOnlineOrderStatus(businessId, placed.order.orderId, "CANCELLED");
  expect(stock()).toEqual({ Atta: 2, Sev: 6 });
  engine.setProductVisibility(businessId, storeId, "sev", "HIDDEN");
  expect(stock()).toEqual({ Atta: 2 });

  // Sold here and there, it is one product in the reports.
  const ordered = await engine.placeOnlineOrder(request(shop, atta, 1));
  if (!ordered.success) throw new Error(ordered.error);
  await engine.updateOnlineOrderStatus(businessId, ordered.order.orderId, "COMPLETED");
  const { byProduct } = buildSalesReport({ businessId, preset: "TODAY" });
  expect(byProduct.map(({ productName, quantitySold }) => [productName, quantitySold])).toEqual([["Atta", 9]]);
});

test("a shop without a GSTIN charges no GST, also on what has been ordered before", async () => {
  const shop = openStore({ minOrderAmount: 0, taxInclusivePricing: false });
  const { businessId, storeId } = shop;
  updateBusinessProfile(businessId, { businessName: "Sharma Kirana" }, "");
  counter.upsertStockItem({ id: "sev", name: "Sev", sellingRate: 100, buyingRate: 80, availableQty: 6 }, businessId);
  openShelf(businessId);
  const price = () => {
    const cart = engine.calculateStorefrontCart(businessId, storeId, [{ productId: "sev", quantity: 1 }], "PICKUP");
    return [cart.taxAmount, cart.grandTotal];
  };
  expect(price()).toEqual([0, 100]);
  expect(await engine.placeOnlineOrder(request(shop, "sev", 1))).toMatchObject({ success: true });
  expect(price()).toEqual([0, 100]);
  saveGstBillingConfig(businessId, { gstin: "23ABCDE1234F1Z5", defaultSlabPercent: 5 });
  expect(price()).toEqual([5, 105]);
});

test("an order keeps its price, goes its way once, and its cash reaches the drawer when it is delivered", async () => {
  const shop = openStore();
  const { businessId } = shop;
  counter.joinBooks(businessId);
  const productId = sell(businessId, "Ghee", 340, 5, 9);
  const stock = () => inventoryEngine.getStockBalance(businessId, productId).currentStock;
  expect(await engine.placeOnlineOrder(request(shop, productId, 1, { shownTotal: 300 }))).toMatchObject({
    errorCode: "PRICE_CHANGED",
  });
  expect(await engine.placeOnlineOrder(request(shop, productId, 1, { paymentMethod: "TEST_MOCK_GATEWAY" }))).toEqual(
    expect.objectContaining({ success: false }),
  );
  const wanted = request(shop, productId, 3, { idempotencyKey: "once", shownTotal: 1020 });
  const [first, again] = await Promise.all([engine.placeOnlineOrder(wanted), engine.placeOnlineOrder(wanted)]);
  if (!first.success || !again.success) throw new Error("refused");
  expect(again).toMatchObject({ isDuplicate: true, order: { orderId: first.order.orderId } });
  expect(first.order.orderNumber).toMatch(/^ORD-ONL-\d{4}-0001$/);
  expect([stock(), counter.getSummary(businessId).netCashBalance]).toEqual([6, 0]);

  const move = (status: OrderStatus) => engine.updateOnlineOrderStatus(businessId, first.order.orderId, status);
  await move("REJECTED");
  expect(stock()).toBe(9);
  const sold = { ...delivery(businessId, { id: productId, name: "Ghee", sku: "" }, 8), direction: "OUT" as const };
  inventoryEngine.recordStockMovement(sold);
  expect(await move("PROCESSING")).toMatchObject({ success: false });
  inventoryEngine.recordStockMovement({ ...sold, direction: "IN" });
  inventoryEngine.recordStockMovement(delivery(businessId, { id: productId, name: "Ghee", sku: "" }, 1));
  // The store sells from another branch by now; this order's goods lie where they came from.
  engine.updateOnlineStore(businessId, shop.storeId, { branchId: `br_south_${businessId}` });
  await move("PROCESSING");
  engine.updateOnlineStore(businessId, shop.storeId, { branchId: undefined });
  expect(stock()).toBe(7);
  expect(await move("COMPLETED")).toMatchObject({ order: { paymentStatus: "PAID" } });
  expect(await move("CANCELLED")).toMatchObject({ error: "Cannot transition order out of COMPLETED state." });
  expect([stock(), counter.getSummary(businessId).netCashBalance]).toEqual([7, 1020]);
  // From then on it is a sale like any other, with its tax.
  expect(counter.getSummary(businessId)).toMatchObject({ todaySales: 1020, invoiceCount: 1 });
  expect(buildSalesReport({ businessId, preset: "TODAY" })).toMatchObject({
    summary: { grossSales: 971.43, netSales: 1020, cashSales: 1020 },
    byGstRate: [{ gstRate: 5, taxableAmount: 971.43, cgst: 24.29, sgst: 24.28 }],
  });
  expect(engine.getOnlineStoreAnalytics(businessId, shop.storeId)).toMatchObject({
    totalOrders: 1,
    totalOnlineRevenue: 1020,
    uniqueCustomers: 1,
  });

  // At the door some pay by UPI, and that money is not in the drawer.
  const second = await engine.placeOnlineOrder(request(shop, productId, 1));
  if (!second.success) throw new Error("refused");
  await engine.updateOnlineOrderStatus(businessId, second.order.orderId, "COMPLETED", admin, "UPI");
  const { netCashBalance, netUpiBalance } = counter.getSummary(businessId);
  expect([netCashBalance, netUpiBalance]).toEqual([1020, 340]);

  // What was delivered comes back as a voided bill does: goods to the shelf, money out, once. The order stays.
  const bringBack = () => engine.returnOnlineOrder(businessId, second.order.orderId, "Dabba phoota tha", admin);
  expect(stock()).toBe(6);
  expect(await bringBack()).toMatchObject({ order: { orderStatus: "COMPLETED", returned: { by: "Asha" } } });
  expect(await bringBack()).toMatchObject({ errorCode: "RETURNED" });
  expect(stock()).toBe(7);
  expect(counter.getSummary(businessId)).toMatchObject({ todaySales: 1020, netUpiBalance: 0, invoiceCount: 1 });
  expect(buildSalesReport({ businessId, preset: "TODAY" }).summary.netSales).toBe(1020);
  expect(billsOnline(businessId).map(({ grandTotal, approvalStatus }) => [grandTotal, approvalStatus])).toEqual([
    [340, "REJECTED"],
    [1020, undefined],
  ]);

  // On a later day the sale stays where it was, and that day takes it back.
  const tomorrow = nowMs() + 24 * 3600 * 1000;
  setClock(tomorrow);
  await engine.returnOnlineOrder(businessId, first.order.orderId, "Zyada tha", admin);
  const netSales = (preset: "TODAY" | "YESTERDAY") => buildSalesReport({ businessId, preset }).summary.netSales;
  expect([netSales("YESTERDAY"), netSales("TODAY"), stock()]).toEqual([1020, -1020, 10]);
  expect(counter.getSummary(businessId).netCashBalance).toBe(0);
  setClock(undefined);

  // Cleared as test data, it never was.
  forgetOrders(businessId);
  expect(counter.getSummary(businessId)).toMatchObject({ netCashBalance: 0, todaySales: 0 });
  expect([stock(), buildSalesReport({ businessId, preset: "TODAY" }).summary.netSales]).toEqual([10, 0]);
});

test("an order's number is not given again where an older copy was restored", async () => {
  const shop = openStore();
  const productId = sell(shop.businessId, "Tel", 250, 0, 9);
  const place = async () => {
    const placed = await engine.placeOnlineOrder(request(shop, productId, 1));
    return placed.success && placed.order.orderNumber.slice(-4);
  };
  expect(await place()).toBe("0001");
  const older = readOtherBooks(shop.businessId, new Set());
  expect(await place()).toBe("0002");
  restoreOtherBooks(shop.businessId, older, new Set());
  expect([engine.listOnlineOrders(shop.businessId).length, await place()]).toEqual([1, "0003"]);
});

test("a guest is known by his number, and gets offers only when he asked for them", () => {
  const shop = "online_guests";
  const resolve = (phone: string, wantsOffers?: boolean) =>
    engine.resolveStorefrontCustomer(shop, { fullName: "Meena", phone, isGuest: true, wantsOffers });
  const first = resolve("+919826011111", false);
  expect(resolve("98260 11111")).toMatchObject({ customerId: first.customerId, isNew: false });
  expect(customerEngine.getCustomerById(shop, first.customerId)?.whatsappOptIn).toBe("OPTED_OUT");
});

test("only a gateway that signs can say that an order is paid", async () => {
  const shop = openStore();
  const productId = sell(shop.businessId, "Tel", 250, 0, 5);
  const placed = await engine.placeOnlineOrder(request(shop, productId, 1, { paymentMethod: "ONLINE_PAYMENT" }));
  if (!placed.success) throw new Error(placed.error);
  const tell = (amount: number, more: Partial<PaymentEvent> = {}, secret = "s3cret") => {
    const event = { ...shop, eventId: "e", eventType: "payment.captured", orderId: placed.order.orderNumber };
    const body = JSON.stringify({ event, amount });
    const payment = { paymentId: "pay_1", amount, currency: "INR", status: "captured", timestamp: 1 };
    const signed = { ...event, ...payment, signature: hmacHex(body, "s3cret"), ...more };
    return engine.handleOnlinePaymentWebhook(signed, body, secret);
  };
  const noSignature = { error: "Invalid or missing webhook cryptographic signature." };
  expect(await tell(250, { signature: "0".repeat(64) })).toMatchObject(noSignature);
  expect(await tell(250, {}, "")).toMatchObject(noSignature);
  expect(await tell(250.06)).toMatchObject({ error: "Payment amount mismatch. Expected: 250, Received: 250.06" });
  expect(await tell(250, { status: "failed" })).toMatchObject({ order: { paymentStatus: "PENDING" } });
  expect(await tell(250.04)).toMatchObject({ order: { paymentStatus: "PAID", paymentReference: "pay_1" } });
  expect(await tell(250)).toMatchObject({ isDuplicate: true });
});

test("the last piece, ordered in two windows at once, goes to one of them", async () => {
  newBrowser();
  const openWindow = () =>
    openTestWindow(async () => ({
      ...(await import("./index.ts")),
      ...(await import("../inventory/index.ts")),
      ...(await import("../../utils/productCatalogEngine/index.ts")),
    }));
  const first = await openWindow();
  const businessId = "online_two_windows";
  const made = first.onlineStoreEngine.createOnlineStore(businessId, newStore("two-windows"));
  const kaju = first.productCatalogEngine.createProduct(businessId, newProduct("Kaju", 900, 0), admin);
  if (!made.success || !kaju.success) throw new Error("not created");
  const { id: productId } = kaju.product;
  first.inventoryEngine.recordStockMovement(delivery(businessId, kaju.product, 1));
  await first.whenSaved();
  const second = await openWindow();
  const order = request(made.store, productId, 1);
  const answers = await Promise.all(
    [first, second].map(({ onlineStoreEngine }) => onlineStoreEngine.placeOnlineOrder(order)),
  );
  expect(answers.map(({ success }) => success).sort()).toEqual([false, true]);
  for (const window of [first, second]) {
    await eventually(() => {
      expect(window.inventoryEngine.getStockBalance(businessId, productId).currentStock).toBe(0);
      expect(window.onlineStoreEngine.listOnlineOrders(businessId)).toHaveLength(1);
    });
  }
});
