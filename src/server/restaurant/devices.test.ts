/** Cashier, waiters and owner on one restaurant's books, over a network that can't be trusted. */
import { afterAll, afterEach, beforeAll, expect, test, vi } from "vitest";
import { startPostgres } from "../../db/testPostgres.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { listOf } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { addLine } from "../../utils/restaurantOmniEngine/lines.ts";
import { isBillCountedInTotals } from "../../utils/restaurantOmniEngine/merge/khata.ts";
import { recordLists, rulesOf } from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import type { NewEventOrder } from "../../utils/restaurantOmniEngine/payloads.ts";
import { linesAfterPrint } from "../../utils/restaurantOmniEngine/slots.ts";
import { wantedOn } from "../../utils/restaurantOmniEngine/ticketLines.ts";
import type {
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
} from "../../utils/restaurantOmniEngine/types.ts";
import { type Device, type Dice, diceOf, goodNetwork, openRestaurant, shop } from "./testDevices.ts";

type Restaurant = Awaited<ReturnType<typeof openRestaurant>>;

/** Every kind of store the server can keep the books in; the random histories take turns on them. */
const stores = ["files", "embedded database", "database server"] as const;
let postgres: Awaited<ReturnType<typeof startPostgres>>;
beforeAll(async () => {
  postgres = await startPostgres();
});
afterAll(() => postgres.stop());
const addressOf = (store: (typeof stores)[number]): string =>
  store === "files" ? "" : store === "embedded database" ? "pglite:" : postgres.url;

let restaurant: Restaurant | undefined;
afterEach(async () => {
  await restaurant?.close();
  restaurant = undefined;
});

const firstSeed = Number(process.env.SEED) || Date.now() % 1_000_000;
const seeds = Array.from({ length: Number(process.env.SEEDS) || 8 }, (_, at) => firstSeed + at);

const hour = 3_600_000;

const dishes = { naan: 40, dal: 200, kulfi: 60, lassi: 80 } as const;
const line = (dishId: keyof typeof dishes, qty = 1): TableOrderItem => ({
  dishId,
  name: dishId,
  portion: "FULL",
  unitPrice: dishes[dishId],
  unitMakingCost: 10,
  qty,
  isVeg: true,
});

/** Written down empty on one side, left out on the other. */
const isEmptyNote = (field: string, part: unknown): boolean =>
  ["changedAt", "staffPayrollState", "rawMaterialState", "lateChanges", "otherMoney"].includes(field) &&
  Object.values(part as object).every((value) => Array.isArray(value) && value.length === 0);

/** The books as people read them: no marks of the device, no order of arrival. */
function read(state: RestaurantOmniState | undefined): unknown {
  const { deviceSync: _, businessId: __, ...books } = JSON.parse(JSON.stringify(state ?? {}));
  const sorted = (value: unknown): unknown => {
    if (Array.isArray(value)) {
      const parts = value.map(sorted) as { id?: string }[];
      return parts.every((part) => part?.id) ? parts.sort((a, b) => (a.id! < b.id! ? -1 : 1)) : parts;
    }
    if (!value || typeof value !== "object") return value;
    return Object.fromEntries(
      Object.entries(value)
        .filter(([field, part]) => part !== null && field !== "isToday" && !isEmptyNote(field, part))
        .sort(([a], [b]) => (a < b ? -1 : 1))
        .map(([field, part]) => [field, sorted(part)]),
    );
  };
  // What a till picks for a parcel is its own until it is sent or paid.
  const parcelsAside = (slot: RestaurantTableSlot) =>
    slot.slotType === "TABLE" ? slot : { id: slot.id, activeItems: slot.activeItems, freedAt: slot.freedAt };
  return sorted({ ...books, tables: books.tables?.map(parcelsAside) });
}

async function calmDown({ devices, network, pass }: Restaurant): Promise<void> {
  Object.assign(network, goodNetwork);
  for (const device of devices.values()) device.isOffline = false;
  await pass(61_000);
  // The played time may run ahead of a busy machine's disk.
  const isSending = () =>
    [...devices.values()].some(({ engine }) => Object.keys(engine.getState(shop).deviceSync?.unsent ?? {}).length > 0);
  for (let round = 0; round < 3 || (round < 30 && isSending()); round++) {
    for (const device of new Set(devices.values())) void device.engine.pullFromServer(shop);
    await pass(1_000);
  }
}

const guests = [
  { customerName: "Ramesh", customerPhone: "9000000001" },
  { customerName: "Ramesh", customerPhone: "9000000002" },
  { customerName: "Asha", customerPhone: "9000000003" },
];

/** Everything that people do with the books, at random. */
function deeds({ engine, counter, modules }: Device, dice: Dice): (() => unknown)[] {
  const books = () => engine.getState(shop);
  const table = () => dice.pick(["T1", "T2", "T3", "PARCEL"])!;
  const order = () => [line(dice.pick(Object.keys(dishes) as (keyof typeof dishes)[])!, 1 + dice.upTo(2))];
  const bill = () => dice.pick(books().bills.slice(0, 8))?.id ?? "none";
  const guest = () => dice.pick(guests)!;
  const mode = () => dice.pick(["CASH", "UPI", "UDHAAR"] as const)!;
  return [
    () => engine.sendKotToKitchen(shop, table(), order()),
    () => engine.sendKotToKitchen(shop, table(), order()),
    () => engine.saveTableHeldOrder(shop, table(), { draftItems: order() }),
    () => engine.updateActiveTableItem(shop, table(), 0, { qty: dice.upTo(3) }),
    () => engine.updateActiveTableItem(shop, table(), 0, { unitPrice: 0 }),
    () => engine.markBillPrinted(shop, table()),
    () => engine.settleTableBill(shop, table(), mode(), guest()),
    () => engine.settleTableBill(shop, table(), mode(), guest()),
    () => {
      const id = table();
      const running = engine.getTables(shop).find((slot) => slot.id === id)?.activeItems ?? [];
      return engine.settleTableSplitBill(shop, id, running.slice(0, 1), mode(), guest());
    },
    () => engine.reserveTable(shop, table(), { guestName: "Asha", timeSlot: "8 PM" }),
    () => engine.releaseTableBooking(shop, table()),
    () => engine.syncTableDraftOccupancy(shop, table(), dice.roll() < 0.5),
    () => engine.saveTableHeldOrder(shop, table(), { draftItems: [] }),
    () => engine.assignTableWaiter(shop, table(), dice.pick(["Ravi", "Suresh"])!),
    () => engine.updateTableZone(shop, table(), dice.pick(["Garden", "Hall"])!),
    () => engine.bumpKotReady(shop, dice.pick(engine.getActiveKots(shop))?.id ?? "none"),
    () => engine.markKotServed(shop, dice.pick(engine.getActiveKots(shop))?.id ?? "none"),
    () => engine.updateBill(shop, bill(), { paymentMode: mode(), ...guest() }),
    () => engine.updateBill(shop, bill(), { offerLabel: "Festival" }),
    () => engine.updateBill(shop, bill(), { items: order() }),
    () => engine.rejectBill(shop, bill(), "Duplicate"),
    () => engine.approveBill(shop, bill()),
    () => engine.softDeleteBill(shop, bill()),
    () => counter.restoreFromRecycleBin(dice.pick(counter.getRecycleBin(shop))?.id ?? "none", shop),
    () => engine.recordKhataPayment(shop, dice.pick(books().khataCustomers)?.id ?? "none", 1 + dice.upTo(300)),
    () =>
      engine.addKhataCustomer(shop, {
        name: "Diner",
        phone: guest().customerPhone,
        accountTag: "x",
        initialUdhaar: 50,
      }),
    () =>
      engine.updateKhataCustomer(shop, dice.pick(books().khataCustomers)?.id ?? "none", {
        totalUdhaar: dice.upTo(500),
      }),
    () => engine.softDeleteKhataAccount(shop, dice.pick(books().khataCustomers)?.id ?? "none"),
    () =>
      engine.addKitchenExpense(shop, {
        category: "SABZI_DAIRY",
        categoryLabel: "Sabzi",
        amount: dice.upTo(90),
        note: "",
      }),
    () =>
      engine.updateKitchenExpense(shop, dice.pick(books().kitchenExpenses)?.id ?? "none", { amount: dice.upTo(90) }),
    () => engine.softDeleteKitchenExpense(shop, dice.pick(books().kitchenExpenses)?.id ?? "none"),
    () => engine.addGallaMoneyIn(shop, { amount: 1 + dice.upTo(900), reason: "" }),
    () => engine.deleteGallaMoneyIn(shop, dice.pick(books().gallaMoneyInEntries)?.id ?? "no money"),
    () =>
      engine.createEventOrder(shop, {
        hostName: "Host",
        hostPhone: "",
        eventType: "SHAADI",
        eventDate: "2027-01-10",
        menuItems: [{ itemName: "Thali", quantity: 50, rate: 180 }],
        advanceAmount: 100,
      }),
    () => engine.recordEventPayment(shop, dice.pick(books().eventOrders)?.id ?? "none", { amount: 1 + dice.upTo(900) }),
    () => engine.deleteEventOrder(shop, dice.pick(books().eventOrders)?.id ?? "no order"),
    () => engine.addDish(shop, { name: `Dish ${dice.upTo(99)}`, fullPrice: 100, category: "Starters" }),
    () => engine.updateDish(shop, dice.pick(books().menu)?.id ?? "none", { fullPrice: dice.upTo(500) }),
    () => engine.toggleDishAvailability(shop, dice.pick(books().menu)?.id ?? "none"),
    () => engine.softDeleteMenuDish(shop, dice.pick(books().menu)?.id ?? "none"),
    () => engine.reorderMenuDishes(shop, [dice.pick(books().menu)?.id ?? "none"]),
    () => engine.addCategory(shop, `Kind ${dice.upTo(9)}`),
    () => engine.deleteCategory(shop, dice.pick(engine.getCategories(shop)) ?? ""),
    () => engine.moveDishToCategory(shop, dice.pick(books().menu)?.id ?? "none", `Kind ${dice.upTo(9)}`),
    () => engine.setAdminSecurityPin(shop, String(1000 + dice.upTo(99))),
    () => engine.syncStaffPayrollState(shop, { payments: [{ id: `pay${dice.upTo(3)}`, amount: dice.upTo(90) }] }),
    // The owner's settings offer it, and open only when the server was heard.
    () =>
      modules().knowsTime(shop) &&
      dice.roll() < 0.2 &&
      engine.resetRestaurantTestData(shop, { keepMenu: dice.roll() < 0.5, clearBills: dice.roll() < 0.5 }),
    () => engine.syncRestaurantMeta(shop, { address: `Lane ${dice.upTo(9)}` }),
    () => engine.syncRestaurantMeta(shop, { tagline: `Since ${dice.upTo(9)}`, slug: "annapurna" }),
  ];
}

/** What an older counter does to the document by hand. */
const oldDeeds = (dice: Dice): ((state: RestaurantOmniState) => void)[] => [
  ({ khataCustomers }) => {
    const account = dice.pick(khataCustomers);
    if (!account?.totalUdhaar) return;
    const at = new Date().toISOString();
    const recovery = { id: `rec_${Date.now()}_old`, dateIso: at, amount: 1, mode: "CASH", remainingAfter: 0 };
    account.recoveryHistory = [recovery, ...(account.recoveryHistory ?? [])];
    account.totalPaid += 1;
    account.totalUdhaar -= 1;
  },
  ({ tables }) => {
    const slot = dice.pick(tables.filter((table) => table.activeItems.length > 0));
    if (slot) slot.activeItems[0]!.qty += 1;
  },
  ({ tables }) => {
    const slot = dice.pick(tables)!;
    Object.assign(slot, { customerName: "Old", label: `${slot.id} old` });
  },
  (state) => {
    state.menu.pop();
    state.restaurantMeta = { ...state.restaurantMeta, footerNote: `Thanks ${dice.upTo(9)}` };
  },
  ({ bills }) => {
    const bill = dice.pick(bills);
    if (bill) bill.offerLabel = `Old ${dice.upTo(9)}`;
  },
];

test.each(seeds.map((seed) => [seed, stores[seed % stores.length]!] as const))(
  "whatever happens, every device and the server end with the same books (SEED=%i, %s)",
  async (seed, store) => {
    const dice = diceOf(seed);
    restaurant = await openRestaurant(dice, addressOf(store));
    const { network, pass } = restaurant;
    const cashier = await restaurant.openDevice("cashier");
    const waiter = await restaurant.openDevice("waiter", 7 * 60_000);
    const owner = await restaurant.openDevice("owner", -26 * 3_600_000);
    const devices = [cashier, waiter, owner];
    Object.assign(network, { lostRequests: 0.1, lostAnswers: 0.1, refusals: 0.1, slowestMs: 4_000 });

    for (let step = 0; step < 150; step++) {
      const device = dice.pick(devices)!;
      if (dice.roll() < 0.02) await device.restart();
      if (dice.roll() < 0.01) device.clock.aheadMs = dice.pick([0, 24, -400 * 24])! * hour;
      if (dice.roll() < 0.01) await restaurant.restartServer();
      if (dice.roll() < 0.04) device.isOffline = !device.isOffline;
      try {
        dice.pick(deeds(device, dice))!();
      } catch (error) {
        // A refusal that the screen would show: an empty table, a busy one.
        if (!(error instanceof Error) || error instanceof TypeError || error instanceof RangeError) throw error;
      }
      if (dice.roll() < 0.05) await restaurant.actAsOldCounter(dice.pick(oldDeeds(dice))!);
      if (dice.roll() < 0.5) void dice.pick(devices)!.engine.pullFromServer(shop);
      if (dice.roll() < 0.6) await pass(dice.upTo(3_000));
    }
    await calmDown(restaurant);

    expect(restaurant.failures).toEqual([]);
    const server = (await restaurant.serverState())!;
    for (const device of devices) {
      expect(read(device.engine.getState(shop)), device.name).toEqual(read(server));
      expect(device.engine.getState(shop).deviceSync!.unsent, `what ${device.name} still sends`).toEqual({});
      // What somebody has paid ahead waits there until he buys on credit, also where another one has his mobile.
      const { mirrored = {} } = device.engine.getState(shop).deviceSync!;
      expect(duesOf(device.counter.getState(shop).customers), `${device.name}'s counter khata`).toEqual(
        duesOf(server.khataCustomers.filter(({ id }) => !mirrored[id]?.isWaiting)),
      );
    }
    expect(new Set(server.bills.map((bill) => bill.id)).size).toBe(server.bills.length);
    const bookings = server.eventOrders.map(({ bookingNumber }) => bookingNumber);
    expect(new Set(bookings).size, "numbers of parties").toBe(bookings.length);
    // A reset of the khata leaves bills whose credit nobody owes any more.
    for (const account of server.clearedLists ? [] : server.khataCustomers) {
      expect(account.totalUdhaar - (account.advance ?? 0), account.name).toBe(historyOf(server, account.id));
    }
  },
);

/** What each mobile number owes; two tills may have opened an account for the same diner. */
function duesOf(accounts: readonly { phone: string; totalUdhaar: number; advance?: number }[]) {
  const dues = new Map<string, number>();
  for (const { phone, totalUdhaar, advance = 0 } of accounts) {
    dues.set(phone, (dues.get(phone) ?? 0) + totalUdhaar - advance);
  }
  return Object.fromEntries([...dues].filter(([, due]) => due > 0).sort());
}

/** What the bills that count, the repayments and the corrections by hand come to. */
function historyOf({ bills, khataEntries = [] }: RestaurantOmniState, accountId: string): number {
  const credit = bills
    .filter((bill) => bill.khataCustomerId === accountId && bill.approvalStatus === "APPROVED")
    .reduce((sum, bill) => sum + (bill.udhaarAmount ?? 0), 0);
  const others = khataEntries.filter((entry) => entry.accountId === accountId && entry.kind !== "BILL");
  return others.reduce((sum, entry) => sum + entry.due, credit);
}

/** Time has to pass for the answer to arrive. */
async function hear(device: Device): Promise<void> {
  void device.engine.pullFromServer(shop);
  await restaurant?.pass(1_000);
}

test("a table booked at the counter stays booked when a waiter without a network taps a dish there by mistake", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const [cashier, waiter] = [await restaurant.openDevice("cashier"), await restaurant.openDevice("waiter")];
  await hear(waiter);
  waiter.isOffline = true;
  cashier.engine.reserveTable(shop, "T3", { guestName: "Verma", timeSlot: "8 PM" });
  await restaurant.pass(2_000);
  for (const isPicking of [true, false]) waiter.engine.syncTableDraftOccupancy(shop, "T3", isPicking);
  waiter.isOffline = false;
  await calmDown(restaurant);
  expect((await restaurant.serverState())!.tables[2]).toMatchObject({ status: "BOOKED", bookedGuestName: "Verma" });
});

test("bills that a till without a network has voided or deleted stay so when somebody changes them who has not heard of that", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const [till, office] = [await restaurant.openDevice("till"), await restaurant.openDevice("office")];
  const [voided, deleted] = ["T2", "T3"].map((table) => {
    till.engine.sendKotToKitchen(shop, table, [line("naan")]);
    return till.engine.settleTableBill(shop, table, "UPI").id;
  }) as [string, string];
  await calmDown(restaurant);
  vi.setSystemTime(Date.now() + 24 * hour);
  await calmDown(restaurant);
  till.isOffline = true;
  till.engine.rejectBill(shop, voided, "Money given back");
  till.engine.softDeleteBill(shop, deleted);
  await restaurant.pass(2_000);
  for (const id of [voided, deleted]) office.engine.updateBill(shop, id, { paymentMode: "CASH" });
  till.isOffline = false;
  await calmDown(restaurant);
  /** The day before keeps what it sold. */
  const salesAt = ({ engine }: Device) => [
    engine.getBills(shop)[0]!.approvalStatus,
    ...["2026-12-30", "2026-12-31"].map((day) => engine.getFigures(shop, day, day).bills.sales),
  ];
  expect([till, office].map(salesAt)).toEqual(Array(2).fill(["REJECTED", 80, -80]));

  office.engine.approveBill(shop, voided);
  await calmDown(restaurant);
  expect([till, office].map(salesAt)).toEqual(Array(2).fill(["APPROVED", 80, -40]));
});

test("a day on which a bill was voided keeps what it showed when a till without a network corrects the bill a day later", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const [till, office] = [await restaurant.openDevice("till"), await restaurant.openDevice("office")];
  till.engine.setAdminSecurityPin(shop, "2580");
  till.engine.sendKotToKitchen(shop, "T2", [line("naan")]);
  const { id } = till.engine.settleTableBill(shop, "T2", "CASH");
  till.engine.clearGallaWithPin(shop, "2580");
  await calmDown(restaurant);
  office.isOffline = true;
  vi.setSystemTime(Date.now() + 24 * hour);
  till.engine.rejectBill(shop, id, "Money given back");
  await restaurant.pass(2_000);
  vi.setSystemTime(Date.now() + 24 * hour);
  office.engine.updateBill(shop, id, { items: [{ ...line("naan"), unitPrice: 100 }] });
  await calmDown(restaurant);
  for (const { engine } of [till, office]) {
    const days = ["2026-12-30", "2026-12-31", "2027-01-01"];
    expect(days.map((day) => engine.getFigures(shop, day, day).bills.sales)).toEqual([40, -40, 0]);
    expect(engine.getCarriedGallaBalance(shop).carriedGallaCash).toBe(-40);
  }
});

test("a new device takes over the menu, sends nothing of its own, and rings only for open orders", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const { network, pass, orderAsGuest } = restaurant;
  const cashier = await restaurant.openDevice("cashier");
  const dish = cashier.engine.addDish(shop, { name: "Kulfi", fullPrice: 60, imageUrl: photo });
  await pass(2_000);
  for (const tableId of ["T1", "T2"]) await orderAsGuest(tableId, [{ dishId: dish.id, qty: 1 }]);
  await hear(cashier);
  for (const kot of cashier.engine.getActiveKots(shop).slice(0, 1)) cashier.engine.markKotServed(shop, kot.id);
  await pass(2_000);

  const rung: string[] = [];
  window.addEventListener("quenvo:qr-order-alert", (event) => rung.push((event as CustomEvent).detail.kot.tableId));
  network.refusals = 1;
  const tablet = await restaurant.openDevice("tablet");
  tablet.engine.saveTableHeldOrder(shop, "T3", { draftItems: [line("naan")] });
  await pass(5_000);
  network.refusals = 0;
  await hear(tablet);
  await pass(5_000);
  expect(rung).toEqual(["T2"]);
  expect(tablet.engine.getMenu(shop)).toMatchObject([{ name: "Kulfi", imageUrl: photo }]);
  expect(await restaurant.serverState()).toMatchObject({ menu: [{ imageUrl: photo }] });
  expect((await restaurant.serverState())!.tables[2]!.heldDraftItems).toHaveLength(1);
});

test.each(stores)(
  "a new device works with this month's books at once and has all months soon after (%s)",
  async (store) => {
    restaurant = await openRestaurant(diceOf(1), addressOf(store));
    const cashier = await restaurant.openDevice("cashier");
    cashier.engine.addDish(shop, { name: "Kulfi", fullPrice: 60, imageUrl: photo });
    cashier.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
    const { billNumber } = cashier.engine.settleTableBill(shop, "T1", "CASH");
    await restaurant.pass(2_000);
    const dates = ["2026-11-20", "2026-08-02", "2026-08-01", "2024-03-05"];
    await restaurant.actAsOldCounter((state) => {
      const [bill] = state.bills;
      state.bills.push(
        ...dates.map((day) => ({ ...bill!, id: day, billNumber: day, createdAt: `${day}T09:00:00.000Z` })),
      );
      state.otherMoney = dates.map((day) => ({
        id: `quick ${day}`,
        createdAt: `${day}T09:00:00.000Z`,
        purpose: "COLLECTION",
        text: "",
        cash: 50,
        upi: 0,
      }));
    });

    const tablet = await restaurant.openDevice("tablet");
    const numbers = () => tablet.engine.getBills(shop).map((bill) => bill.billNumber);
    void tablet.engine.pullFromServer(shop);
    for (let turn = 0; turn < 20 && numbers().length === 0; turn++) await restaurant.pass(10);
    expect(numbers()).toEqual([billNumber]);
    expect(tablet.engine.getState(shop).otherMoney ?? []).toEqual([]);
    expect(tablet.engine.getMenu(shop)).toMatchObject([{ name: "Kulfi" }]);
    tablet.engine.sendKotToKitchen(shop, "T2", [line("dal")]);
    await restaurant.pass(3_000);
    expect(numbers()).toEqual([billNumber, ...dates]);
    expect(tablet.engine.getMenu(shop)).toMatchObject([{ imageUrl: photo }]);
    await calmDown(restaurant);
    expect(read(tablet.engine.getState(shop))).toEqual(read(await restaurant.serverState()));
  },
);

test("a new phone clears no drawer of quick bills before it has all months that may lie in it", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const counter = await restaurant.openDevice("counter");
  counter.engine.getReadyToBill(shop);
  counter.engine.setAdminSecurityPin(shop, "2580");
  await restaurant.pass(2_000);
  await restaurant.actAsOldCounter((state) => {
    state.otherMoney = ["2026-11-20", "2026-12-29"].map((day) => {
      return { id: day, createdAt: `${day}T09:00:00.000Z`, purpose: "SALE", text: "", cash: 50, upi: 0 };
    });
  });
  const phone = await restaurant.openDevice("phone");
  const clear = () => phone.engine.clearGallaWithPin(shop, "2580").clearedAmount;
  void phone.engine.pullFromServer(shop);
  for (let turn = 0; turn < 20 && !phone.engine.getState(shop).otherMoney; turn++) await restaurant.pass(10);
  expect(clear).toThrow("Older months are still arriving");
  await restaurant.pass(3_000);
  expect(clear()).toBe(100);
});

test("a party's number belongs to one order, also when two devices book at once", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const devices = [await restaurant.openDevice("counter"), await restaurant.openDevice("phone")];
  for (const device of devices) await hear(device);
  const party = { hostPhone: "", eventType: "SHAADI", eventDate: "2027-01-10" } as const;
  const menuItems = [{ itemName: "Laddu", quantity: 5, rate: 400 }];
  const book = ({ engine, name }: Device) =>
    engine.createEventOrder(shop, { ...party, menuItems, hostName: name, advanceAmount: 100 }).bookingNumber;
  const toasts: string[] = [];
  window.addEventListener("quenvo:toast", (event) => toasts.push(String((event as CustomEvent).detail)));
  for (const device of devices) {
    expect(book(device)).toBe("EVT-201");
    await restaurant.pass(1);
  }
  await calmDown(restaurant);
  for (const { engine } of devices) {
    const numbers = engine.getEventOrders(shop).map(({ hostName, bookingNumber, payments }) => {
      return [hostName, bookingNumber, payments[0]?.receiptNumber];
    });
    expect(numbers.sort()).toEqual([
      ["counter", "EVT-201", "EVR-201-1"],
      ["phone", "EVT-202", "EVR-202-1"],
    ]);
  }
  expect(toasts).toEqual([expect.stringMatching(/^EVT-201 was .* phone is now EVT-202/)]);
  expect(book(devices[1]!)).toBe("EVT-203");
  // A device that still waits for its turn would keep those of the next test waiting.
  await calmDown(restaurant);
});

test("a bill's number stands on one bill, however long its till is without a network", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const counter = await restaurant.openDevice("counter");
  counter.engine.getReadyToBill(shop);
  counter.engine.addDish(shop, { name: "Dal", fullPrice: 200 });
  await restaurant.pass(2_000);
  const garden = await restaurant.openDevice("garden");
  // Nobody has billed on it yet, so that it has no numbers of its own.
  const phone = await restaurant.openDevice("phone");
  for (const device of [garden, phone]) await hear(device);
  garden.engine.getReadyToBill(shop);
  await restaurant.pass(2_000);
  const devices = [counter, garden, phone];
  const sell = ({ engine }: Device, table: string) => {
    engine.sendKotToKitchen(shop, table, [line("dal")]);
    return engine.settleTableBill(shop, table, "CASH").billNumber;
  };
  const numbers = [sell(counter, "T1")];
  await restaurant.pass(2_000);
  // The network goes before a new one has heard of the others.
  devices.push(await restaurant.openDevice("kiosk"));
  for (const device of devices) device.isOffline = true;
  for (const device of devices) await hear(device);
  for (const [at, device] of devices.entries()) {
    for (let bill = 0; bill < 6; bill++) numbers.push(sell(device, `T${at + 1}`));
  }
  await calmDown(restaurant);
  for (const [at, device] of devices.entries()) {
    numbers.push(sell(device, `T${at + 1}`));
    expect(numbers.at(-1)).toMatch(/^KV-\d+$/);
    await restaurant.pass(2_000);
  }
  expect(numbers[0]).toBe("KV-1001");
  expect(new Set(numbers).size, numbers.join()).toBe(numbers.length);
  // What the law lets a tax invoice be called.
  for (const number of numbers) expect(number).toMatch(/^[A-Z\d/-]{1,16}$/);
  await calmDown(restaurant);
});

test("a till whose disk was put back as it once was gives no number again", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  till.engine.getReadyToBill(shop);
  till.engine.addDish(shop, { name: "Dal", fullPrice: 200 });
  await restaurant.pass(2_000);
  const numbers: string[] = [];
  const sell = async (bills: number) => {
    for (let bill = 0; bill < bills; bill++) {
      till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
      numbers.push(till.engine.settleTableBill(shop, "T1", "CASH").billNumber);
      await restaurant!.pass(2_000);
    }
  };
  await sell(2);
  const disk = till.copyDisk();
  await sell(4);
  await till.restart(disk);
  await hear(till);
  await sell(4);
  expect(new Set(numbers).size, numbers.join()).toBe(numbers.length);
  for (const number of numbers) expect(number).toMatch(/^KV-\d+$/);
});

test("a till whose disk was put back leaves another's numbers alone, also when it has given all that it kept", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const [till, garden] = [await restaurant.openDevice("till"), await restaurant.openDevice("garden")];
  till.engine.addDish(shop, { name: "Dal", fullPrice: 200 });
  till.engine.getReadyToBill(shop);
  await restaurant.pass(2_000);
  await hear(garden);
  const disk = till.copyDisk();
  const numbers: string[] = [];
  const sell = ({ engine }: Device, table: string) => {
    engine.sendKotToKitchen(shop, table, [line("dal")]);
    numbers.push(engine.settleTableBill(shop, table, "CASH").billNumber);
  };
  for (let bill = 0; bill < 4; bill++) {
    sell(till, "T1");
    await restaurant.pass(2_000);
  }
  await till.restart(disk);
  await hear(till);
  garden.engine.getReadyToBill(shop);
  await restaurant.pass(200);
  sell(till, "T1");
  sell(garden, "T2");
  expect(new Set(numbers).size, numbers.join()).toBe(numbers.length);
  await calmDown(restaurant);
});

test("a restaurant's only till numbers its bills as ever through an evening without a network", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  till.engine.getReadyToBill(shop);
  till.engine.addDish(shop, { name: "Dal", fullPrice: 200 });
  await restaurant.pass(2_000);
  const numbers: string[] = [];
  for (let bill = 0; bill < 24; bill++) {
    till.isOffline = bill >= 12;
    till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
    numbers.push(till.engine.settleTableBill(shop, "T1", "CASH").billNumber);
    await restaurant.pass(2_000);
  }
  expect(numbers).toEqual(numbers.map((_, at) => `KV-${1001 + at}`));
});

test("an address removed on one device stays away, whatever another one still has in its profile", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const { pass } = restaurant;
  const profile = { name: "Annapurna", address: "Home Lane 4", logoUrl: photo, tagline: "" };
  const owner = await restaurant.openDevice("owner");
  const till = await restaurant.openDevice("till");
  for (const { engine } of [owner, till]) {
    void engine.followShopProfile(shop, profile);
    await pass(2_000);
  }
  void owner.engine.followShopProfile(shop, { ...profile, address: "", logoUrl: "" });
  await pass(2_000);
  await till.restart();
  void till.engine.followShopProfile(shop, { ...profile, tagline: "Since 1984" });
  await pass(2_000);
  void (await restaurant.openDevice("new till")).engine.followShopProfile(shop, profile);
  await pass(2_000);
  const header = { name: "Annapurna", address: "", logoUrl: "", tagline: "Since 1984" };
  expect((await restaurant.serverState())!.restaurantMeta).toMatchObject(header);
});

test("a new device that has not heard the shop's whole profile yet removes nothing from the header", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const full = { name: "Annapurna", gstin: "23ABCDE1234F1Z5", fssai: "11421000000777", tagline: "Chai aur pyaar" };
  const owner = await restaurant.openDevice("owner");
  void owner.engine.followShopProfile(shop, full);
  await restaurant.pass(2_000);
  restaurant.network.slowestMs = 300;
  const partner = await restaurant.openDevice("partner");
  void partner.engine.followShopProfile(shop, { ...full, gstin: "", fssai: "", tagline: "" });
  while (!partner.engine.getState(shop).deviceSync?.hasHeard) await restaurant.pass(20);
  void partner.engine.followShopProfile(shop, full);
  await restaurant.pass(5_000);
  expect((await restaurant.serverState())!.restaurantMeta).toMatchObject(full);
  expect(partner.engine.getState(shop).restaurantMeta).toMatchObject(full);
});

test("a new price, number and order stay, whatever a till books meanwhile that has not heard of them", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const phone = await restaurant.openDevice("owner's phone");
  const till = await restaurant.openDevice("till");
  const dish = phone.engine.addDish(shop, { name: "Dal", fullPrice: 200 });
  const asha = phone.engine.addKhataCustomer(shop, { name: "Asha", phone: "9000000001", accountTag: "" });
  const laddus = (quantity: number) => ({ menuItems: [{ itemName: "Laddu", quantity, rate: 40 }] });
  const host = { hostName: "Asha", hostPhone: "", eventType: "SHAADI", eventDate: "2027-01-10" } as const;
  const party = phone.engine.createEventOrder(shop, { ...host, ...laddus(50) });
  await calmDown(restaurant);
  phone.isOffline = true;
  phone.engine.updateDish(shop, dish.id, { fullPrice: 240, isAvailable: true });
  phone.engine.updateKhataCustomer(shop, asha.id, { phone: "9000000002" });
  phone.engine.updateEventOrder(shop, party.id, laddus(100));
  await restaurant.pass(1_000);
  till.engine.toggleDishAvailability(shop, dish.id);
  till.engine.recordEventPayment(shop, party.id, { amount: 500 });
  till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
  till.engine.settleTableBill(shop, "T1", "UDHAAR", { khataCustomerId: asha.id });
  await calmDown(restaurant);
  for (const { engine } of [phone, till]) {
    expect(engine.getMenu(shop)).toMatchObject([{ fullPrice: 240, isAvailable: false }]);
    expect(engine.getState(shop).khataCustomers).toMatchObject([{ phone: "9000000002", totalUdhaar: 200 }]);
    expect(engine.getEventOrders(shop)).toMatchObject([{ totalAmount: 4000, totalPaid: 500, remainingBalance: 3500 }]);
  }
});

test.each([
  ["writes", 0],
  ["writes without a network, on the day that it was when they happened and not by a clock twenty days ahead", 20 * 24],
])("the server takes every kind of record that a till %s", async (_, ahead) => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  await hear(till);
  const { engine } = till;
  till.isOffline = ahead > 0;
  till.clock.aheadMs = ahead * hour;
  engine.setAdminSecurityPin(shop, "4711");
  engine.syncRestaurantMeta(shop, { address: "Lane 1", logoUrl: null });
  engine.addDish(shop, { name: "Naan", fullPrice: 40, category: "Breads" });
  const ramesh = guests[0]!;
  const taxed = { gstEnabled: true, isTaxInPrice: true, gstSlabPercent: 5, gstAmount: 9.52 };
  const reduced = { discountType: "PERCENT", discountValue: 5, discountAmount: 10, offerLabel: "Festival" } as const;
  engine.saveTableHeldOrder(shop, "T1", { draftItems: [line("dal", 2)], draftNote: "Hot" });
  engine.sendKotToKitchen(shop, "T2", [{ ...line("dal", 3), itemNote: "No onion" }]);
  engine.updateActiveTableItem(shop, "T2", 0, { qty: 2, reason: "Sent back" });
  engine.settleTableSplitBill(shop, "T2", [{ ...line("dal"), qty: 1 }], "UDHAAR", ramesh);
  const bill = engine.settleTableBill(shop, "T2", "CASH", {
    ...ramesh,
    ...taxed,
    ...reduced,
    pendingDraftItems: [line("naan")],
  });
  engine.recordOnlinePlatformOrder(shop, { platform: "ZOMATO", items: [line("naan")], packagingCharge: 10 });
  engine.recordKhataPayment(shop, engine.getKhataCustomers(shop)[0]!.id, 50);
  engine.addKhataCustomer(shop, { name: "Asha", phone: "9000000003", accountTag: "Staff", initialUdhaar: 50 });
  engine.addKitchenExpense(shop, { category: "SABZI_DAIRY", categoryLabel: "Sabzi", amount: 20, note: "" });
  engine.addGallaMoneyIn(shop, { amount: 500, reason: "" });
  const party = {
    hostName: "Asha",
    hostPhone: "",
    eventType: "SHAADI",
    eventDate: "2027-01-10",
    guestCount: 50,
  } as const;
  const menuItems = [{ itemName: "Thali", quantity: 50, rate: 180 }];
  engine.createEventOrder(shop, { ...party, menuItems, advanceAmount: 100 });
  const paid = { id: "p1", amount: 70, mode: "CASH", createdAt: new Date().toISOString() };
  engine.syncRawMaterialState(shop, { payments: [{ ...paid, supplierName: "Lala", date: "2026-12-30" }] });
  engine.syncStaffPayrollState(shop, { payments: [{ ...paid, id: "p2", staffName: "Ravi" }] });
  const sale = { count: 1, sales: 90, gst: Number.NaN, cost: 0, udhaar: 0 };
  engine.syncOtherMoney(shop, [{ ...paid, id: "m1", purpose: "SALE", text: "Quick bill", cash: 90, upi: 0, sale }]);
  engine.clearGallaWithPin(shop, "4711");
  // Corrected on a later day.
  await restaurant.pass(1_000);
  till.clock.aheadMs = (ahead + 24) * hour;
  engine.updateBill(shop, bill.id, { items: [line("dal")], roundOffAdjustment: 0.5 });
  await restaurant.pass(5_000);
  await calmDown(restaurant);

  const server = (await restaurant.serverState())!;
  const { deviceSync, ...books } = engine.getState(shop);
  expect(deviceSync!.unsent).toEqual({});
  const lacking = recordLists.filter((list) => books[list]?.length !== server[list]?.length || !server[list]?.length);
  // Only the server's bot writes them.
  expect(lacking).toEqual(["whatsappOrders"]);

  // A list inside a record follows from other records.
  const plain = (_: string, value: unknown) => (Array.isArray(value) ? undefined : value);
  const left = recordLists
    .filter((list) => rulesOf(list)!.isDated)
    .flatMap((list) => listOf<object>(server[list]).map((record) => JSON.stringify(record, plain)))
    .flatMap((record) => [...record.matchAll(/"(\w+)":"([\d-]+T[\d:.]+Z)"/g)])
    .filter(([, name, time]) => name !== "updatedAt" && Date.parse(time!) > Date.now());
  expect(left).toEqual([]);
});

test("a record that the server can't store keeps none of the others waiting", async () => {
  restaurant = await openRestaurant(diceOf(1), "pglite:");
  const till = await restaurant.openDevice("till");
  await hear(till);
  const spend = (amount: number) =>
    till.engine.addKitchenExpense(shop, { category: "SABZI_DAIRY", categoryLabel: "Milk", amount, note: "" });
  // From a broken scanner: no database takes this letter.
  till.engine.syncRawMaterialState(shop, { payments: [{ id: "p1", amount: 3, billRead: "\u0000" }] });
  for (const amount of [1, 2, 4, 5]) spend(amount);
  await restaurant.pass(60_000);
  spend(6);
  await restaurant.pass(60_000);
  const amounts = (await restaurant.serverState())!.kitchenExpenses.map(({ amount }) => amount);
  expect(amounts.sort()).toEqual([1, 2, 4, 5, 6]);
  expect(Object.keys(till.engine.getState(shop).deviceSync!.unsent)).toEqual(["rawMaterialState.payments/p1"]);
  // While that one waits for good, the others go as fast as ever, and screens say so.
  till.engine.assignTableWaiter(shop, "T1", "Ravi");
  await restaurant.pass(2_000);
  expect((await restaurant.serverState())!.tables[0]).toMatchObject({ assignedWaiter: "Ravi" });
  spend(7);
  const isThere = till.modules().whenPushed(shop);
  await restaurant.pass(2_000);
  expect(await isThere).toBe(true);
});

test("a table keeps its guest's name when a device that has not heard of him sends the next ticket", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  const waiter = await restaurant.openDevice("waiter");
  till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
  await calmDown(restaurant);
  till.engine.setTableCustomer(shop, "T1", "Asha", "9000000001");
  await restaurant.pass(200);
  waiter.engine.saveTableHeldOrder(shop, "T1", { draftItems: [line("naan")], customerName: "", customerPhone: "" });
  waiter.engine.sendKotToKitchen(shop, "T1", [line("naan")]);
  await calmDown(restaurant);
  const tables = [till, waiter].map(({ engine }) => engine.getTables(shop)[0]);
  const guest = { customerName: "Asha", customerPhone: "9000000001", activeItems: [{ qty: 1 }, { qty: 1 }] };
  expect(tables).toMatchObject([guest, guest]);
});

test("a server that was put back to yesterday gets today's books from the devices", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const cashier = await restaurant.openDevice("cashier");
  const waiter = await restaurant.openDevice("waiter");
  const sell = ({ engine }: Device, tableId: string) => {
    engine.sendKotToKitchen(shop, tableId, [line("dal")]);
    return engine.settleTableBill(shop, tableId, "CASH").id;
  };
  const yesterday = sell(cashier, "T1");
  const soldOut = cashier.engine.addDish(shop, { name: "Kulfi", fullPrice: 60 });
  const decide = (address: string, category: string, pin: string) => {
    cashier.engine.syncRestaurantMeta(shop, { address });
    cashier.engine.addCategory(shop, category);
    cashier.engine.setAdminSecurityPin(shop, pin);
    cashier.engine.clearGallaWithPin(shop, pin);
  };
  decide("Lane 1", "Kulfi", "1357");
  await restaurant.pass(1_000);
  await hear(waiter);
  const putBack = await restaurant.backUpServer();
  decide("Lane 2", "Falooda", "2580");
  const today = [sell(cashier, "T1"), sell(waiter, "T2")];
  cashier.engine.toggleDishAvailability(shop, soldOut.id);
  cashier.engine.rejectBill(shop, yesterday, "Duplicate");
  await restaurant.pass(5_000);
  await hear(cashier);
  await putBack();
  // Somebody goes on working before anybody has noticed.
  today.push(sell(waiter, "T3"));
  await restaurant.pass(5_000);
  await calmDown(restaurant);

  const { bills, menu } = (await restaurant.serverState())!;
  expect(menu).toMatchObject([{ id: soldOut.id, isAvailable: false }]);
  expect(bills.map(({ id }) => id).sort()).toEqual([yesterday, ...today].sort());
  expect(bills.find(({ id }) => id === yesterday)?.approvalStatus).toBe("REJECTED");
  for (const device of [cashier, waiter]) {
    expect(read(device.engine.getState(shop)), device.name).toEqual(read(await restaurant.serverState()));
  }
});

test("the same PIN set again, categories cleared away and an account brought back stand so everywhere", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const owner = await restaurant.openDevice("owner");
  const waiter = await restaurant.openDevice("waiter");
  const account = owner.engine.addKhataCustomer(shop, { name: "Asha", phone: "9000000003", accountTag: "x" });
  owner.engine.addCategory(shop, "Kulfi");
  for (const pin of ["1357", "2580", "2580"]) {
    owner.engine.setAdminSecurityPin(shop, pin);
    await restaurant.pass(2_000);
    await hear(waiter);
  }
  expect(waiter.engine.verifyAdminSecurityPin(shop, "2580")).toBe(true);

  for (const device of [owner, waiter]) device.isOffline = true;
  waiter.engine.softDeleteKhataAccount(shop, account.id);
  await restaurant.pass(1_000);
  owner.engine.softDeleteKhataAccount(shop, account.id);
  owner.counter.restoreFromRecycleBin(owner.counter.getRecycleBin(shop)[0]!.id, shop);
  owner.engine.resetRestaurantTestData(shop, { keepMenu: false, clearUdhaar: false });
  await calmDown(restaurant);
  await restaurant.restartServer();
  expect(await restaurant.serverState()).toMatchObject({ customCategories: [], khataCustomers: [{ id: account.id }] });
  for (const device of [owner, waiter]) {
    expect(read(device.engine.getState(shop)), device.name).toEqual(read(await restaurant.serverState()));
  }
});

test.each(["it has heard of it", "it hears of it later"])(
  "a vendor's payment that a reset took away and a backup brought back on a new PC is paid everywhere: %s",
  async (when) => {
    restaurant = await openRestaurant(diceOf(1));
    const owner = await restaurant.openDevice("owner");
    const payment = { id: "rpay_1", amount: 150, mode: "CASH", createdAt: new Date().toISOString() };
    owner.engine.syncRawMaterialState(shop, { payments: [payment] });
    await restaurant.pass(2_000);
    owner.engine.resetRestaurantTestData(shop, { clearSuppliers: true });
    await calmDown(restaurant);
    const newPc = await restaurant.openDevice("new PC");
    if (when === "it has heard of it") await hear(newPc);
    newPc.engine.syncRawMaterialState(shop, { payments: [] });
    newPc.engine.syncRawMaterialState(shop, { payments: [payment] }, true);
    await calmDown(restaurant);
    await hear(owner);

    for (const books of [await restaurant.serverState(), owner.engine.getState(shop)]) {
      expect(books).toMatchObject({ rawMaterialState: { payments: [{ id: "rpay_1", amount: 150 }] } });
    }
  },
);

test("a phone that was closed since a vendor was entered counts his first payment once", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  const phone = await restaurant.openDevice("phone");
  till.engine.addGallaMoneyIn(shop, { amount: 500, reason: "" });
  await restaurant.pass(2_000);
  await hear(phone);
  till.engine.syncRawMaterialState(shop, { payments: [] });
  await restaurant.pass(2_000);
  const payment = { id: "rpay_1", amount: 150, mode: "CASH", createdAt: new Date().toISOString() };
  till.engine.syncRawMaterialState(shop, { payments: [payment] });
  await calmDown(restaurant);
  expect(phone.engine.getCarriedGallaBalance(shop).carriedGallaCash).toBe(350);
});

test.each([
  ["a day ahead", 0, 24],
  ["twenty days ahead", 0, 20 * 24],
  ["behind for more than a year, as with an empty clock battery", 0, -400 * 24],
  ["right again after it was a day ahead", 24, 0],
])(
  "a table paid offline stands on its day once the server was heard, though the clock was %s",
  async (_, before, then) => {
    restaurant = await openRestaurant(diceOf(1));
    const till = await restaurant.openDevice("till", before * hour);
    const owner = await restaurant.openDevice("owner");
    const sell = () => {
      const { kot } = till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
      const guest = { customerName: "Asha", customerPhone: "9000000003" };
      return { ids: [kot.id, till.engine.settleTableBill(shop, "T1", "UDHAAR", guest).id], paidAt: Date.now() };
    };
    const sold = [sell()];
    await calmDown(restaurant);
    till.isOffline = true;
    sold.push(sell());
    await restaurant.pass(5_000);
    till.clock.aheadMs = then * hour;
    await till.restart();
    sold.push(sell());
    till.engine.sendKotToKitchen(shop, "T2", [line("dal")]);
    till.counter.collectUdhaarPayment(till.counter.getState(shop).customers[0]!.id, 50, "CASH", "", shop);
    const seatedAt = Date.now();
    await restaurant.pass(5_000);
    await till.restart();
    sold.push(sell());
    await restaurant.pass(5_000);
    await calmDown(restaurant);
    await calmDown(restaurant);

    const server = (await restaurant.serverState())!;
    for (const { ids, paidAt } of sold) {
      const records = [...server.kots, ...server.bills].filter(({ id }) => ids.includes(id));
      expect(records).toHaveLength(2);
      for (const { createdAt } of records) expect(Math.abs(Date.parse(createdAt) - paidAt)).toBeLessThan(60_000);
    }
    for (const device of [till, owner]) {
      expect(read(device.engine.getState(shop)), device.name).toEqual(read(server));
      expect(device.engine.getBills(shop).every(({ isToday }) => isToday)).toBe(true);
      const { startedAt } = device.engine.getTables(shop).find(({ id }) => id === "T2")!;
      expect(Math.abs(Date.parse(startedAt!) - seatedAt), device.name).toBeLessThan(60_000);
    }
    // The till's own khata has the same lines with the same times, or a passbook would list them twice.
    const { customers, udhaarPayments } = till.counter.getState(shop);
    const [diner] = till.engine.getKhataCustomers(shop);
    const timesOf = (lines: readonly { dateIso: string }[]) => lines.map(({ dateIso }) => dateIso).sort();
    expect(timesOf(customers[0]!.billHistory)).toEqual(timesOf(diner!.billHistory!));
    expect(udhaarPayments.map(({ paidAt }) => paidAt)).toEqual(timesOf(diner!.recoveryHistory!));
  },
);

test("yesterday's bill stays yesterday's when a till whose clock went back a day corrects it offline", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
  const { id, createdAt } = till.engine.settleTableBill(shop, "T1", "CASH");
  await restaurant.pass(23.5 * hour);
  await calmDown(restaurant);
  till.isOffline = true;
  till.clock.aheadMs = -24 * hour;
  await restaurant.pass(hour);
  till.engine.updateBill(shop, id, { paymentMode: "UPI" });
  await calmDown(restaurant);
  expect((await restaurant.serverState())!.bills).toMatchObject([{ id, createdAt, paymentMode: "UPI" }]);
});

test.each([
  ["twenty days ahead, and is right again", 20 * 24, 0],
  ["some hours ahead, and is right again", 22, 0],
  ["behind for more than a year", -400 * 24, -400 * 24],
  ["behind for more than a year, and is right again", -400 * 24, 0],
])(
  "a drawer cleared offline holds on every device what came after it, though the clock was %s",
  async (_, set, then) => {
    restaurant = await openRestaurant(diceOf(1));
    const till = await restaurant.openDevice("till");
    const owner = await restaurant.openDevice("owner");
    const sell = () => {
      till.engine.sendKotToKitchen(shop, "T1", [line("dal")]);
      till.engine.settleTableBill(shop, "T1", "CASH");
    };
    till.engine.setAdminSecurityPin(shop, "2580");
    sell();
    await calmDown(restaurant);
    till.isOffline = true;
    till.clock.aheadMs = set * hour;
    sell();
    await restaurant.pass(5_000);
    till.engine.clearGallaWithPin(shop, "2580");
    await restaurant.pass(5_000);
    sell();
    till.clock.aheadMs = then * hour;
    await calmDown(restaurant);
    await calmDown(restaurant);
    sell();
    await calmDown(restaurant);
    for (const { engine, name } of [till, owner]) {
      const { gallaClearances, bills, restaurantMeta } = engine.getState(shop);
      expect(gallaClearances, name).toMatchObject([{ clearedAmount: 400 }]);
      const marks = [gallaClearances[0]!.clearedAt, restaurantMeta!.gallaClearedAtIso!];
      const times = [...bills.map(({ createdAt }) => createdAt), ...marks];
      for (const time of times) expect(Math.abs(Date.parse(time) - Date.now()), name).toBeLessThan(hour);
      expect(engine.getCarriedGallaBalance(shop).carriedGallaCash, name).toBe(400);
    }
  },
);

test.each([20 * 24, -400 * 24])(
  "what a party pays offline, and what it was sold for, stands on its day, though the clock was %i hours ahead",
  async (ahead) => {
    const loadParties = () => import("../../engines/account/eventOrderMoney.ts");
    let parties: Awaited<ReturnType<typeof loadParties>>;
    restaurant = await openRestaurant(diceOf(1), "", async () => (parties = await loadParties()));
    const till = await restaurant.openDevice("till");
    const party: NewEventOrder = {
      hostName: "Sharma",
      hostPhone: "",
      eventType: "SHAADI",
      eventDate: "2027-02-14",
      menuItems: [{ itemName: "Thali", quantity: 10, rate: 500 }],
    };
    const known = till.engine.createEventOrder(shop, party);
    till.engine.setAdminSecurityPin(shop, "2580");
    till.engine.clearGallaWithPin(shop, "2580");
    await calmDown(restaurant);
    till.isOffline = true;
    till.clock.aheadMs = ahead * hour;
    till.engine.createEventOrder(shop, { ...party, advanceAmount: 2000 });
    till.engine.recordEventPayment(shop, known.id, { amount: 5000, mode: "CASH" });
    parties!.bookEventOrder(shop, { actor: { id: "u1", name: "Asha" }, isRestaurant: true }, () =>
      till.engine.updateEventOrder(shop, known.id, { status: "COMPLETED" }),
    );
    await calmDown(restaurant);
    const { eventOrders, otherMoney = [] } = (await restaurant.serverState())!;
    const payments = eventOrders.flatMap((order) => order.payments);
    expect([payments.length, otherMoney.length]).toEqual([2, 1]);
    for (const { createdAt = "" } of [...payments, ...otherMoney]) {
      expect(Math.abs(Date.parse(createdAt) - Date.now())).toBeLessThan(hour);
    }
    for (const { createdAt = "", paymentDate } of payments) expect(paymentDate).toBe(toLocalDateKey(createdAt));
    expect(till.engine.getCarriedGallaBalance(shop).carriedGallaCash).toBe(7000);

    // Also when it is taken back on the very day that the clock had shown.
    vi.setSystemTime(Date.now() + Math.abs(ahead) * hour);
    parties!.bookEventOrder(shop, { actor: { id: "u1", name: "Asha" }, isRestaurant: true }, () =>
      till.engine.updateEventOrder(shop, known.id, { status: "BOOKED" }),
    );
    expect(till.engine.getState(shop).otherMoney?.map(({ sale }) => sale?.sales)).toEqual([-5000, 5000]);
  },
);

test("next month's rent stays next month's once the server was heard", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  await hear(till);
  const rent = { id: "cost 1", purpose: "EXPENSE", text: "Rent", cash: 0, upi: 0, running: 9_000 } as const;
  const createdAt = new Date(Date.now() + 30 * 24 * hour).toISOString();
  till.engine.syncOtherMoney(shop, [{ ...rent, createdAt }]);
  await calmDown(restaurant);
  expect((await restaurant.serverState())!.otherMoney).toMatchObject([{ createdAt }]);
});

test("a bill stays when something else of the same id is deleted, by a person or by the till itself", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  const sell = (tableId: string) => {
    till.engine.sendKotToKitchen(shop, tableId, [line("dal")]);
    return till.engine.settleTableBill(shop, tableId, "CASH").id;
  };
  const bills = [sell("T1"), sell("T2")] as const;
  await calmDown(restaurant);
  const { deviceId } = till.engine.getState(shop).deviceSync!;
  const createdAt = new Date().toISOString();
  await restaurant.actAsOldCounter((state) => {
    state.otherMoney = [{ id: bills[0], createdAt, purpose: "OTHER_IN", text: "", cash: 0, upi: 0, deviceId }];
    state.kitchenExpenses = [
      { id: bills[1], createdAt, category: "SABZI_DAIRY", categoryLabel: "", amount: 1, note: "", isToday: true },
    ];
  });
  await hear(till);
  // Its own books have no such money.
  till.engine.syncOtherMoney(shop, []);
  till.engine.softDeleteKitchenExpense(shop, bills[1]);
  await calmDown(restaurant);
  const server = (await restaurant.serverState())!;
  expect([server.otherMoney, server.kitchenExpenses]).toEqual([[], []]);
  for (const state of [server, till.engine.getState(shop)]) {
    expect(state.bills.map(({ id }) => id).sort()).toEqual(bills.toSorted());
  }
});

test("a new phone shows the tables by their numbers, whichever was served first while nobody heard the till", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  till.isOffline = true;
  for (const id of ["T6", "T2"]) till.engine.sendKotToKitchen(shop, id, [line("dal")]);
  till.isOffline = false;
  await hear(till);
  await restaurant.pass(5_000);
  const phone = await restaurant.openDevice("phone");
  await hear(phone);
  await restaurant.pass(5_000);
  const floorOf = ({ engine }: Device) => engine.getTables(shop).map(({ id }) => id);
  expect(floorOf(phone).slice(0, 3)).toEqual(["T1", "T2", "T3"]);
  expect(floorOf(phone)).toEqual(floorOf(till));
});

test("what the kitchen hears of a long time offline stands on its table, though the till never sends the rest", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  await hear(till);
  till.isOffline = true;
  const milk = { category: "SABZI_DAIRY", categoryLabel: "Milk", amount: 5, note: "" } as const;
  for (let slip = 0; slip < 98; slip++) {
    till.engine.softDeleteKitchenExpense(shop, till.engine.addKitchenExpense(shop, milk).id);
  }
  const order = () => ["T1", "T2", "T3", "T4", "T5"].map((id) => till.engine.sendKotToKitchen(shop, id, [line("dal")]));
  for (let course = 0; course < 4; course++) order();
  till.isOffline = false;
  const heard = async () => (await restaurant!.serverState())?.kots ?? [];
  while ((await heard()).length === 0) await restaurant.pass(20);
  till.isOffline = true;
  const { kots, tables } = (await restaurant.serverState())!;
  const onTables = tables.flatMap(({ orderParts = [] }) => orderParts.map(({ id }) => id));
  expect(kots.length).toBeLessThan(20);
  expect(onTables.sort()).toEqual(kots.map(({ id }) => id).sort());
});

const photo = `data:image/jpeg;base64,${"A".repeat(20_000)}`;

test("a bill, a changed price and a new order of dishes travel without the photos", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const cashier = await restaurant.openDevice("cashier");
  const waiter = await restaurant.openDevice("waiter");
  const menu = ["Kulfi", "Dal"].map((name) => cashier.engine.addDish(shop, { name, fullPrice: 60, imageUrl: photo }));
  await restaurant.pass(2_000);
  await hear(waiter);
  cashier.sentBytes = waiter.receivedBytes = 0;

  cashier.engine.sendKotToKitchen(shop, "T1", [{ ...line("kulfi", 2), dishId: menu[0]!.id }]);
  cashier.engine.settleTableBill(shop, "T1", "UDHAAR", { customerName: "Asha", customerPhone: "9000000003" });
  await restaurant.pass(1_000);
  expect(cashier.sentBytes).toBeLessThan(10_000);
  cashier.engine.updateDish(shop, menu[0]!.id, { fullPrice: 70, stockQty: 12 });
  cashier.engine.reorderMenuDishes(shop, [menu[0]!.id]);
  await restaurant.pass(1_000);
  expect(cashier.sentBytes).toBeLessThan(20_000);
  await hear(waiter);
  expect(waiter.receivedBytes).toBeLessThan(10_000);
  expect(waiter.engine.getMenu(shop)).toMatchObject([
    { fullPrice: 70, stockQty: 12, imageUrl: photo },
    { imageUrl: photo },
  ]);

  waiter.receivedBytes = 0;
  await hear(waiter);
  expect(waiter.receivedBytes).toBeLessThan(400);
});

test("every photo of a menu arrives that is too large for one message", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("till");
  till.engine.addCategory(shop, "Sweets");
  await restaurant.pass(2_000);
  till.isOffline = true;
  const imageUrl = photo.padEnd(600_000, "A");
  for (const name of ["Kulfi", "Dal", "Naan"]) till.engine.addDish(shop, { name, fullPrice: 60, imageUrl });
  await calmDown(restaurant);
  const { menu } = (await restaurant.serverState())!;
  expect(menu.map((dish) => dish.imageUrl === imageUrl)).toEqual([true, true, true]);
});

test.each(seeds)(
  "each plate is cooked once and paid once, and the drawer holds what was paid (SEED=%i)",
  async (seed) => {
    const dice = diceOf(seed);
    restaurant = await openRestaurant(dice);
    const { network, pass, orderAsGuest, changeAsGuest } = restaurant;
    const cashier = await restaurant.openDevice("cashier");
    const menu = Object.entries(dishes).map(([name, fullPrice]) =>
      cashier.engine.addDish(shop, {
        name,
        fullPrice,
        supportsHalf: true,
        halfPrice: fullPrice / 2,
        category: "Main Course",
        stockQty: 10_000,
      }),
    );
    cashier.engine.setAdminSecurityPin(shop, "2580");
    await pass(2_000);
    const waiter = await restaurant.openDevice("waiter", 3 * 60_000);
    const captain = await restaurant.openDevice("captain", 40_000);
    const kitchen = await restaurant.openDevice("kitchen", -90_000);
    await calmDown(restaurant);
    Object.assign(network, { lostRequests: 0.15, lostAnswers: 0.15, refusals: 0.1, slowestMs: 5_000 });

    const table = () => dice.pick(["T1", "T2"])!;
    const till = () => dice.pick([cashier, waiter, captain])!;
    const heldAt = ({ getTables }: Device["engine"], id: string) =>
      getTables(shop).find((slot) => slot.id === id)?.heldDraftItems ?? [];
    const halfOf = (dish = menu[0]!) => ({ portion: "HALF" as const, unitPrice: dish.halfPrice! });
    const order = () => {
      const dish = dice.pick(menu)!;
      const full = { ...line("naan", 1 + dice.upTo(2)), dishId: dish.id, unitPrice: dish.fullPrice };
      return dice.roll() < 0.3 ? { ...full, ...halfOf(dish) } : full;
    };
    const parcels = ({ getTables }: Device["engine"]) =>
      getTables(shop).filter(({ slotType }) => slotType === "PARCEL");
    const wanted: TableOrderItem[] = [];
    const parcel = () => {
      const plates = order();
      wanted.push(plates);
      return plates;
    };
    /** As the counter does it: what came after the print, and what it holds for the table, is billed too. */
    const toBill = ({ engine }: Device, tableId: string) => {
      const slot = engine.getTables(shop).find(({ id }) => id === tableId)!;
      return { slot, pendingDraftItems: [...linesAfterPrint(slot), ...(slot.heldDraftItems ?? [])] };
    };
    const settle = (each: Device, tableId: string) => {
      const { engine } = each;
      const { slot, pendingDraftItems } = toBill(each, tableId);
      if (slot.activeItems.length + pendingDraftItems.length === 0) return;
      const mode = dice.pick(["CASH", "UDHAAR"] as const)!;
      engine.settleTableBill(shop, tableId, mode, { pendingDraftItems, ...dice.pick(guests) });
    };
    const moves: (() => unknown)[] = [
      () => waiter.engine.sendKotToKitchen(shop, table(), [order()], "", "Ravi", "WAITER"),
      () => waiter.engine.sendKotToKitchen(shop, table(), [order()], "", "Ravi", "WAITER"),
      () => cashier.engine.sendKotToKitchen(shop, table(), [order()]),
      () => {
        const [{ engine }, id] = [till(), table()];
        engine.saveTableHeldOrder(shop, id, { draftItems: addLine(heldAt(engine, id), order()) });
      },
      () => {
        // Two tills may send what the counter holds before either has heard of the other.
        const id = table();
        for (const { engine } of dice.pick([[cashier], [captain], [captain, cashier]])!) {
          const held = heldAt(engine, id);
          if (held.length > 0) engine.sendKotToKitchen(shop, id, held);
        }
      },
      () => orderAsGuest(table(), [order()]),
      () => orderAsGuest(table(), [order(), order()]),
      async () => {
        const id = table();
        const slot = (await restaurant!.serverState())!.tables.find((each) => each.id === id);
        // Refused once the kitchen has begun, or when the order is paid.
        if (slot?.qrSession) await changeAsGuest(id, slot.qrSession.sessionId, [order()]).catch(() => undefined);
      },
      () => {
        const kot = dice.pick(kitchen.engine.getActiveKots(shop));
        if (kot) dice.pick([kitchen.engine.bumpKotReady, kitchen.engine.markKotServed])!(shop, kot.id);
      },
      () => {
        const { engine } = till();
        const busy = engine
          .getTables(shop)
          .find(({ activeItems, heldDraftItems }) => activeItems.length > 0 && !heldDraftItems?.length);
        if (busy) engine.markBillPrinted(shop, busy.id);
      },
      () => {
        const [{ engine }, id] = [till(), table()];
        const [first] = engine.getTables(shop).find((slot) => slot.id === id)!.activeItems;
        if (!first) return;
        engine.updateActiveTableItem(shop, id, 0, { qty: first.qty + 1 });
      },
      () => {
        const [{ engine }, id] = [till(), table()];
        const lines = engine.getTables(shop).find((slot) => slot.id === id)!.activeItems;
        const full = lines.findIndex(({ portion }) => portion === "FULL");
        const dish = menu.find((known) => known.id === lines[full]?.dishId);
        if (dish) engine.updateActiveTableItem(shop, id, full, halfOf(dish));
      },
      () => {
        // One plate less, or the whole line off the order.
        const [{ engine }, id] = [till(), table()];
        const lines = engine.getTables(shop).find((slot) => slot.id === id)!.activeItems;
        const line = dice.pick(lines);
        if (line) engine.updateActiveTableItem(shop, id, lines.indexOf(line), { qty: dice.upTo(line.qty - 1) });
      },
      () => {
        const id = table();
        for (const each of dice.pick([[till()], [cashier, captain]])!) {
          const { slot, pendingDraftItems } = toBill(each, id);
          const share = dice.pick([...slot.activeItems, ...pendingDraftItems]);
          if (share) each.engine.settleTableSplitBill(shop, id, [{ ...share, qty: 1 }], "CASH", { pendingDraftItems });
        }
      },
      () => {
        const { engine } = till();
        const slot = engine.getTables(shop).find(({ id }) => id === "PARCEL")!;
        const mode = dice.pick(["CASH", slot.activeItems.length > 0 ? "CASH" : "UPI"] as const)!;
        const pendingDraftItems = [...linesAfterPrint(slot), ...(slot.heldDraftItems ?? []), parcel()];
        engine.settleTableBill(shop, "PARCEL", mode, { pendingDraftItems });
      },
      // Two tills serve a customer each at the parcel counter.
      ...Array<() => void>(2).fill(() => {
        const { engine } = dice.pick([cashier, captain])!;
        const id = dice.pick(parcels(engine))!.id;
        engine.saveTableHeldOrder(shop, id, { draftItems: addLine(heldAt(engine, id), parcel()) });
      }),
      () => {
        const { engine } = dice.pick([cashier, captain])!;
        const picked = parcels(engine).find(({ heldDraftItems }) => heldDraftItems?.length);
        if (picked) engine.sendKotToKitchen(shop, picked.id, picked.heldDraftItems!);
      },
      () => {
        const each = dice.pick([cashier, captain])!;
        settle(each, dice.pick(parcels(each.engine))!.id);
      },
      () => {
        // Only parcels that no other till can bill are paid by UPI, so that whatever of it is void was voided by hand.
        const { engine } = till();
        const parcel = engine.getBills(shop).find((bill) => bill.paymentMode === "UPI" && isBillCountedInTotals(bill));
        if (parcel) engine.rejectBill(shop, parcel.id, "Wrong parcel");
      },
      () => till().engine.clearGallaWithPin(shop, "2580"),
      async () => {
        const tableId = table();
        const tills = dice.pick([[cashier], [waiter], [captain], [waiter, cashier], [cashier, captain]])!;
        // Two at the same moment have mostly seen the same order.
        for (const each of tills.length > 1 ? tills : []) void each.engine.pullFromServer(shop);
        await pass(tills.length > 1 ? 8_000 : 0);
        for (const each of tills) settle(each, tableId);
      },
    ];
    for (let step = 0; step < 120; step++) {
      await dice.pick(moves)!();
      if (dice.roll() < 0.05) waiter.isOffline = !waiter.isOffline;
      if (waiter.isOffline && dice.roll() < 0.2) waiter.clock.aheadMs = dice.pick([0, 24, -400 * 24])! * hour;
      if (dice.roll() < 0.5) void dice.pick([cashier, waiter, kitchen])!.engine.pullFromServer(shop);
      await pass(dice.upTo(4_000));
    }
    await calmDown(restaurant);
    for (const tableId of ["T1", "T2"]) settle(cashier, tableId);
    for (const each of [cashier, captain]) {
      for (const { id } of parcels(each.engine)) settle(each, id);
      await calmDown(restaurant);
    }

    const state = (await restaurant.serverState())!;
    expect(state.tables.filter((slot) => slot.status !== "VACANT")).toEqual([]);
    const countPlates = (items: readonly { dishId: string; qty: number }[]) => {
      const plates = new Map<string, number>();
      for (const { dishId, qty } of items) plates.set(dishId, (plates.get(dishId) ?? 0) + qty);
      return Object.fromEntries([...plates].filter(([, qty]) => qty > 0).sort());
    };
    const counted = state.bills.filter(isBillCountedInTotals);
    const cooked = countPlates(state.kots.flatMap(wantedOn));
    const voided = state.bills.filter((bill) => bill.paymentMode === "UPI" && !isBillCountedInTotals(bill));
    expect(countPlates([...counted, ...voided].flatMap((bill) => bill.items))).toEqual(cooked);
    const isParcel = ({ orderType }: { orderType: string }) => orderType === "PARCEL";
    expect(countPlates(state.kots.filter(isParcel).flatMap(wantedOn))).toEqual(countPlates(wanted));
    const cleared = sumOf(state.gallaClearances, ({ clearedAmount }) => clearedAmount);
    const inDrawer = cashier.engine.getCarriedGallaBalance(shop).carriedGallaCash;
    expect(cleared + inDrawer).toBe(sumOf(counted, ({ cashPaid = 0 }) => cashPaid));
    for (const account of state.khataCustomers) expect(account.totalUdhaar).toBe(historyOf(state, account.id));
    for (const device of [cashier, waiter, captain, kitchen]) {
      expect(read(device.engine.getState(shop)), device.name).toEqual(read(state));
      expect(duesOf(device.counter.getState(shop).customers)).toEqual(duesOf(state.khataCustomers));
    }
  },
);
