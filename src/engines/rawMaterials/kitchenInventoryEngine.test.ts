/*
 * Runs the kitchen register through its public calls and checks the stock, vendor balances and
 * counts that come back. Deliveries go in through buy or the vendor khata, and the results are
 * read from the returned records or from the state. Steps within a test build on earlier ones, so
 * their order matters.
 */
import { beforeEach, expect, test } from "vitest";
import { newId } from "../../shared/ids.ts";
import { OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { KitchenInventoryEngine as kitchen, type RawMaterialPurchaseInput } from "./kitchenInventoryEngine.ts";

let shop: string;
beforeEach(() => {
  // A fresh id gives each test its own empty register, so nothing has to be cleared in between.
  shop = newId("kitchen");
});
const stock = () =>
  kitchen
    .getState(shop)
    .materials.map(({ name, availableQty, unit, lastRate }) => [name, availableQty, unit, lastRate]);
/**
 * By default 2 kg at 300, a cost of 600. The empty supplier name keeps it off any vendor's ledger.
 */
const buy = (more: Partial<RawMaterialPurchaseInput>) =>
  kitchen.recordRawMaterialPurchase(shop, {
    materialName: "Jeera",
    unit: "kg",
    quantity: 2,
    rate: 300,
    supplierName: "",
    ...more,
  });

// 500 g at 0.4 a gram joins the 2 kg as 0.5 kg at 400 a kilo. The Lot and the nameless item are
// left out, hence 3.
test("weights meet in the unit a material is kept in; packets never add to litres, nor opening dues to stock", () => {
  buy({});
  expect(
    kitchen.addStockFromSupplierPurchase(
      shop,
      [
        { itemName: "jeera", quantity: 500, unit: "g", ratePerUnit: 0.4 },
        { itemName: "Oil", quantity: 10, unit: "ltr", ratePerUnit: 150 },
        { itemName: "Oil", quantity: 3, unit: "packet", ratePerUnit: 40 },
        { itemName: "Purana baaki", quantity: 1, unit: "Lot", ratePerUnit: 50_000 },
        { itemName: " ", quantity: 1 },
      ],
      "Gupta",
    ),
  ).toBe(3);
  expect(stock()).toEqual([
    ["Oil", 3, "Packet", 40],
    ["Oil", 10, "Litre", 150],
    ["Jeera", 2.5, "kg", 400],
  ]);
  expect(kitchen.addStockFromSupplierPurchase(shop, [{ itemName: "", quantity: 5 }])).toBe(0);
});

test("a purchase keeps the vendor's ledger: what was paid counts, and a part on credit stays due", () => {
  const first = buy({
    supplierName: "Gupta",
    supplierPhone: "98260 41200",
    paidAmount: 900,
    paymentMode: "CASH",
    masalaName: "Bhuna",
  });
  // The 900 offered is cut to the cost of 600, so nothing is overpaid.
  expect([first.purchase.paidAmount, first.purchase.balanceDue]).toEqual([600, 0]);
  // The other mobile still leads to the same vendor by name. Two bills of 600 make 1200; 600 and
  // 100 paid leave 500 due.
  const second = buy({ supplierName: "gupta", supplierPhone: "9000011111", paidAmount: 100, materialName: "Chicken" });
  expect(second.supplier).toMatchObject({
    id: first.supplier!.id,
    totalPurchased: 1200,
    totalPaid: 700,
    remainingBalance: 500,
  });
  // The second purchase named no payment mode, so its 100 counts in the totals without a payment
  // entry.
  expect(kitchen.getState(shop).supplierPayments.map(({ note }) => note)).toEqual(["Paid on purchase (Jeera - Bhuna)"]);
  // Paying 800 against 500 due stops the balance at 0, while totalPaid takes the full amount: 700
  // + 800 = 1500.
  kitchen.recordSupplierPayment(shop, { supplierId: first.supplier!.id, amount: "800", paymentMode: "UPI" });
  expect(kitchen.getState(shop).suppliers[0]).toMatchObject({ remainingBalance: 0, totalPaid: 1500 });
  expect(OfflineSyncEngine.getSnapshot().queue.at(-1)?.label).toBe("Paid Supplier Gupta ₹800 via UPI");
  expect(() =>
    kitchen.recordSupplierPurchaseEntry(shop, { supplierId: "x", items: "", quantity: "", billAmount: 1 }),
  ).toThrow("Supplier not found.");
});

test("usage never takes more than there is, and only changed rates are counted", () => {
  const { material } = buy({ quantity: 0.5 });
  expect(kitchen.adjustRawMaterialStock(shop, material.id, -1)?.availableQty).toBe(0);
  expect(kitchen.adjustRawMaterialStock(shop, "none", 1)).toBeNull();
  expect(
    kitchen.bulkUpdateDailyRates(shop, [
      { materialId: material.id, lastRate: "310.5" },
      { materialId: "none", lastRate: 1 },
    ]),
  ).toBe(1);
  // The rate already stands at 310.5, so nothing counts as changed.
  expect(kitchen.bulkUpdateDailyRates(shop, [{ materialId: material.id, lastRate: 310.5 }])).toBe(0);
});

test("a vendor is one by mobile or name, and takes the mobile that was missing", () => {
  const vendor = kitchen.addSupplier(shop, { name: " Raju  Sabji ", phone: "" });
  expect(kitchen.addSupplier(shop, { name: "raju sabji", phone: "98260 41200" })).toMatchObject({
    id: vendor.id,
    phone: "98260 41200",
  });
  // Here the name differs and the mobile, written with its country code, finds the vendor.
  expect(kitchen.addSupplier(shop, { name: "Rajendra", phone: "+919826041200" }).id).toBe(vendor.id);
  expect(() => kitchen.addSupplier(shop, { name: " ", phone: "" })).toThrow("Supplier name is required.");
});
