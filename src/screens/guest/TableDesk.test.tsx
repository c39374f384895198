import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import type { GuestOrder, OpenTicket, PublicDish } from "./requests.ts";
import { TableDesk } from "./TableDesk.ts";

const dish = (id: string, fullPrice: number): PublicDish => ({
  ...{
    id,
    name: id,
    category: "Starters",
    isVeg: true,
    isAvailable: true,
    supportsHalf: false,
    fullPrice,
    foodIcon: "",
  },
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

beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  passedMs = 0;
  setClock(() => start + passedMs);
  [order, tickets, calls] = [null, [], []];
  vi.stubGlobal("fetch", async (path: string, { method = "GET", body = "{}" }: { method?: string; body?: string }) => {
    if (method !== "GET") calls.push(`${method} ${path.split("/").at(-1)}`);
    if (path.endsWith("/confirm")) order = { ...order, status: "CONFIRMED" };
    else if (method === "POST") {
      const items = JSON.parse(body).items.map((line: object) => ({ ...line, name: "", unitPrice: 0, isVeg: true }));
      tickets = [...tickets, { kotNumber: tickets.length + 1, status: "NEW", items }];
      const sessionId = `qrs_${tickets.length}`;
      const editExpiresAt = serverTime(240_000);
      order = { sessionId, status: "EDITABLE", editExpiresAt, kotNumber: tickets.length, items };
    }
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

test("an order stays this phone's own when somebody else at the table orders, until the table is free", async () => {
  const desk = await orderNaan();
  order = { status: "EDITABLE", editExpiresAt: serverTime(300_000), kotNumber: 2, items: [] };
  tickets = [...tickets, { kotNumber: 2, status: "NEW", items: [] }];
  await pass(6_000);
  expect(desk.read().order).toMatchObject({ kotNumber: 1, status: "CONFIRMED" });
  expect(new TableDesk({ tenantSlug: "annapurna", tableId: "T5" }).read().order).toMatchObject({ kotNumber: 1 });

  [order, tickets] = [null, []];
  await pass(6_000);
  expect(desk.read().order).toBeNull();
  expect(localStorage).toHaveLength(0);
});
