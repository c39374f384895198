import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { putBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { productCatalogEngine as catalog, type ProductInput } from "../../utils/productCatalogEngine/index.ts";
import { soldOf } from "../account/goods.ts";
import { changeProduct, openShelf, productOfItem, sayPackSize } from "../account/shelf.ts";
import { analyzeGst } from "../analytics/cashAndTax.ts";
import { inventoryEngine as stock } from "../inventory/index.ts";
import { RawMaterialSupplierEngine as vendorKhata } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { buildInventoryReport, resolveReportPeriod } from "../reports/index.ts";
import { type SupplierInput, supplierEngine as suppliers } from "../suppliers/index.ts";
import {
  type PurchaseDraft,
  type PurchaseDraftInput,
  type PurchaseFinalizeRequest,
  purchaseEngine as purchases,
  purchaseReturnEngine as returns,
} from "./index.ts";

const owner = { userId: "u1", userName: "Asha", role: "OWNER" };
const person = { id: "u1", name: "Asha" };
let shop: string;
beforeEach(() => {
  shop = newId("buying");
});
afterEach(() => setClock());

let lastMobile = 9_000_000_000;
function supplierNamed(name: string, more: Partial<SupplierInput> = {}): string {
  const outcome = suppliers.createSupplier(shop, person, { name, mobile: String(++lastMobile), ...more });
  if (!outcome.success) throw new Error(outcome.error);
  return outcome.supplier.id;
}

function product(name: string, more: Partial<ProductInput> = {}): string {
  const taxConfig = { taxType: "TAXABLE", gstRate: 18 } as const;
  const input = {
    name,
    categoryId: "c",
    unitId: "unit_pcs",
    purchasePrice: 100,
    sellingPrice: 150,
    taxConfig,
    ...more,
  };
  const outcome = catalog.createProduct(shop, input, person);
  if (!outcome.success) throw new Error(outcome.error);
  return outcome.product.id;
}

function draft(input: PurchaseDraftInput): PurchaseDraft {
  const outcome = purchases.createPurchaseDraft(shop, input, owner);
  if (!outcome.success) throw new Error(outcome.message);
  return outcome.draft;
}

const complete = (purchaseId: string, more: Partial<PurchaseFinalizeRequest> = {}) =>
  purchases.finalizePurchase({ businessId: shop, purchaseId, ...more });

function bought(input: PurchaseDraftInput, more: Partial<PurchaseFinalizeRequest> = {}) {
  const outcome = complete(draft(input).id, more);
  if (!outcome.success) throw new Error(outcome.error);
  return outcome;
}

const sendBack = (purchase: PurchaseDraft, returnQuantity: number) =>
  returns.createPurchaseReturnDraft(
    shop,
    {
      originalPurchaseId: purchase.id,
      reason: "DAMAGED",
      items: [{ originalPurchaseItemId: purchase.items[0]!.id, returnQuantity }],
    },
    owner,
  );

test.each<[string, Partial<PurchaseDraftInput["items"][number]>, object]>([
  ["a piece is not cut", { quantity: 2.75 }, { quantity: 2 }],
  ["a fixed discount ends at the line's amount", { discountValue: 900 }, { discountAmount: 100, taxableAmount: 0 }],
  ["no more than all is discounted", { discountType: "PERCENTAGE", discountValue: 150 }, { discountValue: 100 }],
  ["a rate of 0 is a rate", { taxRate: 0 }, { taxAmount: 0, lineTotal: 100 }],
])("%s", (_, line, expected) => {
  const productId = product("Soap");
  const { items } = purchases.calculatePurchaseTotals(shop, {}, [{ productId, quantity: 1, unitCost: 100, ...line }]);
  expect(items[0]).toMatchObject(expected);
});

test("the order discount lowers the total and not the tax, and weights count to the gram", () => {
  const gold = product("Gold", { unitId: "unit_gm" });
  const exempt = product("Rice", { taxConfig: { taxType: "TAX_EXEMPT", gstRate: 5 } });
  const total = (
    productId: string,
    quantity: number,
    unitCost: number,
    ...rest: [("FIXED" | "PERCENTAGE")?, number?]
  ) => purchases.calculatePurchaseTotals(shop, {}, [{ productId, quantity, unitCost, taxRate: 5 }], ...rest);
  expect(total(exempt, 3, 99.99, "PERCENTAGE", 10)).toMatchObject({
    subtotal: 299.97,
    orderDiscountAmount: 30,
    taxableAmount: 269.97,
    taxTotal: 15,
    grandTotal: 285,
    roundOff: 0.03,
  });
  expect(total(gold, 12.345, 7500)).toMatchObject({ subtotal: 92587.5 });
  const rice = [{ productId: exempt, quantity: 100, unitCost: 50 }];
  expect(purchases.calculatePurchaseTotals(shop, {}, rice).grandTotal).toBe(5000);
});

test("two lines of the same goods weigh in their cost once each, also on a counter's shelf", () => {
  const productId = product("Cheeni", { purchasePrice: 20 });
  openShelf(shop);
  const items = [30, 40].map((unitCost) => ({ productId, quantity: 10, unitCost }));
  bought({ supplierId: supplierNamed("Agarwal"), items });
  expect(catalog.getProductById(shop, productId)).toMatchObject({ purchasePrice: 35, currentStock: 20 });
});

test.each([
  ["Kg", "KG", 1],
  ["Gram", "KG", 1000],
  ["Strip", "STRIP", 1],
  ["Metre", "METER", 1],
  ["Metre", "PCS", 20],
  ["Box", "BOX", 1],
  ["Pc", "DOZEN", 12],
])("sold by the %s and bought by the %s, goods count and cost the same in every book, also after a slip", (...of) => {
  const [unit, unitCode, size] = of;
  const mal = () => counter.getState(shop).stockOverrides.mal!;
  const rates = { sellingRate: 900 / size, buyingRate: 500 / size };
  counter.upsertStockItem({ id: "mal", name: "Mal", unit, ...rates, availableQty: 10 * size }, shop);
  const unitId = catalog.getBusinessUnits(shop).find(({ code }) => code === unitCode)?.id;
  if (size > 1) product("Mal", { unitId: unitId!, purchasePrice: 500 });
  if (unitCode === "PCS") sayPackSize(shop, mal(), unitCode, size);
  const productId = productOfItem(shop, mal(), person);

  const vendor = { supplierName: "Ravi", category: "Kirana", itemName: "Mal", unit };
  const onKhata = (quantity: number, purchaseAmount: number) =>
    vendorKhata.addPurchaseEntry(shop, { ...vendor, quantity: quantity * size, purchaseAmount }).purchase.id;
  const slip = onKhata(5, 26_500);
  bought({ supplierId: supplierNamed("Gupta"), items: [{ productId, quantity: 10, unitCost: 600 }] });
  const sums = { subTotal: 2700, gstTotal: 0, grandTotal: 2700, cashPaid: 2700, upiPaid: 0, udhaarAmount: 0 };
  const items = [{ id: "mal", name: "Mal", unit, price: 900 / size, quantity: 3 * size }];
  counter.addQuickBill({ customerName: "", isGstBill: false, paymentMode: "CASH", ...sums, items }, shop);
  onKhata(3, 2650);
  vendorKhata.deletePurchaseEntry(shop, slip);

  // 10 at 500 and 10 at 600, less 3, and 3 more for 2650.
  expect(mal()).toMatchObject({ unit, availableQty: 20 * size, buyingRate: 600 / size });
  expect(catalog.getProductById(shop, productId)).toMatchObject({ unitCode, purchasePrice: 600 });
  const [row] = buildInventoryReport({ businessId: shop }).stockList;
  expect(row).toMatchObject({ unit: unitCode, currentStock: 20, stockValueCost: 12_000 });
  expect(soldOf(shop)({ id: productId, name: "Mal", unitCode }).units).toBeCloseTo(3);
});

test("a hundred eggs are a hundred also where the counter sells them by the dozen, and the last one can leave", () => {
  counter.upsertStockItem({ id: "egg", name: "Anda", unit: "Dozen", sellingRate: 84 }, shop);
  const productId = product("Anda");
  openShelf(shop);
  const { purchase } = bought({
    supplierId: supplierNamed("Gupta"),
    items: [{ productId, quantity: 100, unitCost: 6 }],
  });
  expect(stock.getStockBalance(shop, productId).currentStock).toBe(100);
  expect(sendBack(purchase, 100)).toMatchObject({ success: true });
});

test("a box at the price of its pieces leaves their cost alone once the shop says what it holds", () => {
  const maggi = () => counter.getState(shop).stockOverrides.maggi!;
  counter.upsertStockItem({ id: "maggi", name: "Maggi", unit: "Pc", buyingRate: 12.5, availableQty: 48 }, shop);
  const productId = product("Maggi", { unitId: "unit_box", purchasePrice: 200 });
  bought({ supplierId: supplierNamed("Gupta"), items: [{ productId, quantity: 2, unitCost: 300 }] });
  expect(stock.getInventorySummary(shop).totalInventoryValuation).toBe(48 * 12.5);
  sayPackSize(shop, maggi(), "BOX", 24);
  expect(maggi()).toMatchObject({ availableQty: 96, buyingRate: 12.5 });
  expect(catalog.getProductById(shop, productId)).toMatchObject({ purchasePrice: 300 });
});

test("a shop's state is found where it was written down, and the country is none", () => {
  const productId = product("Soap");
  const isInter = (taxSettings: object, state = "India", supplier: object = { state: "madhya pradesh " }) => {
    putBusinessProfile(shop, { businessId: shop, address: { state }, taxSettings } as never);
    const lines = [{ productId, quantity: 1, unitCost: 100 }];
    return purchases.calculatePurchaseTotals(shop, supplier, lines).isInterState;
  };
  expect(isInter({})).toBe(true);
  expect(isInter({ gstin: "23ABCDE1234F1Z5" })).toBe(false);
  expect(isInter({ registeredState: "Gujarat" })).toBe(true);
  expect(isInter({}, "Madhya Pradesh")).toBe(false);
  // A supplier without a written state is known by his GSTIN, as far as the shop has one.
  expect(isInter({ gstin: "23ABCDE1234F1Z5" }, "", { gstin: "27ABCDE1234F1Z5" })).toBe(true);
  expect(isInter({}, "", { gstin: "27ABCDE1234F1Z5" })).toBe(false);
  // People write "MP", and the numbers on the bill know better.
  const neighbour = { state: "MP", gstin: "23FGHIJ5678K1Z5" };
  expect(isInter({ gstin: "23ABCDE1234F1Z5" }, "Madhya Pradesh", neighbour)).toBe(false);
  expect(isInter({ gstin: "23ABCDE1234F1Z5" }, "M.P.", { ...neighbour, state: "Madhya Pradesh" })).toBe(false);
  expect(isInter({ gstin: "27ABCDE1234F1Z5" }, "MP", neighbour)).toBe(true);
  // Who writes a state's whole name means it.
  expect(isInter({ gstin: "23ABCDE1234F1Z5" }, "", { ...neighbour, state: "Maharashtra" })).toBe(true);

  // A draft that waited is completed as it is taxed by now.
  const { id } = draft({
    supplierId: supplierNamed("Gupta", neighbour),
    items: [{ productId, quantity: 1, unitCost: 100 }],
  });
  expect(isInter({ gstin: "23ABCDE1234F1Z5" }, "MP", neighbour)).toBe(false);
  expect(complete(id)).toMatchObject({ success: true, purchase: { isInterState: false, cgstTotal: 9, igstTotal: 0 } });
});

test("drafts are refused with a reason, and a refused one takes no number", () => {
  setClock(Date.parse("2026-03-20T06:00:00Z"));
  const productId = product("Soap");
  const supplierId = supplierNamed("Sharma Traders");
  const items = [{ productId, quantity: 1, unitCost: 10 }];
  const input = { supplierId, items, supplierInvoiceNumber: "101" };
  const tryOut = (more: Partial<PurchaseDraftInput>, role = "OWNER") =>
    purchases.createPurchaseDraft(shop, { ...input, ...more }, { ...owner, role });
  const first = draft(input);
  const refusals = [
    tryOut({}, "GUEST"),
    tryOut({ supplierId: "nobody" }),
    tryOut({ supplierInvoiceNumber: " 101 " }),
    tryOut({ supplierInvoiceNumber: "", items: [] }),
    tryOut({ supplierInvoiceNumber: "", items: [{ productId, quantity: 0, unitCost: 1 }] }),
  ];
  expect(refusals.map((outcome) => (outcome.success ? "" : outcome.message))).toEqual([
    "Forbidden: Insufficient purchase creation permissions.",
    "Invalid supplier selection for this business.",
    'Supplier Invoice Number " 101 " already exists for this supplier.',
    "Purchase draft must include at least one product item.",
    'Quantity for product "Soap" must be greater than zero.',
  ]);
  setClock(Date.parse("2026-04-02T06:00:00Z"));
  expect(tryOut({ creditDays: 10 })).toMatchObject({
    success: true,
    draft: { purchaseNumber: "PUR-000002", purchaseDate: "2026-04-02", dueDate: "2026-04-12" },
  });
  expect(purchases.cancelPurchaseDraft(shop, first.id, owner).success).toBe(true);
  expect(purchases.updatePurchaseDraft(shop, { id: first.id, notes: "x" }, owner)).toMatchObject({ success: false });
});

test("a completed purchase is not edited, cancelled or booked twice, also under a known key", () => {
  const input = {
    supplierId: supplierNamed("Sharma"),
    items: [{ productId: product("Soap"), quantity: 5, unitCost: 100 }],
  };
  const { id } = draft({ ...input, paymentTerms: "CASH" });
  const first = complete(id, { idempotencyKey: "k" });
  expect(complete(id, { idempotencyKey: "k" })).toEqual({ ...first, isIdempotentReplay: true });
  expect(complete(id)).toMatchObject({ success: true, isIdempotentReplay: true });
  expect(first).toMatchObject({ payments: [{ amount: 590, paymentMethod: "CASH", referenceNumber: `PUR_${id}` }] });
  expect(stock.getStockMovements(shop)).toHaveLength(1);
  expect(purchases.updatePurchaseDraft(shop, { id, notes: "x" }, owner)).toMatchObject({
    message: "Cannot edit a completed purchase.",
  });
  expect(purchases.cancelPurchaseDraft(shop, id, owner).message).toBe("Cannot cancel a completed purchase.");
});

test("a purchase that cannot be paid or owed so is refused before anything is written", () => {
  const items = [{ productId: product("Soap"), quantity: 10, unitCost: 100 }];
  const careful = supplierNamed("Gupta", { creditLimit: 1500, openingBalance: 600 });
  const codes = [
    complete(draft({ supplierId: careful, items }).id),
    complete(draft({ supplierId: careful, items, paymentTerms: "CASH" }).id, {
      payments: [{ method: "UPI", amount: 1 }],
    }),
    complete(draft({ supplierId: careful, items }).id, { payments: [{ method: "UPI", amount: 5000 }] }),
    complete(draft({ supplierId: careful, items }).id, { actorRole: "STAFF_BILLER" }),
  ].map((outcome) => (outcome.success ? "" : outcome.errorCode));
  expect(codes).toEqual(["CREDIT_LIMIT_EXCEEDED", "INSUFFICIENT_CASH_PAYMENT", "EXCESS_PAYMENT", "PERMISSION_DENIED"]);
  expect(stock.getStockMovements(shop)).toEqual([]);
  expect(financialEngine.getOutboxEvents(shop)).toEqual([]);
});

test("goods that go back are worth what they cost, first against the debt and then as a credit", () => {
  const supplierId = supplierNamed("Sharma");
  const items = [{ productId: product("Soap"), quantity: 10, unitCost: 100 }];
  const { purchase } = bought({ supplierId, items, orderDiscountValue: 200, paymentTerms: "PARTIAL", paidAmount: 780 });
  const outcome = sendBack(purchase, 10);
  if (!outcome.success) throw new Error(outcome.message);
  expect(outcome.purchaseReturn).toMatchObject({ grandTotal: 980, originalPurchaseInvoiceNumber: "PUR-INV-000001" });
  expect(sendBack(purchase, 1)).toMatchObject({ success: false, message: expect.stringContaining("quantity (0)") });
  const returnId = outcome.purchaseReturn.id;
  expect(returns.finalizePurchaseReturn({ businessId: shop, returnId })).toMatchObject({
    supplierCreditRecord: { amount: 780, notes: expect.stringContaining("(Paid purchase excess)") },
  });
  const owed = () => purchases.getPurchaseDraft(shop, purchase.id)!.outstandingAmount;
  expect(owed()).toBe(0);
  expect(returns.voidPurchaseReturn(shop, returnId, owner)).toMatchObject({ success: true });
  expect([owed(), returns.listSupplierCredits(shop, supplierId)[0]!.status]).toEqual([200, "NONE"]);
});

test("a price with a zero too many leaves the cost when its goods go back, all or a part, and comes back with them", () => {
  const productId = product("Soan Papdi", { purchasePrice: 120 });
  openShelf(shop);
  const supplierId = supplierNamed("Balaji");
  const buy = (quantity: number, unitCost: number) =>
    bought({ supplierId, items: [{ productId, quantity, unitCost }] });
  const costs = () => [
    catalog.getProductById(shop, productId)!.purchasePrice,
    counter.getState(shop).stockOverrides[productId]!.buyingRate,
  ];
  buy(10, 120);
  const { purchase: slip } = buy(20, 1200);
  buy(10, 140);
  const back = [15, 5].map((quantity) => {
    const outcome = sendBack(slip, quantity);
    if (!outcome.success) throw new Error(outcome.message);
    const returnId = outcome.purchaseReturn.id;
    expect(returns.finalizePurchaseReturn({ businessId: shop, returnId })).toMatchObject({ success: true });
    return [returnId, costs()] as const;
  });
  // 10 at 120, 5 at 1200 and 10 at 140; then without the 5.
  expect(back.map(([, left]) => left)).toEqual([
    [344, 344],
    [130, 130],
  ]);
  expect(returns.voidPurchaseReturn(shop, back[1]![0], owner)).toMatchObject({ success: true });
  expect(costs()).toEqual([344, 344]);
});

test.each([
  ["as 48 where the counter counts them so", true, 72],
  ["as 4 where nobody has counted anew", false, 6],
])("four dozen go back, once their product is sold by the piece, %s", (_, hasCounter, left) => {
  const productId = product("Anda", { unitId: "unit_doz", purchasePrice: 60, sellingPrice: 84 });
  if (hasCounter) openShelf(shop);
  const items = [{ productId, quantity: 10, unitCost: 72 }];
  const { purchase } = bought({ supplierId: supplierNamed("Gupta"), items });
  changeProduct(shop, productId, { unitId: "unit_pcs", sellingPrice: 7, purchasePrice: 6 }, person);
  const outcome = sendBack(purchase, 4);
  if (!outcome.success) throw new Error(outcome.message);
  returns.finalizePurchaseReturn({ businessId: shop, returnId: outcome.purchaseReturn.id });
  expect(stock.queryInventoryProducts({ businessId: shop }).products).toMatchObject([{ currentStock: left }]);
});

test("of two lines with the same goods the one that goes back leaves the cost, and no other", () => {
  const productId = product("Haldi", { purchasePrice: 0 });
  openShelf(shop);
  const lines = [30, 90].map((unitCost) => ({ productId, quantity: 10, unitCost }));
  const { purchase } = bought({ supplierId: supplierNamed("Gupta"), items: lines });
  const outcome = sendBack({ ...purchase, items: purchase.items.slice(1) }, 10);
  if (!outcome.success) throw new Error(outcome.message);
  returns.finalizePurchaseReturn({ businessId: shop, returnId: outcome.purchaseReturn.id });
  expect(catalog.getProductById(shop, productId)).toMatchObject({ purchasePrice: 30, currentStock: 10 });
});

test.each([
  ["", 118, 50],
  ["23ABCDE1234F1Z5", 100, 75],
])(
  "tax that a shop can't reclaim is part of what its goods cost, and of no bill's rate (GSTIN %j)",
  (gstin, cost, rate) => {
    putBusinessProfile(shop, { businessId: shop, taxSettings: { gstin } } as never);
    const [atCounter, atOffice] = [product("Soap", { purchasePrice: 0 }), product("Tel", { purchasePrice: 0 })];
    counter.upsertStockItem({ id: "soap", name: "Soap", sellingRate: 150 }, shop);
    counter.linkProduct("soap", atCounter, shop);
    const costs = () => [atCounter, atOffice].map((id) => catalog.getProductById(shop, id)!.purchasePrice);
    const supplierId = supplierNamed("Gupta");
    const buy = (unitCost: number) =>
      bought({ supplierId, items: [atCounter, atOffice].map((productId) => ({ productId, quantity: 10, unitCost })) });
    buy(100);
    expect(costs()).toEqual([cost, cost]);
    expect(stock.getStockLedger(shop, atCounter)).toMatchObject([{ unitCost: cost, totalCost: 10 * cost }]);
    const { purchase } = buy(50);
    // What has become cost is no credit as well.
    expect(analyzeGst(shop, resolveReportPeriod("TODAY")).inputGst.totalInputTaxCredit).toBe(gstin ? 540 : 0);
    expect(purchases.rateBefore(shop, catalog.getProductById(shop, atCounter)!)).toBe(rate);
    const outcome = sendBack(purchase, 10);
    if (!outcome.success) throw new Error(outcome.message);
    returns.finalizePurchaseReturn({ businessId: shop, returnId: outcome.purchaseReturn.id });
    expect(costs()[0]).toBe(cost);
  },
);

test("goods that are counted in another unit by now are not proposed at the rate of the old one", () => {
  putBusinessProfile(shop, { businessId: shop, taxSettings: { gstin: "" } } as never);
  const productId = product("Biscuit", { purchasePrice: 0 });
  bought({ supplierId: supplierNamed("Gupta"), items: [{ productId, quantity: 1, unitCost: 1000 }] });
  const changed = catalog.updateProduct(shop, productId, { unitId: "unit_kg", purchasePrice: 10 }, person);
  if (!changed.success) throw new Error(changed.error);
  expect(purchases.rateBefore(shop, changed.product)).toBe(10);
});

test("tax that became part of the cost stays there once the shop has a GSTIN", () => {
  const registered = (gstin: string) => putBusinessProfile(shop, { businessId: shop, taxSettings: { gstin } } as never);
  const credit = () => analyzeGst(shop, resolveReportPeriod("TODAY")).inputGst.totalInputTaxCredit;
  const productId = product("Bulb", { purchasePrice: 0 });
  const items = [{ productId, quantity: 10, unitCost: 100 }];
  registered("");
  const { purchase } = bought({ supplierId: supplierNamed("Gupta"), items });
  registered("23ABCDE1234F1Z5");
  expect(credit()).toBe(0);
  expect(purchases.rateBefore(shop, catalog.getProductById(shop, productId)!)).toBe(100);
  expect(purchases.hasTaxInCost(shop, productId)).toBe(true);
  bought({ supplierId: purchase.supplier.supplierId, items });
  expect(credit()).toBe(180);
  const outcome = sendBack(purchase, 4);
  if (!outcome.success) throw new Error(outcome.message);
  returns.finalizePurchaseReturn({ businessId: shop, returnId: outcome.purchaseReturn.id });
  expect(credit()).toBe(180);
  expect(stock.getStockLedger(shop, productId).map(({ unitCost }) => unitCost)).toEqual([118, 100, 118]);
});

test("a backup carries purchases and returns to another business, whose numbers go on", () => {
  const supplierId = supplierNamed("Sharma");
  const { purchase } = bought({ supplierId, items: [{ productId: product("Soap"), quantity: 10, unitCost: 100 }] });
  sendBack(purchase, 4);
  const other = newId("restored");
  purchases.importPurchaseSnapshot(other, purchases.exportPurchaseSnapshot(shop));
  expect(returns.getReturnableQuantity(other, purchase.id, purchase.items[0]!.id).remainingQuantity).toBe(6);
  expect(purchases.nextPurchaseInvoiceNumber(other)).toBe("PUR-INV-000002");
  expect(purchases.exportPurchaseSnapshot("new").sequence).toBe(1000);

  // A number that somebody holds on paper is not given again by an older copy.
  const older = purchases.exportPurchaseSnapshot(other);
  expect(purchases.nextPurchaseInvoiceNumber(other)).toBe("PUR-INV-000003");
  purchases.importPurchaseSnapshot(other, older);
  expect(purchases.nextPurchaseInvoiceNumber(other)).toBe("PUR-INV-000004");
});
