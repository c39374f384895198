import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import { db } from "../../db/client.ts";
import { user } from "../../db/schema.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { forgetGuesses } from "./guessing.ts";

let server: TestServer;
let owner: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.stop());
beforeEach(async () => {
  await forgetGuesses();
  owner = await openShop(server);
});

const add = async (by: SignedInPerson, identifier: string, more = {}) => {
  const staff = { name: "Somebody", identifier, accessLevel: "CASHIER", password: "4711", ...more };
  const { status, body } = await server.call("POST /api/tenants/staff", staff, by);
  return status === 201 ? body : body.error;
};
const change = (memberId: string, changes: object, by = owner) =>
  server.call(`PATCH /api/tenants/staff/${memberId}`, changes, by);
const teamOf = async (who: SignedInPerson) => (await server.call("GET /api/tenants/staff", undefined, who)).body;
const signIn = async (identifier: string, pin: string) =>
  (await server.call("POST /api/auth/staff-login", { identifier, pin })).body;

describe("who may change the team", () => {
  test("the owner everyone, a co-admin the staff, the staff nobody", async () => {
    const partner = await hire(server, owner, "CO_ADMIN");
    const cashier = await hire(server, owner, "CASHIER");
    expect(await add(cashier, "new1")).toBe("OWNER_ONLY");
    expect(await add(partner, "new2")).toMatchObject({ staff: { accessLevel: "CASHIER" }, passwordChanged: true });
    expect(await add(partner, "new3", { accessLevel: "CO_ADMIN" })).toBe("PRIMARY_OWNER_ONLY");
    for (const [by, memberId, error] of [
      [cashier, partner.memberId, "OWNER_ONLY"],
      [partner, partner.memberId, "PRIMARY_OWNER_ONLY"],
      [await openShop(server), cashier.memberId, "NOT_FOUND"],
    ] as const) {
      expect((await change(memberId, { status: "SUSPENDED" }, by)).body.error).toBe(error);
      expect((await server.call(`DELETE /api/tenants/staff/${memberId}`, {}, by)).body.error).toBe(error);
    }
    const { staff, adminCounts } = await teamOf(cashier);
    expect(adminCounts).toEqual({ totalAdmins: 2, coAdminsCount: 1, maxAdmins: 3 });
    expect(staff).toHaveLength(3);
  });

  test("two co-admins at most, also when three are added at once", async () => {
    const made = await Promise.all(["a1", "a2", "a3"].map((id) => add(owner, id, { accessLevel: "CO_ADMIN" })));
    expect(made.filter((answer) => answer === "ADMIN_LIMIT_REACHED")).toHaveLength(1);
  });
});

describe("rights end when they should", () => {
  test("pausing, a new PIN and dismissal sign the person out at once, and only the new PIN asks him to come back", async () => {
    const toldTo = async (person: { token: string }) =>
      (await server.call("GET /api/auth/me", undefined, person)).body.error;
    const waiter = await hire(server, owner, "WAITER", { identifier: "9827050001" });
    await change(waiter.memberId, { status: "SUSPENDED" });
    expect((await teamOf(waiter)).error).toBe("UNAUTHENTICATED");
    expect(await toldTo(waiter)).toBe("ACCESS_ENDED");
    expect((await signIn("9827050001", "4711")).error).toBe("STAFF_SUSPENDED");
    await change(waiter.memberId, { status: "ACTIVE" });

    const again = { ...waiter, ...(await signIn("9827050001", "4711")) };
    expect((await change(waiter.memberId, { password: "471" })).body.error).toBe("VALIDATION_ERROR");
    expect((await change(waiter.memberId, { password: "5822" })).body.passwordChanged).toBe(true);
    expect((await teamOf(again)).error).toBe("UNAUTHENTICATED");
    expect(await toldTo(again)).toBe("SESSION_EXPIRED");

    const last = await signIn("9827050001", "5822");
    await server.call(`DELETE /api/tenants/staff/${waiter.memberId}`, {}, owner);
    expect(await toldTo(last)).toBe("ACCESS_ENDED");
    // The employer chose that PIN; it must not open what the person does next.
    expect((await signIn("9827050001", "5822")).error).toBe("PASSWORD_NOT_SET");
    const own = await openShop(server, { phone: "9827050001" });
    expect(own.shop).not.toBe(owner.shop);
    expect(await add(owner, "9827050001")).toBe("OWNS_ANOTHER_SHOP");
  });

  test("a demoted co-admin keeps only what the new role brings", async () => {
    const partner = await hire(server, owner, "CO_ADMIN");
    const { body } = await change(partner.memberId, { accessLevel: "WAITER" });
    expect(body.staff).toMatchObject({ roleCode: "STAFF_WAITER", allowedModules: ["TABLES", "KDS_KITCHEN"] });
    const ticked = await change(partner.memberId, { allowedModules: ["tables", "TABLES", "nonsense"] });
    expect(ticked.body.staff.allowedModules).toEqual(["TABLES"]);
    expect((await change(partner.memberId, { accessLevel: "HELPER" })).body.staff.allowedModules).toEqual(["TABLES"]);
  });
});

describe("one person in several shops", () => {
  test("gets a password from each, which opens that shop only", async () => {
    const neighbour = await openShop(server, { phone: "9827050009" });
    const here = await add(owner, "9827050002", { name: "Sunil" });
    expect(await add(owner, "9827050002")).toBe("ALREADY_MEMBER");
    expect(await add(owner, "9827050009")).toBe("OWNS_ANOTHER_SHOP");
    const joined = await add(neighbour, "9827050002", { name: "Thief", password: "9999", accessLevel: "CO_ADMIN" });
    expect(joined).toMatchObject({ staff: { name: "Thief" }, passwordChanged: true });
    const changed = await change(joined.staff.id, { name: "Sunny", password: "8888" }, neighbour);
    expect(changed.body).toMatchObject({ staff: { name: "Sunny" }, passwordChanged: true });
    expect((await signIn("9827050002", "8888")).tenant.id).toBe(neighbour.shop);

    const session = await signIn("9827050002", "4711");
    expect(session).toMatchObject({ tenant: { id: owner.shop }, user: { fullName: "Sunil" } });
    const person = { token: session.token, shop: neighbour.shop };
    expect((await server.call("GET /api/tenants/staff", undefined, person)).body.error).toBe(
      "CROSS_TENANT_ACCESS_DENIED",
    );
    const there = { targetBusinessId: neighbour.shop };
    const refused = await server.call("POST /api/v1/client/switch-business", there, { token: session.token });
    expect(refused.body.error).toBe("TENANT_ISOLATION_VIOLATION");
    const me = await server.call("GET /api/auth/me", undefined, person);
    expect(me.body.memberships).toHaveLength(1);
    // With the e-mail changed, a code to it would open the other shop.
    const taken = { name: "Sunil", email: "thief@example.in" };
    expect((await server.call("POST /api/auth/update-profile", taken, person)).body.error).toBe("OWN_SIGN_IN_NEEDED");
    const newPin = { currentPassword: "4711", newPassword: "1212" };
    expect((await server.call("POST /api/auth/change-password", newPin, person)).status).toBe(200);
    expect((await signIn("9827050002", "1212")).tenant.id).toBe(owner.shop);

    await change(here.staff.id, { status: "SUSPENDED" });
    expect((await signIn("9827050002", "1212")).error).toBe("STAFF_SUSPENDED");
    expect((await signIn("9827050002", "8888")).tenant.id).toBe(neighbour.shop);
  });

  test("a short login id is nobody's in particular: the Ravi of another shop does not get in", async () => {
    await add(owner, "Ravi .One");
    expect(await signIn("Ravi .One", "4711")).toMatchObject({ tenant: { id: owner.shop } });
    expect(await add(await openShop(server), "ravi.one")).toBe("LOGIN_ID_IN_USE");
  });

  test("no shop sets the password of whoever runs the platform", async () => {
    await db.insert(user).values({ email: "platform@example.in", fullName: "Platform", isPlatformAdmin: true });
    expect(await add(owner, "platform@example.in", { password: "9999" })).toBe("LOGIN_ID_IN_USE");
  });
});
