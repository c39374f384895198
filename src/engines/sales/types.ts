/** The sales of the back office: a cart that became a sale, and the invoice made out for it. */
import type { WayToPay } from "../../shared/waysToPay.ts";
import type { AuditRecord, WrittenRecord } from "../../utils/books/records.ts";
import type { ProductTaxConfig } from "../../utils/productCatalogEngine/index.ts";

/** STORE_CREDIT is what the customer still owes. */
export type SalePaymentMethod = WayToPay | "STORE_CREDIT";
export type DiscountType = "PERCENTAGE" | "FIXED";

export interface SalePayment {
  id?: string;
  method: SalePaymentMethod;
  amount: number;
  referenceNumber?: string;
  notes?: string;
  createdAt?: string;
}

export interface InvoiceCustomer {
  customerId: string;
  customerName: string;
  customerCode: string;
  mobile: string;
  email?: string;
  gstin?: string;
  state?: string;
  isWalkIn: boolean;
}

export interface PosCustomerSnapshot extends InvoiceCustomer {
  creditLimit: number;
  currentOutstanding: number;
  availableCredit: number;
}

export interface LineTaxDetails {
  taxableAmount: number;
  gstRate: number;
  cgstRate: number;
  cgstAmount: number;
  sgstRate: number;
  sgstAmount: number;
  igstRate: number;
  igstAmount: number;
  totalTaxAmount: number;
  isInclusive: boolean;
  isIntraState: boolean;
}

export interface SaleLine {
  id: string;
  productId: string;
  productName: string;
  sku: string;
  barcode?: string;
  unitCode: string;
  quantity: number;
  unitPrice: number;
  mrp: number;
  taxConfig: ProductTaxConfig;
  discountType: DiscountType;
  discountValue: number;
  discountAmount: number;
  taxDetails: LineTaxDetails;
  itemSubtotal: number;
  itemNetTotal: number;
}

export interface CartSummary {
  subtotal: number;
  itemDiscountsTotal: number;
  cartDiscountType: DiscountType;
  cartDiscountValue: number;
  cartDiscountAmount: number;
  totalDiscount: number;
  taxableSubtotal: number;
  totalCgst: number;
  totalSgst: number;
  totalIgst: number;
  totalTax: number;
  grossTotal: number;
  enableRounding: boolean;
  roundingAdjustment: number;
  netPayable: number;
}

/** What a cart and the sale that it becomes have in common. */
interface RungUp extends WrittenRecord {
  saleNumber: string;
  registerId: string;
  registerName: string;
  customer: PosCustomerSnapshot;
  items: readonly SaleLine[];
  summary: CartSummary;
  payments: readonly SalePayment[];
  amountPaidTotal: number;
  changeDue: number;
  notes?: string;
}

export interface CompletedSale extends RungUp {
  invoiceId: string;
  invoiceNumber: string;
  status: "COMPLETED";
  paymentStatus: "PAID" | "CREDIT" | "PARTIALLY_PAID";
  balanceDue: number;
  idempotencyKey?: string;
  completedAt: string;
}

export interface InvoiceBusiness {
  businessId: string;
  businessName: string;
  legalName?: string;
  gstin?: string;
  email?: string;
  phone?: string;
  address?: string;
  logoUrl?: string;
}

export interface SalesInvoice extends WrittenRecord {
  saleId: string;
  invoiceNumber: string;
  invoiceDate: string;
  dueDate: string;
  businessSnapshot: InvoiceBusiness;
  customerSnapshot: InvoiceCustomer;
  items: readonly SaleLine[];
  summary: CartSummary;
  payments: readonly SalePayment[];
  status: "ISSUED" | "CANCELLED";
}

/** A sale that is still being rung up. */
export interface PosCart extends RungUp {
  status: "DRAFT" | "ON_HOLD" | "COMPLETED" | "CANCELLED" | "VOIDED";
  holdName?: string;
  heldAt?: string;
  updatedAt: string;
}

export type SaleStep =
  | "AFTER_SALE_CREATE"
  | "AFTER_INVOICE_CREATE"
  | "AFTER_INVENTORY_OUT"
  | "AFTER_LEDGER_POST"
  | "AFTER_PAYMENT_CREATE"
  | "AFTER_REVENUE_CREATE"
  | "AFTER_COGS_CREATE"
  | "AFTER_OUTBOX_CREATE";

export interface CompleteSaleRequest {
  businessId: string;
  cart: PosCart;
  /** One for each press: the same key never sells twice. */
  idempotencyKey: string;
  actorUser?: { id?: string; name?: string; permissions?: readonly string[] };
  /** In the place of the cart's own. */
  payments?: readonly SalePayment[];
  locationId?: string;
  /** Lets a check see that a sale that breaks off leaves nothing behind. */
  forceFailStepForRollbackTest?: SaleStep;
}

export interface SaleSuccess {
  success: true;
  message: string;
  saleId: string;
  invoiceId: string;
  invoiceNumber: string;
  status: "COMPLETED";
  grandTotal: number;
  paymentStatus: CompletedSale["paymentStatus"];
  isIdempotentReplay: boolean;
  sale: CompletedSale;
  invoice: SalesInvoice;
  inventoryMovementsCount: number;
  ledgerEntriesCount: number;
  paymentRecordsCount: number;
  revenueEntryId: string;
  cogsEntriesCount: number;
  outboxEventId: string;
  grossProfit: number;
}

export interface SaleFailure {
  success: false;
  message: string;
  error: string;
  errorCode: string;
  status?: "FAILED";
}

export interface SaleIdempotencyRecord {
  idempotencyKey: string;
  businessId: string;
  saleId: string;
  invoiceId: string;
  invoiceNumber: string;
  status: "PROCESSING" | "COMPLETED" | "FAILED";
  requestHash: string;
  responsePayload?: SaleSuccess;
  errorMessage?: string;
  createdAt: string;
  completedAt?: string;
}

/** One payment of a sale as the customer gave it. */
export interface SalePaymentLine extends Omit<SalePayment, "id" | "createdAt">, WrittenRecord {
  saleId: string;
  invoiceNumber: string;
  customerId: string;
  customerName: string;
}

export interface SalesAuditRecord extends AuditRecord {
  saleId: string;
  invoiceNumber: string;
  action: "SALE_COMPLETED";
}
