/** Goods that go back to the supplier: written down, completed with stock and khata, voided when it was a mistake. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { hasRight } from "../hasRight.ts";
import type { StockMovementRequest } from "../inventory/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { getPurchaseDraft, newestFirst } from "./drafts.ts";
import { causeOf, failWith } from "./finalize.ts";
import { moveGoods } from "./moveGoods.ts";
import { changePurchases, type PurchasesState, readPurchases } from "./purchaseBook.ts";
import { calculatePurchaseReturn, quantityOf, returnedOf } from "./returnTotals.ts";
import type {
  PurchaseReturn,
  PurchaseReturnCascadeTrace,
  PurchaseReturnCompleted,
  PurchaseReturnFinalizeRequest,
  PurchaseReturnFinalizeResult,
  PurchaseReturnInput,
  PurchaseReturnOutcome,
  PurchaseReturnPermission,
  PurchaseReturnQuery,
  PurchaseReturnQueryResult,
  PurchaseReturnVoidOutcome,
  SupplierCredit,
} from "./returnTypes.ts";
import { taxInCost } from "./totals.ts";
import type { PurchaseActor, PurchaseDraft } from "./types.ts";

export const hasPurchaseReturnPermission = (role: string | undefined, permission: PurchaseReturnPermission): boolean =>
  hasRight(role, permission, ["purchase_returns.view", "purchase_returns.create"]);

export const getPurchaseReturn = (businessId: string, returnId: string): PurchaseReturn | null =>
  readPurchases(businessId).returns.find(({ id }) => id === returnId) ?? null;

export const getPurchaseReturnCascadeTrace = (
  businessId: string,
  returnId: string,
): PurchaseReturnCascadeTrace | null =>
  readPurchases(businessId).returnTraces.find((trace) => trace.returnId === returnId) ?? null;

export const listSupplierCredits = (businessId: string, supplierId: string): SupplierCredit[] =>
  newestFirst(readPurchases(businessId).supplierCredits.filter((credit) => credit.supplierId === supplierId));

export function createPurchaseReturnDraft(
  businessId: string,
  input: PurchaseReturnInput,
  actor: PurchaseActor,
): PurchaseReturnOutcome {
  if (!hasPurchaseReturnPermission(actor.role, "purchase_returns.create")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient purchase return creation permissions.");
  }
  const purchase = getPurchaseDraft(businessId, input.originalPurchaseId);
  if (!purchase) return refused("NOT_FOUND", "Original completed purchase not found for this tenant.");
  if (purchase.status !== "COMPLETED") {
    return refused("WRONG_STATE", "Purchase returns can only be created against COMPLETED purchases.");
  }
  const supplier = supplierEngine.getSupplierById(businessId, purchase.supplier.supplierId);
  if (!supplier) return refused("NOT_FOUND", "Original purchase supplier not found.");
  const calculation = calculatePurchaseReturn(businessId, purchase, input.reason, input.reasonNotes, input.items);
  if (!calculation.success) return refused("INVALID", calculation.error);

  const { success: _, ...totals } = calculation;
  const id = newId("pret", 4);
  const now = nowIso();
  const purchaseReturn = changePurchases(businessId, (state) => {
    const [numbered, number] = nextNumber(state, "return");
    const made: PurchaseReturn = {
      id,
      businessId,
      supplierId: supplier.id,
      supplierName: supplier.name,
      supplierCode: supplier.supplierCode,
      originalPurchaseId: purchase.id,
      originalPurchaseNumber: purchase.purchaseNumber,
      ...invoiceOf(state, purchase),
      supplierInvoiceNumber: purchase.supplierInvoiceNumber,
      returnNumber: `PR-${String(number).padStart(6, "0")}`,
      returnDate: input.returnDate || todayKey(),
      status: "DRAFT",
      reason: input.reason,
      reasonNotes: input.reasonNotes,
      ...totals,
      items: totals.items.map((item) => ({ ...item, purchaseReturnId: id })),
      adjustmentStatus: "NONE",
      createdByUserId: actor.userId,
      createdByUserName: actor.userName,
      createdAt: now,
      updatedAt: now,
    };
    return [{ ...numbered, returns: state.returns.concat(made) }, made];
  });
  tell(purchaseReturn, "PURCHASE_RETURN_CREATED", summaryOf(purchaseReturn));
  return { success: true, purchaseReturn };
}

/** A purchase that came without its invoice, as from an older backup, is cited by its own number. */
function invoiceOf({ invoices }: PurchasesState, { id, purchaseNumber }: PurchaseDraft) {
  const invoice = invoices.find(({ purchaseId }) => purchaseId === id);
  return {
    originalPurchaseInvoiceId: invoice?.id ?? `inv_${id}`,
    originalPurchaseInvoiceNumber: invoice?.purchaseInvoiceNumber ?? `PUR-INV-${purchaseNumber.replace("PUR-", "")}`,
  };
}

const summaryOf = ({ id, returnNumber, originalPurchaseId, supplierId, grandTotal }: PurchaseReturn) => ({
  returnId: id,
  returnNumber,
  originalPurchaseId,
  supplierId,
  grandTotal,
});

const tell = (
  { businessId, id: aggregateId }: PurchaseReturn,
  eventType: string,
  payload: Record<string, unknown>,
  aggregateType = "PURCHASE_RETURN",
): string => financialEngine.recordOutboxEvent({ businessId, eventType, aggregateType, aggregateId, payload }).id;

type Refusal = Extract<PurchaseReturnFinalizeResult, { success: false }>;

const simulated = (stage: string): string => `Simulated failure at ${stage} stage for atomic rollback test`;

export function finalizePurchaseReturn(request: PurchaseReturnFinalizeRequest): PurchaseReturnFinalizeResult {
  const { businessId, returnId, idempotencyKey, forceFailAtStage } = request;
  return replayable<PurchaseReturnFinalizeResult>(idempotencyKey, answersOf(businessId), () => {
    const found = getPurchaseReturn(businessId, returnId);
    if (forceFailAtStage === "VALIDATION") return takenBack(found, simulated(forceFailAtStage));
    const checked = check(found, request);
    if (!checked.success) return checked;
    try {
      return allOrNothing(() => post(checked, request));
    } catch (error) {
      return takenBack(checked.purchaseReturn, causeOf(error));
    }
  }) as PurchaseReturnFinalizeResult;
}

/** A failed return lets go of its pieces; it can be completed later. */
function takenBack(purchaseReturn: PurchaseReturn | null, cause: string): Refusal {
  if (purchaseReturn && (purchaseReturn.status === "DRAFT" || purchaseReturn.status === "FAILED")) {
    putReturn(purchaseReturn, { ...purchaseReturn, status: "FAILED", updatedAt: nowIso() });
  }
  const error = `Purchase return finalization failed and rolled back: ${cause}`;
  return { success: false, error, errorCode: "FINALIZATION_TRANSACTION_FAILED" };
}

const putReturn = (before: PurchaseReturn, after: PurchaseReturn): void =>
  changePurchases(before.businessId, (state) => [
    { ...state, returns: replaced(state.returns, before, after) },
    undefined,
  ]);

interface Checked {
  success: true;
  purchaseReturn: PurchaseReturn;
  purchase: PurchaseDraft;
}

function check(
  purchaseReturn: PurchaseReturn | null,
  { businessId, actorRole = "CLIENT_ADMIN" }: PurchaseReturnFinalizeRequest,
): Checked | Refusal {
  const no = (errorCode: Refusal["errorCode"], error: string): Refusal => ({ success: false, error, errorCode });
  if (!purchaseReturn) return no("RETURN_NOT_FOUND", "Purchase return record not found for this tenant.");
  const { status, supplierId, originalPurchaseId } = purchaseReturn;
  if (status === "COMPLETED") return no("ALREADY_COMPLETED", "Purchase return has already been completed.");
  if (status === "CANCELLED" || status === "VOIDED") {
    return no("INVALID_STATUS", `Cannot finalize return in ${status} status.`);
  }
  if (!hasPurchaseReturnPermission(actorRole, "purchase_returns.complete")) {
    return no("PERMISSION_DENIED", "Forbidden: Insufficient permissions to finalize purchase return.");
  }
  const purchase = getPurchaseDraft(businessId, originalPurchaseId);
  if (!purchase) return no("PURCHASE_NOT_FOUND", "Original purchase record not found or tenant mismatch.");
  if (purchase.supplier.supplierId !== supplierId) {
    const error = "Supplier mismatch: Purchase return supplier does not match original purchase supplier.";
    return no("SUPPLIER_MISMATCH", error);
  }
  for (const { originalPurchaseItemId: lineId, returnQuantity, productName } of purchaseReturn.items) {
    const bought = purchase.items.find(({ id }) => id === lineId)?.quantity ?? 0;
    const available = quantityOf(bought - returnedOf(businessId, purchase.id, lineId, purchaseReturn.id));
    if (returnQuantity > available) {
      const asked = `Requested return quantity (${returnQuantity}) for product "${productName}"`;
      const error = `Concurrent return conflict: ${asked} exceeds current returnable quantity (${available}).`;
      return no("RETURN_QUANTITY_EXCEEDED", error);
    }
  }
  return { success: true, purchaseReturn, purchase };
}

interface Person {
  id: string;
  name: string;
}

function post(
  { purchaseReturn, purchase }: Checked,
  { actorUserId = "usr_admin", actorUserName = "Admin User", forceFailAtStage }: PurchaseReturnFinalizeRequest,
): PurchaseReturnCompleted {
  const reach = (...stages: string[]) => {
    if (forceFailAtStage && stages.includes(forceFailAtStage)) failWith(simulated(stages.join("/")));
  };
  const { businessId, id: returnId, returnNumber, reason, reasonNotes, supplierId, grandTotal } = purchaseReturn;
  const person: Person = { id: actorUserId, name: actorUserName };
  const now = nowIso();

  reach("RETURN_RECORD");
  reach("INVENTORY");
  const movements = moveBack(purchaseReturn, person, "OUT", {
    movementType: "PURCHASE_RETURN",
    reason: `Purchase Return ${returnNumber} - ${reason}`,
    notes: reasonNotes,
  });

  reach("LEDGER");
  const posted = supplierEngine.postSupplierLedgerEntry(businessId, person, {
    supplierId,
    entryType: "PURCHASE_RETURN",
    referenceType: "PURCHASE_RETURN",
    referenceId: returnId,
    debit: grandTotal,
    credit: 0,
    description: `Purchase Return ${returnNumber} against Purchase ${purchase.purchaseNumber}`,
  });
  if (!posted.success) return failWith(posted.error);

  reach("PAYABLE", "CREDIT");
  const owed = purchase.outstandingAmount ?? 0;
  const credit = owed >= grandTotal ? undefined : creditFor(purchaseReturn, owed, now);

  reach("OUTBOX");
  const completed: PurchaseReturn = {
    ...purchaseReturn,
    status: "COMPLETED",
    adjustmentStatus: credit ? "CREDIT_DUE" : "ADJUSTED",
    supplierCreditRecordId: credit?.id,
    updatedAt: now,
  };
  const { adjustmentStatus } = completed;
  const change = { returnId, itemCount: purchaseReturn.items.length, movementType: "PURCHASE_RETURN" };
  const trace: PurchaseReturnCascadeTrace = {
    purchaseId: purchase.id,
    purchaseNumber: purchase.purchaseNumber,
    returnId,
    returnNumber,
    supplierId,
    inventoryMovementIds: movements.map(({ id }) => id),
    supplierLedgerEntryId: posted.entry.id,
    supplierCreditRecordId: credit?.id,
    outboxEventIds: [
      tell(completed, "PURCHASE_RETURN_COMPLETED", { ...summaryOf(completed), adjustmentStatus }),
      tell(completed, "INVENTORY_CHANGED", change, "INVENTORY"),
    ],
    auditLogId: `aud_ret_${nowMs()}_comp`,
    completedAt: now,
  };
  changePurchases(businessId, (state) => [
    {
      ...state,
      purchases: withOutstanding(state, purchase, Math.max(0, owed - grandTotal)),
      returns: replaced(state.returns, purchaseReturn, completed),
      supplierCredits: credit ? state.supplierCredits.concat(credit) : state.supplierCredits,
      returnTraces: state.returnTraces.concat(trace),
    },
    undefined,
  ]);
  return {
    success: true,
    purchaseReturn: completed,
    inventoryMovements: movements,
    supplierLedgerEntry: posted.entry,
    supplierCreditRecord: credit,
    cascadeTrace: trace,
  };
}

const withOutstanding = ({ purchases }: PurchasesState, purchase: PurchaseDraft, outstandingAmount: number) =>
  replaced(purchases, purchase, { ...purchase, outstandingAmount: roundPaise(outstandingAmount) });

/** What was paid for and has gone back, the supplier owes. */
function creditFor(purchaseReturn: PurchaseReturn, owed: number, now: string): SupplierCredit {
  const { businessId, supplierId, supplierName, supplierCode, returnNumber, originalPurchaseId } = purchaseReturn;
  const why = owed > 0 ? "Paid purchase excess" : "Fully paid purchase return";
  return {
    id: newId("sc", 4),
    businessId,
    supplierId,
    supplierName,
    supplierCode,
    purchaseReturnId: purchaseReturn.id,
    returnNumber,
    originalPurchaseId,
    amount: roundPaise(purchaseReturn.grandTotal - Math.max(0, owed)),
    status: "CREDIT_DUE",
    notes: `Supplier Credit issued for Purchase Return ${returnNumber} (${why})`,
    createdAt: now,
    updatedAt: now,
  };
}

const moveBack = (
  { businessId, id: referenceId, items, isTaxInCost }: PurchaseReturn,
  { id: createdByUserId, name: createdByUserName }: Person,
  direction: "IN" | "OUT",
  how: Pick<StockMovementRequest, "movementType" | "reason" | "notes">,
) =>
  moveGoods(
    businessId,
    items.map((item) => ({
      ...item,
      quantity: item.returnQuantity,
      unitCost: item.originalUnitCost,
      taxInCost: taxInCost(businessId, { isTaxInCost }, item),
    })),
    { direction, referenceType: how.movementType, referenceId, createdByUserId, createdByUserName, ...how },
  );

export function voidPurchaseReturn(
  businessId: string,
  returnId: string,
  actor: PurchaseActor,
  reason = "Administrative Reversal",
): PurchaseReturnVoidOutcome {
  const purchaseReturn = getPurchaseReturn(businessId, returnId);
  if (!purchaseReturn) return refused("NOT_FOUND", "Purchase return record not found.");
  const { status, returnNumber } = purchaseReturn;
  if (status !== "COMPLETED") {
    return refused("WRONG_STATE", `Only COMPLETED purchase returns can be voided. Current status: ${status}`);
  }
  if (!hasPurchaseReturnPermission(actor.role, "purchase_returns.void")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient permissions to void purchase return.");
  }
  try {
    const voided = allOrNothing(() => postVoid(purchaseReturn, actor, reason));
    return { success: true, message: `Purchase Return ${returnNumber} voided successfully.`, purchaseReturn: voided };
  } catch (error) {
    return refused("INVALID", causeOf(error));
  }
}

function postVoid(purchaseReturn: PurchaseReturn, { userId, userName }: PurchaseActor, reason: string): PurchaseReturn {
  const { businessId, id: returnId, returnNumber, supplierId, grandTotal } = purchaseReturn;
  const person: Person = { id: userId, name: userName };
  const now = nowIso();
  moveBack(purchaseReturn, person, "IN", {
    movementType: "REVERSAL",
    reason: `Void Purchase Return ${returnNumber}: ${reason}`,
  });
  const posted = supplierEngine.postSupplierLedgerEntry(businessId, person, {
    supplierId,
    entryType: "REVERSAL",
    referenceType: "REVERSAL",
    referenceId: returnId,
    debit: 0,
    credit: grandTotal,
    description: `Reversal of Purchase Return ${returnNumber} - ${reason}`,
  });
  if (!posted.success) return failWith(posted.error);

  const voided: PurchaseReturn = { ...purchaseReturn, status: "VOIDED", updatedAt: now };
  changePurchases(businessId, (state) => {
    const credit = state.supplierCredits.find(({ id }) => id === purchaseReturn.supplierCreditRecordId);
    const purchase = state.purchases.find(({ id }) => id === purchaseReturn.originalPurchaseId);
    const notes = `Credit voided due to Return ${returnNumber} voiding`;
    // What the credit covered is withdrawn with it; only the rest is owed on the purchase again.
    const owed = (purchase?.outstandingAmount ?? 0) + grandTotal - (credit?.amount ?? 0);
    return [
      {
        ...state,
        purchases: purchase ? withOutstanding(state, purchase, owed) : state.purchases,
        returns: replaced(state.returns, purchaseReturn, voided),
        supplierCredits: credit
          ? replaced(state.supplierCredits, credit, { ...credit, status: "NONE", notes, updatedAt: now })
          : state.supplierCredits,
      },
      undefined,
    ];
  });
  tell(voided, "PURCHASE_RETURN_VOIDED", { returnId, returnNumber, reason });
  return voided;
}

export function queryPurchaseReturns(query: PurchaseReturnQuery): PurchaseReturnQueryResult {
  const { businessId, supplierId, originalPurchaseId, status = "ALL", page = 1, limit = 10 } = query;
  const term = (query.search ?? "").trim().toLowerCase();
  const says = (found: PurchaseReturn) =>
    [
      found.returnNumber,
      found.originalPurchaseNumber,
      found.supplierName,
      found.supplierCode,
      found.supplierInvoiceNumber ?? "",
    ].some((text) => text.toLowerCase().includes(term));
  const found = readPurchases(businessId).returns.filter(
    (purchaseReturn) =>
      (status === "ALL" || purchaseReturn.status === status) &&
      (!supplierId || purchaseReturn.supplierId === supplierId) &&
      (!originalPurchaseId || purchaseReturn.originalPurchaseId === originalPurchaseId) &&
      (!term || says(purchaseReturn)),
  );
  const completed = found.filter((purchaseReturn) => purchaseReturn.status === "COMPLETED");
  const credited = completed.filter(({ adjustmentStatus }) => adjustmentStatus === "CREDIT_DUE");
  return {
    returns: newestFirst(found).slice((page - 1) * limit, page * limit),
    total: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    metrics: {
      totalReturnsCount: completed.length,
      completedReturnsValue: sumOf(completed, ({ grandTotal }) => grandTotal),
      totalCreditsIssuedValue: sumOf(credited, ({ grandTotal }) => grandTotal),
    },
  };
}
