import { expect, it } from "vitest";
import { type EventOrder, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { bookingMessage, bookingSheet } from "./bookingSlip.ts";
import {
  advanceOf,
  type EventFields,
  eventOfFields,
  eventTotal,
  fieldsOfEvent,
  lineTotal,
  newEventFields,
  newEventLine,
  type TypedEvent,
  withDish,
} from "./eventFields.ts";
import { eventTotals, findEvents } from "./eventRules.ts";

const shop = "event_shop";
const today = "2026-12-26";
const line = (itemName: string, quantity: string, rate: string) => ({ ...newEventLine(), itemName, quantity, rate });

function book(typed: Partial<EventFields>): EventOrder {
  const fields = { ...newEventFields(today), hostName: "Sharma", venueAddress: "Lawn", ...typed };
  return RestaurantOmniEngine.createEventOrder(shop, {
    ...(eventOfFields(fields) as TypedEvent),
    ...advanceOf(fields),
  });
}

it("agrees with the sums worked out by hand, from the form to the last instalment", () => {
  const lines = [
    line("Paneer", "250", "120"), // 30,000
    line("Chaat", "2.5", "120"), // 300
    line("Roti", "3", "33"), // 99
    line("Paan", "0.5", "15"), // 7.50 becomes 8
  ];
  expect(lines.map(lineTotal)).toEqual([30_000, 300, 99, 8]);
  expect(eventTotal(lines)).toBe(30_407);

  const booked = book({ lines, advance: "10000", hostPhone: "98260 41200" });
  expect(booked).toMatchObject({ totalAmount: 30_407, advancePaid: 10_000, remainingBalance: 20_407 });
  const pay = (amount: number) => RestaurantOmniEngine.recordEventPayment(shop, booked.id, { amount, mode: "UPI" })!;
  expect(pay(15_000)).toMatchObject({ totalPaid: 25_000, remainingBalance: 5_407 });
  expect(pay(5_407)).toMatchObject({ totalPaid: 30_407, remainingBalance: 0 });
  const serial = booked.bookingNumber.slice(4);
  const paid = RestaurantOmniEngine.getEventOrders(shop)[0]!;
  expect(paid.payments.map(({ receiptNumber, remainingAfter }) => [receiptNumber, remainingAfter])).toEqual([
    [`EVR-${serial}-1`, 20_407],
    [`EVR-${serial}-2`, 5_407],
    [`EVR-${serial}-3`, 0],
  ]);

  const cancelled = book({ lines: [line("Thali", "10", "100")], eventDate: "2026-12-25", advance: "200" });
  RestaurantOmniEngine.updateEventOrder(shop, cancelled.id, { status: "CANCELLED" });
  book({ lines: [line("Samosa", "100", "12")], eventDate: "2026-12-25", advance: "200" });
  const orders = RestaurantOmniEngine.getEventOrders(shop);
  expect(eventTotals(orders, today)).toEqual({ count: 2, upcoming: 1, billed: 31_607, paid: 30_607, due: 1_000 });
  const found = (...[filter, search = ""]: [Parameters<typeof findEvents>[1], string?]) =>
    findEvents(orders, filter, search, today).map(({ totalAmount }) => totalAmount);
  expect(found("ALL")).toHaveLength(3);
  expect(found("UPCOMING")).toEqual([30_407]);
  expect(found("DUE")).toEqual([1_200]);
  expect(found("ALL", " SAMO ")).toEqual([1_200]);
});

it("refuses a bill that would be booked otherwise than it was shown", () => {
  const refusal = (...lines: ReturnType<typeof line>[]) => eventOfFields({ ...newEventFields(today), lines });
  expect(refusal(line("  ", "50", ""))).toBe("Add at least one dish/item in Event Menu (Kya-Kya Banaya).");
  expect(refusal(line("Dal", "50", "80"), line("", "50", "80"))).toBe("Har rate ke saath dish ka naam likhein.");
  expect(refusal(line("Dal", "50", "80"), line("", "50", ""))).toMatchObject({ menuItems: [{ itemName: "Dal" }] });
});

it("puts a tapped dish into the first free line", () => {
  const dish = { name: "Dal", fullPrice: 180 };
  const once = withDish([line("Roti", "1", "10"), newEventLine()], dish);
  expect(once.map(({ itemName, rate }) => [itemName, rate])).toEqual([
    ["Roti", "10"],
    ["Dal", "180"],
  ]);
  expect(withDish(once, dish)).toHaveLength(3);
});

it("writes slips on which a host's name stays a name", () => {
  const order = book({ hostName: "<img onerror=alert(1)>", notes: "", lines: [line("Dal & Roti", "50", "80")] });
  const sheet = bookingSheet(order, { name: "Swad", phone: "" }).html;
  expect(sheet).toContain("&lt;img onerror=alert(1)&gt; (N/A)");
  expect(sheet).toContain("1. Dal &amp; Roti");
  expect(sheet).toContain("No payments recorded yet.");
  expect(sheet).not.toMatch(/Notes:|Est\. Guests|undefined|<img/);
  expect(bookingMessage({ ...order, hostName: "Verma" }, "Swad").split("\n")).toEqual([
    "*SWAD — EVENT BOOKING SLIP*",
    `Booking #: *${order.bookingNumber}* (Shaadi / Wedding)`,
    "Host: *Verma*",
    "Date & Time: *26 Dec 2026 at 07:30 PM*",
    "Venue: Lawn",
    "",
    "*Event Menu (Kya-Kya Banaya):*",
    "• Dal & Roti: 50 Plates @ ₹80 = ₹4,000",
    "",
    "*Total Event Bill:* ₹4,000",
    "*Advance / Paid:* ₹0",
    "*Remaining Balance Due:* ₹4,000",
    "",
    "Thank you for booking with Swad!",
  ]);
  const calledOff = bookingMessage({ ...order, status: "CANCELLED" }, "Swad");
  expect(calledOff).toContain("(Shaadi / Wedding · CANCELLED)");
  expect(calledOff).toContain("*Remaining Balance Due:* ₹0");
  expect(fieldsOfEvent(order, today).lines).toMatchObject([{ itemName: "Dal & Roti", quantity: "50", rate: "80" }]);
});
