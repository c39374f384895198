/** What a table is doing, in the words and colours that every floor shares. */
import type { RestaurantTableSlot, TableStatus } from "../../utils/restaurantOmniEngine/index.ts";
import type { TableState } from "./TableCard.tsx";

const states: Record<TableStatus, TableState> = {
  VACANT: "vacant",
  OCCUPIED: "busy",
  BILL_PRINTED: "printed",
  BOOKED: "booked",
};

/** The two counters have names too long for a card. */
export const counterNames: Readonly<Record<string, string>> = { PARCEL: "Parcel", ONLINE: "Online" };

/** The one word for each state, on every floor. */
export const tableWords: Record<TableState, string> = {
  vacant: "Vacant",
  busy: "Busy",
  printed: "Printed",
  held: "Hold",
  booked: "Booked",
};

export const stateOfStatus = (status: TableStatus): TableState => states[status] ?? "vacant";

/** An order that waits to be sent makes a table busy, whatever its status says. */
export const tableState = (slot: RestaurantTableSlot): TableState =>
  slot.isOnHold || slot.heldDraftItems?.length ? "held" : stateOfStatus(slot.status);
