/** What strangers, neighbours and former workers have tried, each beside the honest use that has to go on working. */
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { forgetGuesses, isAllowedAgain } from "./accounts/guessing.ts";
import { type Mailbox, openMailbox } from "./mail/testMailbox.ts";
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

test("whoever put a stranger's number on his staff list gets into no other shop of theirs", async () => {
  const [thief, honest] = [await openShop(server), await openShop(server)];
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

test("a phone number on a staff list brings no stranger's address, and a waiter reads no colleague's", async () => {
  const [honest, curious] = [await openShop(server), await openShop(server)];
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
  await server.call("POST /api/tenants/settings", { email: "counter@example.in" }, owner);
  const stranger = await openShop(server);
  const taken = { name: "Stranger", email: "counter@example.in" };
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

test("a guest on the shop's Wi-Fi who floods the server stops no till", async () => {
  const owner = await openShop(server);
  const till = () =>
    fetch(`${server.url}/api/tenants/current`, { headers: { authorization: `Bearer ${owner.token}` } });
  expect((await till()).status).toBe(200);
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

test("a flood of invented records is refused at once, and what is admitted holds nobody up", async () => {
  const owner = await openShop(server);
  const push = async (state: object) => {
    const body = { state, changesOnly: true };
    return (await server.call("POST /api/tenants/omni-sync", body, owner)).status;
  };
  const many = (count: number) => Array.from({ length: count }, (_, at) => ({ id: `x${at}` }));
  for (const list of ["bills", "khataEntries", "tables", "gallaClearances", "kitchenExpenses"]) {
    expect([list, await push({ [list]: many(20_000) })]).toEqual([list, 413]);
    expect([list, await push({ [list]: many(1_900) })]).toEqual([list, 200]);
  }
  const named = many(30_000).map(({ id }) => `bills/${id}`);
  expect(await push({ gallaClearances: [{ id: "c", counted: named }] })).toBe(413);
  const dishes = many(30_000).map(({ id }) => ({ id, name: id }));
  expect((await server.call("POST /api/tenants/omni-sync", { state: { menu: dishes } }, owner)).status).toBe(413);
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
}, 600_000);
