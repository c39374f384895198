/** The rules of a bill, once for every counter: what it comes to, how it is paid, and who may owe. */
import { khataNameOf } from "./khata.ts";
import { formatInr, groupIndian, parseAmount, roundPaise, roundRupee, sumOf, toTwoDecimals } from "./money.ts";
import { hasTenDigits } from "./phones.ts";
import type { WayToPay } from "./waysToPay.ts";

// ---- what it comes to ----

export interface BilledLine {
  price: unknown;
  quantity: unknown;
  /** Percent. */
  gstRate?: unknown;
  /** The thing is marked with the tax in its price, also where the shop adds it to those of others. */
  isTaxInPrice?: true | undefined;
}

export interface BillTerms {
  /** In rupees; it lowers every line alike, and with it the tax on it. */
  discount?: number;
  roundOff?: number;
  /** Without it no tax is charged. */
  gst?: GstTerms | undefined;
}

export interface GstTerms {
  /** One rate for the whole bill; without it each line is taxed at its own. */
  slabPercent?: number;
  splitCgstSgst?: boolean;
  /** The marked price of all lines is what the customer pays: the tax is worked out of it and not added. */
  isInPrice?: boolean;
}

/** Where a counter rounds, which is all that they differ in. */
export const COUNTERS = {
  /** The dialog behind F2, and the correction of a shop's bill that was not rounded. */
  toThePaisa: { tax: roundPaise, total: roundPaise },
  /** The touch POS, the GST register and a restaurant's table. */
  toTheRupee: { tax: toTwoDecimals, total: roundRupee },
  /** One guest's share of a table, and every correction of a restaurant's bill. */
  taxInRupees: { tax: roundRupee, total: roundRupee },
} as const;

export interface BillTotals extends GstHalves {
  /** The lines at their marked prices. */
  itemsTotal: number;
  /** What the books call the sum before discount and tax: with both and the round-off it makes the total. */
  subTotal: number;
  discount: number;
  gstTotal: number;
  /** Of the tax what is added to the marked prices. */
  taxOnTop: number;
  total: number;
}

/** What a finished bill sold, and what that came to: all that reports tell of its goods and their tax. */
export interface SoldGoods {
  items: readonly SoldLine[];
  subTotal: number;
  discountAmount?: number | undefined;
  gstTotal: number;
  /** What a person typed to make the total round. */
  roundOff?: number | undefined;
  grandTotal: number;
  isTaxInPrice?: boolean | undefined;
  isInterState?: boolean | undefined;
}

export interface SoldLine {
  id: string;
  name: string;
  price: number;
  quantity: number;
  unit?: string | undefined;
  gstRate?: number | undefined;
  isTaxInPrice?: true | undefined;
  /** What one had cost when it was sold. */
  cost?: number | undefined;
}

/** Whose bill it is. */
export interface Buyer {
  /** Of his khata, else his phone number; empty where nobody knows. */
  id: string;
  name: string;
  mobile: string;
}

export const worthOf = ({ price, quantity }: BilledLine): number => parseAmount(price) * parseAmount(quantity);

export function billTotals(
  lines: readonly BilledLine[],
  { discount = 0, roundOff = 0, gst }: BillTerms,
  rounded: (typeof COUNTERS)[keyof typeof COUNTERS],
): BillTotals {
  const itemsTotal = roundPaise(lines.reduce((sum, line) => sum + worthOf(line), 0));
  const taken = Math.min(Math.max(0, roundPaise(discount)), Math.max(0, itemsTotal));
  const left = roundPaise(itemsTotal - taken);
  const gstTotal = gst ? rounded.tax(taxOn(lines, left, itemsTotal, gst)) : 0;
  const onTop = taxOnTop(lines, gstTotal, gst?.isInPrice);
  return {
    itemsTotal,
    subTotal: roundPaise(itemsTotal - gstTotal + onTop),
    discount: taken,
    gstTotal,
    taxOnTop: onTop,
    ...gstHalves(gstTotal, gst?.splitCgstSgst),
    total: Math.max(0, rounded.total(roundPaise(left + onTop + roundOff))),
  };
}

/** "₹770 − ₹50 + GST ₹36.00"; nothing where the total is simply the sum of the lines. */
export function sumInWords(
  bill: Pick<BillTotals, "itemsTotal" | "discount" | "gstTotal" | "taxOnTop"> & { roundOff?: number },
): string {
  const { itemsTotal, discount, gstTotal, taxOnTop, roundOff = 0 } = bill;
  const taxInside = roundPaise(gstTotal - taxOnTop);
  const parts = [
    formatInr(itemsTotal),
    discount > 0 && `− ${formatInr(discount)}`,
    taxInside > 0 && `incl. GST ₹${groupIndian(taxInside, "paise")}`,
    taxOnTop > 0 && `+ GST ₹${groupIndian(taxOnTop, "paise")}`,
    roundOff !== 0 && `${roundOff < 0 ? "−" : "+"} ${formatInr(Math.abs(roundOff))}`,
  ].filter(Boolean);
  return parts.length > 1 ? parts.join(" ") : "";
}

/**
 * What a total was rounded by, the part that a person typed included. Beside the rounding to a rupee, each weighed line
 * may have lost half a paisa; a larger difference has another reason.
 */
export function roundOffOf(total: number, exact: number, typed = 0, weighedLines = 0): number {
  const difference = roundPaise(total - exact);
  return Math.abs(difference - typed) <= 0.5 + 0.005 * weighedLines ? difference : typed;
}

function taxOn(lines: readonly BilledLine[], left: number, itemsTotal: number, gst: GstTerms): number {
  if (gst.slabPercent !== undefined) return taxOf(left, gst.slabPercent, gst.isInPrice);
  const share = itemsTotal === 0 ? 1 : left / itemsTotal;
  return lines.reduce((sum, line) => sum + taxOfLine(line, gst.isInPrice) * share, 0);
}

function taxOfLine(line: BilledLine, isInPrice?: boolean): number {
  const rate = parseAmount(line.gstRate);
  return (worthOf(line) * rate) / (isInPrice || line.isTaxInPrice ? 100 + rate : 100);
}

/** Of a bill's tax what is added to the marked prices. */
export function taxOnTop(lines: readonly BilledLine[], gstTotal: number, isInPrice = false): number {
  if (isInPrice) return 0;
  if (!lines.some((line) => line.isTaxInPrice)) return gstTotal;
  const taxes = taxByLine(lines, gstTotal).filter((_, at) => !lines[at]!.isTaxInPrice);
  return sumOf(taxes, ({ tax }) => tax);
}

function taxOf(amount: number, slabPercent: number, isInPrice = false): number {
  if (!(slabPercent > 0) || !(amount > 0)) return 0;
  return isInPrice ? amount - amount / (1 + slabPercent / 100) : (amount * slabPercent) / 100;
}

export interface LineTax extends GstHalves {
  tax: number;
}

/**
 * The tax of a finished bill on each of its lines, to the paisa: what rounding leaves falls to the last taxed one.
 * The halves of all lines add up to those of the bill, and so do the sums of each rate that a slip or a report names.
 */
export function taxByLine(lines: readonly BilledLine[], gstTotal: number, isInPrice = false): LineTax[] {
  const weights = lines.map((line) => taxOfLine(line, isInPrice));
  // Bills of older versions name no rates: there each line bears its share of the price.
  const known = weights.some((weight) => weight > 0) ? weights : lines.map(worthOf);
  const sum = known.reduce((all, weight) => all + weight, 0);
  const taxes = known.map((weight) => (sum > 0 ? roundPaise((gstTotal * weight) / sum) : 0));
  const last = known.findLastIndex((weight) => weight > 0);
  if (last >= 0) taxes[last] = roundPaise(taxes[last]! + gstTotal - taxes.reduce((all, tax) => all + tax, 0));

  const halves = halvesByLine(lines, taxes, gstTotal);
  return taxes.map((tax, at) => ({ tax, ...halves[at]! }));
}

/** From the lowest rate on, each line gets what it adds to the halves of the tax so far; what a slip names as one stays together. */
export function halvesByLine(lines: readonly BilledLine[], taxes: readonly number[], gstTotal: number): GstHalves[] {
  const whole = gstHalves(gstTotal);
  const halfOf = whole.cgstAmount < whole.sgstAmount ? Math.floor : Math.ceil;
  const halves = taxes.map((): GstHalves => noTax);
  const byRate = [...lines.keys()].sort(
    (a, b) =>
      parseAmount(lines[a]!.gstRate) - parseAmount(lines[b]!.gstRate) ||
      Number(!!lines[a]!.isTaxInPrice) - Number(!!lines[b]!.isTaxInPrice),
  );
  let paise = 0;
  for (const at of byRate) {
    const before = halfOf(paise / 2);
    paise += Math.round(taxes[at]! * 100);
    const cgstAmount = (halfOf(paise / 2) - before) / 100;
    halves[at] = { cgstAmount, sgstAmount: roundPaise(taxes[at]! - cgstAmount) };
  }
  return halves;
}

export interface GstHalves {
  cgstAmount: number;
  sgstAmount: number;
}
const noTax: GstHalves = { cgstAmount: 0, sgstAmount: 0 };

/** CGST and SGST add up to the tax; an odd paisa falls to one of them. */
export function gstHalves(gstTotal: number, splitCgstSgst = true): GstHalves {
  if (!splitCgstSgst) return noTax;
  // Tax that is taken back on a later day takes back the same halves.
  const cgstAmount = Math.sign(gstTotal) * toTwoDecimals(Math.abs(gstTotal) / 2);
  return { cgstAmount, sgstAmount: toTwoDecimals(gstTotal - cgstAmount) };
}

export type TaxPreference = "INCLUSIVE" | "EXCLUSIVE";

export interface GstAmounts extends GstHalves {
  gstTotal: number;
  /** What the customer pays, in whole rupees. */
  grandTotal: number;
  taxableBase: number;
}

/** The tax on one amount after discount; by default it comes on top. */
export function calculateGst(
  amount: number,
  isGstOn: boolean,
  slabPercent: number,
  splitCgstSgst = true,
  taxPreference: TaxPreference = "EXCLUSIVE",
): GstAmounts {
  const isInPrice = taxPreference === "INCLUSIVE";
  const isTaxed = isGstOn && slabPercent > 0 && amount > 0;
  const gstTotal = isTaxed ? toTwoDecimals(taxOf(amount, slabPercent, isInPrice)) : 0;
  return {
    gstTotal,
    ...gstHalves(gstTotal, splitCgstSgst),
    grandTotal: Math.round(isInPrice ? amount : amount + gstTotal),
    taxableBase: isTaxed && isInPrice ? toTwoDecimals(amount / (1 + slabPercent / 100)) : amount,
  };
}

// ---- how it is paid ----

export type PayMode = Exclude<WayToPay, "BANK_TRANSFER"> | "SPLIT" | "UDHAAR";
export type PaymentParts = Record<Lowercase<Exclude<PayMode, "SPLIT">>, number>;

/** How a bill was paid by its parts, where nobody wrote down the mode. */
export function payModeOf(parts: Readonly<Partial<PaymentParts>>): PayMode {
  const paid = Object.entries(parts).filter(([, amount]) => amount !== 0);
  return paid.length > 1 ? "SPLIT" : ((paid[0]?.[0] ?? "cash").toUpperCase() as PayMode);
}

export interface SplitPayment {
  /** Never more than the total together, whatever was typed. */
  parts: PaymentParts;
  /** What stays on credit and needs a customer. */
  due: number;
  /** Set when more was typed than the bill comes to; a screen that refuses shows it. */
  error?: string;
}

/** How a bill's amount falls onto cash, UPI, card and udhaar. */
export function splitPayment(mode: PayMode, total: number, cash: unknown = 0, upi: unknown = 0): SplitPayment {
  const all = Math.max(0, roundPaise(total));
  const none: PaymentParts = { cash: 0, upi: 0, card: 0, udhaar: 0 };
  if (mode !== "SPLIT") return { parts: { ...none, [mode.toLowerCase()]: all }, due: mode === "UDHAAR" ? all : 0 };

  const typedCash = Math.max(0, roundPaise(parseAmount(cash)));
  const typedUpi = Math.max(0, roundPaise(parseAmount(upi)));
  const cashPart = Math.min(typedCash, all);
  const upiPart = Math.min(typedUpi, roundPaise(all - cashPart));
  const due = roundPaise(all - cashPart - upiPart);
  const isTooMuch = roundPaise(typedCash + typedUpi) > all;
  return {
    parts: { ...none, cash: cashPart, upi: upiPart, udhaar: due },
    due,
    ...(isTooMuch && {
      error: `Cash (${formatInr(typedCash)}) + UPI (${formatInr(typedUpi)}) total cannot exceed Bill Total ${formatInr(all)}.`,
    }),
  };
}

// ---- who may owe ----

export interface Debtor {
  /** A khata account that the cashier has chosen. */
  accountId?: string | undefined;
  name?: string | undefined;
  phone?: string | undefined;
}

/** What the books say to credit without anybody who owes it. */
export const CREDIT_NEEDS_ACCOUNT =
  "Select a Regular Udhaar Khata customer or enter Customer Name & Mobile for credit due.";

/** Credit without somebody who can be called is money given away. */
export const mayOwe = {
  /** At a counter: a chosen account, or a name with a mobile. */
  atCounter: ({ accountId, name, phone }: Debtor): boolean => !!accountId || (!!name?.trim() && hasTenDigits(phone)),
  /** The GST register asks for the mobile alone, which then names the account. */
  byMobile: ({ phone }: Debtor): boolean => hasTenDigits(phone),
  /** When a bill is corrected its customer has gone: whatever names an account is enough. */
  onCorrection: ({ accountId, name, phone }: Debtor): boolean =>
    !!accountId || khataNameOf({ ...(name && { name }), ...(phone && { phone }) }) !== "",
} as const;
