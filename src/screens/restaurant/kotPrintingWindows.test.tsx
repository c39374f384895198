import { expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import type { RestaurantKot } from "../../utils/restaurantOmniEngine/index.ts";

vi.mock(import("../../engines/printing/index.ts"), { spy: true });

const shop = "kot_windows";

/** One printer stands behind all windows: they share the spy. */
const openWindow = () =>
  openTestWindow(async () => {
    const printing = await import("../../engines/printing/index.ts");
    const { RestaurantOmniEngine, saveState } = await import("../../utils/restaurantOmniEngine/index.ts");
    const { printArrivingTickets } = await import("./kotPrinting.ts");
    const print = vi.mocked(printing.printReceiptViaPrinter);
    const arrive = (...numbers: number[]) => {
      const state = RestaurantOmniEngine.getState(shop);
      const kots = numbers.map(
        (kotNumber): RestaurantKot => ({
          id: `kot_${kotNumber}`,
          kotNumber,
          tableId: "T7",
          tableLabel: "Table 7",
          orderType: "DINE_IN",
          orderSource: "WAITER",
          items: [],
          createdAt: new Date().toISOString(),
          status: "NEW",
        }),
      );
      saveState(shop, { ...state, kots: [...state.kots, ...kots] }, true, false);
    };
    const serve = (...numbers: number[]) => {
      const state = RestaurantOmniEngine.getState(shop);
      const kots = state.kots.map((kot) =>
        numbers.includes(kot.kotNumber) ? { ...kot, status: "SERVED" as const } : kot,
      );
      saveState(shop, { ...state, kots }, true, false);
    };
    const isServed = (kotNumber: number) =>
      RestaurantOmniEngine.getState(shop).kots.find((kot) => kot.kotNumber === kotNumber)?.status === "SERVED";
    const knows = (kotNumber: number) =>
      RestaurantOmniEngine.getState(shop).kots.some((kot) => kot.kotNumber === kotNumber);
    return { ...printing, print, arrive, serve, isServed, knows, printArrivingTickets };
  });

test("windows share the printer: each ticket once, also when one hears late or closes over its printing", async () => {
  newBrowser();
  const till = await openWindow();
  till.saveThermalPrinterPrefs({ autoPrintKot: true });
  const numbers = () => till.print.mock.calls.map(([slip]) => slip.billNumber);
  till.print.mockResolvedValue({ ok: true, message: "" });
  const closeTill = till.printArrivingTickets(shop);
  till.arrive(1);
  await eventually(() => expect(numbers()).toEqual(["KOT-1"]));
  await till.whenSaved();

  // It was open all the time, but its timers slept.
  const office = await openWindow();
  await eventually(() => expect(office.knows(1)).toBe(true));
  const closeOffice = office.printArrivingTickets(shop);

  till.print.mockReturnValue(new Promise(() => {}));
  till.arrive(2);
  await eventually(() => expect(numbers()).toEqual(["KOT-1", "KOT-2"]));
  closeTill();
  closeOffice();
  // The browser frees what closed windows held.
  vi.stubGlobal("navigator", { locks: { request: (_: string, __: object, work: () => unknown) => work() } });
  till.print.mockResolvedValue({ ok: true, message: "" });
  const next = await openWindow();
  const close = next.printArrivingTickets(shop);
  await eventually(() => expect(numbers()).toEqual(["KOT-1", "KOT-2", "KOT-2 (DOBARA)"]));
  close();
  vi.unstubAllGlobals();
});

test("a ticket that nobody marks as served is printed once, however many come after it", async () => {
  newBrowser();
  const till = await openWindow();
  till.saveThermalPrinterPrefs({ autoPrintKot: true });
  till.print.mockReset().mockResolvedValue({ ok: true, message: "" });
  const ends = [till.printArrivingTickets(shop)];
  till.arrive(1);
  await eventually(() => expect(till.print).toHaveBeenCalledTimes(1));
  await till.whenSaved();
  const office = await openWindow();
  ends.push(office.printArrivingTickets(shop));
  await eventually(() => expect(office.knows(1)).toBe(true));

  const others = Array.from({ length: 300 }, (_, n) => n + 2);
  till.arrive(...others);
  await eventually(() => expect(till.print).toHaveBeenCalledTimes(301));
  till.serve(...others);
  await eventually(() => expect(office.isServed(301)).toBe(true));
  office.arrive(302);
  await eventually(() => expect(till.print.mock.lastCall![0].billNumber).toBe("KOT-302"));
  expect(till.print).toHaveBeenCalledTimes(302);
  for (const end of ends) end();
});
