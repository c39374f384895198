/** What a table's tile says. */
import { formatInr, roundRupee } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import type { TableState } from "../../../ui/tables/TableCard.tsx";
import {
  linesAfterPrint,
  type RestaurantTableSlot,
  type TableOrderItem,
} from "../../../utils/restaurantOmniEngine/index.ts";

export interface TableTileState {
  hasHeld: boolean;
  isRunning: boolean;
  isBooked: boolean;
  /** The running order with what came after its bill was printed, then what is picked and not yet sent. */
  items: readonly TableOrderItem[];
  itemCount: number;
  totalAmt: number;
}

function tableTileState(slot: RestaurantTableSlot): TableTileState {
  const active = slot.activeItems ?? [];
  const held = slot.heldDraftItems ?? [];
  const items = [...active, ...linesAfterPrint(slot), ...held];
  const hasHeld = !!slot.isOnHold || (held.length > 0 && active.length === 0);
  const isRunning = !hasHeld && (slot.status === "OCCUPIED" || slot.status === "BILL_PRINTED" || active.length > 0);
  return {
    hasHeld,
    isRunning,
    isBooked: !hasHeld && !isRunning && slot.status === "BOOKED",
    items,
    itemCount: items.reduce((count, { qty }) => count + (Number(qty) || 0), 0),
    totalAmt: roundRupee(items.reduce((sum, { unitPrice, qty }) => sum + (unitPrice * qty || 0), 0)),
  };
}

export type TileBadge = "RUNNING" | "HOLD" | "BOOKED" | "VACANT";

export interface TableTile {
  badge: TileBadge;
  look: TableState;
  line: string;
  foot: string;
}

export function tableTile(slot: RestaurantTableSlot): TableTile {
  const { hasHeld, isRunning, isBooked, items, itemCount, totalAmt } = tableTileState(slot);
  if (isBooked) {
    const line = `${slot.bookedGuestName || "Reserved"} · ${slot.bookedTimeSlot ?? ""}`;
    return { badge: "BOOKED", look: "booked", line, foot: "Booked" };
  }
  if (!isRunning && !hasHeld) return { badge: "VACANT", look: "vacant", line: "Empty • ₹0", foot: "Ready" };
  const named = items.slice(0, 2).map(({ name, qty }) => `${name} x${qty}`);
  const more = items.length > 2 ? ` +${items.length - 2}` : "";
  return {
    badge: isRunning ? "RUNNING" : "HOLD",
    look: hasHeld ? "held" : slot.status === "BILL_PRINTED" ? "printed" : "busy",
    line: `Order: ${named.join(", ")}${more}`,
    foot: `${countOf(itemCount, "Item")} • ${formatInr(totalAmt)}`,
  };
}
