import { randomUUID } from "node:crypto";
import type { Request } from "express";
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { countingGuesses, forgetGuesses } from "./guessing.ts";
import { hashStaffPassword, verifyStaffPassword } from "./secrets.ts";

let server: TestServer;
let meena: SignedInPerson;
const signIn = async (identifier: string, password: string, more = {}) => {
  const { status, body } = await server.call("POST /api/auth/password-login", { identifier, password, ...more });
  return status === 200 ? body : body.error;
};

beforeAll(async () => {
  server = await startTestServer();
  meena = await openShop(server, {
    shopName: "Meena Kirana",
    ownerName: "Meena Sharma",
    phone: "098270 41200",
    email: "Meena@Example.in",
    password: " secret1 ",
  });
});
afterAll(() => server.stop());
beforeEach(async () => {
  await forgetGuesses();
  setClock();
});

test("a stored password verifies and nothing else does", async () => {
  const stored = await hashStaffPassword("4711");
  expect(stored).toMatch(/^scrypt\$[0-9a-f]{32}\$[0-9a-f]{128}$/);
  expect(await verifyStaffPassword("4711", stored)).toBe(true);
  const [scheme, salt, key] = stored.split("$");
  for (const damaged of [
    `SCRYPT$${salt}$${key}`,
    `${stored}$`,
    `${scheme}$$${key}`,
    stored.slice(0, -1),
    "4711",
    null,
  ]) {
    expect(await verifyStaffPassword("4711", damaged)).toBe(false);
  }
  await expect(hashStaffPassword("123")).rejects.toThrow("at least 4 characters");
});

test("whoever gets in uses up no tries of the network that others share with him", async () => {
  const request = { headers: {}, socket: { remoteAddress: "203.0.113.9" } } as unknown as Request;
  for (let person = 0; person < 40; person++) {
    // A waiter who has a shop of his own, too.
    const userId = randomUUID();
    const isIn = countingGuesses(request, async (guess) => {
      await guess({ userId, tenantId: null }, async () => false);
      return guess({ userId, tenantId: randomUUID() }, async () => true);
    });
    expect(await isIn).toBe(true);
  }
});

describe("signing up and in", () => {
  test("an owner signs in by e-mail, phone or shop name, and the shop can be named in every way", async () => {
    for (const identifier of ["meena@example.in", "+91 98270-41200", "9827041200", "meena kirana"]) {
      expect(await signIn(identifier, "secret1 ")).toMatchObject({ tenant: { id: meena.shop }, isNewUser: false });
    }
    const { slug } = (await signIn("9827041200", "secret1")).tenant;
    for (const shopCode of [slug.toUpperCase(), meena.shop, "919827041200", "MEENA@example.in", "Meena Kirana"]) {
      expect(await signIn("9827041200", "secret1", { shopCode })).toMatchObject({ tenant: { id: meena.shop } });
    }
    expect(await signIn("9827041200", "secret1", { shopCode: "other" })).toBe("SHOP_MISMATCH");
    expect(await signIn("9827041200", "secret2")).toBe("INVALID_CREDENTIALS");
    expect(await signIn("9827041200", "secret1", { staffLoginOnly: true })).toBe("STAFF_INVITE_NOT_FOUND");
    // "%" and "_" are characters of a name here, not patterns.
    expect(await signIn("%", "secret1")).toBe("INVALID_CREDENTIALS");
    expect(await signIn("meen_@example.in", "secret1")).toBe("INVALID_CREDENTIALS");
  });

  test("a name and a common PIN never open another shop", async () => {
    const rivals = [meena, await openShop(server)];
    for (const owner of rivals) await hire(server, owner, "CASHIER", { name: "Raju", password: "4711" });
    expect(await signIn("raju", "4711")).toBe("SHOP_CODE_NEEDED");
    for (const { shop } of rivals) {
      expect(await signIn("raju", "4711", { shopCode: shop })).toMatchObject({ tenant: { id: shop } });
    }
    // Not even a PIN that fits a single one of them: strangers' doors are not for trying.
    expect(await signIn("cashier", "9999")).toBe("SHOP_CODE_NEEDED");
    const namesake = await openShop(server, { ownerName: "Raju", password: "secret9" });
    expect(await signIn("raju", "secret9")).toMatchObject({ tenant: { id: namesake.shop } });
    // A login id belongs to one person, whoever else has that name.
    await hire(server, rivals[1]!, "WAITER", { identifier: "raju", password: "4711" });
    expect(await signIn("Raju", "4711")).toMatchObject({ user: { role: "STAFF_WAITER" } });
  });

  test("one person gets one account, also when the form is sent twice at once", async () => {
    const form = {
      shopName: "Ravi Store",
      ownerName: "Ravi",
      phone: "9827041299",
      email: "ravi@example.in",
      city: "Dewas",
      businessCategory: "Kirana / Retail",
      password: "secret1",
    };
    const twice = await Promise.all([1, 2].map(() => server.call("POST /api/auth/signup", form)));
    expect(twice.map(({ status }) => status).sort()).toEqual([201, 409]);
    const taken = await server.call("POST /api/auth/signup", {
      ...form,
      email: "new@example.in",
      phone: "09827041299",
    });
    expect(taken.body.error).toBe("ACCOUNT_EXISTS");
    const short = await server.call("POST /api/auth/signup", { ...form, password: " 12345 " });
    expect(short.body.message).toBe("Password must be at least 6 characters long.");
  });
});

describe("guessing", () => {
  test("300 PINs at once are worth ten, and the right one among them opens nothing after that", async () => {
    const cashier = await hire(server, meena, "CASHIER", { identifier: "sunil", password: "4711" });
    expect(cashier.shop).toBe(meena.shop);
    const answers = await Promise.all(
      Array.from({ length: 300 }, (_, pin) => signIn("sunil", String(pin === 299 ? 4711 : 1000 + pin))),
    );
    expect(answers.filter((answer) => answer === "INVALID_CREDENTIALS")).toHaveLength(10);
    expect(answers.filter((answer) => typeof answer === "object")).toEqual([]);
    // The owner gives out a new PIN because the old one was forgotten; its wrong tries are forgotten with it.
    await server.call(`PATCH /api/tenants/staff/${cashier.memberId}`, { password: "5822" }, meena);
    expect(await signIn("Sunil", "5822")).toMatchObject({ user: { role: "STAFF_CASHIER" } });
    for (let pin = 0; pin < 10; pin++) await signIn("sunil", "0000");
    expect(await signIn("sunil", "5822")).toBe("TOO_MANY_ATTEMPTS");
    setClock(Date.now() + 11 * 60_000);
    expect(await signIn("sunil", "5822")).toMatchObject({ user: { role: "STAFF_CASHIER" } });
  });

  test("a new PIN works at once under every name that its owner signs in with", async () => {
    const details = { name: "Gita Bai", staffTitle: "Front Counter" };
    const { memberId } = await hire(server, meena, "CASHIER", details);
    const names = ["gita bai", "Front Counter"];
    for (const name of names) for (let pin = 0; pin < 10; pin++) await signIn(name, "0000");
    await server.call(`PATCH /api/tenants/staff/${memberId}`, { password: "5822" }, meena);
    for (const name of names) expect(await signIn(name, "5822"), name).toMatchObject({ user: { name: "Gita Bai" } });
  });

  // A server that stands still does so each time, a busy machine only now and then.
  test("fifty people sign in at the same moment, and the server answers others meanwhile", { retry: 3 }, async () => {
    let isDone = false;
    const signIns = Promise.all(Array.from({ length: 50 }, () => signIn("9827041200", "secret1"))).finally(() => {
      isDone = true;
    });
    let answeredMeanwhile = 0;
    while (!isDone) {
      await server.call("GET /api/health");
      answeredMeanwhile++;
    }
    expect((await signIns).every(({ token }) => token?.startsWith("zrs_"))).toBe(true);
    // One answer between two passwords would be a server that stands still while it checks each.
    expect(answeredMeanwhile).toBeGreaterThan(50);
  });
});

describe("a session", () => {
  test("lasts while it is used, ends at sign-out, and is then refused everywhere", async () => {
    const { token } = await signIn("9827041200", "secret1");
    const me = async () => (await server.call("GET /api/auth/me", undefined, { token })).body;
    const day = 24 * 60 * 60_000;
    const first = await me();
    expect(first).toMatchObject({ token, memberships: [{ businessId: meena.shop, role: "OWNER" }] });
    setClock(Date.now() + 40 * day);
    expect((await me()).expiresAt).toBe(first.expiresAt);
    setClock(Date.now() + 50 * day);
    expect(Date.parse((await me()).expiresAt)).toBeGreaterThan(Date.now() + 139 * day);
    setClock();

    for (const round of [1, 2]) {
      expect([round, (await server.call("POST /api/auth/logout", {}, { token })).status]).toEqual([round, 200]);
    }
    const info = await server.call("GET /api/auth/session-info", undefined, { token });
    expect(info.body).toMatchObject({ success: true, sessionExpiresAt: null });
    const form = { fullName: "M", phone: "9827041200", email: "m@example.in", shopName: "M" };
    for (const [route, body] of [
      ["GET /api/auth/me"],
      ["POST /api/auth/complete-onboarding", form],
      ["POST /api/auth/update-profile", { name: "Meena" }],
      ["POST /api/auth/change-password", { currentPassword: "secret1", newPassword: "secret2" }],
      ["POST /api/auth/verify-admin-credentials", { password: "secret1" }],
    ] as const) {
      const dead = await server.call(route, body, { token });
      expect([route, dead.status, dead.body.error]).toEqual([route, 401, "SESSION_EXPIRED"]);
      const nobody = await server.call(route, body);
      expect([route, nobody.status, nobody.body.error]).toEqual([route, 401, "UNAUTHENTICATED"]);
    }
  });
});

describe("what people change about themselves", () => {
  test("an owner's new contacts reach the shop; a contact of somebody else is refused", async () => {
    const other = await openShop(server, { phone: "9827041255" });
    const change = (body: object) =>
      server.call("POST /api/auth/update-profile", { name: "Asha", currentPassword: "secret1", ...body }, other);
    expect((await change({ email: "MEENA@example.in" })).body.error).toBe("EMAIL_IN_USE");
    expect((await change({ mobile: "09827041200" })).body.error).toBe("PHONE_IN_USE");
    expect((await change({ email: "no address", mobile: "98270 41256" })).body.user.phoneNumber).toBe("+919827041256");
    const { body } = await server.call("GET /api/auth/me", undefined, other);
    expect(body).toMatchObject({ user: { name: "Asha" }, tenant: { phone: "+919827041256" } });
  });

  test("a password is changed by whoever knows the old one, and proves an admin but no waiter", async () => {
    const owner = await openShop(server, { phone: "9827041266", password: "secret1" });
    const change = (currentPassword: string, newPassword: string) =>
      server.call("POST /api/auth/change-password", { currentPassword, newPassword }, owner);
    expect((await change("wrong", "4711")).body.error).toBe("INVALID_CURRENT_PASSWORD");
    expect((await change("secret1", "471")).body.error).toBe("VALIDATION_ERROR");
    expect((await change("secret1", "4711")).status).toBe(200);
    expect(await signIn("9827041266", "secret1")).toBe("INVALID_CREDENTIALS");

    const verify = (who: SignedInPerson, password: string) =>
      server.call("POST /api/auth/verify-admin-credentials", { password }, who);
    expect((await verify(owner, "4711")).body).toMatchObject({ verified: true });
    expect((await verify(owner, "4712")).body).toMatchObject({ verified: false });
    const waiter = await hire(server, owner, "WAITER");
    expect((await verify(waiter, "4711")).status).toBe(403);
  });

  test("only the owner completes the shop's set-up, and its category stays", async () => {
    const owner = await openShop(server, { phone: "9827041277" });
    const form = {
      fullName: "Asha",
      phone: "9827041277",
      email: "asha@example.in",
      shopName: "Asha Store",
      currentPassword: "secret1",
    };
    const complete = (who: SignedInPerson, more = {}) =>
      server.call("POST /api/auth/complete-onboarding", { ...form, ...more }, who);
    expect((await complete(owner)).body).toMatchObject({ token: owner.token, tenant: { name: "Asha Store" } });
    expect((await complete(owner, { businessCategory: "Salon" })).body.error).toBe("CATEGORY_LOCKED");
    // A newer page sends the code of the trade that the shop had told by its name.
    const { body: again } = await complete(owner, { businessCategory: "KIRANA_GENERAL_RETAIL" });
    expect(again.tenant.businessCategory).toBe("Kirana / Retail");
    const waiter = await hire(server, owner, "WAITER");
    expect((await complete(waiter, { email: "thief@example.in" })).body.error).toBe("OWNER_ONLY");
    const { body } = await server.call("GET /api/auth/me", undefined, owner);
    expect(body.tenant.email).toBe("asha@example.in");
  });
});
