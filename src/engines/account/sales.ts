/** Bills of the counter as the reports read every sale. They stay in the counter's book: this only looks at them. */
import { gstHalves, type LineTax, taxByLine } from "../../shared/bill.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { parseAmount, roundPaise, sumOf } from "../../shared/money.ts";
import {
  costOfBill,
  costOfLine,
  type DukanState,
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
  type QuickBillItem,
} from "../../utils/dukanStoreEngine/index.ts";
import { type Difference, differencesOf } from "../../utils/lateChanges.ts";
import {
  lateChangesIn,
  RestaurantOmniEngine,
  type RestaurantOmniState,
} from "../../utils/restaurantOmniEngine/index.ts";
import type { CartSummary, InvoiceCustomer, SaleLine, SalePayment, SalesInvoice } from "../sales/types.ts";
import { type TableBill, tableBills } from "./tables.ts";

export interface ShopLine extends SaleLine {
  /** What all of it had cost; the back office notes that in its own list. */
  cost?: number;
}

/** A sale of any book. */
export interface ShopSale extends SalesInvoice {
  items: readonly ShopLine[];
  /** What its goods had cost; the back office notes that in its own list. */
  goodsCost?: number;
  /** A bill that was voided or corrected on another day: it changes the sums of both days. */
  isLateChange?: true;
  /** Of such a bill the part that puts its own day back to what it showed. */
  isOwnDay?: boolean;
  /** One, unless it is said here. */
  billCount?: number;
  /** By the platform that took the order. */
  isPaidOut?: boolean | undefined;
}

/** Worked out when a report asks for it: a year has 73,000 of them, and most reports look at a month. */
class CounterSale implements ShopSale {
  readonly status = "ISSUED";
  readonly businessId = "";
  readonly createdByUserId = "";
  readonly businessSnapshot = { businessId: "", businessName: "" };
  private lines: readonly ShopLine[] | undefined;
  private sums: CartSummary | undefined;
  constructor(private readonly bill: TableBill) {}
  get id() {
    return this.bill.id;
  }
  get saleId() {
    return this.bill.id;
  }
  get invoiceNumber() {
    return this.bill.billNumber;
  }
  get createdAt() {
    return this.bill.createdAt;
  }
  get invoiceDate() {
    return this.bill.createdAt;
  }
  get dueDate() {
    return this.bill.createdAt;
  }
  get createdByUserName() {
    return this.bill.createdByName;
  }
  get goodsCost() {
    return costOfBill(this.bill);
  }
  get isPaidOut() {
    return this.bill.isPaidOut;
  }
  get customerSnapshot(): InvoiceCustomer {
    const { customerName, customerPhone = "", khataPosting } = this.bill;
    const customerId = khataPosting?.accountId ?? (customerPhone || "WALK_IN");
    return { customerId, customerName, customerCode: "", mobile: customerPhone, isWalkIn: customerId === "WALK_IN" };
  }
  get summary(): CartSummary {
    this.sums ??= this.worked();
    return this.sums;
  }
  private worked(): CartSummary {
    const { subTotal, discountAmount = 0, gstTotal, grandTotal } = this.bill;
    return summaryWith({ subTotal, discount: discountAmount, gst: gstTotal || 0, total: grandTotal });
  }
  get payments(): readonly SalePayment[] {
    const { cashPaid, upiPaid, cardPaid = 0, udhaarAmount } = this.bill;
    return paymentsOf({ cash: cashPaid, upi: upiPaid, card: cardPaid, udhaar: udhaarAmount });
  }
  get hasLines(): boolean {
    return this.lines !== undefined;
  }
  get items(): readonly ShopLine[] {
    this.lines ??= linesOf(this.bill);
    return this.lines;
  }
  visitLines(visit: LineVisitor): void {
    const { items } = this.bill;
    const worth = sumOf(items, worthOf);
    const taxes = taxesApart(this.bill);
    items.forEach((item, at) => {
      const { id, name, unit = "Pc" } = item;
      visit(id, name, parseAmount(item.quantity), unit, paidFor(item, this.bill, worth, taxes?.[at]));
    });
  }
}

type LineVisitor = (productId: string, name: string, quantity: number, unit: string, paid: number) => void;

/** For sums over a year: whole lines of 73,000 bills take a second to draw up. */
export function visitLines(sale: ShopSale, visit: LineVisitor): void {
  if (sale instanceof CounterSale && !sale.hasLines) sale.visitLines(visit);
  else {
    for (const { productId, productName, quantity, unitCode, itemNetTotal } of sale.items) {
      visit(productId, productName, quantity, unitCode, itemNetTotal);
    }
  }
}

const worthOf = ({ price, quantity }: QuickBillItem): number => parseAmount(price) * parseAmount(quantity);

/** Each line's own tax where it comes on top of the prices and goods of several rates share the bill. */
function taxesApart({ items, gstTotal, isTaxInPrice }: QuickBill): LineTax[] | undefined {
  if (!gstTotal || isTaxInPrice || items.every(({ gstRate }) => gstRate === items[0]!.gstRate)) return undefined;
  return taxByLine(items, gstTotal);
}

/** The line's share of what the customer paid: by its price, and the tax as the line bears it. */
function paidFor(item: QuickBillItem, bill: QuickBill, worth: number, taxApart?: LineTax): number {
  const { items, grandTotal, gstTotal, discountAmount } = bill;
  const own = worthOf(item);
  if (!gstTotal && !discountAmount && worth === grandTotal) return own;
  if (!grandTotal) return 0;
  const shared = taxApart ? grandTotal - gstTotal : grandTotal;
  return roundPaise(shared * (worth > 0 ? own / worth : 1 / items.length) + (taxApart?.tax ?? 0));
}

const noTax = gstHalves(0);

export const summaryWith = (sums: { subTotal: number; discount: number; gst: number; total: number }): CartSummary => {
  const { cgstAmount, sgstAmount } = sums.gst ? gstHalves(sums.gst) : noTax;
  return {
    subtotal: sums.subTotal,
    itemDiscountsTotal: 0,
    cartDiscountType: "FIXED",
    cartDiscountValue: sums.discount,
    cartDiscountAmount: sums.discount,
    totalDiscount: sums.discount,
    taxableSubtotal: sums.gst ? roundPaise(sums.total - sums.gst) : sums.total,
    totalCgst: cgstAmount,
    totalSgst: sgstAmount,
    totalIgst: 0,
    totalTax: sums.gst,
    grossTotal: sums.total,
    enableRounding: false,
    roundingAdjustment: 0,
    netPayable: sums.total,
  };
};

const methods = [
  ["CASH", "cash"],
  ["UPI", "upi"],
  ["CARD", "card"],
  ["STORE_CREDIT", "udhaar"],
] as const;

function paymentsOf(parts: Readonly<Record<string, number>>): SalePayment[] {
  const payments: SalePayment[] = [];
  for (const [method, part] of methods) if (parts[part]) payments.push({ method, amount: parts[part] });
  return payments;
}

/** Each line with its share of what the customer paid. */
function linesOf(bill: QuickBill): ShopLine[] {
  const { items, gstTotal, discountAmount = 0, isTaxInPrice } = bill;
  const worth = sumOf(items, worthOf);
  const apart = taxesApart(bill);
  const taxes = apart ?? (gstTotal ? taxByLine(items, gstTotal, isTaxInPrice) : []);
  return items.map((item, at) => {
    const own = worthOf(item);
    const share = worth > 0 ? own / worth : 1 / items.length;
    const part = (amount: number) => (amount ? roundPaise(amount * share) : 0);
    const { tax, cgstAmount, sgstAmount } = taxes[at] ?? noLineTax;
    const total = paidFor(item, bill, worth, apart?.[at]);
    const discount = part(discountAmount);
    return {
      id: item.id,
      productId: item.id,
      productName: item.name,
      sku: "",
      unitCode: item.unit ?? "Pc",
      quantity: parseAmount(item.quantity),
      unitPrice: parseAmount(item.price),
      mrp: parseAmount(item.price),
      taxConfig: gstTotal ? taxAt(item.gstRate ?? 0) : noTaxConfig,
      discountType: "FIXED",
      discountValue: discount,
      discountAmount: discount,
      taxDetails: {
        taxableAmount: tax ? roundPaise(total - tax) : total,
        totalTaxAmount: tax,
        cgstAmount,
        sgstAmount,
        igstAmount: 0,
      } as SaleLine["taxDetails"],
      itemSubtotal: own,
      itemNetTotal: total,
      cost: costOfLine(item, total - tax),
    };
  });
}

const noLineTax: LineTax = { tax: 0, ...noTax };
const noTaxConfig = {} as SaleLine["taxConfig"];
const configs = new Map<number, SaleLine["taxConfig"]>();

/** One object for each rate: a year of lines has five of them. */
function taxAt(gstRate: number): SaleLine["taxConfig"] {
  const known = configs.get(gstRate) ?? ({ gstRate } as SaleLine["taxConfig"]);
  configs.set(gstRate, known);
  return known;
}

const saleOfBill = oncePerVersion((bill: QuickBill): ShopSale => new CounterSale(bill));

/** The part of a voided or corrected bill that belongs to another day than the bill itself. */
const saleOfChange = oncePerVersion((change: Difference): ShopSale => {
  const { at, text, figures, isOwnDay } = change;
  const { sales = 0, gst = 0, cost = 0, cash = 0, upi = 0, card = 0, udhaar = 0 } = figures;
  const id = `${text} ${at}`;
  return {
    id,
    saleId: id,
    businessId: "",
    invoiceNumber: text,
    invoiceDate: at,
    dueDate: at,
    createdAt: at,
    businessSnapshot: { businessId: "", businessName: "" },
    customerSnapshot: { customerId: "WALK_IN", customerName: text, customerCode: "", mobile: "", isWalkIn: true },
    items: [],
    status: "ISSUED",
    createdByUserId: "",
    createdByUserName: "",
    isLateChange: true,
    isOwnDay,
    summary: summaryWith({ subTotal: roundPaise(sales - gst), discount: 0, gst, total: sales }),
    payments: paymentsOf({ cash, upi, card, udhaar }),
    goodsCost: cost,
    billCount: figures.count,
  };
});

const counterSales = oncePerVersion((bills: readonly QuickBill[]): readonly ShopSale[] =>
  bills.filter(isCounterBillCounted).map(saleOfBill),
);
const tableSales = oncePerVersion((bills: readonly TableBill[]): readonly ShopSale[] => bills.map(saleOfBill));
const lateSales = oncePerVersion((changes: NonNullable<DukanState["lateChanges"]>): readonly ShopSale[] =>
  differencesOf(changes)
    .filter(({ kind, figures }) => kind === "BILL" && Object.values(figures).some(Boolean))
    .map(saleOfChange),
);

const none: NonNullable<DukanState["lateChanges"]> = [];
const joined = oncePerVersion((sales: readonly ShopSale[]) =>
  oncePerVersion((others: readonly ShopSale[]) => (others.length > 0 ? sales.concat(others) : sales)),
);

/** Newest first; after those of the counter come the tables' bills, and what was changed later. */
export function salesOfCounter(businessId: string): readonly ShopSale[] {
  const { bills, lateChanges = none } = DukanStoreEngine.getState(businessId);
  const tables = RestaurantOmniEngine.getState(businessId);
  const sales = joined(counterSales(bills))(tableSales(tableBills(businessId)));
  return joined(joined(sales)(lateSales(lateChanges)))(lateSales(lateChangesIn(tables.lateChanges ?? noTables)));
}
const noTables: NonNullable<RestaurantOmniState["lateChanges"]> = [];
