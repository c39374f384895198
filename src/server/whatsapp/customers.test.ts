/*
 * Drives a shop's WhatsApp routes through a running test server, with TestWhatsApp as the network
 * behind the sessions: deliver() brings in a customer's message and world.sent shows what went
 * out. Each test gets a new restaurant with a paired phone, while server and world are shared.
 * Replies to delivered messages come later, so tests wait for them with eventually. Where silence
 * is expected, they deliver another message that does get an answer and then count the replies.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { nowMs } from "../../shared/clock.ts";
import { eventually } from "../../shared/testEventually.ts";
import type { RestaurantKot } from "../../utils/restaurantOmniEngine/types.ts";
import { writeOmniSnapshot } from "../restaurant/snapshots.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { closeWhatsAppSessions, connectThrough } from "./sessions.ts";
import { rule } from "./templates.ts";
import { TestWhatsApp } from "./testClient.ts";

const world = new TestWhatsApp();
let server: TestServer;
let owner: SignedInPerson;
/**
 * The default for who is read at each call, so it is the owner whom beforeEach has just set.
 */
const call = (route: string, body?: unknown, who = owner) => server.call(route, body, who);
const at = "/api/tenants/whatsapp";

beforeAll(async () => {
  connectThrough(world);
  server = await startTestServer();
});
afterAll(async () => {
  await closeWhatsAppSessions();
  await server.stop();
  connectThrough();
});
// A new shop starts without tickets, handled messages or logs of its own. The network is shared,
// so its list of sent messages has to be emptied by hand.
beforeEach(async () => {
  owner = await openRestaurant();
  world.sent.length = 0;
});

const dish = (id: string, name: string, fullPrice: number, isAvailable = true) => ({
  id,
  name,
  fullPrice,
  isAvailable,
  category: "Main",
  isVeg: true,
});

async function openRestaurant(): Promise<SignedInPerson> {
  const person = await openShop(server, { businessCategory: "Restaurant" });
  const menu = [dish("d1", "Dal", 120), dish("d2", "Paneer", 240.5), dish("d3", "Roti", 12)];
  // The first order of a test gets ticket number 7, which later appears as WA-7.
  const books = { restaurantMeta: { name: "Annapurna" }, menu, tables: [], kots: [], bills: [], nextKotNumber: 7 };
  await writeOmniSnapshot(person.shop, books as never, "test");
  await call(`POST ${at}/connect`, {}, person);
  // The link goes on being set up after connect has answered; the phone can be paired only once
  // the code is ready.
  await eventually(async () => expect((await call(`GET ${at}/status`, {}, person)).body.status).toBe("QR_READY"));
  await world.of(person.shop).pair();
  return person;
}

/** As the kitchen's screen gets them. */
const kotsOf = async (): Promise<RestaurantKot[]> => (await call("GET /api/tenants/omni-sync")).body.state.kots;
/** What customers got; the owner hears of every order too. */
const replies = () => world.sent.filter(({ phone }) => phone.startsWith("9198111"));

describe("a customer's order", () => {
  test("becomes exactly one kitchen ticket at the menu's prices, however often it is delivered", async () => {
    const order = { id: "same id", text: "1x2, 2x1" };
    world.of(owner.shop).deliver(order);
    world.of(owner.shop).deliver(order);
    await eventually(() => expect(replies()).toHaveLength(1));
    // Closing the sessions and connecting again stands for a restart: the message id must be
    // remembered outside the session for the third delivery to be ignored.
    await closeWhatsAppSessions();
    await call(`POST ${at}/connect`);
    await eventually(async () => expect((await call(`GET ${at}/status`)).body.status).toBe("CONNECTED"));
    world.of(owner.shop).deliver(order);
    // A reply that must not come cannot be waited for, so a new order follows the repeated one.
    // Two replies and the tickets 7 and 8 then show that the repeat left nothing behind.
    world.of(owner.shop).deliver({ text: "3x1" });
    await eventually(() => expect(replies()).toHaveLength(2));

    const [confirmation] = replies();
    expect(confirmation).toMatchObject({ shop: owner.shop, phone: "919811100011" });
    // Dal is 2 × 120 = 240 and Paneer 1 × 240.5, together 480.5. Order replies write ₹240.5,
    // whereas bills and reminders write two decimals, as in ₹449.60.
    expect(confirmation?.text.split("\n")).toEqual([
      "✅ *Order Confirmed at Annapurna!*",
      "🧾 *Order / KOT #WA-7*",
      rule,
      "• Dal × 2 = ₹240",
      "• Paneer × 1 = ₹240.5",
      rule,
      "*Grand Total: ₹480.5*",
      "Hamari kitchen / counter team ne aapka order receive kar liya hai!",
      expect.stringContaining("Support"),
    ]);
    const kots = await kotsOf();
    // Sorting without a comparator goes by text: right for 7 and 8, but it would put 10 before 9.
    expect(kots.map(({ kotNumber }) => kotNumber).sort()).toEqual([7, 8]);
    expect(kots.find(({ kotNumber }) => kotNumber === 7)).toMatchObject({
      orderType: "PARCEL",
      status: "NEW",
      items: [
        { dishId: "d1", qty: 2 },
        { dishId: "d2", qty: 1 },
      ],
    });
  });

  test("is not taken from an old message, a forwarded menu, a question, or for a sold-out dish", async () => {
    const menu = [dish("d1", "Dal", 120), dish("d2", "Paneer", 240.5, false), dish("d3", "Roti", 12)];
    // Only the menu is written; the tests rely on the other books staying as they were.
    await writeOmniSnapshot(owner.shop, { menu } as never, "test");
    const { formattedMenu, menuItems } = (await call(`GET ${at}/menu-preview`)).body;
    // Roti keeps number 3 although Paneer is left out, so numbers from a menu sent earlier still
    // mean the same dishes.
    expect(menuItems.map(({ index, id }: { index: number; id: string }) => [index, id])).toEqual([
      [1, "d1"],
      [3, "d3"],
    ]);
    const phone = world.of(owner.shop);
    // One minute past the ten for which a message counts as fresh.
    phone.deliver({ text: "1x2", sentAt: new Date(nowMs() - 11 * 60_000) });
    phone.deliver({ text: formattedMenu });
    // Has the word "order" and a number, but the 2 is a time of day.
    phone.deliver({ text: "Order 2 baje tak chahiye" });
    phone.deliver({ text: "2x1" });
    // Only the fourth message is answered. The three before it must stay silent, or the count and
    // the text of the first reply would be wrong.
    await eventually(() => expect(replies()).toHaveLength(1));
    expect(replies()[0]?.text).toContain("Abhi khatam hai: Paneer.");
    phone.deliver({ text: "menu" });
    await eventually(() => expect(replies()).toHaveLength(2));
    expect(replies()[1]?.text).toBe(formattedMenu);
    expect(await kotsOf()).toEqual([]);

    phone.deliver({ text: "1x2, 2x1" });
    await eventually(() => expect(replies()).toHaveLength(3));
    // The dish that is left is still ordered: 2 × 120 = 240, with the sold-out one named after the
    // total and not charged.
    expect(replies()[2]?.text).toMatch(/Grand Total: ₹240\*\n.*Abhi khatam hai: Paneer/);

    // Even with nothing left to order, the number must still lead to the dish's name.
    const noneLeft = menu.map((one) => ({ ...one, isAvailable: false }));
    await writeOmniSnapshot(owner.shop, { menu: noneLeft } as never, "test");
    phone.deliver({ text: "3x1" });
    await eventually(() => expect(replies()).toHaveLength(4));
    expect(replies()[3]?.text).toContain("Abhi khatam hai: Roti.");
  });

  test("of ten customers at once takes ten ticket numbers", async () => {
    for (let customer = 0; customer < 10; customer++) {
      // Deliveries are not awaited, so the ten orders overlap; reading and raising the next ticket
      // number must be one step, or two customers would share a number.
      world.of(owner.shop).deliver({ text: "order 1 3", phone: `91981110002${customer}` });
    }
    await eventually(() => expect(replies()).toHaveLength(10));
    const numbers = (await kotsOf()).map(({ kotNumber }) => kotNumber);
    expect(new Set(numbers).size).toBe(10);
    const { buttonConfig } = (await call(`GET ${at}/status`)).body;
    // Each order also adds a log to the shop's settings, and overlapping writes must not lose any.
    // Ten stays below the 30 logs that are kept.
    expect(buttonConfig.recentBotLogs).toHaveLength(10);
  });
});

test("a shop neither sees, uses nor ends another's link", async () => {
  const neighbour = await openShop(server);
  expect((await call(`GET ${at}/status`, {}, neighbour)).body).toMatchObject({ status: "DISCONNECTED" });
  const message = { phone: "9826041200", message: "Namaste" };
  const refused = await call(`POST ${at}/send-message`, message, neighbour);
  // A shop without a link gets no error but a wa.me address, from which the message can be sent by
  // hand.
  expect(refused.body).toMatchObject({ success: true, sent: false, fallbackUrl: expect.stringContaining("wa.me") });
  // The neighbour's own sign-in with the other shop's id: the person must belong to the shop that
  // is named.
  expect((await call(`POST ${at}/disconnect`, {}, { ...neighbour, shop: owner.shop })).status).toBe(403);
  await call(`POST ${at}/disconnect`, {}, neighbour);
  expect((await call(`POST ${at}/send-message`, message)).body).toMatchObject({ sent: true });
  // A single entry also proves that the neighbour's attempt did not go out through the owner's
  // phone.
  expect(world.sent).toEqual([{ shop: owner.shop, phone: "919826041200", text: "Namaste" }]);
});

test("staff see neither pairing code nor settings, and only the owner says where reports go", async () => {
  const waiter = await hire(server, owner, "WAITER");
  expect((await call(`GET ${at}/status`, {}, waiter)).body).toMatchObject({
    status: "CONNECTED",
    qrDataUrl: null,
    buttonConfig: null,
  });
  expect((await call(`POST ${at}/connect`, {}, waiter)).status).toBe(403);

  // A helper with the WHATSAPP module may save settings, but a patch that carries the owner's
  // number is refused with OWNER_ONLY. The owner saves the same patch below.
  const helper = await hire(server, owner, "HELPER", { allowedModules: ["WHATSAPP"] });
  const mine = { ownerWhatsAppPhone: "9826099999", customTagline: "Fresh daily" };
  expect((await call(`POST ${at}/config`, mine, helper)).body.error).toBe("OWNER_ONLY");
  // The tagline is stored trimmed, an empty list of templates comes back as four, and
  // nightlyClosingEnabled, which was never set, counts as on.
  const saved = await call(`POST ${at}/config`, { customTagline: " Fresh daily ", templates: [] }, helper);
  expect(saved.body.buttonConfig).toMatchObject({ customTagline: "Fresh daily", nightlyClosingEnabled: true });
  expect(saved.body.buttonConfig.templates).toHaveLength(4);
  expect((await call(`POST ${at}/config`, mine)).body.buttonConfig.ownerWhatsAppPhone).toBe("9826099999");
});

test("bills, reminders and offers name the shop and go to the customer; what cannot be meant is refused", async () => {
  const customerPhone = "98111 00011";
  // No advance is given, so the paid amount comes from the split: 250 + 50 = 300, which with 200
  // due makes up the 500.
  const bill = {
    customerPhone,
    customerName: "Ravi",
    billNumber: "BILL-1001",
    grossTotal: 500,
    udhaarAmount: 200,
    cashPaid: 250,
    upiPaid: 50,
    items: [{ name: "Thali", portion: "Half", qty: 2, unitPrice: 250 }],
  };
  // These lines are printed as they come and change no amount: the total stays 500 despite the
  // discount and tax.
  const beside = { sums: ["Discount: *-₹20*", "CGST (2.5%): *₹10*"], khataText: "📒 Khata Baaki: ₹900" };
  const { formattedText, sent } = (await call(`POST ${at}/send-bill`, { ...bill, ...beside })).body;
  expect(sent).toBe(true);
  for (const line of [
    "*ANNAPURNA*",
    "🧾 *Bill #BILL-1001*",
    "• Thali (Half) × 2 = *₹500*",
    "✅ *Advance / Paid: ₹300* (Cash ₹250 + UPI ₹50)",
    "⚠️ *BALANCE UDHAARI / DUE: ₹200*",
    ...beside.sums,
    beside.khataText,
  ]) {
    // Splitting first means that each text must be a whole line of the message, not just part of
    // one.
    expect(formattedText.split("\n")).toContain(line);
  }
  const reminder = await call(`POST ${at}/send-udhaar-reminder`, { customerPhone, pendingAmount: 1234.6 });
  expect(reminder.body.formattedText).toContain("*₹1,234.60*");

  const send = (body: object) => call(`POST ${at}/send-template`, { customerPhone, ...body });
  expect((await send({ templateId: "deleted" })).body.error).toBe("TEMPLATE_NOT_FOUND");
  // A reminder template without an amount is refused, as it would ask the customer for nothing.
  expect((await send({ templateId: "tpl_udhaar_default" })).status).toBe(400);
  const udhaar = await send({ templateId: "tpl_udhaar_default", pendingAmount: 449.6 });
  expect(udhaar.body.formattedText).toContain("*₹449.60*");
  expect((await call(`POST ${at}/send-bill`, {})).body.message).toBe("Customer mobile number is required.");
  // The bill, the reminder and the one complete template went out; the refused calls sent nothing.
  // The number typed with a space arrives with its country code.
  expect(world.sent.map(({ phone }) => phone)).toEqual(Array(3).fill("919811100011"));
});

test("the owner tries the bot without sending anything", async () => {
  const tried = await call(`POST ${at}/bot-simulate`, { incomingText: "what is your shop timing?" });
  expect(tried.body).toMatchObject({ matchedType: "AUTO_REPLY", replyText: expect.stringContaining("*Annapurna*") });
  expect((await call(`POST ${at}/bot-simulate`, { incomingText: "hello" })).body.matchedType).toBe("NONE");
  // Asks for a reply to be sent, yet the empty list at the end shows that a trial sends none.
  const ordered = await call(`POST ${at}/bot-simulate`, { incomingText: "1x1", sendReply: true });
  expect(ordered.body).toMatchObject({ matchedType: "MENU_ORDER", orderNumber: "WA-7", orderTotal: 120 });

  const gstBilling = { gstEnabledDefault: true, defaultSlabPercent: 5 };
  await writeOmniSnapshot(owner.shop, { restaurantMeta: { gstBilling } } as never, "test");
  const taxed = await call(`POST ${at}/bot-simulate`, { incomingText: "2x1" });
  // Five percent of 240.5 is 12.025, shown as 12.03; the sum of 252.53 is rounded to 253 rupees.
  // The untaxed order in the first test keeps its 480.5.
  expect(taxed.body.replyText).toMatch(/= ₹240.5\nGST: ₹12.03\n.*\n\*Grand Total: ₹253\*/);
  expect(world.sent).toEqual([]);
});

test("a reminder of a round reaches its customer once, also when the page asks again", async () => {
  const reminder = { customerPhone: "9811100011", customerName: "Ravi", pendingAmount: 800 };
  const ask = (messageKey: string) => call(`POST ${at}/send-udhaar-reminder`, { ...reminder, messageKey });
  // Both calls run at the same time with one key. The second also reports sent, since the customer
  // has the message, but only one goes out.
  const answers = await Promise.all([ask("round 1 Ravi"), ask("round 1 Ravi")]);
  expect(answers.map(({ body }) => body.sent)).toEqual([true, true]);
  expect(replies()).toHaveLength(1);

  world.isDown = true;
  // A failed attempt must not use up its key, or the second try would count as done and the
  // customer would get nothing.
  expect((await ask("round 2 Ravi")).body.sent).toBe(false);
  world.isDown = false;
  expect((await ask("round 2 Ravi")).body.sent).toBe(true);
  expect(replies()).toHaveLength(2);
});

test("each setting of the messages changes what goes out", async () => {
  const bill = { customerPhone: "9811100011", billNumber: "B-1", grossTotal: 50, items: [{ name: "Roti", qty: 1 }] };
  const paid = { phone: "9811100011", message: "Gupta ji, ₹500 bheje", isVendorUpdate: true };
  const review = { gbpReviewLink: "https://g.page/r/annapurna/review" };
  const set = (settings: object) => call(`POST ${at}/config`, settings);
  /** The text that left the shop; nothing when none did. */
  const sent = async (route: string, body: object) => {
    // Emptied before each call, so the first entry can only come from this one.
    world.sent.length = 0;
    await call(`POST ${at}/${route}`, body);
    return world.sent[0]?.text;
  };
  await set({ ...review, shopAddress: "MG Road", customTagline: "Ghar jaisa" });
  // Each row holds a setting, a value that must show in the bill, one that must not, and the words
  // to look for. The phone is swapped for another number instead of being emptied, because an
  // empty one would fall back to other numbers.
  for (const [setting, on, off, words] of [
    ["callPhone", "9826099911", "9826099922", /98260 ?99911/],
    ["customTagline", "Taaza roz", "", /Taaza roz/],
    ["shopAddress", "Rajwada, Indore", "MG Road", /Rajwada, Indore/],
    ["customButtons", [{ label: "Insta", url: "https://insta.example" }], [], /insta\.example/],
    ["autoIncludeGbpReviewInBill", true, false, /g\.page/],
  ] as const) {
    await set({ [setting]: on });
    // The second argument names the setting when a check fails, as all rows share these lines.
    expect(await sent("send-bill", bill), setting).toMatch(words);
    await set({ [setting]: off });
    expect(await sent("send-bill", bill), `${setting} off`).not.toMatch(words);
  }
  // isAutomatic and isVendorUpdate mark the requests that these two switches can hold back; with
  // the switch off, nothing may leave the shop.
  for (const [setting, route, body] of [
    ["autoSendOnBill", "send-bill", { ...bill, isAutomatic: true }],
    ["autoSendOnVendorPayout", "send-message", paid],
  ] as const) {
    await set({ [setting]: true });
    expect(await sent(route, body), setting).toBeTruthy();
    await set({ [setting]: false });
    expect(await sent(route, body), `${setting} off`).toBeUndefined();
  }
});
