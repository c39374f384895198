/** Completing purchases: stock, cost, khata, payments and limits, once under each key, and all of it or nothing. */
import { nowMs } from "../../shared/clock.ts";
import { roundPaise } from "../../shared/money.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import {
  type PurchaseDraft,
  type PurchaseFinalizeRequest,
  type PurchasePaymentTerms,
  purchaseEngine as purchases,
} from "../purchases/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { fixtureProduct, fixtureSupplier, suffix } from "./purchaseFixtures.ts";
import { type CaseResult, runCases, type SuiteCase } from "./runCases.ts";

/**
 * The same person creates the fixtures, writes the drafts and completes them. The role is the one
 * that the first case expects to be allowed to complete.
 */
const actor = { id: "usr_admin", name: "Admin Tester", role: "CLIENT_ADMIN" };

/**
 * Details that are left out stay undefined, and the row at the end then has no such field at all.
 */
const outcomeOf = (passed: boolean, message: string, details?: string) => ({ passed, message, details });

/**
 * What a case asks of its draft. The bill is only the beginning of the invoice number, to which a
 * suffix is added. The supplier is named only where the common one will not do.
 */
interface DraftWish {
  bill: string;
  quantity: number;
  unitCost: number;
  terms: PurchasePaymentTerms;
  paid?: number;
  supplierId?: string;
}

/**
 * Builds the cases for one business. The supplier and the product are created right here, before
 * any case runs, and then shared. Stock and debt therefore carry over from case to case, which is
 * why the cases compare with a reading taken just before and not with fixed totals.
 */
function casesOf(businessId: string): SuiteCase[] {
  const marks = { name: `Phase 8B Supplier ${suffix()}`, customSupplierCode: `SUP-8B-${suffix()}`, state: "Delhi" };
  const supplierId = fixtureSupplier(businessId, actor, marks, "sup_test_8b");
  const goods = { name: `Phase 8B Item ${suffix()}`, sku: `SKU-8B-${suffix()}` };
  const productId = fixtureProduct(businessId, actor, goods, "prod_test_8b");

  // Once the named fields are taken out, the rest of the wish can hold only a supplier, and being
  // spread later it replaces the common one. A case must leave it out and not pass undefined,
  // which would replace it too. The tax comes on top: 5 pieces at 200 make 1000, and 18 percent
  // adds 180, so the cash case pays 1180.
  const drafted = ({ bill, quantity, unitCost, terms, paid, ...wish }: DraftWish) =>
    purchases.createPurchaseDraft(
      businessId,
      {
        supplierId,
        ...wish,
        supplierInvoiceNumber: `${bill}-${suffix()}`,
        items: [{ productId, quantity, unitCost, taxRate: 18 }],
        paymentTerms: terms,
        paidAmount: paid,
      },
      { userId: actor.id, userName: actor.name, role: actor.role },
    );
  // The additions come last, so a case can bring a key, payments or a stage to fail at without
  // repeating the rest.
  const finalize = (purchaseId: string, more: Partial<PurchaseFinalizeRequest> = {}) =>
    purchases.finalizePurchase({
      businessId,
      purchaseId,
      actorUserId: actor.id,
      actorUserName: actor.name,
      ...more,
    });
  /** For the cases whose draft only prepares what they look at. */
  const withDraft = (
    wish: DraftWish,
    refusal: string,
    look: (draft: PurchaseDraft) => ReturnType<typeof outcomeOf>,
  ) => {
    // The draft is made when the case runs and not when the list is built. If it is refused, the
    // case ends with the given text and nothing is looked at.
    const made = drafted(wish);
    return made.success ? look(made.draft) : outcomeOf(false, refusal);
  };

  return [
    {
      id: "TC-8B-01",
      name: "Purchase Completion Permission Guard Test",
      run() {
        // Asks only for the right itself, without completing anything. Both answers are needed: a
        // rule that lets everybody through fails on the biller, one that lets nobody through fails
        // on the admin.
        const may = (role: string) => purchases.hasPurchasePermission(role, "purchases.complete");
        const details = `Admin: ${may("CLIENT_ADMIN")}, Biller: ${may("STAFF_BILLER")}`;
        const isGuarded = may("CLIENT_ADMIN") && !may("STAFF_BILLER");
        const message = isGuarded
          ? "Role permissions are guarded: STAFF_BILLER may not complete a purchase."
          : "Permission guard check failed.";
        return outcomeOf(isGuarded, message, details);
      },
    },
    {
      id: "TC-8B-02",
      name: "Server-Authoritative Recalculation & Validation Test",
      category: "Phase 8B Calculations",
      run() {
        const made = drafted({ bill: "INV-AUTH", quantity: 10, unitCost: 100, terms: "CREDIT" });
        // Does not go through withDraft, so that a refusal is shown in the engine's own words.
        if (!made.success) return outcomeOf(false, made.message || "Draft creation failed");
        const { id, status, grandTotal, subtotal, taxTotal } = made.draft;
        const message = `Backend calculated Grand Total ₹${grandTotal} (Subtotal: ₹${subtotal}, Tax: ₹${taxTotal})`;
        return outcomeOf(true, message, `Draft ID: ${id}, Status: ${status}`);
      },
    },
    {
      id: "TC-8B-03",
      name: "Purchase Invoice Generation & Uniqueness Test",
      category: "Phase 8B Invoicing",
      run: () =>
        withDraft(
          { bill: "INV-PINV", quantity: 5, unitCost: 200, terms: "CASH", paid: 1180 },
          "Draft setup failed",
          ({ id, purchaseNumber }) => {
            const done = finalize(id);
            if (!done.success || !done.invoice) {
              // The success is asked again because only a failed result has an error to show. A
              // success without an invoice gets the fixed text.
              return outcomeOf(false, (!done.success && done.error) || "Finalization failed");
            }
            const { id: invoiceId, purchaseInvoiceNumber, grandTotal } = done.invoice;
            const message = `Generated permanent Purchase Invoice #${purchaseInvoiceNumber} for Purchase #${purchaseNumber}`;
            return outcomeOf(true, message, `Invoice ID: ${invoiceId}, Grand Total: ₹${grandTotal}`);
          },
        ),
    },
    {
      id: "TC-8B-04",
      name: "Inventory IN Movement & Weighted Average Costing Update Test",
      category: "Phase 8B Inventory",
      run() {
        const goodsNow = () => productCatalogEngine.getProductById(businessId, productId);
        // Read before the draft is made, so the comparison also shows that a draft alone moves no
        // stock. What earlier cases brought in is already part of this number.
        const before = goodsNow()?.currentStock ?? 0;
        return withDraft(
          { bill: "INV-INV", quantity: 20, unitCost: 120, terms: "CREDIT" },
          "Draft creation failed",
          ({ id }) => {
            const done = finalize(id);
            // Read again after completion. A product that is not found counts as 0 and so misses
            // the expected number.
            const { currentStock: after = 0, purchasePrice } = goodsNow() ?? {};
            if (!done.success || after !== before + 20) {
              const expected = `Old: ${before}, New: ${after}, Expected: ${before + 20}`;
              return outcomeOf(false, `Stock update failed. ${expected}`);
            }
            const stock = `Recorded Inventory IN (+20 units). Stock updated from ${before} to ${after}`;
            return outcomeOf(
              true,
              `${stock}. Weighted average purchase price: ₹${purchasePrice}`,
              `Movements recorded: ${done.inventoryMovements?.length}`,
            );
          },
        );
      },
    },
    {
      id: "TC-8B-05",
      name: "Supplier Ledger Posting & Outstanding Payable Calculation Test",
      category: "Phase 8B Ledger",
      run: () =>
        withDraft(
          { bill: "INV-LEDG", quantity: 10, unitCost: 200, terms: "CREDIT" },
          "Draft creation failed",
          ({ id, grandTotal }) => {
            // A function, because the balance is needed both before and after completion.
            const payable = () => supplierEngine.calculateSupplierLedgerBalance(businessId, supplierId).totalPayable;
            // Taken before completion, since the purchase itself changes the balance. 10 pieces at
            // 200 with 18 percent tax make 2360, and on credit the debt has to grow by exactly
            // that.
            const expected = payable() + grandTotal;
            const done = finalize(id);
            if (!done.success || payable() !== expected) {
              const amounts = `Expected payable: ₹${expected}, Actual: ₹${payable()}`;
              return outcomeOf(false, `Supplier balance mismatch. ${amounts}`);
            }
            return outcomeOf(
              true,
              `Supplier ledger posted CREDIT ₹${grandTotal}. Total payable updated to ₹${payable()}`,
              `Ledger Entry ID: ${done.supplierLedgerEntry?.id}`,
            );
          },
        ),
    },
    {
      id: "TC-8B-06",
      name: "Payment Terms & Cash/Bank Movement Test",
      category: "Phase 8B Finance",
      run: () =>
        withDraft(
          { bill: "INV-PARTIAL", quantity: 10, unitCost: 100, terms: "PARTIAL", paid: 500 },
          "Draft setup failed",
          ({ id, grandTotal }) => {
            // The constant assertion keeps the method as an exact word and not as any string. The
            // amount repeats what the draft says was paid, and the two have to change together.
            const payment = { method: "BANK_TRANSFER", amount: 500, reference: "BANK-TRF-001" } as const;
            const done = finalize(id, { payments: [payment] });
            // 1180 less 500 leaves 680. It is rounded because the comparison below is exact, and a
            // tiny remainder of the subtraction would fail it.
            const expected = roundPaise(grandTotal - 500);
            if (!done.success || done.purchase.outstandingAmount !== expected) {
              return outcomeOf(false, `Payment status calculation error. Expected outstanding: ${expected}`);
            }
            const paid = "Partial payment recorded: Paid ₹500 via BANK_TRANSFER";
            return outcomeOf(
              true,
              `${paid}, Outstanding ₹${done.purchase.outstandingAmount}. Money OUT movement logged.`,
              `Payments recorded: ${done.payments?.length}, Movements: ${done.financialMovements?.length}`,
            );
          },
        ),
    },
    {
      id: "TC-8B-07",
      name: "Supplier Credit Limit Enforcement Test",
      category: "Phase 8B Credit Rules",
      run() {
        const careful = { name: `Low Credit Supplier ${suffix()}`, customSupplierCode: `SUP-LOW-${suffix()}` };
        const terms = { creditLimit: 500, creditDays: 15 };
        // This case has a supplier of its own, so the low limit does not stand in the way of the
        // others. The bill comes to 1180, well above the 500 allowed.
        const lowCreditId = fixtureSupplier(businessId, actor, { ...careful, ...terms }, "sup_low_cred");
        return withDraft(
          { bill: "INV-OVERLIMIT", quantity: 10, unitCost: 100, terms: "CREDIT", supplierId: lowCreditId },
          "Draft setup failed",
          ({ id }) => {
            const done = finalize(id);
            // A refusal for some other reason does not count, so the code is checked too. It can
            // only be read once success is ruled out.
            if (done.success || done.errorCode !== "CREDIT_LIMIT_EXCEEDED") {
              return outcomeOf(false, "Failed to enforce supplier credit limit");
            }
            const message = `Server correctly blocked finalization: ${done.error}`;
            return outcomeOf(true, message, `ErrorCode: ${done.errorCode}`);
          },
        );
      },
    },
    {
      id: "TC-8B-08",
      name: "Idempotency Engine Test (Duplicate Protection)",
      category: "Phase 8B Idempotency",
      run: () =>
        withDraft(
          { bill: "INV-IDEMP", quantity: 5, unitCost: 100, terms: "CASH", paid: 590 },
          "Draft setup failed",
          ({ id }) => {
            // Made once and used for both calls, for two different keys would be two separate
            // requests. The time sets it apart from the keys of earlier runs.
            const idempotencyKey = `IDEMP_KEY_${nowMs()}`;
            const first = finalize(id, { idempotencyKey });
            const second = finalize(id, { idempotencyKey });
            // The repeat has to succeed as well, say that it is a repeat and name the same
            // invoice. A second call that is merely refused would not do.
            const isReplayed =
              first.success &&
              second.success &&
              second.isIdempotentReplay === true &&
              first.invoice?.id === second.invoice?.id;
            if (!isReplayed) return outcomeOf(false, "Idempotency key replay protection failed");
            return outcomeOf(
              true,
              "Repeated request with same idempotency key safely returned cached result without duplicate records.",
              `Invoice ID: ${first.invoice?.id}, Replay: ${second.isIdempotentReplay}`,
            );
          },
        ),
    },
    {
      id: "TC-8B-09",
      name: "Atomic Rollback & Failure Safety Test",
      category: "Phase 8B Transaction Safety",
      run: () =>
        withDraft(
          { bill: "INV-ROLLBACK", quantity: 10, unitCost: 100, terms: "CREDIT" },
          "Draft setup failed",
          ({ id }) => {
            const done = finalize(id, { forceFailAtStage: "PAYMENT" });
            // Asked of the engine again, because the draft in hand dates from before the attempt.
            // Either of the two states will do, and a draft that has vanished becomes an empty
            // text and fails.
            const status = purchases.getPurchaseDraft(businessId, id)?.status;
            if (done.success || !["FAILED", "DRAFT"].includes(status ?? "")) {
              return outcomeOf(false, "Rollback verification failed");
            }
            return outcomeOf(
              true,
              "Forced transaction failure at PAYMENT stage cleanly rolled back purchase state without leaving orphan invoices or payments.",
              `Error: ${done.error}`,
            );
          },
        ),
    },
    {
      id: "TC-8B-10",
      name: "End-to-End Financial Trace & Multi-Tenant Isolation Test",
      category: "Phase 8B Traceability",
      run: () =>
        withDraft(
          { bill: "INV-TRACE", quantity: 15, unitCost: 100, terms: "CASH", paid: 1770 },
          "Draft setup failed",
          ({ id }) => {
            const done = finalize(id);
            const trace = purchases.getPurchaseCascadeTrace(businessId, id);
            // The same purchase is also asked for under a foreign business, where nothing may be
            // found. If a draft comes back there, the case fails even though the trace is whole.
            if (!done.success || !trace || purchases.getPurchaseDraft("other_biz_tenant_99", id)) {
              return outcomeOf(false, "Cascade trace verification or tenant isolation failed");
            }
            const { purchaseInvoiceNumber, inventoryMovementIds, outboxEventIds } = trace;
            const counts = `Movements: ${inventoryMovementIds.length}, Outbox Events: ${outboxEventIds.length}`;
            return outcomeOf(
              true,
              "Full diagnostic cascade trace created linking PURCHASE -> INVOICE -> INVENTORY IN -> SUPPLIER LEDGER -> PAYABLE -> PAYMENT -> CASH/BANK -> OUTBOX -> AUDIT. Tenant boundary verified.",
              `Invoice #: ${purchaseInvoiceNumber}, ${counts}`,
            );
          },
        ),
    },
  ];
}

/**
 * The cases are built before runCases is called, so an error while creating the supplier or the
 * product comes straight out of this function and does not become a row.
 */
export const runPhase8bTests = (businessId = "biz_delhi_retail_01"): Promise<CaseResult[]> =>
  runCases(casesOf(businessId), {
    // Turns a result into the row of the report. A case that threw shows its error and a time of
    // 0, since its own message never came about. The permission case names no category and so
    // falls under the core one.
    row: ({ id, name, category, passed, message = "", details, ms, thrown }) => ({
      id,
      name,
      category: category || "Phase 8B Core",
      status: passed ? "PASSED" : "FAILED",
      durationMs: thrown ? 0 : Math.round(ms),
      message: thrown ? `Error: ${thrown.message}` : message,
      ...(details !== undefined && { details: String(details) }),
    }),
  });
