/** The restaurant's routes as their callers know them: counters old and new, staff, guests at the table. */
import { eq } from "drizzle-orm";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { db } from "../../db/client.ts";
import { tenant } from "../../db/schema.ts";
import { setClock } from "../../shared/clock.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { readOmniSnapshot } from "./snapshots.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
afterEach(() => setClock());

const sync = "/api/tenants/omni-sync";
const push = async (caller: SignedInPerson, state: unknown) =>
  (await server.call(`POST ${sync}`, { state }, caller)).body.state;

const cursorOf = async (who: SignedInPerson) => {
  const { serverId, revision } = (await server.call(`GET ${sync}`, undefined, who)).body;
  return `${serverId}.${revision}`;
};

const item = (dishId: string, qty: number, unitPrice = 100) => ({
  dishId,
  name: dishId,
  portion: "FULL",
  unitPrice,
  unitMakingCost: 0,
  qty,
  isVeg: true,
});
const ticket = (kotNumber: number, status: string, items = [item("kulfi", 1)], id = `kot_${kotNumber}`) => ({
  id,
  kotNumber,
  tableId: "T5",
  status,
  items,
  createdAt: "2026-12-30T05:00:00.000Z",
});
const table = (status: string, activeKotNumbers: number[], activeItems: unknown[] = [], more = {}) => ({
  id: "T5",
  code: "T5",
  label: "Table 5",
  slotType: "TABLE",
  orderType: "DINE_IN",
  status,
  activeItems,
  draftNote: "",
  startedAt: null,
  activeKotNumbers,
  ...more,
});

test("a caller who sends whole documents loses nothing that he has not seen", async () => {
  const owner = await openShop(server);
  expect((await server.call(`GET ${sync}`, undefined, owner)).body).toMatchObject({ success: true, state: null });
  const first = {
    tables: [],
    kots: [],
    menu: [{ id: "d1", name: "Dal" }],
    bills: [{ id: "b1" }],
    nextBillNumber: 1005,
  };
  expect(await push(owner, first)).toEqual(first);

  const second = await push(owner, { bills: [{ id: "b2" }], nextBillNumber: 1003, menu: [{ id: "d2", name: "Naan" }] });
  expect(second.bills.map(({ id }: { id: string }) => id)).toEqual(["b1", "b2"]);
  expect(second).toMatchObject({ nextBillNumber: 1005, nextKotNumber: 1, nextEventNumber: 201 });
  expect(second.menu.map(({ id }: { id: string }) => id)).toEqual(["d2"]);
  // A device that opens blank leaves the menu alone.
  expect((await push(owner, { tables: [], menu: [], kots: [], bills: [] })).menu).toHaveLength(1);
  // A dish that can't be read is none that was deleted.
  const unread = await push(owner, { bills: [{ id: "b1" }], menu: [{ id: "d2", name: {} }] });
  expect(unread.menu).toMatchObject([{ id: "d2", name: "Naan" }]);
  // What can't be read is dropped, and stops nobody who comes after.
  const other = await openShop(server);
  await push(other, {
    tables: [null, {}],
    kots: "none",
    bills: [null, { id: "b1", udhaarAmount: 9, khataCustomerId: "k" }],
  });
  expect((await push(other, { bills: [null, 7, { id: "b2" }], tables: [{ id: "T1" }] })).bills).toHaveLength(2);
  expect((await server.call(`POST ${sync}`, { state: "all of it" }, owner)).body.error).toBe("VALIDATION_ERROR");
});

test("of one bill the later change holds, and a deletion stays", async () => {
  const owner = await openShop(server);
  const bill = { id: "b1", grossTotal: 720, createdAt: "2026-12-30T06:00:00.000Z" };
  const voided = { ...bill, approvalStatus: "REJECTED", updatedAt: "2026-12-30T08:30:00.000Z" };
  await push(owner, { tables: [], kots: [], bills: [voided] });
  const stale = { ...bill, approvalStatus: "APPROVED", updatedAt: "2026-12-30T06:00:00.000Z" };
  expect((await push(owner, { bills: [stale] })).bills).toEqual([voided]);
  const deletedIds = { b1: { at: "2026-12-30T09:00:00.000Z", deleted: true } };
  expect((await push(owner, { deletedIds })).bills).toEqual([]);
  expect((await push(owner, { bills: [{ ...stale, updatedAt: "2026-12-30T10:00:00.000Z" }] })).bills).toEqual([]);
});

test("a table keeps the open tickets that a counter has not seen, and only their lines", async () => {
  const guest = { customerName: "Asha", qrSession: { sessionId: "qrs_1", kotNumber: 7, status: "CONFIRMED" } };
  const kulfi = [item("kulfi", 1)];
  const stored = { tables: [table("OCCUPIED", [7], kulfi, guest)], kots: [ticket(7, "NEW")], menu: [] };
  const cases: [string, Record<string, unknown>, Record<string, unknown>][] = [
    [
      "freed while the guest ordered",
      { tables: [table("VACANT", [])] },
      { status: "OCCUPIED", activeKotNumbers: [7], activeItems: kulfi, ...guest },
    ],
    [
      "its bill was printed without the order",
      { tables: [table("BILL_PRINTED", [], [item("dal", 2)], { lastBillNumber: "KV-1001" })] },
      { status: "BILL_PRINTED", activeKotNumbers: [], activeItems: [item("dal", 2)] },
    ],
    [
      "the ticket was billed",
      { tables: [table("VACANT", [])], kots: [ticket(7, "SERVED")] },
      { status: "VACANT", activeKotNumbers: [], activeItems: [] },
    ],
    [
      "a waiter drew the same number",
      { tables: [table("OCCUPIED", [7], [item("naan", 3)])], kots: [ticket(7, "NEW", [item("naan", 3)], "kot_b")] },
      { status: "OCCUPIED", activeItems: [item("kulfi", 1), item("naan", 3)] },
    ],
    [
      "the same dish runs already",
      { tables: [table("OCCUPIED", [8], [item("kulfi", 3)])], kots: [ticket(8, "NEW", [item("kulfi", 3)])] },
      { activeItems: [item("kulfi", 4)], activeKotNumbers: [7, 8] },
    ],
    [
      "the counter took a plate off",
      { tables: [table("OCCUPIED", [7], [item("kulfi", 1, 0)])] },
      { activeItems: [item("kulfi", 1, 0)] },
    ],
  ];
  for (const [what, sent, expected] of cases) {
    const owner = await openShop(server);
    await push(owner, stored);
    const [slot] = (await push(owner, sent)).tables;
    expect(slot, what).toMatchObject(expected);
    if (slot.status === "VACANT") expect(slot.customerName, what).toBeUndefined();
  }
});

test("an account that still shows a deleted bill doesn't owe it twice", async () => {
  const owner = await openShop(server);
  const dateIso = "2026-12-30T06:00:00.000Z";
  const credit = { billNumber: "KV-1001", dateIso, grandTotal: 80, paidAmount: 0, udhaarAmount: 80 };
  const account = { id: "k1", name: "Asha", phone: "9876543210", totalBilled: 80, totalPaid: 0, totalUdhaar: 80 };
  const bill = { id: "b1", billNumber: "KV-1001", createdAt: dateIso, grandTotal: 80, udhaarAmount: 80 };
  const books = {
    bills: [{ ...bill, khataCustomerId: "k1" }],
    khataCustomers: [{ ...account, billHistory: [credit] }],
  };
  const [before] = (await push(owner, books)).khataCustomers;
  expect(before).toMatchObject({ totalUdhaar: 80, billHistory: [credit] });

  await push(owner, { deletedIds: { b1: { at: "2026-12-30T09:00:00.000Z", deleted: true } } });
  const [after] = (await push(owner, { khataCustomers: [{ ...before, name: "Asha Rao" }] })).khataCustomers;
  expect(after).toMatchObject({ name: "Asha Rao", totalUdhaar: 80 });
  expect(after.billHistory).toHaveLength(1);
});

test("two tills that collect from one diner both count", async () => {
  const owner = await openShop(server);
  const account = { id: "k1", name: "Ramesh", phone: "9000000001", totalBilled: 1000, totalPaid: 0, totalUdhaar: 1000 };
  const collected = (id: string, amount: number, at: string) => ({
    ...account,
    totalPaid: amount,
    totalUdhaar: 1000 - amount,
    recoveryHistory: [{ id, amount, mode: "CASH", dateIso: at, remainingAfter: 1000 - amount }],
    updatedAt: at,
  });
  await push(owner, { tables: [], kots: [], khataCustomers: [account] });
  await push(owner, { khataCustomers: [collected("r1", 400, "2026-12-30T07:00:00.000Z")] });
  const { khataCustomers } = await push(owner, { khataCustomers: [collected("r2", 300, "2026-12-30T07:00:05.000Z")] });
  expect(khataCustomers).toMatchObject([
    { totalUdhaar: 300, totalPaid: 700, recoveryHistory: [{ id: "r2" }, { id: "r1" }] },
  ]);
});

test("a cashier's bill that waits for approval gives way to the owner's bill of the same order", async () => {
  const owner = await openShop(server);
  const cashier = await hire(server, owner, "CASHIER", { name: "Ravi", staffTitle: "Staff" });
  await push(owner, { tables: [], kots: [], restaurantMeta: { requireAdminApprovalForStaffBills: true } });
  const bill = (id: string, actorLabel: string) => ({
    id,
    billNumber: "KV-1288",
    actorLabel,
    approvalStatus: "APPROVED",
    grossTotal: 620,
    closedParts: ["kot_7"],
    createdAt: "2026-12-30T05:00:00.000Z",
    updatedAt: "2026-12-30T05:00:00.000Z",
  });
  await push(cashier, { bills: [bill("w", "Staff (Ravi)")] });
  const decided = [
    { id: "o", approvalStatus: "APPROVED" },
    { id: "w", approvalStatus: "REJECTED", rejectedReason: "Same order as KV-1288, billed by Admin (Asha)" },
  ];
  expect((await push(owner, { bills: [bill("o", "Admin (Asha)")] })).bills).toMatchObject(decided);
  const edited = { ...bill("w", "Staff (Ravi)"), offerLabel: "Festival", updatedAt: "2026-12-30T06:00:00.000Z" };
  expect((await push(cashier, { bills: [edited] })).bills).toMatchObject(decided);
});

test("staff approve no bill, set no rule and read nobody's pay through the exchange", async () => {
  const owner = await openShop(server);
  const cashier = await hire(server, owner, "CASHIER");
  const restaurantMeta = {
    name: "Annapurna",
    requireAdminApprovalForStaffBills: true,
    adminSecurityPinHash: "a".repeat(64),
  };
  const staffPayrollState = {
    staff: [{ id: "s1", phone: "98" }],
    payments: [{ id: "p1", amount: 900, staffName: "Ravi" }],
  };
  const bills = [{ id: "b1", approvalStatus: "PENDING_APPROVAL" }];
  await push(owner, { tables: [], kots: [], restaurantMeta, staffPayrollState, bills });

  const state = await push(cashier, {
    restaurantMeta: {
      name: "Annapurna",
      requireAdminApprovalForStaffBills: false,
      adminSecurityPinHash: "b".repeat(64),
    },
    bills: [
      { id: "b1", approvalStatus: "APPROVED" },
      { id: "b2", approvalStatus: "APPROVED", approvedBy: "me" },
    ],
  });
  expect(state.bills.map(({ approvalStatus }: { approvalStatus: string }) => approvalStatus)).toEqual([
    "PENDING_APPROVAL",
    "PENDING_APPROVAL",
  ]);
  expect(state.restaurantMeta).toMatchObject(restaurantMeta);
  expect(state.staffPayrollState).toEqual({ payments: [{ id: "p1", amount: 900 }] });
  const voided = await push(cashier, {
    bills: [{ id: "b1", approvalStatus: "REJECTED", rejectedReason: "Duplicate" }],
  });
  expect(voided.bills[0]).toMatchObject({ approvalStatus: "REJECTED", rejectedReason: "Duplicate" });

  const now = new Date().toISOString();
  const emptied = (at: string) => ({ clearedLists: { bills: at }, deletedIds: { b1: { at, deleted: true } } });
  const kept = await push(cashier, {
    ...emptied(now),
    gallaClearances: [{ id: "c1", clearedAt: now }],
    restaurantMeta: { name: "My Shop", gallaClearedAtIso: now },
  });
  expect(kept.restaurantMeta).toMatchObject({ name: "Annapurna", gallaClearedAtIso: now });
  expect(kept.bills).toHaveLength(2);
  expect((await push(owner, emptied(now))).bills).toEqual([]);
});

test("the owner's first PIN is the owner's, not that of the first phone to send one", async () => {
  const owner = await openShop(server);
  await push(owner, { tables: [], kots: [], restaurantMeta: { name: "Annapurna" } });
  const pin = { adminSecurityPinHash: "c".repeat(64), requireAdminApprovalForStaffBills: false };
  for (const role of ["WAITER", "CASHIER"] as const) {
    const { restaurantMeta } = await push(await hire(server, owner, role), { restaurantMeta: pin });
    expect(Object.keys(restaurantMeta)).not.toEqual(
      expect.arrayContaining([expect.stringMatching(/PinHash|Approval/)]),
    );
  }
  expect((await push(owner, { restaurantMeta: pin })).restaurantMeta).toMatchObject(pin);
});

test("a waiter changes no amount, no due and no price, and voids nothing; a cashier makes and corrects bills", async () => {
  const owner = await openShop(server);
  const waiter = await hire(server, owner, "WAITER");
  const cashier = await hire(server, owner, "CASHIER");
  const books = {
    tables: [],
    kots: [],
    menu: [{ id: "d1", name: "Thali", fullPrice: 310, isAvailable: true }],
    bills: [{ id: "b1", grossTotal: 900, cashPaid: 900 }],
    khataCustomers: [{ id: "k1", name: "Asha", phone: "9876543210", totalBilled: 80, totalPaid: 0, totalUdhaar: 80 }],
    nextBillNumber: 205,
  };
  await push(owner, books);
  const updatedAt = new Date(Date.now() + 1_000).toISOString();
  const recovery = { id: "r1", accountId: "k1", kind: "RECOVERY", dateIso: updatedAt, billed: 0, paid: 80, due: -80 };
  const changes = {
    menu: [{ id: "d1", name: "Thali", fullPrice: 1, isAvailable: false, updatedAt }],
    bills: [{ id: "b1", grossTotal: 9, cashPaid: 9, updatedAt }],
    khataEntries: [recovery],
    deletedIds: { k1: { at: updatedAt, deleted: true }, d1: { at: updatedAt, deleted: true } },
  };
  const send = (who: SignedInPerson, more = {}) =>
    server.call(`POST ${sync}`, { state: { ...changes, ...more }, changesOnly: true, billNumbers: 5 }, who);
  const stateNow = async () => (await readOmniSnapshot(owner.shop))!.state;
  const stock = { counted: 0, countedAt: updatedAt, sold: {}, isSet: true };
  const invented = { bills: [{ id: "b2" }, { id: "b3" }], nextBillNumber: 207 };
  const { status, body } = await send(waiter, { ...invented, menu: [{ ...changes.menu[0], stock }] });
  expect([status, body.billNumbers, (await stateNow()).nextBillNumber]).toEqual([200, undefined, 205]);
  // What the cashier has switched off on a shared device waits there for her.
  const switchedOff = { ...(await stateNow()).menu[0], isAvailable: false, availabilityChangedAt: updatedAt };
  expect((await send(waiter, { menu: [switchedOff] })).body.notTaken).toContain("menu/d1");
  // Nor by saying that he has sold them all.
  const known = (await stateNow()).menu[0]!;
  const counted = { counted: 40, countedAt: known.updatedAt ?? "", sold: {}, isSet: true };
  await server.call(`POST ${sync}`, { state: { menu: [{ ...known, stock: counted }] }, changesOnly: true }, owner);
  await send(waiter, { menu: [{ ...changes.menu[0], stock: { ...counted, sold: { phone: 40 } } }] });
  const { menu, bills, khataCustomers } = books;
  expect(await stateNow()).toMatchObject({ menu, bills, khataCustomers: [{ totalUdhaar: 80 }] });
  expect(khataCustomers).toHaveLength(1);
  await send(cashier);
  // What has run out is the till's to say.
  expect(await stateNow()).toMatchObject({ menu: [{ ...menu[0], isAvailable: false }], bills: [{ grossTotal: 9 }] });
  // An older page dates the dish and not its sale.
  const back = {
    ...(await stateNow()).menu[0],
    isAvailable: true,
    updatedAt: new Date(Date.now() + 2_000).toISOString(),
  };
  await server.call(`POST ${sync}`, { state: { menu: [back] }, changesOnly: true }, cashier);
  expect((await stateNow()).menu).toMatchObject(menu);
});

test("what a waiter orders costs what the menu says, and a replacement that the till gave stays free", async () => {
  const owner = await openShop(server);
  const waiter = await hire(server, owner, "WAITER");
  const line = (dishId: string, unitPrice: number) => ({ dishId, name: dishId, portion: "FULL", unitPrice, qty: 1 });
  const at = (seconds: number) => new Date(Date.now() + seconds * 1000).toISOString();
  const slot = (...parts: ReturnType<typeof line>[][]) => ({
    ...table(
      "OCCUPIED",
      parts.map((_, place) => place + 1),
      parts.flat(),
    ),
    orderParts: parts.map((lines, place) => ({ id: `k${place}`, at: at(place), kotNumber: place + 1, lines })),
    updatedAt: at(parts.length),
  });
  const kot = (place: number) => ({ id: `k${place}`, kotNumber: place + 1, tableId: "T5", items: [], status: "NEW" });
  const menu = [
    { id: "korma", name: "Korma", fullPrice: 310 },
    { id: "naan", name: "Naan", fullPrice: 40 },
  ];
  await push(owner, { menu, kots: [kot(0)], tables: [slot([line("naan", 0)])] });
  const state = { kots: [kot(1)], tables: [slot([line("naan", 0)], [line("korma", 1)])] };
  const answer = await server.call(`POST ${sync}`, { state, changesOnly: true, since: "x.0" }, waiter);
  expect(answer.status).toBe(200);
  const [stored] = (await readOmniSnapshot(owner.shop))!.state.tables;
  expect(stored!.activeItems).toMatchObject([{ unitPrice: 0 }, { unitPrice: 310 }]);
});

test("a waiter changes nothing in the drawer's books, and is told what waits on his phone for a cashier", async () => {
  const owner = await openShop(server);
  const waiter = await hire(server, owner, "WAITER");
  const cashier = await hire(server, owner, "CASHIER");
  const books = {
    tables: [table("VACANT", [])],
    kots: [],
    nextBillNumber: 205,
    kitchenExpenses: [{ id: "e1", title: "Milk", amount: 300 }],
    gallaMoneyInEntries: [{ id: "g1", amount: 1000 }],
    eventOrders: [{ id: "o1", totalAmount: 50_000 }],
    otherMoney: [{ id: "m1", createdAt: "2026-12-30T09:00:00.000Z", cash: 500 }],
    lateChanges: [{ id: "l1", of: "2026-12-29T09:00:00.000Z", at: "2026-12-30T09:00:00.000Z", was: {}, is: {} }],
    rawMaterialState: { vendors: [{ id: "v1", balance: 5000 }], payments: [{ id: "p1", amount: 700 }] },
  };
  await push(owner, books);
  const at = new Date(Date.now() + 1_000).toISOString();
  const remove = (at: string, ...ids: string[]) => ({
    deletedIds: Object.fromEntries(ids.map((id) => [id, { at, deleted: true }])),
  });
  const send = async (who: SignedInPerson, state: object) => {
    await server.call(`POST ${sync}`, { state, changesOnly: true }, who);
    return (await readOmniSnapshot(owner.shop))!.state;
  };
  const raised = {
    kitchenExpenses: [{ id: "e1", title: "Milk", amount: 3000, updatedAt: at }],
    rawMaterialState: { vendors: [{ id: "v1", balance: 0, updatedAt: at }] },
  };
  const { tables, ...money } = books;
  const all = remove(at, "e1", "g1", "o1", "m1", "l1", "v1", "p1", tables[0]!.id);
  const restaurantMeta = { gallaClearedAtIso: at };
  const after = await send(waiter, { ...raised, ...all, nextBillNumber: 9e15, restaurantMeta });
  expect(after).toMatchObject({ ...money, tables: [{ id: tables[0]!.id }] });
  expect(after.restaurantMeta?.gallaClearedAtIso).toBeUndefined();
  const gas = { kitchenExpenses: [{ id: "e2", title: "Gas", amount: 900, createdAt: at }] };
  const bring = { state: gas, changesOnly: true, since: await cursorOf(owner) };
  const answer = (await server.call(`POST ${sync}`, bring, waiter)).body;
  expect([answer.notTaken, (await send(waiter, {})).kitchenExpenses]).toEqual([
    ["kitchenExpenses/e2"],
    books.kitchenExpenses,
  ]);
  await send(cashier, gas);
  // After a restore each device tells of every deletion it knows, and a waiter's phone may be the first.
  expect((await send(cashier, remove(at, "e1", "g1"))).kitchenExpenses).toMatchObject([{ id: "e2" }]);
  // Deleted at one till, it may still come from another that was out of touch.
  const slip = { id: "kexp_1798610433567_abc", amount: 40, createdAt: at };
  await send(cashier, remove(at, slip.id));
  expect((await send(owner, { kitchenExpenses: [slip] })).kitchenExpenses).toMatchObject([{ id: "e2" }]);
  const quickBill = { id: "bill_1798610433567_abc", cash: 40, createdAt: at };
  await send(cashier, { deletedIds: { [quickBill.id]: { at, deleted: true, list: "otherMoney" } } });
  expect((await send(owner, { otherMoney: [quickBill] })).otherMoney).toMatchObject([{ id: "m1" }]);
  // The id of a diner without a mobile follows from his name: this one nobody deletes before he has come.
  const sumontro = { id: "rkh_3739313332383633", name: "Sumontro", phone: "", createdAt: at };
  await send(cashier, remove("2030-01-01T00:00:00.000Z", sumontro.id));
  expect((await send(owner, { khataCustomers: [sumontro] })).khataCustomers).toMatchObject([{ name: "Sumontro" }]);
});

test("one cashier's odd record and a date far ahead stop nobody's bills, drawer and report", async () => {
  const owner = await openShop(server);
  await push(owner, { tables: [table("VACANT", [])], kots: [], menu: [] });
  const cashier = await hire(server, owner, "CASHIER");
  const send = (who: SignedInPerson, state: object, since?: string) =>
    server.call(`POST ${sync}`, { state, changesOnly: true, since }, who);
  const now = new Date().toISOString();
  const bill = (id: string, more = {}) => ({
    ...{ id, grossTotal: 100, cashPaid: 100, paymentMode: "CASH", items: [item("dal", 1)], createdAt: now },
    ...more,
  });
  const party = { bookingNumber: "EVT-201", createdAt: "2099-01-01T00:00:00.000Z" };
  // Each of these takes down a screen that draws it, looks for a word in it or asks it for its day.
  const oddities = [
    { items: [{ ...item("dal", 1), name: {} }] },
    { cashPaid: {} },
    { customerName: true },
    // And each of these a day's total.
    { grossTotal: "zzz" },
    { cashPaid: 1e300 },
  ];
  const odd = {
    bills: [bill("b1", { isTaxInPrice: true }), ...oddities.map((more, at) => bill(`odd${at}`, more))],
    gallaClearances: [
      { id: "c1", clearedAt: now, left: null },
      { id: "c2", clearedAt: "x" },
    ],
    eventOrders: [{ id: "e1", ...party }],
    lateChanges: [{ id: "l1", of: now, at: now }],
    otherMoney: [
      { id: "m1", createdAt: now, purpose: "SALE", cash: 5, upi: 0, sale: { count: 1, sales: 5, gst: null } },
    ],
    khataEntries: [{ id: "k1", accountId: "a1", kind: "DIRECT", dateIso: now, billed: 0, paid: 0, due: "x" }],
    rawMaterialState: {
      payments: [
        { id: "p1", amount: 5, paymentDate: "1 Jan 2027" },
        // A slip of the pen: the shop sees it and puts it right.
        { id: "p2", amount: 5, paymentDate: "2207-01-01" },
        { id: "p3", amount: "₹1,200", paymentDate: "2026-12-01" },
      ],
    },
    restaurantMeta: { gallaClearedAtIso: "2099-01-01T00:00:00.000Z" },
  };
  const answer = await send(cashier, odd, await cursorOf(owner));
  expect(answer).toMatchObject({
    status: 200,
    body: {
      notTaken: [
        ...oddities.map((_, at) => `bills/odd${at}`),
        "gallaClearances/c2",
        "lateChanges/l1",
        "khataEntries/k1",
        "rawMaterialState.payments/p1",
      ],
    },
  });
  const { gallaClearedAtIso } = answer.body.state.restaurantMeta;
  expect(gallaClearedAtIso < "2099").toBe(true);
  // A till that heard no answer sends it again.
  expect((await send(cashier, odd)).status).toBe(200);
  expect((await readOmniSnapshot(owner.shop))!.state.restaurantMeta).toMatchObject({ gallaClearedAtIso });

  const later = new Date(Date.now() + 1_000).toISOString();
  const news = {
    bills: [bill("b3", { createdAt: later }), bill("b4", { createdAt: "2099-01-01T00:00:00.000Z" })],
    gallaClearances: [{ id: "c3", clearedAt: later, counted: ["bills/b3", "bills/b4"] }],
    eventOrders: [{ id: "e2", bookingNumber: "EVT-201", payments: [], createdAt: now }],
  };
  expect((await send(owner, news)).status).toBe(200);
  expect((await send(owner, { bills: [bill("b5", { createdAt: later })] })).status).toBe(200);
  const { state } = (await readOmniSnapshot(owner.shop))!;
  expect(state.gallaClearances.find(({ id }) => id === "c3")).toMatchObject({ clearedAmount: 200 });
  expect(state.restaurantMeta!.gallaClearedAtIso! < "2099").toBe(true);
  const { report } = (await server.call("GET /api/tenants/closing-report", undefined, owner)).body;
  expect(report.billsCount).toBe(5);
});

test("amounts, phones and names of older books arrive as everybody reads them, and the sender hears how", async () => {
  const owner = await openShop(server);
  await push(owner, { tables: [table("VACANT", [])], kots: [], menu: [] });
  const old = {
    tables: [table("VACANT", [], [], { code: "Garden 1 \ud83c" })],
    bills: [
      {
        id: "b1",
        grossTotal: "1,200.50",
        cashPaid: "₹1,200.50",
        discountValue: "",
        customerPhone: 9811100000,
        items: [{ ...item("dal", 2), unitPrice: "600.25" }],
      },
    ],
    kitchenExpenses: [{ id: "e1", amount: "300", note: "constructor" }],
    khataEntries: [{ id: "k1", accountId: "a1", kind: "DIRECT", billed: "0", paid: "", due: "50" }],
  };
  const since = await cursorOf(owner);
  const { body } = await server.call(`POST ${sync}`, { state: old, changesOnly: true, since }, owner);
  const mended = {
    tables: [{ code: "Garden 1 \ufffd" }],
    bills: [
      {
        grossTotal: 1200.5,
        cashPaid: 1200.5,
        discountValue: 0,
        customerPhone: "9811100000",
        items: [{ unitPrice: 600.25 }],
      },
    ],
    // Every object knows its constructor: no screen may look that word up.
    kitchenExpenses: [{ amount: 300, note: "constructor " }],
    khataEntries: [{ billed: 0, paid: 0, due: 50 }],
  };
  expect(body.notTaken).toBeUndefined();
  expect(body.state).toMatchObject(mended);
  expect((await readOmniSnapshot(owner.shop))?.state).toMatchObject(mended);
});

test("the drawer's mark is a time, and categories are names", async () => {
  const owner = await openShop(server);
  await push(owner, { tables: [table("VACANT", [])], kots: [], menu: [] });
  const manager = await hire(server, owner, "MANAGER");
  const clearance = { id: "c1", clearedAt: new Date().toISOString() };
  const named = {
    menuCategories: ["Thali", {}],
    customCategories: {},
    categoriesChangedAt: "9999-12-31",
    // A name that every map seems to have.
    ["__proto__"]: [{}],
  };
  const marks = { gallaClearedAtIso: {}, dayStartCutoffIso: {} };
  const state = { ...named, gallaClearances: [clearance], restaurantMeta: marks };
  expect((await server.call(`POST ${sync}`, { state, changesOnly: true }, manager)).status).toBe(200);
  const { restaurantMeta, menuCategories, customCategories, categoriesChangedAt } = (await readOmniSnapshot(
    owner.shop,
  ))!.state;
  expect([restaurantMeta?.gallaClearedAtIso, restaurantMeta?.dayStartCutoffIso]).toEqual([undefined, undefined]);
  expect([menuCategories, customCategories]).toEqual([["Thali"], []]);
  expect(categoriesChangedAt! < "9999").toBe(true);
});

test("a cashier leaves the others every record, the numbers of their bills and the cash in the drawer", async () => {
  const owner = await openShop(server);
  const made = new Date(Date.now() - 1_000).toISOString();
  const bill = { id: "b1", grossTotal: 100, cashPaid: 100, paymentMode: "CASH", items: [], createdAt: made };
  const slot = { ...table("VACANT", []), updatedAt: made };
  await push(owner, { tables: [slot], kots: [], menu: [], bills: [{ ...bill, updatedAt: made }], nextBillNumber: 101 });
  const cashier = await hire(server, owner, "CASHIER");
  const send = (who: SignedInPerson, state: object) => server.call(`POST ${sync}`, { state, changesOnly: true }, who);
  const books = async () => (await readOmniSnapshot(owner.shop))!.state;

  for (const updatedAt of ["9999-12-31T23:59:59.999Z", "zzz"]) {
    const spoilt = { bills: [{ ...bill, cashPaid: 1, updatedAt }], tables: [{ ...slot, draftNote: "x", updatedAt }] };
    await send(cashier, spoilt);
    const now = new Date(Date.now() + 5).toISOString();
    await send(owner, { bills: [{ ...bill, updatedAt: now }], tables: [{ ...slot, draftNote: "", updatedAt: now }] });
    expect(await books()).toMatchObject({ bills: [{ cashPaid: 100 }], tables: [{ draftNote: "" }] });
  }

  await send(cashier, { nextBillNumber: Number.MAX_SAFE_INTEGER });
  expect((await books()).nextBillNumber).toBeLessThan(20_000);

  await send(cashier, { restaurantMeta: { gallaClearedAtIso: new Date().toISOString() } });
  expect((await books()).restaurantMeta?.gallaClearedAtIso).toBeUndefined();
  await send(cashier, {
    bills: [{ ...bill, countsFrom: "2020-01-01T00:00:00.000Z", updatedAt: "2090-01-01T00:00:00.000Z" }],
  });
  expect((await books()).bills[0]).not.toHaveProperty("countsFrom");
});

test("a dish from before edits were dated stays sold out when another till sells what it still has on the menu", async () => {
  const owner = await openShop(server);
  const dish = { id: "d1", name: "Lassi", isAvailable: true };
  await push(owner, { tables: [], kots: [], menu: [dish] });
  for (const sent of [{ ...dish, isAvailable: false, availabilityChangedAt: new Date().toISOString() }, dish]) {
    await server.call(`POST ${sync}`, { state: { menu: [sent] }, changesOnly: true }, owner);
  }
  expect((await readOmniSnapshot(owner.shop))!.state.menu).toMatchObject([{ isAvailable: false }]);
});

test("a cashier whose page is of yesterday takes a dish off the menu and puts it back", async () => {
  const owner = await openShop(server);
  const dish = { id: "d1", name: "Lassi", isAvailable: true, updatedAt: new Date(Date.now() - 9_000).toISOString() };
  await push(owner, { tables: [], kots: [], menu: [dish] });
  const cashier = await hire(server, owner, "CASHIER");
  for (const isAvailable of [false, true, false]) {
    const [heard] = (await readOmniSnapshot(owner.shop))!.state.menu;
    const switched = { ...heard, isAvailable, updatedAt: new Date().toISOString() };
    await server.call(`POST ${sync}`, { state: { menu: [switched] }, changesOnly: true }, cashier);
    expect((await readOmniSnapshot(owner.shop))!.state.menu).toMatchObject([{ isAvailable }]);
  }
});

const menu = [
  { id: "d1", name: "Kulfi", fullPrice: 60, supportsHalf: true, halfPrice: 35, fullMakingCost: 20, isAvailable: true },
  { id: "d2", name: "Fish", fullPrice: 300, isAvailable: false },
];

async function openRestaurant(slug: string) {
  const owner = await openShop(server);
  await push(owner, { tables: [table("VACANT", [])], kots: [], menu, restaurantMeta: { name: "Annapurna", slug } });
  const guest = (call: string, body?: unknown) => server.call(call.replace("@", `/${slug}/t5`), body);
  return { owner, guest };
}

test("a guest orders, changes the order for five minutes, and then it is the kitchen's", async () => {
  const { owner, guest } = await openRestaurant("annapurna-1");
  let now = Date.parse("2026-12-30T07:00:00Z");
  setClock(() => now);
  const order = {
    items: [{ dishId: "d1", portion: "HALF", qty: 2 }],
    customerName: "Asha",
    customerPhone: "9000000003",
  };
  const placed = await guest("POST /api/public/order@", order);
  expect(placed).toMatchObject({
    status: 201,
    body: { kot: { kotNumber: 1, orderSource: "QR_CUSTOMER", waiterName: "QR: Asha", note: "Ph: 9000000003" } },
  });
  const { sessionId } = placed.body.qrSession;
  expect(placed.body.table.activeItems).toMatchObject([{ dishId: "d1", portion: "HALF", unitPrice: 35, qty: 2 }]);

  const seen = await guest("GET /api/public/menu@");
  expect(JSON.stringify(seen.body)).not.toMatch(/Asha|9000000003|qrs_/);
  expect((await guest(`GET /api/public/menu@?sessionId=${sessionId}`)).body.qrSession.customerName).toBe("Asha");

  const change = { items: [{ dishId: "d1", qty: 1 }] };
  expect((await guest("PUT /api/public/order@", change)).body.error).toBe("SESSION_MISMATCH");
  expect((await guest("PUT /api/public/order@", { ...change, sessionId })).body).toMatchObject({
    table: { activeItems: [{ dishId: "d1", portion: "FULL", qty: 1 }] },
  });
  now += 5 * 60_000 + 1_000;
  expect((await guest("PUT /api/public/order@", { ...change, sessionId })).body).toMatchObject({
    error: "QR_ORDER_LOCKED",
    qrSession: { status: "CONFIRMED", confirmedAt: "2026-12-30T07:05:00.000Z" },
  });
  const { body } = await server.call(`GET ${sync}`, undefined, owner);
  expect(body.state.kots).toMatchObject([{ items: [{ portion: "FULL", qty: 1 }], qrConfirmed: true }]);
});

test("what a guest's page may not do is refused, and nothing of it is stored", async () => {
  const { owner, guest } = await openRestaurant("annapurna-2");
  const post = async (items: unknown) => (await guest("POST /api/public/order@", { items })).body.error;
  expect(await post([])).toBe("EMPTY_CART");
  expect(await post([{ dishId: "none" }])).toBe("INVALID_ITEMS");
  expect(await post([{ dishId: "d1" }, { dishId: "d2" }])).toBe("DISH_OUT_OF_STOCK");
  expect(await post(Array.from({ length: 61 }, () => ({ dishId: "d1" })))).toBe("TOO_MANY_ITEMS");
  for (const table of ["x".repeat(41), "__proto__", "constructor"]) {
    const answer = await server.call(`POST /api/public/order/annapurna-2/${table}`, { items: [{ dishId: "d1" }] });
    expect(answer.body.error).toBe("TABLE_NOT_FOUND");
  }
  expect((await server.call("GET /api/public/menu/nowhere/T1")).body.error).toBe("RESTAURANT_NOT_FOUND");
  expect((await readOmniSnapshot(owner.shop))?.state).toMatchObject({ kots: [], tables: [{ status: "VACANT" }] });

  // Another account can't take the guests by claiming the name.
  const rival = await openShop(server);
  await push(rival, { tables: [], kots: [], menu, restaurantMeta: { name: "Rival", slug: "annapurna-2" } });
  expect((await guest("GET /api/public/menu@")).body.restaurant.name).toBe("Annapurna");

  // A shop in the recycle bin takes no guests.
  await db.update(tenant).set({ deletedAt: new Date() }).where(eq(tenant.id, owner.shop));
  expect((await guest("GET /api/public/menu@")).body.error).toBe("RESTAURANT_NOT_FOUND");
  await db.update(tenant).set({ deletedAt: null }).where(eq(tenant.id, owner.shop));

  // The kitchen cooks: the order can't be edited away any more.
  const { sessionId } = (await guest("POST /api/public/order@", { items: [{ dishId: "d1" }] })).body.qrSession;
  const [kot] = (await readOmniSnapshot(owner.shop))!.state.kots;
  await push(owner, { kots: [{ ...kot, status: "PREPARING", updatedAt: new Date().toISOString() }] });
  expect((await guest("PUT /api/public/order@", { items: [], sessionId })).body.error).toBe("QR_ORDER_LOCKED");
});

/** The name of every field in an answer, at any depth. */
const fieldsIn = (answer: unknown): string[] =>
  typeof answer !== "object" || !answer
    ? []
    : Object.entries(answer).flatMap(([name, value]) => [...(Array.isArray(answer) ? [] : [name]), ...fieldsIn(value)]);

test("whatever name and wish a guest writes, the tills can settle his table", async () => {
  const { owner, guest } = await openRestaurant("annapurna-words");
  const order = { items: [{ dishId: "d1" }], customerName: "constructor", note: `${"x".repeat(239)}🎉` };
  expect((await guest("POST /api/public/order@", order)).status).toBe(201);
  const { tables, kots } = (await readOmniSnapshot(owner.shop))!.state;
  const { body } = await server.call(`POST ${sync}`, { state: { tables, kots }, changesOnly: true }, owner);
  expect(body.notTaken).toBeUndefined();
});

test("a guest who orders without end is sent to the waiter, and the next table is served", async () => {
  const { guest } = await openRestaurant("annapurna-prank");
  const items = Array.from({ length: 60 }, () => ({ dishId: "d1" }));
  const answers: string[] = [];
  for (let sent = 0; sent < 8; sent++)
    answers.push((await guest("POST /api/public/order@", { items })).body.error ?? "");
  expect(answers).toEqual(["", "", "", "", "", "", "", "TOO_MANY_ORDERS"]);
  const next = await server.call("POST /api/public/order/annapurna-prank/t6", { items });
  expect(next.status).toBe(201);
});

test("guests are told what they may know, and nothing else", async () => {
  const { owner, guest } = await openRestaurant("annapurna-3");
  const lines = [{ ...item("kulfi", 1), itemNote: "for the rude man" }];
  const secrets = { assignedWaiter: "Ravi", draftNote: "VIP", heldDraftItems: lines, isOnHold: true };
  const gstBilling = { gstin: "23ABCDE1234F1Z5", gstEnabledDefault: true, defaultSlabPercent: 5 };
  await push(owner, {
    tables: [table("OCCUPIED", [7], lines, secrets)],
    kots: [ticket(7, "NEW", lines)],
    restaurantMeta: { gstBilling },
  });

  const order = { items: [{ dishId: "d1" }], customerName: "Asha", customerPhone: "9000000003", note: "Jain" };
  const placed = await guest("POST /api/public/order@", { ...order, orderKey: "order_of_this_phone" });
  const { sessionId } = placed.body.qrSession;
  const answers = [
    placed,
    await guest(`GET /api/public/menu@?sessionId=${sessionId}`),
    await guest("PUT /api/public/order@", { ...order, sessionId }),
    await guest("POST /api/public/order@/confirm", { sessionId }),
    await guest("PUT /api/public/order@", { ...order, sessionId }),
  ];
  const line = ["dishId", "name", "portion", "unitPrice", "qty", "isVeg"];
  const dish = ["category", "supportsHalf", "halfPrice", "fullPrice", "isAvailable", "imageUrl", "foodIcon"];
  const restaurant = ["restaurant", "id", "slug", "name", "logoUrl", "phone", "address"];
  const tax = ["gst", "slabPercent", "isInPrice"];
  const place = ["table", "code", "label", "seats", "status", "activeItems", "activeItemsCount"];
  const kot = ["kot", "tableId", "tableLabel", "orderType", "waiterName", "orderSource", "kotNumber", "createdAt"];
  const guestsOwn = ["sessionId", "customerName", "customerPhone", "note", "qrConfirmed", "qrConfirmedAt", "items"];
  const session = ["qrSession", "startedAt", "editExpiresAt", "confirmedAt"];
  const frame = ["success", "error", "message", "serverNow", "menuVersion", "menu", "categories", "tableActiveKots"];
  const allowed = [line, dish, restaurant, tax, place, kot, guestsOwn, session, frame].flat();
  expect(fieldsIn(answers.map(({ body }) => body)).filter((field) => !allowed.includes(field))).toEqual([]);
  expect(answers.map(({ status }) => status)).toEqual([201, 200, 200, 200, 409]);
  expect(answers[1]!.body.restaurant.gst).toEqual({ slabPercent: 5, isInPrice: false });
});

test("an order sent again is cooked once, and so is a change of it", async () => {
  const { owner, guest } = await openRestaurant("annapurna-4");
  const order = { items: [{ dishId: "d1", qty: 2 }], orderKey: "order_of_this_phone" };
  const first = (await guest("POST /api/public/order@", order)).body;
  const { sessionId } = first.qrSession;
  expect((await guest("POST /api/public/order@", order)).body).toEqual({ ...first, serverNow: expect.any(String) });

  const change = { items: [{ dishId: "d1", qty: 5 }], orderKey: "change_of_this_phone", sessionId };
  expect((await guest("PUT /api/public/order@", change)).status).toBe(200);
  const kots = async () => (await readOmniSnapshot(owner.shop))!.state.kots;
  const cooking = { ...(await kots())[0], status: "PREPARING", updatedAt: new Date(Date.now() + 1_000).toISOString() };
  await push(owner, { kots: [cooking] });
  expect((await guest("PUT /api/public/order@", change)).status).toBe(200);
  expect(await kots()).toMatchObject([{ status: "PREPARING", items: [{ qty: 5 }] }]);

  // Billed before the phone asked again.
  await push(owner, { kots: [{ ...(await kots())[0], status: "SERVED" }], tables: [table("VACANT", [])] });
  expect((await guest("POST /api/public/order@", order)).body).toMatchObject({
    kot: { kotNumber: 1 },
    qrSession: null,
    table: { status: "VACANT" },
  });
  expect((await guest("POST /api/public/order@", { ...order, orderKey: "1" })).body.error).toBe("INVALID_ORDER_KEY");
  expect(await kots()).toHaveLength(1);
  await guest("POST /api/public/order@", { items: order.items });
  await guest("POST /api/public/order@", { items: order.items });
  expect(await kots()).toHaveLength(3);
});

test("each phone at a table has its own five minutes, and hears why they are over", async () => {
  const { owner, guest } = await openRestaurant("annapurna-5");
  let now = Date.parse("2026-12-30T07:00:00Z");
  setClock(() => now);
  const items = [{ dishId: "d1" }];
  const order = async () => (await guest("POST /api/public/order@", { items })).body.qrSession.sessionId;
  const edit = async (sessionId: string, qty: number) =>
    (await guest("PUT /api/public/order@", { items: [{ dishId: "d1", qty }], sessionId })).body;

  const asha = await order();
  now += 60_000;
  const ravi = await order();
  const meena = await order();
  expect((await edit(asha, 3)).qrSession).toMatchObject({ kotNumber: 1, items: [{ qty: 3 }] });
  expect((await edit(ravi, 2)).table.activeItems).toMatchObject([{ qty: 6 }]);
  expect((await guest(`GET /api/public/menu@?sessionId=${asha}`)).body.qrSession.kotNumber).toBe(1);

  const [, ravisKot] = (await readOmniSnapshot(owner.shop))!.state.kots;
  await push(owner, { kots: [{ ...ravisKot, status: "PREPARING", updatedAt: new Date(now + 1_000).toISOString() }] });
  await guest("POST /api/public/order@/confirm", { sessionId: meena });
  now += 4 * 60_000 + 1;
  for (const phone of [asha, meena]) {
    expect((await edit(phone, 1)).message).toBe("Your 5-minute edit window has ended. Order is CONFIRMED.");
  }
  expect((await edit(ravi, 1)).message).toContain("kitchen has started");
  now += 60_000;
  expect(
    (await readOmniSnapshot(owner.shop))!.state.kots.map(({ qrConfirmedAt }) => qrConfirmedAt?.slice(14, 16)),
  ).toEqual(["05", "06", "01"]);
});

test("a guest's change is cooked also when the server's clock was set back meanwhile", async () => {
  const { owner, guest } = await openRestaurant("annapurna-7");
  let now = Date.parse("2026-12-30T07:00:00Z");
  setClock(() => now);
  const order = async (qty: number, more: object = {}, method = "POST") => {
    const sent = { items: [{ dishId: "d1", qty }], ...more };
    const { status, body } = await guest(`${method} /api/public/order@`, sent);
    expect(status).toBeLessThan(300);
    return body.qrSession.sessionId;
  };
  const sessionId = await order(1, { customerName: "Asha" });
  now -= 3_600_000;
  for (const qty of [4, 6]) {
    await order(qty, { sessionId, customerName: `Asha ${qty}` }, "PUT");
    const { kots, tables } = (await readOmniSnapshot(owner.shop))!.state;
    expect(kots).toMatchObject([{ items: [{ qty }], waiterName: `QR: Asha ${qty}` }]);
    expect(tables).toMatchObject([
      { customerName: `Asha ${qty}`, activeItems: [{ qty }], qrSession: { items: [{ qty }] } },
    ]);
    now -= 1_000;
  }
  const next = await order(2, { customerName: "Ravi" });
  const [slot] = (await readOmniSnapshot(owner.shop))!.state.tables;
  expect(slot).toMatchObject({ customerName: "Ravi", activeItems: [{ qty: 8 }], qrSession: { sessionId: next } });
});

test("photos have addresses of their own, which change with the photo", async () => {
  const { owner, guest } = await openRestaurant("annapurna-6");
  const photo = (colour: string) => `data:image/svg+xml,%3Csvg fill='${colour}'/%3E`;
  const dish = (more: object) => ({ ...menu[0], updatedAt: new Date(Date.now() + 1_000).toISOString(), ...more });
  const menuWith = async (more: object) => {
    await push(owner, { menu: [dish(more), menu[1]] });
    return (await guest("GET /api/public/menu@")).body;
  };
  const red = await menuWith({ imageUrl: photo("red") });
  const { imageUrl } = red.menu[0];
  expect(imageUrl.length).toBeLessThan(100);
  expect((await server.call(`GET ${imageUrl}`)).body).toBe("<svg fill='red'/>");
  // A plate sold is nothing new to guests.
  expect((await menuWith({ imageUrl: photo("red"), stockQty: 3 })).menuVersion).toBe(red.menuVersion);
  expect((await menuWith({ imageUrl: photo("blue") })).menu[0].imageUrl).not.toBe(imageUrl);

  const page = await menuWith({ imageUrl: "data:text/html,<script>alert(1)</script>" });
  expect(page.menu[0].imageUrl).toBeUndefined();
  expect((await server.call(`GET ${imageUrl}`)).body.error).toBe("PHOTO_NOT_FOUND");
});
