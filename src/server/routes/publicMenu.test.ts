import { afterAll, beforeAll, expect, test } from "vitest";
import { openShop } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer({ database: false });
});
afterAll(() => server.stop());

test("a till's ticket does not wait for all that a guest's phone sends at once", async () => {
  const owner = await openShop(server);
  const push = (state: object) => server.call("POST /api/tenants/omni-sync", { state, changesOnly: true }, owner);
  const tables = [1, 2, 3].map((at) => ({ id: `T${at}`, code: `T${at}`, label: `Table ${at}`, activeItems: [] }));
  await push({ tables, menu: [{ id: "d1", name: "Dal", fullPrice: 90, isAvailable: true }] });
  const orders = Array.from({ length: 60 }, (_, at) =>
    server.call(`POST /api/public/order/${owner.shop}/T${1 + (at % 3)}`, { items: [{ dishId: "d1" }] }),
  );
  const ticket = await push({ kots: [{ id: "k1", kotNumber: 99, tableId: "T1", items: [] }] });
  // So many guests were before it.
  expect(ticket.body.state.nextKotNumber).toBeLessThan(30);
  for (const { status } of await Promise.all(orders)) expect(status).toBe(201);
});
