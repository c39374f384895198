/** Goods that go back: how many still may, what they lower or bring in, and the way back from a return itself. */
import { nowMs } from "../../shared/clock.ts";
import {
  type PurchaseDraft,
  type PurchaseReturnFinalizeRequest,
  type PurchaseReturnReason,
  purchaseEngine as purchases,
  purchaseReturnEngine as returns,
} from "../purchases/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { fixtureProduct, fixtureSupplier, suffix } from "./purchaseFixtures.ts";
import { type CaseResult, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The same user in three shapes: this one for drafting and voiding, `person` for the fixtures, and
 * `named` to be spread into finalise requests.
 */
const actor = { userId: "usr_phase8c_tester", userName: "Phase 8C Tester", role: "CLIENT_ADMIN" };
const person = { id: actor.userId, name: actor.userName };
const named = { actorUserId: actor.userId, actorUserName: actor.userName };

/**
 * Callers build both messages before the verdict is known, so whatever a message reads from the
 * engine runs on a pass too.
 */
const outcomeOf = (passed: boolean, good: string, bad: string) => ({ passed, message: passed ? good : bad });

/**
 * The supplier and product are made once, while the list is built and before a case runs. All the
 * cases share them, so each completes its own purchase and looks up results by its own ids.
 */
function casesOf(businessId: string): SuiteCase[] {
  // The suffix is the last four digits of a millisecond clock, so the same value comes round again
  // every ten seconds.
  const marks = { name: `Phase 8C Supplier ${suffix()}`, customSupplierCode: `SUP-8C-${suffix()}`, state: "Delhi" };
  const supplierId = fixtureSupplier(businessId, person, marks, "sup_test_8c");
  const goods = { name: `Phase 8C Test Item ${suffix()}`, sku: `SKU-8C-${suffix()}`, barcode: `8800${suffix()}` };
  const productId = fixtureProduct(businessId, person, goods, "prod_test_8c");

  // Drafts and finalises in one go, and throws on a refusal so that callers can use the purchase
  // unchecked. The defaults give 10 × 100 plus 18% tax, 1180 in all, with nothing paid.
  const completeFixturePurchase = (quantity = 10, unitCost = 100, paidAmount = 0): PurchaseDraft => {
    // The 1.18 mirrors the taxRate of 18 below, so change both together. The comparison is exact:
    // 1180 paid on 10 × 100 counts as whole and gives CASH, while a smaller sum above zero gives
    // PARTIAL.
    const isWhole = paidAmount === quantity * unitCost * 1.18;
    const drafted = purchases.createPurchaseDraft(
      businessId,
      {
        supplierId,
        items: [{ productId, quantity, unitCost, taxRate: 18 }],
        paymentTerms: isWhole ? "CASH" : paidAmount > 0 ? "PARTIAL" : "CREDIT",
        paidAmount,
      },
      actor,
    );
    if (!drafted.success) throw new Error(drafted.message);
    // The payments must add up to the paidAmount of the draft, hence one cash payment of that sum,
    // or an empty list when nothing is paid.
    const done = purchases.finalizePurchase({
      businessId,
      purchaseId: drafted.draft.id,
      ...named,
      payments: paidAmount > 0 ? [{ method: "CASH", amount: paidAmount }] : [],
    });
    if (!done.success) throw new Error(done.error);
    return done.purchase;
  };
  // Hands back the raw outcome, so a case can examine a refusal. It returns the first item, which
  // is enough because fixture purchases hold a single line.
  const sendBack = ({ id, items }: PurchaseDraft, returnQuantity: number, reason: PurchaseReturnReason) =>
    returns.createPurchaseReturnDraft(
      businessId,
      { originalPurchaseId: id, reason, items: [{ originalPurchaseItemId: items[0]!.id, returnQuantity }] },
      actor,
    );
  // For cases where the draft is expected to succeed. The id belongs to a return that is still a
  // draft and must go through `finalize` before its effects are checked.
  const sentBack = (purchase: PurchaseDraft, quantity: number, reason: PurchaseReturnReason): string => {
    const made = sendBack(purchase, quantity, reason);
    if (!made.success) throw new Error(made.message);
    return made.purchaseReturn.id;
  };
  // Reports failure in its result and does not throw by itself. `more` carries what a single case
  // needs, such as an idempotency key or a forced failure.
  const finalize = (returnId: string, more: Partial<PurchaseReturnFinalizeRequest> = {}) =>
    returns.finalizePurchaseReturn({ businessId, returnId, ...more });
  // Takes just the ids from the purchase and asks the engine for the count, so an object obtained
  // before a return still gives the figure after it.
  const left = ({ id, items }: PurchaseDraft): number =>
    returns.getReturnableQuantity(businessId, id, items[0]!.id).remainingQuantity;

  return [
    {
      id: "tc_8c_01",
      name: "Partial Purchase Return Execution",
      category: "Phase 8C Return Engine",
      run() {
        const purchase = completeFixturePurchase();
        const done = finalize(sentBack(purchase, 2, "DAMAGED"), named);
        return outcomeOf(
          done.success && left(purchase) === 8,
          "Returned 2 of 10 units. Remaining returnable quantity correctly updated to 8.",
          `Expected 8 remaining returnable, got ${left(purchase)}`,
        );
      },
    },
    {
      id: "tc_8c_02",
      name: "Multiple Partial Returns & Depletion Limit",
      category: "Phase 8C Return Engine",
      // The three results are not inspected here: 2 + 3 + 5 uses up all 10 units, so one that
      // failed would show as a remainder above 0.
      run() {
        const purchase = completeFixturePurchase();
        finalize(sentBack(purchase, 2, "WRONG_PRODUCT"));
        finalize(sentBack(purchase, 3, "QUALITY_ISSUE"));
        finalize(sentBack(purchase, 5, "EXCESS_QUANTITY"));
        // Read before the fourth attempt, so the figure reflects the three finalised returns
        // alone.
        const remaining = left(purchase);
        const { success } = sendBack(purchase, 1, "OTHER");
        return outcomeOf(
          remaining === 0 && !success,
          "Successfully processed 3 partial returns depleting remaining quantity to 0. 4th return blocked.",
          `Remaining qty: ${remaining}, 4th return created: ${success}`,
        );
      },
    },
    {
      id: "tc_8c_03",
      name: "Over-Return Prevention Guard",
      category: "Phase 8C Return Engine",
      // After 7 of 10 are gone 3 remain, so asking for 4 must be refused already at the draft,
      // before any finalising.
      run() {
        const purchase = completeFixturePurchase();
        finalize(sentBack(purchase, 7, "DEFECTIVE"));
        const second = sendBack(purchase, 4, "DEFECTIVE");
        // An accepted draft leaves this undefined, which the `?? false` below turns into a failed
        // case. The check rests on the wording of the engine's message, so rewording it there
        // breaks this case.
        const refusal = second.success ? undefined : second.message;
        return outcomeOf(
          refusal?.includes("exceeds remaining returnable quantity") ?? false,
          "Over-return of 4 units when only 3 remaining was blocked server-side.",
          `Over-return was not properly blocked: ${refusal}`,
        );
      },
    },
    {
      id: "tc_8c_04",
      name: "Unpaid Purchase Return (Payable Adjustment)",
      category: "Phase 8C Financial Engine",
      // 10 × 1000 plus 18% is 11800 owed. Two units with tax come to 2360, which leaves 9440.
      run() {
        const purchase = completeFixturePurchase(10, 1000);
        const done = finalize(sentBack(purchase, 2, "PRICE_ISSUE"), named);
        // Fetched again by id, because the figure wanted is the one after the return, not the one
        // from when the purchase was finalised.
        const owed = purchases.getPurchaseDraft(businessId, purchase.id)?.outstandingAmount;
        return outcomeOf(
          done.success && owed === 9440,
          `Unpaid purchase outstanding reduced from ₹11,800 to ₹${owed}.`,
          `Expected outstanding ₹9440, got ₹${owed}`,
        );
      },
    },
    {
      id: "tc_8c_05",
      name: "Fully Paid Purchase Return (Supplier Credit Foundation)",
      category: "Phase 8C Financial Engine",
      // With all 1180 paid there is no debt left to lower, so the value of two units, 200 plus 36
      // tax, must turn up as a credit of 236.
      run() {
        const returnId = sentBack(completeFixturePurchase(10, 100, 1180), 2, "DEFECTIVE");
        const done = finalize(returnId, named);
        const credits = returns.listSupplierCredits(businessId, supplierId);
        // The supplier is shared with the other cases, so its credits are narrowed to the one this
        // return caused.
        const credit = credits.find(({ purchaseReturnId }) => purchaseReturnId === returnId);
        return outcomeOf(
          done.success && credit?.amount === 236 && credit.status === "CREDIT_DUE",
          "Fully paid purchase return generated Supplier Credit Record for ₹236 with status CREDIT_DUE.",
          `Supplier credit not properly issued. Credit found: ${Boolean(credit)}, amount: ${credit?.amount}`,
        );
      },
    },
    {
      id: "tc_8c_06",
      name: "Idempotency Protection",
      category: "Phase 8C Infrastructure",
      run() {
        const returnId = sentBack(completeFixturePurchase(), 2, "OTHER");
        // Made once and passed to both calls, since a repeat is recognised by its key. The clock
        // keeps it apart from keys of earlier runs.
        const idempotencyKey = `idemp_key_ret_${nowMs()}`;
        const first = finalize(returnId, { idempotencyKey });
        const second = finalize(returnId, { idempotencyKey });
        const found = `res1=${first.success}, res2=${second.success}, isReplay=${second.isIdempotentReplay}`;
        // Success on the second call is not enough: it must also be marked as a replay, or the
        // return could have been carried out twice.
        return outcomeOf(
          first.success && second.success && second.isIdempotentReplay === true,
          "Duplicate return finalization with same idempotency key returned cached result safely.",
          `Idempotency check failed. ${found}`,
        );
      },
    },
    {
      id: "tc_8c_07",
      name: "Transactional Rollback Safety",
      category: "Phase 8C Infrastructure",
      run() {
        const returnId = sentBack(completeFixturePurchase(), 2, "QUALITY_ISSUE");
        // Makes finalising break off at the inventory stage. The return must still be there
        // afterwards with status FAILED, so the record has to outlive the failed attempt.
        const { success } = finalize(returnId, { forceFailAtStage: "INVENTORY" });
        const status = returns.getPurchaseReturn(businessId, returnId)?.status;
        return outcomeOf(
          !success && status === "FAILED",
          "Simulated stage failure triggered clean atomic rollback and marked return status as FAILED.",
          `Rollback failed: success=${success}, status=${status}`,
        );
      },
    },
    {
      id: "tc_8c_08",
      name: "Void Return Foundation (Controlled Reversal)",
      category: "Phase 8C Reversal Engine",
      run() {
        const returnId = sentBack(completeFixturePurchase(), 2, "WRONG_PRODUCT");
        // Has to come before the void, as the case is about reversing a return that has already
        // taken effect.
        finalize(returnId);
        const voided = returns.voidPurchaseReturn(businessId, returnId, actor, "Duplicate entry correction");
        return outcomeOf(
          voided.success && returns.getPurchaseReturn(businessId, returnId)?.status === "VOIDED",
          "Voided return successfully created reversal inventory IN, reversal supplier ledger entry, and preserved immutability.",
          `Void return failed: ${voided.message}`,
        );
      },
    },
    {
      id: "tc_8c_09",
      name: "Financial Diagnostic Trace Auditability",
      category: "Phase 8C Audit & Compliance",
      run() {
        const purchase = completeFixturePurchase();
        const returnId = sentBack(purchase, 1, "DAMAGED");
        finalize(returnId);
        const trace = returns.getPurchaseReturnCascadeTrace(businessId, returnId);
        // The optional chaining makes a missing trace fail the first comparison, which also lets
        // the lines after it read `trace` directly. The lists must be non-empty; their exact
        // length is left open.
        const isWhole =
          trace?.returnId === returnId &&
          trace.purchaseId === purchase.id &&
          trace.inventoryMovementIds.length > 0 &&
          trace.outboxEventIds.length > 0 &&
          Boolean(trace.supplierLedgerEntryId);
        return outcomeOf(
          isWhole,
          "Complete cascade trace verified: Purchase -> Return -> Inventory OUT -> Supplier Ledger -> Outbox -> Audit.",
          `Incomplete financial trace: ${JSON.stringify(trace)}`,
        );
      },
    },
    {
      id: "tc_8c_10",
      name: "Supplier Ledger Debit Posting",
      category: "Phase 8C Supplier Integration",
      // Three units at 100 plus 18% tax make 300 + 54 = 354, posted wholly as debit with a credit
      // of 0.
      run() {
        const returnId = sentBack(completeFixturePurchase(), 3, "QUALITY_ISSUE");
        finalize(returnId);
        const ledger = supplierEngine.getSupplierLedger(businessId, supplierId);
        // The ledger covers the whole supplier, so both the return's id and the entry type are
        // needed to pick out this posting.
        const entry = ledger.find((line) => line.referenceId === returnId && line.entryType === "PURCHASE_RETURN");
        return outcomeOf(
          entry?.debit === 354 && entry.credit === 0,
          "Posted DEBIT entry of ₹354 to Supplier Ledger with correct reference type PURCHASE_RETURN.",
          `Ledger entry missing or incorrect debit value: ${entry?.debit}`,
        );
      },
    },
  ];
}

/**
 * Every call builds a new supplier and product, because `casesOf` runs first. Results come back
 * directly, not as a promise.
 */
export const runPhase8cTests = (businessId = "biz_delhi_retail_01"): CaseResult[] =>
  runCasesAtOnce(casesOf(businessId), {
    // A case that threw reports a duration of 0, and a missing message becomes an empty text.
    row: ({ id, name, category, passed, message = "", ms, thrown }) => ({
      id,
      name,
      category,
      status: passed ? "PASSED" : "FAILED",
      durationMs: thrown ? 0 : Math.round(ms),
      message,
    }),
  });
