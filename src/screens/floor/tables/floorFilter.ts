/** Which tables the floor lists and counts. */
import type { TableState } from "../../../ui/tables/TableCard.tsx";
import { tableState } from "../../../ui/tables/tableState.ts";
import { type RestaurantTableSlot, resolveTableFloorZone } from "../../../utils/restaurantOmniEngine/index.ts";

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
