/** The sales of the back office: a cart that became a sale, and the invoice made out for it. */
import type { ProductTaxConfig } from "../../utils/productCatalogEngine/index.ts";

/** STORE_CREDIT is what the customer still owes. */
export type SalePaymentMethod = "CASH" | "UPI" | "CARD" | "BANK_TRANSFER" | "STORE_CREDIT";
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

export interface CompletedSale {
  id: string;
  businessId: string;
  saleNumber: string;
  invoiceId: string;
  invoiceNumber: string;
  registerId: string;
  registerName: string;
  status: "COMPLETED";
  paymentStatus: "PAID" | "CREDIT" | "PARTIALLY_PAID";
  customer: PosCustomerSnapshot;
  items: readonly SaleLine[];
  summary: CartSummary;
  payments: readonly SalePayment[];
  amountPaidTotal: number;
  changeDue: number;
  balanceDue: number;
  notes?: string;
  idempotencyKey?: string;
  createdAt: string;
  completedAt: string;
  createdByUserId: string;
  createdByUserName: string;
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

export interface SalesInvoice {
  id: string;
  businessId: string;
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
  createdAt: string;
  createdByUserId: string;
  createdByUserName: string;
}
