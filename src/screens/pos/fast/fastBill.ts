/** The fast touch POS: quantities on tiles, their totals, and the bill that becomes of them. */

import {
  billTotals,
  COUNTERS,
  type GstTerms,
  mayOwe,
  type SplitPayment,
  splitPayment,
  taxOnTop,
} from "../../../shared/bill.ts";
import { isWalkInName } from "../../../shared/khata.ts";
import { formatInr, groupIndian, parseAmount, roundPaise, roundRupee } from "../../../shared/money.ts";
import { piecesOf, roundQuantity } from "../../../shared/units.ts";
import { countOf } from "../../../shared/words.ts";
import { atChargedRate, correctionsOf, discountLeft, inPurses } from "../../../utils/dukanStoreEngine/billRules.ts";
import type {
  BillPaymentMode,
  NewQuickBill,
  QuickBill,
  QuickBillItem,
  QuickBillUpdates,
} from "../../../utils/dukanStoreEngine/index.ts";
import { type CounterItem, usualGstRate } from "../items.ts";

export const tableLabels = ["Parcel", "T-01", "T-02", "T-03", "T-04", "T-05", "Counter"] as const;
export type TableLabel = (typeof tableLabels)[number];

export interface FastDraft {
  /** How many of each item; an item that is not in the cart is not in here. */
  counts: Readonly<Record<string, number>>;
  /** Lines of an edited bill that the shop no longer offers, or that are not simply one more of what it does. */
  extraItems: readonly CounterItem[];
  /** As typed, like the split amounts; an edited bill's own stands until then. */
  discount?: string;
  cash: string;
  upi: string;
  customerName: string;
  customerPhone: string;
  accountId: string;
  /** Whose khata is looked for; or the debtor has none yet, and is named. */
  accountSearch: string;
  isNewAccount: boolean;
  tableLabel: TableLabel;
  mode: BillPaymentMode;
  isGstOn: boolean;
  /** Where the shop's new bills begin, whatever this one needed. */
  startsWithGst: boolean;
  /** The bill that the next save corrects. */
  editedBill?: QuickBill | undefined;
  /** The bill just saved. Its cart is closed: the next tap on a tile begins a new one. */
  savedBill?: QuickBill | undefined;
}

/** The same list in each new bill, so that the tiles see no other items. */
const noItems: readonly CounterItem[] = [];

export const emptyFastDraft = (startsWithGst: boolean): FastDraft => ({
  counts: {},
  extraItems: noItems,
  cash: "0",
  upi: "0",
  customerName: "",
  customerPhone: "",
  accountId: "",
  accountSearch: "",
  isNewAccount: false,
  tableLabel: "Parcel",
  mode: "UPI",
  isGstOn: startsWithGst,
  startsWithGst,
});

/** The next bill. Label and payment mode stay as the cashier had them; nothing of the last customer's bill does. */
export const nextFastDraft = (draft: FastDraft): FastDraft => ({
  ...emptyFastDraft(draft.startsWithGst),
  tableLabel: draft.tableLabel,
  mode: draft.mode,
});

/** Empties the cart for the same customer. Once the bill is saved, that customer has gone. */
export const restartedDraft = (draft: FastDraft): FastDraft => ({
  ...nextFastDraft(draft),
  ...(!draft.savedBill && { customerName: draft.customerName, customerPhone: draft.customerPhone }),
});

export function withCount(draft: FastDraft, id: string, next: (count: number) => number): FastDraft {
  const { [id]: before = 0, ...others } = draft.counts;
  const count = roundQuantity(next(before));
  return { ...draft, counts: count > 0 ? { ...draft.counts, [id]: count } : others };
}

/** What a tap on a tile adds to: after a save it is the next customer's. */
export const openDraft = (draft: FastDraft): FastDraft => (draft.savedBill ? nextFastDraft(draft) : draft);

export const tapped = (draft: FastDraft, id: string): FastDraft =>
  withCount(openDraft(draft), id, (count) => count + 1);

export interface FastLine extends CounterItem {
  quantity: number;
  total: number;
  /** The line of the edited bill that this one goes on with. */
  before?: QuickBillItem | undefined;
}

/** The items in the cart, in the catalogue's order. */
export function fastLines(items: readonly CounterItem[], draft: FastDraft): FastLine[] {
  const { counts, extraItems, editedBill } = draft;
  const sold = soldLines(editedBill);
  const all = extraItems.length ? [...items, ...extraItems] : items;
  return all.flatMap((item) => {
    const quantity = counts[item.id];
    if (!quantity) return [];
    const before = sold.get(item.id);
    const line = before ? asSold(item, before, editedBill?.isGstBill) : item;
    return { ...line, quantity, total: roundPaise(line.price * quantity), before };
  });
}

/** What an edited bill charged for a thing, and the tax on it, whatever both are today. */
function asSold(item: CounterItem, line: QuickBillItem, isGstBill = false): CounterItem {
  const { name, price, unit, gstRate, isTaxInPrice } = line;
  const sold = { ...item, name, price, unit: unit ?? item.unit };
  // Without GST no line says at what rate it would have been taxed.
  return isGstBill && gstRate !== undefined ? { ...sold, gstRate, hasOwnRate: true, isTaxInPrice } : sold;
}

/** `slabPercent` taxes what has no rate of its own. */
export type GstSettings = Required<GstTerms>;

export interface FastTotals {
  pieces: number;
  itemsTotal: number;
  subTotal: number;
  discount: number;
  gstTotal: number;
  taxOnTop: number;
  grandTotal: number;
  payment: SplitPayment;
}

export function fastTotals(lines: readonly FastLine[], draft: FastDraft, gst: GstSettings): FastTotals {
  const { editedBill, isGstOn } = draft;
  const items = soldItems(lines, draft, gst);
  // The books work a corrected bill out as it was taxed, and the customer pays what they say.
  const isInPrice = editedBill ? !!editedBill.isTaxInPrice : gst.isInPrice;
  const made = billTotals(
    items,
    { discount: discountIn(draft, items), gst: isGstOn ? { isInPrice } : undefined },
    editedBill ? correctionsOf(editedBill) : COUNTERS.toTheRupee,
  );
  const { gstTotal, grandTotal } = storedSale(draft) ?? { gstTotal: made.gstTotal, grandTotal: made.total };
  const paidBy = (typed: string) => {
    const amount = Math.max(0, parseAmount(typed));
    return editedBill ? amount : roundRupee(amount);
  };
  return {
    // Half a kilo is one thing in the bag.
    pieces: lines.reduce((sum, { quantity, unit }) => sum + piecesOf(quantity, unit), 0),
    itemsTotal: made.itemsTotal,
    subTotal: made.subTotal,
    discount: made.discount,
    gstTotal,
    taxOnTop: taxOnTop(items, gstTotal, isInPrice),
    grandTotal,
    payment: splitPayment(draft.mode, grandTotal, paidBy(draft.cash), paidBy(draft.upi)),
  };
}

const discountIn = ({ discount, editedBill }: FastDraft, items: readonly QuickBillItem[]): number =>
  discount === undefined && editedBill ? discountLeft(editedBill, items) : parseAmount(discount);

/** Each with the rate that was charged: a later correction works the tax out again from the lines. */
const soldItems = (lines: readonly FastLine[], { isGstOn }: FastDraft, gst: GstSettings): QuickBillItem[] =>
  lines.map((line) => {
    const { id, name, price, quantity, unit, isTaxInPrice, before } = line;
    const gstRate = isGstOn ? rateOf(line, gst) : 0;
    // Batch, IMEI and whatever else was written down stay with the thing.
    return { id, ...before, name, price, quantity, unit, gstRate, isTaxInPrice };
  });

type Rated = Pick<FastLine, "hasOwnRate" | "gstRate">;
type Slab = Pick<GstSettings, "slabPercent">;

const rateOf = ({ hasOwnRate, gstRate }: Rated, { slabPercent }: Slab): number => (hasOwnRate ? gstRate : slabPercent);

/** "GST 5%", and only "GST" for goods of several rates. */
export function gstLabel(lines: readonly Rated[], gst: Slab): string {
  const rates = new Set(lines.length > 0 ? lines.map((line) => rateOf(line, gst)) : [gst.slabPercent]);
  return rates.size === 1 ? `GST ${groupIndian([...rates][0]!, "upToThree")}%` : "GST";
}

export const piecesText = ({ pieces }: Pick<FastTotals, "pieces">): string => countOf(pieces, "piece");

/**
 * The edited bill, as long as what it sells is untouched: it keeps its tax and total to the paisa,
 * because a corrected name or payment must not change what the customer has paid.
 */
function storedSale({ editedBill, counts, discount, isGstOn }: FastDraft): QuickBill | undefined {
  if (!editedBill || isGstOn !== editedBill.isGstBill) return undefined;
  if (discount !== undefined && parseAmount(discount) !== (editedBill.discountAmount ?? 0)) return undefined;
  const before = countsOf(editedBill);
  const ids = Object.keys(before);
  const isSame = ids.length === Object.keys(counts).length && ids.every((id) => before[id] === counts[id]);
  return isSame ? editedBill : undefined;
}

function countsOf(bill: QuickBill): Record<string, number> {
  return Object.fromEntries([...soldLines(bill)].map(([id, { quantity }]) => [id, quantity || 1]));
}

/**
 * A bill's lines by their names in the cart. A second line of one thing, and any line of a certain batch or IMEI, is a
 * thing of its own there: whoever taps the tile has another one in his hand.
 */
export function soldLines(bill: QuickBill | undefined): ReadonlyMap<string, QuickBillItem> {
  const lines = new Map<string, QuickBillItem>();
  for (const [at, line] of (bill ? atChargedRate(bill) : []).entries())
    lines.set(line.detail || lines.has(line.id) ? `${line.id}/${at}` : line.id, line);
  return lines;
}

/** The bill for the books, or the sentence why there is none yet. */
export function fastBill(
  lines: readonly FastLine[],
  draft: FastDraft,
  gst: GstSettings,
): { bill: NewQuickBill } | { refusal: string } {
  const { subTotal, discount, gstTotal, grandTotal, payment } = fastTotals(lines, draft, gst);
  const name = draft.customerName.trim();
  const phone = draft.customerPhone.trim();
  if (payment.due > 0 && !mayOwe.atCounter({ name, phone })) {
    return { refusal: `${formatInr(payment.due)} Udhaar ke liye Customer Name aur 10-digit Mobile dalein!` };
  }
  return {
    bill: {
      customerName: name || "Walk-in Guest",
      ...(phone && { customerPhone: phone }),
      items: storedSale(draft)?.items ?? soldItems(lines, draft, gst),
      subTotal,
      discountAmount: discount,
      gstTotal,
      grandTotal,
      paymentMode: draft.mode,
      ...inPurses(payment.parts),
      isGstBill: draft.isGstOn,
      ...(gst.isInPrice && { isTaxInPrice: true }),
      isInRupees: true,
    },
  };
}

/** What of a bill a correction may change; its number, time and maker stay. */
export const correctionOf = (bill: NewQuickBill): QuickBillUpdates => ({
  customerName: bill.customerName,
  // A number that was taken out must not get the next message.
  customerPhone: bill.customerPhone ?? "",
  items: bill.items,
  discountAmount: bill.discountAmount ?? 0,
  paymentMode: bill.paymentMode,
  cashPaid: bill.cashPaid,
  upiPaid: bill.upiPaid,
  udhaarAmount: bill.udhaarAmount,
  isGstBill: bill.isGstBill,
});

/** A bill taken back into the cart. Lines that the shop no longer offers come along as they were. */
export function editing(
  draft: FastDraft,
  bill: QuickBill,
  items: readonly CounterItem[],
  slabPercent: number,
): FastDraft {
  const offered = new Map(items.map((item) => [item.id, item]));
  const usual: Pick<CounterItem, "gstRate" | "isTaxInPrice"> = { gstRate: slabPercent || usualGstRate };
  const extraItems = [...soldLines(bill)]
    .filter(([id]) => !offered.has(id))
    .map(([id, line]) => {
      const { name, price, unit = "Pc" } = line;
      // What is sold by its batch or IMEI is on offer, too, under the name of the thing.
      const { gstRate, isTaxInPrice } = offered.get(line.id) ?? usual;
      const item = { id, name, price, gstRate, isTaxInPrice, hasOwnRate: true as const, unit, category: "Edited Bill" };
      return asSold(item, line, bill.isGstBill);
    });
  return {
    ...nextFastDraft(draft),
    counts: countsOf(bill),
    extraItems,
    cash: String(bill.cashPaid),
    upi: String(bill.upiPaid),
    customerName: isWalkInName(bill.customerName) ? "" : bill.customerName,
    customerPhone: bill.customerPhone ?? "",
    mode: bill.paymentMode,
    isGstOn: bill.isGstBill,
    editedBill: bill,
  };
}
