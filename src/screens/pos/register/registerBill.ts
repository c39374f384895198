/** The detailed GST register: lines with the trade's own details, tax, discount and instalments. */
import { sellsOnInstalments } from "../../../config/industryRegistry/counter.ts";
import type { DetailMoney, IndustryType } from "../../../config/industryRegistry/index.ts";
import { billTotals, COUNTERS, type GstTerms, mayOwe, splitPayment, worthOf } from "../../../shared/bill.ts";
import { parseAmount, roundPaise, roundRupee, sumOf } from "../../../shared/money.ts";
import { isPlaceholderPhone, isValidMobileNumber } from "../../../shared/phones.ts";
import { roundQuantity } from "../../../shared/units.ts";
import { inPurses } from "../../../utils/dukanStoreEngine/billRules.ts";
import type { NewQuickBill, QuickBill, QuickBillItem } from "../../../utils/dukanStoreEngine/index.ts";
import { longestTenure } from "../../../utils/emi/index.ts";
import type { CounterItem } from "../items.ts";
import { withQuantity } from "../lines.ts";
import { type Details, detailText, isOfOnePiece, measured } from "./details.ts";

export type RegisterPayment = "CASH" | "UPI" | "UDHAAR" | "FINANCE_EMI";

export interface RegisterLine {
  /** The item's id, "_" and the time of the first add. */
  id: string;
  name: string;
  price: number;
  gstRate: number;
  hasOwnRate?: true;
  isTaxInPrice?: true | undefined;
  unit: string;
  quantity: number;
  /** What the trade writes down: IMEI, batch, RC number. */
  industryData: Details;
}

export interface RegisterTerms extends Required<GstTerms> {
  paymentMode: RegisterPayment;
  /** As typed, like the two below. */
  discountPercent: string;
  downPayment: string;
  months: string;
  /** The slab taxes what has no rate of its own. */
  isGstOn: boolean;
  /** The buyer is in another state: the tax is IGST. */
  isInterState?: boolean;
}

/** Every vehicle and every property is a line of its own. */
const soldOneByOne: readonly IndustryType[] = ["USED_CAR_DEALER_AUTO", "REAL_ESTATE_BROKER"];

const itemIdOf = (lineId: string): string => lineId.replace(/_\d+$/, "");

/** Another batch or MRP is a line of its own; where nothing was typed, it is one more of the same. */
const isSamePack = (line: RegisterLine, typed: Details): boolean =>
  !isOfOnePiece(line.industryData) &&
  Object.entries(typed).every(([field, value]) => line.industryData[field] === value);

export function withItem(
  lines: readonly RegisterLine[],
  item: Omit<CounterItem, "category">,
  typed: Details,
  industry: IndustryType,
  atMs: number,
): { lines: readonly RegisterLine[]; isAnother: boolean } | { refusal: string } {
  const { name, price, gstRate, hasOwnRate, isTaxInPrice, unit } = item;
  const sold = measured(typed, unit);
  if ("refusal" in sold) return sold;
  const { quantity, rest: industryData } = sold;
  const known = soldOneByOne.includes(industry)
    ? undefined
    : lines.find((line) => itemIdOf(line.id) === item.id && isSamePack(line, industryData));
  if (known) return { lines: withQuantity(lines, known.id, (before) => before + quantity), isAnother: true };
  return {
    lines: [
      {
        id: `${item.id}_${atMs}`,
        name,
        price,
        gstRate,
        ...(hasOwnRate && { hasOwnRate }),
        ...(isTaxInPrice && { isTaxInPrice }),
        unit,
        quantity,
        industryData,
      },
      ...lines,
    ],
    isAnother: false,
  };
}

/** One more of a thing that has a number of its own is a line of its own: that number is not the second one's. */
export function withCount(
  lines: readonly RegisterLine[],
  id: string,
  next: (quantity: number) => number,
  industry: IndustryType,
  atMs: number,
): readonly RegisterLine[] {
  const line = lines.find((one) => one.id === id);
  const more = line ? roundQuantity(next(line.quantity) - line.quantity) : 0;
  if (!line || more <= 0 || !(isOfOnePiece(line.industryData) || soldOneByOne.includes(industry)))
    return withQuantity(lines, id, next);
  return [{ ...line, id: `${itemIdOf(id)}_${atMs}`, quantity: more, industryData: {} }, ...lines];
}

export interface RegisterTotals {
  subtotal: number;
  discountAmount: number;
  totalGst: number;
  cgst: number;
  sgst: number;
  /** All of the tax where the buyer is in another state. */
  igst: number;
  grandTotal: number;
  downPaymentAmount: number;
  financedBalance: number;
  months: number;
  monthlyEmi: number;
  due: number;
  paid: number;
}

const rateOf = (line: RegisterLine, { isGstOn, slabPercent }: RegisterTerms): number =>
  isGstOn ? (line.hasOwnRate ? line.gstRate : slabPercent || line.gstRate) : 0;

const monthsOf = ({ months }: Pick<RegisterTerms, "months">): number => Math.floor(parseAmount(months));

export function registerTotals(lines: readonly RegisterLine[], terms: RegisterTerms): RegisterTotals {
  const percent = Math.min(Math.max(0, parseAmount(terms.discountPercent)), 100);
  const made = billTotals(
    lines.map((line) => ({ ...line, gstRate: rateOf(line, terms) })),
    {
      discount: (sumOf(lines, worthOf) * percent) / 100,
      gst: { splitCgstSgst: terms.splitCgstSgst && !terms.isInterState, isInPrice: terms.isInPrice },
    },
    COUNTERS.toTheRupee,
  );
  const { gstTotal: totalGst, total: grandTotal } = made;

  const downPaymentAmount = Math.min(Math.max(0, roundPaise(parseAmount(terms.downPayment))), grandTotal);
  const financedBalance = roundPaise(grandTotal - downPaymentAmount);
  const months = monthsOf(terms);
  const due = { UDHAAR: grandTotal, FINANCE_EMI: financedBalance, CASH: 0, UPI: 0 }[terms.paymentMode];
  return {
    subtotal: made.subTotal,
    discountAmount: made.discount,
    totalGst,
    cgst: made.cgstAmount,
    sgst: made.sgstAmount,
    igst: terms.isInterState ? totalGst : 0,
    grandTotal,
    downPaymentAmount,
    financedBalance,
    months,
    monthlyEmi: months > 0 ? roundRupee(financedBalance / months) : 0,
    due,
    paid: roundPaise(grandTotal - due),
  };
}

/** Which money that a detail may speak of is in the totals by now. */
export function countedMoney({ paymentMode }: RegisterTerms, totals: RegisterTotals): DetailMoney[] {
  const isOnEmi = paymentMode === "FINANCE_EMI";
  return [
    ...(totals.discountAmount > 0 ? (["DISCOUNT"] as const) : []),
    ...(isOnEmi ? (["EMI"] as const) : []),
    ...(isOnEmi && totals.downPaymentAmount > 0 ? (["ADVANCE"] as const) : []),
  ];
}

/** A finished bill as the register hands it on; it keeps none itself. */
export interface GstRegisterInvoice
  extends Pick<
    RegisterTotals,
    | "subtotal"
    | "discountAmount"
    | "totalGst"
    | "grandTotal"
    | "downPaymentAmount"
    | "financedBalance"
    | "months"
    | "monthlyEmi"
  > {
  invoiceNumber: string;
  isTaxInPrice: boolean;
  isInterState: boolean;
  customerName: string;
  customerPhone: string;
  industry: IndustryType;
  /** Each with the tax rate that it was charged. */
  items: readonly RegisterLine[];
  paymentMode: RegisterPayment;
  date: string;
}

export function invoiceOf(
  lines: readonly RegisterLine[],
  terms: RegisterTerms,
  bill: Pick<GstRegisterInvoice, "invoiceNumber" | "customerName" | "customerPhone" | "industry" | "date">,
): GstRegisterInvoice {
  const totals = registerTotals(lines, terms);
  return {
    ...bill,
    customerName: bill.customerName.trim() || "Walk-in Guest",
    customerPhone: bill.customerPhone.trim(),
    items: lines.map((line) => ({ ...line, gstRate: rateOf(line, terms) })),
    isTaxInPrice: terms.isInPrice,
    isInterState: totals.igst > 0,
    subtotal: totals.subtotal,
    discountAmount: totals.discountAmount,
    totalGst: totals.totalGst,
    grandTotal: totals.grandTotal,
    paymentMode: terms.paymentMode,
    downPaymentAmount: totals.downPaymentAmount,
    financedBalance: totals.financedBalance,
    months: totals.months,
    monthlyEmi: totals.monthlyEmi,
  };
}

/** Paid by a plan. Where no screen shows instalments, what is financed stays on the khata. */
export const isPlanned = ({ paymentMode, financedBalance, industry }: GstRegisterInvoice): boolean =>
  paymentMode === "FINANCE_EMI" && financedBalance > 0 && sellsOnInstalments(industry);

/** Why the bill can't be made yet. */
export function refusalOf(lines: readonly RegisterLine[], terms: RegisterTerms, phone: string): string {
  const { paymentMode } = terms;
  if (lines.length === 0) return "⚠️ Kripya bill mein kam se kam 1 saman add karein!";
  const isEmi = paymentMode === "FINANCE_EMI";
  // Every month's reminder goes there, so a number that only looks like one is not enough.
  const hasMobile = isEmi ? isValidMobileNumber(phone) && !isPlaceholderPhone(phone) : mayOwe.byMobile({ phone });
  if ((isEmi || paymentMode === "UDHAAR") && !hasMobile) {
    return "⚠️ Udhaari / EMI bill ke liye grahak ka 10-digit mobile number darj karein!";
  }
  const months = monthsOf(terms);
  if (isEmi && (months < 1 || months > longestTenure)) {
    return `⚠️ EMI kitne mahine ki hai? 1 se ${longestTenure} tak likhein.`;
  }
  return "";
}

/** "ZR-KIRANA-482913". Six digits of the clock come round every 1,000 seconds, so a number in use is passed over. */
export function drawInvoiceNumber(
  code: string,
  atMs: number,
  bills: readonly Pick<QuickBill, "invoiceNumber">[],
): string {
  const taken = new Set(bills.flatMap(({ invoiceNumber }) => invoiceNumber ?? []));
  for (let ms = atMs; ; ms++) {
    const number = `ZR-${code}-${String(ms).slice(-6)}`;
    if (!taken.has(number)) return number;
  }
}

/** The invoice as the counter's books keep it: in the day's sales, in the drawer, and its unpaid part on the khata. */
export function bookedBill(invoice: GstRegisterInvoice): NewQuickBill {
  const { paymentMode, grandTotal, downPaymentAmount, financedBalance } = invoice;
  const isFinanced = paymentMode === "FINANCE_EMI";
  const items: (QuickBillItem & Pick<RegisterLine, "industryData">)[] = invoice.items.map((line) => ({
    // The shelf knows the item by its own id.
    id: itemIdOf(line.id),
    name: line.name,
    price: line.price,
    quantity: line.quantity,
    unit: line.unit,
    gstRate: line.gstRate,
    ...(line.isTaxInPrice && { isTaxInPrice: true }),
    industryData: line.industryData,
    ...(detailText(line.industryData) && { detail: detailText(line.industryData) }),
  }));
  return {
    invoiceNumber: invoice.invoiceNumber,
    customerName: invoice.customerName,
    ...(invoice.customerPhone && { customerPhone: invoice.customerPhone }),
    items,
    subTotal: invoice.subtotal,
    discountAmount: invoice.discountAmount,
    gstTotal: invoice.totalGst,
    grandTotal,
    // A down payment is taken over the counter in cash.
    paymentMode: isFinanced ? (downPaymentAmount > 0 ? "SPLIT" : "UDHAAR") : paymentMode,
    ...(isFinanced
      ? { cashPaid: downPaymentAmount, upiPaid: 0, udhaarAmount: financedBalance }
      : inPurses(splitPayment(paymentMode, grandTotal).parts)),
    isGstBill: invoice.totalGst > 0,
    isInRupees: true,
    ...(invoice.isTaxInPrice && { isTaxInPrice: true }),
    ...(isPlanned(invoice) && { isOnPlan: true }),
    ...(invoice.isInterState && { isInterState: true }),
  };
}
