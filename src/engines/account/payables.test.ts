import { expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { computeCounterClosingSummary } from "../closing/index.ts";
import { purchaseEngine as purchases, purchaseReturnEngine as returns } from "../purchases/index.ts";
import { RawMaterialSupplierEngine as vendors } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { buildPaymentReport, buildPurchaseReport } from "../reports/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { openOfPurchases, paidForPurchases } from "./payables.ts";
import { creditors, payTo, takeBackPayment } from "./suppliers.ts";

const asha = { id: "u1", name: "Asha", userId: "u1", userName: "Asha", role: "OWNER" };

test("what a supplier is paid later closes his oldest purchase first", () => {
  const shop = newId("payables");
  const supplier = supplierEngine.createSupplier(shop, asha, { name: "Gupta Traders", mobile: "9811111111" });
  const taxConfig = { taxType: "TAX_EXEMPT", gstRate: 0 } as const;
  const goods = { name: "Dal", categoryId: "c", unitId: "unit_kg", purchasePrice: 100, sellingPrice: 120, taxConfig };
  const product = catalog.createProduct(shop, goods, asha);
  if (!supplier.success || !product.success) throw new Error("The shop could not be set up.");
  const buy = (purchaseDate: string) => {
    const items = [{ productId: product.product.id, quantity: 10, unitCost: 100 }];
    const made = purchases.createPurchaseDraft(shop, { supplierId: supplier.supplier.id, items, purchaseDate }, asha);
    if (!made.success) throw new Error(made.message);
    purchases.finalizePurchase({ businessId: shop, purchaseId: made.draft.id });
    return made.draft.id;
  };
  const bought = [buy("2026-12-01"), buy("2026-12-15")];
  const open = () => bought.map(openOfPurchases(shop));
  expect(open()).toEqual([1000, 1000]);
  payTo(shop, creditors(shop)[0]!, { amount: 1300, method: "CASH" }, asha);
  expect(open()).toEqual([0, 700]);

  const [newest] = purchases.listCompletedPurchases(shop).filter(({ id }) => id === bought[1]);
  const items = [{ originalPurchaseItemId: newest!.items[0]!.id, returnQuantity: 2 }];
  const back = returns.createPurchaseReturnDraft(
    shop,
    { originalPurchaseId: newest!.id, reason: "DAMAGED", items },
    asha,
  );
  if (!back.success) throw new Error(back.message);
  returns.finalizePurchaseReturn({ businessId: shop, returnId: back.purchaseReturn.id });
  expect(open()).toEqual([0, 500]);
  const paid = new Map(purchases.listPurchaseInvoices(shop).map((invoice) => [invoice.purchaseId, invoice]));
  expect(bought.map((id) => paidForPurchases(shop)(paid.get(id)!))).toEqual([1000, 300]);

  const { rawPurchases } = computeCounterClosingSummary(shop, todayKey());
  expect(rawPurchases).toMatchObject([{ itemName: "Wapas: Dal", supplierName: "Gupta Traders", amount: -200 }]);

  const ledger = supplierEngine.getSupplierLedger(shop, supplier.supplier.id);
  const { referenceId } = ledger.find(({ entryType }) => entryType === "SUPPLIER_PAYMENT")!;
  expect([1, 2].map(() => takeBackPayment(shop, referenceId, "galti", asha).success)).toEqual([true, false]);
  // Neither has a number on paper.
  const { transactions } = buildPaymentReport({ businessId: shop, preset: "TODAY" });
  expect(transactions.map(({ amount, referenceNumber }) => [amount, referenceNumber])).toEqual([
    [1300, ""],
    [-1300, ""],
  ]);
});

test("goods of a vendor were bought on the credit that he gave then, whatever he is paid later", () => {
  const shop = newId("payables");
  let now = Date.parse("2026-12-28T05:00:00Z");
  setClock(() => now);
  const paneer = { itemName: "Paneer", unit: "Kg", quantity: 10, purchaseAmount: 1000, paidNowAmount: 200 };
  const { purchase } = vendors.addPurchaseEntry(shop, { supplierName: "Ramu", category: "Dairy", ...paneer });
  now += 60_000;
  vendors.recordSupplierPayment(shop, { supplierId: purchase.supplierId, amount: 500 });
  const { summary } = buildPurchaseReport({ businessId: shop, preset: "TODAY" });
  expect([summary.paidAmount, summary.outstandingAmount]).toEqual([200, 800]);
  expect(creditors(shop).map(({ due }) => due)).toEqual([300]);

  // ₹300 were paid for a bill of two rows, of which the first had never come.
  now += 60_000;
  const rows = ["Ghee", "Dahi"].map((itemName) => ({ itemName, quantity: 1, ratePerUnit: 600 }));
  const bill = vendors.addMultiItemPurchaseBill(shop, {
    supplierName: "Ramu",
    category: "Dairy",
    items: rows,
    paidNowAmount: 300,
  });
  vendors.deletePurchaseEntry(shop, bill.purchases[0]!.id);
  const after = buildPurchaseReport({ businessId: shop, preset: "TODAY" }).summary;
  expect([after.cashPaid, after.paidAmount, after.outstandingAmount]).toEqual([500, 500, 1100]);
  setClock();
});
