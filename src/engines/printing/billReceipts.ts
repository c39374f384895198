/** Bills and kitchen tickets from the shop's books, as slips. */
import { roundOffOf, taxOnTop } from "../../shared/bill.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { DukanStoreEngine, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { chargedGst, getGstBillingConfig } from "../../utils/gstBilling.ts";
import { defaultShopName } from "../../utils/printing/receiptFacts.ts";
import type { ReceiptPayload, ReceiptPaymentPart, ThermalPrinterPrefs } from "../../utils/printing/types.ts";
import { getOnlinePlatformLabel } from "../../utils/restaurantOmniEngine/paidBy.ts";
import type { RestaurantBill, RestaurantKot } from "../../utils/restaurantOmniEngine/types.ts";
import type { ReceiptShopHeader } from "./shopHeader.ts";

/** A stored counter bill, or a bill about to be stored; a register may use payment modes of its own. */
export type PrintableBill = Pick<
  QuickBill,
  | "billNumber"
  | "invoiceNumber"
  | "createdAt"
  | "customerName"
  | "customerPhone"
  | "items"
  | "subTotal"
  | "discountAmount"
  | "gstTotal"
  | "grandTotal"
  | "cashPaid"
  | "upiPaid"
  | "udhaarAmount"
  | "isGstBill"
  | "isTaxInPrice"
  | "isInterState"
> & { paymentMode: string } & Voidable;

interface Voidable {
  approvalStatus?: string | undefined;
}

/** A voided bill that is printed again must not pass for a valid one. */
const titleOf = ({ approvalStatus }: Voidable): Pick<ReceiptPayload, "billTypeLabel"> =>
  approvalStatus === "REJECTED" ? { billTypeLabel: "VOID BILL" } : {};

export interface RetailReceiptOptions {
  /** From `getReceiptShopHeader`. */
  shop: ReceiptShopHeader;
  /** Stands in while the shop has not given a name of its own. */
  unnamedShop?: { name?: string };
  tableLabel?: string;
  /** How the bill's GST came about; without it the slip shows equal halves and no rate. */
  gst?: { slabPercent: number; splitCgstSgst: boolean };
  /** Names cash, UPI and udhaar also on bills that were not split. */
  listEveryPayment?: boolean;
  footerIfNone?: string;
  /** What the customer owes with this bill; below zero what is kept for him. */
  khataBalance?: number | undefined;
}

export function retailReceipt(bill: PrintableBill, options: RetailReceiptOptions): ReceiptPayload {
  const { shop, unnamedShop, gst, listEveryPayment } = options;
  const isUnnamed = shop.shopName === defaultShopName;
  const due = bill.udhaarAmount;
  return {
    ...shop,
    shopName: (isUnnamed && unnamedShop?.name) || shop.shopName,
    gstin: bill.isGstBill ? shop.gstin : undefined,
    footerText: shop.footerText || options.footerIfNone,
    ...titleOf(bill),
    billNumber: bill.invoiceNumber || bill.billNumber,
    createdAtIso: bill.createdAt,
    tableLabel: options.tableLabel,
    customerName: bill.customerName || "Walk-in Guest",
    customerPhone: bill.customerPhone || undefined,
    items: bill.items.map(({ name, quantity, price, unit, detail, gstRate, isTaxInPrice }) => ({
      name,
      quantity,
      price,
      ...(unit && { unit }),
      ...(bill.isGstBill && gstRate !== undefined && { gstRate, isTaxInPrice }),
      ...(detail && { note: detail }),
    })),
    subTotal: bill.subTotal,
    discountAmount: bill.discountAmount,
    roundOffAdjustment: roundOff(bill),
    noGst: !bill.isGstBill,
    isTaxInPrice: bill.isTaxInPrice,
    gstTotal: bill.gstTotal,
    ...(bill.isGstBill &&
      gst && {
        gstRatePercent: gst.slabPercent,
        taxMode: bill.isInterState ? "IGST" : gst.splitCgstSgst ? "CGST_SGST" : "GST",
      }),
    grandTotal: bill.grandTotal,
    ...dueParts(bill.cashPaid + bill.upiPaid, due),
    ...(options.khataBalance !== undefined && { khataBalance: options.khataBalance }),
    paymentMode: bill.paymentMode,
    ...((listEveryPayment || bill.paymentMode === "SPLIT") && {
      splitPayments: paidParts([
        [listEveryPayment ? "Cash" : "CASH", bill.cashPaid],
        ["UPI", bill.upiPaid],
        [listEveryPayment ? "Udhaar Due" : "UDHAAR DUE", due],
      ]),
    }),
  };
}

/** The slip of a bill in the counter's books, taxed as it was charged, with what its customer owes the shop by now. */
export const counterReceipt = (
  businessId: string,
  bill: PrintableBill,
  options: Omit<RetailReceiptOptions, "gst" | "khataBalance">,
): ReceiptPayload =>
  retailReceipt(bill, {
    ...options,
    gst: chargedGst(bill.items, getGstBillingConfig(businessId).splitCgstSgst),
    khataBalance: DukanStoreEngine.khataBalanceOf(bill, businessId),
  });

/** So that a customer who adds up what the slip lists comes to the same rupee. */
function roundOff(slip: Totals, typed = 0): number {
  const { items, discountAmount = 0, gstTotal = 0, grandTotal } = slip;
  const listed = listedTotal(items) - discountAmount + taxOnTop(items, gstTotal, slip.isTaxInPrice);
  return roundOffOf(grandTotal, listed, typed, items.length);
}

type Totals = Pick<ReceiptPayload, "items" | "discountAmount" | "gstTotal" | "isTaxInPrice" | "grandTotal">;

/** The amounts as they stand on the paper, each rounded to the paisa. */
const listedTotal = (items: ReceiptPayload["items"]): number =>
  roundPaise(sumOf(items, ({ price, quantity }) => roundPaise(price * quantity)));

const paidParts = (parts: [method: string, amount: number | undefined][]): ReceiptPaymentPart[] =>
  parts.flatMap(([method, amount = 0]) => (amount > 0 ? [{ method, amount }] : []));

/** What was paid shows only beside what is still due; a bill paid in full says so by its payment. */
const dueParts = (paid: number, due: number) => ({
  advancePaid: paid > 0 && due > 0 ? paid : undefined,
  balanceDue: due > 0 ? due : undefined,
});

/** A restaurant bill; `shop` is the shop header, over which a screen may lay its own texts. */
export function restaurantReceipt(bill: RestaurantBill, shop: ReceiptShopHeader): ReceiptPayload {
  const slip: ReceiptPayload = {
    ...shop,
    ...titleOf(bill),
    billNumber: bill.billNumber,
    createdAtIso: bill.createdAt,
    tableLabel: bill.tableLabel,
    orderType: bill.orderType,
    cashierName: bill.createdByName || shop.cashierName,
    customerPhone: bill.customerPhone || undefined,
    items: bill.items.map((line) => ({
      name: `${line.name} (${line.portion})`,
      quantity: line.qty,
      price: line.unitPrice,
    })),
    noGst: true,
    grandTotal: bill.grossTotal,
  };
  return bill.platform ? { ...slip, ...onlineOrderPart(bill, slip) } : { ...slip, ...tableBillPart(bill, slip) };
}

function tableBillPart(bill: RestaurantBill, slip: ReceiptPayload): Partial<ReceiptPayload> {
  const { gstAmount = 0, cgstAmount = 0, sgstAmount = 0 } = bill;
  const isGst = bill.gstEnabled;
  const isWithinState = cgstAmount > 0 || sgstAmount > 0;
  const taxInside = isGst && bill.isTaxInPrice ? gstAmount : 0;
  const totals = {
    // The books keep it in whole rupees, which the dishes on the slip may not come to.
    subTotal: roundPaise(listedTotal(slip.items) - taxInside),
    discountAmount: bill.discountAmount || 0,
    grandTotal: bill.grossTotal,
  };
  return {
    ...totals,
    gstin: isGst ? slip.gstin : undefined,
    customerName: bill.customerName || bill.khataCustomerName || "Walk-in Guest",
    offerLabel: bill.offerLabel || undefined,
    roundOffAdjustment: roundOff(
      { ...slip, ...totals, gstTotal: isGst ? gstAmount : 0, isTaxInPrice: bill.isTaxInPrice },
      bill.roundOffAdjustment,
    ),
    noGst: !isGst,
    ...(isGst && {
      gstTotal: gstAmount,
      isTaxInPrice: bill.isTaxInPrice,
      gstRatePercent: bill.gstSlabPercent,
      ...(isWithinState ? { taxMode: "CGST_SGST" as const, cgstAmount, sgstAmount } : { taxMode: "GST" as const }),
    }),
    ...paymentPart(bill),
  };
}

function paymentPart(bill: RestaurantBill): Partial<ReceiptPayload> {
  const { cashPaid = 0, upiPaid = 0, cardPaid = 0, udhaarAmount = 0, paymentMode } = bill;
  const parts = paidParts([
    ["Cash", cashPaid],
    ["UPI", upiPaid],
    ["Card", cardPaid],
    ["Udhaar Due", udhaarAmount],
  ]);
  return {
    ...dueParts(cashPaid + upiPaid + cardPaid, udhaarAmount),
    paymentMode,
    splitPayments: parts.length > 0 ? parts : undefined,
  };
}

/** An order that came through a delivery platform; its total is what the platform pays out. */
function onlineOrderPart(bill: RestaurantBill, slip: ReceiptPayload): Partial<ReceiptPayload> {
  const platform = getOnlinePlatformLabel(bill) ?? "Zomato";
  const isPaidOnline = (bill.onlinePaymentStatus ?? "ONLINE_PAID") === "ONLINE_PAID";
  const packaging = bill.packagingCharge ?? 0;
  const items =
    packaging > 0 ? [...slip.items, { name: "Packaging / Container", quantity: 1, price: packaging }] : slip.items;
  return {
    headerNote: `${platform.toUpperCase()} ONLINE ORDER`,
    gstin: undefined,
    customerName: bill.customerName || `${platform} Guest`,
    items,
    subTotal: sumOf(items, (item) => item.price * item.quantity),
    advancePaid: bill.grossTotal,
    balanceDue: 0,
    paymentMode: isPaidOnline ? `${platform} Online Paid` : "COD",
    splitPayments: [{ method: isPaidOnline ? "Online Paid" : "Cash (COD)", amount: bill.grossTotal }],
    // Put on a khata since, whatever the order said.
    ...(!!bill.udhaarAmount && paymentPart(bill)),
    footerText: slip.footerText || "Thank you for ordering!",
  };
}

/** A ticket as the kitchen got it, or lines printed for it again. */
export type PrintableKot = Pick<
  RestaurantKot,
  "kotNumber" | "tableLabel" | "orderType" | "items" | "createdAt" | "waiterName" | "note"
> & { customerName?: string };

export function kotReceipt(
  kot: PrintableKot,
  prefs: Pick<ThermalPrinterPrefs, "cleanKotMode">,
  shop: Pick<ReceiptPayload, "shopName" | "tagline"> = {},
): ReceiptPayload {
  const takenBy = kot.waiterName?.trim() || "Counter";
  // "Jain" on one dish must reach a kitchen that only has paper.
  const dishNotes = kot.items.flatMap(({ name, itemNote }) => (itemNote?.trim() ? `${name}: ${itemNote.trim()}` : []));
  return {
    shopName: shop.shopName,
    tagline: shop.tagline,
    billNumber: `KOT-${kot.kotNumber}`,
    tableLabel: kot.tableLabel,
    orderType: kot.orderType,
    createdAtIso: kot.createdAt,
    cashierName: takenBy,
    customerName: kot.customerName?.trim() || "Walk-in Guest",
    isKot: true,
    cleanKotMode: prefs.cleanKotMode,
    kitchenNote: [kot.note?.trim(), ...dishNotes].filter(Boolean).join("; ") || undefined,
    items: kot.items.map((line) => ({ name: `${line.name} (${line.portion})`, quantity: line.qty, price: 0 })),
    noGst: true,
    grandTotal: 0,
    footerText: `Kitchen KOT · ${takenBy}`,
  };
}
