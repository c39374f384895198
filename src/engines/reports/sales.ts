import { toLocalDateKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { SaleLine, SalesInvoice } from "../sales/index.ts";
import { assertReportPermission } from "./access.ts";
import { localDays } from "./periods.ts";
import {
  finder,
  moneyOf,
  newestDayFirst,
  paidOf,
  percentOf,
  periodOf,
  type ReportFilter,
  rounded,
  salesIn,
  Tally,
} from "./records.ts";

/** What a day and a customer add up alike. */
interface BillSums {
  invoiceCount: number;
  grossSales: number;
  discount: number;
  tax: number;
  netSales: number;
  paid: number;
  outstanding: number;
}
const nothing: BillSums = {
  invoiceCount: 0,
  grossSales: 0,
  discount: 0,
  tax: 0,
  netSales: 0,
  paid: 0,
  outstanding: 0,
};

interface TaxSums {
  taxableAmount: number;
  /** As the bills themselves divide their tax. */
  cgst: number;
  sgst: number;
  igst: number;
  tax: number;
}
const noTax: TaxSums = { taxableAmount: 0, cgst: 0, sgst: 0, igst: 0, tax: 0 };

export type SalesReport = ReturnType<typeof buildSalesReport>;

/** What was sold, to whom, and how it was paid. A bill's dues are those it was made out with. */
export function buildSalesReport(filter: ReportFilter, role = "CLIENT_ADMIN") {
  assertReportPermission(role, "sales.report.view");
  const period = periodOf(filter);
  const kept = salesIn(filter.businessId, period).filter(asked(filter));
  const summary = {
    invoiceCount: sumOf(kept, ({ billCount = 1 }) => billCount),
    totalQuantitySold: 0,
    grossSales: 0,
    totalDiscount: 0,
    taxableAmount: 0,
    taxAmount: 0,
    cgstAmount: 0,
    sgstAmount: 0,
    igstAmount: 0,
    netSales: 0,
    /** Of the net sales what was given back for bills of days before: dashboard and closing show it as money going out. */
    givenBack: 0,
    roundOff: 0,
    paidAmount: 0,
    outstandingAmount: 0,
    averageInvoiceValue: 0,
    cashSales: 0,
    upiSales: 0,
    bankSales: 0,
    cardSales: 0,
    creditSales: 0,
  };
  const dates = new Tally<BillSums & { date: string; quantitySold: number }>();
  const customers = new Tally<BillSums & CustomerNames & { totalQuantity: number }>();
  const products = new Tally<ProductSums & ProductNames>();
  const methods = new Tally<{ paymentMethod: string; transactionCount: number; totalAmount: number }>();
  const rates = new Tally<TaxSums & { gstRate: number | undefined }>();
  const categories = { itemCount: 0, ...noGoods };
  const dayOf = localDays();

  for (const invoice of kept) {
    const { summary: sums, customerSnapshot: customer, payments = [] } = invoice;
    const money = moneyOf(invoice);
    let paid = 0;
    for (const { amount } of money) paid += amount || 0;
    const netSales = sums?.netPayable || 0;
    const credit = payments.filter(({ method }) => method === "STORE_CREDIT");
    // Cash of a bill that is corrected after the drawer was emptied does not move: what it lacks there, nobody owes.
    const isOnlyCredit = invoice.isLateChange || invoice.isPaidOut;
    const outstanding = isOnlyCredit ? sumOf(credit, ({ amount }) => amount) : Math.max(0, netSales - paid);

    let quantity = 0;
    for (const line of invoice.items) {
      if (filter.productId && line.productId !== filter.productId) continue;
      const goods = goodsOf(line);
      const gstRate = line.taxConfig?.gstRate || 0;
      const taxed = rates.find(String(gstRate)) ?? rates.begin(String(gstRate), { gstRate, ...noTax });
      const { cgstAmount = 0, sgstAmount = 0, igstAmount = 0 } = line.taxDetails ?? {};
      taxed.taxableAmount += goods.taxableAmount;
      taxed.cgst += cgstAmount;
      taxed.sgst += sgstAmount;
      taxed.igst += igstAmount;
      taxed.tax += goods.tax;
      quantity += goods.quantitySold;
      add(products.find(line.productId) ?? products.begin(line.productId, { ...namesOf(line), ...noGoods }), goods);
      add(categories, goods);
      categories.itemCount++;
    }

    if (invoice.isLateChange && invoice.items.length === 0) {
      // Corrections at the counter name no goods: their tax stands by itself.
      const later = rates.find("later") ?? rates.begin("later", { gstRate: undefined, ...noTax });
      later.taxableAmount += sums?.taxableSubtotal || 0;
      later.cgst += sums?.totalCgst || 0;
      later.sgst += sums?.totalSgst || 0;
      later.tax += sums?.totalTax || 0;
    }
    summary.totalQuantitySold += quantity;
    summary.grossSales += sums?.subtotal || 0;
    summary.totalDiscount += sums?.totalDiscount || 0;
    summary.taxableAmount += sums?.taxableSubtotal || 0;
    summary.taxAmount += sums?.totalTax || 0;
    summary.cgstAmount += sums?.totalCgst || 0;
    summary.sgstAmount += sums?.totalSgst || 0;
    summary.igstAmount += sums?.totalIgst || 0;
    summary.roundOff += sums?.roundingAdjustment || 0;
    summary.netSales += netSales;
    if (invoice.isLateChange && !invoice.isOwnDay) summary.givenBack += Math.max(0, 0 - netSales);
    summary.paidAmount += paid;
    summary.outstandingAmount += outstanding;

    const date = dayOf(invoice.createdAt);
    const day = dates.find(date) ?? dates.begin(date, { date, quantitySold: 0, ...nothing });
    const customerId = customer?.customerId || "WALK_IN";
    const buyer =
      customers.find(customerId) ??
      customers.begin(customerId, {
        customerId,
        customerCode: customer?.customerCode || "WALK-IN",
        customerName: customer?.customerName || "Walk-in Customer",
        mobile: customer?.mobile ?? "",
        totalQuantity: 0,
        ...nothing,
      });
    day.quantitySold += quantity;
    buyer.totalQuantity += quantity;
    for (const row of [day, buyer]) {
      row.invoiceCount += invoice.billCount ?? 1;
      row.grossSales += sums?.subtotal || 0;
      row.discount += sums?.totalDiscount || 0;
      row.tax += sums?.totalTax || 0;
      row.netSales += netSales;
      row.paid += paid;
      row.outstanding += outstanding;
    }

    for (const { method, amount } of credit.length > 0 ? [...money, ...credit] : money) {
      const total = totalOf[method.toUpperCase()];
      if (total) summary[total] += amount || 0;
      const row =
        methods.find(method) ?? methods.begin(method, { paymentMethod: method, transactionCount: 0, totalAmount: 0 });
      row.transactionCount++;
      row.totalAmount += amount || 0;
    }
  }

  rounded(summary);
  summary.averageInvoiceValue = summary.invoiceCount > 0 ? roundPaise(summary.netSales / summary.invoiceCount) : 0;
  const byNetSales = (a: { netSales: number }, b: { netSales: number }) => b.netSales - a.netSales;
  const general = { categoryId: "General", categoryName: "General", ...rounded(categories) };
  return {
    period,
    summary,
    byDate: dates.list().sort(newestDayFirst),
    byCustomer: customers.list().sort(byNetSales),
    byProduct: products
      .list()
      .map((row) => ({
        ...row,
        averageSellingPrice: row.quantitySold ? roundPaise(row.netSales / row.quantitySold) : 0,
      }))
      .sort(byNetSales),
    byCategory: categories.itemCount
      ? [{ ...general, percentageOfTotal: percentOf(categories.netSales, summary.netSales) }]
      : [],
    /** What was collected for the government, for bills of every book. */
    byGstRate: rates.list().sort((a, b) => (a.gstRate ?? 100) - (b.gstRate ?? 100)),
    byPaymentMethod: methods
      .list()
      .map((row) => ({ ...row, percentageOfTotal: percentOf(row.totalAmount, summary.netSales) }))
      .sort((a, b) => b.totalAmount - a.totalAmount),
    recentInvoices: kept.slice(0, 15).map(billRow),
  };
}

/** The bills that the same report counts, newest first; for one product only those that have it. */
export function salesBehind(filter: ReportFilter, role = "CLIENT_ADMIN"): readonly SalesInvoice[] {
  assertReportPermission(role, "sales.report.view");
  const { productId } = filter;
  const kept = salesIn(filter.businessId, periodOf(filter)).filter(asked(filter));
  return productId ? kept.filter(({ items }) => items.some((line) => line.productId === productId)) : kept;
}

const totalOf: Readonly<
  Record<string, "cashSales" | "upiSales" | "bankSales" | "cardSales" | "creditSales" | undefined>
> = {
  CASH: "cashSales",
  UPI: "upiSales",
  BANK: "bankSales",
  BANK_TRANSFER: "bankSales",
  CARD: "cardSales",
  STORE_CREDIT: "creditSales",
};

function asked({ customerId, paymentMethod, search }: ReportFilter): (invoice: SalesInvoice) => boolean {
  const finds = finder(search);
  const method = paymentMethod === "ALL" ? undefined : paymentMethod;
  return ({ customerSnapshot: customer, payments, invoiceNumber }) =>
    (!customerId || customer?.customerId === customerId) &&
    (!method || payments.some((payment) => payment.method === method)) &&
    finds(invoiceNumber, customer?.customerName, customer?.mobile);
}

const billRow = (invoice: SalesInvoice) => {
  const { id, invoiceNumber, createdAt, customerSnapshot, items, summary, status, payments = [] } = invoice;
  return {
    id,
    invoiceNumber,
    date: toLocalDateKey(createdAt),
    customerName: customerSnapshot?.customerName || "Walk-in",
    itemCount: items.length,
    grandTotal: summary?.netPayable || 0,
    paidAmount: paidOf(invoice),
    status,
    paymentMethod: payments.map(({ method }) => method).join(", "),
  };
};

interface CustomerNames {
  customerId: string;
  customerCode: string;
  customerName: string;
  mobile: string;
}

interface ProductNames {
  productId: string;
  productName: string;
  sku: string;
  categoryName: string;
  unit: string;
}

interface ProductSums {
  quantitySold: number;
  grossSales: number;
  discount: number;
  taxableAmount: number;
  tax: number;
  netSales: number;
}
const noGoods: ProductSums = {
  quantitySold: 0,
  grossSales: 0,
  discount: 0,
  taxableAmount: 0,
  tax: 0,
  netSales: 0,
};

const namesOf = ({ productId, productName, sku, unitCode }: SaleLine): ProductNames => ({
  productId,
  productName,
  sku: sku || "N/A",
  categoryName: "General",
  unit: unitCode || "PCS",
});

function goodsOf(line: SaleLine): ProductSums {
  const quantitySold = line.quantity || 0;
  const grossSales = line.itemSubtotal || roundPaise(quantitySold * (line.unitPrice || 0));
  const discount = line.discountAmount || 0;
  const tax = line.taxDetails?.totalTaxAmount || 0;
  const taxableAmount = line.taxDetails?.taxableAmount ?? roundPaise(grossSales - discount);
  const netSales = line.itemNetTotal ?? roundPaise(taxableAmount + tax);
  return { quantitySold, grossSales, discount, taxableAmount, tax, netSales };
}

function add(row: ProductSums, goods: ProductSums): void {
  row.quantitySold += goods.quantitySold;
  row.grossSales += goods.grossSales;
  row.discount += goods.discount;
  row.taxableAmount += goods.taxableAmount;
  row.tax += goods.tax;
  row.netSales += goods.netSales;
}
