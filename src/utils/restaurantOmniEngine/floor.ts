/** The floor as a new restaurant finds it, and where each slot stands. */
import type { RestaurantOmniState, RestaurantTableSlot } from "./types.ts";

export const TABLE_FLOOR_ZONES = [
  "Ground / Main Hall",
  "AC Cabin",
  "Family Cabin",
  "Rooftop Tables",
  "1st Floor Tables",
] as const;

const [mainHall, acCabin, familyCabin, rooftop, firstFloor] = TABLE_FLOOR_ZONES;
const zoneOfTable = [mainHall, mainHall, mainHall, mainHall, acCabin, acCabin, familyCabin, familyCabin];

export const blankSlot = () => ({
  status: "VACANT" as const,
  activeItems: [],
  draftNote: "",
  startedAt: null,
  activeKotNumbers: [],
});

export function createInitialState(businessId: string): RestaurantOmniState {
  const tables = Array.from({ length: 12 }, (_, index): RestaurantTableSlot => {
    const number = index + 1;
    return {
      id: `T${number}`,
      code: `T${number}`,
      label: `Table ${number}`,
      slotType: "TABLE",
      orderType: "DINE_IN",
      floorZone: zoneOfTable[index] ?? (number <= 10 ? rooftop : firstFloor),
      seats: number % 3 === 0 ? 6 : 4,
      ...blankSlot(),
    };
  });
  return {
    businessId,
    nextKotNumber: 1,
    nextBillNumber: 1001,
    nextEventNumber: 201,
    tables: [
      ...tables,
      counterSlot("PARCEL", "Parcel / Takeaway Counter", "PARCEL"),
      counterSlot("ONLINE", "Online Delivery (Zomato/Swiggy)", "ZOMATO_SWIGGY"),
    ],
    menu: [],
    customCategories: [],
    kots: [],
    bills: [],
    khataCustomers: [],
    khataEntries: [],
    kitchenExpenses: [],
    gallaMoneyInEntries: [],
    gallaClearances: [],
    eventOrders: [],
  };
}

const counterSlot = (
  id: "PARCEL" | "ONLINE",
  label: string,
  orderType: RestaurantTableSlot["orderType"],
): RestaurantTableSlot => ({ id, code: id, label, slotType: id, orderType, ...blankSlot() });

/** The zone of a slot; a table without one is placed by the words of its label. */
export function resolveTableFloorZone(table: Pick<RestaurantTableSlot, "slotType" | "floorZone" | "label">): string {
  if (table.slotType !== "TABLE") return "Counter / Delivery";
  if (table.floorZone?.trim()) return table.floorZone.trim();
  const label = String(table.label ?? "").toLowerCase();
  const says = (...words: string[]) => words.some((word) => label.includes(word));
  if (says("ac")) return acCabin;
  if (says("family", "vip")) return familyCabin;
  if (says("roof")) return rooftop;
  if (says("1st", "first", "up")) return firstFloor;
  return mainHall;
}
