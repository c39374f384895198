/** What the day's bills were made of: through which channel, whole or half plates, which dishes and categories. */
import { withoutHoles } from "../../shared/lists.ts";
import { roundRupee } from "../../shared/money.ts";
import type { ClosingBillLine, DailyClosingReport } from "../../utils/closing/index.ts";
import type { MenuDish, RestaurantBill } from "../../utils/restaurantOmniEngine/types.ts";

type Breakdowns = Pick<DailyClosingReport, "channelBreakdown" | "portionBreakdown" | "itemsSold" | "categoryBreakdown">;

/** A line as today's bills and older copies write it. */
interface SoldLine {
  name?: string;
  qty?: number;
  quantity?: number;
  unitPrice?: number;
  price?: number;
  portion?: string;
  category?: string;
  dishId?: string;
}

/** Channels add up to the day as it ended; dishes are known only of the bills as they stand now. */
export function salesBreakdowns(
  lines: readonly ClosingBillLine[],
  bills: readonly RestaurantBill[],
  menu: readonly MenuDish[] | undefined,
): Breakdowns {
  const categoryOf = new Map((menu ?? []).filter((dish) => dish?.id).map(({ id, category }) => [id, category]));
  const channels = new Map<string, Breakdowns["channelBreakdown"][number]>();
  const items = new Map<string, Breakdowns["itemsSold"][number]>();
  const categories = new Map<string, Breakdowns["categoryBreakdown"][number]>();
  const portions = { fullQty: 0, fullAmount: 0, halfQty: 0, halfAmount: 0, otherQty: 0, otherAmount: 0 };

  for (const { orderType, grossTotal, count = 1, isLateChange } of lines) {
    if (isLateChange) continue;
    const channel = channelOf(orderType);
    const sales = entryOf(channels, channel, () => ({ channel, billsCount: 0, amount: 0 }));
    sales.billsCount += count;
    sales.amount += grossTotal;
  }
  for (const bill of bills) {
    for (const line of withoutHoles<SoldLine>(bill.items)) {
      const name = line.name || "Item";
      const portion = (line.portion || "FULL").toUpperCase();
      const category = line.category || categoryOf.get(line.dishId ?? "") || "General";
      const qty = Math.max(0, Number(line.qty) || Number(line.quantity) || 1);
      const amount = roundRupee((Number(line.unitPrice ?? line.price) || 0) * qty);
      add(
        entryOf(items, `${portion} ${name}`, () => ({ name, portion, category, qty: 0, amount: 0 })),
        qty,
        amount,
      );
      add(
        entryOf(categories, category, () => ({ category, qty: 0, amount: 0 })),
        qty,
        amount,
      );
      const part = portion === "HALF" ? "half" : portion === "FULL" ? "full" : "other";
      portions[`${part}Qty`] += qty;
      portions[`${part}Amount`] += amount;
    }
  }
  return {
    channelBreakdown: largestFirst(channels),
    portionBreakdown: portions,
    itemsSold: largestFirst(items),
    categoryBreakdown: largestFirst(categories),
  };
}

function channelOf(orderType: string): string {
  const type = orderType.toUpperCase();
  if (type === "PARCEL") return "Parcel / Takeaway";
  // Party orders, the quick counter and the back office.
  if (type === "COUNTER") return "Counter";
  if (/ZOMATO|SWIGGY|ONLINE/.test(type)) return "Zomato / Online";
  return /LOCAL|MARKET/.test(type) ? "Local Market" : "Dine-In";
}

function entryOf<Entry>(entries: Map<string, Entry>, key: string, begin: () => Entry): Entry {
  const known = entries.get(key) ?? begin();
  entries.set(key, known);
  return known;
}

function add(entry: { qty: number; amount: number }, qty: number, amount: number): void {
  entry.qty += qty;
  entry.amount += amount;
}

const largestFirst = <Entry extends { amount: number }>(entries: Map<string, Entry>): Entry[] =>
  [...entries.values()].sort((a, b) => b.amount - a.amount);
