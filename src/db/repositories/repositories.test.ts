import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { db, disconnectDatabase, isDatabaseConfigured, openDatabase } from "../client.ts";
import { tenant } from "../schema.ts";
import { startPostgres } from "../testPostgres.ts";
import { allOrNothing, clearMemoryStores, PostgresRepositoryAdapter } from "./index.ts";

const products = new PostgresRepositoryAdapter("product");
const sameProducts = new PostgresRepositoryAdapter("product");
const batches = new PostgresRepositoryAdapter("stockBatch");
const product = (name: string, more = {}) => ({
  name,
  sku: `sku-${name}`,
  barcode: null,
  sellingPrice: 10.1,
  currentStock: 40,
  isActive: true,
  ...more,
});

/** Each answers the address to open and the way to clean up. */
const places: Record<string, () => Promise<{ url: string; stop(): Promise<void> }>> = {
  memory: async () => ({ url: "", stop: async () => {} }),
  "PostgreSQL inside the process": async () => {
    const folder = mkdtempSync(join(tmpdir(), "repositories-"));
    return { url: `pglite:${folder}/db`, stop: async () => rmSync(folder, { recursive: true }) };
  },
  "a PostgreSQL server": startPostgres,
};

describe.each(Object.keys(places))("with records in %s", (place) => {
  let stop: () => Promise<void>;

  beforeAll(async () => {
    vi.spyOn(console, "warn").mockImplementation(() => {});
    const opened = await places[place]!();
    stop = opened.stop;
    await openDatabase(opened.url);
  });
  afterAll(async () => {
    await disconnectDatabase();
    await stop();
  });
  beforeEach(async () => {
    clearMemoryStores();
    if (!isDatabaseConfigured) return;
    await db.delete(tenant);
    const shop = (id: string) => ({ id, slug: id, legalName: id, tradeName: id });
    await db.insert(tenant).values([shop("a"), shop("b")]);
  });

  test("a record comes back as it was stored, numbers as numbers and times as texts, whoever asks", async () => {
    const expiryDate = "2027-03-31T00:00:00.000Z";
    const batch = { productId: "p1", batchNumber: "7", quantity: 0.1 + 0.2, costPrice: 1e15, expiryDate };
    const stored = await batches.create(batch, "a");
    expect(stored).toMatchObject({ ...batch, tenantId: "a", id: expect.any(String) });
    expect(await batches.findById(stored.id)).toEqual(stored);

    await products.create(product("Tea", { id: "p1" }), "a");
    const tea = await sameProducts.findById("p1");
    Object.assign(tea!, { name: "changed outside" });
    expect(await products.findById("p1")).toMatchObject({ name: "Tea" });
  });

  test("a shop neither sees nor changes another's records, also when the data names the other shop", async () => {
    await products.create(product("Tea", { id: "p1", tenantId: "b" }), "a");
    expect(await products.findById("p1", "b")).toBeNull();
    expect(await products.delete("p1", "b")).toBe(false);
    const notFound = "Record with id 'p1' not found in entity 'product'";
    await expect(products.update("p1", { name: "Mine" }, "b")).rejects.toThrow(notFound);
    await expect(products.create(product("Mine", { id: "p1" }), "b")).rejects.toThrow();
    const change = { name: "Green tea", id: "p2", tenantId: "b" };
    expect(await products.update("p1", change, "a")).toMatchObject({ id: "p1", tenantId: "a", name: "Green tea" });
    expect([await products.count({}, "a"), await products.count({}, "b"), await products.count()]).toEqual([1, 0, 1]);
    expect([await products.delete("p1", "a"), await products.delete("p1", "a")]).toEqual([true, false]);
  });

  test("filters compare strictly, and what a query string may smuggle in matches nothing", async () => {
    await products.create(product("Tea", { barcode: "A1" }), "a");
    await products.create(product("Milk"), "a");
    const found = async (filter: object) => (await products.findMany(filter, {}, "a")).map(({ name }) => name);
    expect(await found({ barcode: "A1", isActive: true })).toEqual(["Tea"]);
    expect(await found({ barcode: null })).toEqual(["Milk"]);
    expect(await found({ barcode: undefined })).toEqual(["Milk"]);
    for (const odd of [{ isActive: "true" }, { currentStock: "40" }, { barcode: { not: "" } }, { "1=1 --": 1 }]) {
      expect(await found(odd)).toEqual([]);
    }
    expect(await products.findOne({ name: "Coffee" }, "a")).toBeNull();

    const expiryDate = "2027-03-31T00:00:00.000Z";
    const batch = await batches.create(
      { productId: "p1", batchNumber: "7", quantity: 1, costPrice: 1, expiryDate },
      "a",
    );
    for (const filter of [{ expiryDate }, isDatabaseConfigured && { createdAt: batch.createdAt }]) {
      if (filter) expect(await batches.findMany(filter, {}, "a")).toEqual([batch]);
    }
    for (const odd of ["2027-03-31", "soon", 1]) expect(await batches.count({ expiryDate: odd }, "a")).toBe(0);
  });

  test("lists stand in the order of creation and are cut by offset and limit", async () => {
    for (const name of ["1", "2", "3", "4", "5"]) await products.create(product(name), "a");
    const names = async (options: object) => (await products.findMany({}, options, "a")).map(({ name }) => name);
    expect(await names({ offset: 2, limit: 2 })).toEqual(["3", "4"]);
    expect(await names({ limit: 0 })).toHaveLength(5);
    // Only the database sorts.
    expect((await names({ orderBy: { name: "desc" } }))[0]).toBe(isDatabaseConfigured ? "5" : "1");
  });

  test("twenty sales at once take exactly their stock, and one that fails leaves nothing behind", async () => {
    const ids = ["p1", "p2"];
    for (const id of ids) await products.create(product(id, { id }), "a");
    const sell = (order: string[], isLast = false) =>
      allOrNothing("a", async () => {
        for (const id of order) {
          const { currentStock } = (await products.findById(id, "a"))!;
          await products.update(id, { currentStock: currentStock - 1 }, "a");
        }
        if (isLast) throw new Error("The printer is on fire.");
      });
    const sales = Array.from({ length: 20 }, (_, number) => sell(number % 2 ? ids : ids.toReversed()));
    await expect(sell(ids, true)).rejects.toThrow("on fire");
    await Promise.all(sales);
    const stocks = await products.findMany({}, { orderBy: { sku: "asc" } }, "a");
    expect(stocks.map(({ currentStock }) => currentStock)).toEqual([20, 20]);
  });
});

test("a database that fails is an error and never a silent change to memory", async () => {
  const server = await startPostgres();
  await openDatabase(server.url);
  await server.stop();
  await expect(products.create(product("Tea"), "a")).rejects.toThrow();
  expect(isDatabaseConfigured).toBe(true);
  await disconnectDatabase();
  expect(await products.count()).toBe(0);
});
