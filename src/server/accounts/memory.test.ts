import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { type Mailbox, openMailbox } from "../mail/testMailbox.ts";
import { openShop } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let mail: Mailbox;
beforeAll(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  process.env.OTP_SECRET = "known to this test only";
  mail = await openMailbox();
  server = await startTestServer({ database: false });
});
afterAll(async () => {
  await server.stop();
  await mail.close();
});

test("without a database an owner signs up, comes back with a code, and has no password", async () => {
  const owner = await openShop(server, { email: "meena@example.in", phone: "9827041200" });
  expect(owner.shop).toMatch(/^biz_[0-9a-f]{8}$/);
  const again = { shopName: "Any", ownerName: "Any", phone: "09827041200", email: "x@example.in" };
  const taken = await server.call("POST /api/auth/signup", {
    ...again,
    city: "Dewas",
    businessCategory: "Salon",
    password: "secret1",
  });
  expect(taken.body.error).toBe("ACCOUNT_EXISTS");

  await server.call("POST /api/auth/otp/send", { identifier: "9827041200" });
  const otp = mail.codeFor("meena@example.in");
  const verify = () => server.call("POST /api/auth/otp/verify", { identifier: "9827041200", otp });
  const session = (await verify()).body;
  expect(session).toMatchObject({ user: { role: "OWNER" }, tenant: { id: owner.shop } });
  expect((await verify()).body.error).toBe("OTP_EXPIRED");

  const confirm = async (code: string) =>
    (await server.call("POST /api/auth/verify-admin-credentials", { mode: "OTP", otp: code }, owner)).body;
  await server.call("POST /api/auth/otp/send", { identifier: "meena@example.in", purpose: "PASSWORD_RESET" });
  expect(await confirm("000000")).toEqual({ verified: false, message: "Invalid or expired Gmail OTP." });
  expect(await confirm(mail.codeFor("meena@example.in"))).toMatchObject({ verified: true });

  for (const [route, body] of [
    ["POST /api/auth/password-login", { identifier: "9827041200", password: "secret1" }],
    ["POST /api/auth/change-password", { newPassword: "secret2" }],
    ["POST /api/auth/forgot-password", { identifier: "9827041200", otp: "123456", newPassword: "secret2" }],
    ["POST /api/tenants/staff", { name: "Ravi", identifier: "ravi", password: "4711" }],
  ] as const) {
    const { status, body: answer } = await server.call(route, body, owner);
    expect([route, status, answer.error]).toEqual([route, 503, "DB_UNAVAILABLE"]);
  }
  expect((await server.call("GET /api/tenants/staff", undefined, owner)).body.staff).toEqual([]);

  const saved = await server.call("POST /api/tenants/settings", { tradeName: "Meena Store" }, owner);
  expect(saved.body).toMatchObject({ tenantId: owner.shop, restaurantMeta: { name: "Meena Store" } });
  expect((await server.call("GET /api/auth/me", undefined, owner)).body.tenant.name).toBe("Meena Store");

  await server.call("POST /api/auth/logout", {}, owner);
  const left = await server.call("POST /api/auth/change-password", { newPassword: "secret2" }, owner);
  expect(left.body.error).toBe("SESSION_EXPIRED");
  expect((await server.call("GET /api/auth/me", undefined, { token: session.token })).status).toBe(200);
});

test("without a database, too, no shop takes the address on another's QR codes", async () => {
  const owner = await openShop(server);
  const neighbour = await openShop(server);
  const { slug } = (await server.call("GET /api/auth/me", undefined, owner)).body.tenant;
  const books = (name: string, address: string) => ({ state: { restaurantMeta: { name, slug: address }, menu: [] } });
  for (const address of [slug, owner.shop]) {
    await server.call("POST /api/tenants/omni-sync", books("Neighbour", address), neighbour);
  }
  await server.call("POST /api/tenants/omni-sync", books("Owner", slug), owner);
  for (const address of [slug, owner.shop]) {
    const menu = await server.call(`GET /api/public/menu/${address}/T1`);
    expect(menu.body.restaurant.name).toBe("Owner");
  }
});
