import { afterAll, beforeAll, expect, test } from "vitest";
import { db } from "../../db/client.ts";
import { setClock } from "../../shared/clock.ts";
import { eventually } from "../../shared/testEventually.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server, { ownerName: "Meena" });
});
afterAll(async () => {
  setClock();
  await server.stop();
});

const log = (body: object, who = owner) => server.call("POST /api/tenants/staff-activity/log", body, who);
const monitor = async (who = owner) => (await server.call("GET /api/tenants/staff-activity", undefined, who)).body;

test("what people do is kept under their own name, the newest 250 first, and in the audit trail", async () => {
  const waiter = await hire(server, owner, "WAITER", { name: "Ravi" });
  const { status, body } = await log(
    { actionType: "kot_sent", actionSummary: "x".repeat(300), amount: "120", staffName: "Meena", tableOrRef: "T5" },
    waiter,
  );
  expect(status).toBe(201);
  expect(body.entry).toMatchObject({ staffName: "Ravi", role: "Waiter", actionType: "KOT_SENT", amount: 120 });
  expect(body.entry.actionSummary).toHaveLength(240);
  const plain = (await log({ amount: "abc", actionSummary: { odd: 1 } })).body.entry;
  expect(plain).toMatchObject({ staffName: "Meena", actionType: "SCREEN_VIEW", actionSummary: "Performed action" });
  expect("amount" in plain || "tableOrRef" in plain).toBe(false);

  await log({ actionType: "EXPENSE_ADDED", actionSummary: "Suresh", amount: 5000, tableOrRef: "Staff" });
  const payout = (await log({ actionType: "SALARY_PAYOUT", actionSummary: "Suresh: 5,000", amount: 5000 })).body.entry;
  expect((await monitor()).activities[0]).toEqual(payout);
  expect((await monitor(waiter)).activities[0]).toEqual(plain);

  const { id, timestamp, ...action } = plain;
  for (let line = 0; line < 247; line++) await log(action);
  const { activities } = await monitor();
  expect(activities).toHaveLength(250);
  expect(activities.at(-1).id).toBe(plain.id);
  const trail = () => db.query.auditLog.findMany();
  await eventually(async () => expect(await trail()).toHaveLength(251));
  expect((await trail())[0]).toMatchObject({
    tenantId: owner.shop,
    userId: waiter.userId,
    action: "KOT_SENT",
    targetId: "T5",
  });
});

test("a deed reported late stands once, at its own time", async () => {
  const shop = await openShop(server, { ownerName: "Asha" });
  const at = new Date(Date.now() - 3_600_000).toISOString();
  const deed = { id: "act_1798685045382_x7du", at, actionType: "ORDER_REDUCED", actionSummary: "Table 5: 1x Dal" };
  for (let tries = 0; tries < 2; tries++) {
    expect((await log(deed, shop)).body.entry).toMatchObject({ id: deed.id, timestamp: at });
  }
  const listed = (await monitor(shop)).activities as { id: string; timestamp: string }[];
  expect(listed.filter(({ id }) => id === deed.id)).toMatchObject([{ timestamp: at }]);
  const odd = (await log({ id: "x' or 1=1", at: "2099-01-01T00:00:00Z" }, shop)).body.entry;
  expect([odd.id.startsWith("act_"), odd.timestamp < new Date(Date.now() + 1_000).toISOString()]).toEqual([true, true]);
});

test("a person shows as online for a minute and is listed for a day", async () => {
  const beat = (currentScreen: string) =>
    server.call("POST /api/tenants/staff-activity/heartbeat", { currentScreen }, owner);
  await beat("Billing");
  expect((await beat("Khata")).body.presence).toMatchObject({ currentViewId: "dashboard", isOnline: true });
  const now = Date.now();
  for (const [seconds, isOnline] of [
    [55, true],
    [65, false],
    [25 * 3600, undefined],
  ] as const) {
    setClock(now + seconds * 1000);
    expect([seconds, (await monitor()).presence[0]?.isOnline]).toEqual([seconds, isOnline]);
  }
});
