import { afterAll, beforeAll, expect, test } from "vitest";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
let neighbour: SignedInPerson;

beforeAll(async () => {
  server = await startTestServer();
  [owner, neighbour] = [await openShop(server), await openShop(server)];
});
afterAll(() => server.stop());

const call = (at: string, body?: unknown, caller: SignedInPerson = owner) =>
  server.call(at.replace(" ", " /api/governance/"), body, caller);

test("a retention period is a number of years, and what was left out takes the usual values", async () => {
  const policy = { policyId: "POL_1", dataCategory: "INVOICES" };
  for (const retentionDurationYears of [undefined, null, "abc", -1]) {
    expect(await call("POST policies", { ...policy, retentionDurationYears })).toMatchObject({
      status: 400,
      body: { error: "VALIDATION_ERROR" },
    });
  }
  const { status, body } = await call("POST policies", { ...policy, retentionDurationYears: "8", version: 7 });
  expect(status).toBe(201);
  expect(body.policy).toMatchObject({ retentionDurationYears: 8, version: 1, jurisdiction: "INDIA_GST_INCOMETAX" });
  expect((await call("GET policies")).body).toMatchObject({ count: 1, policies: [{ owner: "DPO" }] });
  expect((await call("GET policies", undefined, neighbour)).body.count).toBe(0);
});

test("no certificate is issued for what a hold protects, and a hold ends once", async () => {
  const hold = { targetDomain: "CUSTOMER", recordId: "cust_1", reason: "Court order" };
  const waiter = await hire(server, owner, "WAITER");
  expect((await call("POST holds", hold, waiter)).body.error).toBe("OWNER_ONLY");
  const { id } = (await call("POST holds", hold)).body.hold;

  const seal = { certificateId: "CERT_1", immutableHashSeal: "abc", status: "DRAFT" };
  for (const named of [{ requestId: "cust_1" }, { requestId: "r1", recordReferences: ["x", "cust_1"] }]) {
    expect(await call("POST certificates", { ...seal, ...named })).toMatchObject({
      status: 409,
      body: { error: "LEGAL_HOLD_ACTIVE" },
    });
  }
  const foreign = await call(`PUT holds/${id}/release`, {}, neighbour);
  expect([foreign.status, foreign.body.error]).toEqual([403, "CROSS_TENANT_ACCESS_DENIED"]);
  expect((await call("PUT holds/none/release", {})).body.message).toBe("Legal hold not found");

  const released = await call(`PUT holds/${id}/release`, { releasedBy: "Meera" });
  expect(released.body.hold).toMatchObject({ status: "RELEASED", releasedBy: "Meera" });
  expect((await call(`PUT holds/${id}/release`, { releasedBy: "Nikhil" })).body).toEqual(released.body);

  const issued = await call("POST certificates", { ...seal, requestId: "cust_1" });
  expect(issued.body.certificate).toMatchObject({ status: "EXECUTED", legalHoldVerified: true });
  expect((await call("GET certificates/CERT_1")).status).toBe(404);
  expect((await call(`GET certificates/${issued.body.certificate.id}`)).body.certificate.certificateId).toBe("CERT_1");
  expect((await call("GET audit-logs")).body.success).toBe(true);
});
