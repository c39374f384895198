/** What sold goods had cost. Each line keeps the buying price of its day; where nobody typed one, the usual margin says it. */
import { parseAmount, roundPaise, roundRupee } from "../../shared/money.ts";
import { isService } from "../../shared/units.ts";
import { dayMarginRatio } from "./profit.ts";
import { stockIdOf } from "./stockRules.ts";
import type { DukanState, QuickBill, QuickBillItem } from "./types.ts";

export function withCosts(
  stock: DukanState["stockOverrides"],
  items: readonly QuickBillItem[],
  before: readonly QuickBillItem[] = [],
): readonly QuickBillItem[] {
  const costOf = (line: QuickBillItem): number | undefined => {
    const known = line.cost ?? before.find(({ id }) => id === line.id)?.cost;
    const item = stock[stockIdOf(stock, line) ?? ""];
    return known ?? (isService(item?.unit ?? line.unit) ? 0 : item?.buyingRate || undefined);
  };
  return items.map((line) => {
    const cost = costOf(line);
    return cost === undefined || cost === line.cost ? line : { ...line, cost };
  });
}

/** Without tax, which was never the shop's. */
const netSaleOf = ({ grandTotal, gstTotal }: Pick<QuickBill, "grandTotal" | "gstTotal">): number =>
  grandTotal - (gstTotal || 0);

/** `netSale`: what the line brought in, without tax. */
export const costOfLine = ({ cost, quantity }: QuickBillItem, netSale: number): number =>
  roundPaise(cost === undefined ? netSale * (1 - dayMarginRatio) : cost * parseAmount(quantity));

export function costOfBill({ items, grandTotal, gstTotal }: QuickBill): number {
  let known = 0;
  let worth = 0;
  let unknown = 0;
  for (const { price, quantity, cost } of items ?? []) {
    const line = parseAmount(price) * parseAmount(quantity);
    worth += line;
    if (cost === undefined) unknown += line;
    else known += cost * parseAmount(quantity);
  }
  const share = worth > 0 ? unknown / worth : 1;
  return roundPaise(known + roundRupee(netSaleOf({ grandTotal, gstTotal }) * share * (1 - dayMarginRatio)));
}
