/** Invoices on credit as a sale makes them out, for checks that need dues without ringing up a cart. */
import { nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { roundPaise } from "../../shared/money.ts";
import type { Customer } from "../../utils/customerEngine/index.ts";
import type { CompletedSale, SaleLine, SalePayment, SalesInvoice } from "./types.ts";

export interface SampleInvoice {
  customer: Customer;
  total: number;
  paidNow?: number;
  daysAgo?: number;
  creditDays?: number;
  by?: { id: string; name: string };
  state?: string;
  product?: Pick<SaleLine, "productName" | "sku" | "barcode">;
  /** Marks the ids of one suite: `inv_<mark>_…`, `INV-<MARK>-…`. */
  mark?: string;
}

const noTax = {
  gstRate: 0,
  cgstRate: 0,
  cgstAmount: 0,
  sgstRate: 0,
  sgstAmount: 0,
  igstRate: 0,
  igstAmount: 0,
  totalTaxAmount: 0,
};

export function sampleCreditInvoice({
  customer,
  total,
  paidNow = 0,
  daysAgo = 0,
  creditDays = 30,
  by = { id: "usr_sample", name: "Sample Cashier" },
  state = "Maharashtra",
  product = { productName: "Commercial Hardware Unit", sku: "SKU-TEST-01", barcode: "8901234567894" },
  mark = "sample",
}: SampleInvoice): SalesInvoice {
  const { businessId } = customer;
  const ms = nowMs();
  const day = (shift: number) => {
    const date = new Date(ms);
    date.setDate(date.getDate() + shift);
    return date.toISOString();
  };
  const invoiceDate = day(-daysAgo);
  const unique = `${ms}_${randomBase36(6)}`;
  const payment = (id: string, method: SalePayment["method"], amount: number, referenceNumber: string) =>
    amount > 0 ? [{ id: `pay_test_${unique}_${id}`, method, amount, referenceNumber, createdAt: invoiceDate }] : [];
  return {
    id: `inv_${mark}_${unique}`,
    businessId,
    saleId: `sale_${mark}_${unique}`,
    invoiceNumber: `INV-${mark.toUpperCase()}-${unique.slice(-6).toUpperCase()}`,
    invoiceDate,
    dueDate: day(creditDays - daysAgo),
    businessSnapshot: { businessId, businessName: "Sample Store" },
    customerSnapshot: {
      customerId: customer.id,
      customerName: customer.name,
      customerCode: customer.customerCode,
      mobile: customer.mobile || "9800000000",
      state,
      isWalkIn: false,
    },
    items: [sampleLine(total, product, unique)],
    summary: {
      subtotal: total,
      itemDiscountsTotal: 0,
      cartDiscountType: "PERCENTAGE",
      cartDiscountValue: 0,
      cartDiscountAmount: 0,
      totalDiscount: 0,
      taxableSubtotal: total,
      totalCgst: 0,
      totalSgst: 0,
      totalIgst: 0,
      totalTax: 0,
      grossTotal: total,
      enableRounding: false,
      roundingAdjustment: 0,
      netPayable: total,
    },
    payments: [
      ...payment("1", "CASH", paidNow, "INITIAL_POS_CASH"),
      ...payment("2", "STORE_CREDIT", roundPaise(total - paidNow), "ON_CREDIT"),
    ],
    status: "ISSUED",
    createdAt: invoiceDate,
    createdByUserId: by.id,
    createdByUserName: by.name,
  };
}

const sampleLine = (total: number, product: NonNullable<SampleInvoice["product"]>, unique: string): SaleLine => ({
  id: `item_${unique}`,
  productId: "prod_test_01",
  ...product,
  unitCode: "PCS",
  quantity: 1,
  unitPrice: total,
  mrp: total,
  taxConfig: {
    taxType: "TAX_EXEMPT",
    hsnCode: "8471",
    gstRate: 0,
    cgstRate: 0,
    sgstRate: 0,
    igstRate: 0,
    isInclusiveOfTax: false,
  },
  discountType: "PERCENTAGE",
  discountValue: 0,
  discountAmount: 0,
  taxDetails: { taxableAmount: total, ...noTax, isInclusive: false, isIntraState: true },
  itemSubtotal: total,
  itemNetTotal: total,
});

/** The sale behind such an invoice. */
export function sampleSaleOf(invoice: SalesInvoice): CompletedSale {
  const credit = invoice.payments.find(({ method }) => method === "STORE_CREDIT")?.amount ?? 0;
  const paid = roundPaise(invoice.summary.netPayable - credit);
  const { customerSnapshot, createdByUserId, createdByUserName } = invoice;
  return {
    id: invoice.saleId,
    businessId: invoice.businessId,
    saleNumber: `POS-${invoice.invoiceNumber}`,
    invoiceId: invoice.id,
    invoiceNumber: invoice.invoiceNumber,
    registerId: "REG-MAIN-01",
    registerName: "Main Counter",
    status: "COMPLETED",
    paymentStatus: credit === 0 ? "PAID" : paid > 0 ? "PARTIALLY_PAID" : "CREDIT",
    customer: { ...customerSnapshot, creditLimit: 100_000, currentOutstanding: 0, availableCredit: 100_000 },
    items: invoice.items,
    summary: invoice.summary,
    payments: invoice.payments,
    amountPaidTotal: paid,
    changeDue: 0,
    balanceDue: credit,
    createdAt: invoice.invoiceDate,
    completedAt: invoice.invoiceDate,
    createdByUserId,
    createdByUserName,
  };
}
