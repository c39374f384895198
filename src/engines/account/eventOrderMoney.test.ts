import { afterEach, expect, test } from "vitest";
import { nowIso, setClock } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { changeRestaurant } from "../../utils/restaurantOmniEngine/books.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { computeCounterClosingSummary } from "../closing/index.ts";
import { getProfitAndLossStatement } from "../profit/profitAndLoss.ts";
import { buildSalesReport } from "../reports/index.ts";
import { drawerOn } from "./drawer.ts";
import { bookEventOrder } from "./eventOrderMoney.ts";
import { handOverOtherMoney } from "./otherMoney.ts";
import { profitIn } from "./profit.ts";

afterEach(() => setClock());

const here = { actor: { id: "u1", name: "Asha" }, isRestaurant: false };
const party = {
  hostName: "Meena",
  hostPhone: "",
  eventType: "SHAADI" as const,
  eventDate: "2027-01-10",
  menuItems: [{ itemName: "Laddu", quantity: 10, rate: 400, unit: "Kg" }],
};

test("a party's advance lies in the drawer of the counter that took it, until the order is cancelled or deleted", () => {
  const shop = newId("party");
  DukanStoreEngine.joinBooks(shop);
  const cash = () => {
    const { netCashBalance } = DukanStoreEngine.getSummary(shop);
    // The evening closes on what lies there.
    expect(drawerOn(shop, todayKey())).toMatchObject({ opening: 0, closing: netCashBalance });
    return netCashBalance;
  };
  const order = (advanceAmount: number) => RestaurantOmniEngine.createEventOrder(shop, { ...party, advanceAmount });
  // As it comes from another device, which has the money.
  const elsewhere = order(900);
  const first = bookEventOrder(shop, here, () => order(500));
  expect(cash()).toBe(500);
  bookEventOrder(shop, here, () =>
    RestaurantOmniEngine.recordEventPayment(shop, first.id, { amount: 300, mode: "UPI" }),
  );
  const second = bookEventOrder(shop, here, () => order(200));
  expect(cash()).toBe(700);
  bookEventOrder(shop, here, () => RestaurantOmniEngine.updateEventOrder(shop, first.id, { status: "CANCELLED" }));
  expect([cash(), DukanStoreEngine.getSummary(shop).netUpiBalance]).toEqual([200, 0]);
  bookEventOrder(shop, here, () => RestaurantOmniEngine.deleteEventOrder(shop, second.id));
  expect(cash()).toBe(0);
  // Whoever pays it back does so from this drawer.
  bookEventOrder(shop, here, () => RestaurantOmniEngine.updateEventOrder(shop, elsewhere.id, { status: "CANCELLED" }));
  expect(cash()).toBe(-900);
});

test("a party takes back only the sale that these books have", () => {
  const shop = newId("party");
  DukanStoreEngine.joinBooks(shop);
  const sales = () => DukanStoreEngine.getSummary(shop).todaySales;
  const order = () => RestaurantOmniEngine.createEventOrder(shop, { ...party, advanceAmount: 4000 }).id;
  const complete = (id: string) => RestaurantOmniEngine.updateEventOrder(shop, id, { status: "COMPLETED" });
  const [elsewhere, booked] = [order(), order()];
  complete(elsewhere);
  bookEventOrder(shop, here, () => complete(booked));
  expect(sales()).toBe(4000);
  // It was paid before, whichever way.
  expect(computeCounterClosingSummary(shop, todayKey()).bills).toMatchObject([{ paymentMode: "PAID" }]);
  bookEventOrder(shop, here, () => RestaurantOmniEngine.deleteEventOrder(shop, elsewhere));
  expect(sales()).toBe(4000);
  // Another device has made it dearer meanwhile.
  RestaurantOmniEngine.updateEventOrder(shop, booked, { menuItems: [{ ...party.menuItems[0]!, quantity: 11 }] });
  const rest = { amount: 400, mode: "CASH" } as const;
  bookEventOrder(shop, here, () => RestaurantOmniEngine.recordEventPayment(shop, booked, rest));
  expect(sales()).toBe(4400);
  bookEventOrder(shop, here, () => RestaurantOmniEngine.deleteEventOrder(shop, booked));
  expect(sales()).toBe(0);
});

test("a restaurant's till takes back what another one has sold of a party, and sells it anew", () => {
  const shop = newId("party");
  DukanStoreEngine.joinBooks(shop);
  const atTill = { ...here, isRestaurant: true };
  const sales = () => {
    handOverOtherMoney(shop);
    const { sales, refunds, paidAhead } = RestaurantOmniEngine.getSales(shop, todayKey());
    const [startDate, endDate] = [todayKey(), todayKey()];
    const statement = getProfitAndLossStatement({ businessId: shop, preset: "CUSTOM", startDate, endDate });
    // The owner's profit is the whole shop's, whichever till completes a party.
    expect([profitIn(shop, startDate, endDate).sales, statement.grossRevenue]).toEqual([sales, sales]);
    // Of an earlier day it had sold nothing, and no money came with the sale.
    expect([refunds, paidAhead]).toEqual([0, sales]);
    return sales;
  };
  const { id, bookingNumber: text } = RestaurantOmniEngine.createEventOrder(shop, { ...party, advanceAmount: 4000 });
  RestaurantOmniEngine.updateEventOrder(shop, id, { status: "COMPLETED" });
  const sale = { count: 1, sales: 4000, gst: 0, cost: 0, udhaar: 0 };
  const sold = {
    id: "r1",
    createdAt: nowIso(),
    purpose: "SALE",
    label: "Party order",
    text,
    cash: 0,
    upi: 0,
    sale,
  } as const;
  changeRestaurant(shop, (books) => books.put("otherMoney", { ...sold, deviceId: "another till" }));
  expect(sales()).toBe(4000);
  const mark = (status: "IN_PREPARATION" | "COMPLETED") =>
    bookEventOrder(shop, atTill, () => RestaurantOmniEngine.updateEventOrder(shop, id, { status }));
  mark("IN_PREPARATION");
  expect(sales()).toBe(0);
  mark("COMPLETED");
  expect(sales()).toBe(4000);
  // The other till reopens it, so that this one completes it a second time.
  const back = { ...sold, id: "r2", createdAt: nowIso(), sale: { ...sale, count: -1, sales: -4000 } };
  changeRestaurant(shop, (books) => books.put("otherMoney", { ...back, deviceId: "another till" }));
  RestaurantOmniEngine.updateEventOrder(shop, id, { status: "IN_PREPARATION" });
  expect(sales()).toBe(0);
  mark("COMPLETED");
  expect(sales()).toBe(4000);
  expect(profitIn(shop, todayKey(), todayKey()).billCount).toBe(1);
  // The other till makes it cheaper, and this one takes all of it back.
  const cheaper = { ...sold, id: "r3", createdAt: nowIso(), sale: { ...sale, count: 0, sales: -800 } };
  changeRestaurant(shop, (books) => books.put("otherMoney", { ...cheaper, deviceId: "another till" }));
  RestaurantOmniEngine.updateEventOrder(shop, id, { menuItems: [{ ...party.menuItems[0]!, quantity: 8 }] });
  expect(sales()).toBe(3200);
  bookEventOrder(shop, atTill, () => RestaurantOmniEngine.deleteEventOrder(shop, id));
  expect(sales()).toBe(0);
});

test("a party that a later day reopens and completes again is sold once, and that day has what it came to more or less", () => {
  const shop = newId("party");
  const at = (day: string) => setClock(new Date(`${day}T11:00:00`).getTime());
  const figures = (day: string) => {
    const { invoiceCount, todaySales, todayRefunds, ...board } = DukanStoreEngine.getSummary(shop, day);
    const { summary, sold } = buildSalesReport({ businessId: shop, preset: "CUSTOM", startDate: day, endDate: day });
    const { sales, givenBack } = profitIn(shop, day, day);
    expect([summary.invoiceCount, summary.netSales]).toEqual([invoiceCount, todaySales]);
    expect([sales, givenBack]).toEqual([todaySales, todayRefunds]);
    // All of it was paid before.
    expect([board.todayPaidAhead, sold.elsewhere]).toEqual([board.billedSales, sold.amount]);
    return [invoiceCount, todaySales, todayRefunds];
  };
  at("2027-01-30");
  DukanStoreEngine.joinBooks(shop);
  const change = (updates: Parameters<typeof RestaurantOmniEngine.updateEventOrder>[2]) =>
    bookEventOrder(shop, here, () => RestaurantOmniEngine.updateEventOrder(shop, id, updates));
  const { id } = bookEventOrder(shop, here, () =>
    RestaurantOmniEngine.createEventOrder(shop, { ...party, advanceAmount: 4000 }),
  );
  change({ status: "COMPLETED" });
  at("2027-02-01");
  change({ status: "IN_PREPARATION" });
  expect(figures("2027-02-01")).toEqual([0, -4000, 4000]);
  change({ status: "COMPLETED" });
  expect(figures("2027-02-01")).toEqual([0, 0, 0]);
  change({ menuItems: [{ ...party.menuItems[0]!, quantity: 9 }] });
  expect(figures("2027-02-01")).toEqual([0, -400, 400]);
  change({ menuItems: [{ ...party.menuItems[0]!, quantity: 11 }] });
  const rest = { amount: 400, mode: "CASH" } as const;
  bookEventOrder(shop, here, () => RestaurantOmniEngine.recordEventPayment(shop, id, rest));
  expect(figures("2027-02-01")).toEqual([0, 400, 0]);
  expect(figures("2027-01-30")).toEqual([1, 4000, 0]);
});

test("two windows at the same moment take a party's money, sell it and give it back once", async () => {
  newBrowser();
  const shop = "party_at_two_windows";
  const openWindow = () =>
    openTestWindow(async () => ({
      ...(await import("./money.ts")),
      ...(await import("./eventOrderMoney.ts")),
      ...(await import("../../utils/restaurantOmniEngine/index.ts")),
      counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
    }));
  const windows = [await openWindow(), await openWindow()] as const;
  windows[0].counter.joinBooks(shop);
  const book = (
    { RestaurantOmniEngine: engine, bookEventOrderInTurn }: (typeof windows)[0],
    id: string,
    status: string,
  ) => bookEventOrderInTurn(shop, here, () => engine.updateEventOrder(shop, id, { status: status as "COMPLETED" }));
  const both = <Answer>(act: (window: (typeof windows)[0]) => Promise<Answer>) => Promise.all(windows.map(act));
  const figures = async () => {
    const { netCashBalance, todaySales } = (await openWindow()).counter.getSummary(shop);
    return [netCashBalance, todaySales];
  };

  const shown = await windows[0].bookEventOrderInTurn(shop, here, () =>
    windows[0].RestaurantOmniEngine.createEventOrder(shop, { ...party, advanceAmount: 1000 }),
  );
  const answers = await both(({ receiveEventPayment }) =>
    receiveEventPayment(shop, here, shown, { amount: 3000, mode: "CASH" }),
  );
  expect(answers.filter(({ success }) => success)).toHaveLength(1);
  await both((window) => book(window, shown.id, "COMPLETED"));
  expect(await figures()).toEqual([4000, 4000]);
  await both((window) => book(window, shown.id, "CANCELLED"));
  expect(await figures()).toEqual([0, 0]);
});
