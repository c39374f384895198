import { localDays, toLocalDateKey } from "../../shared/days.ts";
import { percentOf, roundPaise, sumOf } from "../../shared/money.ts";
import { sizeOfFormer } from "../../shared/units.ts";
import { buyerNamed } from "../account/people.ts";
import { productNamed, type ShopSale } from "../account/sales.ts";
import type { SaleLine, SalePayment, SalePaymentMethod, SalesInvoice } from "../sales/index.ts";
import {
  averageBill,
  creditOf,
  finder,
  givenBackFor,
  isOfEarlierDay,
  moneyOf,
  newestDayFirst,
  paidOf,
  periodOf,
  type ReportFilter,
  rounded,
  salesIn,
  Tally,
} from "./records.ts";
import { assertReportPermission } from "./rights.ts";

/** What the whole report, a day and a customer add up alike. */
const noBills = {
  invoiceCount: 0,
  grossSales: 0,
  discount: 0,
  tax: 0,
  netSales: 0,
  paid: 0,
  outstanding: 0,
};
type BillSums = typeof noBills;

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
  const buyerId = buyerNamed(filter.businessId);
  const whole = { ...noBills };
  const own = { ...noBills, roundOff: 0 };
  const taxes = { ...noTax };
  let roundOff = 0;
  let givenBack = 0;
  const paidBack = new PaymentsTaken();
  let elsewhere = 0;
  let totalQuantitySold = 0;
  const dates = new Tally<BillSums & { date: string; quantitySold: number }>();
  const customers = new Tally<BillSums & CustomerNames & { customerId: string; totalQuantity: number }>();
  const goods = new GoodsSold(filter.productId, productNamed(filter.businessId));
  const payments = new PaymentsTaken();
  const dayOf = localDays();

  for (const invoice of kept) {
    const money = moneyOf(invoice);
    const credit = creditOf(invoice);
    payments.count(money);
    payments.count(credit);
    const quantity = goods.count(invoice);
    totalQuantitySold += quantity;
    addTaxes(taxes, taxesOf(invoice));
    roundOff += invoice.summary?.roundingAdjustment || 0;

    const date = dayOf(invoice.createdAt);
    const day = dates.row(date, () => ({ date, quantitySold: 0, ...noBills }));
    const customerId = buyerId(invoice.customerSnapshot?.customerId || "WALK_IN");
    const buyer = customers.row(customerId, () => ({
      customerId,
      ...buyerOf(invoice),
      totalQuantity: 0,
      ...noBills,
    }));
    day.quantitySold += quantity;
    buyer.totalQuantity += quantity;
    const bill = sumsOf(invoice, money, credit);
    for (const row of [whole, day, buyer]) addBill(row, bill);
    const back = givenBackFor(invoice);
    givenBack += back;
    if (back === 0) {
      addBill(own, bill);
      own.roundOff += invoice.summary?.roundingAdjustment || 0;
    }
    if (invoice.isPaidOut) elsewhere += bill.netSales + back;
    if (isOfEarlierDay(invoice)) paidBack.count(money.concat(credit).filter(({ amount }) => amount < 0));
  }

  const summary = rounded({
    invoiceCount: whole.invoiceCount,
    totalQuantitySold,
    grossSales: whole.grossSales,
    totalDiscount: whole.discount,
    taxableAmount: taxes.taxableAmount,
    taxAmount: taxes.tax,
    cgstAmount: taxes.cgst,
    sgstAmount: taxes.sgst,
    igstAmount: taxes.igst,
    netSales: whole.netSales,
    /** Of the net sales what was given back for bills of days before: dashboard and closing show it as money going out. */
    givenBack,
    roundOff,
    paidAmount: whole.paid,
    outstandingAmount: whole.outstanding,
    averageInvoiceValue: whole.invoiceCount > 0 ? roundPaise(whole.netSales) / whole.invoiceCount : 0,
    ...payments.totals,
  });
  const { cashSales, upiSales, bankSales, cardSales, creditSales } = paidBack.totals;
  return {
    period,
    summary,
    /** The bills of these days alone, without what was given back for earlier ones. */
    sold: rounded({
      amount: own.netSales,
      average: averageBill(kept),
      gross: own.grossSales,
      discount: own.discount,
      tax: own.tax,
      roundOff: own.roundOff,
      cash: summary.cashSales - cashSales,
      upi: summary.upiSales - upiSales,
      bank: summary.bankSales - bankSales,
      card: summary.cardSales - cardSales,
      credit: summary.creditSales - creditSales,
      /** Paid out by a platform, or ahead of a party: its money stands on its own days. */
      elsewhere,
    }),
    byDate: dates.list().sort(newestDayFirst),
    byCustomer: customers.list().sort(byNetSales),
    byProduct: goods.byProduct(),
    byCategory: goods.byCategory(summary.netSales),
    /** What was collected for the government, for bills of every book. */
    byGstRate: goods.byGstRate(),
    byPaymentMethod: payments.byMethod(summary.netSales),
    recentInvoices: kept.slice(0, 15).map(billRow),
  };
}

const byNetSales = (a: { netSales: number }, b: { netSales: number }): number => b.netSales - a.netSales;

type Paid = readonly Pick<SalePayment, "method" | "amount">[];

function sumsOf(invoice: ShopSale, money: Paid, credit: Paid): BillSums {
  const { summary, billCount = 1, isLateChange, isPaidOut } = invoice;
  let paid = 0;
  for (const { amount } of money) paid += amount || 0;
  const netSales = summary?.netPayable || 0;
  // Cash of a bill that is corrected after the drawer was emptied does not move: what it lacks there, nobody owes.
  const isOnlyCredit = isLateChange || isPaidOut;
  return {
    invoiceCount: billCount,
    grossSales: summary?.subtotal || 0,
    discount: summary?.totalDiscount || 0,
    tax: summary?.totalTax || 0,
    netSales,
    paid,
    outstanding: isOnlyCredit ? sumOf(credit, ({ amount }) => amount) : Math.max(0, netSales - paid),
  };
}

function addBill(row: BillSums, bill: BillSums): void {
  row.invoiceCount += bill.invoiceCount;
  row.grossSales += bill.grossSales;
  row.discount += bill.discount;
  row.tax += bill.tax;
  row.netSales += bill.netSales;
  row.paid += bill.paid;
  row.outstanding += bill.outstanding;
}

const taxesOf = ({ summary }: SalesInvoice): TaxSums => ({
  taxableAmount: summary?.taxableSubtotal || 0,
  cgst: summary?.totalCgst || 0,
  sgst: summary?.totalSgst || 0,
  igst: summary?.totalIgst || 0,
  tax: summary?.totalTax || 0,
});

function addTaxes(row: TaxSums, taxes: TaxSums): void {
  row.taxableAmount += taxes.taxableAmount;
  row.cgst += taxes.cgst;
  row.sgst += taxes.sgst;
  row.igst += taxes.igst;
  row.tax += taxes.tax;
}

/** The lines of the bills: by product, by category and by the rate at which they were taxed. */
class GoodsSold {
  private readonly products = new Tally<ProductSums & ProductNames & { billedSales: number; unitPrice: number }>();
  private readonly rates = new Tally<TaxSums & { gstRate: number | undefined }>();
  private readonly all = { itemCount: 0, ...noGoods };

  constructor(
    private readonly productId: string | undefined,
    private readonly named: (productId: string) => string,
  ) {}

  /** Answers how many pieces of the asked goods the bill has. */
  count(invoice: ShopSale): number {
    let quantity = 0;
    const isBack = givenBackFor(invoice) > 0;
    for (const line of invoice.items) {
      const productId = this.named(line.productId);
      if (this.productId && productId !== this.named(this.productId)) continue;
      const goods = goodsOf(line);
      const gstRate = line.taxConfig?.gstRate || 0;
      const { cgstAmount = 0, sgstAmount = 0, igstAmount = 0 } = line.taxDetails ?? {};
      const { taxableAmount, tax } = goods;
      addTaxes(
        this.rates.row(String(gstRate), () => ({ gstRate, ...noTax })),
        { taxableAmount, cgst: cgstAmount, sgst: sgstAmount, igst: igstAmount, tax },
      );
      const { unitCode, unitPrice } = line;
      const product = this.products.row(productId, () => {
        return { ...namesOf(line), productId, unitPrice, billedSales: 0, ...noGoods };
      });
      // Sold by the dozen before, and by the piece since.
      if (unitCode !== product.unit) {
        const counted = { unit: product.unit, price: product.unitPrice };
        goods.quantitySold *= sizeOfFormer({ unit: unitCode, price: unitPrice }, counted);
      }
      addGoods(product, goods);
      if (!isBack) product.billedSales += goods.netSales;
      addGoods(this.all, goods);
      this.all.itemCount++;
      quantity += goods.quantitySold;
    }
    if (invoice.isLateChange && invoice.items.length === 0 && invoice.summary?.totalTax) {
      // Corrections that an older version noted name no goods: their tax stands by itself.
      const later = this.rates.row("later", () => ({ gstRate: undefined, ...noTax }));
      addTaxes(later, taxesOf(invoice));
    }
    return quantity;
  }

  /** An exchanged bag comes to nothing, and is among the day's top items all the same. */
  byProduct() {
    const averageOf = ({ quantitySold, netSales }: ProductSums) =>
      quantitySold ? roundPaise(netSales / quantitySold) : 0;
    return this.products
      .list()
      .filter((row) => isAnySold(row) || row.billedSales !== 0)
      .map(({ unitPrice: _, ...row }) => ({ ...row, averageSellingPrice: averageOf(row) }))
      .sort(byNetSales);
  }

  byCategory(netSales: number) {
    if (this.all.itemCount === 0) return [];
    const sums = rounded(this.all);
    const percentageOfTotal = percentOf(sums.netSales, netSales);
    return [{ categoryId: "General", categoryName: "General", ...sums, percentageOfTotal }];
  }

  byGstRate() {
    return this.rates
      .list()
      .filter((row) => isAnySold(row) || row.igst !== 0)
      .sort((a, b) => (a.gstRate ?? 100) - (b.gstRate ?? 100));
  }
}

/** A bill of another day that was corrected takes all of its goods back and sells them again: most of them come to nothing. */
const isAnySold = ({ quantitySold = 0, taxableAmount, tax }: GoodsSums): boolean =>
  quantitySold !== 0 || taxableAmount !== 0 || tax !== 0;
type GoodsSums = Pick<ProductSums, "taxableAmount" | "tax"> & { quantitySold?: number };

/** How the bills were paid, credit included. */
class PaymentsTaken {
  readonly totals = { cashSales: 0, upiSales: 0, bankSales: 0, cardSales: 0, creditSales: 0 };
  private readonly methods = new Tally<{ paymentMethod: string; transactionCount: number; totalAmount: number }>();

  count(payments: Paid): void {
    for (const { method, amount } of payments) {
      const total = totalOf[method.toUpperCase() as SalePaymentMethod];
      if (total) this.totals[total] += amount || 0;
      const row = this.methods.row(method, () => ({ paymentMethod: method, transactionCount: 0, totalAmount: 0 }));
      row.transactionCount++;
      row.totalAmount += amount || 0;
    }
  }

  byMethod(netSales: number) {
    return this.methods
      .list()
      .map((row) => ({ ...row, percentageOfTotal: percentOf(row.totalAmount, netSales) }))
      .sort((a, b) => b.totalAmount - a.totalAmount);
  }
}

/** The bills that the same report counts, newest first; for one product only those that have it. */
export function salesBehind(filter: ReportFilter, role = "CLIENT_ADMIN"): readonly SalesInvoice[] {
  assertReportPermission(role, "sales.report.view");
  const { productId } = filter;
  const kept = salesIn(filter.businessId, periodOf(filter)).filter(asked(filter));
  if (!productId) return kept;
  const named = productNamed(filter.businessId);
  return kept.filter(({ items }) => items.some((line) => named(line.productId) === named(productId)));
}

const totalOf: Readonly<Record<SalePaymentMethod | "BANK", keyof PaymentsTaken["totals"]>> = {
  CASH: "cashSales",
  UPI: "upiSales",
  BANK: "bankSales",
  BANK_TRANSFER: "bankSales",
  CARD: "cardSales",
  STORE_CREDIT: "creditSales",
};

function asked({ businessId, customerId, paymentMethod, search }: ReportFilter): (invoice: SalesInvoice) => boolean {
  const finds = finder(search);
  const method = paymentMethod === "ALL" ? undefined : paymentMethod;
  const buyerId = buyerNamed(businessId);
  return ({ customerSnapshot: customer, payments, invoiceNumber }) =>
    (!customerId || buyerId(customer?.customerId || "WALK_IN") === buyerId(customerId)) &&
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

const buyerOf = ({ customerSnapshot: customer }: SalesInvoice): CustomerNames => ({
  customerCode: customer?.customerCode || "WALK-IN",
  // They share one line, and it is named after none of them.
  customerName: (!customer?.isWalkIn && customer?.customerName) || "Walk-in Customer",
  mobile: (!customer?.isWalkIn && customer?.mobile) || "",
});

interface CustomerNames {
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

const noGoods = {
  quantitySold: 0,
  grossSales: 0,
  discount: 0,
  taxableAmount: 0,
  tax: 0,
  netSales: 0,
};
type ProductSums = typeof noGoods;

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

function addGoods(row: ProductSums, goods: ProductSums): void {
  row.quantitySold += goods.quantitySold;
  row.grossSales += goods.grossSales;
  row.discount += goods.discount;
  row.taxableAmount += goods.taxableAmount;
  row.tax += goods.tax;
  row.netSales += goods.netSales;
}
