/** Whatever was bought, went back and came again, by whichever unit: what is left costs what its purchases did. */
import { expect, test } from "vitest";
import { sumOf } from "../../shared/money.ts";
import { diceOf, seedsOf } from "../../shared/testDice.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { openShelf, sayPackSize } from "../account/shelf.ts";
import { RawMaterialSupplierEngine as vendorKhata } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { buildInventoryReport } from "../reports/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { purchaseEngine, purchaseReturnEngine } from "./index.ts";

const owner = { id: "u1", name: "Asha", userId: "u1", userName: "Asha", role: "OWNER" };

/** The counter's unit, the catalogue's, and how many of the first one holds. */
const trades = [
  ["Kg", "unit_kg", 1],
  ["Gram", "unit_kg", 1000],
  ["Pc", "unit_doz", 12],
  ["Dozen", "unit_pcs", 1 / 12],
  ["Pc", "unit_box", 24],
] as const;

interface Purchase {
  id: string;
  /** Of the office's purchases, by which their goods go back. */
  lineId?: string;
  /** In the catalogue's unit. */
  quantity: number;
  unitCost: number;
}

test.each(seedsOf(60))("purchases, slips and returns in any order (SEED=%i)", (seed) => {
  const { upTo, pick } = diceOf(seed);
  const shop = `costs-${seed}`;
  const [unit, unitId, size] = pick(trades)!;
  const rate = () => 100 + upTo(900);
  const opening: Purchase = { id: "", quantity: 12 * upTo(1), unitCost: rate() };
  const standing = [opening];
  const back: { id: string; quantity: number; of: Purchase }[] = [];

  const known = { buyingRate: opening.unitCost / size, availableQty: opening.quantity * size };
  counter.upsertStockItem({ id: "mal", name: "Mal", unit, sellingRate: 2000 / size, ...known }, shop);
  const made = catalog.createProduct(
    shop,
    {
      name: "Mal",
      categoryId: "c",
      unitId,
      purchasePrice: opening.unitCost,
      sellingPrice: 2000,
      taxConfig: { taxType: "TAX_EXEMPT" },
    },
    owner,
  );
  const supplier = supplierEngine.createSupplier(shop, owner, { name: "Gupta", mobile: "9000000009" });
  if (!made.success || !supplier.success) throw new Error("no goods");
  openShelf(shop);
  const item = () => counter.getState(shop).stockOverrides.mal!;
  if (unitId === "unit_box") sayPackSize(shop, item(), "BOX", size);

  const deeds = [
    () => {
      const quantity = 12 * (1 + upTo(3));
      const purchaseAmount = quantity * rate();
      const goods = { supplierName: "Ravi", category: "Kirana", itemName: "Mal", unit, quantity: quantity * size };
      const { purchase } = vendorKhata.addPurchaseEntry(shop, { ...goods, purchaseAmount });
      standing.push({ id: purchase.id, quantity, unitCost: purchaseAmount / quantity });
    },
    () => {
      const line = { productId: made.product.id, quantity: 1 + upTo(20), unitCost: rate() };
      const input = { supplierId: supplier.supplier.id, items: [line] };
      const draft = purchaseEngine.createPurchaseDraft(shop, input, owner);
      if (!draft.success) throw new Error(draft.message);
      const done = purchaseEngine.finalizePurchase({ businessId: shop, purchaseId: draft.draft.id });
      if (!done.success) throw new Error(done.error);
      standing.push({ ...line, id: draft.draft.id, lineId: done.purchase.items[0]!.id });
    },
    () => {
      const of = pick(standing.filter(({ id, quantity }) => id && quantity > 0));
      if (!of) return;
      if (!of.lineId) {
        vendorKhata.deletePurchaseEntry(shop, of.id);
        of.quantity = 0;
        return;
      }
      const quantity = 1 + upTo(of.quantity - 1);
      const items = [{ originalPurchaseItemId: of.lineId, returnQuantity: quantity }];
      const input = { originalPurchaseId: of.id, reason: "DAMAGED", items } as const;
      const draft = purchaseReturnEngine.createPurchaseReturnDraft(shop, input, owner);
      if (!draft.success) throw new Error(draft.message);
      const { id } = draft.purchaseReturn;
      expect(purchaseReturnEngine.finalizePurchaseReturn({ businessId: shop, returnId: id }).success).toBe(true);
      of.quantity -= quantity;
      back.push({ id, quantity, of });
    },
    () => {
      const mistake = back.pop();
      if (!mistake) return;
      expect(purchaseReturnEngine.voidPurchaseReturn(shop, mistake.id, owner).success).toBe(true);
      mistake.of.quantity += mistake.quantity;
    },
  ];
  // An item remembers its last five purchases.
  for (let step = 0; step < 12; step++) {
    pick(standing.length < 6 ? deeds : deeds.slice(2))!();
    const quantity = sumOf(standing, (purchase) => purchase.quantity);
    const worth = sumOf(standing, (purchase) => purchase.quantity * purchase.unitCost);
    const [row] = buildInventoryReport({ businessId: shop }).stockList;
    expect(row!.currentStock, `step ${step}`).toBeCloseTo(quantity, 3);
    expect(item().availableQty, `step ${step}`).toBeCloseTo(quantity * size, 3);
    // A cost is kept to the paisa, by either unit.
    const most = quantity * Math.max(1, size) * 0.03 + 0.01;
    expect(Math.abs(row!.stockValueCost - worth), `value after step ${step}`).toBeLessThan(most);
    expect(Math.abs(item().availableQty * item().buyingRate - worth), `cost after step ${step}`).toBeLessThan(most);
  }
});
