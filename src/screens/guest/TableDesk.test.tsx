import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import type { GuestOrder, OpenTicket, PublicDish } from "./requests.ts";
import { TableDesk } from "./TableDesk.ts";

const dish = (id: string, fullPrice: number): PublicDish => ({
  id,
  name: id,
  category: "Starters",
  isVeg: true,
  isAvailable: true,
  supportsHalf: false,
  fullPrice,
  foodIcon: "",
});
const naan = dish("naan", 45);
const kulfi = dish("kulfi", 60);

const start = Date.parse("2026-12-30T07:00:00Z");
/** The phone's clock is slow. */
const serverAheadMs = 90_000;
let passedMs = 0;
const serverTime = (aheadMs = 0) => new Date(start + passedMs + serverAheadMs + aheadMs).toISOString();

/** What the server holds, and what it was asked. */
let order: Partial<GuestOrder> | null;
let tickets: Partial<OpenTicket>[];
let calls: string[];
let keys: Set<string>;
let answersLost: number;

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  passedMs = 0;
  setClock(() => start + passedMs);
  [order, tickets, calls, keys, answersLost] = [null, [], [], new Set(), 0];
  vi.stubGlobal("fetch", async (path: string, { method = "GET", body = "{}" }: { method?: string; body?: string }) => {
    if (method !== "GET") calls.push(`${method} ${path.split("/").at(-1)}`);
    if (path.endsWith("/confirm")) order = { ...order, status: "CONFIRMED" };
    else if (method === "POST" && !keys.has(JSON.parse(body).orderKey)) {
      keys.add(JSON.parse(body).orderKey);
      const items = JSON.parse(body).items.map((line: object) => ({ ...line, name: "", unitPrice: 0, isVeg: true }));
      tickets = [...tickets, { kotNumber: tickets.length + 1, status: "NEW", items }];
      const sessionId = `qrs_${tickets.length}`;
      const editExpiresAt = serverTime(240_000);
      order = { sessionId, status: "EDITABLE", editExpiresAt, kotNumber: tickets.length, items };
    }
    if (method === "POST" && answersLost-- > 0) throw new TypeError("Failed to fetch");
    const answer = { success: true, serverNow: serverTime(), restaurant: {}, table: {}, tableActiveKots: tickets };
    return Response.json({ ...answer, qrSession: order, menu: [naan, kulfi], categories: [] });
  });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  setClock();
});

async function pass(ms: number): Promise<void> {
  for (let left = ms; left > 0; left -= 1_000) {
    passedMs += Math.min(left, 1_000);
    await vi.advanceTimersByTimeAsync(Math.min(left, 1_000));
  }
}

async function orderNaan(): Promise<TableDesk> {
  const desk = new TableDesk({ tenantSlug: "annapurna", tableId: "T5" });
  desk.open();
  await pass(1);
  desk.add(naan, "FULL");
  await desk.send();
  await pass(1);
  return desk;
}

test("the time left follows the server's clock, and its end confirms once and orders nothing again", async () => {
  const desk = await orderNaan();
  expect(desk.secondsLeft(desk.read().order!)).toBe(239);

  desk.startEditing();
  desk.add(naan, "FULL");
  desk.add(kulfi, "FULL");
  await pass(245_000);
  expect(calls).toEqual(["POST T5", "POST confirm"]);
  expect(desk.read()).toMatchObject({
    order: { status: "CONFIRMED" },
    isEditing: false,
    cart: [{ dishId: "naan", qty: 1 }, { dishId: "kulfi" }],
  });
});

test("an order that is paid while the guest changes it is not offered as a new one", async () => {
  const desk = await orderNaan();
  desk.startEditing();
  desk.add(kulfi, "FULL");
  [order, tickets] = [null, []];
  await pass(6_000);
  expect(desk.read()).toMatchObject({ order: null, isEditing: false, cart: [{ dishId: "kulfi", qty: 1 }] });
});

test("a second order is told anew: the news of the first is gone while it is on its way", async () => {
  const desk = await orderNaan();
  expect(desk.read().placed).toMatchObject({ kotNumber: 1 });
  desk.add(kulfi, "FULL");
  const sent = desk.send();
  expect(desk.read().placed).toBeUndefined();
  await sent;
  expect(desk.read().placed).toMatchObject({ kotNumber: 2 });
});

test("an order whose answers are lost is sent again as the same one, until the kitchen is heard", async () => {
  answersLost = 3;
  const table = { tenantSlug: "annapurna", tableId: "T5" };
  let desk = new TableDesk(table);
  const leave = desk.open();
  await pass(1);
  desk.add(naan, "FULL");
  const sent = desk.send();
  await pass(6_000);
  await sent;
  const unheard = { cart: [{ dishId: "naan" }], message: expect.stringContaining("only once") };
  expect(desk.read()).toMatchObject(unheard);

  // The phone has thrown the page away meanwhile.
  leave();
  desk = new TableDesk(table);
  desk.open();
  expect(desk.read()).toMatchObject({ ...unheard, isCartOpen: true });
  desk.add(kulfi, "FULL");
  await desk.send();
  expect(tickets).toHaveLength(1);
  expect(desk.read()).toMatchObject({ placed: { itemsCount: 1 }, cart: [{ dishId: "kulfi" }], isCartOpen: true });
  await desk.send();
  expect(tickets).toMatchObject([{ items: [{ dishId: "naan" }] }, { items: [{ dishId: "kulfi" }] }]);

  // The table is free again.
  [order, tickets] = [null, []];
  await pass(6_000);
  expect(desk.read().order).toBeNull();
  expect(localStorage).toHaveLength(0);
});

test("what another phone at the table has ordered is shown, for that phone to change", async () => {
  const { sessionId: _, ...shared } = (await orderNaan()).read().order!;
  order = shared;
  const desk = new TableDesk({ tenantSlug: "annapurna", tableId: "T6" });
  desk.open();
  await pass(1);
  desk.startEditing();
  expect(desk.read()).toMatchObject({ order: null, isEditing: false, tableOrder: { items: [{ dishId: "naan" }] } });
});
