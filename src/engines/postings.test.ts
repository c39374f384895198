/** Every posting, broken off after each of its writes: the books are as before, but for what they leave on purpose. */
import { expect, test, vi } from "vitest";
import { newId } from "../shared/ids.ts";
import { customerEngine } from "../utils/customerEngine/index.ts";
import { productCatalogEngine } from "../utils/productCatalogEngine/index.ts";
import { allBooks } from "./allBooks.ts";
import { bookOneDay, granted } from "./backup/testShop.ts";
import { expenseEngine } from "./expenses/index.ts";
import { purchaseEngine, purchaseReturnEngine } from "./purchases/index.ts";
import { receivablesEngine } from "./receivables/index.ts";
import { salesEngine } from "./sales/index.ts";
import type { SaleLine } from "./sales/types.ts";

const asha = { id: "u1", name: "Asha", role: "OWNER" };
const owner = { userId: "u1", userName: "Asha", role: "OWNER" };
const who = { actorUserId: "u1", actorUserName: "Asha", actorRole: "OWNER" };

/** What is broken off next: the book that is written n writes from now throws. */
let writesLeft = Number.POSITIVE_INFINITY;
for (const { book } of allBooks()) {
  book.subscribe(() => {
    if (--writesLeft === 0) throw new Error("The program broke off.");
  });
}

type Posting = (businessId: string) => () => { success: boolean };

const first = <T>(list: readonly T[]): T => list[0]!;

const sell = (businessId: string) => {
  const soap = first(productCatalogEngine.getBusinessProducts(businessId));
  const ramesh = first(customerEngine.getBusinessCustomers(businessId));
  const { id: productId, name: productName, sku, unitCode, mrp, taxConfig, sellingPrice: unitPrice } = soap;
  const line = { id: "line_1", productId, productName, sku, unitCode, mrp, taxConfig, unitPrice, quantity: 2 };
  const empty = salesEngine.createPosCart(businessId, asha.id, asha.name);
  const customer = { ...empty.customer, customerId: ramesh.id, customerName: ramesh.name, isWalkIn: false };
  const items = [{ ...line, discountType: "FIXED", discountValue: 0 } as SaleLine];
  const payments = [
    { method: "CASH" as const, amount: 100 },
    { method: "STORE_CREDIT" as const, amount: 136 },
  ];
  const cart = salesEngine.recalculateCart({ ...empty, items, customer, payments });
  return () => salesEngine.completeSale({ businessId, cart, idempotencyKey: newId("key"), actorUser: asha });
};

const buy: Posting = (businessId) => {
  const { supplier, items } = first(purchaseEngine.listCompletedPurchases(businessId));
  const bought = [{ productId: first(items).productId, quantity: 5, unitCost: 70 }];
  const input = { supplierId: supplier.supplierId, items: bought, paymentTerms: "CASH" } as const;
  const { draft } = granted(purchaseEngine.createPurchaseDraft(businessId, input, owner));
  const payments = [{ method: "CASH" as const, amount: draft.grandTotal }];
  return () => purchaseEngine.finalizePurchase({ businessId, purchaseId: draft.id, payments, ...who });
};

const sendBack = (businessId: string) => {
  const { id: originalPurchaseId, items } = first(purchaseEngine.listCompletedPurchases(businessId));
  const lines = [{ originalPurchaseItemId: first(items).id, returnQuantity: 1 }];
  const asked = { originalPurchaseId, reason: "DAMAGED" as const, items: lines };
  const { purchaseReturn } = granted(purchaseReturnEngine.createPurchaseReturnDraft(businessId, asked, owner));
  return () => purchaseReturnEngine.finalizePurchaseReturn({ businessId, returnId: purchaseReturn.id, ...who });
};

const payRent = (businessId: string) => {
  const { id: expenseId } = first(expenseEngine.listExpenses({ businessId, status: "DRAFT" }).expenses);
  const payments = [{ method: "CASH" as const, amount: 3000 }];
  return () => expenseEngine.finalizeExpense({ businessId, expenseId, payments, ...who });
};

const postings: Record<string, Posting> = {
  "a sale": sell,
  "the void of a sale": (businessId) => {
    const { saleId } = granted(sell(businessId)());
    return () => salesEngine.voidSaleCascade({ businessId, saleId, reason: "Wrong item", actorUser: asha });
  },
  "a purchase": buy,
  "a return": sendBack,
  "the void of a return": (businessId) => {
    const { id } = granted(sendBack(businessId)()).purchaseReturn;
    return () => purchaseReturnEngine.voidPurchaseReturn(businessId, id, owner);
  },
  "an expense": payRent,
  "the void of an expense": (businessId) => {
    payRent(businessId)();
    const { id: expenseId } = first(expenseEngine.listExpenses({ businessId, status: "COMPLETED" }).expenses);
    return () => expenseEngine.voidExpense({ businessId, expenseId, reason: "Twice", ...who });
  },
  "a collection": (businessId) => {
    const { id: customerId } = first(customerEngine.getBusinessCustomers(businessId));
    const request = { businessId, customerId, amount: 40, paymentMethod: "CASH", actorUser: asha } as const;
    return () => receivablesEngine.collectCustomerPayment(request);
  },
  "a payment that is reversed": (businessId) => {
    const { id } = first(receivablesEngine.getPaymentCollections(businessId));
    return () => receivablesEngine.reversePaymentCollection(businessId, id, "The cheque bounced", asha);
  },
};

/** Without the fields that a failure leaves, and without the note that it makes of itself. */
function booksOf(businessId: string): Record<string, unknown> {
  const notes = ["status", "updatedAt"];
  const books = allBooks().map(({ name, book, afterFailure = [] }) => {
    const left: readonly string[] = name.includes("_expenses_") ? [...afterFailure, "auditLogs"] : afterFailure;
    const withoutNotes = (field: string, value: unknown) =>
      left.includes(field) || (name.includes("_purchases_") && notes.includes(field)) ? undefined : value;
    return [name, JSON.parse(JSON.stringify(book.read(businessId), withoutNotes))];
  });
  // The key of a sale that failed says so, and may be used again.
  return { ...Object.fromEntries(books), tolvenu_sales_idempotency_v1_shop: [] };
}

test.each(Object.entries(postings))("%s", (_, prepare) => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const businessId = newId("biz_broken");
  bookOneDay(businessId);
  const post = prepare(businessId);
  const before = booksOf(businessId);
  let writes = 0;
  for (let isBroken = true; isBroken; ) {
    writesLeft = ++writes;
    let outcome: { success: boolean } | undefined;
    try {
      outcome = post();
    } catch {
      // Some postings answer what went wrong, others throw it.
    }
    isBroken = writesLeft <= 0;
    writesLeft = Number.POSITIVE_INFINITY;
    expect(outcome?.success ?? false, `broken off after write ${writes}`).toBe(!isBroken);
    if (isBroken) expect(booksOf(businessId), `broken off after write ${writes}`).toEqual(before);
  }
  expect(writes).toBeGreaterThan(4);
  expect(booksOf(businessId)).not.toEqual(before);
});
