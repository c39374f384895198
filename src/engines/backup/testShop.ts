/** A real day of a shop, booked by the real engines, so that a test finds something in every book. */
import { newId } from "../../shared/ids.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { buildFallbackProfile, putBusinessProfile, saveProfileOverride } from "../../utils/onboardingEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { expenseEngine } from "../expenses/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import { addMarginRecord } from "../margins/index.ts";
import { purchaseEngine, purchaseReturnEngine } from "../purchases/index.ts";
import { RawMaterialSupplierEngine } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { salesEngine } from "../sales/index.ts";
import type { SaleLine } from "../sales/types.ts";
import { saveGstPreferences } from "../shopSettings/gstPreferences.ts";
import { supplierEngine } from "../suppliers/index.ts";

/**
 * The same person in two shapes: some engines take `id` and `name`, others `userId` and
 * `userName`.
 */
const asha = { id: "u1", name: "Asha", role: "OWNER" };
const owner = { userId: "u1", userName: "Asha", role: "OWNER" };

/** Answers whatever the engines refused, so that a test of it fails loudly. */
export function bookOneDay(businessId: string): void {
  const profile = { ...buildFallbackProfile(businessId), businessName: "Asha Kirana" };
  putBusinessProfile(businessId, profile);
  saveProfileOverride(businessId, profile);

  // The product is created first because the purchase and both sales below refer to its id, price
  // and tax.
  const soap = granted(
    productCatalogEngine.createProduct(
      businessId,
      {
        name: "Soap",
        categoryId: "c",
        unitId: "unit_pcs",
        sellingPrice: 100,
        purchasePrice: 60,
        taxConfig: { taxType: "TAXABLE", gstRate: 18 },
      },
      asha,
    ),
  ).product;
  const dairy = granted(
    supplierEngine.createSupplier(businessId, asha, { name: "Amrit Dairy", mobile: "9826012345" }),
  ).supplier;
  // Twenty soaps at 60 make 1200 before tax, bought on credit rather than paid at once.
  const { draft } = granted(
    purchaseEngine.createPurchaseDraft(
      businessId,
      { supplierId: dairy.id, items: [{ productId: soap.id, quantity: 20, unitCost: 60 }], paymentTerms: "CREDIT" },
      owner,
    ),
  );
  granted(purchaseEngine.finalizePurchase({ businessId, purchaseId: draft.id }));
  // The return must name the purchased item by its id, which is read back from the finalized
  // purchase. Taking the first draft presumes a business without earlier purchases.
  const [bought] = purchaseEngine.exportPurchaseSnapshot(businessId).drafts;
  // Two of the twenty soaps go back, which leaves 18 to cover the four sold below.
  const line = { originalPurchaseItemId: bought!.items[0]!.id, returnQuantity: 2 };
  const goingBack = { originalPurchaseId: draft.id, reason: "DAMAGED" as const, items: [line] };
  const { purchaseReturn } = granted(purchaseReturnEngine.createPurchaseReturnDraft(businessId, goingBack, owner));
  granted(purchaseReturnEngine.finalizePurchaseReturn({ businessId, returnId: purchaseReturn.id }));

  const ramesh = granted(
    customerEngine.createCustomer(businessId, asha, { name: "Ramesh", mobile: "9811122233", creditLimit: 5000 }),
  ).customer;
  // Sells some soaps to Ramesh wholly on credit. The cart is worked out twice: once to learn what
  // is payable, and again after a payment of just that amount has been added.
  const sell = (quantity: number) => {
    const { id: productId, name: productName, sku, unitCode, mrp, taxConfig, sellingPrice: unitPrice } = soap;
    const line = { id: newId("line"), productId, productName, sku, unitCode, quantity, mrp, taxConfig, unitPrice };
    const empty = salesEngine.createPosCart(businessId, asha.id, asha.name);
    // The new cart's customer is overwritten with Ramesh and marked as no walk-in, so that the
    // debt has a name to stand under.
    const customer = { ...empty.customer, customerId: ramesh.id, customerName: ramesh.name, isWalkIn: false };
    const items = [{ ...line, discountType: "FIXED", discountValue: 0 } as SaleLine];
    const open = salesEngine.recalculateCart({ ...empty, items, customer });
    // Paying with store credit leaves the invoice open, and the receivables steps further down
    // need an open invoice.
    const payments = [{ method: "STORE_CREDIT" as const, amount: open.summary.netPayable }];
    const cart = salesEngine.recalculateCart({ ...open, payments });
    // A new key for each call keeps the second sale from being taken for a repeat of the first.
    return granted(salesEngine.completeSale({ businessId, cart, idempotencyKey: newId("key"), actorUser: asha }));
  };
  sell(3);
  sell(1);
  // The list comes newest first, so the sale of one soap is `second` and the sale of three is
  // `first`. Swapping the names would void the wrong sale and leave the amounts below out of step.
  const [second, first] = salesEngine.listCompletedSales(businessId);
  granted(salesEngine.voidSaleCascade({ businessId, saleId: first!.id, reason: "Wrong item", actorUser: asha }));
  // Looks up the debt of the sale that was not voided, by its invoice.
  const owed = receivablesEngine
    .queryReceivables({ businessId })
    .find(({ invoiceId }) => invoiceId === second!.invoiceId);
  const about = { customerId: ramesh.id, invoiceId: owed!.invoiceId, actorUser: asha };
  // One soap costs 100 plus 18 % tax, so 118 is owed. The 50 paid here and the 68 promised below
  // add up to exactly that; a change of price or tax rate must change them too.
  granted(receivablesEngine.collectCustomerPayment({ businessId, ...about, amount: 50, paymentMethod: "CASH" }));
  receivablesEngine.addCollectionNote(businessId, { ...about, note: "Pays on Friday", actionType: "CALL" });
  receivablesEngine.recordPromiseToPay(businessId, { ...about, promisedAmount: 68, promiseDate: "2027-01-01" });

  const raju = { supplierName: "Raju Sabji Wala", supplierMobile: "9811100011", category: "Sabji Wala" };
  RawMaterialSupplierEngine.addPurchaseEntry(businessId, {
    ...raju,
    itemName: "Aalu",
    quantity: 50,
    unit: "Kg",
    purchaseAmount: 1000,
  });
  // Sold for 5500 after costs of 4000 and 300, which leaves a margin of 1200.
  addMarginRecord(businessId, {
    itemName: "Old phone",
    identifier: "IMEI 1",
    purchasePrice: 4000,
    refurbishmentCost: 0,
    laborCost: 300,
    sellingPrice: 5500,
    status: "SOLD",
  });
  // Saved after the sales, so that these tax defaults are not yet in place while the carts above
  // are worked out. The stock setting below comes late in the same way.
  saveGstPreferences(businessId, { gstEnabledDefault: true, defaultSlabPercent: 12, taxPreference: "INCLUSIVE" });

  inventoryEngine.updateInventoryConfig(businessId, { negativeStockPolicy: "ALLOW_NEGATIVE_STOCK" });
  // An expense needs a category, and the first one the shop has will do. The business must
  // therefore have at least one without anybody creating it here.
  const [category] = expenseEngine.exportExpenseSnapshot(businessId).categories;
  // This expense stays a draft, whereas the purchase and its return were finalized.
  granted(
    expenseEngine.createExpenseDraft(businessId, owner, {
      categoryId: category!.id,
      title: "Rent",
      expenseDate: "2026-12-01",
      grossAmount: 5000,
      taxRate: 0,
    }),
  );
}

/** An answer that must not be a refusal. */
export function granted<Answer extends { success: boolean }>(answer: Answer): Extract<Answer, { success: true }> {
  // The whole refusal goes into the message, so that a failing test shows which rule an engine
  // applied.
  if (!answer.success) throw new Error(JSON.stringify(answer));
  // TypeScript does not narrow a generic type by this check, hence the cast; the line above is
  // what makes it true.
  return answer as Extract<Answer, { success: true }>;
}
