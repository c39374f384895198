import { expect, test } from "vitest";
import { changeRestaurant } from "./books.ts";
import { resolveTableFloorZone, RestaurantOmniEngine as restaurant } from "./index.ts";
import { joinSlots } from "./merge/runningOrder.ts";
import { addPart, changeSlot } from "./slots.ts";
import { line, newShop, orderOn, slotOf } from "./testRestaurant.ts";

test("a new restaurant has twelve tables, a parcel and an online counter", () => {
  const shop = newShop();
  const { tables, nextKotNumber, nextBillNumber, nextEventNumber, restaurantMeta } = restaurant.getState(shop);
  expect(tables.map(({ id }) => id).slice(-3)).toEqual(["T12", "PARCEL", "ONLINE"]);
  expect(tables.filter(({ seats }) => seats === 6).map(({ id }) => id)).toEqual(["T3", "T6", "T9", "T12"]);
  expect([nextKotNumber, nextBillNumber, nextEventNumber, restaurantMeta]).toEqual([1, 1001, 201, undefined]);

  const added = restaurant.addTable(shop, { label: "Terrace by the Tree", seats: 1 });
  expect(added).toMatchObject({ code: "Terrace by t", floorZone: "AC Cabin", seats: 2 });
  expect(restaurant.addTable(shop)).toMatchObject({ code: "T14", label: "Table 14", seats: 4 });
  expect(restaurant.addTable(shop, { label: "Garden Side🎉 Hall" }).code).toBe("Garden Side🎉");
  expect(restaurant.getTables(shop).findIndex(({ id }) => id === "PARCEL")).toBe(15);
});

test("a table's zone is read from its label when it has none", () => {
  const zones = {
    "VIP 1": "Family Cabin",
    "Upstairs 3": "1st Floor Tables",
    "Roof 2": "Rooftop Tables",
    "Table 9": "Ground / Main Hall",
  };
  for (const [label, zone] of Object.entries(zones)) {
    expect(resolveTableFloorZone({ slotType: "TABLE", label }), label).toBe(zone);
  }
  expect(resolveTableFloorZone({ slotType: "PARCEL", label: "x" })).toBe("Counter / Delivery");
});

test("a booking needs a free table and goes when guests order", () => {
  const shop = newShop();
  const booking = { guestName: " ", timeSlot: "" };
  expect(restaurant.reserveTable(shop, "T4", booking)).toMatchObject({
    status: "BOOKED",
    bookedGuestName: "Reserved Guest",
    bookedTimeSlot: "Upcoming Slot",
  });
  restaurant.sendKotToKitchen(shop, "T4", [line("dal", 200)]);
  expect(slotOf(shop, "T4")).toMatchObject({ status: "OCCUPIED" });
  expect(slotOf(shop, "T4").bookedGuestName).toBeUndefined();
  expect(() => restaurant.reserveTable(shop, "T4", booking)).toThrow(
    "Table 4 is currently Busy. Settle or clear its running order first.",
  );
  expect(() => restaurant.reserveTable(shop, "T99", booking)).toThrow("Table not found");
});

test("a dish tapped at a booked table by mistake ends no booking, and whoever booked is the guest once he orders", () => {
  const shop = newShop();
  // Those who sat there before had left without a bill.
  restaurant.setTableCustomer(shop, "T4", "Asha", "9000000003");
  const booking = { guestName: "Verma", timeSlot: "8 PM", phone: "9826041288", waiter: "Suresh" };
  restaurant.reserveTable(shop, "T4", booking);
  const booked = { status: "BOOKED", bookedGuestName: "Verma", bookedTimeSlot: "8 PM", assignedWaiter: "Suresh" };
  for (const draftItems of [[line("dal", 200)], []]) {
    restaurant.saveTableHeldOrder(shop, "T4", { draftItems, customerName: "Verma" });
  }
  for (const isPicking of [true, false]) restaurant.syncTableDraftOccupancy(shop, "T4", isPicking, "Ravi");
  expect(slotOf(shop, "T4")).toMatchObject(booked);
  expect(slotOf(shop, "T4").customerName).toBeUndefined();

  restaurant.sendKotToKitchen(shop, "T4", [line("dal", 200)], "", "Ravi", "WAITER");
  expect(slotOf(shop, "T4")).toMatchObject({ customerName: "Verma", customerPhone: "9826041288" });
});

test("a table whose printed dishes and last picks were all taken back is free, and the next guests have no discount", () => {
  const shop = newShop();
  restaurant.markBillPrinted(shop, "T4", [line("dal", 200)], { discountValue: 50, roundOffAdjustment: 0 });
  restaurant.saveTableHeldOrder(shop, "T4", { draftItems: [line("naan", 40)] });
  restaurant.updateActiveTableItem(shop, "T4", 0, { qty: 0 });
  restaurant.saveTableHeldOrder(shop, "T4", { draftItems: [] });
  expect(slotOf(shop, "T4").status).toBe("VACANT");
  expect(slotOf(shop, "T4").printedTerms).toBeUndefined();
});

test("an older page that frees a table leaves the next guests neither a discount nor a name, and ends no booking by mistake", () => {
  const shop = newShop();
  const isClosed = () => true;
  restaurant.markBillPrinted(shop, "T4", [line("dal", 200)], { discountValue: 50, roundOffAdjustment: 0 });
  const there = slotOf(shop, "T4");
  const vacant = { ...there, status: "VACANT" as const, orderParts: [], activeItems: [], updatedAt: "2099" };
  expect(joinSlots(there, { ...vacant, freedAt: "2099" }, isClosed).printedTerms).toBeUndefined();
  // A phone that gives the table a waiter has not heard of the guests.
  const unheard = { ...vacant, assignedWaiter: "Ravi" };
  expect(joinSlots(there, unheard, () => false)).toMatchObject({ printedTerms: { discountValue: 50 } });

  restaurant.reserveTable(shop, "T5", { guestName: "Verma", timeSlot: "8 PM" });
  restaurant.syncTableDraftOccupancy(shop, "T5", true);
  const taken = slotOf(shop, "T5");
  const left = { ...taken, status: "VACANT", updatedAt: "2099" } as const;
  expect(joinSlots(taken, left, isClosed)).toMatchObject({ status: "BOOKED", bookedGuestName: "Verma" });
  expect(joinSlots(taken, { ...left, freedAt: "2099" }, isClosed).bookingBefore).toBeUndefined();
});

test("tickets add up on the table; a free replacement stays a line of its own", () => {
  const shop = newShop();
  const spicy = { itemNote: "Less Spicy" };
  restaurant.sendKotToKitchen(shop, "T1", [line("naan", 40, 2, spicy), line("naan", 40, 1, spicy)]);
  restaurant.sendKotToKitchen(shop, "PARCEL", [line("dal", 200)]);
  const { kot } = restaurant.sendKotToKitchen(shop, "T1", [line("naan", 40, 1, { itemNote: "Jain" }), line("naan", 0)]);
  expect(kot).toMatchObject({ kotNumber: 3, status: "NEW", orderSource: "ADMIN" });
  expect(slotOf(shop, "T1")).toMatchObject({ activeKotNumbers: [1, 3] });
  expect(slotOf(shop, "T1").activeItems).toMatchObject([
    { qty: 4, unitPrice: 40, itemNote: "Less Spicy; Jain" },
    { qty: 1, unitPrice: 0 },
  ]);
  expect(() => restaurant.sendKotToKitchen(shop, "T1", [])).toThrow("Add at least 1 dish");
});

test("a ticket takes only its own lines out of what somebody holds", () => {
  const shop = newShop();
  restaurant.saveTableHeldOrder(shop, "T2", {
    draftItems: [line("lassi", 60, 2)],
    explicitHold: true,
    draftNote: "cold",
  });
  restaurant.sendKotToKitchen(shop, "T2", [line("naan", 40)]);
  expect(slotOf(shop, "T2")).toMatchObject({
    heldDraftItems: [{ name: "lassi", qty: 2 }],
    isOnHold: true,
    draftNote: "cold",
  });
  restaurant.sendKotToKitchen(shop, "T2", [line("lassi", 60, 2)]);
  expect(slotOf(shop, "T2")).toMatchObject({ heldDraftItems: [], isOnHold: false, draftNote: "" });
});

test("a table is free once nothing runs and nothing is held", () => {
  const shop = newShop();
  restaurant.syncTableDraftOccupancy(shop, "T3", true, "Ravi");
  expect(slotOf(shop, "T3")).toMatchObject({ status: "OCCUPIED", assignedWaiter: "Ravi" });
  restaurant.syncTableDraftOccupancy(shop, "T3", false);
  expect(slotOf(shop, "T3").status).toBe("VACANT");

  restaurant.sendKotToKitchen(shop, "T3", [line("naan", 40, 2), line("dal", 200)]);
  restaurant.updateActiveTableItem(shop, "T3", 0, { unitPrice: 0 });
  expect(slotOf(shop, "T3").activeItems.map(({ name, unitPrice }) => [name, unitPrice])).toEqual([
    ["naan", 0],
    ["dal", 200],
  ]);
  restaurant.updateActiveTableItem(shop, "T3", 0, { qty: 0 });
  expect(orderOn(shop, "T3")).toEqual(["dal×1"]);
  restaurant.updateActiveTableItem(shop, "T3", 0, { qty: 0 });
  expect(slotOf(shop, "T3")).toMatchObject({ status: "VACANT", activeKotNumbers: [] });
  expect(restaurant.getActiveKots(shop)).toHaveLength(1);
});

test("a guest's order that came after the print outlives the last printed dish", () => {
  const shop = newShop();
  const { kot } = restaurant.sendKotToKitchen(shop, "T5", [line("dal", 200)]);
  restaurant.markBillPrinted(shop, "T5");
  changeRestaurant(shop, (books) => {
    const guests = books.add("kots", { ...kot, id: "kot_qr_9", kotNumber: 9 }, { atEnd: true });
    const part = { id: guests.id, kotNumber: 9, lines: [line("kulfi", 60)] };
    changeSlot(books, addPart(books, books.find("tables", "T5")!, part), {});
  });
  expect(orderOn(shop, "T5")).toEqual(["dal×1"]);
  restaurant.updateActiveTableItem(shop, "T5", 0, { qty: 0 });
  expect(orderOn(shop, "T5")).toEqual(["kulfi×1"]);
  expect(restaurant.settleTableBill(shop, "T5", "CASH")).toMatchObject({ billNumber: "KV-1001", grossTotal: 60 });
});
