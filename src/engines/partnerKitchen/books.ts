/** What this device keeps of partner kitchens; each list holds those of all businesses, as the orders' does. */
import { defineRecordList } from "../../utils/books/recordList.ts";
import { sharedFate } from "../partner/books.ts";
import { defineOutletNumbers } from "../partner/outletNumbers.ts";
import type { KitchenItemRouting, KitchenOrderTicket, KitchenStation } from "./types.ts";

export const KITCHEN_STATIONS_KEY = "tolvenu_kitchen_stations_v1";
export const KITCHEN_ROUTINGS_KEY = "tolvenu_kitchen_routings_v1";
export const KITCHEN_TICKETS_KEY = "tolvenu_kitchen_tickets_v1";
export const KITCHEN_SEQUENCES_KEY = "tolvenu_kitchen_sequences_v1";

/** Open screens read the kitchen again, also when another window changed it. */
export const PARTNER_KITCHEN_EVENT = "tolvenu:partner-kitchen-updated";

const shared = { updatedEvent: PARTNER_KITCHEN_EVENT, ...sharedFate };

export const stations = defineRecordList<KitchenStation>({ prefix: KITCHEN_STATIONS_KEY, ...shared });
export const routings = defineRecordList<KitchenItemRouting>({ prefix: KITCHEN_ROUTINGS_KEY, ...shared });
/** Newest first. A ticket is long, and only the newest ones change. */
export const tickets = defineRecordList<KitchenOrderTicket>({ prefix: KITCHEN_TICKETS_KEY, rowLength: 16, ...shared });
export const ticketNumbers = defineOutletNumbers(KITCHEN_SEQUENCES_KEY);
