import { expect, it } from "vitest";
import { KitchenInventoryEngine } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import type { MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import { customMaterial, findMaterials, newPurchase, type PurchaseFields, purchaseOf } from "./materials.ts";
import { dishRates, materialRates } from "./rates.ts";
import { vendorLedger, vendorTotals } from "./vendors.ts";

it("books what was typed: paid in full, in part or on credit", () => {
  const cases: [typed: Partial<PurchaseFields>, paid: number, due: number][] = [
    [{ mode: "CASH" }, 650, 0],
    [{ mode: "CREDIT", paid: "400" }, 0, 650],
    [{ mode: "UPI", paid: "400" }, 400, 250],
    [{ mode: "UPI", paid: "900" }, 650, 0],
  ];
  cases.forEach(([typed, paid, due], at) => {
    const shop = `kitchen_${at}`;
    KitchenInventoryEngine.recordRawMaterialPurchase(shop, purchaseOf({ ...newPurchase(), ...typed })!);
    const kitchen = KitchenInventoryEngine.getState(shop);
    expect(vendorTotals(kitchen), JSON.stringify(typed)).toEqual({ purchased: 650, paid, due });
    expect(vendorLedger(kitchen, kitchen.suppliers[0]!.id)).toHaveLength(paid > 0 ? 2 : 1);
  });
});

it("keeps a masala's name with masala only, and needs a name and a quantity", () => {
  const purchase = (typed: Partial<PurchaseFields>) => purchaseOf({ ...newPurchase(), masalaName: "Garam", ...typed });
  expect(purchase({ material: "Masale" })).toMatchObject({ masalaName: "Garam", supplierName: "Local Mandi Vendor" });
  expect(purchase({ material: "Rice" })).not.toHaveProperty("masalaName");
  expect(purchase({ material: customMaterial, customName: " " })).toBeUndefined();
  expect(purchase({ quantity: "0" })).toBeUndefined();

  const shop = "kitchen_search";
  KitchenInventoryEngine.recordRawMaterialPurchase(shop, purchase({ material: "Masale", vendorName: "Gupta" })!);
  const { materials } = KitchenInventoryEngine.getState(shop);
  for (const text of ["masal", "GARAM", " gupta "]) expect(findMaterials(materials, text), text).toHaveLength(1);
  expect(findMaterials(materials, "rice")).toHaveLength(0);
});

it("changes the rates that were typed and no other; an emptied field keeps the old one", () => {
  const dish = { fullPrice: 200, halfPrice: 120, supportsHalf: true, fullMakingCost: 80, makingCost: 80 } as MenuDish;
  const rates = { fullPrice: 200, halfPrice: 120, fullMakingCost: 80, makingCost: 80 };
  expect(dishRates(dish, { full: "", half: " ", cost: "" })).toBeUndefined();
  expect(dishRates(dish, { full: "200" })).toBeUndefined();
  expect(dishRates(dish, { full: "", half: "130" })).toEqual({ ...rates, halfPrice: 130 });
  expect(dishRates(dish, { cost: "90" })).toEqual({ ...rates, fullMakingCost: 90, makingCost: 90 });
  expect(dishRates({ ...dish, supportsHalf: false }, { half: "1" })).toBeUndefined();
  expect(materialRates({ rice: "68.5", oil: "" })).toEqual([{ materialId: "rice", lastRate: "68.5" }]);
});
