import { existsSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { beforeAll, expect, test, vi } from "vitest";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
let log: string;
beforeAll(async () => {
  vi.spyOn(console, "warn").mockImplementation(() => {});
  server = await startTestServer({ database: false });
  owner = await openShop(server);
  log = join(server.folder, ".quenvo-offline-sync.json");
});

const hand = async (items: unknown, caller?: SignedInPerson) =>
  (await server.call("POST /api/sync/batch", { tenantId: "another", items }, caller ?? owner)).body;
const stored = () => JSON.parse(readFileSync(log, "utf8"));

test("an entry counts once, however often it is handed in", async () => {
  expect(await hand([])).toMatchObject({ success: true, syncedIds: [], duplicateIds: [], syncedCount: 0 });
  expect(existsSync(log)).toBe(false);

  const bill = { queueId: " q1 ", tenantId: "another", type: "BILL", label: "x".repeat(300), payload: { total: 5 } };
  const first = await hand([bill, { queueId: " " }, { queueId: "q1" }, { queueId: "__proto__", payload: "text" }]);
  expect(first).toMatchObject({ syncedIds: ["q1", "__proto__"], duplicateIds: ["q1"], syncedCount: 2 });
  expect(stored().q1).toMatchObject({
    tenantId: owner.shop,
    type: "BILL",
    label: "x".repeat(200),
    payload: { total: 5 },
  });
  expect(Object.getOwnPropertyDescriptor(stored(), "__proto__")?.value).toMatchObject({ type: "UNKNOWN", payload: {} });

  const many = Array.from({ length: 250 }, (_, at) => ({ queueId: `m${at}` }));
  const both = await Promise.all([hand(many), hand(many)]);
  expect(both.map(({ syncedCount }) => syncedCount).sort()).toEqual([0, 200]);
  expect(Object.keys(stored())).toHaveLength(202);
});

test("a full file is put away and its entries still count as known", async () => {
  const long = { queueId: "long", payload: { photo: "x".repeat(2_200_000) } };
  await hand([long]);
  expect(await hand([{ queueId: "long" }])).toMatchObject({ syncedIds: [], duplicateIds: ["long"] });
  expect(await hand([{ queueId: "next" }, { queueId: "long" }])).toMatchObject({
    syncedIds: ["next"],
    duplicateIds: ["long"],
  });
  expect(Object.keys(stored())).toEqual(["next"]);
  expect(readdirSync(server.folder).filter((name) => name.startsWith(".quenvo"))).toHaveLength(2);
  rmSync(log);
  expect(await hand([{ queueId: "next" }])).toMatchObject({ syncedIds: ["next"] });
});

test("the same holds in a database", async () => {
  // A process has one database open at a time.
  await server.stop();
  const other = await startTestServer();
  const person = await openShop(other);
  const handIn = async (ids: string[]) =>
    (await other.call("POST /api/sync/batch", { items: ids.map((queueId) => ({ queueId })) }, person)).body;
  expect(await handIn(["a", "b", "a"])).toMatchObject({ syncedIds: ["a", "b"], duplicateIds: ["a"], syncedCount: 2 });
  expect(await handIn(["b", "c"])).toMatchObject({ syncedIds: ["c"], duplicateIds: ["b"] });
  const scanned = { queueId: "d", payload: { note: "8901\0 \ud83d 🙂" } };
  const broken = await other.call("POST /api/sync/batch", { items: [scanned, { queueId: "e" }] }, person);
  expect(broken.body).toMatchObject({ syncedIds: ["d", "e"] });

  // Each shop has its share of the disk: what is oldest makes room.
  const large = (queueId: string) => ({
    items: [{ queueId, payload: { photos: Array(3).fill("x".repeat(3_000_000)) } }],
  });
  for (const queueId of ["x1", "x2", "x3"]) await other.call("POST /api/sync/batch", large(queueId), person);
  expect(await handIn(["x1", "x3"])).toMatchObject({ syncedIds: ["x1"], duplicateIds: ["x3"] });
  await other.stop();
});
