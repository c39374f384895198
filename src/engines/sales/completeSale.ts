/** A cart becomes a sale: goods out of stock, the invoice, the buyer's khata, the money, revenue and cost. All of it, or nothing. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, prepend, without } from "../../shared/lists.ts";
import { roundPaise, sumOf, toTwoDecimals } from "../../shared/money.ts";
import { Refused, refused } from "../../shared/refused.ts";
import { isService } from "../../shared/units.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { type KnownAnswers, replayable } from "../../utils/books/replayable.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { type CogsEntry, financialEngine } from "../../utils/financialEngine/index.ts";
import { type BusinessProfile, getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { isKeptInStock, type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine, type StockMovement } from "../inventory/index.ts";
import { recalculateCart, registeredStateOf } from "./cart.ts";
import { completedSales, invoiceSequence, invoices, saleAnswers, salePaymentLines, salesAudit } from "./salesBooks.ts";
import type {
  CompletedSale,
  CompleteSaleRequest,
  InvoiceBusiness,
  PosCart,
  PosCustomerSnapshot,
  SaleFailure,
  SaleIdempotencyRecord,
  SaleLine,
  SalePayment,
  SaleStep,
  SaleSuccess,
  SalesInvoice,
} from "./types.ts";

type Actor = { id: string; name: string };

/** Some callers read a shorter `error` beside the sentence. */
const notSold = (errorCode: string, sentence: string, error = sentence): SaleFailure => ({
  ...refused(errorCode, sentence),
  error,
});

/** A window that was closed in the middle must not keep its key for ever. */
const longestSaleMs = 60_000;

export function completeSale(request: CompleteSaleRequest): SaleSuccess | SaleFailure {
  const { businessId, cart, idempotencyKey, actorUser } = request;
  const profile = getBusinessProfile(businessId);
  if (!profile) return notSold("TENANT_NOT_FOUND", "Business profile not found.");
  if (!actorUser?.id && !actorUser?.name) {
    return notSold("UNAUTHORIZED_REQUEST", "Unauthorized sale completion request.", "User context is missing.");
  }
  const { permissions = [] } = actorUser;
  if (permissions.length > 0 && !permissions.some((right) => mayComplete.includes(right))) {
    const message = 'User does not possess "sales.complete" or "sales.create" permission.';
    return notSold("PERMISSION_DENIED", message, "Permission denied.");
  }
  if (["COMPLETED", "CANCELLED", "VOIDED"].includes(cart.status)) {
    const message = `Sale cart is already in ${cart.status} state. Finalization cannot be repeated directly.`;
    return notSold("INVALID_CART_STATE", message, `Invalid cart status: ${cart.status}`);
  }
  if (!idempotencyKey?.trim()) {
    const message = "Idempotency key is required for sale completion.";
    return notSold("MISSING_IDEMPOTENCY_KEY", message, "Missing idempotency key.");
  }
  const known = saleAnswers.read(businessId).find((record) => record.idempotencyKey === idempotencyKey);
  const first: KnownAnswers<SaleSuccess | SaleFailure> = {
    find: () => (known?.status === "COMPLETED" ? known.responsePayload : undefined),
    // The posting itself writes its answer down, together with the sale.
    keep: () => undefined,
  };
  const answer = replayable(idempotencyKey, first, () => complete(request, profile, known));
  return answer.isIdempotentReplay ? { ...answer, message: "SALE COMPLETED (Idempotent Replay)" } : answer;
}

function complete(
  request: CompleteSaleRequest,
  profile: BusinessProfile,
  known: SaleIdempotencyRecord | undefined,
): SaleSuccess | SaleFailure {
  const { businessId, cart, idempotencyKey, actorUser } = request;
  if (known?.status === "PROCESSING" && nowMs() - Date.parse(known.createdAt) < longestSaleMs) {
    const message = "Sale completion request with this idempotency key is already processing.";
    return notSold("IDEMPOTENCY_PROCESSING", message, "Duplicate concurrent request.");
  }

  const record: SaleIdempotencyRecord = {
    idempotencyKey,
    businessId,
    saleId: cart.id,
    invoiceId: `inv_${nowMs()}`,
    invoiceNumber: "PENDING",
    status: "PROCESSING",
    requestHash: `${cart.id}_${cart.items.length}_${cart.summary.netPayable}`,
    createdAt: nowIso(),
  };
  keepAnswer(record);
  const actor = { id: actorUser?.id || "usr_pos_operator_01", name: actorUser?.name || "POS Operator" };
  const fail = (errorCode: string, message: string) => {
    failSaleIdempotency(businessId, idempotencyKey, message, errorCode);
    return { ...notSold(errorCode, message), status: "FAILED" as const };
  };
  try {
    const checked = check(request, profile);
    if ("errorCode" in checked) return fail(checked.errorCode, checked.message);
    return post(checked, request, record, actor);
  } catch (error) {
    console.error("CRITICAL TRANSACTION FAILURE - EXECUTING ATOMIC ROLLBACK:", error);
    const reason = error instanceof Error ? error.message : String(error);
    return fail("TRANSACTION_ROLLBACK", `Transaction rolled back safely due to error: ${reason}`);
  }
}

const mayComplete = ["sales.complete", "sales.create", "pos:access"];

function keepAnswer(record: SaleIdempotencyRecord): void {
  const { businessId, idempotencyKey } = record;
  const list = saleAnswers.read(businessId);
  const before = list.find((other) => other.idempotencyKey === idempotencyKey);
  saleAnswers.advance(businessId, prepend(record, before ? without(list, before) : list));
}

export function failSaleIdempotency(
  businessId: string,
  idempotencyKey: string,
  message: string,
  errorCode: string,
): SaleFailure {
  const known = saleAnswers.read(businessId).find((record) => record.idempotencyKey === idempotencyKey);
  if (known) keepAnswer({ ...known, status: "FAILED", errorMessage: message });
  return { ...notSold(errorCode, message), status: "FAILED" };
}

interface Checked {
  profile: BusinessProfile;
  /** With the customer, prices and sums as they hold now. */
  cart: PosCart;
  lines: readonly { line: SaleLine; product: Product }[];
  locationId: string;
  storeCredit: number;
}

function check(request: CompleteSaleRequest, profile: BusinessProfile): Checked | SaleFailure {
  const { businessId, cart } = request;
  if (cart.items.length === 0) return notSold("EMPTY_CART", "Cart contains no items to finalize.");
  const products = new Map(productCatalogEngine.getBusinessProducts(businessId).map((known) => [known.id, known]));
  const lines: { line: SaleLine; product: Product }[] = [];
  for (const line of cart.items) {
    const product = products.get(line.productId);
    const fault = product ? faultOf(line, product) : unknownProduct(line);
    if (fault) return fault;
    lines.push({ line, product: product! });
  }
  const customer = customerOf(businessId, cart.customer);
  if ("errorCode" in customer) return customer;

  const payments = request.payments ?? cart.payments;
  const priced = recalculateCart({ ...cart, customer, payments }, registeredStateOf(businessId));
  const locationId = request.locationId || inventoryEngine.getInventoryConfig(businessId).defaultLocationId;
  const fault =
    stockFault(businessId, lines, locationId) ?? creditFault(priced) ?? (isPaid(priced) ? undefined : unpaid(priced));
  if (fault) return fault;
  return { profile, cart: priced, lines, locationId, storeCredit: creditOf(payments) };
}

const unknownProduct = ({ productName, productId }: SaleLine): SaleFailure =>
  notSold(
    "PRODUCT_NOT_FOUND_OR_TENANT_MISMATCH",
    `Product "${productName}" (ID: ${productId}) does not exist or belong to this business tenant.`,
  );

function faultOf(
  { quantity }: SaleLine,
  { name, status, allowDecimalQty, unitCode }: Product,
): SaleFailure | undefined {
  if (status !== "ACTIVE") return notSold("PRODUCT_INACTIVE", `Product "${name}" is INACTIVE and cannot be sold.`);
  if (!(quantity > 0)) {
    const message = `Item "${name}" has invalid quantity (${quantity}). Quantity must be > 0.`;
    return notSold("INVALID_QUANTITY", message);
  }
  if (!allowDecimalQty && !Number.isInteger(quantity)) {
    const message = `Product "${name}" unit (${unitCode}) does not permit decimal quantities (${quantity}).`;
    return notSold("DECIMAL_QUANTITY_NOT_PERMITTED", message);
  }
  return undefined;
}

/** The customer as the master has them now, whatever the cart remembers. */
function customerOf(businessId: string, snapshot: PosCustomerSnapshot): PosCustomerSnapshot | SaleFailure {
  const { customerId, isWalkIn } = snapshot;
  // Nobody can owe what no name stands for.
  if (isWalkIn || !customerId) return { ...snapshot, isWalkIn: true };
  const customer = customerEngine.getAllCustomers(businessId).find(({ id }) => id === customerId);
  if (!customer) {
    const message = `Customer (ID: ${customerId}) does not exist or belong to this tenant.`;
    return notSold("CUSTOMER_NOT_FOUND", message);
  }
  const { name, status, customerCode, mobile, email, gstin, state } = customer;
  if (status !== "ACTIVE") {
    return notSold("CUSTOMER_NOT_ACTIVE", `Customer "${name}" is ${status} and cannot make purchases.`);
  }
  const creditLimit = roundPaise(customer.creditLimit || 0);
  const currentOutstanding = customerEngine.calculateCustomerLedgerBalance(businessId, customerId).netOutstanding;
  return {
    customerId,
    customerName: name,
    customerCode,
    mobile,
    email,
    gstin,
    state: state || "Delhi",
    creditLimit,
    currentOutstanding,
    availableCredit: Math.max(0, roundPaise(creditLimit - currentOutstanding)),
    isWalkIn: false,
  };
}

function stockFault(businessId: string, lines: Checked["lines"], locationId: string): SaleFailure | undefined {
  if (inventoryEngine.getInventoryConfig(businessId).negativeStockPolicy !== "BLOCK_NEGATIVE_STOCK") return undefined;
  for (const { line, product } of lines.filter((each) => isKeptInStock(each.product))) {
    const { currentStock } = inventoryEngine.getStockBalance(businessId, product.id, locationId);
    if (currentStock < line.quantity) {
      const figures = `Requested: ${line.quantity}, Available: ${currentStock}`;
      const message = `Insufficient stock for "${product.name}" (SKU: ${product.sku}). ${figures}. Transaction aborted.`;
      return notSold("INSUFFICIENT_STOCK", message);
    }
  }
  return undefined;
}

const creditOf = (payments: readonly SalePayment[]): number =>
  sumOf(
    payments.filter(({ method }) => method === "STORE_CREDIT"),
    ({ amount }) => amount,
  );

function creditFault({ payments, customer }: PosCart): SaleFailure | undefined {
  const credit = creditOf(payments);
  if (credit <= 0) return undefined;
  if (customer.isWalkIn) {
    const message = "Store Credit / Credit Sale is not permitted for Walk-In Customers.";
    return notSold("WALKIN_CREDIT_NOT_ALLOWED", message);
  }
  const { creditLimit, currentOutstanding } = customer;
  const total = roundPaise(currentOutstanding + credit);
  if (creditLimit <= 0 || total <= creditLimit) return undefined;
  const message = `Credit Limit Exceeded! Customer credit limit is ₹${creditLimit}, current outstanding is ₹${currentOutstanding}, requested credit sale is ₹${credit}. Total would be ₹${total}.`;
  return notSold("CREDIT_LIMIT_EXCEEDED", message);
}

const isPaid = ({ amountPaidTotal, summary }: PosCart): boolean => amountPaidTotal >= summary.netPayable;

const unpaid = ({ amountPaidTotal, summary }: PosCart): SaleFailure =>
  notSold(
    "INSUFFICIENT_PAYMENT",
    `Payment amount ₹${amountPaidTotal} is less than net payable ₹${summary.netPayable}. Full payment or credit allocation required.`,
  );

/** Numbers only grow: one that a failed sale has drawn stays used. */
export function nextInvoiceNumber(businessId: string): string {
  const settings = getBusinessProfile(businessId)?.invoiceSettings;
  const drawn = invoiceSequence.read(businessId);
  const start = Number(settings?.numberStart) || 101;
  const taken = new Set(invoices.read(businessId).map(({ invoiceNumber }) => invoiceNumber));
  const numberOf = (sequence: number) =>
    `${settings?.prefix || "INV-"}${new Date(nowMs()).getFullYear()}-${String(sequence).padStart(5, "0")}`;
  let sequence = drawn.lastSeq === undefined ? start : drawn.lastSeq + 1;
  while (taken.has(numberOf(sequence))) sequence++;
  invoiceSequence.advance(businessId, { ...drawn, lastSeq: sequence });
  return numberOf(sequence);
}

function post(
  checked: Checked,
  request: CompleteSaleRequest,
  record: SaleIdempotencyRecord,
  actor: Actor,
): SaleSuccess {
  const { businessId } = request;
  const failAt = (step: SaleStep) => {
    if (request.forceFailStepForRollbackTest === step) throw new Error(`INTENTIONAL_TEST_ROLLBACK_${step}`);
  };
  const invoiceNumber = nextInvoiceNumber(businessId);
  return allOrNothing(() => {
    const { cart } = checked;
    const { summary, customer } = cart;
    const sale = saleOf(checked, request, invoiceNumber, actor);
    failAt("AFTER_SALE_CREATE");
    const invoice = invoiceOf(checked, sale);
    failAt("AFTER_INVOICE_CREATE");
    const stock = takeGoods(checked, sale, actor);
    failAt("AFTER_INVENTORY_OUT");
    const entries = customer.isWalkIn ? [] : postToKhata(sale, receivedOf(cart), actor);
    failAt("AFTER_LEDGER_POST");
    const money = financialEngine.recordSalePayments({
      businessId,
      saleId: sale.id,
      invoiceId: invoice.id,
      customerId: customer.customerId,
      payments: withoutChange(cart).map(({ method, amount, referenceNumber }) => ({
        method: method === "STORE_CREDIT" ? "CREDIT" : method,
        amount,
        reference: referenceNumber,
      })),
      createdByUserId: actor.id,
      createdByUserName: actor.name,
    });
    const lines = paymentLinesOf(sale);
    salePaymentLines.advance(businessId, append(salePaymentLines.read(businessId), lines));
    failAt("AFTER_PAYMENT_CREATE");
    const revenue = financialEngine.recordRevenueEntry({
      businessId,
      saleId: sale.id,
      invoiceId: invoice.id,
      saleDate: sale.completedAt,
      grossAmount: summary.netPayable,
      taxableAmount: summary.taxableSubtotal,
      cgstAmount: summary.totalCgst,
      sgstAmount: summary.totalSgst,
      igstAmount: summary.totalIgst,
      createdByUserId: actor.id,
    });
    failAt("AFTER_REVENUE_CREATE");
    const movementOf = new Map(stock.map(({ productId, id }) => [productId, id]));
    const cogs = recordCogsEntries({
      businessId,
      saleId: sale.id,
      items: sale.items,
      inventoryMovementMap: Object.fromEntries(movementOf),
    });
    const profit = { ...financialEngine.computeGrossProfitSummary(revenue.netRevenue, cogs), saleId: sale.id };
    failAt("AFTER_COGS_CREATE");
    const event = announce(sale);
    failAt("AFTER_OUTBOX_CREATE");

    const details = `Completed sale #${sale.saleNumber} -> Invoice #${invoiceNumber}. Net Payable: ₹${summary.netPayable}. Revenue: ₹${revenue.netRevenue}. COGS: ₹${profit.totalCogs}. Gross Profit: ₹${profit.grossProfit}.`;
    const auditLogId = newId("sales_audit", 4);
    salesAudit.advance(
      businessId,
      prepend(
        {
          id: auditLogId,
          businessId,
          saleId: sale.id,
          invoiceNumber,
          action: "SALE_COMPLETED" as const,
          actorUserId: actor.id,
          actorUserName: actor.name,
          details,
          timestamp: sale.completedAt,
        },
        salesAudit.read(businessId),
      ),
    );
    financialEngine.appendCascadeTrace(businessId, {
      saleId: sale.id,
      saleNumber: sale.saleNumber,
      invoiceId: invoice.id,
      invoiceNumber,
      customerSnapshot: invoice.customerSnapshot,
      inventoryMovementIds: stock.map(({ id }) => id),
      customerLedgerEntryId: entries[0]?.id,
      paymentIds: money.paymentRecords.map(({ id }) => id),
      financialMovementIds: money.financialMovements.map(({ id }) => id),
      revenueEntryId: revenue.id,
      cogsEntryIds: cogs.map(({ id }) => id),
      outboxEventId: event.id,
      auditLogId,
      grossProfitSummary: profit,
      completedAt: sale.completedAt,
    });
    completedSales.advance(businessId, prepend(sale, completedSales.read(businessId)));
    invoices.advance(businessId, prepend(invoice, invoices.read(businessId)));

    const result: SaleSuccess = {
      success: true,
      message: "SALE COMPLETED",
      saleId: sale.id,
      invoiceId: invoice.id,
      invoiceNumber,
      status: "COMPLETED",
      grandTotal: summary.netPayable,
      paymentStatus: sale.paymentStatus,
      isIdempotentReplay: false,
      sale,
      invoice,
      inventoryMovementsCount: stock.length,
      ledgerEntriesCount: entries.length,
      paymentRecordsCount: lines.length,
      revenueEntryId: revenue.id,
      cogsEntriesCount: cogs.length,
      outboxEventId: event.id,
      grossProfit: profit.grossProfit,
    };
    const { completedAt } = sale;
    keepAnswer({
      ...record,
      invoiceId: invoice.id,
      invoiceNumber,
      status: "COMPLETED",
      responsePayload: result,
      completedAt,
    });
    return result;
  });
}

function saleOf(
  { cart, lines, storeCredit }: Checked,
  request: CompleteSaleRequest,
  invoiceNumber: string,
  actor: Actor,
): CompletedSale {
  const { summary, amountPaidTotal } = cart;
  const now = nowIso();
  return {
    id: cart.id,
    businessId: request.businessId,
    saleNumber: cart.saleNumber,
    invoiceId: newId("inv", 4),
    invoiceNumber,
    registerId: cart.registerId || "pos_reg_main",
    registerName: cart.registerName || "Main Counter POS",
    status: "COMPLETED",
    paymentStatus: storeCredit <= 0 ? "PAID" : storeCredit >= summary.netPayable ? "CREDIT" : "PARTIALLY_PAID",
    customer: cart.customer,
    items: lines.map(({ product }, at) => ({
      ...cart.items[at]!,
      productName: product.name,
      sku: product.sku,
      barcode: product.barcode,
      unitCode: product.unitCode,
    })),
    summary,
    payments: cart.payments,
    amountPaidTotal,
    changeDue: cart.changeDue,
    balanceDue: Math.max(0, roundPaise(summary.netPayable - receivedOf(cart))),
    notes: cart.notes,
    idempotencyKey: request.idempotencyKey,
    createdAt: cart.createdAt || now,
    completedAt: now,
    createdByUserId: actor.id,
    createdByUserName: actor.name,
  };
}

function invoiceOf({ profile }: Checked, sale: CompletedSale): SalesInvoice {
  const { creditLimit: _, currentOutstanding: __, availableCredit: ___, ...customerSnapshot } = sale.customer;
  return {
    id: sale.invoiceId,
    businessId: sale.businessId,
    saleId: sale.id,
    invoiceNumber: sale.invoiceNumber,
    invoiceDate: sale.completedAt,
    dueDate: sale.completedAt,
    businessSnapshot: businessOf(profile),
    customerSnapshot,
    items: sale.items,
    summary: sale.summary,
    payments: sale.payments,
    status: "ISSUED",
    createdAt: sale.completedAt,
    createdByUserId: sale.createdByUserId,
    createdByUserName: sale.createdByUserName,
  };
}

const businessOf = ({ address, taxSettings, ...profile }: BusinessProfile): InvoiceBusiness => ({
  businessId: profile.businessId,
  businessName: profile.businessName,
  legalName: profile.legalBusinessName || taxSettings?.legalName,
  gstin: taxSettings?.gstin,
  email: profile.ownerEmail,
  phone: profile.ownerMobile,
  address: address && [address.addressLine1, address.city, address.state].map((part) => part ?? "").join(", "),
  logoUrl: profile.logoUrl,
});

function takeGoods({ lines, locationId }: Checked, sale: CompletedSale, actor: Actor): StockMovement[] {
  const { businessId, invoiceNumber, registerName } = sale;
  return lines
    .filter(({ product }) => isKeptInStock(product))
    .map(({ line, product }) => {
      const outcome = inventoryEngine.recordStockMovement({
        businessId,
        productId: product.id,
        productName: product.name,
        productSku: product.sku,
        locationId,
        quantity: line.quantity,
        unitCode: product.unitCode,
        movementType: "SALE",
        direction: "OUT",
        referenceType: "SALES_INVOICE",
        referenceId: invoiceNumber,
        unitCost: product.purchasePrice || line.unitPrice,
        reason: `POS Sale completed (${invoiceNumber})`,
        notes: `Item sale finalized via POS register ${registerName}`,
        createdByUserId: actor.id,
        createdByUserName: actor.name,
      });
      if (!outcome.success) {
        throw new Refused("INVALID", `Inventory OUT deduction failed for ${product.name}: ${outcome.error}`);
      }
      return outcome.movement;
    });
}

function postToKhata({ businessId, customer, invoiceNumber, summary }: CompletedSale, received: number, actor: Actor) {
  const { customerId } = customer;
  const by = { createdByUserId: actor.id, createdByUserName: actor.name };
  const owed = customerEngine.postCustomerLedgerEntry(businessId, {
    customerId,
    debit: summary.netPayable,
    credit: 0,
    entryType: "INVOICE",
    referenceType: "SALES_INVOICE",
    referenceId: invoiceNumber,
    description: `POS Tax Invoice Issued #${invoiceNumber}`,
    ...by,
  });
  if (received <= 0) return [owed];
  const paid = customerEngine.postCustomerLedgerEntry(businessId, {
    customerId,
    debit: 0,
    credit: received,
    entryType: "RECEIPT",
    referenceType: "PAYMENT_RECEIPT",
    referenceId: `PAY-${invoiceNumber}`,
    description: `Payment received against POS Invoice #${invoiceNumber}`,
    ...by,
  });
  return [owed, paid];
}

/** The payments as the shop keeps them: change comes out of the cash, and only then out of another payment. */
export function withoutChange({
  payments,
  changeDue,
}: Pick<PosCart, "payments" | "changeDue">): readonly SalePayment[] {
  if (changeDue <= 0) return payments;
  let change = changeDue;
  const kept = payments.map((payment) => ({ ...payment }));
  for (const isGiver of [isCash, isMoney]) {
    for (const payment of kept.filter(isGiver).reverse()) {
      const back = Math.min(change, payment.amount);
      payment.amount = roundPaise(payment.amount - back);
      change = roundPaise(change - back);
    }
  }
  return kept;
}

/** What was handed over beyond the bill goes back as change and is nobody's advance. */
const receivedOf = (cart: PosCart): number => sumOf(withoutChange(cart).filter(isMoney), ({ amount }) => amount);

const isCash = ({ method }: SalePayment): boolean => method === "CASH";
const isMoney = ({ method }: SalePayment): boolean => method !== "STORE_CREDIT";

const paymentLinesOf = (sale: CompletedSale) =>
  sale.payments.map((payment) => ({
    ...payment,
    id: newId("pay", 4),
    businessId: sale.businessId,
    saleId: sale.id,
    invoiceNumber: sale.invoiceNumber,
    customerId: sale.customer.customerId,
    customerName: sale.customer.customerName,
    createdAt: sale.completedAt,
    createdByUserId: sale.createdByUserId,
    createdByUserName: sale.createdByUserName,
  }));

/** Where nobody has told what goods cost, they are taken to cost 70 % of what they sold for. */
export const assumedCostOf = (price: number): number => toTwoDecimals(price * 0.7);

export function recordCogsEntries(sale: {
  businessId: string;
  saleId: string;
  items: readonly (Pick<SaleLine, "id" | "productId" | "productName" | "sku" | "quantity" | "unitPrice"> & {
    unitCode?: string;
  })[];
  inventoryMovementMap: Readonly<Record<string, string>>;
}): CogsEntry[] {
  const { businessId, saleId, items, inventoryMovementMap } = sale;
  const costingMethod = inventoryEngine.getInventoryConfig(businessId).inventoryValuationMethod || "WEIGHTED_AVERAGE";
  const prices = new Map(
    productCatalogEngine.getBusinessProducts(businessId).map(({ id, purchasePrice }) => [id, purchasePrice]),
  );
  const entries = items.map(({ id, productId, productName, sku, quantity, unitCode, unitPrice }): CogsEntry => {
    const price = prices.get(productId) ?? 0;
    const goodsCost = price > 0 || unitPrice <= 0 ? price : assumedCostOf(unitPrice);
    const unitCost = isService(unitCode) ? 0 : goodsCost;
    return {
      id: newId("cogs", 5),
      businessId,
      saleId,
      saleItemId: id,
      productId,
      productName,
      sku,
      quantity,
      unitCost,
      totalCost: toTwoDecimals(quantity * unitCost),
      costingMethod,
      inventoryMovementId: inventoryMovementMap[productId] ?? `mvt_ref_${productId}`,
      createdAt: nowIso(),
    };
  });
  const { costs } = financialEngine.saleLists;
  costs.advance(businessId, append(costs.read(businessId), entries));
  return entries;
}

function announce({ businessId, id, invoiceId, invoiceNumber, summary, customer }: CompletedSale) {
  const { customerName } = customer;
  const completed = financialEngine.recordOutboxEvent({
    businessId,
    eventType: "SALE_COMPLETED",
    aggregateType: "SALE",
    aggregateId: id,
    payload: { saleId: id, invoiceId, invoiceNumber, netPayable: summary.netPayable, customerName },
  });
  financialEngine.recordOutboxEvent({
    businessId,
    eventType: "INVOICE_CREATED",
    aggregateType: "INVOICE",
    aggregateId: invoiceId,
    payload: { invoiceId, invoiceNumber, customerName },
  });
  return completed;
}
