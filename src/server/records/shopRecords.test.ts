import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { clearMemoryStores } from "../../db/repositories/index.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

describe.each([
  ["in the database", true],
  ["in memory", false],
])("a shop's records %s", (_, database) => {
  let server: TestServer;
  let owner: SignedInPerson;
  let neighbour: SignedInPerson;
  const call = (at: string, body?: unknown, caller = owner) => server.call(at, body, caller);

  beforeAll(async () => {
    clearMemoryStores();
    server = await startTestServer({ database });
    owner = await openShop(server);
    neighbour = await openShop(server);
  });
  afterAll(() => server.stop());

  test("stock: standard values fill what is missing, and only listed, readable fields are stored", async () => {
    expect((await call("GET /api/inventory/products")).body).toEqual({ success: true, count: 0, products: [] });
    const named = { name: "Bakery & Snacks" };
    expect((await call("POST /api/inventory/categories", named)).body.category).toMatchObject({
      slug: "bakery-snacks",
      description: null,
      isActive: true,
    });

    const sent = { name: "Atta", sku: "A1", sellingPrice: 0, minStockAlert: 70, tenantId: neighbour.shop };
    const { status, body } = await call("POST /api/inventory/products", sent);
    expect([status, body.product]).toEqual([
      201,
      expect.objectContaining({ tenantId: owner.shop, mrp: 0, minStockAlert: 5, unit: "PCS", barcode: null }),
    ]);
    const at = `/api/inventory/products/${body.product.id}`;
    const changes = { sellingPrice: "42.5", barcode: "", id: "other", tenantId: neighbour.shop, madeUp: 1 };
    expect((await call(`PUT ${at}`, changes)).body.product).toMatchObject({
      id: body.product.id,
      tenantId: owner.shop,
      sellingPrice: 42.5,
      name: "Atta",
    });
    for (const bad of [{ currentStock: "abc" }, { currentStock: null }, { name: " " }, { name: {} }, { mrp: 1e300 }]) {
      expect(await call(`PUT ${at}`, bad)).toMatchObject({ status: 400, body: { error: "VALIDATION_ERROR" } });
    }
    expect(await call(`DELETE ${at}`, {}, neighbour)).toMatchObject({
      status: 403,
      body: { error: "CROSS_TENANT_ACCESS_DENIED" },
    });
    expect((await call("GET /api/inventory/products?q=ATT")).body.count).toBe(1);
    expect((await call("GET /api/inventory/products?q=%20")).body.count).toBe(1);
    expect((await call("GET /api/inventory/products?categoryId=none")).body.count).toBe(0);
    expect((await call(`DELETE ${at}`)).body.message).toBe("Product deleted");
    expect(await call(`GET ${at}`)).toMatchObject({ status: 404, body: { message: "Product not found" } });

    const batch = { productId: "p", batchNumber: "B1", quantity: 5, sellingPrice: 0, expiryDate: "2027-01-31" };
    expect((await call("POST /api/inventory/batches", batch)).body.batch).toMatchObject({
      sellingPrice: null,
      expiryDate: "2027-01-31T00:00:00.000Z",
    });
    const undated = await call("POST /api/inventory/batches", { ...batch, expiryDate: "soon" });
    expect(undated).toMatchObject({ status: 400, body: { error: "VALIDATION_ERROR" } });
    expect((await call("POST /api/inventory/movements", { productId: "p", movementType: "OUT" })).body.message).toBe(
      "productId, movementType, and quantity are required",
    );
  });

  test.each([
    ["customers", "DEBIT", "CREDIT", 404],
    ["suppliers", "CREDIT", "DEBIT", 404],
  ])("khata of %s: every entry counts, also when many come at once", async (parties, raising, lowering) => {
    const at = `/api/khata/${parties}`;
    const one = parties.slice(0, -1);
    const { body } = await call(`POST ${at}`, { name: "Ramesh", currentBalance: 0.1 });
    const entries = `POST ${at}/${body[one].id}/entries`;
    const many = Array.from({ length: 12 }, (_, at) =>
      call(entries, at % 2 ? { entryType: lowering, amount: 50 } : { entryType: raising, amount: "100.2" }),
    );
    for (const { status } of await Promise.all(many)) expect(status).toBe(201);
    expect((await call(entries, { entryType: raising, amount: 0.2 })).body).toMatchObject({
      updatedBalance: 301.5,
      entry: { balanceAfter: 301.5, notes: null, referenceType: one === "customer" ? "MANUAL_ENTRY" : "PURCHASE" },
    });
    for (const bad of [{ entryType: "PAID", amount: 5 }, { entryType: raising }, { entryType: raising, amount: [5] }]) {
      expect(await call(entries, bad)).toMatchObject({ status: 400, body: { error: "VALIDATION_ERROR" } });
    }
    expect((await call(entries, { entryType: raising, amount: 5 }, neighbour)).status).toBe(403);
    // A customer's form is checked before he is looked up, a supplier's after.
    expect((await call(`POST ${at}/nobody/entries`, {})).status).toBe(one === "customer" ? 400 : 404);
  });

  test("an advance lowers nothing that others owe, and entries come newest first", async () => {
    const { body } = await call("POST /api/khata/customers", { name: "Sita", currentBalance: -250 }, neighbour);
    await call("POST /api/khata/customers", { name: "Gita", currentBalance: 100.126 }, neighbour);
    await call("POST /api/khata/customers", { name: "Mita", currentBalance: 50.5 }, neighbour);
    expect((await call("GET /api/khata/summary", {}, neighbour)).body.summary).toEqual({
      totalCustomers: 3,
      totalSuppliers: 0,
      totalReceivable: 150.63,
      totalPayable: 0,
      netKhataPosition: 150.63,
    });
    const entries = `/api/khata/customers/${body.customer.id}/entries`;
    for (const amount of [1, 2]) await call(`POST ${entries}`, { entryType: "DEBIT", amount }, neighbour);
    const listed = await call(`GET ${entries}`, {}, neighbour);
    expect(listed.body.entries.map((entry: { amount: number }) => entry.amount)).toEqual([2, 1]);
  });
});
