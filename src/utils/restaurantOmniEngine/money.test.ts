import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { addDays, todayKey } from "../../shared/days.ts";
import { DukanStoreEngine as counter } from "../dukanStoreEngine/index.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import { resolveKitchenExpensePaymentMode, RestaurantOmniEngine as restaurant } from "./index.ts";
import { mirrorKhata } from "./khataMirror.ts";
import { joinCopies } from "./merge/index.ts";
import { saveState } from "./outsideChanges.ts";
import { line, newShop } from "./testRestaurant.ts";
import type { RestaurantOmniState } from "./types.ts";

afterEach(() => setClock());

const galla = (shop: string) => restaurant.getCarriedGallaBalance(shop).carriedGallaCash;

function sell(shop: string, amount: number, mode: "CASH" | "UPI" | "UDHAAR", tableId = "T1") {
  restaurant.sendKotToKitchen(shop, tableId, [line("thali", amount)]);
  return restaurant.settleTableBill(shop, tableId, mode, { customerName: "Asha", customerPhone: "9000000001" });
}

test("the drawer holds the cash of everything booked since it was cleared", () => {
  const shop = newShop();
  expect(() => restaurant.clearGallaWithPin(shop, "")).toThrow("Invalid Admin Security PIN.");
  counter.setAdminSecurityPin(shop, "4321");
  let first = "";
  const correctFirst = (dish: string, price: number) =>
    restaurant.updateBill(shop, first, { items: [line(dish, price)] });
  const steps: [string, () => unknown, number][] = [
    ["a cash bill", () => (first = sell(shop, 500, "CASH").id), 500],
    ["a UPI bill", () => sell(shop, 300, "UPI"), 500],
    ["money put in", () => restaurant.addGallaMoneyIn(shop, { amount: 1000, reason: "" }), 1500],
    [
      "an online order in cash",
      () =>
        restaurant.recordOnlinePlatformOrder(shop, {
          platform: "SWIGGY",
          items: [line("x", 90)],
          paymentStatus: "COD",
        }),
      1500,
    ],
    [
      "kharcha",
      () =>
        restaurant.addKitchenExpense(shop, { category: "SABZI_DAIRY", categoryLabel: "Sabzi", amount: 200, note: "" }),
      1300,
    ],
    [
      "kharcha by UPI",
      () =>
        restaurant.addKitchenExpense(shop, {
          category: "GAS_CYLINDER",
          categoryLabel: "Gas",
          amount: 900,
          note: "refill (UPI)",
        }),
      1300,
    ],
    ["credit", () => sell(shop, 400, "UDHAAR"), 1300],
    [
      "credit repaid in cash",
      () => restaurant.recordKhataPayment(shop, restaurant.getKhataCustomers(shop)[0]!.id, 250),
      1550,
    ],
    [
      "the diner's account deleted",
      () => restaurant.softDeleteKhataAccount(shop, restaurant.getKhataCustomers(shop)[0]!.id),
      1550,
    ],
    [
      "a vendor paid, on a day that nobody can read",
      () =>
        restaurant.syncRawMaterialState(shop, {
          payments: [
            { id: "p1", amount: 150, mode: "CASH", paymentDate: "1 Jan 2027", createdAt: new Date().toISOString() },
          ],
        }),
      1400,
    ],
    [
      "a salary paid, dated next month",
      () =>
        restaurant.syncStaffPayrollState(shop, {
          payments: [{ id: "s1", amount: 400, mode: "GALLA", paymentDate: addDays(todayKey(), 30) }],
        }),
      1000,
    ],
    ["the drawer cleared", () => restaurant.clearGallaWithPin(shop, "4321"), 0],
    ["the next bill, in the same moment", () => sell(shop, 70, "CASH"), 70],
    ["a mistyped price on a bill whose cash is out", () => correctFirst("thali", 450), 70],
    ["a dearer dish taken off it, and paid back", () => correctFirst("naan", 400), 20],
  ];
  for (const [what, step, expected] of steps) {
    step();
    expect(galla(shop), what).toBe(expected);
  }
  expect(restaurant.getCarriedGallaBalance(shop).lastClearance?.clearedAmount).toBe(1000);
  expect(() => restaurant.clearGallaWithPin(shop, "0000")).toThrow("Invalid Admin Security PIN.");
  expect(() => restaurant.addGallaMoneyIn(shop, { amount: 0, reason: "" })).toThrow("greater than zero");
});

test("a kitchen expense went by UPI when it says so as a word", () => {
  const notes = { "Gas refill (UPI)": "UPI", "paid by upi": "UPI", UPIPAY: "CASH", "": "CASH" };
  for (const [note, mode] of Object.entries(notes)) expect(resolveKitchenExpensePaymentMode({ note }), note).toBe(mode);
  expect(resolveKitchenExpensePaymentMode({ note: "UPI nahi chala", paymentMode: "CASH" })).toBe("CASH");
});

test("an account opened twice is one account, and pays no more than it owes", () => {
  const shop = newShop();
  const diner = { name: " Sunita  Rao ", phone: "", accountTag: "Monthly Tiffin", initialUdhaar: 300 };
  const account = restaurant.addKhataCustomer(shop, diner);
  expect(account).toMatchObject({
    totalUdhaar: 300,
    lastBillDate: "Opening Balance",
    directUdhaarEntries: [{ amount: 300 }],
  });
  const again = restaurant.addKhataCustomer(shop, {
    ...diner,
    name: "sunita rao",
    phone: "9000000009",
    initialUdhaar: 50,
  });
  expect(again).toMatchObject({ id: account.id, phone: "9000000009", totalUdhaar: 350, accountTag: "Monthly Tiffin" });
  expect(restaurant.recordKhataPayment(shop, account.id, 500)).toMatchObject({
    totalUdhaar: 0,
    totalPaid: 350,
    recoveryHistory: [{ amount: 350, remainingAfter: 0 }],
  });
  expect(restaurant.recordKhataPayment(shop, account.id, 1)).toBeNull();
  expect(restaurant.updateKhataCustomer(shop, account.id, { name: " ", totalUdhaar: 80 })).toMatchObject({
    name: "Sunita  Rao",
    totalUdhaar: 80,
  });
});

test("credit on a picked account names its mobile, and waits with the counter's for the server", () => {
  const shop = newShop();
  const { id } = restaurant.addKhataCustomer(shop, { name: "Asha", phone: "9000000001", accountTag: "" });
  restaurant.sendKotToKitchen(shop, "T1", [line("thali", 250)]);
  restaurant.settleTableBill(shop, "T1", "UDHAAR", { khataCustomerId: id });
  expect(restaurant.getKhataCustomers(shop)[0]!.billHistory).toMatchObject([{ customerPhone: "9000000001" }]);
  const waiting = OfflineSyncEngine.getSnapshot().queue.filter(({ tenantId }) => tenantId === shop);
  expect(waiting).toMatchObject([{ type: "KHATA_DEBIT", payload: { customerName: "Asha", amount: 250 } }]);
});

test("what a diner pays back at the counter khata is paid in the restaurant's too, also when it is corrected", () => {
  const shop = newShop();
  sell(shop, 500, "UDHAAR");
  const account = counter.getState(shop).customers[0]!;
  const payment = counter.collectUdhaarPayment(account.id, 300, "CASH", undefined, shop)!;
  const steps: [string, () => unknown, due: number, galla: number][] = [
    ["collected", () => {}, 200, 300],
    ["another bill on credit", () => sell(shop, 100, "UDHAAR"), 300, 300],
    ["corrected", () => counter.updateUdhaarPayment(payment.id, { amountPaid: 250 }, shop), 350, 250],
    ["deleted", () => counter.softDeleteUdhaarPayment(payment.id, "Owner", shop), 600, 0],
    ["restored", () => counter.restoreFromRecycleBin(counter.getRecycleBin(shop)[0]!.id, shop), 350, 250],
    [
      "the rest, at the restaurant",
      () => restaurant.recordKhataPayment(shop, restaurant.getKhataCustomers(shop)[0]!.id, 999),
      0,
      600,
    ],
  ];
  for (const [what, step, due, cash] of steps) {
    step();
    const dues = [restaurant.getKhataCustomers(shop)[0]!.totalUdhaar, counter.getState(shop).customers[0]!.totalUdhaar];
    expect([...dues, galla(shop)], what).toEqual([due, due, cash]);
  }

  const other = newShop();
  const person = { customerName: "Asha", customerPhone: "9000000001" };
  const ownCredit = counter.addUdhaarDebit({ ...person, amount: 400, billItemNote: "" }, other)!;
  const own = counter.collectUdhaarPayment(ownCredit.id, 400, "CASH", undefined, other)!;
  sell(other, 300, "UDHAAR");
  counter.updateUdhaarPayment(own.id, { amountPaid: 350 }, other);
  expect(restaurant.getKhataCustomers(other)[0]!.totalUdhaar).toBe(300);
  expect(counter.getState(other).customers[0]!.totalUdhaar).toBe(350);
});

test("a device that joins later takes over dues from the day on which they were made", () => {
  const shop = newShop();
  const { id } = restaurant.addKhataCustomer(shop, { name: "Asha", phone: "", accountTag: "" });
  const due = (dateIso: string, amount: number) => ({ id: dateIso, accountId: id, kind: "BILL", dateIso, due: amount });
  const khataEntries = [due("2026-08-02T10:00:00.000Z", 300), due("2026-07-01T10:00:00.000Z", 50)];
  const state = { ...restaurant.getState(shop), khataEntries } as unknown as RestaurantOmniState;
  mirrorKhata(shop, { ...state, deviceSync: { ...state.deviceSync!, mirrored: {} } }, { accountIds: new Set([id]) });
  expect(counter.getState(shop).customers).toMatchObject([
    { totalUdhaar: 350, udhaarGivenAt: "2026-08-02T10:00:00.000Z" },
  ]);
});

test("a device that joins later does not take two guests with one mobile for one, also where it knows one of them", () => {
  const [old, shop] = [newShop(), newShop()];
  const phone = "9000000001";
  const [asha, meena] = ["Asha", "Meena"].map((name, at) =>
    restaurant.addKhataCustomer(old, { name, phone: `900000000${at + 1}`, accountTag: "", initialUdhaar: 300 + at }),
  );
  restaurant.updateKhataCustomer(old, meena!.id, { phone });
  counter.addUdhaarDebit({ customerName: "Asha", customerPhone: phone, amount: 50 }, shop);
  const state = restaurant.getState(old);
  const accountIds = new Set([asha!.id, meena!.id]);
  mirrorKhata(shop, { ...state, deviceSync: { ...state.deviceSync!, mirrored: {} } }, { accountIds });
  expect(counter.getState(shop).customers).toMatchObject([
    { name: "Meena", phone, totalUdhaar: 301 },
    { name: "Asha", phone, totalUdhaar: 350 },
  ]);
});

test("a bill deleted before its books were handed to a new device comes back there with its credit, once", () => {
  const old = newShop();
  const shop = newShop();
  const { tables } = restaurant.getState(old);
  const order = { pendingDraftItems: [line("dal", 133)], customerName: "Meena", customerPhone: "9826012346" };
  const bill = restaurant.settleTableBill(old, tables[0]!.id, "UDHAAR", order);
  restaurant.softDeleteBill(old, bill.id);
  const due = () =>
    restaurant.getKhataCustomers(shop).map(({ totalUdhaar, billHistory }) => [totalUdhaar, billHistory?.length]);

  saveState(shop, restaurant.getState(old), true, false);
  expect(due()).toEqual([[0, 1]]);
  const { payload, ...binned } = counter.getRecycleBin(old)[0]!;
  const { id } = counter.pushToRecycleBin({ ...binned, businessId: shop, payload }, shop);
  counter.restoreFromRecycleBin(id, shop);
  expect(due()).toEqual([[133, 1]]);
});

test("yesterday's bills leave today's figures at midnight", () => {
  const shop = newShop();
  let now = new Date(2026, 11, 30, 23, 50).getTime();
  setClock(() => now);
  sell(shop, 300, "CASH");
  restaurant.addKhataCustomer(shop, { name: "Asha", phone: "", accountTag: "", initialUdhaar: 50 });
  restaurant.recordKhataPayment(shop, restaurant.getKhataCustomers(shop)[0]!.id, 20);
  expect(restaurant.getDashboardStats(shop)).toMatchObject({
    todaySelling: 300,
    todayNetProfit: 290,
    vacantTablesCount: 12,
    totalTablesCount: 14,
  });
  now += 20 * 60_000;
  expect(restaurant.getDashboardStats(shop)).toMatchObject({ todaySelling: 0, monthNetProfit: 290 });
  expect(restaurant.getBills(shop)[0]!.isToday).toBe(false);
  sell(shop, 120, "CASH", "PARCEL");
  expect(restaurant.getParcelOrdersSummary(shop)).toMatchObject({
    totalParcelSales: 120,
    orders: [{ timeLabel: "12:10 am" }],
  });
  expect(restaurant.getParcelOrdersSummary(shop, "YESTERDAY").totalParcelsCount).toBe(0);
});

test("a price that is put right after a clearing moves no cash, on whatever lines the dishes stand then", () => {
  const shop = newShop();
  counter.setAdminSecurityPin(shop, "4321");
  let now = Date.parse("2026-12-30T13:00:00Z");
  setClock(() => now++);
  restaurant.sendKotToKitchen(shop, "T1", [line("thali", 500, 2), line("lassi", 80)]);
  const { id } = restaurant.settleTableBill(shop, "T1", "CASH");
  restaurant.clearGallaWithPin(shop, "4321");
  now += 24 * 3600_000;
  restaurant.updateBill(shop, id, { items: [line("thali", 450), line("lassi", 80), line("thali", 450)] });
  expect(galla(shop)).toBe(0);
  restaurant.updateBill(shop, id, { items: [line("thali", 450, 2)] });
  expect(galla(shop)).toBe(-80);
});

test("a booking is paid in instalments until nothing is left", () => {
  const shop = newShop();
  const order = restaurant.createEventOrder(shop, {
    hostName: "Meera",
    hostPhone: "",
    eventType: "SHAADI",
    eventDate: "2027-02-01T00:00",
    menuItems: [
      { itemName: "Thali", quantity: 50, rate: 180 },
      { itemName: "Mithai", quantity: 2.5, rate: 99.6 },
      { itemName: "", quantity: 1, rate: 5 },
    ],
    advanceAmount: 2000,
  });
  expect(order).toMatchObject({
    bookingNumber: "EVT-201",
    eventDate: "2027-02-01",
    totalAmount: 9250,
    remainingBalance: 7250,
    payments: [{ receiptNumber: "EVR-201-1" }],
  });
  expect(restaurant.recordEventPayment(shop, order.id, { amount: 10_000, mode: "UPI" })).toMatchObject({
    remainingBalance: 0,
    payments: [{}, { receiptNumber: "EVR-201-2", note: "Final Settlement Payment" }],
  });
  expect(
    restaurant.updateEventOrder(shop, order.id, { menuItems: [{ itemName: "Thali", quantity: 80, rate: 180 }] }),
  ).toMatchObject({ totalAmount: 14_400, remainingBalance: 2400 });

  // 2,000 came in cash and goes back out of the drawer, once.
  expect(galla(shop)).toBe(2000);
  restaurant.updateEventOrder(shop, order.id, { status: "CANCELLED" });
  expect(restaurant.updateEventOrder(shop, order.id, { status: "CANCELLED" })).toMatchObject({ totalPaid: 0 });
  expect(galla(shop)).toBe(0);
});

test("cleared test data starts numbers again and stays out of the khata", () => {
  const shop = newShop();
  sell(shop, 400, "UDHAAR");
  restaurant.addDish(shop, { name: "Dal", fullPrice: 100 });
  const state = restaurant.resetRestaurantTestData(shop);
  expect(state).toMatchObject({
    bills: [],
    kots: [],
    khataCustomers: [],
    nextBillNumber: 101,
    nextKotNumber: 1,
    menu: [{ name: "Dal" }],
  });
  expect(counter.getState(shop).customers[0]?.totalUdhaar).toBe(0);
  expect(sell(shop, 50, "UDHAAR").billNumber).toBe("KV-101");
  expect(restaurant.getKhataCustomers(shop)[0]!.totalUdhaar).toBe(50);
});

test("a clearing that an older page had dated years ahead empties the drawer until the next one, and no longer", () => {
  const shop = newShop();
  const ahead = { ...restaurant.getState(shop), restaurantMeta: { gallaClearedAtIso: "2028-02-04T06:04:47.524Z" } };
  const gallaClearedAtIso = new Date().toISOString();
  const heard = (unsent: Record<string, string>) =>
    joinCopies(ahead, { restaurantMeta: { gallaClearedAtIso } }, { unsent }).state.restaurantMeta;
  expect(heard({})).toEqual({ gallaClearedAtIso });
  expect(heard({ "restaurantMeta/gallaClearedAtIso": "" })).toEqual(ahead.restaurantMeta);
});

test("what is sold after a clearing counts, also when the clock had run ahead and was put right", () => {
  const shop = newShop();
  counter.setAdminSecurityPin(shop, "4321");
  let now = Date.parse("2026-12-30T13:00:00Z");
  setClock(() => now++);
  sell(shop, 500, "CASH");
  restaurant.clearGallaWithPin(shop, "4321");
  restaurant.resetRestaurantTestData(shop, {});
  const server = restaurant.getState(shop);

  now -= 3 * 3600_000;
  sell(shop, 200, "CASH");
  sell(shop, 70, "UDHAAR");
  restaurant.addGallaMoneyIn(shop, { amount: 30, reason: "" });
  expect(galla(shop)).toBe(230);
  expect(restaurant.getKhataCustomers(shop)).toMatchObject([{ totalUdhaar: 70 }]);
  const { bills, kots, khataCustomers } = joinCopies(server, restaurant.getState(shop), {}).state;
  expect([bills.length, kots.length, khataCustomers[0]?.totalUdhaar]).toEqual([2, 2, 70]);

  restaurant.clearGallaWithPin(shop, "4321");
  expect(galla(shop)).toBe(0);
  sell(shop, 40, "CASH");
  expect(galla(shop)).toBe(40);
});
