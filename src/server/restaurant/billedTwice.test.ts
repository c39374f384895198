/** One order, settled at two tills before either has heard of the other: guests pay once. */
import { afterEach, expect, test, vi } from "vitest";
import { nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { sumOf } from "../../shared/money.ts";
import { closingFigures, deviceDay, restaurantDay } from "../../utils/closing/index.ts";
import { addLine } from "../../utils/restaurantOmniEngine/lines.ts";
import { wantedOn } from "../../utils/restaurantOmniEngine/ticketLines.ts";
import type { TableOrderItem } from "../../utils/restaurantOmniEngine/types.ts";
import { type Device, diceOf, openRestaurant, shop } from "./testDevices.ts";

type Restaurant = Awaited<ReturnType<typeof openRestaurant>>;
let restaurant: Restaurant;
let tills: [Device, Device];
let told: string[];
let thali: TableOrderItem;
afterEach(() => restaurant.close());

async function openTills(loadMore?: (device: string) => Promise<unknown>): Promise<void> {
  restaurant = await openRestaurant(diceOf(1), "", loadMore);
  tills = [await restaurant.openDevice("Asha"), await restaurant.openDevice("Ravi", 60_000)];
  const dish = tills[0].engine.addDish(shop, { name: "Thali", fullPrice: 310, stockQty: 20 });
  const { id: dishId, name } = dish;
  thali = { dishId, name, portion: "FULL", unitPrice: 310, unitMakingCost: 100, qty: 2, isVeg: true };
  told = [];
  window.addEventListener("quenvo:toast", (event) => told.push((event as CustomEvent).detail));
  await everybodyHears();
}

async function everybodyHears(): Promise<void> {
  for (let round = 0; round < 2; round++) {
    await restaurant.pass(5_000);
    for (const { engine } of tills) void engine.pullFromServer(shop);
    await restaurant.pass(1_000);
  }
}

const settle = ({ engine }: Device, mode: "CASH" | "UDHAAR" = "CASH") => {
  const { heldDraftItems = [] } = engine.getTables(shop).find(({ id }) => id === "T5")!;
  const guest = { customerName: "Meena", customerPhone: "9000000007" };
  return engine.settleTableBill(shop, "T5", mode, { ...guest, pendingDraftItems: heldDraftItems });
};

/** What a till says: the day's sales, the diner's due in both khatas, the plates that are left. */
const figuresOf = ({ engine, counter }: Device) => ({
  sales: engine.getDashboardStats(shop).todaySelling,
  due: sumOf(engine.getKhataCustomers(shop), (account) => account.totalUdhaar),
  counterDue: sumOf(counter.getState(shop).customers, (account) => account.totalUdhaar),
  plates: engine.getMenu(shop)[0]!.stockQty,
});
const expectOnBothTills = (figures: ReturnType<typeof figuresOf>) =>
  expect(tills.map(figuresOf)).toEqual([figures, figures]);

test.each([
  ["sent to the kitchen", ({ engine }: Device) => engine.sendKotToKitchen(shop, "T5", [thali])],
  ["only picked so far", ({ engine }: Device) => engine.saveTableHeldOrder(shop, "T5", { draftItems: [thali] })],
  ["on a printed bill", ({ engine }: Device) => engine.markBillPrinted(shop, "T5", [thali])],
])("an order %s and settled at two tills counts once", async (_, order) => {
  await openTills();
  order(tills[0]);
  await everybodyHears();
  // The first till is never answered, and sends its bill again after the second one has come.
  restaurant.network.lostAnswers = 1;
  const first = settle(tills[0]);
  await restaurant.pass(1_000);
  restaurant.network.lostAnswers = 0;
  const second = settle(tills[1], "UDHAAR");
  await everybodyHears();

  expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 18 });
  const reason = `Same order as ${first.billNumber}, billed by ${first.actorLabel}`;
  expect((await restaurant.serverState())!.bills).toMatchObject([
    { id: second.id, approvalStatus: "REJECTED", rejectedReason: reason },
    { id: first.id, approvalStatus: "APPROVED" },
  ]);
  expect(told).toEqual([expect.stringContaining(`Your bill ${second.billNumber} is void`)]);
});

test("what people decide about the second bill holds, also after the server lost a day", async () => {
  await openTills();
  const putBack = await restaurant.backUpServer();
  tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
  await everybodyHears();
  for (const till of tills) till.isOffline = true;
  const first = settle(tills[0]);
  const second = settle(tills[1], "UDHAAR");
  tills[0].isOffline = false;
  await restaurant.pass(61_000);
  tills[1].isOffline = false;
  // He goes on with the bill before he hears that it was the second one.
  tills[1].engine.updateBill(shop, second.id, { offerLabel: "Festival" });
  await everybodyHears();
  expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 18 });

  tills[0].engine.approveBill(shop, second.id);
  await everybodyHears();
  const both = { sales: 1240, due: 620, counterDue: 620, plates: 16 };
  expectOnBothTills(both);
  await putBack();
  await everybodyHears();
  await everybodyHears();
  expectOnBothTills(both);

  tills[0].engine.rejectBill(shop, first.id);
  await everybodyHears();
  expectOnBothTills({ ...both, sales: 620 });
});

test("guests who share a bill, and a table that was opened again, pay what they are asked for", async () => {
  await openTills();
  tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
  await everybodyHears();
  const share = [{ ...thali, qty: 1 }];
  for (const { engine } of tills) {
    engine.settleTableSplitBill(shop, "T5", share, "CASH");
    await everybodyHears();
  }
  expect(tills.map((till) => figuresOf(till).sales)).toEqual([620, 620]);

  const { kot } = tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
  settle(tills[0]);
  await everybodyHears();
  await restaurant.actAsOldCounter(({ tables, kots }) => {
    const slot = tables.find(({ id }) => id === "T5")!;
    Object.assign(slot, { status: "OCCUPIED", activeItems: [thali], activeKotNumbers: [kot.kotNumber] });
    kots.find(({ id }) => id === kot.id)!.status = "READY";
  });
  await everybodyHears();
  settle(tills[1]);
  await everybodyHears();
  expect(tills.map((till) => figuresOf(till).sales)).toEqual([1860, 1860]);
  expect(told).toEqual([]);
});

test("a dish that came later is paid on the bill that has it, and everything else once", async () => {
  await openTills();
  tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
  await everybodyHears();
  tills[1].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 1 }]);
  const first = settle(tills[0]);
  const second = settle(tills[1]);
  await everybodyHears();
  expectOnBothTills({ sales: 930, due: 0, counterDue: 0, plates: 17 });
  expect(told).toEqual([
    `Table 5: 2 × Thali was already paid on ${first.billNumber}. Your bill ${second.billNumber} is now ₹310. Give ₹620 back if you took it.`,
  ]);
});

test.each([
  ["one guest's share and then the whole table", true],
  ["the whole table and then one guest's share", false],
])("%s, at two tills at once, take each plate once", async (_, isShareFirst) => {
  await openTills();
  const dal = { ...thali, dishId: "dal", name: "Dal", unitPrice: 54, qty: 1 };
  tills[0].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 1 }, dal]);
  await everybodyHears();
  const payShare = () => tills[0].engine.settleTableSplitBill(shop, "T5", [{ ...thali, qty: 1 }], "CASH");
  const deeds = [payShare, () => settle(tills[1])];
  for (const deed of isShareFirst ? deeds : deeds.reverse()) {
    deed();
    await restaurant.pass(500);
  }
  await everybodyHears();
  expectOnBothTills({ sales: 364, due: 0, counterDue: 0, plates: 19 });
  expect(told).toHaveLength(1);
  expect(tills[0].engine.getTables(shop).find(({ id }) => id === "T5")).toMatchObject({ status: "VACANT" });
});

test("a second bill of what one guest's share has left names the other bill, and not the share", async () => {
  await openTills();
  tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
  await everybodyHears();
  tills[1].engine.settleTableSplitBill(shop, "T5", [{ ...thali, qty: 1 }], "CASH");
  await everybodyHears();
  const [first, second] = [settle(tills[0]), settle(tills[1])];
  await everybodyHears();
  expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 18 });
  expect(told).toEqual([
    expect.stringContaining(`another till (${first.billNumber}, ₹310). Your bill ${second.billNumber}`),
  ]);
});

test("a bill without a plate that a guest's share has names that share, and not one that was paid since", async () => {
  await openTills();
  const [dal, naan] = ["Dal", "Naan"].map((name) => ({ ...thali, dishId: name, name, unitPrice: 54, qty: 1 }));
  tills[0].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 1 }, dal!, naan!]);
  await everybodyHears();
  tills[0].isOffline = true;
  tills[0].engine.settleTableSplitBill(shop, "T5", [{ ...thali, qty: 1 }], "CASH");
  await restaurant.pass(5_000);
  tills[1].engine.settleTableSplitBill(shop, "T5", [dal!], "CASH");
  await restaurant.pass(5_000);
  tills[1].isOffline = true;
  settle(tills[1]);
  for (const till of tills) {
    till.isOffline = false;
    await restaurant.pass(61_000);
  }
  await everybodyHears();
  expectOnBothTills({ sales: 418, due: 0, counterDue: 0, plates: 19 });
  const [rest, , ofThali] = tills[0].engine.getBills(shop);
  expect([rest!.sharesOrderWith, ofThali!.grossTotal]).toEqual([ofThali!.id, 310]);
});

test.each([
  ["sent", true, false],
  ["picked so far", false, false],
  ["picked, and then sent at one of them", false, true],
])("two guests' shares of one plate, taken at two tills, are one: of an order %s", async (_, isSent, isSentThen) => {
  await openTills();
  const lines = [
    { ...thali, qty: 1 },
    { ...thali, dishId: "dal", unitPrice: 54, qty: 1 },
  ];
  const [{ engine: first }] = tills;
  if (isSent) first.sendKotToKitchen(shop, "T5", lines);
  else first.saveTableHeldOrder(shop, "T5", { draftItems: lines });
  await everybodyHears();
  if (isSentThen) first.sendKotToKitchen(shop, "T5", lines);
  for (const { engine } of tills) {
    const pendingDraftItems = engine.getTables(shop).find(({ id }) => id === "T5")!.heldDraftItems ?? [];
    engine.settleTableSplitBill(shop, "T5", [{ ...thali, qty: 1 }], "CASH", { pendingDraftItems });
  }
  await everybodyHears();
  expect(first.getActiveKots(shop).flatMap(wantedOn)).toMatchObject([{ qty: 1 }, { dishId: "dal", qty: 1 }]);
  expect(tills.map((till) => figuresOf(till).sales)).toEqual([310, 310]);
  settle(tills[1]);
  await everybodyHears();
  expect(tills.map((till) => figuresOf(till).sales)).toEqual([364, 364]);
});

test("a table of which two tills have taken the money, each for a part, is free", async () => {
  await openTills();
  tills[0].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 1 }]);
  await everybodyHears();
  const dal = { ...thali, dishId: "dal", unitPrice: 54, qty: 1 };
  tills[1].engine.sendKotToKitchen(shop, "T5", [dal]);
  await restaurant.pass(2_000);
  settle(tills[0]);
  await restaurant.pass(2_000);
  tills[1].engine.settleTableSplitBill(shop, "T5", [dal], "CASH");
  await everybodyHears();
  expectOnBothTills({ sales: 364, due: 0, counterDue: 0, plates: 19 });
  for (const { engine } of tills)
    expect(engine.getTables(shop).filter(({ status }) => status !== "VACANT")).toEqual([]);
});

test("what a guest or another till adds while the cashier settles stays on the table, and what goes off is not paid", async () => {
  await openTills();
  const { dishId } = thali;
  await restaurant.orderAsGuest("T5", [{ dishId, qty: 3 }]);
  await everybodyHears();
  const orderOn = async (tableId: string) => (await restaurant.serverState())!.tables.find(({ id }) => id === tableId)!;
  await restaurant.changeAsGuest("T5", (await orderOn("T5")).qrSession!.sessionId, [{ dishId, qty: 1 }]);
  settle(tills[0]);
  await everybodyHears();
  expect(figuresOf(tills[1])).toMatchObject({ sales: 310, plates: 19 });

  await restaurant.orderAsGuest("T5", [{ dishId, qty: 1 }]);
  await everybodyHears();
  await restaurant.changeAsGuest("T5", (await orderOn("T5")).qrSession!.sessionId, [{ dishId, qty: 3 }]);
  settle(tills[0]);
  await everybodyHears();
  expect(figuresOf(tills[1]).sales).toBe(620);
  expect(await orderOn("T5")).toMatchObject({ status: "OCCUPIED", activeItems: [{ dishId, qty: 2 }] });
  const unpaid = tills[1].engine.getActiveKots(shop).filter(({ isPaid }) => !isPaid);
  expect(unpaid).toMatchObject([{ status: "NEW", items: [{ dishId, qty: 2 }] }]);

  tills[1].engine.updateActiveTableItem(shop, "T5", 0, { qty: 4 });
  settle(tills[0]);
  await everybodyHears();
  expect(figuresOf(tills[0]).sales).toBe(1240);
  expect(await orderOn("T5")).toMatchObject({ status: "OCCUPIED", activeItems: [{ dishId, qty: 2 }] });
  settle(tills[1]);
  await everybodyHears();
  expect(tills.map((till) => figuresOf(till).sales)).toEqual([1860, 1860]);
  // What stayed got a ticket of its own, whose number the next order does not get, too.
  tills[1].engine.sendKotToKitchen(shop, "T6", [thali]);
  const numbers = tills[1].engine.getState(shop).kots.map(({ kotNumber }) => kotNumber);
  expect(new Set(numbers).size, String(numbers)).toBe(numbers.length);
});

test("clearing the drawer takes what the device knew of, and two that clear at once take it once", async () => {
  await openTills();
  const sell = ({ engine }: Device, tableId: string, qty = 1) => {
    engine.sendKotToKitchen(shop, tableId, [{ ...thali, qty }]);
    engine.settleTableBill(shop, tableId, "CASH");
  };
  const drawers = () => tills.map(({ engine }) => engine.getCarriedGallaBalance(shop).carriedGallaCash);
  const cleared = async () =>
    (await restaurant.serverState())!.gallaClearances.map(({ clearedAmount }) => clearedAmount);
  tills[0].engine.setAdminSecurityPin(shop, "2580");
  sell(tills[0], "T1");
  await everybodyHears();
  tills[1].isOffline = true;
  sell(tills[1], "T2");
  await restaurant.pass(2_000);
  expect(tills[0].engine.clearGallaWithPin(shop, "2580").clearedAmount).toBe(310);
  await restaurant.pass(2_000);
  tills[1].isOffline = false;
  await restaurant.pass(61_000);
  await everybodyHears();
  expect([drawers(), await cleared()]).toEqual([[310, 310], [310]]);

  // The server knows of a bill that the one who clears has not heard of.
  sell(tills[1], "T3", 2);
  await restaurant.pass(2_000);
  expect(tills[0].engine.clearGallaWithPin(shop, "2580").clearedAmount).toBe(310);
  await everybodyHears();
  expect([drawers(), await cleared()]).toEqual([
    [620, 620],
    [310, 310],
  ]);

  for (const { engine } of tills) expect(engine.clearGallaWithPin(shop, "2580").clearedAmount).toBe(620);
  await everybodyHears();
  const amounts = await cleared();
  expect([drawers(), amounts.reduce((sum, amount) => sum + amount)]).toEqual([[0, 0], 1240]);
});

test("what comes out of the recycle bin is in the drawer only if no clearance had taken its cash", async () => {
  await openTills();
  const [{ engine, counter }, other] = tills;
  engine.setAdminSecurityPin(shop, "2580");
  const spend = (amount: number) =>
    engine.addKitchenExpense(shop, { category: "SABZI_DAIRY", categoryLabel: "Sabzi", amount, note: "" });
  const bringBack = () => counter.restoreFromRecycleBin(counter.getRecycleBin(shop)[0]!.id, shop);
  const clear = async () => {
    await everybodyHears();
    engine.clearGallaWithPin(shop, "2580");
    await everybodyHears();
  };
  const drawers = () => [engine, other.engine].map((each) => each.getCarriedGallaBalance(shop).carriedGallaCash);
  const sabzi = spend(500);
  await clear();
  engine.softDeleteKitchenExpense(shop, sabzi.id);
  await clear();
  bringBack();
  await everybodyHears();
  expect(drawers()).toEqual([0, 0]);

  engine.softDeleteKitchenExpense(shop, spend(40).id);
  await clear();
  bringBack();
  await everybodyHears();
  expect(drawers()).toEqual([-40, -40]);
});

test("cash of a staff bill leaves the drawer with it, and is no new cash when the owner approves the bill later", async () => {
  await openTills();
  const [{ engine, modules }] = tills;
  engine.setAdminSecurityPin(shop, "2580");
  engine.sendKotToKitchen(shop, "T1", [thali]);
  const bill = engine.settleTableBill(shop, "T1", "CASH");
  const waiting = { ...bill, approvalStatus: "PENDING_APPROVAL" as const, updatedAt: new Date(nowMs()).toISOString() };
  modules().saveState(shop, { ...engine.getState(shop), bills: [waiting] });
  await everybodyHears();
  expect(tills[1].engine.getCarriedGallaBalance(shop)).toMatchObject({ carriedGallaCash: 0, pendingApprovalCash: 620 });
  tills[1].engine.clearGallaWithPin(shop, "2580");
  await everybodyHears();
  engine.approveBill(shop, bill.id);
  await everybodyHears();
  for (const till of tills) {
    expect(till.engine.getCarriedGallaBalance(shop)).toMatchObject({ carriedGallaCash: 0, pendingApprovalCash: 0 });
    expect(figuresOf(till).sales).toBe(620);
  }
});

test("a drawer that was never cleared holds more bills than a clearance names, and each goes out once", async () => {
  await openTills();
  const sell = ({ engine }: Device) =>
    engine.settleTableBill(shop, "PARCEL", "CASH", { pendingDraftItems: [{ ...thali, qty: 1 }] });
  tills[0].engine.setAdminSecurityPin(shop, "2580");
  sell(tills[0]);
  await everybodyHears();
  await restaurant.actAsOldCounter(({ bills }) => {
    const { closedParts: _, takes: __, ...bill } = bills[0]!;
    const hoursAgo = (hours: number) => new Date(Date.parse(bill.createdAt) - hours * 3_600_000).toISOString();
    for (let hours = 1; hours < 1_100; hours++) {
      bills.push({ ...bill, id: `old_${hours}`, billNumber: `OLD-${hours}`, createdAt: hoursAgo(hours) });
    }
  });
  for (let months = 0; months < 3; months++) await everybodyHears();

  tills[1].isOffline = true;
  sell(tills[1]);
  for (const { engine } of tills) engine.clearGallaWithPin(shop, "2580");
  tills[1].isOffline = false;
  await restaurant.pass(61_000);
  await everybodyHears();
  const { gallaClearances } = (await restaurant.serverState())!;
  expect(sumOf(gallaClearances, ({ clearedAmount }) => clearedAmount)).toBe(1_101 * 310);
  for (const { engine } of tills) expect(engine.getCarriedGallaBalance(shop).carriedGallaCash).toBe(0);
});

test("a guest's share counts as paid also after somebody has cleared the drawer without having heard of it", async () => {
  await openTills();
  const share = () => tills[0].engine.settleTableSplitBill(shop, "T5", [{ ...thali, qty: 1 }], "CASH");
  tills[0].engine.setAdminSecurityPin(shop, "2580");
  tills[0].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 3 }]);
  share();
  await everybodyHears();
  restaurant.network.lostAnswers = 1;
  share();
  await restaurant.pass(500);
  tills[1].engine.clearGallaWithPin(shop, "2580");
  await restaurant.pass(500);
  settle(tills[1]);
  restaurant.network.lostAnswers = 0;
  await restaurant.pass(61_000);
  await everybodyHears();
  expectOnBothTills({ sales: 930, due: 0, counterDue: 0, plates: 17 });
});

test("tills that bill at the same moment share no number, and one diner has one account", async () => {
  await openTills();
  const sell = ({ engine }: Device, tableId: string) => {
    engine.sendKotToKitchen(shop, tableId, [{ ...thali, qty: 1 }]);
    const guest = { customerName: "Meena", customerPhone: "98000 00007" };
    return engine.settleTableBill(shop, tableId, "UDHAAR", guest).billNumber;
  };
  for (const till of tills) {
    sell(till, "T1");
    await everybodyHears();
  }
  const numbers = [1, 2, 3].flatMap(() => tills.map((till, at) => sell(till, `T${at + 2}`)));
  expect(new Set(numbers).size).toBe(6);
  await everybodyHears();
  expect(tills[0].engine.getKhataCustomers(shop)).toMatchObject([{ totalUdhaar: 8 * 310 }]);
});

test("two tills that call off one booking give each payment back once, whatever each of them has heard", async () => {
  await openTills();
  const { id } = tills[0].engine.createEventOrder(shop, {
    hostName: "Meena",
    hostPhone: "",
    eventType: "SHAADI",
    eventDate: "2027-01-10",
    menuItems: [{ itemName: "Thali", quantity: 50, rate: 180 }],
    advanceAmount: 2_000,
  });
  await everybodyHears();
  for (const till of tills) {
    till.isOffline = true;
    till.engine.recordEventPayment(shop, id, { amount: 500 });
    till.isOffline = false;
  }
  await restaurant.pass(61_000);
  await everybodyHears();
  expect(tills[0].engine.getEventOrders(shop)).toMatchObject([{ totalPaid: 3_000 }]);
  for (const till of tills) till.isOffline = true;
  tills[1].engine.recordEventPayment(shop, id, { amount: 1_000 });
  for (const till of tills) {
    till.engine.updateEventOrder(shop, id, { status: "CANCELLED" });
    till.isOffline = false;
  }
  await restaurant.pass(61_000);
  await everybodyHears();
  for (const { engine } of tills) {
    expect(engine.getEventOrders(shop)).toMatchObject([{ totalPaid: 0 }]);
    expect(engine.getCarriedGallaBalance(shop).carriedGallaCash).toBe(0);
  }
});

test("a party is sold once, whatever two tills do with it before they have heard of each other", async () => {
  const loadBooks = async () => ({
    ...(await import("../../engines/account/eventOrderMoney.ts")),
    ...(await import("../../engines/account/money.ts")),
    ...(await import("../../engines/account/otherMoney.ts")),
    ...(await import("../../engines/account/profit.ts")),
  });
  const books = new Map<string, Awaited<ReturnType<typeof loadBooks>>>();
  await openTills(async (name) => books.set(name, await loadBooks()));
  for (const { name } of tills) books.get(name)!.beginOneAccount(shop);
  const { id } = tills[0].engine.createEventOrder(shop, {
    hostName: "Meena",
    hostPhone: "",
    eventType: "SHAADI",
    eventDate: "2026-12-30",
    menuItems: [{ itemName: "Thali", quantity: 20, rate: 200 }],
    advanceAmount: 3_000,
  });
  await everybodyHears();
  type Deed = (engine: Device["engine"]) => unknown;
  const complete: Deed = (engine) => engine.updateEventOrder(shop, id, { status: "COMPLETED" });
  const reopen: Deed = (engine) => engine.updateEventOrder(shop, id, { status: "BOOKED" });
  const takeRest: Deed = (engine) => engine.recordEventPayment(shop, id, { amount: 1_000 });
  const atOnce = async (...deeds: readonly [Deed, Deed?]) => {
    for (const till of tills) till.isOffline = true;
    for (const [at, deed] of deeds.entries()) {
      const { name, engine } = tills[at]!;
      const bookkeeping = { actor: { id: name, name }, isRestaurant: true };
      if (deed) books.get(name)!.bookEventOrder(shop, bookkeeping, () => deed(engine));
    }
    for (const till of tills) till.isOffline = false;
    await restaurant.pass(61_000);
    await everybodyHears();
    for (const { name } of tills) books.get(name)!.handOverOtherMoney(shop);
    await everybodyHears();
  };
  const expectOfToday = async (count: number, sales: number, refunds: number, day = toLocalDateKey(nowMs())) => {
    const { billedSales } = closingFigures(restaurantDay((await restaurant.serverState())!, deviceDay(day)));
    expect(billedSales).toBe(sales);
    for (const { name, engine } of tills) {
      expect(engine.getSales(shop, day), name).toMatchObject({ count, sales, refunds });
      expect(books.get(name)!.profitIn(shop, day, day), name).toMatchObject({
        billCount: count,
        billedSales: sales,
        givenBack: refunds,
      });
    }
  };

  await atOnce(complete, takeRest);
  await expectOfToday(1, 4_000, 0);
  await atOnce(reopen);
  await expectOfToday(0, 0, 0);
  await atOnce(complete, complete);
  await expectOfToday(1, 4_000, 0);
  vi.setSystemTime(nowMs() + 24 * 3_600_000);
  await atOnce(reopen, reopen);
  await expectOfToday(0, 0, 4_000);
  await atOnce(complete);
  await expectOfToday(0, 0, 0);

  // A new phone begins with this month's books, and leaves the days alone.
  vi.setSystemTime(Date.parse("2027-01-20T06:00:00Z"));
  const menuItems = [{ itemName: "Thali", quantity: 19, rate: 200 }];
  await atOnce((engine) => engine.updateEventOrder(shop, id, { menuItems }));
  vi.setSystemTime(nowMs() + 24 * 3_600_000);
  const phone = await restaurant.openDevice("Bittu");
  void phone.engine.pullFromServer(shop);
  for (let turn = 0; turn < 200 && phone.engine.getEventOrders(shop).length === 0; turn++) await restaurant.pass(5);
  books.get("Bittu")!.handOverOtherMoney(shop);
  await everybodyHears();
  await expectOfToday(0, 0, 200, "2027-01-20");
  await expectOfToday(0, 0, 0);

  await atOnce(reopen);
  await atOnce((engine) => engine.deleteEventOrder(shop, id), complete);
  await expectOfToday(0, 0, 3_800);
});

test("two tills that give a new diner the first udhaar open one account", async () => {
  await openTills();
  for (const [at, { engine }] of tills.entries()) {
    engine.sendKotToKitchen(shop, `T${at + 1}`, [{ ...thali, qty: 1 }]);
    engine.settleTableBill(shop, `T${at + 1}`, "UDHAAR", { customerName: "Meena", customerPhone: "98000 00007" });
  }
  await everybodyHears();
  const [account, ...others] = tills[1].engine.getKhataCustomers(shop);
  expect([account!.totalUdhaar, others]).toEqual([620, []]);
  tills[0].engine.recordKhataPayment(shop, account!.id, 620);
  await everybodyHears();
  expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 18 });
});

test("whoever pays first eats, too, and the kitchen sees what changes on a table", async () => {
  await openTills();
  const [{ engine }, kitchen] = [tills[0], tills[1].engine];
  const queue = () =>
    kitchen
      .getActiveKots(shop)
      .map(({ id, items }) => [
        ...items.map(({ qty }) => qty),
        ...(getTicketChanges(shop).get(id) ?? []).map(({ qty }) => (qty > 0 ? `+${qty}` : `${qty}`)),
      ]);
  const { getTicketChanges } = tills[1].modules();
  const serveAll = () => {
    for (const { id } of kitchen.getActiveKots(shop)) kitchen.markKotServed(shop, id);
  };
  engine.settleTableBill(shop, "PARCEL", "CASH", { pendingDraftItems: [thali] });
  await everybodyHears();
  expect(queue()).toEqual([[2]]);
  serveAll();

  // A ticket, of which a plate was taken off again, and dishes that were only picked, at both tills at once.
  engine.sendKotToKitchen(shop, "T4", [{ ...thali, qty: 3 }]);
  engine.updateActiveTableItem(shop, "T4", 0, { qty: 2 });
  engine.saveTableHeldOrder(shop, "T4", { draftItems: [{ ...thali, dishId: "dal" }] });
  await everybodyHears();
  for (const till of tills) {
    const { heldDraftItems = [] } = till.engine.getTables(shop).find(({ id }) => id === "T4")!;
    till.engine.settleTableBill(shop, "T4", "CASH", { pendingDraftItems: heldDraftItems });
  }
  await everybodyHears();
  expect(queue()).toEqual([[3, "-1"], [2]]);
  serveAll();

  engine.sendKotToKitchen(shop, "T5", [thali]);
  engine.updateActiveTableItem(shop, "T5", 0, { qty: 3 });
  await everybodyHears();
  expect(queue()).toEqual([[2, "+1"]]);
  engine.updateActiveTableItem(shop, "T5", 0, { qty: 0 });
  await everybodyHears();
  expect(queue()).toEqual([[2, "-2"]]);
});

test.each([
  ["before", 310, 1, "Your bill KV-"],
  ["after", 620, 2, "already paid on another till, so it stays on KOT #1"],
] as const)(
  "a plate taken off %s the other till's bill arrives is cooked as it is paid",
  async (when, sales, plates, said) => {
    await openTills();
    tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
    await everybodyHears();
    const [waiter, cashier] = tills;
    for (const till of tills) till.isOffline = true;
    waiter.engine.updateActiveTableItem(shop, "T5", 0, { qty: 1, reason: "Guest ne mana kiya" });
    settle(cashier);
    for (const till of when === "before" ? [waiter, cashier] : [cashier, waiter]) {
      till.isOffline = false;
      await restaurant.pass(61_000);
    }
    await everybodyHears();
    expectOnBothTills({ sales, due: 0, counterDue: 0, plates: 20 - plates });
    const { wantedOn } = waiter.modules();
    for (const { engine } of tills)
      expect(engine.getState(shop).kots.flatMap(wantedOn)).toMatchObject([{ qty: plates }]);
    expect(told).toEqual([expect.stringContaining(said)]);
  },
);

test.each([0, 1])(
  "what a guest orders while a till takes his order off, %i of it paid, is still billed",
  async (paid) => {
    await openTills();
    const { id: dalId } = tills[0].engine.addDish(shop, { name: "Dal", fullPrice: 54 });
    await everybodyHears();
    const { dishId } = thali;
    const { session } = await restaurant.orderAsGuest("T5", [{ dishId: dalId, qty: 3 }]);
    await everybodyHears();
    tills[0].isOffline = true;
    const [dal] = tills[0].engine.getTables(shop).find(({ id }) => id === "T5")!.activeItems;
    if (paid) tills[0].engine.settleTableSplitBill(shop, "T5", [{ ...dal!, qty: paid }], "CASH");
    tills[0].engine.updateActiveTableItem(shop, "T5", 0, { qty: 0 });
    await restaurant.changeAsGuest("T5", session!.sessionId, [{ dishId, qty: 2 }]);
    tills[0].isOffline = false;
    await restaurant.pass(61_000);
    await everybodyHears();
    settle(tills[0]);
    await everybodyHears();
    // All the dal is back on the stock.
    expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 25 });
    expect(tills[1].engine.getState(shop).kots.flatMap(tills[1].modules().wantedOn)).toMatchObject([{ qty: 2 }]);
  },
);

const linesOf = (lines: readonly { qty: number; name: string; portion: string }[]) =>
  lines.map(({ qty, name, portion }) => `${qty} ${name} ${portion}`).sort();
const makeHalf = ({ engine }: Device) =>
  engine.updateActiveTableItem(shop, "T5", 0, { portion: "HALF", unitPrice: 200, reason: "Guest ne mana kiya" });

test.each([
  { when: "before", isBilledToo: false, paid: "2 Thali FULL" },
  { when: "after", isBilledToo: false, paid: "2 Thali FULL" },
  { when: "before", isBilledToo: true, paid: "2 Thali HALF" },
  { when: "after", isBilledToo: true, paid: "2 Thali FULL" },
])(
  "a portion changed $when the other till's bill arrives (billed here as well: $isBilledToo) is cooked as it is paid",
  async ({ when, isBilledToo, paid }) => {
    await openTills();
    tills[0].engine.sendKotToKitchen(shop, "T5", [thali]);
    await everybodyHears();
    for (const till of tills) till.isOffline = true;
    makeHalf(tills[0]);
    if (isBilledToo) settle(tills[0]);
    settle(tills[1]);
    for (const till of when === "before" ? tills : tills.toReversed()) {
      till.isOffline = false;
      await restaurant.pass(61_000);
    }
    await everybodyHears();
    const { kots, bills } = (await restaurant.serverState())!;
    const standing = bills.filter(({ approvalStatus }) => approvalStatus === "APPROVED");
    expect(linesOf(standing.flatMap(({ items }) => items))).toEqual([paid]);
    expect(linesOf(kots.flatMap(tills[0].modules().wantedOn))).toEqual([paid]);
  },
);

test("a portion that a till changes while the guest changes his order becomes the other one only where it still is", async () => {
  await openTills();
  const [{ engine }, other] = tills;
  engine.updateDish(shop, thali.dishId, { supportsHalf: true, halfPrice: 200 });
  const { id: dalId } = engine.addDish(shop, { name: "Dal", fullPrice: 54 });
  await everybodyHears();
  const { dishId } = thali;
  for (const [wanted, lines] of [
    [[{ dishId, portion: "HALF", qty: 1 }], ["1 Thali HALF"]],
    [[{ dishId: dalId, qty: 1 }], ["1 Dal FULL"]],
    [[{ dishId, qty: 3 }], ["1 Thali HALF", "2 Thali FULL"]],
  ] as const) {
    const { session } = await restaurant.orderAsGuest("T5", [{ dishId, qty: 1 }]);
    await everybodyHears();
    tills[0].isOffline = true;
    makeHalf(tills[0]);
    await restaurant.changeAsGuest("T5", session!.sessionId, [...wanted]);
    tills[0].isOffline = false;
    await restaurant.pass(61_000);
    await everybodyHears();
    const [cooked] = other.engine.getActiveKots(shop).filter(({ isPaid }) => !isPaid);
    expect(linesOf(tills[0].modules().wantedOn(cooked!))).toEqual(lines);
    expect(linesOf(settle(tills[1]).items)).toEqual(lines);
    await everybodyHears();
  }
});

test("of two tills that print on the kitchen's one printer, one prints a waiter's ticket", async () => {
  await openTills();
  const { kot } = (await restaurant.openDevice("waiter")).engine.sendKotToKitchen(shop, "T5", [thali]);
  await everybodyHears();
  const isOurs = () => tills.map(({ engine }) => engine.claimTicket(shop, kot.id, "192.168.1.50:9100"));
  expect(isOurs()).toEqual([true, true]);
  tills[0].engine.markKotServed(shop, kot.id);
  await everybodyHears();
  expect(isOurs().sort()).toEqual([false, true]);
});

test("what the counter holds stays held when a waiter sends the same dish", async () => {
  await openTills();
  tills[0].engine.saveTableHeldOrder(shop, "T5", { draftItems: [{ ...thali, qty: 3 }] });
  await everybodyHears();
  tills[1].engine.sendKotToKitchen(shop, "T5", [{ ...thali, qty: 1 }], undefined, "Ravi", "WAITER");
  await everybodyHears();
  expect(tills[0].engine.getTables(shop).find(({ id }) => id === "T5")).toMatchObject({
    activeItems: [{ qty: 1 }],
    heldDraftItems: [{ qty: 3 }],
  });
});

test("two tills that pick dishes for one table at once hold what both picked, each dish once", async () => {
  await openTills();
  const dal = { ...thali, dishId: "dal", name: "Dal", qty: 1 };
  const held = ({ engine }: Device) => engine.getTables(shop).find(({ id }) => id === "T5")?.heldDraftItems ?? [];
  const pick = (till: Device, line: TableOrderItem) =>
    till.engine.saveTableHeldOrder(shop, "T5", { draftItems: addLine(held(till), line) });
  const heldOnBoth = () => tills.map((till) => held(till).map(({ name, qty }) => `${qty} ${name}`));

  pick(tills[0], thali);
  await everybodyHears();
  pick(tills[0], { ...thali, qty: 1 });
  pick(tills[1], dal);
  await everybodyHears();
  expect(heldOnBoth().map((lines) => lines.sort())).toEqual([
    ["1 Dal", "3 Thali"],
    ["1 Dal", "3 Thali"],
  ]);

  // What one of them has sent meanwhile does not come back with what the other picks.
  tills[0].engine.sendKotToKitchen(shop, "T5", held(tills[0]));
  pick(tills[1], dal);
  await everybodyHears();
  expect(heldOnBoth()).toEqual([["1 Dal"], ["1 Dal"]]);
});

const sendHeld = ({ engine }: Device) => {
  const { heldDraftItems = [] } = engine.getTables(shop).find(({ id }) => id === "T5")!;
  return engine.sendKotToKitchen(shop, "T5", heldDraftItems);
};

test.each([
  ["two tills send it", [sendHeld, sendHeld]],
  ["one till sends it and another settles", [sendHeld, settle]],
  ["one till settles and another sends it", [settle, sendHeld]],
])("what the counter holds for a table is cooked and paid once when %s", async (_, deeds) => {
  await openTills();
  tills[0].engine.saveTableHeldOrder(shop, "T5", { draftItems: [thali] });
  await everybodyHears();
  for (const [at, act] of deeds.entries()) act(tills[at]!);
  await everybodyHears();
  const cooking = tills.map(({ engine }) => engine.getActiveKots(shop).map(({ items }) => items[0]?.qty));
  expect(cooking).toEqual([[2], [2]]);
  if (!deeds.includes(settle)) settle(tills[1]);
  await everybodyHears();
  expect(tills.map(({ engine }) => engine.getTables(shop).filter(({ status }) => status !== "VACANT"))).toEqual([
    [],
    [],
  ]);
  expectOnBothTills({ sales: 620, due: 0, counterDue: 0, plates: 18 });
});

test.each([
  ["pays at once", () => undefined],
  [
    "has his dishes cooked first",
    ({ engine }: Device) => engine.sendKotToKitchen(shop, "PARCEL", [{ ...thali, qty: 1 }]),
  ],
])("two tills at the parcel counter serve a customer each, also where the first %s", async (_, begin) => {
  await openTills();
  const guests = ["Meena", "Kabir"];
  for (const [at, { engine }] of tills.entries()) {
    const draftItems = [{ ...thali, qty: at + 1 }];
    engine.saveTableHeldOrder(shop, "PARCEL", { draftItems, customerName: guests[at]! });
    await restaurant.pass(100);
  }
  begin(tills[0]);
  await everybodyHears();
  for (const [at, { engine }] of tills.entries()) {
    const place = engine.getTables(shop).find(({ customerName }) => customerName === guests[at])!;
    const { heldDraftItems: pendingDraftItems = [] } = place;
    const { items } = engine.settleTableBill(shop, place.id, "CASH", { pendingDraftItems });
    expect(items).toMatchObject([{ qty: at + 1 }]);
    await everybodyHears();
  }
  expect(tills.map(({ engine }) => engine.getTables(shop).filter(({ status }) => status !== "VACANT"))).toEqual([
    [],
    [],
  ]);
  expectOnBothTills({ sales: 930, due: 0, counterDue: 0, plates: 17 });
});

const parcelsOn = ({ engine }: Device) =>
  engine
    .getTables(shop)
    .filter(({ slotType, status }) => slotType === "PARCEL" && status !== "VACANT")
    .map(({ id, customerName, assignedWaiter }) => [id, customerName ?? assignedWaiter]);

test("a parcel's customer keeps his name, whoever was served at his place while nobody heard his till", async () => {
  await openTills();
  const [asha, ravi] = tills;
  asha.isOffline = true;
  asha.engine.saveTableHeldOrder(shop, "PARCEL", { draftItems: [thali], customerName: "Meena" });
  asha.engine.sendKotToKitchen(shop, "PARCEL", [thali]);
  ravi.engine.settleTableBill(shop, "PARCEL", "CASH", { pendingDraftItems: [thali] });
  await restaurant.pass(2_000);
  ravi.engine.saveTableHeldOrder(shop, "PARCEL", { draftItems: [thali], customerName: "Kabir" });
  await restaurant.pass(2_000);
  asha.isOffline = false;
  await restaurant.pass(61_000);
  await everybodyHears();
  expect(parcelsOn(ravi)).toEqual([
    ["PARCEL", "Meena"],
    ["PARCEL_2", "Kabir"],
  ]);

  // Whoever ordered there after her bill was printed is somebody else.
  asha.engine.sendKotToKitchen(shop, "PARCEL", [thali]);
  await restaurant.pass(200);
  ravi.engine.markBillPrinted(shop, "PARCEL");
  await everybodyHears();
  ravi.engine.settleTableBill(shop, "PARCEL", "CASH");
  await everybodyHears();
  expect(parcelsOn(asha)[0]).toEqual(["PARCEL", undefined]);
});

test("a parcel place is free once a dish was tapped there and taken off, and taken once a waiter has begun", async () => {
  await openTills();
  const [asha, ravi] = tills;
  ravi.engine.settleTableBill(shop, "PARCEL", "CASH", { pendingDraftItems: [thali] });
  await restaurant.pass(2_000);
  restaurant.network.lostAnswers = 1;
  asha.engine.saveTableHeldOrder(shop, "PARCEL", { draftItems: [thali] });
  await restaurant.pass(1_000);
  asha.engine.saveTableHeldOrder(shop, "PARCEL", { draftItems: [] });
  restaurant.network.lostAnswers = 0;
  await restaurant.pass(61_000);
  await everybodyHears();
  expect(tills.map(parcelsOn)).toEqual([[], []]);

  asha.isOffline = true;
  asha.clock.aheadMs = 3_600_000;
  asha.engine.saveTableHeldOrder(shop, "PARCEL", { draftItems: [thali] });
  asha.engine.sendKotToKitchen(shop, "PARCEL", [thali]);
  asha.isOffline = false;
  await restaurant.pass(61_000);
  await everybodyHears();
  asha.isOffline = true;
  ravi.engine.updateActiveTableItem(shop, "PARCEL", 0, { qty: 0 });
  await restaurant.pass(2_000);
  ravi.engine.syncTableDraftOccupancy(shop, "PARCEL", true, "Ravi");
  await restaurant.pass(2_000);
  asha.isOffline = false;
  await restaurant.pass(61_000);
  await everybodyHears();
  expect(tills.map(parcelsOn)).toEqual([[["PARCEL", "Ravi"]], [["PARCEL", "Ravi"]]]);
});

test("a new shop's first bill is today's, although its clock runs a day ahead", async () => {
  restaurant = await openRestaurant(diceOf(1));
  const till = await restaurant.openDevice("Asha", 26 * 3_600_000);
  till.isOffline = true;
  till.engine.sendKotToKitchen(shop, "T5", [{ ...thali, dishId: "dal" }]);
  till.engine.settleTableBill(shop, "T5", "CASH");
  till.isOffline = false;
  await restaurant.pass(61_000);
  expect((await restaurant.serverState())!.bills).toMatchObject([{ createdAt: expect.stringMatching(/^2026-12-30/) }]);
});
