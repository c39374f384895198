/** One guest's share of a table: which plates, how much, and who comes next. */
import { billTotals, COUNTERS } from "../../shared/bill.ts";
import { billedLines, type GstChoice } from "../../ui/tables/tableBill.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

/** Plates to bill for each line; a free plate and a charged one of the same dish are two lines. */
export type Shares = Readonly<Record<string, number>>;

export const lineKey = ({ dishId, portion, unitPrice }: TableOrderItem): string => `${dishId}/${portion}/${unitPrice}`;

export const halfOfAll = (lines: readonly TableOrderItem[]): Shares =>
  Object.fromEntries(lines.map((line) => [lineKey(line), Math.max(1, Math.floor(line.qty / 2))]));

export const allOfIt = (lines: readonly TableOrderItem[]): Shares =>
  Object.fromEntries(lines.map((line) => [lineKey(line), line.qty]));

export const withStep = (shares: Shares, line: TableOrderItem, step: number): Shares => ({
  ...shares,
  [lineKey(line)]: Math.min(line.qty, Math.max(0, (shares[lineKey(line)] ?? 0) + step)),
});

/** The order may have changed since the shares were picked: never more than is there. */
export const sharedLines = (lines: readonly TableOrderItem[], shares: Shares): TableOrderItem[] =>
  lines.flatMap((line) => {
    const qty = Math.min(line.qty, Math.floor(shares[lineKey(line)] ?? 0));
    return qty > 0 ? [{ ...line, qty }] : [];
  });

export function shareTotal(
  lines: readonly TableOrderItem[],
  gst: GstChoice,
): { tax: { gstAmount: number; cgstAmount: number; sgstAmount: number }; total: number } {
  const made = billTotals(billedLines(lines), { gst: gst.isOn ? gst : undefined }, COUNTERS.taxInRupees);
  const { gstTotal: gstAmount, cgstAmount, sgstAmount, total } = made;
  return { tax: { gstAmount, cgstAmount, sgstAmount }, total };
}

/** A, B, C ...; any other tag goes on with "-Next". */
export const nextTag = (tag: string): string =>
  /^[A-Y]$/.test(tag) ? String.fromCharCode(tag.charCodeAt(0) + 1) : `${tag}-Next`;
