import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { readOmniSnapshot, writeOmniSnapshot } from "../restaurant/snapshots.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
let partner: SignedInPerson;
let neighbour: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server, { shopName: "Kesar Bhavan", businessCategory: "Restaurant" });
  partner = await hire(server, owner, "CO_ADMIN");
  neighbour = await openShop(server);
});
afterAll(() => server.stop());

const ask = async (route: string, body?: object, who = owner) => {
  const answer = await server.call(route, body, who);
  return answer.status < 300 ? answer.body : answer.body.error;
};

describe("a shop's record", () => {
  test("is read by its members only and changed by its owner only", async () => {
    const { tenant } = await ask("GET /api/tenants/current", undefined, partner);
    expect(tenant).toMatchObject({ id: owner.shop, tradeName: "Kesar Bhavan", industryType: "RESTAURANT" });
    expect(await ask(`GET /api/tenants/${owner.shop}`)).toEqual({ success: true, tenant });
    expect(await ask("GET /api/tenants")).toMatchObject({ count: 1, tenants: [{ id: owner.shop }] });
    expect(await ask(`GET /api/tenants/${neighbour.shop}`)).toBe("CROSS_TENANT_ACCESS_DENIED");
    expect(await ask(`PUT /api/tenants/${neighbour.shop}`, { tradeName: "Mine" })).toBe("CROSS_TENANT_ACCESS_DENIED");
    expect(await ask(`PUT /api/tenants/${owner.shop}`, { tradeName: "Mine" }, partner)).toBe("OWNER_ONLY");
    expect(await ask(`PUT /api/tenants/${owner.shop}`, { industry: null })).toBe("CATEGORY_LOCKED");
    const changes = { legalName: "Kesar Foods", phone: "098270 77001", id: "other", status: "ARCHIVED" };
    expect((await ask(`PUT /api/tenants/${owner.shop}`, changes)).tenant).toMatchObject({
      id: owner.shop,
      legalName: "Kesar Foods",
      phone: "+919827077001",
      status: "ACTIVE",
    });
    const generic = { id: owner.shop, name: "Kesar Foods LLP", gstin: "23ABCDE1234F1Z5", industry: "SERVICES" };
    expect((await ask("POST /api/tenants", generic)).tenant).toMatchObject({
      name: "Kesar Foods LLP",
      gstin: "23ABCDE1234F1Z5",
      industry: "RESTAURANT",
      slug: tenant.slug,
    });
  });
});

describe("the settings", () => {
  const save = (body: object, who?: SignedInPerson) => ask("POST /api/tenants/settings", body, who);

  test("reach the record and the header of bills; names stay, texts and logos can be emptied", async () => {
    expect(await save({ tagline: "x" }, partner)).toBe("OWNER_ONLY");
    const logo = "data:image/png;base64,AA";
    const first = await save({
      tradeName: " Kesar ",
      gstin: "23ABCDE1234F1Z5",
      logoUrl: logo,
      fssai: "1",
      tagline: "Hi",
    });
    expect(first.tenant).toMatchObject({ tradeName: "Kesar", taxIdentifier: "23ABCDE1234F1Z5", logoUrl: logo });
    expect(first.restaurantMeta).toMatchObject({ name: "Kesar", logoUrl: logo, fssai: "1", tagline: "Hi" });
    expect((await readOmniSnapshot(owner.shop))?.state).toMatchObject({ nextBillNumber: 1001, menu: [] });

    const second = await save({ tradeName: "  ", gstin: "", logoUrl: null, tagline: "" });
    expect(second.tenant).toMatchObject({ tradeName: "Kesar", taxIdentifier: null, logoUrl: null });
    expect(second.restaurantMeta).toMatchObject({ name: "Kesar", logoUrl: null, fssai: "1", gstin: "", tagline: "" });
  });

  test.each([
    [10, 50],
    ["120.4", 120],
    [400, 150],
    ["abc", 100],
  ])("a logo zoom of %s is kept as %i", async (logoZoomPercent, kept) => {
    const { restaurantMeta } = await ask("PATCH /api/tenants/profile", { logoZoomPercent });
    expect(restaurantMeta.logoZoomPercent).toBe(kept);
  });
});

describe("the data reset", () => {
  const dish = { id: "d1", name: "Dal", fullPrice: 120 };
  const bill = { id: "b1", billNumber: "KV-1001", grossTotal: 120, createdAt: "2026-01-01T10:00:00.000Z" };
  // By a clock that is ahead.
  const lateChange = { id: "l1", recordId: "b1", at: new Date(Date.now() + 3 * 3_600_000).toISOString() };
  // What a device that was closed meanwhile still holds.
  // biome-ignore lint/suspicious/noExplicitAny: a small piece of the books is enough here.
  const old: any = { menu: [dish], bills: [bill], lateChanges: [lateChange], nextBillNumber: 1002 };
  const reset = (body: object, who?: SignedInPerson) => ask("POST /api/tenants/reset-data", body, who);

  test("needs the owner and a confirmation", async () => {
    expect(await reset({ confirmation: "reset data" }, partner)).toBe("OWNER_ONLY");
    expect(await reset({ confirmation: " " })).toBe("CONFIRMATION_REQUIRED");
    expect(await reset({ confirmation: "4711" })).toBe("INVALID_CONFIRMATION");
    expect(await reset({ confirmation: "secret1", clearBills: false })).toHaveProperty("state");
  });

  test("clears bills and the activity list for good, and keeps the menu and what vendors were paid", async () => {
    const payments = [{ id: "p1", mode: "CASH", amount: 150 }];
    await writeOmniSnapshot(owner.shop, { ...old, rawMaterialState: { payments: [] } }, "till");
    await writeOmniSnapshot(owner.shop, { rawMaterialState: { payments } }, "till");
    await ask("POST /api/tenants/staff-activity/log", { actionSummary: "Test bill" });
    const { state } = await reset({ confirmation: "reset data" });
    expect(state).toMatchObject({
      bills: [],
      lateChanges: [],
      nextBillNumber: 101,
      nextKotNumber: 1,
      menu: [{ id: "d1" }],
      rawMaterialState: { payments },
    });
    expect((await ask("GET /api/tenants/staff-activity")).activities).toEqual([]);
    await writeOmniSnapshot(owner.shop, old, "another till");
    expect((await readOmniSnapshot(owner.shop))?.state.bills).toEqual([]);
  });
});
