/** What a Zomato or Swiggy order comes to, from the fields of its form. */
import { parseAmount, roundRupee, sumOf } from "../../shared/money.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";

export interface OnlineOrderFigures {
  itemsValue: number;
  packaging: number;
  /** What the platform pays unless another payout is typed. */
  automatic: number;
  payout: number;
}

export function onlineOrderFigures(
  lines: readonly Pick<TableOrderItem, "unitPrice" | "qty">[],
  packagingText: string,
  payoutText: string,
): OnlineOrderFigures {
  const itemsValue = sumOf(lines, ({ unitPrice, qty }) => unitPrice * qty);
  const packaging = Math.max(0, roundRupee(parseAmount(packagingText)));
  const automatic = Math.max(0, roundRupee(itemsValue + packaging));
  // A payout of 0 is a payout: the platform keeps everything of a refunded order.
  const isPayoutTyped = /\d/.test(payoutText);
  const payout = isPayoutTyped ? Math.max(0, roundRupee(parseAmount(payoutText))) : automatic;
  return { itemsValue, packaging, automatic, payout };
}
