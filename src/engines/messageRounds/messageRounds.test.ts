/** Two hundred reminders, a page that is loaded anew in the middle, and a server that takes 120 requests a minute. */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";

const shop = "biz_asha_kirana";
const openWindow = () =>
  openTestWindow(async () => ({
    rounds: await import("./index.ts"),
    counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
  }));
type Window = Awaited<ReturnType<typeof openWindow>>;

/** A minute passes in a second: for the clock that everybody reads and for whoever waits. */
const speed = 60;
function hurry(): void {
  const startedAt = Date.now();
  const { now } = Date;
  const wait = globalThis.setTimeout;
  vi.spyOn(Date, "now").mockImplementation(() => startedAt + (now() - startedAt) * speed);
  vi.stubGlobal("setTimeout", (act: () => void, ms = 0) => wait(act, ms / speed));
}

/** What the server says about a number, and whom it has written to. */
const server = {
  asked: [] as { phone: string; amount: number; at: number }[],
  delivered: new Map<string, string>(),
  refused: new Set<string>(),
  tooMany: 0,
  isLinked: true,
  /** After so many messages somebody signs in who may not write to customers. */
  waiterAfter: -1,
  /** The answer to this customer gets lost after his message went out. */
  loses: "",
};
const reply = (status: number, body: object) => new Response(JSON.stringify(body), { status });

async function answer(path: unknown, options: RequestInit | undefined): Promise<Response> {
  if (!String(path).includes("/whatsapp/")) return reply(200, {});
  const { allowed, resetMs } = SecurityHardeningEngine.checkRateLimit("the till", 120, 60_000);
  if (!allowed) {
    server.tooMany++;
    return reply(429, { error: "RATE_LIMIT_EXCEEDED", retryAfterSeconds: Math.ceil(resetMs / 1000) });
  }
  const { customerPhone, phone = customerPhone, pendingAmount, messageKey } = JSON.parse(String(options?.body));
  server.asked.push({ phone, amount: pendingAmount, at: Date.now() });
  if (server.delivered.size === server.waiterAfter) return reply(403, { error: "MODULE_ACCESS_DENIED" });
  if (!server.isLinked) return reply(200, { sent: false, error: "Shop WhatsApp is not connected yet." });
  if (server.refused.has(phone)) return reply(200, { sent: false, error: "Not on WhatsApp." });
  if (server.delivered.get(phone) !== messageKey) {
    if (server.delivered.has(phone)) throw new Error(`${phone} was written to twice`);
    server.delivered.set(phone, messageKey);
  }
  if (server.loses !== phone) return reply(200, { sent: true });
  server.loses = "";
  throw new TypeError("Failed to fetch");
}

beforeEach(() => {
  newBrowser();
  vi.stubGlobal("fetch", vi.fn(answer));
  Object.assign(server, { asked: [], delivered: new Map(), refused: new Set(), tooMany: 0, isLinked: true, loses: "" });
  server.waiterAfter = -1;
  SecurityHardeningEngine.clearRateLimits();
});
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

const phoneOf = (at: number) => `98261${String(10_000 + at)}`;
function lend({ counter }: Window, debtors: number): void {
  for (let at = 0; at < debtors; at++) {
    const debtor = { customerName: `Grahak ${at}`, customerPhone: phoneOf(at), amount: 1000 - at };
    counter.addUdhaarDebit(debtor, shop);
  }
}
const countOf = ({ rounds }: Window) => rounds.countLetters(rounds.readRound(shop).letters);
const isOver = ({ rounds }: Window) => rounds.readRound(shop).head.endedAt !== "";

test("200 reminders survive a reload, skip who has paid, keep to the server's pace and end with a true count", async () => {
  const first = await openWindow();
  lend(first, 200);
  server.refused = new Set([20, 120, 180].map(phoneOf));
  server.loses = phoneOf(50);
  hurry();
  expect(first.rounds.remindDebtors(shop)).toBe(200);
  expect(first.rounds.remindDebtors(shop)).toBe(0);
  await eventually(() => expect(server.loses).toBe(""));
  first.rounds.leaveRound(shop);
  await first.whenSaved();

  const second = await openWindow();
  const { customers } = second.counter.getState(shop);
  for (const at of [60, 70, 80, 90, 199]) {
    const account = customers.find(({ phone }) => phone === phoneOf(at))!;
    second.counter.collectUdhaarPayment(account.id, account.totalUdhaar, "CASH", "", shop);
  }
  const partly = customers.find(({ phone }) => phone === phoneOf(100))!;
  second.counter.collectUdhaarPayment(partly.id, 500, "UPI", "", shop);
  // The counter is busy: nothing is left of this minute, nor of the next ones until the round has noticed.
  second.rounds.continueRound(shop);
  await eventually(() => {
    while (SecurityHardeningEngine.checkRateLimit("the till", 120, 60_000).allowed);
    expect(server.tooMany).toBeGreaterThan(0);
  });
  await eventually(() => expect(countOf(second).sent).toBeGreaterThan(120));
  await eventually(() => expect(isOver(second)).toBe(true));

  expect(countOf(second)).toEqual({ total: 200, waiting: 0, sent: 192, skipped: 5, failed: 3 });
  expect(server.delivered.size).toBe(192);
  expect(server.asked.find(({ phone }) => phone === phoneOf(100))?.amount).toBe(400);
  const minutes = server.asked.map(({ at }, place) => (server.asked[place + 65]?.at ?? Number.POSITIVE_INFINITY) - at);
  expect(Math.min(...minutes)).toBeGreaterThan(60_000);
});

test("without a linked phone nobody waits for two hundred refusals, and they can be asked once more", async () => {
  const window = await openWindow();
  lend(window, 5);
  server.isLinked = false;
  hurry();
  window.rounds.remindDebtors(shop);
  // The key stands there at once, while the end of the round is still being saved.
  while (!isOver(window)) await new Promise(setImmediate);
  expect([countOf(window).failed, server.asked.length]).toEqual([5, 1]);

  server.isLinked = true;
  window.rounds.repeatFailed(shop);
  await eventually(() => expect(isOver(window)).toBe(true));
  expect(countOf(window)).toMatchObject({ sent: 5, failed: 0 });
});

test("a message that is still on its way when its round is stopped does not pass for the next round's", async () => {
  const { rounds } = await openWindow();
  const asked: string[] = [];
  let arrive = () => {};
  vi.stubGlobal("fetch", async (path: unknown, options?: RequestInit) => {
    if (!String(path).includes("/whatsapp/")) return reply(200, {});
    asked.push(JSON.parse(String(options?.body)).message);
    if (asked.length === 1) await new Promise<void>((resume) => (arrive = resume));
    return reply(200, { sent: true });
  });
  hurry();
  const write = (message: string) => rounds.writeToAll(shop, [{ name: "Grahak 1", phone: phoneOf(1), message }]);
  write("Kal dukaan band hai.");
  await eventually(() => expect(asked).toHaveLength(1));
  rounds.stopRound(shop);
  write("Kal dukaan khuli hai.");
  arrive();
  await eventually(() => expect(rounds.readRound(shop).head.endedAt).not.toBe(""));
  expect(asked).toEqual(["Kal dukaan band hai.", "Kal dukaan khuli hai."]);
});

test("a waiter who signs in meanwhile neither sends nor spoils the round", async () => {
  const window = await openWindow();
  lend(window, 4);
  hurry();
  server.waiterAfter = 2;
  window.rounds.remindDebtors(shop);
  await eventually(() => expect(server.asked).toHaveLength(3));
  expect(countOf(window)).toMatchObject({ waiting: 2, failed: 0 });
  server.waiterAfter = -1;
  await eventually(() => {
    window.rounds.continueRound(shop);
    expect(countOf(window)).toMatchObject({ sent: 4, failed: 0 });
  });
});

test("a round of another evening is not taken up again", async () => {
  const window = await openWindow();
  lend(window, 3);
  hurry();
  window.rounds.remindDebtors(shop);
  window.rounds.leaveRound(shop);
  await eventually(() => expect(countOf(window).sent).toBe(1));
  const asked = server.asked.length;
  vi.spyOn(Date, "now").mockReturnValue(Date.now() + 3 * 60 * 60_000);
  window.rounds.continueRound(shop);
  expect(countOf(window)).toEqual({ total: 3, waiting: 0, sent: 1, skipped: 2, failed: 0 });
  expect(server.asked).toHaveLength(asked);
});
