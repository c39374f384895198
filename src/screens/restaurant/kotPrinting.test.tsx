import { afterEach, expect, test, vi } from "vitest";
import * as printing from "../../engines/printing/index.ts";
import { CLOCK_CORRECTED_EVENT, nowMs, setClock } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { deviceSyncOf, putBooks } from "../../utils/restaurantOmniEngine/books.ts";
import {
  type RestaurantKot,
  RestaurantOmniEngine as restaurant,
  saveState,
} from "../../utils/restaurantOmniEngine/index.ts";
import { offerEverything } from "../../utils/restaurantOmniEngine/serverAnswers.ts";
import { printArrivingTickets, printOwnTicket, reprintTickets } from "./kotPrinting.ts";

vi.mock(import("../../engines/printing/index.ts"), { spy: true });

const shop = "kot_printer";
const line = { dishId: "dal", name: "Dal", portion: "FULL", unitPrice: 180, unitMakingCost: 0, qty: 1 } as const;
const order = (table: string) => restaurant.sendKotToKitchen(shop, table, [{ ...line, isVeg: true }]).kot;

/** As a pull brings it: written by another device. */
function arrive(id: string, createdAt = new Date().toISOString(), more: Partial<RestaurantKot> = {}): void {
  const state = restaurant.getState(shop);
  const kot: RestaurantKot = {
    id,
    kotNumber: 90,
    tableId: "T7",
    tableLabel: "Table 7",
    orderType: "DINE_IN",
    orderSource: "WAITER",
    items: [{ ...line, isVeg: true, itemNote: "Jain" }],
    createdAt,
    status: "NEW",
    ...more,
  };
  saveState(shop, { ...state, kots: [...state.kots, kot] }, true, false);
}

const soon = () => new Promise((resolve) => setTimeout(resolve, 20));
let stop = () => {};
afterEach(() => {
  stop();
  setClock();
});

test("each ticket is printed once: the counter's own when it is sent, the others when they arrive", async () => {
  const own = vi.mocked(printing.printReceipt).mockResolvedValue({ ok: true, message: "" });
  const arrived = vi.mocked(printing.printReceiptViaPrinter).mockResolvedValue({ ok: true, message: "" });
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  order("T1"); // before this counter printed anything
  stop = printArrivingTickets(shop);
  await soon();
  expect(own.mock.calls.length + arrived.mock.calls.length).toBe(0);

  printOwnTicket(shop, order("T2"));
  arrive("from_waiter");
  arrive("last_night", new Date(Date.now() - 9 * 3_600_000).toISOString());
  await soon();
  restaurant.addTable(shop);
  await soon();
  expect(own).toHaveBeenCalledTimes(1);
  expect(arrived).toHaveBeenCalledTimes(1);
  expect(arrived.mock.calls[0]![0]).toMatchObject({ billNumber: "KOT-90", tableLabel: "Table 7" });
  expect(arrived.mock.calls[0]![0].kitchenNote).toContain("Jain");

  // The counter restarts; one more ticket came meanwhile.
  stop();
  arrive("while_closed");
  stop = printArrivingTickets(shop);
  await soon();
  expect(arrived).toHaveBeenCalledTimes(2);
});

test("a counter whose clock runs an hour ahead prints the waiters' tickets all the same", async () => {
  const arrived = vi.mocked(printing.printReceiptViaPrinter).mockResolvedValue({ ok: true, message: "" });
  arrived.mockClear();
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  setClock(() => Date.now() + 3_600_000);
  offerEverything(shop, { serverNow: new Date().toISOString() }, nowMs());
  stop = printArrivingTickets(shop);
  await soon();
  arrive("from_waiter_now");
  await soon();
  expect(arrived).toHaveBeenCalledTimes(1);
});

test("an open counter prints what a phone without a network sends hours later, and says that it is late", async () => {
  const arrived = vi.mocked(printing.printReceiptViaPrinter).mockResolvedValue({ ok: true, message: "" });
  arrived.mockClear();
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  stop = printArrivingTickets(shop);
  await soon();
  const orderedAt = new Date().toISOString();
  const laterMs = 3 * 3_600_000;
  const openedAt = performance.now();
  const clock = vi.spyOn(performance, "now").mockImplementation(() => openedAt + laterMs);
  setClock(() => Date.now() + laterMs);
  arrive("from_waiter_late", orderedAt, { kotNumber: 88 });
  for (const id of ["from_hall", "from_terrace"]) arrive(id, orderedAt, { kotNumber: 89 });
  arrive("fetched_long_ago", orderedAt, { kotNumber: 91, orderType: "PARCEL", isPaid: true });
  await soon();
  clock.mockRestore();
  restaurant.markKotServed(shop, "fetched_long_ago");
  // Two phones gave one number in one minute: the kitchen must not take the second ticket for the first.
  const notes = arrived.mock.calls.map(([{ billNumber, kitchenNote }]) => [billNumber, kitchenNote?.split(" to ")[0]]);
  const both = "Isi number aur time ke 2 KOT hain, sab pehle mile hon";
  expect(notes).toEqual([
    ["KOT-88 (DER SE)", "Isi number aur time ka KOT pehle mila ho"],
    ["KOT-89 (DER SE)", both],
    ["KOT-89 (DER SE)", both],
  ]);
});

test("tickets that find the printer off come out when it is on again, one trying for all; half a ticket does not", async () => {
  const printer = vi.mocked(printing.printReceiptViaPrinter);
  printer.mockReset().mockRejectedValue(new printing.PrintFailure("Printer timeout"));
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  stop = printArrivingTickets(shop);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  const numbers = () => printer.mock.calls.splice(0).map(([{ billNumber }]) => billNumber);
  arrive("no_paper_1");
  arrive("no_paper_2");
  await vi.advanceTimersByTimeAsync(1_000);
  expect(numbers()).toHaveLength(2);
  await vi.advanceTimersByTimeAsync(15_000);
  expect(numbers()).toHaveLength(1);
  printer.mockResolvedValue({ ok: true, message: "" });
  await vi.advanceTimersByTimeAsync(60_000);
  // Somebody may have called it out to the kitchen meanwhile.
  expect(numbers()).toEqual(["KOT-90 (DER SE)", "KOT-90 (DER SE)"]);

  printer.mockRejectedValue(new printing.PrintFailure("The printer hung up", "part"));
  arrive("torn");
  await vi.advanceTimersByTimeAsync(60_000);
  expect(numbers()).toEqual(["KOT-90"]);

  // The counter's own: the print dialog stood in for the printer, and nobody knows what came out of it.
  printer.mockResolvedValue({ ok: true, message: "" });
  vi.mocked(printing.printReceipt).mockResolvedValue({ ok: true, message: "", onPaper: "none" });
  const kot = order("T3");
  const sent = printOwnTicket(shop, kot);
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(await sent).toBe("MISSED");
  expect(numbers()).toEqual([`KOT-${kot.kotNumber} (DER SE)`]);
});

test("a paid ticket that waits for the printer still comes out after the till's clock was set", async () => {
  const printer = vi.mocked(printing.printReceiptViaPrinter);
  printer.mockReset().mockRejectedValue(new printing.PrintFailure("Printer timeout"));
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  stop = printArrivingTickets(shop);
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  arrive("paid_parcel", undefined, { orderType: "PARCEL", isPaid: true });
  await vi.advanceTimersByTimeAsync(100);
  setClock(() => Date.now() + 30 * 3_600_000);
  await vi.advanceTimersByTimeAsync(15_000);
  setClock();
  printer.mockReset().mockResolvedValue({ ok: true, message: "" });
  raiseEvent(CLOCK_CORRECTED_EVENT);
  await vi.advanceTimersByTimeAsync(15_000);
  vi.useRealTimers();
  expect(printer.mock.calls.map(([{ billNumber }]) => billNumber)).toEqual(["KOT-90 (DER SE)"]);
  restaurant.markKotServed(shop, "paid_parcel");
});

test("what changes on a printed ticket comes out once, with old and new; a ticket printed again says so", async () => {
  const arrived = vi.mocked(printing.printReceiptViaPrinter).mockResolvedValue({ ok: true, message: "" });
  const own = vi.mocked(printing.printReceipt).mockResolvedValue({ ok: true, message: "" });
  printing.saveThermalPrinterPrefs({ autoPrintKot: true });
  stop = printArrivingTickets(shop);
  const dishes = [
    { ...line, isVeg: true, qty: 3 },
    { ...line, dishId: "naan", name: "Naan", isVeg: true },
  ];
  const { kot } = restaurant.sendKotToKitchen(shop, "T9", dishes);
  printOwnTicket(shop, kot);
  await soon();
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
  arrived.mockClear();
  own.mockClear();
  const change = async (at: number, qty: number) => {
    restaurant.updateActiveTableItem(shop, "T9", at, { qty });
    await vi.advanceTimersByTimeAsync(1_000);
  };
  await change(0, 2);
  await change(0, 1);
  await vi.advanceTimersByTimeAsync(10_000);
  const slips = () =>
    arrived.mock.calls.map(([{ billNumber, items }]) => [
      billNumber,
      ...items.map((item) => [item.quantity, item.name]),
    ]);
  const number = `KOT-${kot.kotNumber}`;
  expect(slips()).toEqual([[`${number} (BADLAV)`, [2, "CANCEL Dal (FULL), pehle 3, ab 1"]]]);

  expect(reprintTickets(shop, "T9")).toEqual([kot.kotNumber]);
  await vi.advanceTimersByTimeAsync(10);
  expect(own.mock.calls[0]![0]).toMatchObject({ billNumber: `${number} (DOBARA)`, items: [{ quantity: 1 }, {}] });

  await change(1, 0);
  await change(0, 0);
  await vi.advanceTimersByTimeAsync(10_000);
  vi.useRealTimers();
  expect(slips().slice(1)).toEqual([
    [`${number} (BADLAV)`, [1, "CANCEL Dal (FULL), pehle 1, ab 0"], [1, "CANCEL Naan (FULL), pehle 1, ab 0"]],
  ]);
});

const jain = { ...line, isVeg: true, itemNote: "Jain" };
test.each([
  ["nothing changed", [jain], ["1x CANCEL Dal (FULL) Jain, pehle 2, ab 1"]],
  [
    "a dish came to it",
    [jain, { ...jain, name: "Naan", dishId: "naan" }],
    ["1x CANCEL Dal (FULL) Jain, pehle 2, ab 1"],
  ],
  ["both papers are wanted", [{ ...jain, qty: 2 }], []],
])(
  "a ticket that another till has printed, too, is taken back when the line is back: %s",
  async (name, items, takenBack) => {
    const printer = vi.mocked(printing.printReceiptViaPrinter);
    printer.mockReset().mockResolvedValue({ ok: true, message: "" });
    vi.mocked(printing.isLanPrinterChosen).mockReturnValue(true);
    printing.saveThermalPrinterPrefs({ autoPrintKot: true, mode: "WIFI", wifiIp: "192.168.1.50", wifiPort: 9100 });
    stop = printArrivingTickets(shop);
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    arrive(name);
    await vi.advanceTimersByTimeAsync(5 * 60_000 - 1_000);
    expect(printer).toHaveBeenCalledTimes(1);
    const state = restaurant.getState(shop);
    const printedBy = { "192.168.1.50:9100": "another till" };
    const kots = state.kots.map((kot) => (kot.id === name ? { ...kot, items, printedBy } : kot));
    putBooks(shop, { ...state, kots, deviceSync: { ...deviceSyncOf(state), unsent: {} } });
    await vi.advanceTimersByTimeAsync(60_000);
    vi.useRealTimers();
    const changes = printer.mock.calls.slice(1).flatMap(([slip]) => slip.items);
    expect(changes.map((change) => `${change.quantity}x ${change.name}`)).toEqual(takenBack);
    expect(printer).toHaveBeenCalledTimes(1 + takenBack.length);
  },
);
