/** What a table's order comes to; every floor shows the same figures for the same table. */
import { sumOf } from "../../shared/money.ts";
import {
  addLines,
  linesAfterPrint,
  type RestaurantTableSlot,
  type TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";

export interface SlotFigures {
  /** Rupees, before discount and tax. */
  amount: number;
  /** Plates, not lines. */
  quantity: number;
  /** Since the first dish; a table just taken is in its first minute, one without an order has none. */
  minutes: number;
}

/** "42m", "2h 5m" */
export const elapsedText = (minutes: number): string =>
  minutes < 60
    ? `${minutes}m`
    : [`${Math.floor(minutes / 60)}h`, minutes % 60 && `${minutes % 60}m`].filter(Boolean).join(" ");

/** Running order, what arrived after the bill was printed, and the lines not yet sent: what the table has to pay. */
export const orderLinesOf = (slot: RestaurantTableSlot): TableOrderItem[] =>
  addLines(slot.activeItems, [...linesAfterPrint(slot), ...(slot.heldDraftItems ?? [])]);

export function slotFigures(
  slot: RestaurantTableSlot,
  nowMs: number,
  draft: readonly TableOrderItem[] = slot.heldDraftItems ?? [],
): SlotFigures {
  const lines = [...slot.activeItems, ...linesAfterPrint(slot), ...draft];
  const since = nowMs - Date.parse(slot.startedAt ?? "");
  return {
    amount: sumOf(lines, ({ unitPrice, qty }) => unitPrice * qty),
    quantity: sumOf(lines, ({ qty }) => qty),
    minutes: Number.isNaN(since) ? 0 : Math.max(1, Math.floor(since / 60_000)),
  };
}
