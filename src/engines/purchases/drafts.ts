/** Purchases before they count: written down, changed, cancelled. Stock and ledgers hear nothing of them. */
import { nowIso } from "../../shared/clock.ts";
import { addDays, financialYearOf, todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { formatInr, sumOf } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { nextNumber } from "../../utils/books/nextNumber.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { hasRight } from "../hasRight.ts";
import { type Supplier, supplierEngine } from "../suppliers/index.ts";
import { changePurchases, logged, type PurchasesState, readPurchases } from "./purchaseBook.ts";
import { calculatePurchaseTotals } from "./totals.ts";
import type {
  PurchaseActor,
  PurchaseDraft,
  PurchaseDraftInput,
  PurchaseDraftOutcome,
  PurchaseDraftPatch,
  PurchaseLineInput,
  PurchaseLineItem,
  PurchasePermission,
  PurchaseQuery,
  PurchaseQueryResult,
  PurchaseSupplierSnapshot,
} from "./types.ts";

export const hasPurchasePermission = (role: string | undefined, permission: PurchasePermission): boolean =>
  hasRight(role, permission, ["purchases.view", "purchases.create"]);

export const getPurchaseDraft = (businessId: string, purchaseId: string): PurchaseDraft | null =>
  readPurchases(businessId).purchases.find(({ id }) => id === purchaseId) ?? null;

/**
 * Whether the supplier's bill number stands on another purchase of the same financial year: many suppliers begin at 1
 * every April.
 */
export function isDuplicateSupplierInvoiceNumber(
  businessId: string,
  supplierId: string,
  supplierInvoiceNumber: string | undefined,
  exceptPurchaseId?: string,
  purchaseDate = todayKey(),
): boolean {
  const number = sameNumber(supplierInvoiceNumber);
  if (!number) return false;
  return readPurchases(businessId).purchases.some(
    (known) =>
      known.supplier.supplierId === supplierId &&
      known.id !== exceptPurchaseId &&
      known.status !== "CANCELLED" &&
      sameNumber(known.supplierInvoiceNumber) === number &&
      financialYearOf(known.purchaseDate) === financialYearOf(purchaseDate),
  );
}

const sameNumber = (number = ""): string => number.trim().toLowerCase();

/** The supplier as the bill names him, whatever becomes of his entry. */
export const supplierOnBill = (supplier: Supplier): PurchaseSupplierSnapshot => ({
  supplierId: supplier.id,
  supplierCode: supplier.supplierCode,
  supplierName: supplier.name,
  companyName: supplier.companyName,
  mobile: supplier.mobile,
  email: supplier.email,
  address: supplier.address && `${supplier.address}, ${supplier.city ?? ""} ${supplier.state ?? ""}`.trim(),
  gstin: supplier.gstin,
  state: supplier.state,
  country: supplier.country || "India",
  creditDays: supplier.creditDays ?? 30,
  creditLimit: supplier.creditLimit ?? 100000,
});

export function createPurchaseDraft(
  businessId: string,
  input: PurchaseDraftInput,
  actor: PurchaseActor,
): PurchaseDraftOutcome {
  if (!hasPurchasePermission(actor.role, "purchases.create")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient purchase creation permissions.");
  }
  const supplier = supplierEngine.getSupplierById(businessId, input.supplierId);
  if (!supplier) return refused("INVALID", "Invalid supplier selection for this business.");
  if (supplier.status === "ARCHIVED") {
    return refused("WRONG_STATE", "Cannot create purchase for archived supplier. Restore supplier first.");
  }
  const purchaseDate = input.purchaseDate || todayKey();
  const billNumber = input.supplierInvoiceNumber;
  if (isDuplicateSupplierInvoiceNumber(businessId, supplier.id, billNumber, undefined, purchaseDate)) {
    return refused("ALREADY_EXISTS", `Supplier Invoice Number "${billNumber}" already exists for this supplier.`);
  }
  if (!input.items?.length) return refused("INVALID", "Purchase draft must include at least one product item.");
  const wrong = wrongLine(businessId, input.items);
  if (wrong) return refused("INVALID", wrong);

  const snapshot = supplierOnBill(supplier);
  const { orderDiscountType = "FIXED", orderDiscountValue = 0, paymentTerms = "CREDIT" } = input;
  const totals = calculatePurchaseTotals(
    businessId,
    snapshot,
    input.items,
    orderDiscountType,
    orderDiscountValue,
    paymentTerms,
    input.creditDays,
    input.paidAmount,
  );
  const now = nowIso();
  return changePurchases<PurchaseDraftOutcome>(businessId, (state) => {
    const [numbered, number] = nextNumber(state, "purchase");
    const draft: PurchaseDraft = {
      id: newId("pur_draft", 4),
      businessId,
      purchaseNumber: `PUR-${String(number).padStart(6, "0")}`,
      supplierInvoiceNumber: billNumber?.trim() || undefined,
      supplier: snapshot,
      status: "DRAFT",
      ...totals,
      orderDiscountType,
      orderDiscountValue,
      paymentTerms,
      dueDate: input.dueDate || addDays(purchaseDate, totals.creditDays),
      purchaseDate,
      expectedPaymentDate: input.expectedPaymentDate,
      internalNotes: input.internalNotes,
      supplierReference: input.supplierReference,
      notes: input.notes,
      createdByUserId: actor.userId,
      createdByUserName: actor.userName,
      createdAt: now,
      updatedAt: now,
    };
    const whose = `supplier ${snapshot.supplierName} (${snapshot.supplierCode})`;
    const what = `Created Purchase Draft ${draft.purchaseNumber} for ${whose} with ${draft.items.length} items`;
    const log = logged(draft, actor, "PURCHASE_DRAFT_CREATED", `${what}. Total: ${formatInr(draft.grandTotal)}`);
    return [
      { ...numbered, purchases: state.purchases.concat(draft), auditLogs: state.auditLogs.concat(log) },
      { success: true, draft },
    ];
  });
}

function wrongLine(businessId: string, lines: readonly PurchaseLineInput[]): string | undefined {
  for (const { productId, quantity } of lines) {
    const product = productCatalogEngine.getProductById(businessId, productId);
    if (!product) return `Product ${productId} not found in current business catalog.`;
    if (!(quantity > 0)) return `Quantity for product "${product.name}" must be greater than zero.`;
  }
  return undefined;
}

/** A stored line as it was once given, to be worked out anew. */
export const asInput = (item: PurchaseLineItem): PurchaseLineInput => ({
  productId: item.productId,
  quantity: item.quantity,
  unitCost: item.unitCost,
  discountType: item.discountType,
  discountValue: item.discountValue,
  taxRate: item.taxRate,
});

export function updatePurchaseDraft(
  businessId: string,
  patch: PurchaseDraftPatch,
  actor: PurchaseActor,
): PurchaseDraftOutcome {
  const known = getPurchaseDraft(businessId, patch.id);
  if (!known) return refused("NOT_FOUND", "Purchase draft not found or access denied.");
  if (known.status === "CANCELLED") return refused("WRONG_STATE", "Cannot edit a cancelled purchase draft.");
  if (known.status === "COMPLETED") return refused("WRONG_STATE", "Cannot edit a completed purchase.");
  if (!hasPurchasePermission(actor.role, "purchases.update")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient purchase update permissions.");
  }
  let { supplier } = known;
  if (patch.supplierId && patch.supplierId !== supplier.supplierId) {
    const other = supplierEngine.getSupplierById(businessId, patch.supplierId);
    if (!other) return refused("INVALID", "Invalid supplier selection.");
    if (other.status === "ARCHIVED") return refused("WRONG_STATE", "Cannot assign archived supplier to purchase.");
    supplier = supplierOnBill(other);
  }
  const purchaseDate = patch.purchaseDate || known.purchaseDate;
  const billNumber = "supplierInvoiceNumber" in patch ? patch.supplierInvoiceNumber : known.supplierInvoiceNumber;
  if (isDuplicateSupplierInvoiceNumber(businessId, supplier.supplierId, billNumber, known.id, purchaseDate)) {
    return refused("ALREADY_EXISTS", `Supplier Invoice Number "${billNumber}" is already used.`);
  }
  const items = patch.items ?? known.items.map(asInput);
  if (items.length === 0) return refused("INVALID", "Purchase draft must contain at least one item.");

  const {
    orderDiscountType = known.orderDiscountType,
    orderDiscountValue = known.orderDiscountValue,
    paymentTerms = known.paymentTerms,
    creditDays = known.creditDays,
    paidAmount = known.paidAmount,
  } = patch;
  const isOpenStatus = patch.status === "DRAFT" || patch.status === "PENDING";
  const given = <Field extends keyof PurchaseDraftPatch & keyof PurchaseDraft>(field: Field) =>
    (field in patch ? patch[field] : known[field]) as PurchaseDraft[Field];
  const draft: PurchaseDraft = {
    ...known,
    supplierInvoiceNumber: billNumber?.trim() || undefined,
    supplier,
    status: isOpenStatus ? patch.status! : known.status,
    ...calculatePurchaseTotals(
      businessId,
      supplier,
      items,
      orderDiscountType,
      orderDiscountValue,
      paymentTerms,
      creditDays,
      paidAmount,
    ),
    orderDiscountType,
    orderDiscountValue,
    paymentTerms,
    dueDate: patch.dueDate || known.dueDate,
    purchaseDate,
    expectedPaymentDate: given("expectedPaymentDate"),
    internalNotes: given("internalNotes"),
    supplierReference: given("supplierReference"),
    notes: given("notes"),
    updatedAt: nowIso(),
  };
  const details = `Updated Purchase Draft ${draft.purchaseNumber}. New total: ${formatInr(draft.grandTotal)}`;
  const updated = logged(draft, actor, "PURCHASE_DRAFT_UPDATED", details);
  const names = [known.supplier.supplierName, supplier.supplierName];
  const logs =
    supplier === known.supplier
      ? [updated]
      : [logged(draft, actor, "SUPPLIER_CHANGED", `Changed supplier from ${names.join(" to ")}`), updated];
  changePurchases(businessId, (state) => [withPurchase(state, known, draft, logs), undefined]);
  return { success: true, draft };
}

export const withPurchase = (
  state: PurchasesState,
  before: PurchaseDraft,
  after: PurchaseDraft,
  logs: PurchasesState["auditLogs"] = [],
): PurchasesState => ({
  ...state,
  purchases: replaced(state.purchases, before, after),
  auditLogs: logs.length > 0 ? state.auditLogs.concat(logs) : state.auditLogs,
});

export function cancelPurchaseDraft(
  businessId: string,
  purchaseId: string,
  actor: PurchaseActor,
): { success: boolean; message: string } {
  const known = getPurchaseDraft(businessId, purchaseId);
  if (!known) return refused("NOT_FOUND", "Purchase draft not found.");
  if (!hasPurchasePermission(actor.role, "purchases.cancel")) {
    return refused("PERMISSION_DENIED", "Forbidden: Insufficient permissions to cancel purchase draft.");
  }
  if (known.status === "COMPLETED") return refused("WRONG_STATE", "Cannot cancel a completed purchase.");
  const draft: PurchaseDraft = { ...known, status: "CANCELLED", updatedAt: nowIso() };
  const log = logged(draft, actor, "PURCHASE_DRAFT_CANCELLED", `Cancelled Purchase Draft ${draft.purchaseNumber}`);
  changePurchases(businessId, (state) => [withPurchase(state, known, draft, [log]), undefined]);
  return { success: true, message: `Purchase draft ${draft.purchaseNumber} cancelled successfully.` };
}

export const newestFirst = <T extends { createdAt: string }>(records: readonly T[]): T[] =>
  records.toSorted((a, b) => (a.createdAt < b.createdAt ? 1 : a.createdAt > b.createdAt ? -1 : 0));

export const listCompletedPurchases = (businessId: string): PurchaseDraft[] =>
  newestFirst(readPurchases(businessId).purchases.filter(({ status }) => status === "COMPLETED"));

export function queryPurchases(query: PurchaseQuery): PurchaseQueryResult {
  const { businessId, supplierId, status = "ALL", paymentTerms = "ALL", page = 1, limit = 10 } = query;
  const term = (query.search ?? "").trim().toLowerCase();
  const says = ({ purchaseNumber, supplier, supplierInvoiceNumber = "" }: PurchaseDraft) =>
    [purchaseNumber, supplier.supplierName, supplier.supplierCode, supplierInvoiceNumber].some((text) =>
      text.toLowerCase().includes(term),
    );
  const found = readPurchases(businessId).purchases.filter(
    (purchase) =>
      (status === "ALL" || purchase.status === status) &&
      (paymentTerms === "ALL" || purchase.paymentTerms === paymentTerms) &&
      (!supplierId || purchase.supplier.supplierId === supplierId) &&
      (!term || says(purchase)),
  );
  const open = found.filter((purchase) => purchase.status === "DRAFT" || purchase.status === "PENDING");
  const completed = found.filter((purchase) => purchase.status === "COMPLETED");
  return {
    purchases: newestFirst(found).slice((page - 1) * limit, page * limit),
    total: found.length,
    page,
    totalPages: Math.max(1, Math.ceil(found.length / limit)),
    metrics: {
      totalDrafts: open.length,
      pendingTotalValue: sumOf(open, ({ grandTotal }) => grandTotal),
      completedTotalValue: sumOf(completed, ({ grandTotal }) => grandTotal),
    },
  };
}
