/** What a slip says, decided once for the byte printer, the printable document and the preview. */
import { gstHalves, type LineTax, taxByLine } from "../../shared/bill.ts";
import { groupedBy } from "../../shared/lists.ts";
import { groupIndian, roundPaise, sumOf } from "../../shared/money.ts";
import { formatQtyDisplay, quantitiesText } from "../../shared/units.ts";

export { formatQtyDisplay } from "../../shared/units.ts";

import type { ReceiptFraming, ReceiptItem, ReceiptPayload } from "./types.ts";

export const defaultShopName = "Quenvo Rezu";

export const isGstBill = (receipt: ReceiptPayload): boolean => receipt.noGst === false;

export const receiptTitle = (receipt: ReceiptPayload): string =>
  receipt.billTypeLabel || (isGstBill(receipt) && receipt.gstin ? "TAX INVOICE / CASH MEMO" : "CASH MEMO");

/** The kitchen's short ticket without prices, unless the shop switched it off. */
export const isCleanKot = (receipt: ReceiptPayload, framing = receipt.framing): boolean =>
  receipt.isKot === true && (receipt.cleanKotMode ?? framing?.cleanKotMode ?? true);

export interface TaxLine {
  label: string;
  amount: number;
}

/** The tax lines of a GST bill: one where the shop does not divide it or for IGST across states, else the two halves. */
export function taxLines(receipt: ReceiptPayload): TaxLine[] {
  const { gstTotal = 0, gstRatePercent = 0, cgstAmount, sgstAmount, igstAmount = 0 } = receipt;
  if (!isGstBill(receipt) || !(gstTotal > 0)) return [];
  const rates = taxByRate(receipt, gstTotal);
  const areInPrice = rates[0]?.isInPrice ?? receipt.isTaxInPrice;
  const line = (name: string, rate: number, amount: number, isInPrice = areInPrice) => {
    const label = rate > 0 ? `${name} (${rate.toFixed(1)}%)` : name;
    return { label: isInPrice ? `${label} incl.` : label, amount };
  };

  const isInterState = receipt.taxMode === "IGST" || (igstAmount > 0 && !((cgstAmount ?? 0) > 0));
  const whole = receipt.taxMode === "GST" ? "GST" : isInterState ? "IGST" : undefined;
  // Beside goods without tax those of one rate bear all of it, and the bill as a whole has no rate.
  if (rates.length > 1 || (rates.length === 1 && !gstRatePercent)) {
    return rates.flatMap(({ rate, tax, cgstAmount, sgstAmount, isInPrice }) =>
      whole
        ? [line(whole, rate, tax, isInPrice)]
        : [line("CGST", rate / 2, cgstAmount, isInPrice), line("SGST", rate / 2, sgstAmount, isInPrice)],
    );
  }
  if (whole) return [line(whole, gstRatePercent, whole === "IGST" && igstAmount > 0 ? igstAmount : gstTotal)];
  // By the rule of the bill itself, so that slip and screen give the odd paisa to the same half.
  const central = cgstAmount ?? gstHalves(gstTotal).cgstAmount;
  const state = sgstAmount ?? roundPaise(gstTotal - central);
  return [line("CGST", gstRatePercent / 2, central), line("SGST", gstRatePercent / 2, state)];
}

interface RateTax extends LineTax {
  rate: number;
  isInPrice: boolean;
}

/** What goods of each rate bear of the bill's tax, the lowest rate first; what is in the price stands apart from what is added. */
function taxByRate({ items, isTaxInPrice }: ReceiptPayload, gstTotal: number): RateTax[] {
  const taxes = taxByLine(items, gstTotal, isTaxInPrice);
  const taxed = items
    .map((item, at) => ({ ...taxes[at]!, rate: item.gstRate ?? 0, isInPrice: !!(isTaxInPrice || item.isTaxInPrice) }))
    .filter(({ rate }) => rate > 0);
  return [...groupedBy(taxed, ({ rate, isInPrice }) => `${rate} ${isInPrice}`).values()]
    .map((lines) => ({
      ...lines[0]!,
      tax: sumOf(lines, ({ tax }) => tax),
      cgstAmount: sumOf(lines, ({ cgstAmount }) => cgstAmount),
      sgstAmount: sumOf(lines, ({ sgstAmount }) => sgstAmount),
    }))
    .sort((a, b) => a.rate - b.rate || Number(a.isInPrice) - Number(b.isInPrice));
}

/** "CASH (₹160)", "UPI (₹300)", or the one mode of an undivided payment. */
export function paymentTexts(receipt: ReceiptPayload, rupeeSign: string): string[] {
  const { splitPayments, paymentMode } = receipt;
  if (splitPayments?.length)
    return splitPayments.map((part) => `${part.method} (${rupeeSign}${formatInrNumber(part.amount)})`);
  return [readableCode(paymentMode || "CASH").toUpperCase()];
}

export interface SumLine extends TaxLine {
  sign: "-" | "+" | "";
}

/** What lies between the items and the total, for whoever adds up. */
export function sumLines(receipt: ReceiptPayload): SumLine[] {
  const { discountAmount = 0, roundOffAdjustment = 0, offerLabel } = receipt;
  const discount = {
    label: offerLabel ? `Offer (${offerLabel})` : "Discount",
    sign: "-",
    amount: discountAmount,
  } as const;
  const roundOff = {
    label: "Round-Off Adj.",
    sign: roundOffAdjustment > 0 ? "+" : "-",
    amount: Math.abs(roundOffAdjustment),
  } as const;
  return [
    ...(discountAmount > 0 ? [discount] : []),
    ...(roundOffAdjustment !== 0 ? [roundOff] : []),
    ...taxLines(receipt).map((tax) => ({ ...tax, sign: "" as const })),
  ];
}

/** "Table 3 (DINE IN)" */
export function tableText(receipt: ReceiptPayload): string {
  const orderType = receipt.orderType ? `(${readableCode(receipt.orderType)})` : "";
  return `${receipt.tableLabel ?? ""} ${orderType}`.trim();
}

export const readableCode = (code: string): string => code.replaceAll("_", " ");

/** Each counter has its own word for somebody who gave no name, all beginning alike. */
export const namedCustomer = ({ customerName = "" }: ReceiptPayload): string =>
  /^walk-in\b/i.test(customerName) ? "" : customerName;

/** The shop's own last line, unless it thanks the customer, which the slip has just done. */
export const footerNote = (receipt: ReceiptPayload): string =>
  /thank you/i.test(receipt.footerText ?? "") ? "" : (receipt.footerText ?? "");

export const itemsCount = (receipt: ReceiptPayload): string => quantitiesText(receipt.items);

/** "0.25 Kg"; a piece goes without saying. */
export function quantityText({ quantity, unit = "" }: ReceiptItem): string {
  const count = formatQtyDisplay(Number(quantity) || 1);
  return /^(?:pcs?|pieces?|nos?|units?|)$/i.test(unit.trim()) ? count : `${count} ${unit.trim()}`;
}

/** What the customer's khata comes to with this bill, where that is more than the bill says. */
export function khataLine({ khataBalance, balanceDue = 0 }: ReceiptPayload): TaxLine | undefined {
  if (khataBalance === undefined || khataBalance === balanceDue) return undefined;
  return { label: khataBalance < 0 ? "Khata Jama :" : "Khata Baaki :", amount: Math.abs(khataBalance) };
}

export const clamped = (value: number | undefined, least: number, most: number, usual: number): number =>
  Math.min(most, Math.max(least, Number.isFinite(value) ? Number(value) : usual));

export const cutFeedLines = (framing: ReceiptFraming | undefined): number =>
  Math.round(clamped(framing?.cutFeedLines, 1, 8, 4));

/** "1,23,456" or "1,234.50" */
export function formatInrNumber(value: number | undefined): string {
  const amount = Number(value) || 0;
  return groupIndian(amount, Math.abs(amount - Math.round(amount)) > 0.005 ? "paise" : "whole");
}
