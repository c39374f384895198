import { beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { writeJson } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { productOfItem } from "../account/shelf.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { KitchenInventoryEngine } from "./kitchenInventoryEngine.ts";
import { RawMaterialSupplierEngine as khata, type PurchaseEntryInput } from "./rawMaterialSupplierEngine.ts";

let shop: string;
beforeEach(() => {
  shop = newId("vendors");
});
const chicken: PurchaseEntryInput = {
  supplierName: "Raju",
  supplierMobile: "98260 41200",
  category: "Chicken Wala",
  itemName: "Chicken",
  unit: "",
  purchaseAmount: 999.5,
};
const summary = () => khata.getSupplierSummaries(shop)[0]!;
const cash = () => [
  DukanStoreEngine.getSummary(shop).netCashBalance,
  RestaurantOmniEngine.getCarriedGallaBalance(shop).carriedGallaCash,
];

test("a payment leaves both drawers, and a deleted voucher brings the money back but not its number", () => {
  const { purchase, upfrontPayment } = khata.addPurchaseEntry(shop, { ...chicken, paidNowAmount: 400 });
  expect(purchase).toMatchObject({ purchaseAmount: 1000, quantity: 1, unit: "Kg", ratePerUnit: 1000 });
  expect(upfrontPayment).toMatchObject({
    voucherNumber: "VPV-1001",
    remainingBalanceAfter: 600,
    linkedPurchaseId: purchase.id,
  });
  const kist = khata.recordSupplierPayment(shop, { supplierId: purchase.supplierId, amount: 5000 });
  expect(kist).toMatchObject({ voucherNumber: "VPV-1002", remainingBalanceAfter: 0, itemName: "Chicken" });
  expect(cash()).toEqual([-5400, -5400]);
  khata.deletePaymentEntry(shop, kist.id);
  expect(cash()).toEqual([-400, -400]);
  expect(
    khata.recordSupplierPayment(shop, { supplierId: purchase.supplierId, amount: 100, mode: "UPI" }).voucherNumber,
  ).toBe("VPV-1003");
  expect([summary().totalPaid, summary().remainingPayable, ...cash()]).toEqual([500, 500, -400, -400]);
  expect(KitchenInventoryEngine.getState(shop).materials[0]).toMatchObject({
    name: "Chicken",
    availableQty: 1,
    lastSupplierName: "Raju",
  });
});

test("a deleted vendor is gone with what was owed, but the cash paid to him stays paid", () => {
  const { purchase } = khata.addPurchaseEntry(shop, { ...chicken, paidNowAmount: 400 });
  khata.deleteSupplier(shop, purchase.supplierId);
  expect([khata.getSupplierSummaries(shop), khata.getState(shop).purchases, cash()]).toEqual([[], [], [-400, -400]]);
});

test("a bill's payment counts for its rows in order", () => {
  const { grandTotal, purchases, upfrontPayment } = khata.addMultiItemPurchaseBill(shop, {
    ...chicken,
    items: [
      { itemName: "Chicken", quantity: 5, ratePerUnit: 200 },
      { itemName: "Mutton", quantity: "5", ratePerUnit: "800" },
      { itemName: "Leg", quantity: 1, rowTotal: 0 },
      { itemName: "Keema", quantity: 1, rowTotal: 0 },
      { itemName: "", quantity: 1, ratePerUnit: 10 },
    ],
    paidNowAmount: 4500,
  });
  expect([grandTotal, purchases.length]).toEqual([5000, 4]);
  expect(upfrontPayment?.linkedPurchaseSummary).toMatch(
    /^5 Kg Chicken, 5 Kg Mutton, 1 Kg Leg \+1 more \(.*\) · Bill ₹5,000$/,
  );
  khata.recordSupplierPayment(shop, { supplierId: summary().id, amount: 200, linkedPurchaseId: purchases[1]!.id });
  const dues = khata
    .getItemLedger(shop, summary().id)
    .map(({ itemName, paid, remaining }) => [itemName, paid, remaining]);
  expect(dues.slice(0, 2)).toEqual([
    ["Chicken", 1000, 0],
    ["Mutton", 3700, 300],
  ]);

  khata.addPurchaseEntry(shop, chicken);
  for (const [quantity, unit] of [
    [500, "Gram"],
    [2, "Crate"],
  ] as const) {
    khata.addPurchaseEntry(shop, { ...chicken, quantity, unit });
  }
  expect(khata.getItemLedger(shop, summary().id)[0]?.quantity).toMatch(/^[\d.]+\.5 Kg \+ 2 Crate$/);
  khata.recordSupplierPayment(shop, { supplierId: summary().id, amount: summary().remainingPayable });
  expect(khata.getItemLedger(shop, summary().id).filter(({ remaining }) => remaining > 0)).toEqual([]);
});

test.each([
  ["the same name without a mobile", { name: " RAJU ", mobile: "" }, true],
  ["the same mobile under another name", { name: "Rajendra", mobile: "+91 98260-41200" }, true],
  ["the same name with another mobile", { name: "Raju", mobile: "9000000001" }, false],
])("%s", (_, typed, isSame) => {
  const { purchase } = khata.addPurchaseEntry(shop, chicken);
  expect(khata.addSupplier(shop, { ...typed, category: "" }).id === purchase.supplierId).toBe(isSame);
});

test("refusals change nothing", () => {
  expect(() => khata.addPurchaseEntry(shop, { ...chicken, purchaseAmount: 0.4 })).toThrow(
    "Purchase amount must be greater than zero.",
  );
  expect(() => khata.addMultiItemPurchaseBill(shop, { ...chicken, items: [{ itemName: "x", quantity: 0 }] })).toThrow(
    "Add at least one valid item with name and quantity.",
  );
  expect(() => khata.recordSupplierPayment(shop, { supplierId: "x", amount: 5 })).toThrow(
    "Supplier account not found.",
  );
  expect(khata.getState(shop)).toMatchObject({ nextVoucherNumber: 1001, suppliers: [] });
  expect(khata.addCustomCategory(shop, "chicken wala")).toHaveLength(6);
  expect(khata.addCustomCategory(shop, " Gas Wala ").at(-1)).toBe("Gas Wala");
});

test("a hole in the stored khata costs no other record", () => {
  const vendor = { id: "raju", name: "Raju", mobile: "", category: "Chicken Wala" };
  const purchases = [null, { supplierId: "raju", purchaseAmount: 300 }];
  writeJson(`zr_${shop}_raw_material_suppliers_v1`, { suppliers: [null, vendor], purchases, payments: "damaged" });
  expect(summary()).toMatchObject({ name: "Raju", remainingPayable: 300 });
});

test("what a counter buys is on its shelf, in the unit that it sells in", () => {
  const item = (name: string, unit: string) =>
    DukanStoreEngine.upsertStockItem({ name, unit, availableQty: 5, sellingRate: 46 }, shop).id;
  const sugar = item("Cheeni", "Kg");
  const soap = item("Soap", "Pc");
  const row = (itemName: string, quantity: number, unit: string) => ({ itemName, quantity, unit, ratePerUnit: 10 });
  const items = [
    row(" cheeni ", 500, "Gram"),
    row("Soap", 12, "Piece"),
    row("soap", 1, "Crate"),
    row("Oil", 1, "Litre"),
  ];
  khata.addMultiItemPurchaseBill(shop, { supplierName: "Gupta", category: "Kirana", items });
  const { stockOverrides } = DukanStoreEngine.getState(shop);
  expect([stockOverrides[sugar]?.availableQty, stockOverrides[soap]?.availableQty]).toEqual([5.5, 17]);
});

test("goods come onto the item of their unit, and a slip leaves the item that has had another name since", () => {
  const item = (unit: string, name = "GI Taar", id?: string) =>
    DukanStoreEngine.upsertStockItem({ id, name, unit, availableQty: id ? onShelf(id) : 5 }, shop).id;
  const onShelf = (id: string) => DukanStoreEngine.getState(shop).stockOverrides[id]!.availableQty;
  // Of two with one unit it is the newer: onto that came what was bought before items remembered it.
  const older = item("Metre");
  const [metres, kilos, pieces] = [item("Metre"), item("Kg"), item("Pc")] as const;
  const buy = (quantity: number, unit: string) =>
    khata.addPurchaseEntry(shop, { ...chicken, itemName: "GI Taar", quantity, unit }).purchase.id;
  const slip = buy(100, "Metre");
  buy(500, "Gram");
  expect([older, metres, kilos, pieces].map(onShelf)).toEqual([5, 105, 5.5, 5]);
  item("Metre", "GI Taar 12 gauge", metres);
  khata.deletePurchaseEntry(shop, slip);
  expect([metres, kilos, pieces].map(onShelf)).toEqual([5, 5.5, 5]);
});

test("what a counter buys costs the average of old and new, and again the old one when the entry was a mistake", () => {
  const stock = (name: string, buyingRate: number) =>
    DukanStoreEngine.upsertStockItem({ name, unit: "Kg", availableQty: 10, buyingRate, sellingRate: 600 }, shop).id;
  const [kaju, badam] = [stock("Kaju", 350), stock("Badam", 0)];
  const costs = () => [kaju, badam].map((id) => DukanStoreEngine.getState(shop).stockOverrides[id]?.buyingRate);
  const buy = (itemName: string) =>
    khata.addPurchaseEntry(shop, { ...chicken, itemName, unit: "Gram", quantity: 5000, purchaseAmount: 2200 }).purchase;
  const { id } = buy("Kaju");
  buy("Badam");
  // 10 × 350 + 2200 make 15 Kg at 380; what the old Badam had cost, nobody knows.
  expect(costs()).toEqual([380, 440]);
  khata.deletePurchaseEntry(shop, id);
  expect(costs()).toEqual([350, 440]);
});

test("a purchase typed with a zero too many and anew leaves what was sold in between off the shelf", () => {
  const { id } = DukanStoreEngine.upsertStockItem({ name: "Paneer", unit: "Kg", availableQty: 5 }, shop);
  const buy = (quantity: number) =>
    khata.addPurchaseEntry(shop, { ...chicken, itemName: "Paneer", unit: "Kg", quantity }).purchase.id;
  const sell = (quantity: number) => DukanStoreEngine.adjustStockItem(paneer(), -quantity, shop);
  const paneer = () => DukanStoreEngine.getState(shop).stockOverrides[id]!;
  const slip = buy(500);
  sell(10);
  khata.deletePurchaseEntry(shop, slip);
  expect(paneer().availableQty).toBe(0);
  buy(50);
  expect(paneer().availableQty).toBe(45);
  // Anew as two lots, and one of them was a slip, too.
  const other = buy(500);
  sell(60);
  khata.deletePurchaseEntry(shop, other);
  khata.deletePurchaseEntry(shop, buy(7));
  buy(10);
  buy(40);
  expect(paneer().availableQty).toBe(35);
  // Goods of another day were really there, whatever the books knew of them.
  const old = buy(50);
  setClock(Date.now() + 864e5);
  sell(70);
  khata.deletePurchaseEntry(shop, old);
  buy(20);
  expect(paneer().availableQty).toBe(20);
  setClock();
});

test("a count in the back office ends what was noted of a deleted purchase", () => {
  const item = DukanStoreEngine.upsertStockItem({ name: "Paneer", unit: "Kg", availableQty: 5 }, shop);
  const productId = productOfItem(shop, item, { id: "u1", name: "Asha" });
  const paneer = () => DukanStoreEngine.getState(shop).stockOverrides[item.id]!;
  const buy = (quantity: number) =>
    khata.addPurchaseEntry(shop, { ...chicken, itemName: "Paneer", unit: "Kg", quantity }).purchase.id;
  const slip = buy(500);
  DukanStoreEngine.adjustStockItem(paneer(), -10, shop);
  khata.deletePurchaseEntry(shop, slip);
  const count = {
    productId,
    productName: "Paneer",
    quantity: 45,
    adjustmentType: "INCREASE",
    reason: "Count",
  } as const;
  const by = { createdByUserId: "u1", createdByUserName: "Asha" };
  inventoryEngine.createStockAdjustment({ businessId: shop, ...count, ...by } as never);
  expect(paneer().availableQty).toBe(45);
  buy(20);
  expect(paneer().availableQty).toBe(65);
});

test("a purchase says what has no place on the shelf, and whose number it is", () => {
  const sugar = { id: "sugar", name: "Cheeni", category: "Kirana", unit: "Kg", buyingRate: 40, sellingRate: 45 };
  DukanStoreEngine.upsertStockItem({ ...sugar, availableQty: 10, minStockLevel: 1 }, shop);
  const { notOnShelf } = khata.addMultiItemPurchaseBill(shop, {
    ...chicken,
    items: [
      { itemName: " cheeni", quantity: 500, unit: "Gram", ratePerUnit: 0.04 },
      { itemName: "Haldi", quantity: 1, unit: "Kg", ratePerUnit: 200 },
    ],
  });
  expect([notOnShelf, DukanStoreEngine.getState(shop).stockOverrides.sugar?.availableQty]).toEqual([["Haldi"], 10.5]);
  expect(khata.mobileOfAnother(shop, "raju ", "9826041200")).toBeUndefined();
  expect(khata.mobileOfAnother(shop, "Gupta", "+91 98260 41200")).toContain("Raju ka number hai, Gupta ka nahi");
  // A number that only fills the field is nobody's.
  const noMobile = { mobile: "0000000000", category: "" };
  const ids = ["Sonu", "Monu", "Raju", "sonu"].map((name) => khata.addSupplier(shop, { name, ...noMobile }).id);
  expect([new Set(ids).size, ids[3]]).toEqual([3, ids[0]]);
  expect(khata.mobileOfAnother(shop, "Gupta", "0000000000")).toBeUndefined();
});

test("a new price is no count: what was sold of a deleted purchase stays noted", () => {
  const rice = { name: "Chawal", unit: "Kg", availableQty: 0, sellingRate: 50 };
  const item = DukanStoreEngine.upsertStockItem(rice, shop);
  const now = () => DukanStoreEngine.getState(shop).stockOverrides[item.id]!;
  const buy = (quantity: number) =>
    khata.addPurchaseEntry(shop, { ...chicken, itemName: "Chawal", quantity, unit: "Kg" }).purchase.id;
  const slip = buy(1000);
  DukanStoreEngine.adjustStockItem(now(), -57, shop);
  khata.deletePurchaseEntry(shop, slip);
  DukanStoreEngine.upsertStockItem({ ...now(), sellingRate: 55 }, shop);
  buy(100);
  expect(now().availableQty).toBe(43);
});
