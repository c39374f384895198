/** What a table is doing, for the floor's counts, filters and cards. */
import type { TableState } from "../../../ui/TableCard.tsx";
import { type RestaurantTableSlot, resolveTableFloorZone } from "../../../utils/restaurantOmniEngine/index.ts";

/** An order that waits to be sent makes a table busy, whatever its status says. */
export function tableState(slot: RestaurantTableSlot): TableState {
  if (slot.isOnHold || slot.heldDraftItems?.length) return "held";
  if (slot.status === "BILL_PRINTED") return "printed";
  if (slot.status === "OCCUPIED") return "busy";
  return slot.status === "BOOKED" ? "booked" : "vacant";
}

export type StatusFilter = "ALL" | "VACANT" | "BUSY" | "BOOKED";

const filterOf: Record<TableState, Exclude<StatusFilter, "ALL">> = {
  held: "BUSY",
  printed: "BUSY",
  busy: "BUSY",
  booked: "BOOKED",
  vacant: "VACANT",
};

export interface FloorFilter {
  status: StatusFilter;
  /** "ALL" or one dining zone. */
  zone: string;
}

export const isListed = (slot: RestaurantTableSlot, { status, zone }: FloorFilter): boolean =>
  (zone === "ALL" || resolveTableFloorZone(slot) === zone) &&
  (status === "ALL" || filterOf[tableState(slot)] === status);

export const countTables = (tables: readonly RestaurantTableSlot[], status: StatusFilter, zone = "ALL"): number =>
  tables.filter((slot) => isListed(slot, { status, zone })).length;
