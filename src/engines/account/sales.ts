/** Bills of the counter as the reports read every sale. They stay in the counter's book: this only looks at them. */
import { dequal } from "dequal/lite";
import type { PaymentParts } from "../../shared/bill.ts";
import {
  type Buyer,
  gstHalves,
  type LineTax,
  roundOffOf,
  type SoldGoods,
  type SoldLine,
  taxByLine,
  worthOf,
} from "../../shared/bill.ts";
import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { groupedBy, oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { parseAmount, roundPaise, sumOf } from "../../shared/money.ts";
import { shortPhoneKey } from "../../shared/phones.ts";
import {
  costOfBill,
  costOfLine,
  customerOfBill,
  type DukanState,
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
} from "../../utils/dukanStoreEngine/index.ts";
import { changesOfDays, type Difference } from "../../utils/lateChanges.ts";
import {
  lateChangesIn,
  RestaurantOmniEngine,
  type RestaurantOmniState,
} from "../../utils/restaurantOmniEngine/index.ts";
import type { CartSummary, InvoiceCustomer, SaleLine, SalePayment, SalesInvoice } from "../sales/types.ts";
import { countedAtTables, type TableBill, tableBills } from "./tables.ts";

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
  readonly businessId: string;
  readonly createdByUserId = "";
  readonly businessSnapshot = { businessId: "", businessName: "" };
  private lines: readonly ShopLine[] | undefined;
  private sums: CartSummary | undefined;
  constructor(private readonly bill: TableBill) {
    this.businessId = bill.bookedIn ?? "";
  }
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
    return customerOf(customerOfBill(this.bill));
  }
  get summary(): CartSummary {
    this.sums ??= summaryOf(this.bill);
    return this.sums;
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
    const onTop = taxesOnTop(this.bill);
    const sums = sharedSums(this.bill, onTop);
    items.forEach((item, at) => {
      const { id, name, unit = "Pc" } = item;
      visit(id, name, parseAmount(item.quantity), unit, paidFor(item, this.bill, sums, onTop?.[at]));
    });
  }
}

function customerOf({ id, name: customerName, mobile }: Buyer): InvoiceCustomer {
  // However the number was typed on this bill.
  const buyerId = id === mobile ? shortPhoneKey(mobile) : id;
  return { customerId: buyerId || "WALK_IN", customerName, customerCode: "", mobile, isWalkIn: !buyerId };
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

/** Goods are one product in every book: a counter's item is known as what the catalogue calls it, once it has a place there. */
export function productNamed(businessId: string): (productId: string) => string {
  const { stockOverrides } = DukanStoreEngine.getState(businessId);
  return (productId) => stockOverrides[productId]?.productId ?? productId;
}

/** What each line's own tax adds to its price, where goods that are taxed in several ways share the bill. */
function taxesOnTop(bill: SoldGoods, taxes?: readonly LineTax[]): number[] | undefined {
  const { items, gstTotal, isTaxInPrice } = bill;
  const [first] = items;
  const isLikeFirst = (line: SoldLine) =>
    line.gstRate === first!.gstRate && !line.isTaxInPrice === !first!.isTaxInPrice;
  if (!gstTotal || isTaxInPrice || items.every(isLikeFirst)) return undefined;
  return (taxes ?? taxByLine(items, gstTotal)).map(({ tax }, at) => (items[at]!.isTaxInPrice ? 0 : tax));
}

/** What the total was rounded by is no price of any goods, and bears no tax. */
const roundingOf = ({ subTotal, discountAmount = 0, gstTotal, grandTotal, roundOff }: SoldGoods): number =>
  roundOffOf(grandTotal, subTotal - discountAmount + (gstTotal || 0), roundOff);

/** Of all lines: what they are worth by their prices, and what was asked for them before it was rounded, less each one's own tax. */
const sharedSums = (bill: SoldGoods, onTop: readonly number[] = []) => ({
  worth: sumOf(bill.items, worthOf),
  shared: bill.grandTotal - roundingOf(bill) - sumOf(onTop, (tax) => tax),
});

/** The line's share of what the customer paid: by its price, and the tax as the line bears it. */
function paidFor(
  item: SoldLine,
  bill: SoldGoods,
  { worth, shared }: ReturnType<typeof sharedSums>,
  taxOnTop = 0,
): number {
  const { items, grandTotal, gstTotal, discountAmount } = bill;
  const own = worthOf(item);
  if (!gstTotal && !discountAmount && worth === grandTotal) return own;
  if (!grandTotal) return 0;
  return roundPaise(shared * (worth > 0 ? own / worth : 1 / items.length) + taxOnTop);
}

const noTax = gstHalves(0);

const summaryOf = (bill: SoldGoods): CartSummary =>
  summaryWith({
    subTotal: bill.subTotal,
    discount: bill.discountAmount ?? 0,
    gst: bill.gstTotal || 0,
    igst: bill.isInterState ? bill.gstTotal : 0,
    rounding: roundingOf(bill),
    total: bill.grandTotal,
  });

interface Sums {
  subTotal: number;
  discount: number;
  gst: number;
  /** Of the GST what goes to another state. */
  igst?: number;
  /** Of the total what only made it round. */
  rounding?: number;
  total: number;
}

export const summaryWith = ({ igst = 0, rounding = 0, ...sums }: Sums): CartSummary => {
  const { cgstAmount, sgstAmount } = sums.gst === igst ? noTax : gstHalves(roundPaise(sums.gst - igst));
  return {
    subtotal: sums.subTotal,
    itemDiscountsTotal: 0,
    cartDiscountType: "FIXED",
    cartDiscountValue: sums.discount,
    cartDiscountAmount: sums.discount,
    totalDiscount: sums.discount,
    taxableSubtotal: sums.gst || rounding ? roundPaise(sums.total - sums.gst - rounding) : sums.total,
    totalCgst: cgstAmount,
    totalSgst: sgstAmount,
    totalIgst: igst,
    totalTax: sums.gst,
    grossTotal: sums.total,
    enableRounding: false,
    roundingAdjustment: rounding,
    netPayable: sums.total,
  };
};

const methodOf = { cash: "CASH", upi: "UPI", card: "CARD", udhaar: "STORE_CREDIT" } as const;
const methods = Object.entries<SalePayment["method"]>(methodOf satisfies Record<keyof PaymentParts, string>);

function paymentsOf(parts: Readonly<Record<string, number>>): SalePayment[] {
  const payments: SalePayment[] = [];
  for (const [part, method] of methods) if (parts[part]) payments.push({ method, amount: parts[part] });
  return payments;
}

/** Each line with its share of what the customer paid. */
function linesOf(bill: SoldGoods): ShopLine[] {
  const { items, gstTotal, discountAmount = 0, isTaxInPrice, isInterState } = bill;
  const taxes = gstTotal ? taxByLine(items, gstTotal, isTaxInPrice) : [];
  const onTop = taxesOnTop(bill, taxes);
  const sums = sharedSums(bill, onTop);
  const { worth } = sums;
  return items.map((item, at) => {
    const own = worthOf(item);
    const share = worth > 0 ? own / worth : 1 / items.length;
    const part = (amount: number) => (amount ? roundPaise(amount * share) : 0);
    const { tax, cgstAmount, sgstAmount } = taxes[at] ?? noLineTax;
    const total = paidFor(item, bill, sums, onTop?.[at]);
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
        ...(isInterState ? { ...noTax, igstAmount: tax } : { cgstAmount, sgstAmount, igstAmount: 0 }),
      } as SaleLine["taxDetails"],
      itemSubtotal: own,
      itemNetTotal: total,
      cost: costOfLine(item, total - tax),
    };
  });
}

/** The same record with the opposite of every amount. */
export const negated = <Sums extends object>(sums: Sums): Sums =>
  Object.fromEntries(
    Object.entries(sums).map(([name, value]) => [name, typeof value === "number" ? 0 - value : value]),
  ) as Sums;

/** The line as a later day takes it back. */
const takenBack = (line: ShopLine): ShopLine => ({
  ...line,
  quantity: 0 - line.quantity,
  itemSubtotal: 0 - line.itemSubtotal,
  discountAmount: 0 - line.discountAmount,
  itemNetTotal: 0 - line.itemNetTotal,
  taxDetails: negated(line.taxDetails),
  ...(line.cost !== undefined && { cost: 0 - line.cost }),
});

/** A sale that came back after its day was over: that day keeps it, and `createdAt` takes it back. */
export const oppositeOf = <Sale extends ShopSale>(
  sale: Sale,
  createdAt: string,
  payments: readonly SalePayment[],
): Sale => ({
  ...sale,
  id: `${sale.id} void`,
  createdAt,
  invoiceDate: createdAt,
  isLateChange: true,
  billCount: 0,
  summary: negated(sale.summary),
  payments: payments.map(negated),
  items: sale.items.map(takenBack),
});

const noLineTax: LineTax = { tax: 0, ...noTax };
const noTaxConfig = {} as SaleLine["taxConfig"];
const configs = new Map<number, SaleLine["taxConfig"]>();

/** One object for each rate: a year of lines has five of them. */
function taxAt(gstRate: number): SaleLine["taxConfig"] {
  const known = configs.get(gstRate) ?? ({ gstRate } as SaleLine["taxConfig"]);
  configs.set(gstRate, known);
  return known;
}

export const saleOfBill = oncePerVersion((bill: QuickBill): ShopSale => new CounterSale(bill));

const nothingSold = summaryWith({ subTotal: 0, discount: 0, gst: 0, total: 0 });
const differenceOf = (more: CartSummary, less: CartSummary): CartSummary =>
  Object.fromEntries(
    Object.entries(more).map(([name, value]) => {
      const other = less[name as keyof CartSummary];
      return [name, typeof value === "number" ? roundPaise(value - Number(other)) : value];
    }),
  ) as unknown as CartSummary;

/** The part of a voided or corrected bill that belongs to another day than the bill itself. */
export const saleOfChange = oncePerVersion((change: Difference): ShopSale => {
  const { at, text, figures, isOwnDay, sold } = change;
  // An older version noted only a text: "KV-1005 · Ravi".
  const { buyer = { id: "", name: text.split(" · ")[1] ?? "", mobile: "" } } = change;
  const { sales = 0, gst = 0, cost = 0, cash = 0, upi = 0, card = 0, udhaar = 0 } = figures;
  // A bill that was only paid otherwise sold the same.
  const { more, less } = sold && !dequal(sold.more, sold.less) ? sold : {};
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
    customerSnapshot: customerOf(buyer),
    items: [...(more ? linesOf(more) : []), ...(less ? linesOf(less).map(takenBack) : [])],
    status: "ISSUED",
    createdByUserId: "",
    createdByUserName: "",
    isLateChange: true,
    isOwnDay,
    summary: sold
      ? differenceOf(more ? summaryOf(more) : nothingSold, less ? summaryOf(less) : nothingSold)
      : summaryWith({ subTotal: roundPaise(sales - gst), discount: 0, gst, total: sales }),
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
  changesOfDays(changes)
    .filter(({ kind }) => kind === "BILL")
    .map(saleOfChange),
);

const none: NonNullable<DukanState["lateChanges"]> = [];
const joined = oncePerVersions((sales: readonly ShopSale[], others: readonly ShopSale[]) =>
  others.length > 0 ? sales.concat(others) : sales,
);

/** Newest first; after those of the counter come the tables' bills, and what was changed later. */
export function salesOfCounter(businessId: string): readonly ShopSale[] {
  const { bills, lateChanges = none } = DukanStoreEngine.getState(businessId);
  const tables = RestaurantOmniEngine.getState(businessId);
  const sales = joined(counterSales(bills), tableSales(tableBills(businessId)));
  return joined(joined(sales, lateSales(lateChanges)), lateSales(lateChangesIn(tables.lateChanges ?? noTables)));
}
const noTables: NonNullable<RestaurantOmniState["lateChanges"]> = [];

const lateByDay = oncePerVersion((changes: NonNullable<DukanState["lateChanges"]>) =>
  groupedBy(lateSales(changes), ({ createdAt }) => toLocalDateKey(createdAt)),
);

/** The same of chosen days, so that a day's report draws up none of the years of bills before it. */
export function salesOfCounterByDay(businessId: string) {
  const atCounter = DukanStoreEngine.getBillsByDay(businessId);
  const atTables = RestaurantOmniEngine.getBillsByDay(businessId);
  const late = lateByDay(DukanStoreEngine.getState(businessId).lateChanges ?? none);
  const lateAtTables = lateByDay(lateChangesIn(RestaurantOmniEngine.getState(businessId).lateChanges ?? noTables));
  return {
    daysBetween: (from: DayKey, to: DayKey): DayKey[] => [
      ...atCounter.daysBetween(from, to),
      ...atTables.daysBetween(from, to),
      ...[...late.keys(), ...lateAtTables.keys()].filter((day) => from <= day && day <= to),
    ],
    on(day: DayKey): readonly ShopSale[] {
      const sales = joined(counterSales(atCounter.on(day)), tableSales(countedAtTables(atTables.on(day))));
      return joined(joined(sales, late.get(day) ?? noSales), lateAtTables.get(day) ?? noSales);
    },
  };
}
const noSales: readonly ShopSale[] = [];
