/*
 * Runs purchases and payments through the real kitchen engine and the back office money, then
 * compares vendor totals, ledger and drawer with worked sums. Tests that store something use a
 * shop id of their own, so one test's entries don't count in another's totals. The last test and
 * most of the masala test need no shop, as they check plain functions on typed fields.
 */
import { expect, it } from "vitest";
import { backOfficeMoney } from "../../../engines/account/money.ts";
import { KitchenInventoryEngine } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { buyForKitchen, payKitchenVendor } from "../../../engines/rawMaterials/kitchenMoney.ts";
import { sumOf } from "../../../shared/money.ts";
import type { MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import { customMaterial, findMaterials, newPurchase, type PurchaseFields, purchaseOf } from "./materials.ts";
import { dishRates, materialRates } from "./rates.ts";
import { vendorLedger, vendorTotals } from "./vendors.ts";

it("books what was typed: paid in full, in part or on credit", () => {
  // A new purchase starts at 10 kg for 65, so the total is 650 in each case. The first leaves paid
  // at "0", which counts as the whole total; credit ignores the typed 400; 900 is capped at 650.
  const cases: [typed: Partial<PurchaseFields>, paid: number, due: number][] = [
    [{ mode: "CASH" }, 650, 0],
    [{ mode: "CREDIT", paid: "400" }, 0, 650],
    [{ mode: "UPI", paid: "400" }, 400, 250],
    [{ mode: "UPI", paid: "900" }, 650, 0],
  ];
  // The money check below writes 0 - paid because toBe tells -0 from 0, and -paid would be -0 in
  // the credit case.
  cases.forEach(([typed, paid, due], at) => {
    const shop = `kitchen_${at}`;
    buyForKitchen(shop, purchaseOf({ ...newPurchase(), ...typed })!);
    // What was paid is gone from the drawer or the bank.
    expect(sumOf(backOfficeMoney(shop), ({ amount }) => amount)).toBe(0 - paid);
    const kitchen = KitchenInventoryEngine.getState(shop);
    expect(vendorTotals(kitchen), JSON.stringify(typed)).toEqual({ purchased: 650, paid, due });
    // The purchase is one entry and the money paid with it a second; on credit there is no payment
    // to list.
    expect(vendorLedger(kitchen, kitchen.suppliers[0]!.id)).toHaveLength(paid > 0 ? 2 : 1);
  });
});

it("takes a vendor's instalment out of the drawer", () => {
  const shop = "kitchen_instalment";
  const { id: supplierId } = KitchenInventoryEngine.addSupplier(shop, { name: "Gupta", phone: "" });
  // Recording the bill alone moves no money: the last check of this test finds a single money
  // entry, the instalment of 300, and 900 - 300 leaves 600 due.
  KitchenInventoryEngine.recordSupplierPurchaseEntry(shop, { supplierId, items: "", quantity: "", billAmount: 900 });
  payKitchenVendor(shop, { supplierId, amount: 300, paymentMode: "CASH" });
  expect(vendorTotals(KitchenInventoryEngine.getState(shop)).due).toBe(600);
  expect(backOfficeMoney(shop)).toMatchObject([{ purse: "CASH", amount: -300, purpose: "PURCHASE" }]);
});

it("keeps a masala's name with masala only, and needs a name and a quantity", () => {
  // The masala name is filled in for each call, so its absence from the rice purchase comes from
  // purchaseOf and not from an empty field.
  const purchase = (typed: Partial<PurchaseFields>) => purchaseOf({ ...newPurchase(), masalaName: "Garam", ...typed });
  expect(purchase({ material: "Masale" })).toMatchObject({ masalaName: "Garam", supplierName: "Local Mandi Vendor" });
  expect(purchase({ material: "Rice" })).not.toHaveProperty("masalaName");
  expect(purchase({ material: customMaterial, customName: " " })).toBeUndefined();
  expect(purchase({ quantity: "0" })).toBeUndefined();

  const shop = "kitchen_search";
  KitchenInventoryEngine.recordRawMaterialPurchase(shop, purchase({ material: "Masale", vendorName: "Gupta" })!);
  const { materials } = KitchenInventoryEngine.getState(shop);
  // Each text hits another field: the material's name, the masala's name and the last vendor's
  // name, the latter with blanks to trim.
  for (const text of ["masal", "GARAM", " gupta "]) expect(findMaterials(materials, text), text).toHaveLength(1);
  expect(findMaterials(materials, "rice")).toHaveLength(0);
});

it("changes the rates that were typed and no other; an emptied field keeps the old one", () => {
  const dish = { fullPrice: 200, halfPrice: 120, supportsHalf: true, fullMakingCost: 80, makingCost: 80 } as MenuDish;
  const rates = { fullPrice: 200, halfPrice: 120, fullMakingCost: 80, makingCost: 80 };
  // Empty and blank fields fall back to the old rates, so nothing differs and there is nothing to
  // save.
  expect(dishRates(dish, { full: "", half: " ", cost: "" })).toBeUndefined();
  expect(dishRates(dish, { full: "200" })).toBeUndefined();
  expect(dishRates(dish, { full: "", half: "130" })).toEqual({ ...rates, halfPrice: 130 });
  expect(dishRates(dish, { cost: "90" })).toEqual({ ...rates, fullMakingCost: 90, makingCost: 90 });
  expect(dishRates({ ...dish, supportsHalf: false }, { half: "1" })).toBeUndefined();
  // The rate is passed on as the typed text, not as a number.
  expect(materialRates({ rice: "68.5", oil: "" })).toEqual([{ materialId: "rice", lastRate: "68.5" }]);
});
