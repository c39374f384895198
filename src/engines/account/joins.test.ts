import { expect, test } from "vitest";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine as catalog, type ProductInput } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { RawMaterialSupplierEngine as vendorKhata } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { answerJoins, joinsToTell } from "./joins.ts";
import { debtors } from "./people.ts";
import { changeCounterItem, changeProduct, filePrice, onShelf, openShelf, sayPackSize } from "./shelf.ts";

const owner = { id: "u1", name: "Asha", role: "OWNER" };

/** Puts it among the products, and answers its id there. */
function file(shop: string, goods: Omit<ProductInput, "taxConfig">): string {
  const made = catalog.createProduct(shop, { ...goods, taxConfig: { taxType: "TAX_EXEMPT" } }, owner);
  if (!made.success) throw new Error(made.error);
  return made.product.id;
}

test("who only shares a name is shown once, and stays two if the owner says so", () => {
  const shop = "account-joins";
  counter.joinBooks(shop);
  const owes = (customerName: string, customerPhone: string, udhaarAmount: number) =>
    counter.addQuickBill(
      {
        customerName,
        customerPhone,
        items: [],
        subTotal: udhaarAmount,
        gstTotal: 0,
        grandTotal: udhaarAmount,
        isGstBill: false,
        paymentMode: "UDHAAR",
        cashPaid: 0,
        upiPaid: 0,
        udhaarAmount,
      },
      shop,
    );
  owes("Ramesh", "", 100);
  owes("Meena", "9826012346", 40);
  const opening = { openingBalance: 50, openingBalanceType: "RECEIVABLE" } as const;
  for (const [name, mobile] of [
    ["Ramesh", "9826012345"],
    ["Meena", "9826012346"],
  ] as const) {
    expect(customerEngine.createCustomer(shop, owner, { name, mobile, ...opening }).success).toBe(true);
  }
  counter.upsertStockItem({ id: "soap", name: "Soap", sellingRate: 10, availableQty: 7 }, shop);
  const soap = catalog.createProduct(
    shop,
    { name: "Soap", categoryId: "c", unitId: "unit_pcs", sellingPrice: 60, taxConfig: { taxType: "TAX_EXEMPT" } },
    owner,
  );
  if (!soap.success) throw new Error(soap.error);
  openShelf(shop);
  const dues = () =>
    debtors(shop)
      .map(({ name, due }) => `${name} ${due}`)
      .sort();
  expect(dues()).toEqual(["Meena 90", "Ramesh 150"]);
  expect(onShelf(shop, soap.product.id)).toBe(7);

  const joins = joinsToTell(shop)!;
  expect(joins.byName.map(({ kind, name }) => [kind, name])).toEqual([
    ["PERSON", "Ramesh"],
    ["PRODUCT", "Soap"],
  ]);
  answerJoins(shop, joins, new Set(joins.byName.map(({ key }) => key)));
  expect(joinsToTell(shop)).toBeUndefined();
  expect(dues()).toEqual(["Meena 90", "Ramesh 100", "Ramesh 50"]);
  expect(onShelf(shop, soap.product.id)).toBe(0);
  expect(counter.getState(shop).stockOverrides.soap).toMatchObject({ availableQty: 7, sellingRate: 10 });
});

test("a pack that nobody can convert waits, is asked once with what it cost, and is known from then on", () => {
  const shop = "account-packs";
  const item = () => counter.getState(shop).stockOverrides.maggi!;
  counter.upsertStockItem(
    { id: "maggi", name: "Maggi", unit: "Pc", buyingRate: 12, sellingRate: 14, availableQty: 5 },
    shop,
  );
  const twoBoxes = { id: "p1", quantity: 2, unit: "Box", sum: 480 };
  expect(counter.receiveGoods("maggi", twoBoxes, shop)).toBe(false);
  expect(item()).toMatchObject({ availableQty: 5, buyingRate: 12, waiting: { box: 2 } });
  counter.receiveGoods("maggi", { id: "p2", quantity: 10, unit: "Pc", sum: 200 }, shop);
  sayPackSize(shop, item(), "Box", 24);
  // 5 at 12, 48 for 480 and 10 for 200.
  expect(item()).toMatchObject({ availableQty: 63, buyingRate: 11.75 });
  expect(item().waiting).toBeUndefined();
  expect(counter.returnGoods("maggi", { ...twoBoxes, unit: "box" }, shop)).toBe(true);
  expect(item()).toMatchObject({ availableQty: 15, buyingRate: 17.33 });
});

test("a cost that older books have mixed of dozens and pieces is worked out anew from what was bought", () => {
  const shop = "account-mixed-eggs";
  const goods = { name: "Anda", categoryId: "c", unitId: "unit_pcs", purchasePrice: 10.05, sellingPrice: 7 };
  const id = file(shop, goods);
  const bought = { supplierName: "Ravi", category: "Kirana", itemName: "anda", quantity: 10, unit: "Dozen" };
  vendorKhata.addPurchaseEntry(shop, { ...bought, purchaseAmount: 600 });
  counter.upsertStockItem({ id: "egg", name: "Anda", unit: "Dozen", buyingRate: 10.05, sellingRate: 84 }, shop);
  counter.linkProduct("egg", id, shop);
  openShelf(shop);
  const costs = () => [
    counter.getState(shop).stockOverrides.egg!.buyingRate,
    catalog.getProductById(shop, id)!.purchasePrice,
  ];
  expect(costs()).toEqual([60, 5]);

  // A window that still has the older page mixes them again, also when this one has bought meanwhile.
  counter.receiveGoods("egg", { id: "p2", quantity: 10, unit: "Dozen", sum: 600 }, shop);
  allOrNothing(() => {
    counter.upsertStockItem({ ...counter.getState(shop).stockOverrides.egg!, buyingRate: 12.59 }, shop);
    catalog.setProductStocks(shop, new Map([[id, { purchasePrice: 12.59 }]]));
  });
  openShelf(shop);
  expect(costs()).toEqual([60, 5]);
});

test.each([
  ["what the vendor's khata told", 72],
  ["what a purchase bill told", 6],
])("a dozen eggs cost what they did in older books, which had one figure for dozen and piece: %s", (_, cost) => {
  const shop = `account-eggs-${cost}`;
  const goods = { name: "Anda", categoryId: "c", unitId: "unit_pcs", purchasePrice: cost, sellingPrice: 7 };
  const id = file(shop, goods);
  counter.upsertStockItem({ id: "egg", name: "Anda", unit: "Dozen", buyingRate: cost, sellingRate: 84 }, shop);
  counter.linkProduct("egg", id, shop);
  openShelf(shop);
  expect(counter.getState(shop).stockOverrides.egg!.buyingRate).toBe(72);
  expect(catalog.getProductById(shop, id)!.purchasePrice).toBe(6);
});

test("a price changed among the products or at the counter holds at both, each by its own unit", () => {
  const shop = "account-prices";
  const goods = { name: "Anda", categoryId: "c", unitId: "unit_pcs", purchasePrice: 5, sellingPrice: 7 };
  const id = file(shop, goods);
  counter.upsertStockItem({ id: "egg", name: "Anda", unit: "Dozen", buyingRate: 60, sellingRate: 80 }, shop);
  counter.linkProduct("egg", id, shop);
  const prices = () => [counter.getState(shop).stockOverrides.egg!.sellingRate, catalog.getProductById(shop, id)!.mrp];

  // What nobody changes stays, also where the two differ.
  changeProduct(shop, id, { ...goods, purchasePrice: 5.5 }, owner);
  expect(prices()).toEqual([80, 7]);
  changeProduct(shop, id, { sellingPrice: 7.5, mrp: 7.5 }, owner);
  expect(prices()).toEqual([90, 7.5]);
  counter.upsertStockItem({ ...counter.getState(shop).stockOverrides.egg!, sellingRate: 96 }, shop);
  filePrice(shop, "egg");
  expect(prices()).toEqual([96, 8]);
  expect(catalog.getProductById(shop, id)!.sellingPrice).toBe(8);
  // ₹8 was never for one of them.
  changeProduct(shop, id, { unitId: "unit_doz", sellingPrice: 8 }, owner);
  expect(prices()).toEqual([8, 8]);
});

test("a price per kilo holds to the paisa where the counter sells by the gram", () => {
  const shop = "account-grams";
  const goods = { name: "Haldi", categoryId: "c", unitId: "unit_kg", purchasePrice: 30, sellingPrice: 40 };
  const id = file(shop, goods);
  counter.upsertStockItem({ id: "haldi", name: "Haldi", unit: "Gram", buyingRate: 0.03, sellingRate: 0.04 }, shop);
  counter.linkProduct("haldi", id, shop);
  changeProduct(shop, id, { sellingPrice: 1045.5 }, owner);
  expect(counter.getState(shop).stockOverrides.haldi!.sellingRate).toBe(1.0455);
  filePrice(shop, "haldi");
  expect(catalog.getProductById(shop, id)!.sellingPrice).toBe(1045.5);
});

test.each([
  ["unit_kg", "KG"],
  ["unit_doz", "DOZEN"],
])("a unit corrected among the products is corrected at the counter, and its figures stand: %s", (unitId, unit) => {
  const shop = `account-${unitId}`;
  const goods = { name: "Cheeni", categoryId: "c", unitId: "unit_pcs", purchasePrice: 38, sellingPrice: 45 };
  const id = file(shop, goods);
  openShelf(shop);
  const come = (quantity: number) =>
    inventoryEngine.createStockAdjustment({
      businessId: shop,
      productId: id,
      productName: "Cheeni",
      productSku: "",
      quantity,
      unitCost: 0,
      adjustmentType: "INCREASE",
      reason: "OTHER",
      notes: "",
      createdByUserId: "u1",
      createdByUserName: "Asha",
    });
  come(50);
  changeProduct(shop, id, { unitId, sellingPrice: 46 }, owner);
  come(10);
  const item = counter.getState(shop).stockOverrides[id];
  expect(item).toMatchObject({ unit, availableQty: 60, sellingRate: 46, buyingRate: 38 });
  expect(catalog.getProductById(shop, id)).toMatchObject({ purchasePrice: 38, sellingPrice: 46 });
});

type Change = (shop: string, id: string) => void;
test.each<[string, Change]>([
  [
    "among the products",
    (shop, id) => changeProduct(shop, id, { unitId: "unit_pcs", sellingPrice: 7.5, purchasePrice: 66, mrp: 84 }, owner),
  ],
  [
    "at the counter",
    (shop, id) => {
      const item = counter.getState(shop).stockOverrides[id]!;
      changeCounterItem(shop, item, { ...item, unit: "Pc", sellingRate: 7.5 });
    },
  ],
])("eggs that are sold by the piece from now on are as many as before, and cost as much, %s", (where, change) => {
  const shop = `account-converted ${where}`;
  const id = file(shop, { name: "Anda", categoryId: "c", unitId: "unit_doz", purchasePrice: 60, sellingPrice: 84 });
  openShelf(shop);
  counter.adjustStockItem(counter.getState(shop).stockOverrides[id]!, 10, shop);
  const bought = { supplierName: "Ravi", category: "Kirana", itemName: "Anda", quantity: 10, unit: "Dozen" };
  const { purchase } = vendorKhata.addPurchaseEntry(shop, { ...bought, purchaseAmount: 720 });
  const items = [{ id, name: "Anda", unit: "DOZEN", price: 84, quantity: 2 }];
  const sums = { subTotal: 168, gstTotal: 0, grandTotal: 168, cashPaid: 168, upiPaid: 0, udhaarAmount: 0 };
  const bill = counter.addQuickBill(
    { customerName: "", items, ...sums, isGstBill: false, paymentMode: "CASH" } as never,
    shop,
  );
  change(shop, id);
  const shelf = () => counter.getState(shop).stockOverrides[id];
  expect(shelf()).toMatchObject({ availableQty: 216, sellingRate: 7.5, buyingRate: 5.5 });
  expect(onShelf(shop, id)).toBe(where === "at the counter" ? 18 : 216);
  const { sellingPrice, mrp } = catalog.getProductById(shop, id)!;
  expect(mrp).toBe(sellingPrice);
  // Older papers go on to speak of dozens.
  counter.voidQuickBill(bill.id, "Wapas", "Asha", shop);
  vendorKhata.deletePurchaseEntry(shop, purchase.id);
  expect(shelf()).toMatchObject({ availableQty: 120, buyingRate: 5 });
});

test.each([
  [60, 5, 30],
  [60, 20, 2.5],
  [0, 5, 30],
  [0, 12, 30],
  [0, 2.4, 30],
  [0, 35, 2.5],
])("dozens at ₹%s that sell by the piece at ₹%s from now on stay dozens, with ₹%s as cost", (price, piece, cost) => {
  const shop = `account-by-the-piece-${price}-${piece}`;
  const id = file(shop, { name: "Button", categoryId: "c", unitId: "unit_pcs", purchasePrice: 2.5, sellingPrice: 5 });
  const dozens = {
    name: "Button",
    unit: "Dozen",
    buyingRate: 30,
    sellingRate: price,
    availableQty: 4,
    minStockLevel: 1,
  };
  const shown = counter.upsertStockItem({ ...dozens, id: "button" }, shop);
  openShelf(shop);
  const form = { name: "Button", category: shown.category, buyingRate: cost };
  changeCounterItem(shop, shown, { ...form, unit: "Pc", sellingRate: piece });
  const item = counter.getState(shop).stockOverrides.button!;
  expect(item).toMatchObject({ unit: "Pc", availableQty: 48, minStockLevel: 12, buyingRate: 2.5, sellingRate: piece });
  expect(catalog.getProductById(shop, id)).toMatchObject({ purchasePrice: 2.5, sellingPrice: piece });
  // The unit alone was only wrong.
  changeCounterItem(shop, item, { ...form, buyingRate: 2.5, unit: "Dozen", sellingRate: piece });
  expect(counter.getState(shop).stockOverrides.button).toMatchObject({ availableQty: 48, sellingRate: piece });
});

test.each([
  ["Dozen", 60, 30, "Pc", 5, 32, 48, 2.67],
  ["Dozen", 60, 30, "Pc", 15, 32, 48, 2.67],
  ["Dozen", 60, 30, "Pc", 6, 2.75, 48, 2.75],
  ["Dozen", 60, 30, "Pc", 90, 45, 4, 45],
  ["Dozen", 5, 30, "Pc", 5.5, 2.5, 4, 2.5],
  ["Pc", 5, 4, "Dozen", 60, 4.5, 1 / 3, 54],
  ["Quintal", 2500, 2200, "Kg", 28, 2400, 400, 24],
  ["Litre", 120, 100, "ml", 0.13, 0.11, 4000, 0.11],
  ["Metre", 100, 80, "Ft", 45, 30, 13.123, 30],
])("four %s at ₹%s that cost ₹%s each, and are priced by the %s at ₹%s and a cost of ₹%s", (...of) => {
  const [unit, price, cost, next, nextPrice, nextCost, count, costs] = of;
  const shop = `account-repriced-${of.join("-")}`;
  const goods = { unit, sellingRate: price, buyingRate: cost };
  const shown = counter.upsertStockItem({ ...goods, id: "a", name: "A", availableQty: 4 }, shop);
  const item = changeCounterItem(shop, shown, { ...shown, unit: next, sellingRate: nextPrice, buyingRate: nextCost });
  expect([item.availableQty, item.buyingRate]).toEqual([expect.closeTo(count, 2), expect.closeTo(costs, 2)]);
});

test.each([
  ["unit_gm", "Gram"],
  ["unit_pcs", "Pc"],
])("goods whose unit was only wrong leave the shelf and the cost as they came (%s)", (unitId, unit) => {
  const shop = `account-wrong-${unitId}`;
  const id = file(shop, { name: "Cheeni", categoryId: "c", unitId, purchasePrice: 40, sellingPrice: 45 });
  openShelf(shop);
  const bought = { supplierName: "Ravi", category: "Kirana", itemName: "Cheeni", unit };
  vendorKhata.addPurchaseEntry(shop, { ...bought, quantity: 20, purchaseAmount: 800 });
  const { purchase } = vendorKhata.addPurchaseEntry(shop, { ...bought, quantity: 10, purchaseAmount: 550 });
  changeProduct(shop, id, { unitId: "unit_kg" }, owner);
  vendorKhata.deletePurchaseEntry(shop, purchase.id);
  expect(counter.getState(shop).stockOverrides[id]).toMatchObject({ unit: "KG", availableQty: 20, buyingRate: 40 });
});

test("a deleted purchase of pieces asks how many a box holds, once their item is sold by the box", () => {
  const shop = "account-by-the-box";
  const shown = counter.upsertStockItem({ id: "maggi", name: "Maggi", unit: "Pc", sellingRate: 10 }, shop);
  const bought = { supplierName: "Ravi", category: "Kirana", itemName: "Maggi", quantity: 24, unit: "Pc" };
  const { purchase } = vendorKhata.addPurchaseEntry(shop, { ...bought, purchaseAmount: 192 });
  changeCounterItem(shop, shown, { ...shown, unit: "Box", sellingRate: 115, buyingRate: 96 });
  counter.upsertStockItem({ ...counter.getState(shop).stockOverrides.maggi!, availableQty: 5 }, shop);
  vendorKhata.deletePurchaseEntry(shop, purchase.id);
  sayPackSize(shop, counter.getState(shop).stockOverrides.maggi!, "Pc", 1 / 12);
  expect(counter.getState(shop).stockOverrides.maggi).toMatchObject({ availableQty: 3 });
});

test("sugar that was bought by the kilo and filed by the piece is on the shelf once its unit is put right", () => {
  const shop = "account-waited";
  const id = file(shop, { name: "Cheeni", categoryId: "c", unitId: "unit_pcs", purchasePrice: 40, sellingPrice: 45 });
  openShelf(shop);
  const bought = { supplierName: "Ravi", category: "Kirana", itemName: "Cheeni", quantity: 10, unit: "Kg" };
  vendorKhata.addPurchaseEntry(shop, { ...bought, purchaseAmount: 500 });
  expect(onShelf(shop, id)).toBe(0);
  changeProduct(shop, id, { unitId: "unit_kg" }, owner);
  expect(onShelf(shop, id)).toBe(10);
  expect(catalog.getProductById(shop, id)!.purchasePrice).toBe(50);
  expect(counter.getState(shop).stockOverrides[id]).not.toHaveProperty("waiting");
});
