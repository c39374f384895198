/** What strangers, neighbours and former workers have tried, each beside the honest use that has to go on working. */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { db } from "../db/client.ts";
import { setClock } from "../shared/clock.ts";
import { countedOf } from "../utils/lateChanges.ts";
import { billFigures } from "../utils/restaurantOmniEngine/merge/recordFigures.ts";
import { forgetGuesses, isAllowedAgain } from "./accounts/guessing.ts";
import { type Mailbox, openMailbox } from "./mail/testMailbox.ts";
import { requireRoomToGrow } from "./restaurant/books/growth.ts";
import { readOmniSnapshot } from "./restaurant/snapshots.ts";
import { routes } from "./routes/index.ts";
import { hire, openShop, type SignedInPerson } from "./testPeople.ts";
import { startTestServer, type TestServer } from "./testServer.ts";

let server: TestServer;
let mail: Mailbox;
const signIn = async (identifier: string, pin: string, more = {}) => {
  const { status, body } = await server.call("POST /api/auth/staff-login", { identifier, pin, ...more });
  return status === 200 ? body : body.error;
};
const sendCode = (identifier: string) => server.call("POST /api/auth/otp/send", { identifier });
const verify = async (identifier: string, otp: string) =>
  (await server.call("POST /api/auth/otp/verify", { identifier, otp })).body;

beforeAll(async () => {
  vi.stubEnv("OTP_SECRET", "known to this test only");
  for (const method of ["log", "warn", "error"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  mail = await openMailbox();
  server = await startTestServer();
});
afterAll(async () => {
  await server.stop();
  await mail.close();
  vi.unstubAllEnvs();
});
beforeEach(() => forgetGuesses());
afterEach(() => setClock());

test("whoever put a stranger's number on his staff list gets into no other shop of theirs", async () => {
  const thief = await openShop(server);
  const honest = await openShop(server);
  const phone = "9829011111";
  await hire(server, thief, "CASHIER", { identifier: phone, email: "thief@example.in", password: "4711" });
  const worker = await hire(server, honest, "CO_ADMIN", { identifier: phone, password: "4711" });
  await server.call(`PATCH /api/tenants/staff/${worker.memberId}`, { password: "8812" }, honest);

  const there = async (token: string) =>
    (await server.call("GET /api/tenants/staff", undefined, { token, shop: honest.shop })).status;
  expect(await signIn(phone, "4711", { shopCode: honest.shop })).toBe("INVALID_CREDENTIALS");
  expect(await there((await signIn(phone, "4711")).token)).toBe(403);
  // Nor does the mailbox that he put beside the number.
  await sendCode(phone);
  const byCode = await verify(phone, mail.codeFor("thief@example.in"));
  expect(byCode.tenant.id).toBe(thief.shop);
  expect(await there(byCode.token)).toBe(403);

  expect(await there((await signIn(phone, "8812")).token)).toBe(200);
});

test("the PIN of one shop keeps its worker signed in there, and makes no password that opens his other shop", async () => {
  const first = await openShop(server);
  const second = await openShop(server);
  const phone = "9829066666";
  const invited = { name: "Kamla", identifier: phone, accessLevel: "CASHIER" };
  expect((await server.call("POST /api/tenants/staff", invited, first)).status).toBe(201);
  const { token } = await hire(server, second, "CASHIER", { identifier: phone });
  const { status, body } = await server.call("GET /api/auth/me", undefined, { token });
  expect([status, body.tenant?.id]).toEqual([200, second.shop]);
  const changed = { currentPassword: "4711", newPassword: "of the second shop" };
  expect((await server.call("POST /api/auth/change-password", changed, { token })).status).toBe(200);
  expect(await signIn(phone, changed.newPassword)).toMatchObject({ tenant: { id: second.shop } });
  expect(await signIn(phone, changed.newPassword, { shopCode: first.shop })).toBe("INVALID_CREDENTIALS");
});

test("a phone number on a staff list brings no stranger's address, and a waiter reads no colleague's", async () => {
  const honest = await openShop(server);
  const curious = await openShop(server);
  const phone = "9829055555";
  await hire(server, honest, "CASHIER", { identifier: phone, email: "kamla@example.in" });
  const waiter = await hire(server, honest, "WAITER");
  const contactsFor = async (reader: SignedInPerson) => {
    const { staff } = (await server.call("GET /api/tenants/staff", undefined, reader)).body;
    return staff.map(({ email, phoneNumber }: Record<string, string | null>) => email ?? phoneNumber);
  };
  const { staff } = (
    await server.call("POST /api/tenants/staff", { name: "Kamla", identifier: phone, accessLevel: "WAITER" }, curious)
  ).body;
  expect([staff.email, staff.phoneNumber]).toEqual([null, `+91${phone}`]);
  expect(await contactsFor(honest)).toEqual(["kamla@example.in", expect.stringContaining("+91")]);
  expect(await contactsFor(waiter)).toEqual([null, expect.stringContaining("+91")]);
});

test("a contact of somebody else's shop in one's own profile catches none of their codes", async () => {
  const owner = await openShop(server, { email: "own@example.in" });
  const settings = { email: "counter@example.in", currentPassword: "secret1" };
  await server.call("POST /api/tenants/settings", settings, owner);
  const stranger = await openShop(server);
  const taken = { name: "Stranger", email: "counter@example.in", currentPassword: "secret1" };
  expect((await server.call("POST /api/auth/update-profile", taken, stranger)).status).toBe(200);
  await sendCode("counter@example.in");
  const opened = await verify("counter@example.in", mail.codeFor("counter@example.in"));
  expect(opened.tenant.id).toBe(owner.shop);
});

test("PINs are counted by account under all its names, and invented addresses count as one", async () => {
  const owner = await openShop(server);
  const identifier = "9829022222";
  await hire(server, owner, "CASHIER", { identifier, name: "Kamla Devi", staffTitle: "Till One", password: "4711" });
  const names = [identifier, "Kamla Devi", "Till One", `+91 ${identifier}`];
  const answers: unknown[] = [];
  for (let pin = 0; pin < 16; pin++) answers.push(await signIn(names[pin % 4]!, String(1000 + pin)));
  expect(answers.filter((answer) => answer === "INVALID_CREDENTIALS")).toHaveLength(10);
  expect(await signIn(identifier, "4711")).toBe("TOO_MANY_ATTEMPTS");
  await forgetGuesses();
  expect(await signIn("Kamla Devi", "4711")).toHaveProperty("token");
});

test("four digits don't fall to patience, neither from far away nor from the shop's own network or till", async () => {
  const owner = await openShop(server);
  const identifier = "9829022223";
  await hire(server, owner, "CO_ADMIN", { identifier });
  const at = (address: string, key: string) => ({
    headers: { "x-device-key": `${key}-of-this-test-only`, "x-forwarded-for": address },
  });
  const login = async (pin: string, who: object) =>
    (await server.call("POST /api/auth/staff-login", { identifier, pin }, who)).body;
  const till = at("198.51.100.7", "the-till");
  expect(await login("4711", till)).toHaveProperty("token");
  let now = Date.now();
  setClock(() => now);
  const far = Array.from({ length: 5 }, (_, place) => at(`203.0.113.${40 + place}`, `far-${place}`));
  const wrongInADay: number[] = [];
  for (const callers of [far, [at("198.51.100.7", "a-new-phone")], [till]]) {
    let wrong = 0;
    for (let window = 0; window < 6; window++, now += 10 * 60_000 + 1) {
      const tries = callers.flatMap((who) => Array.from({ length: 10 }, () => login("0000", who)));
      wrong += (await Promise.all(tries)).filter(({ error }) => error === "INVALID_CREDENTIALS").length;
    }
    wrongInADay.push(wrong);
  }
  expect(wrongInADay).toEqual([100, 50, 50]);
  const refused = await login("4711", till);
  expect(refused).toMatchObject({ error: "TOO_MANY_ATTEMPTS", message: expect.stringContaining("new PIN") });
  // The owner helps at once, and the next morning it is forgotten anyway.
  now += 24 * 60 * 60_000;
  expect(await login("4711", till)).toHaveProperty("token");
});

test("a shop that puts a number on its own list buys no guesses at the PIN of another one", async () => {
  const honest = await openShop(server);
  const thief = await openShop(server);
  const identifier = "9829022224";
  const { memberId } = await hire(server, honest, "CO_ADMIN", { identifier });
  await server.call(`PATCH /api/tenants/staff/${memberId}`, { password: "8812" }, honest);
  const there = await hire(server, thief, "WAITER", { identifier });
  const headers = { "x-forwarded-for": "203.0.113.50", "x-device-key": "" };
  const login = async (pin: string, more = {}) =>
    (await server.call("POST /api/auth/staff-login", { identifier, pin, ...more }, { headers })).body;
  let wrong = 0;
  for (const device of ["one", "two", "three"]) {
    headers["x-device-key"] = `${device}-of-the-thief-only`;
    await server.call(`PATCH /api/tenants/staff/${there.memberId}`, { password: "4711" }, thief);
    expect(await login("4711")).toMatchObject({ tenant: { id: thief.shop } });
    for (let pin = 1000; pin < 1010; pin++) {
      if ((await login(String(pin), { shopCode: honest.shop })).error === "INVALID_CREDENTIALS") wrong++;
    }
  }
  // The PIN that opened the own place was a try at the other one, too.
  expect(wrong).toBe(9);

  // Nor by giving its own place the PIN that it would like to try at the other one.
  headers["x-forwarded-for"] = "203.0.113.51";
  const opened: string[] = [];
  for (const pin of [...Array.from({ length: 10 }, (_, at) => String(1000 + at)), "8812"]) {
    await server.call(`PATCH /api/tenants/staff/${there.memberId}`, { password: pin }, thief);
    opened.push((await login(pin)).tenant.id);
  }
  expect(new Set(opened)).toEqual(new Set([thief.shop]));

  // Nor with a team that shares a title with the number, and had its PINs the day before.
  const pins = [...Array.from({ length: 10 }, (_, at) => String(2000 + at)), "8812"];
  const title = { accessLevel: "WAITER", staffTitle: "Boy" };
  await server.call(`PATCH /api/tenants/staff/${there.memberId}`, { ...title, password: "9999" }, thief);
  for (const [at, password] of pins.entries()) {
    const worker = { ...title, name: `Boy ${at}`, identifier: `98290224${at + 10}`, password };
    expect((await server.call("POST /api/tenants/staff", worker, thief)).status).toBe(201);
  }
  headers["x-forwarded-for"] = "203.0.113.54";
  setClock(() => Date.now() + 25 * 60 * 60_000);
  const answers: string[] = [];
  for (const pin of pins) {
    const { body } = await server.call("POST /api/auth/staff-login", { identifier: "Boy", pin }, { headers });
    answers.push(body.error ?? body.tenant.id);
  }
  expect(new Set(answers)).toEqual(new Set([thief.shop]));
});

test("whoever calls himself like another shop buys no guesses at its owner's password", async () => {
  const name = "Annapurna Sweets";
  await openShop(server, { shopName: name, password: "guess-11" });
  let { token } = await openShop(server, { ownerName: name, password: "guess-0" });
  const caller = { headers: { "x-forwarded-for": "203.0.113.52", "x-device-key": "only-the-namesake-has-it" } };
  for (let guess = 1; guess <= 11; guess++) {
    const [currentPassword, newPassword] = [`guess-${guess - 1}`, `guess-${guess}`];
    await server.call("POST /api/auth/change-password", { currentPassword, newPassword }, { token });
    const { body } = await server.call(
      "POST /api/auth/password-login",
      { identifier: name, password: newPassword },
      caller,
    );
    expect(body).toHaveProperty("token");
    token = body.token;
  }
});

test("whoever changes his own PIN buys no guesses at a colleague's, nor at a short password behind the same number", async () => {
  const owner = await openShop(server, { shopName: "Annapurna Bhojan" });
  const phone = "9829022228";
  let { token } = await hire(server, owner, "WAITER", { identifier: phone });
  const partner = await hire(server, owner, "CO_ADMIN");
  await server.call(`PATCH /api/tenants/staff/${partner.memberId}`, { password: "6011" }, owner);
  const victim = await openShop(server, { phone });
  const short = { currentPassword: "secret1", newPassword: "6011" };
  expect((await server.call("POST /api/auth/change-password", short, victim)).status).toBe(200);

  const ofColleague = `place ${partner.userId} ${owner.shop} 203.0.113.53 today`;
  for (let earlier = 0; earlier < 40; earlier++) await isAllowedAgain(ofColleague, 40, 24 * 60 * 60_000);
  for (const identifier of ["Annapurna Bhojan", phone]) {
    const caller = {
      headers: { "x-forwarded-for": "203.0.113.53", "x-device-key": `only-the-waiter-at-${identifier.length}` },
    };
    let currentPassword = "4711";
    for (const newPassword of [...Array.from({ length: 12 }, (_, at) => String(6000 + at)), "4711"]) {
      await server.call("POST /api/auth/change-password", { currentPassword, newPassword }, { token });
      const login = { identifier, password: newPassword };
      const { body } = await server.call("POST /api/auth/password-login", login, caller);
      expect([newPassword, body.user?.role]).toEqual([newPassword, "STAFF_WAITER"]);
      token = body.token;
      currentPassword = newPassword;
    }
  }

  // Colleagues who take turns at a new till by the shop's name are no thieves.
  const till = { headers: { "x-forwarded-for": "203.0.113.55", "x-device-key": "the-till-of-both-of-them" } };
  for (let turn = 0; turn < 24; turn++) {
    const login = { identifier: "Annapurna Bhojan", pin: ["4711", "6011"][turn % 2] };
    expect((await server.call("POST /api/auth/staff-login", login, till)).body).toHaveProperty("token");
  }
});

test("a guest who tries PINs on the shop's Wi-Fi keeps neither its people nor a new PIN out", async () => {
  const at = (key: string) => ({
    headers: { "x-device-key": `${key}-of-this-test-only`, "x-forwarded-for": "198.51.100.9" },
  });
  const owner = { identifier: "9829022225", password: "secret1" };
  const shop = await openShop(server, { phone: owner.identifier });
  const waiter = { identifier: "9829022226", pin: "4711" };
  const { memberId } = await hire(server, shop, "WAITER", waiter);
  const login = async (who: object, caller: object, as = "password") =>
    (await server.call(`POST /api/auth/${as}-login`, who, caller)).body;
  expect(await login(owner, at("the-till"))).toHaveProperty("token");
  let now = Date.now();
  setClock(() => now);
  now += 25 * 60 * 60_000;
  for (let guess = 0; guess < 31; guess++) await login({ identifier: `nobody ${guess}`, pin: "1234" }, at("a-guest"));
  expect((await login(waiter, at("a-new-phone"), "staff")).error).toBe("TOO_MANY_ATTEMPTS");
  expect(await login(owner, at("another-new-phone"))).toHaveProperty("token");
  await server.call(`PATCH /api/tenants/staff/${memberId}`, { password: "5822" }, shop);
  expect(await login({ ...waiter, pin: "5822" }, at("a-new-phone"), "staff")).toHaveProperty("token");
});

test("whoever knows a phone number can't keep its owner from his codes", async () => {
  const email = "asha@example.in";
  await openShop(server, { phone: "9829044444", email });
  const stranger = { headers: { "x-forwarded-for": "203.0.113.9" } };
  const ask = async (identifier: string, caller?: object) =>
    (await server.call("POST /api/auth/otp/send", { identifier }, caller)).status;
  const asked: number[] = [];
  for (let time = 0; time < 6; time++) asked.push(await ask("9829044444", stranger));
  expect(asked).toEqual([200, 200, 200, 200, 200, 429]);
  expect(await ask(email)).toBe(200);
  expect(await verify(email, mail.codeFor(email))).toHaveProperty("token");
});

test("a lost phone makes no way in for its finder, and a new password ends it", async () => {
  const email = "meena7@example.in";
  const phone = await openShop(server, { phone: "9829077777", email });
  const owner = { identifier: "9829077777", password: "secret1" };
  const till = (await server.call("POST /api/auth/password-login", owner)).body;
  const change = async (path: string, body: object, who: { token: string } = phone) =>
    (await server.call(`POST /api/auth/${path}`, body, { token: who.token })).body;
  const thief = { name: "Thief", email: "finder@example.in" };
  expect(await change("update-profile", thief)).toMatchObject({ error: "PROOF_NEEDED", codeGoesTo: email });
  expect((await change("update-profile", { ...thief, currentPassword: "guess" })).error).toBe(
    "INVALID_CURRENT_PASSWORD",
  );
  const setUp = { fullName: "T", phone: "9829077777", email: thief.email, shopName: "T" };
  expect((await change("complete-onboarding", setUp)).error).toBe("PROOF_NEEDED");
  for (const route of ["POST /api/tenants/settings", `PUT /api/tenants/${phone.shop}`]) {
    await server.call(route, { email: thief.email }, phone);
    expect((await sendCode(thief.email)).status).toBe(404);
  }
  expect((await change("change-password", { newPassword: "of the thief" })).error).toBe("PROOF_NEEDED");

  // The owner, at his till.
  expect(
    (await change("update-profile", { name: "Meena", mobile: "9829077778", currentPassword: "secret1" }, till)).user,
  ).toMatchObject({ phoneNumber: "+919829077778" });
  await sendCode(email);
  const otp = mail.codeFor(email);
  expect(await change("change-password", { newPassword: "secret2", otp }, till)).toMatchObject({ success: true });
  expect((await change("update-profile", { name: "Thief" })).error).toBe("SESSION_EXPIRED");
  expect(await change("update-profile", { name: "Meena" }, till)).toMatchObject({ success: true });
});

test("what strangers do wrong locks neither a known device nor a fresh code, and buys them few guesses", async () => {
  const email = "gita@example.in";
  const phone = "9829088888";
  const at = (key: string, address: string) => ({
    headers: { "x-device-key": `${key} of this test only`.replaceAll(" ", "-"), "x-forwarded-for": address },
  });
  await openShop(server, { phone, email });
  const known = at("the till", "198.51.100.1");
  const fresh = at("a new phone", "198.51.100.2");
  const login = async (password: string, who: object) =>
    (await server.call("POST /api/auth/password-login", { identifier: phone, password }, who)).body;
  const ask = (who: object) => server.call("POST /api/auth/otp/send", { identifier: phone }, who);
  const tryCode = async (otp: string, who: object) =>
    (await server.call("POST /api/auth/otp/verify", { identifier: phone, otp }, who)).body;
  expect(await login("secret1", known)).toHaveProperty("token");

  // Also from the shop's own Wi-Fi.
  const strangers = ["203.0.113.1", "203.0.113.2", "203.0.113.3", "203.0.113.4", "203.0.113.5", "198.51.100.1"];
  let wrong = 0;
  for (const address of strangers) {
    const stranger = at(`stranger ${address}`, address);
    for (let guess = 0; guess < 10; guess++) await login(`guess ${guess}`, stranger);
    for (let asked = 0; asked < 3; asked++) {
      await ask(stranger);
      for (let guess = 0; guess < 6; guess++) {
        if ((await tryCode(String(100_000 + guess), stranger)).error === "INVALID_OTP") wrong++;
      }
    }
  }
  expect(wrong).toBeLessThan(100);
  expect((await login("secret1", fresh)).error).toBe("TOO_MANY_ATTEMPTS");
  expect(await login("secret1", known)).toHaveProperty("token");
  expect((await ask(fresh)).status).toBe(200);
  const code = mail.codeFor(email);
  expect((await tryCode(code, at("a stranger", "203.0.113.9"))).error).toBe("OTP_EXPIRED");
  expect(await tryCode(code, fresh)).toHaveProperty("token");
});

test("nobody opens hundreds of shops, fills the disk or buries the kitchen, and a school trip is served", async () => {
  const from = (address: string) => ({ headers: { "x-forwarded-for": address } });
  const form = {
    shopName: "Dukan",
    ownerName: "Owner",
    city: "Indore",
    businessCategory: "Salon",
    password: "secret1",
  };
  const open = async (at: number, address: string) => {
    const contacts = { phone: String(9_829_100_000 + at), email: `many${at}@example.in` };
    return (await server.call("POST /api/auth/signup", { ...form, ...contacts }, from(address))).status;
  };
  const opened = await Promise.all(Array.from({ length: 40 }, (_, at) => open(at, "203.0.113.20")));
  expect(opened.filter((status) => status === 201)).toHaveLength(30);
  expect(await open(50, "203.0.113.21")).toBe(201);

  const menu = [{ id: "d1", name: "Dal", fullPrice: 90, isAvailable: true }];
  const owner = await openShop(server);
  const push = async (who: SignedInPerson, state: object = { menu }) =>
    (await server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who)).status;
  const photo = (megabytes: number) => ({ list: "photos", id: "d2", doc: "A".repeat(megabytes * 1024 * 1024) });
  const cashier = await hire(server, owner, "CASHIER");
  await requireRoomToGrow(owner.shop, [photo(200)], { member: cashier.userId });
  expect([await push(cashier, { kitchenExpenses: [{ id: "e1", amount: 1 }] }), await push(owner)]).toEqual([429, 200]);
  await requireRoomToGrow(owner.shop, [photo(95)]);
  // What is written anew in the place of the old takes no more room.
  const note = (letter: string) => ({ kots: [{ id: "k1", items: [], note: letter.repeat(3 * 1024 * 1024) }] });
  for (const letter of ["a", "b", "", "c"]) expect(await push(owner, note(letter))).toBe(200);
  await requireRoomToGrow(owner.shop, [photo(1)]);
  const more = { kots: [{ id: "k2", items: [], note: note("d").kots[0]!.note }] };
  expect([await push(owner, more), await push(await openShop(server))]).toEqual([429, 200]);

  const host = await openShop(server);
  const tables = Array.from({ length: 20 }, (_, at) => ({ id: `T${at}`, code: `T${at}`, activeItems: [] }));
  await server.call("POST /api/tenants/omni-sync", { state: { tables, kots: [], menu } }, host);
  const order = async (at: number) =>
    (
      await server.call(
        `POST /api/public/order/${host.shop}/T${at % 20}`,
        { items: [{ dishId: "d1" }] },
        from("203.0.113.30"),
      )
    ).status;
  const ordered: number[] = [];
  for (let at = 0; at < 201; at++) ordered.push(await order(at));
  expect([ordered.indexOf(429), ordered.filter((status) => status === 201).length]).toEqual([200, 200]);
});

test("with tables alone nobody writes money, and what staff book carries their own name", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const waiter = await hire(server, owner, "WAITER", { name: "Ravi" });
  const cashier = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier" });
  const now = new Date().toISOString();
  const push = async (who: SignedInPerson, state: object) => {
    const { status } = await server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who);
    expect(status).toBe(200);
    return (await readOmniSnapshot(owner.shop))!.state;
  };
  const account = { id: "k1", name: "Ramesh", phone: "9000000001", createdAt: now };
  const debt = { accountId: "k1", kind: "DIRECT", dateIso: now, billed: 5000, paid: 0, due: 5000 };
  await push(owner, { tables: [{ id: "T1" }], khataCustomers: [account], khataEntries: [{ id: "d1", ...debt }] });
  const signature = { addedByName: "Asha", addedByRole: "OWNER", actorLabel: "Admin (Asha)" };
  const expense = (id: string) => ({ id, amount: 5000, paymentMode: "CASH", createdAt: now, ...signature });
  const paid = { accountId: "k1", kind: "BILL", dateIso: now, billed: 0, paid: 5000, due: -5000 };
  const bill = { id: "b1", khataCustomerId: "k1", cashPaid: -5000, grossTotal: -5000, createdAt: now };
  const otherMoney = [{ id: "o1", amount: -5000, purse: "CASH", purpose: "EXPENSE", createdAt: now }];
  const attack = {
    khataEntries: [{ id: "kb_x", ...paid }],
    bills: [bill],
    kitchenExpenses: [expense("e1")],
    otherMoney,
  };
  const restaurantMeta = { dayStartCutoffIso: now, dayStartCutoffDateKey: now.slice(0, 10) };
  const after = await push(waiter, {
    ...attack,
    restaurantMeta,
    kots: [{ id: "t1", kotNumber: 1, tableId: "T1", items: [] }],
  });
  expect(after.khataCustomers).toMatchObject([{ totalUdhaar: 5000 }]);
  expect([after.bills, after.kitchenExpenses, after.otherMoney ?? []]).toEqual([[], [], []]);
  expect(after.kots).toMatchObject([{ createdByName: "Ravi" }]);
  expect(after.restaurantMeta?.dayStartCutoffIso).toBeUndefined();
  expect(await push(cashier, { restaurantMeta })).toMatchObject({ restaurantMeta });

  const own = { addedByName: "Gita", addedByRole: "STAFF", actorLabel: "Cashier (Gita)" };
  const { kitchenExpenses } = await push(cashier, { kitchenExpenses: [expense("e2"), { ...expense("e3"), ...own }] });
  expect(kitchenExpenses.toSorted((a, b) => (a.id < b.id ? -1 : 1))).toMatchObject([
    { id: "e2", addedByRole: "STAFF", actorLabel: "Admin (Asha), sent by Cashier (Gita)" },
    { id: "e3", ...own },
  ]);

  // By a diner's mobile everybody knows the id of the khata that he will get, by a bill's that of its debt, and by a party's
  // order that of its sale.
  const ahead = { at: "2099-01-01T00:00:00.000Z", deleted: true };
  await push(waiter, { deletedIds: { rkh_9000000002: ahead, kb_b7: ahead } });
  const party = { id: "party evt_1798610400000_k2 2026-12-30", createdAt: now, purpose: "SALE", text: "EVT-201" };
  await push(cashier, { deletedIds: { [party.id]: { ...ahead, list: "otherMoney" } } });
  expect((await push(cashier, { otherMoney: [{ ...party, cash: 0, upi: 0 }] })).otherMoney).toMatchObject([party]);
  const diner = { id: "rkh_9000000002", name: "Imran", phone: "9000000002", createdAt: now };
  const credit = { grossTotal: 190, udhaarAmount: 190, paymentMode: "UDHAAR", khataCustomerId: diner.id, items: [] };
  const { khataCustomers } = await push(cashier, {
    khataCustomers: [diner],
    bills: [{ id: "b7", createdAt: now, ...credit }],
  });
  expect(khataCustomers.find(({ id }) => id === diner.id)).toMatchObject({ totalUdhaar: 190 });
});

test("whoever changes money that is in the books signs it, and the owner reads what stood there", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const cashier = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier" });
  const at = (second: number) => new Date(Date.parse("2026-12-30T05:00:00Z") + second * 1000).toISOString();
  const push = async (who: SignedInPerson, state: object) => {
    const { status } = await server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who);
    expect(status).toBe(200);
    return (await readOmniSnapshot(owner.shop))!.state;
  };
  const signature = { createdByName: "Asha", createdByRole: "OWNER", actorLabel: "Admin (Asha)" };
  const paid = { grossTotal: 1440, paymentMode: "CASH", cashPaid: 1440, createdAt: at(0), updatedAt: at(0) };
  const bill = (id: string, more: object = {}) => ({
    id,
    billNumber: id,
    tableLabel: "T5",
    ...paid,
    ...signature,
    ...more,
  });
  const tea = { id: "e1", categoryLabel: "Tea", amount: 300, createdAt: at(0), updatedAt: at(0) };
  await push(owner, { bills: [1, 2, 3, 4, 5, 6, 7].map((at) => bill(`KV-${at}`)), kitchenExpenses: [tea] });

  const byAsha = { editedByName: "Asha", editedByRole: "OWNER", actorEditedLabel: "Admin (Asha)" };
  const shrunk = { grossTotal: 100, cashPaid: 100, updatedAt: at(9) };
  const attack = [
    bill("KV-1", shrunk),
    bill("KV-2", { approvalStatus: "REJECTED", updatedAt: at(9) }),
    bill("KV-4", { createdAt: "2026-11-30T20:00:00.000Z", updatedAt: at(9) }),
    bill("KV-5", { deletedAt: at(9), updatedAt: at(9) }),
    bill("KV-6", { billNumber: "KV-99", updatedAt: at(9) }),
    // A void holds also where somebody has changed the bill since.
    bill("KV-7", { approvalStatus: "REJECTED", voids: 1, updatedAt: at(-9) }),
  ];
  const raised = { ...tea, amount: 3000, updatedAt: at(9) };
  await push(cashier, { bills: attack, kitchenExpenses: [raised] });
  // Sent again, as after a lost answer; an older copy; and one that brings the next change under the owner's name.
  await push(cashier, { bills: [...attack, bill("KV-3")], kitchenExpenses: [raised] });
  const { bills } = await push(cashier, { bills: [bill("KV-1"), bill("KV-3", { ...byAsha, ...shrunk })] });
  const signedBy = Object.fromEntries(
    bills.map(({ id, actorLabel, actorEditedLabel }) => [id, [actorLabel, actorEditedLabel]]),
  );
  expect(signedBy).toEqual({
    "KV-1": ["Admin (Asha)", "Cashier (Gita)"],
    "KV-2": ["Admin (Asha)", "Cashier (Gita)"],
    "KV-3": ["Admin (Asha)", "Admin (Asha), sent by Cashier (Gita)"],
    "KV-4": ["Admin (Asha)", "Cashier (Gita)"],
    "KV-5": ["Admin (Asha)", undefined],
    "KV-6": ["Admin (Asha)", "Cashier (Gita)"],
    "KV-7": ["Admin (Asha)", undefined],
  });
  expect(bills.filter(({ deletedAt }) => deletedAt)).toEqual([]);
  const { activities } = (await server.call("GET /api/tenants/staff-activity", undefined, owner)).body;
  const log = activities.map(({ staffName, actionSummary }: Record<string, string>) => `${staffName} ${actionSummary}`);
  expect(log.sort()).toEqual([
    "Gita KV-1 · T5: ₹1,440 CASH → ₹100 CASH",
    "Gita KV-2 · T5: ₹1,440 CASH → void",
    "Gita KV-3 · T5: ₹1,440 CASH → ₹100 CASH",
    "Gita KV-4 · T5: ₹1,440 CASH · 30 Dec 2026 → ₹1,440 CASH · 1 Dec 2026",
    "Gita KV-6 · T5: ₹1,440 CASH · KV-6 → ₹1,440 CASH · KV-99",
    "Gita KV-7 · T5: ₹1,440 CASH → void",
    "Gita Tea: ₹300 → ₹3,000",
  ]);

  // An honest correction is signed as it comes, and one of the guest's name is no change of money.
  const own = { editedByName: "Gita", editedByRole: "STAFF", actorEditedLabel: "Cashier (Gita)" };
  const honest = bill("KV-3", { ...own, grossTotal: 1400, cashPaid: 1400, updatedAt: at(20) });
  expect((await push(cashier, { bills: [honest] })).bills.find(({ id }) => id === "KV-3")).toMatchObject(honest);
});

test("of every other list that holds money, too, the owner reads who changed it, however much else is reported", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const cashier = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier" });
  const at = (second: number) => new Date(Date.parse("2026-12-30T05:00:00Z") + second * 1000).toISOString();
  const push = async (who: SignedInPerson, state: object) => {
    const { status } = await server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who);
    expect(status).toBe(200);
  };
  const made = { createdAt: at(0), updatedAt: at(0) };
  const debt = { id: "d1", accountId: "k1", kind: "DIRECT", dateIso: at(0), billed: 5000, paid: 0, due: 5000 };
  const party = { id: "v1", bookingNumber: "EVT-201", hostName: "Sharma", totalAmount: 20000, ...made };
  const advance = (amount: number) => ({ payments: [{ id: "p1", amount, mode: "CASH", createdAt: at(0) }] });
  const sold = { id: "party v1 0", text: "EVT-201", purpose: "SALE", cash: 0, upi: 0, createdAt: at(0) };
  const misc = { id: "o1", createdAt: at(9), purpose: "OTHER_OUT", text: "Misc", cash: -500, upi: 0, updatedAt: at(9) };
  const figures = { count: 1, sales: 1340, cash: 1340 };
  const late = { kind: "BILL", text: "KV-9", of: at(0), at: at(9), was: figures, is: figures, updatedAt: at(0) };
  const collected = { id: "d5", accountId: "k1", kind: "RECOVERY", dateIso: at(0), billed: 0, paid: 300, due: -300 };
  const shown = { id: "d5", dateIso: at(0), amount: 300, mode: "CASH", remainingAfter: 0, actorLabel: "Admin (Asha)" };
  await push(owner, {
    lateChanges: [{ ...late, id: "l0", recordId: "b0" }],
    tables: [{ id: "T1" }],
    khataCustomers: [{ id: "k1", name: "Mohan", phone: "9000000001", ...made }],
    khataEntries: [
      { ...debt, updatedAt: at(0) },
      { ...debt, id: "d3", due: 800, updatedAt: at(0) },
      { ...collected, shown, updatedAt: at(0) },
    ],
    eventOrders: [{ ...party, ...advance(5000) }],
    otherMoney: [
      { ...sold, sale: { sales: 5000 }, updatedAt: at(0) },
      { ...sold, id: "party v2 0", text: "EVT-202", sale: { sales: 0 }, updatedAt: at(0) },
      { ...sold, id: "q1", text: "KV-7", cash: 250, sale: { sales: 250, udhaar: 0 }, updatedAt: at(0) },
    ],
  });
  await push(cashier, {
    khataEntries: [
      { ...debt, due: 50, updatedAt: at(9) },
      { ...debt, id: "d2", kind: "CORRECTION", due: -50 },
      { ...debt, id: "d3", accountId: "k2", due: 800, updatedAt: at(9) },
      { ...debt, id: "d4", kind: "RECOVERY", billed: 0, paid: 90, due: -90 },
      { ...collected, shown: { ...shown, amount: 3, actorLabel: "Waiter (Ravi)" }, updatedAt: at(9) },
    ],
    eventOrders: [{ ...party, ...advance(500), updatedAt: at(9) }],
    lateChanges: [
      { ...late, id: "l1", recordId: "none", is: {} },
      { ...late, id: "l2", recordId: "none", drawerCash: -4000 },
      { ...late, id: "l0", recordId: "b0", drawerCash: -4000, updatedAt: at(9) },
    ],
    otherMoney: [
      { ...sold, sale: { sales: 0 }, updatedAt: at(9) },
      // It was over before it was paid, and is sold now.
      { ...sold, id: "party v2 0", text: "EVT-202", sale: { sales: 4000 }, updatedAt: at(9) },
      { ...sold, id: "q1", text: "KV-7", sale: { sales: 250, udhaar: 250 }, updatedAt: at(9) },
      { ...sold, id: "q0 late", text: "KV-6", cash: -350, sale: { sales: 0, udhaar: 350 }, createdAt: at(9) },
      misc,
      { id: "o2", createdAt: at(9), purpose: "EXPENSE", label: "Staff", text: "Wages Ravi", cash: -700, upi: 0 },
    ],
    rawMaterialState: { payments: [{ id: "r1", amount: 600, note: "Dairy", createdAt: at(9) }] },
    gallaClearances: [{ id: "g1", clearedAmount: 0, clearedAt: at(9), clearedBy: "Admin (Asha)", counted: [] }],
  });
  // Put right, and the old copy sent once more.
  await push(cashier, { otherMoney: [{ ...misc, cash: 0, updatedAt: at(10) }] });
  await push(cashier, { otherMoney: [misc] });
  // Of his bill that is still to come, the cash would lie in what the owner had taken out.
  const rent = { id: "e0", amount: 5000, paymentMode: "CASH", createdAt: at(2), updatedAt: at(2) };
  const taken = { id: "g0", clearedAmount: 700, clearedAt: at(5), clearedBy: "Admin (Asha)", updatedAt: at(5) };
  await push(owner, { gallaClearances: [taken], kitchenExpenses: [rent] });
  await push(cashier, { kitchenExpenses: [{ ...rent, countsFrom: at(20), updatedAt: at(20) }] });
  await push(cashier, { kitchenExpenses: [{ ...rent, createdAt: at(20), updatedAt: at(21) }] });
  await push(cashier, { gallaClearances: [{ ...taken, awaited: ["bills/b9"], updatedAt: at(20) }] });
  await push(cashier, {
    bills: [{ id: "b9", cashPaid: 5000, grossTotal: 5000, paymentMode: "CASH", createdAt: at(1) }],
  });
  const renamed = { id: "k1", name: "Suresh", phone: "9000000002", ...made, updatedAt: at(9) };
  await push(cashier, { khataCustomers: [renamed] });
  const gone = { at: at(30), deleted: true };
  await push(cashier, { deletedIds: { k1: { at: at(10), deleted: true }, g0: gone, l0: gone } });
  const { gallaClearances, khataEntries, kitchenExpenses, lateChanges } = (await readOmniSnapshot(owner.shop))!.state;
  expect(khataEntries!.find(({ id }) => id === "d5")).toMatchObject({ shown });
  expect(lateChanges!.find(({ id }) => id === "l0")).not.toHaveProperty("drawerCash");
  expect(gallaClearances.find(({ id }) => id === "g1")?.clearedBy).toBe("Admin (Asha), sent by Cashier (Gita)");
  expect(gallaClearances.find(({ id }) => id === "g0")).toMatchObject(taken);
  expect(kitchenExpenses).toMatchObject([{ createdAt: at(20), countsFrom: at(2) }]);

  const view = { actionType: "SCREEN_VIEW", actionSummary: "Billing" };
  for (let seen = 0; seen < 251; seen++) await server.call("POST /api/tenants/staff-activity/log", view, cashier);
  const { activities } = (await server.call("GET /api/tenants/staff-activity", undefined, owner)).body;
  const log = activities.flatMap(({ staffName, actionSummary, actionType }: Record<string, string>) =>
    actionType === "SCREEN_VIEW" ? [] : [`${staffName} ${actionSummary}`],
  );
  expect([activities.length - log.length, log.sort()]).toEqual([
    250,
    [
      "Gita Dairy: ₹600",
      "Gita EVT-201 · Sharma: ₹5,000 → ₹500",
      "Gita EVT-201: ₹5,000 → ₹0",
      "Gita Galla cleared: ₹0",
      "Gita KV-6: -₹350",
      "Gita KV-7: ₹250 CASH → ₹250 UDHAAR",
      "Gita KV-9: -₹1,340",
      "Gita KV-9: -₹4,000",
      "Gita Misc: -₹500",
      "Gita Misc: -₹500 → ₹0",
      "Gita Mohan: -₹50",
      "Gita Mohan: Mohan 9000000001 → Suresh 9000000002",
      "Gita Mohan: ₹5,000 → ₹50",
      "Gita Mohan: ₹800 · Mohan → ₹800 · nobody",
      "Gita Mohan: ₹90",
      "Gita Suresh: ₹0 → deleted",
      "Gita Wages Ravi: -₹700",
      "Gita ₹5,000 CASH → ₹5,000 CASH",
    ],
  ]);
  const waiter = await hire(server, owner, "WAITER");
  const seen = await server.call("GET /api/tenants/staff-activity", undefined, waiter);
  expect(JSON.stringify(seen.body)).not.toContain("Wages Ravi");
});

test("the owner reads which waiter has emptied a table, by whatever way", async () => {
  const owner = await openShop(server);
  const waiter = await hire(server, owner, "WAITER", { name: "Ravi" });
  const at = (second: number) => new Date(Date.parse("2026-12-30T05:00:00Z") + second * 1000).toISOString();
  const push = (who: SignedInPerson, state: object) =>
    server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who);
  const line = { dishId: "d1", name: "Dal", portion: "FULL", unitPrice: 300, qty: 4 };
  const kot = (id: string, more = {}) => ({ id, kotNumber: 1, tableId: id, items: [line], updatedAt: at(0), ...more });
  const table = (id: string, more = {}) => {
    const orderParts = [{ id, kotNumber: 1, at: at(0), lines: [line] }];
    return { id, code: id, label: `Table ${id}`, status: "OCCUPIED", orderParts, updatedAt: at(0), ...more };
  };
  await push(owner, { kots: [kot("1"), kot("2"), kot("3")], tables: [table("1"), table("2"), table("3")] });
  await push(waiter, { kots: [kot("1", { offTableAt: at(9), isPaid: true, updatedAt: at(9) })] });
  const less = { id: "less", at: at(9), lines: [{ ...line, qty: -3 }] };
  await push(waiter, { tables: [table("2", { orderParts: [...table("2").orderParts, less], updatedAt: at(9) })] });
  // What he serves stays on the table.
  await push(waiter, { kots: [kot("3", { status: "SERVED", updatedAt: at(9) })], tables: [table("3")] });
  const { activities } = (await server.call("GET /api/tenants/staff-activity", undefined, owner)).body;
  expect(activities.map(({ staffName, actionSummary }: Record<string, string>) => [staffName, actionSummary])).toEqual([
    ["Ravi", "Table 2: ₹1,200 → ₹300"],
    ["Ravi", "Table 1: ₹1,200 → ₹0"],
  ]);
});

test("no cashier hides cash behind a deletion that never was", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const cashier = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier" });
  const at = (second: number) => new Date(Date.parse("2026-12-30T05:00:00Z") + second * 1000).toISOString();
  const push = async (who: SignedInPerson, state: object) =>
    (await server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, who)).status;
  const cash = { cashPaid: 500, grossTotal: 500, paymentMode: "CASH" };
  const bill = (id: string, second: number) => ({ id, ...cash, createdAt: at(second), updatedAt: at(second) });
  await push(owner, { bills: [bill("b1", 5)] });
  await push(owner, { gallaClearances: [{ id: "g1", clearedAmount: 500, clearedAt: at(9), counted: ["bills/b1"] }] });

  // No clearance has taken the cash of a bill that the books have not had.
  const unheard = "rb_1767070802000_b";
  await push(cashier, { deletedIds: { [unheard]: { at: at(20), deleted: true, list: "bills" } } });
  await push(cashier, { deletedIds: { [unheard]: { at: at(21), deleted: false } }, bills: [bill(unheard, 2)] });
  const { bills, restaurantMeta } = (await readOmniSnapshot(owner.shop))!.state;
  const countsFrom = bills.find(({ id }) => id === unheard)?.countsFrom;
  expect(countsFrom! > restaurantMeta!.gallaClearedAtIso!).toBe(true);

  // One that stands there is no expense: as such a cashier may delete it, and it stays.
  const standing = "rb_1767070803000_b";
  await push(owner, { bills: [bill(standing, 12)] });
  await push(cashier, { deletedIds: { [standing]: { at: at(22), deleted: true, list: "kitchenExpenses" } } });
  const ids = (await readOmniSnapshot(owner.shop))!.state.bills.map(({ id }) => id);
  expect(ids).toContain(standing);

  // Nor has a bill that stands there been taken back.
  const was = countedOf(billFigures, bill("b1", 5));
  const taken = { was, is: countedOf(billFigures, undefined), drawerCash: -500 };
  const late = { id: "l1", kind: "BILL", recordId: "b1", text: "KV-1", of: at(5), at: at(30), ...taken };
  await push(cashier, { deletedIds: { b1: { at: at(30), deleted: false } }, lateChanges: [late] });
  const { activities } = (await server.call("GET /api/tenants/staff-activity", undefined, owner)).body;
  expect(activities).toMatchObject([{ staffName: "Gita", actionSummary: "KV-1: -₹500" }]);
});

test("an expense that a clearance has had comes back without its cash, also where an older page had deleted it", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const cashier = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier" });
  const at = (second: number) => new Date(Date.parse("2026-12-30T05:00:00Z") + second * 1000).toISOString();
  const push = (state: object) => server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, cashier);
  const id = "exp_1767070802000_a";
  const sabzi = { id, categoryLabel: "Sabzi", amount: 500, paymentMode: "CASH", dateIso: at(2), updatedAt: at(2) };
  const kitchenExpenses = [sabzi];
  await push({ kitchenExpenses });
  await push({ gallaClearances: [{ id: "g1", clearedAt: at(9), counted: [`kitchenExpenses/${id}`] }] });
  // An older page does not say of which list it was.
  await push({ deletedIds: { [id]: { at: at(20), deleted: true } } });
  await push({ deletedIds: { [id]: { at: at(30), deleted: false } }, kitchenExpenses });
  const { state } = (await readOmniSnapshot(owner.shop))!;
  expect(state.kitchenExpenses).toMatchObject([{ id }]);
  expect(state.kitchenExpenses[0]).not.toHaveProperty("countsFrom");

  // With a new day it takes its cash once more, as one of long ago and a bill below nothing do: the owner reads of all.
  await push({ deletedIds: { [id]: { at: at(40), deleted: true } } });
  const gas = { ...sabzi, id: "exp_1740978000000_a", categoryLabel: "Gas", dateIso: "2025-03-03T05:00:00.000Z" };
  await push({
    deletedIds: { [id]: { at: at(50), deleted: false } },
    kitchenExpenses: [{ ...sabzi, createdAt: at(50), updatedAt: at(50) }, gas],
    bills: [{ id: "rb_1", billNumber: "KV-8", grossTotal: 0, cashPaid: -700, paymentMode: "CASH", createdAt: at(50) }],
  });
  const { activities } = (await server.call("GET /api/tenants/staff-activity", undefined, owner)).body;
  expect(activities.map(({ actionSummary }: Record<string, string>) => actionSummary)).toContain(
    "Galla -₹1,700: KV-8, 30 Dec 2026 · Sabzi, 30 Dec 2026 · Gas, 3 Mar 2025",
  );
});

test("whoever takes a colleague's name or number books under his own, reads his own pay, and locks nobody out", async () => {
  const owner = await openShop(server, { ownerName: "Asha" });
  const gita = await hire(server, owner, "CASHIER", { name: "Gita", staffTitle: "Cashier", identifier: "9829031001" });
  await hire(server, owner, "WAITER", { name: "Ravi", identifier: "9829031002" });
  const profile = (id: string, name: string, phone: string) => ({
    id,
    name,
    phone,
    salaryType: "MONTHLY",
    salary: 9000,
  });
  const staffList = [
    profile("p1", "Gita", "9829031001"),
    profile("p2", "Ravi", "9829031002"),
    profile("p3", "Suresh", "9829031003"),
  ];
  const state = { staffList, attendanceMarks: [], payments: [] };
  expect((await server.call("POST /api/tenants/staff-payroll/sync", { state }, owner)).status).toBe(200);

  const change = async (more: object) =>
    (await server.call("POST /api/auth/update-profile", { currentPassword: "4711", ...more }, gita)).body;
  const whoAmI = async () => (await server.call("GET /api/auth/me", undefined, gita)).body.user;
  const ownPay = async () =>
    (await server.call("GET /api/tenants/staff/my-ledger", undefined, gita)).body.payrollProfile?.id;
  const book = async (id: string) => {
    const bills = [{ id, grossTotal: 100, createdAt: new Date().toISOString() }];
    await server.call("POST /api/tenants/omni-sync", { state: { bills }, changesOnly: true }, gita);
    return (await readOmniSnapshot(owner.shop))!.state.bills.find((bill) => bill.id === id)?.actorLabel;
  };
  expect([await ownPay(), await book("b1")]).toEqual(["p1", "Cashier (Gita)"]);
  expect(await change({ name: "Suresh", mobile: "9829031003" })).toMatchObject({ success: true });
  expect([await ownPay(), await book("b2")]).toEqual(["p1", "Cashier (Gita)"]);
  expect(await whoAmI()).toMatchObject({ fullName: "Gita", phoneNumber: "+919829031001" });
  expect(await change({ name: "Ravi", mobile: "9829031002" })).toMatchObject({ error: "PHONE_IN_USE" });
  expect(await signIn("9829031002", "4711")).toMatchObject({ user: { fullName: "Ravi" } });

  // His own new number signs him in, and saving the profile as it is shown keeps it.
  expect(await change({ name: "Gita", mobile: "9829031001" })).toMatchObject({ success: true });
  expect(await signIn("9829031003", "4711")).toMatchObject({ user: { id: gita.userId } });
  const renamed = await server.call(`PATCH /api/tenants/staff/${gita.memberId}`, { name: "Gita Devi" }, owner);
  expect([renamed.body.staff.name, (await whoAmI()).fullName]).toEqual(["Gita Devi", "Gita Devi"]);
});

test("the evening's figures go where the owner wants them, and no more to a partner who has left", async () => {
  const owner = await openShop(server, { email: "asha9@example.in" });
  const partner = await hire(server, owner, "CO_ADMIN", { identifier: "9829012399", email: "partner9@example.in" });
  const cashier = await hire(server, owner, "CASHIER", { allowedModules: ["WHATSAPP", "REPORTS_CLOSING"] });
  const settings = async (who: SignedInPerson, body: object) =>
    (await server.call("POST /api/tenants/whatsapp/config", body, who)).status;
  const receiver = async () =>
    (await server.call("POST /api/tenants/closing-report/send-test", {}, owner)).body.emailTarget;
  for (const who of [partner, cashier]) {
    expect(await settings(who, { ownerEmail: "partner9@example.in" })).toBe(403);
    expect(await settings(who, { ownerEmail: "", customTagline: "Fresh" })).toBe(200);
    const restaurantMeta = { ownerEmail: "partner9@example.in", phone: "9829012345" };
    await server.call("POST /api/tenants/omni-sync", { state: { restaurantMeta }, changesOnly: true }, who);
  }
  expect(await receiver()).toBe("asha9@example.in");
  expect(await settings(owner, { ownerEmail: "Partner9@example.in", ownerWhatsAppPhone: "9829012399" })).toBe(200);
  expect(await receiver()).toBe("Partner9@example.in");
  await server.call(`DELETE /api/tenants/staff/${partner.memberId}`, undefined, owner);
  expect(await receiver()).toBe("asha9@example.in");
  const { body } = await server.call("POST /api/tenants/closing-report/send-test", {}, owner);
  expect(body.whatsappTarget).not.toContain("9829012399");
});

test("the owner's PIN reaches who corrects bills and clears the drawer, and no waiter's phone", async () => {
  const owner = await openShop(server);
  const restaurantMeta = { name: "Annapurna", adminSecurityPinHash: "f".repeat(64), adminSecurityPinLength: 4 };
  await server.call("POST /api/tenants/omni-sync", { state: { tables: [], kots: [], restaurantMeta } }, owner);
  for (const [role, knows] of [
    ["CASHIER", true],
    ["WAITER", false],
    ["CHEF_KITCHEN", false],
  ] as const) {
    const who = await hire(server, owner, role);
    for (const question of ["", "?recent=1", "?since=x.1"]) {
      const { body } = await server.call(`GET /api/tenants/omni-sync${question}`, undefined, who);
      expect([role, "adminSecurityPinHash" in body.state.restaurantMeta]).toEqual([role, knows]);
      expect(body.state.restaurantMeta.name).toBe("Annapurna");
    }
  }
});

test("a number on a stranger's staff list is free for its owner, and the PIN of that list goes on working", async () => {
  const curious = await openShop(server);
  const other = await openShop(server);
  const phone = "9829066666";
  const mobile = "9829066667";
  const waiter = await hire(server, curious, "WAITER", { identifier: phone });
  await hire(server, curious, "WAITER", { identifier: mobile, name: "Ravi" });
  const owner = await openShop(server, { phone });
  expect(await signIn(phone, "4711")).toMatchObject({ tenant: { id: curious.shop }, user: { role: "STAFF_WAITER" } });
  const own = await server.call("POST /api/auth/password-login", { identifier: phone, password: "secret1" });
  expect(own.body.tenant.id).toBe(owner.shop);
  expect((await server.call("GET /api/auth/me", undefined, { token: own.body.token })).body.memberships).toHaveLength(
    1,
  );
  const profile = { name: "Other", mobile, currentPassword: "secret1" };
  expect((await server.call("POST /api/auth/update-profile", profile, other)).status).toBe(200);
  expect(await signIn(mobile, "4711")).toMatchObject({ tenant: { id: curious.shop } });

  // Nor does it matter that he chooses the same secret for his own shop.
  const change = async (currentPassword: string, newPassword: string) =>
    (await server.call("POST /api/auth/change-password", { currentPassword, newPassword }, owner)).status;
  expect(await change("secret1", "4711")).toBe(200);
  expect(await signIn(phone, "4711")).toMatchObject({ tenant: { id: curious.shop } });
  expect(await change("4711", "secret1")).toBe(200);

  // Whatever becomes of that account: the place is the shop's.
  const moved = { name: "Owner", mobile: "9829066668", currentPassword: "secret1" };
  expect((await server.call("POST /api/auth/update-profile", moved, owner)).status).toBe(200);
  expect((await server.call("GET /api/auth/me", undefined, waiter)).body.tenant?.id).toBe(curious.shop);
  expect(await signIn(phone, "4711")).toMatchObject({ tenant: { id: curious.shop }, user: { id: waiter.userId } });
});

test("a guest on the shop's Wi-Fi who floods the server stops no till", async () => {
  const owner = await openShop(server);
  const till = () =>
    fetch(`${server.url}/api/tenants/current`, { headers: { authorization: `Bearer ${owner.token}` } });
  expect((await till()).status).toBe(200);
  // All within the minute for which requests are counted, however long this machine takes.
  setClock(Date.now());
  const guest = (token: number) =>
    fetch(`${server.url}/api/health`, { headers: { authorization: `Bearer invented ${token}` } });
  for (let sent = 0; sent < 3_000; sent += 100)
    await Promise.all(Array.from({ length: 100 }, (_, at) => guest(sent + at)));
  expect((await guest(3_001)).status).toBe(429);
  expect((await till()).status).toBe(200);
});

test("a shop sends its reports to itself, and no more of them than it would read", async () => {
  const owner = await openShop(server, { email: "meena@example.in" });
  const send = async (email = "Meena@example.in") =>
    (await server.call("POST /api/tenants/closing-report/send-test", { email }, owner)).status;
  for (const email of ["stranger@example.in", "meena@example.in, stranger@example.in"]) {
    expect(await send(email)).toBe(400);
  }
  expect(await send()).toBe(200);
  for (let sent = 3; sent < 40; sent++) await isAllowedAgain(`closing report ${owner.shop}`, 40, 60 * 60_000);
  expect(await send()).toBe(429);
});

test("a shop's name with ten digits is a name, and one with a number in front finds the shop", async () => {
  const owner = await openShop(server, { shopName: "Dukan 98290 33333" });
  const other = await openShop(server, { phone: "9829033333" });
  const { slug } = (await server.call("GET /api/auth/me", undefined, owner)).body.tenant;
  expect(slug).toMatch(/^dukan-98290-33333-/);
  const { memberId } = await hire(server, owner, "CASHIER", { identifier: "9829033334" });
  expect(memberId).toBeTruthy();
  expect(await signIn("9829033334", "4711", { shopCode: slug })).toMatchObject({ tenant: { id: owner.shop } });
  expect(await signIn("9829033334", "4711", { shopCode: "98290 33333" })).not.toHaveProperty("token");
  expect(other.shop).not.toBe(owner.shop);
});

test("no shop spends the operator's paid keys without end, and what costs nothing goes on", async () => {
  // Whatever these answer, asking them is what costs.
  const keys = ["GEMINI_API_KEY", "GOOGLE_PLACES_API_KEY"];
  for (const key of keys) vi.stubEnv(key, "the operator's");
  for (const address of ["GEMINI_API_URL", "GOOGLE_PLACES_API_URL"]) vi.stubEnv(address, server.url);
  const owner = await openShop(server);
  const other = await openShop(server);
  const photo = { fileBase64: "QUJD", mimeType: "image/jpeg" };
  const doors = [
    ["POST /api/tenants/menu/scan-card", photo, { ...photo, menuText: "Dal 90" }],
    ["POST /api/tenants/gbp/reviews/sync", { placeId: "p" }, { placeId: "p", apiKey: "the shop's own" }],
  ] as const;
  for (const [door, costly, free] of doors) {
    let asked = 0;
    let answer = await server.call(door, costly, owner);
    for (; answer.status !== 429 && asked < 100; asked++) answer = await server.call(door, costly, owner);
    expect([asked < 100, answer.body.message]).toEqual([true, expect.stringContaining("tomorrow")]);
    expect((await server.call(door, free, owner)).status).toBe(200);
    expect((await server.call(door, costly, other)).status).not.toBe(429);
  }
  for (const key of keys) vi.stubEnv(key, "");
});

test("whoever watches the server hears of a full disk, also while reading still works", async () => {
  const health = async () => {
    const { status, error } = (await server.call("GET /api/health/db")).body;
    return [status, error];
  };
  expect(await health()).toEqual(["HEALTHY", null]);
  // What is written beside the tables fails, as it does without room.
  await db.execute(`create function public.repeat(text, integer) returns text language plpgsql as
    $$ begin raise exception 'could not write to file' using errcode = 'disk_full'; end $$`);
  await db.execute("set search_path = public, pg_catalog");
  expect(await health()).toEqual(["HEALTHY", expect.stringContaining("disk is full")]);
  await db.execute("reset search_path");
  await db.execute("drop function public.repeat(text, integer)");
  expect(await health()).toEqual(["HEALTHY", null]);
});

test("a flood of invented records is refused at once, and what is admitted holds nobody up", async () => {
  const owner = await openShop(server);
  const push = async (state: object) => {
    const body = { state, changesOnly: true };
    return (await server.call("POST /api/tenants/omni-sync", body, owner)).status;
  };
  const many = (count: number) => Array.from({ length: count }, (_, at) => ({ id: `x${at}` }));
  for (const list of ["bills", "khataEntries", "tables", "gallaClearances", "kitchenExpenses"]) {
    expect([list, await push({ [list]: many(20_000) })]).toEqual([list, 413]);
    expect([list, await push({ [list]: many(1_200) })]).toEqual([list, 200]);
  }
  const named = many(30_000).map(({ id }) => `bills/${id}`);
  expect(await push({ gallaClearances: [{ id: "c", counted: named }] })).toBe(413);
  // One record may hold the flood as well, or grow with each push.
  const plate = { dishId: "d", name: "Dal", portion: "FULL", unitPrice: 90, qty: 1 };
  const slot = (prefix: string, count: number) => ({
    ...{ id: "T1", code: "T1", label: "Table 1" },
    orderParts: many(count).map(({ id }) => ({ id: prefix + id, at: "2026-12-30T05:00:00.000Z", lines: [plate] })),
  });
  expect(await push({ tables: [slot("a", 40_000)] })).toBe(413);
  const grown: number[] = [];
  for (const prefix of ["b", "c", "d"]) grown.push(await push({ tables: [slot(prefix, 450)] }));
  expect(grown).toEqual([200, 200, 413]);
  const deleted = Object.fromEntries(
    many(2_000).map(({ id }) => [id, { at: "2026-12-30T05:00:00.000Z", deleted: true }]),
  );
  expect(await push({ deletedIds: deleted })).toBe(413);
  const dishes = many(30_000).map(({ id }) => ({ id, name: id }));
  expect((await server.call("POST /api/tenants/omni-sync", { state: { menu: dishes } }, owner)).status).toBe(413);

  // A whole book of an older counter goes in piece by piece.
  const counter = await openShop(server);
  const bills = many(1_200).map(({ id }) => ({ id, grossTotal: 10, createdAt: "2026-12-30T05:00:00.000Z" }));
  const kots = many(600).map(({ id }, at) => ({ id: `k${id}`, kotNumber: at + 1, tableId: "T1", items: [] }));
  const books = { tables: [{ id: "T1" }], kots, bills, nextBillNumber: 1_301 };
  const { state } = (await server.call("POST /api/tenants/omni-sync", { state: books }, counter)).body;
  expect([state.bills.length, state.kots.length, state.nextBillNumber]).toEqual([1_200, 600, 1_301]);
});

test("nobody fills the disk or holds the database with long bills, imports and registers", async () => {
  const owner = await openShop(server);
  const call = async (at: string, body: object) => (await server.call(at, body, owner)).status;
  const soap = { name: "Soap", sku: "S1", sellingPrice: 10, currentStock: 1_000_000 };
  const { id } = (await server.call("POST /api/inventory/products", soap, owner)).body.product;
  const sell = (lines: number) => call("POST /api/pos/checkout", { items: Array(lines).fill({ id }) });
  expect([await sell(4_000), await sell(900)]).toEqual([400, 201]);
  const { product } = (await server.call(`GET /api/inventory/products/${id}`, undefined, owner)).body;
  expect(product.currentStock).toBe(999_100);

  const attendance = (month: number) => ({
    staffList: [],
    attendanceMarks: Array.from({ length: 20 }, (_, at) => ({
      id: `a${month}_${at}`,
      staffId: `s${month}_${at}`,
      date: "2026-12-30",
      status: "PRESENT",
      note: "x".repeat(500_000),
    })),
  });
  const answers: number[] = [];
  for (let month = 0; month < 7; month++) {
    answers.push(await call("POST /api/tenants/staff-payroll/sync", { isBrief: true, state: attendance(month) }));
  }
  expect(answers).toEqual([...Array(6).fill(200), 413]);

  const customers = [{ name: "Asha" }];
  expect(await call("POST /api/migrate/import-local-data", { customers })).toBe(200);
  await requireRoomToGrow(owner.shop, [{ list: "photos", id: "d", doc: "A".repeat(300 * 1024 * 1024 - 5_000) }]);
  expect(await call("POST /api/migrate/import-local-data", { customers, other: "x".repeat(9_000) })).toBe(429);
});

test("malformed, oversized and deeply nested bodies break no route, and others are answered meanwhile", async () => {
  const owner = await openShop(server);
  const callers: (SignedInPerson | undefined)[] = [owner, await hire(server, owner, "MANAGER"), undefined];
  const nested = `${'{"state":{"menu":['.repeat(20)}1${"]}}".repeat(20)}`;
  const odd = [null, [null], { items: [null] }, "x".repeat(5_000), -1, true];
  const names = [
    "state",
    "menu",
    "items",
    "receipt",
    "body",
    "name",
    "identifier",
    "phone",
    "email",
    "cart",
    "password",
  ];
  const bodies = [
    "{",
    "[]",
    "[null]",
    "[".repeat(200_000),
    nested,
    JSON.stringify({ identifier: "a".repeat(500_000) }),
    ...odd.map((value) => JSON.stringify(Object.fromEntries(names.map((name) => [name, value])))),
    JSON.stringify({ state: { menu: [null], bills: [null, 7], kots: {}, restaurantMeta: null, deletedIds: [1] } }),
    JSON.stringify({
      state: { deletedIds: null, tables: [{ id: "t1", activeItems: [null], orderParts: [null, { lines: [null] }] }] },
    }),
    JSON.stringify({ receipt: { items: [null], billNo: {} }, host: "192.168.1.9", dryRun: true }),
  ];
  // These would end the session that tries the next route, or wait for the network's far side.
  const leaveOut = /logout|whatsapp\/connect/;
  const faults: string[] = [];
  for (const { method, path } of routes.filter((route) => route.method !== "GET" && !leaveOut.test(route.path))) {
    const at = path.replace(/:\w+/g, "x");
    for (const body of bodies) {
      const answers = callers.map((caller) => server.call(`${method} ${at}`, body, caller));
      const health = server.call("GET /api/health");
      for (const { status, body: answer } of await Promise.all(answers)) {
        if (status >= 500 && status !== 503)
          faults.push(`${method} ${at} ${body.slice(0, 60)} ${status} ${answer.message}`);
      }
      expect((await health).status).toBe(200);
    }
  }
  expect(faults).toEqual([]);
});

test("what a query or an address says that nobody can read is refused, and breaks nothing", async () => {
  vi.stubEnv("VORNAXA_MASTER_SECRET", "of the operator");
  const headers = { "x-admin-secret": "of the operator" };
  const caller = { ...(await openShop(server, { businessCategory: "Restaurant / Cafe" })), headers };
  await server.call("POST /api/tenants/omni-sync", { state: { menu: [] } }, caller);
  const fields = ["date", "month", "older", "since", "limit", "offset", "status", "category", "city", "q"];
  const faults: string[] = [];
  for (const { method, path } of routes.filter((route) => route.method === "GET")) {
    const asked = ["kal", "1e400", "-1", "2026-02-31", "%00"].map(async (odd) => {
      const at = `${method} ${path.replace(/:\w+/g, odd)}?${fields.map((field) => `${field}=${odd}`).join("&")}`;
      const { status, body } = await server.call(at, undefined, caller);
      if (status >= 500 && status !== 503) faults.push(`${at} ${status} ${body.message}`);
    });
    await Promise.all(asked);
  }
  expect(faults).toEqual([]);
  const { status, body } = await server.call("GET /api/tenants/closing-report?date=kal", undefined, caller);
  expect([status, body.error]).toEqual([400, "CLOSING_REPORT_FAILED"]);
});
