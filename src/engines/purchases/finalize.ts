/**
 * A purchase becomes final: goods into stock, their cost into the average, the bill on the supplier's khata, what was
 * paid out of the shop's money. All of it, or nothing.
 */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { Refused, refused } from "../../shared/refused.ts";
import { accountOfMethod } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import type { PartyActor } from "../../utils/parties/types.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { type SupplierLedgerEntry, type SupplierLedgerPosting, supplierEngine } from "../suppliers/index.ts";
import { asInput, getPurchaseDraft, hasPurchasePermission, newestFirst, withPurchase } from "./drafts.ts";
import { moveGoods } from "./moveGoods.ts";
import { changePurchases, logged, readPurchases } from "./purchaseBook.ts";
import { costingReferenceOf } from "./returnTotals.ts";
import { calculatePurchaseTotals, costOfLine, taxInCost } from "./totals.ts";
import type {
  PurchaseBusinessSnapshot,
  PurchaseCascadeTrace,
  PurchaseCompleted,
  PurchaseDraft,
  PurchaseFailureStage,
  PurchaseFinalizeRequest,
  PurchaseFinalizeResult,
  PurchaseFinancialMovement,
  PurchaseInvoice,
  PurchaseLineItem,
  PurchasePayment,
  PurchasePaymentInput,
  PurchaseTotals,
} from "./types.ts";

export const listPurchaseInvoices = (businessId: string): PurchaseInvoice[] =>
  newestFirst(readPurchases(businessId).invoices);

export const getPurchaseCascadeTrace = (businessId: string, purchaseId: string): PurchaseCascadeTrace | null =>
  readPurchases(businessId).traces.find((trace) => trace.purchaseId === purchaseId) ?? null;

export function nextPurchaseInvoiceNumber(businessId: string): string {
  const prefix = getBusinessProfile(businessId)?.invoiceSettings?.prefix;
  const number = changePurchases(businessId, (state) => nextNumber(state, "invoice"));
  return `${prefix ? `PINV-${prefix}` : "PUR-INV-"}${String(number).padStart(6, "0")}`;
}

export function finalizePurchase(request: PurchaseFinalizeRequest): PurchaseFinalizeResult {
  const { businessId, purchaseId, idempotencyKey } = request;
  return replayable<PurchaseFinalizeResult>(idempotencyKey, answersOf(businessId), () => {
    const purchase = getPurchaseDraft(businessId, purchaseId);
    if (purchase?.status === "COMPLETED") return alreadyCompleted(purchase);
    const checked = check(purchase, request);
    if (!checked.success) return checked;
    return post(checked, request);
  }) as PurchaseFinalizeResult;
}

function alreadyCompleted(purchase: PurchaseDraft): PurchaseCompleted {
  const { businessId, id } = purchase;
  const invoice = listPurchaseInvoices(businessId).find(({ purchaseId }) => purchaseId === id);
  const cascadeTrace = getPurchaseCascadeTrace(businessId, id) ?? undefined;
  return { success: true, purchase, invoice, cascadeTrace, isIdempotentReplay: true };
}

type Refusal = Extract<PurchaseFinalizeResult, { success: false }>;
interface Checked {
  success: true;
  purchase: PurchaseDraft;
  totals: PurchaseTotals;
  paidAmount: number;
  outstandingAmount: number;
}

/** Everything that can be said without writing. The totals are worked out anew: prices and states may have changed. */
function check(purchase: PurchaseDraft | null, request: PurchaseFinalizeRequest): Checked | Refusal {
  const { businessId, payments = [], actorRole = "CLIENT_ADMIN" } = request;
  if (!purchase) return refused("DRAFT_NOT_FOUND", "Purchase draft not found or unauthorized for this business.");
  if (purchase.status === "CANCELLED") {
    return refused("DRAFT_CANCELLED", "Cannot finalize a cancelled purchase draft.");
  }
  if (!hasPurchasePermission(actorRole, "purchases.complete")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient permissions to complete purchases.");
  }
  const { supplierId, supplierName } = purchase.supplier;
  const supplier = supplierEngine.getSupplierById(businessId, supplierId);
  if (!supplier) return refused("SUPPLIER_NOT_FOUND", `Supplier "${supplierName}" not found or unauthorized.`);
  if (supplier.status === "ARCHIVED") {
    const advice = "Reactivate supplier before finalizing purchases.";
    return refused("SUPPLIER_ARCHIVED", `Supplier "${supplier.name}" is archived. ${advice}`);
  }
  if (purchase.items.length === 0) return refused("EMPTY_ITEMS", "Purchase must contain at least one line item.");
  for (const item of purchase.items) {
    const wrong = wrongItem(businessId, item);
    if (wrong) return wrong;
  }

  const totals = calculatePurchaseTotals(
    businessId,
    purchase.supplier,
    purchase.items.map(asInput),
    purchase.orderDiscountType,
    purchase.orderDiscountValue,
    purchase.paymentTerms,
    purchase.creditDays,
    purchase.paidAmount,
  );
  const { grandTotal } = totals;
  const isCash = purchase.paymentTerms === "CASH";
  const planned = isCash ? grandTotal : roundPaise(purchase.paidAmount ?? 0);
  const paidAmount = payments.length > 0 ? sumOf(payments, ({ amount }) => amount) : planned;
  if (isCash && paidAmount < grandTotal) {
    const amounts = `Expected: ₹${grandTotal}, Provided: ₹${paidAmount}`;
    return refused("INSUFFICIENT_CASH_PAYMENT", `Cash purchases require full payment. ${amounts}.`);
  }
  if (paidAmount > grandTotal) {
    const error = `Paid amount ₹${paidAmount} cannot exceed Purchase Grand Total ₹${grandTotal}.`;
    return refused("EXCESS_PAYMENT", error);
  }
  const outstandingAmount = roundPaise(grandTotal - paidAmount);
  const { creditLimit = 0, totalPayable = 0 } = supplier;
  if (outstandingAmount > 0 && creditLimit > 0 && roundPaise(totalPayable + outstandingAmount) > creditLimit) {
    const amounts = [
      `Credit Limit: ${formatInr(creditLimit)}`,
      `Current Outstanding: ${formatInr(totalPayable)}`,
      `New Purchase Outstanding: ${formatInr(outstandingAmount)}`,
    ];
    const error = `Supplier credit limit exceeded for "${supplier.name}". ${amounts.join(", ")}.`;
    return refused("CREDIT_LIMIT_EXCEEDED", error);
  }
  return { success: true, purchase, totals, paidAmount, outstandingAmount };
}

function wrongItem(businessId: string, item: PurchaseLineItem): Refusal | undefined {
  const { productId, productName, quantity, unit, unitCost } = item;
  const product = productCatalogEngine.getProductById(businessId, productId);
  if (!product) {
    return refused("INVALID_PRODUCT", `Product ID "${productId}" not found or unauthorized for this tenant.`);
  }
  if (product.status === "ARCHIVED") {
    const error = `Product "${product.name}" is archived. Cannot complete purchase for archived items.`;
    return refused("PRODUCT_ARCHIVED", error);
  }
  if (!(quantity > 0)) {
    const error = `Invalid purchase quantity ${quantity} for item "${productName}". Quantity must be greater than zero.`;
    return refused("INVALID_QUANTITY", error);
  }
  if (!item.allowDecimal && !Number.isInteger(quantity)) {
    const error = `Fractional quantity ${quantity} not allowed for product unit "${unit}" on "${productName}".`;
    return refused("INVALID_DECIMAL_PRECISION", error);
  }
  if (unitCost < 0) {
    const error = `Invalid unit cost ₹${unitCost} for item "${productName}". Cost cannot be negative.`;
    return refused("INVALID_UNIT_COST", error);
  }
  return undefined;
}

/** What a failed step of a posting says; the posting is then taken back. */
export const failWith = (error: string): never => {
  throw new Refused("INVALID", error);
};

export const causeOf = (error: unknown): string => (error instanceof Error && error.message) || "Unknown error";

function post(checked: Checked, request: PurchaseFinalizeRequest): PurchaseFinalizeResult {
  const { businessId } = request;
  try {
    return allOrNothing(() => postAll(checked, request));
  } catch (error) {
    const failed: PurchaseDraft = { ...checked.purchase, status: "FAILED", updatedAt: nowIso() };
    changePurchases(businessId, (state) => [withPurchase(state, checked.purchase, failed), undefined]);
    const reason = `Purchase finalization failed and rolled back: ${causeOf(error)}`;
    return refused("FINALIZATION_TRANSACTION_FAILED", reason);
  }
}

function postAll(checked: Checked, request: PurchaseFinalizeRequest): PurchaseCompleted {
  const { purchase, totals, paidAmount, outstandingAmount } = checked;
  const { businessId, actorUserId: userId = "usr_admin", actorUserName: userName = "Admin User" } = request;
  const made = { createdAt: nowIso(), createdByUserId: userId, createdByUserName: userName };
  const reach = (stage: PurchaseFailureStage) => {
    if (request.forceFailAtStage === stage) failWith(`Simulated failure at ${stage} stage for atomic rollback test`);
  };

  reach("INVOICE");
  const invoice = invoiceOf(checked, made);
  const { purchaseId, purchaseNumber, purchaseInvoiceNumber, supplierInvoiceNumber } = invoice;
  reach("INVENTORY");
  const inventoryMovements = moveGoods(
    businessId,
    totals.items.map((item) => ({
      ...item,
      costingReference: costingReferenceOf(purchase, item),
      taxInCost: taxInCost(businessId, totals, item),
      sum: costOfLine(businessId, totals, item),
    })),
    {
      movementType: "PURCHASE",
      direction: "IN",
      referenceType: "PURCHASE",
      referenceId: purchaseId,
      reason: `Purchase Completed (${purchaseNumber})`,
      createdByUserId: userId,
      createdByUserName: userName,
    },
  );
  reach("LEDGER");
  const supplierLedgerEntry = postToKhata(invoice, { id: userId, name: userName });
  reach("PAYMENT");
  const given: readonly PurchasePaymentInput[] = request.payments?.length
    ? request.payments
    : [{ method: "CASH", amount: paidAmount, reference: `PUR_${purchaseId}` }];
  const paid = given.filter(({ amount }) => amount > 0).map((payment) => payOut(payment, invoice, made));
  const payments = paid.map(([payment]) => payment);
  const financialMovements = paid.map(([, movement]) => movement);
  reach("OUTBOX");
  const outboxEventIds = tellOthers(purchase, invoice);
  const trace: PurchaseCascadeTrace = {
    purchaseId,
    purchaseNumber,
    invoiceId: invoice.id,
    purchaseInvoiceNumber,
    supplierInvoiceNumber,
    supplierSnapshot: purchase.supplier,
    inventoryMovementIds: inventoryMovements.map(({ id }) => id),
    supplierLedgerEntryId: supplierLedgerEntry.id,
    paymentIds: payments.map(({ id }) => id),
    financialMovementIds: financialMovements.map(({ id }) => id),
    outboxEventIds,
    auditLogId: `paud_${nowMs()}_comp`,
    completedAt: made.createdAt,
  };
  const { isTaxExempt: _exempt, creditDays: _days, ...amounts } = totals;
  const completed: PurchaseDraft = {
    ...purchase,
    ...amounts,
    paidAmount,
    outstandingAmount,
    status: "COMPLETED",
    notes: request.notes || purchase.notes,
    updatedAt: made.createdAt,
  };
  const amountsText = `Total: ₹${totals.grandTotal}, Paid: ₹${paidAmount}, Outstanding: ₹${outstandingAmount}`;
  const details = `Completed Purchase ${purchaseNumber} (Invoice: ${purchaseInvoiceNumber}) - ${amountsText}`;
  const log = logged(completed, { userId, userName }, "PURCHASE_COMPLETED", details);
  changePurchases(businessId, (state) => [
    {
      ...withPurchase(state, purchase, completed, [log]),
      invoices: state.invoices.concat(invoice),
      payments: state.payments.concat(payments),
      financialMovements: state.financialMovements.concat(financialMovements),
      traces: state.traces.concat(trace),
    },
    undefined,
  ]);
  return {
    success: true,
    purchase: completed,
    invoice,
    inventoryMovements,
    supplierLedgerEntry,
    payments,
    financialMovements,
    cascadeTrace: trace,
  };
}

interface Made {
  createdAt: string;
  createdByUserId: string;
  createdByUserName: string;
}

function invoiceOf({ purchase, totals, paidAmount, outstandingAmount }: Checked, made: Made): PurchaseInvoice {
  const { businessId, supplier } = purchase;
  return {
    id: newId("pinv", 5),
    businessId,
    purchaseId: purchase.id,
    purchaseInvoiceNumber: nextPurchaseInvoiceNumber(businessId),
    supplierInvoiceNumber: purchase.supplierInvoiceNumber,
    purchaseNumber: purchase.purchaseNumber,
    invoiceDate: purchase.purchaseDate || toLocalDateKey(made.createdAt),
    businessSnapshot: buyer(businessId, supplier.state),
    supplierSnapshot: supplier,
    items: totals.items,
    subtotal: totals.subtotal,
    totalDiscount: totals.totalDiscount,
    taxableAmount: totals.taxableAmount,
    cgstTotal: totals.cgstTotal,
    sgstTotal: totals.sgstTotal,
    igstTotal: totals.igstTotal,
    taxTotal: totals.taxTotal,
    roundOff: totals.roundOff,
    grandTotal: totals.grandTotal,
    paidAmount,
    outstandingAmount,
    paymentTerms: purchase.paymentTerms,
    ...made,
  };
}

/** The supplier is owed the goods, less what was paid for them at once. Answers the entry of the goods. */
function postToKhata(invoice: PurchaseInvoice, actor: PartyActor): SupplierLedgerEntry {
  const { businessId, purchaseId, purchaseInvoiceNumber, supplierInvoiceNumber, paidAmount } = invoice;
  const enter = (
    posting: Pick<SupplierLedgerPosting, "entryType" | "referenceType" | "debit" | "credit" | "description">,
  ) => {
    const outcome = supplierEngine.postSupplierLedgerEntry(businessId, actor, {
      supplierId: invoice.supplierSnapshot.supplierId,
      referenceId: purchaseId,
      entryDate: invoice.invoiceDate,
      ...posting,
    });
    return outcome.success ? outcome.entry : failWith(outcome.error);
  };
  const goods = enter({
    entryType: "PURCHASE_INVOICE",
    referenceType: "PURCHASE_INVOICE",
    debit: 0,
    credit: invoice.grandTotal,
    description: `Purchase Invoice #${purchaseInvoiceNumber} (Supplier Inv: ${supplierInvoiceNumber || "N/A"})`,
  });
  if (paidAmount > 0) {
    enter({
      entryType: "SUPPLIER_PAYMENT",
      referenceType: "SUPPLIER_PAYMENT",
      debit: paidAmount,
      credit: 0,
      description: `Payment for Purchase Invoice #${purchaseInvoiceNumber}`,
    });
  }
  return goods;
}

function buyer(businessId: string, supplierState: string | undefined): PurchaseBusinessSnapshot {
  const profile = getBusinessProfile(businessId);
  return {
    legalName: profile?.legalBusinessName || profile?.businessName || "Business Name",
    tradeName: profile?.businessName,
    gstin: profile?.taxSettings?.gstin,
    address: profile?.address?.addressLine1,
    state: profile?.address?.state || supplierState,
  };
}

function payOut(
  { method, amount, reference }: PurchasePaymentInput,
  invoice: PurchaseInvoice,
  made: Made,
): [PurchasePayment, PurchaseFinancialMovement] {
  const { businessId, purchaseId, id: invoiceId, purchaseNumber, purchaseInvoiceNumber } = invoice;
  const whose = { businessId, purchaseId, invoiceId };
  const payment: PurchasePayment = {
    id: newId("pay_pur", 4),
    ...whose,
    supplierId: invoice.supplierSnapshot.supplierId,
    amount: roundPaise(amount),
    paymentMethod: method,
    status: "PAID",
    referenceNumber: reference || invoice.supplierInvoiceNumber,
    ...made,
  };
  const movement: PurchaseFinancialMovement = {
    id: newId("fin_pur", 4),
    ...whose,
    paymentId: payment.id,
    accountType: accountOfMethod(method),
    direction: "OUT",
    amount: payment.amount,
    reference: reference || `PURCHASE_${purchaseNumber}`,
    description: `Purchase payment via ${method} for Invoice #${purchaseInvoiceNumber}`,
    ...made,
  };
  return [payment, movement];
}

function tellOthers({ businessId, id: purchaseId, purchaseNumber, supplier }: PurchaseDraft, invoice: PurchaseInvoice) {
  const { id: invoiceId, purchaseInvoiceNumber, grandTotal, paidAmount, outstandingAmount, items } = invoice;
  const { supplierId } = supplier;
  const tell = (eventType: string, aggregateType: string, aggregateId: string, payload: Record<string, unknown>) =>
    financialEngine.recordOutboxEvent({ businessId, eventType, aggregateType, aggregateId, payload }).id;
  const amounts = { grandTotal, paidAmount, outstandingAmount };
  const change = { purchaseId, itemCount: items.length, movementType: "PURCHASE" };
  return [
    tell("PURCHASE_COMPLETED", "PURCHASE", purchaseId, { purchaseId, purchaseNumber, ...amounts, supplierId }),
    tell("PURCHASE_INVOICE_CREATED", "INVOICE", invoiceId, {
      invoiceId,
      purchaseInvoiceNumber,
      purchaseId,
      grandTotal,
    }),
    tell("INVENTORY_CHANGED", "INVENTORY", purchaseId, change),
  ];
}
