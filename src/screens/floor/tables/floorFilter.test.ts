import { expect, test } from "vitest";
import { tableState } from "../../../ui/tables/tableState.ts";
import { createInitialState, type RestaurantTableSlot } from "../../../utils/restaurantOmniEngine/index.ts";
import { countTables, isListed } from "./floorFilter.ts";

const [vacant] = createInitialState("biz").tables as [RestaurantTableSlot];
const lassi = { dishId: "d", name: "Lassi", portion: "FULL", unitPrice: 60, unitMakingCost: 20, qty: 1, isVeg: true };
const held = { heldDraftItems: [lassi] } as Partial<RestaurantTableSlot>;

test.each<[string, Partial<RestaurantTableSlot>, string, string]>([
  ["an empty table", {}, "vacant", "VACANT"],
  ["a vacant table with an order that waits to be sent", held, "held", "BUSY"],
  ["a booked table with an order that waits to be sent", { status: "BOOKED", ...held }, "held", "BUSY"],
  ["a booked table", { status: "BOOKED" }, "booked", "BOOKED"],
  ["a running table", { status: "OCCUPIED" }, "busy", "BUSY"],
  ["a table with a printed bill", { status: "BILL_PRINTED" }, "printed", "BUSY"],
])("%s is counted once, under its own state", (_, fields, state, filter) => {
  const slot = { ...vacant, ...fields };
  expect(tableState(slot)).toBe(state);
  expect(["VACANT", "BUSY", "BOOKED"].filter((status) => countTables([slot], status as "BUSY"))).toEqual([filter]);
});

test("a table stands under its own zone, and one of an older plan under all zones only", () => {
  const vip = { ...vacant, floorZone: undefined, label: "VIP 1" };
  expect(isListed(vip, { status: "ALL", zone: "Family Cabin" })).toBe(true);
  expect(isListed({ ...vip, floorZone: "Rooftop Tables" }, { status: "ALL", zone: "Family Cabin" })).toBe(false);
  const garden = { ...vacant, floorZone: "Garden" };
  expect(isListed(garden, { status: "ALL", zone: "ALL" })).toBe(true);
});
