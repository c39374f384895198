/** What the card of a table says on the billing screen's floor. */
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { elapsedText, slotFigures } from "../../../ui/tables/slotFigures.ts";
import type { TableState } from "../../../ui/tables/TableCard.tsx";
import { counterNames, tableState, tableWords } from "../../../ui/tables/tableState.ts";
import type { RestaurantTableSlot } from "../../../utils/restaurantOmniEngine/index.ts";

export interface FloorCardText {
  title: string;
  state: TableState;
  figure: string;
  detail?: string;
  isHeld?: boolean;
  qr?: "QR CONFIRMED" | "QR Editing...";
}

export function floorCard(slot: RestaurantTableSlot, nowMs: number): FloorCardText {
  const { amount, quantity, minutes } = slotFigures(slot, nowMs);
  const state = tableState(slot);
  const isHeld = state === "held";
  const card: FloorCardText = {
    title: counterNames[slot.code] ?? slot.code,
    state,
    figure: "Vacant",
    ...(slot.qrSession && { qr: slot.qrSession.status === "CONFIRMED" ? "QR CONFIRMED" : "QR Editing..." }),
  };
  if (slot.status === "BOOKED") {
    return { ...card, figure: slot.bookedGuestName || "Reserved", detail: slot.bookedTimeSlot || "Booked" };
  }
  if (slot.status === "VACANT" && quantity === 0) return card;

  // What is held says so by its look; the word tells of the order beneath.
  const word = tableWords[slot.status === "BILL_PRINTED" ? "printed" : "busy"];
  return {
    ...card,
    figure: `${formatInr(amount)} · ${countOf(quantity, "item")}`,
    detail: [elapsedText(minutes), word, slot.assignedWaiter].filter(Boolean).join(" · "),
    ...(isHeld && { isHeld }),
  };
}

export type OrderTypeFilter = "ALL" | RestaurantTableSlot["orderType"];

export const orderTypes: readonly { value: OrderTypeFilter; label: string }[] = [
  { value: "ALL", label: "All" },
  { value: "DINE_IN", label: "Table" },
  { value: "PARCEL", label: "Parcel" },
  { value: "ZOMATO_SWIGGY", label: "Online" },
];

export function floorCounts(slots: readonly RestaurantTableSlot[]) {
  const count = (...statuses: RestaurantTableSlot["status"][]) =>
    slots.filter((slot) => statuses.includes(slot.status)).length;
  return {
    busy: count("OCCUPIED", "BILL_PRINTED"),
    printed: count("BILL_PRINTED"),
    vacant: count("VACANT"),
    booked: count("BOOKED"),
  };
}
