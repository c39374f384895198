import { expect, test } from "vitest";
import type { RestaurantTableSlot, TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";
import { floorCard } from "./floorCard.ts";

const now = Date.parse("2026-12-26T13:00:00Z");
const ago = (seconds: number) => new Date(now - seconds * 1000).toISOString();
const naan: TableOrderItem = {
  dishId: "naan",
  name: "Naan",
  portion: "FULL",
  unitPrice: 45,
  unitMakingCost: 0,
  qty: 4,
  isVeg: true,
};
const slotOf = (fields: Partial<RestaurantTableSlot>): RestaurantTableSlot => ({
  id: "T5",
  code: "T5",
  label: "Table 5",
  slotType: "TABLE",
  orderType: "DINE_IN",
  status: "VACANT",
  activeItems: [],
  draftNote: "",
  startedAt: null,
  activeKotNumbers: [],
  ...fields,
});

test.each<[what: string, slot: Partial<RestaurantTableSlot>, card: string[]]>([
  ["a free table", {}, ["vacant", "Vacant"]],
  [
    "a booked table names its guest and never an amount",
    { status: "BOOKED", bookedGuestName: "Verma Family (6)", bookedTimeSlot: "8:30 PM", activeItems: [naan] },
    ["booked", "Verma Family (6)", "8:30 PM"],
  ],
  [
    "a running order in its first minute",
    { status: "OCCUPIED", activeItems: [naan], startedAt: ago(20), assignedWaiter: "Raju" },
    ["busy", "₹180 · 4 items", "1m · Busy · Raju"],
  ],
  [
    "an order that nobody settled yesterday",
    { status: "OCCUPIED", activeItems: [naan], startedAt: ago(86_460) },
    ["busy", "₹180 · 4 items", "24h 1m · Busy"],
  ],
  [
    "picked dishes wait for their ticket",
    { status: "OCCUPIED", activeItems: [naan], heldDraftItems: [{ ...naan, qty: 1 }], startedAt: ago(1440) },
    ["held", "₹225 · 5 items", "24m · Busy"],
  ],
  [
    "a printed bill shows what was ordered after it, too",
    {
      status: "BILL_PRINTED",
      activeItems: [naan],
      startedAt: ago(3060),
      printedParts: ["kot_1"],
      orderParts: [
        { id: "kot_1", at: ago(3060), kotNumber: 1, lines: [naan] },
        { id: "kot_2", at: ago(60), kotNumber: 2, lines: [{ ...naan, qty: 2 }] },
      ],
    },
    ["printed", "₹270 · 6 items", "51m · Printed"],
  ],
])("%s", (_, fields, card) => {
  const { state, figure, detail } = floorCard(slotOf(fields), now);
  expect([state, figure, detail].filter(Boolean)).toEqual(card);
});
