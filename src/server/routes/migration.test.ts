import { afterAll, beforeAll, expect, test } from "vitest";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server);
});
afterAll(() => server.stop());

const take = (batch: object) => server.call("POST /api/migrate/import-local-data", batch, owner);
const listed = async (path: string, name: string) => (await server.call(`GET ${path}`, undefined, owner)).body[name];

test("a device's records arrive with what older pages called their fields, and what is no record is passed over", async () => {
  const { status, body } = await take({
    categories: [{ name: "Cold Drinks & Juices" }, { name: " Tea " }, {}],
    products: [
      { name: "Soap", price: 50 },
      { name: "Oil", sellingPrice: 50, stock: 4 },
    ],
    customers: [{ id: "asha", name: "Asha", mobile: "98260", address: { city: "Indore" } }],
    customerKhata: [{ customerId: "asha", amount: 0, type: "DEBIT" }, { amount: 5 }],
    invoices: [{ invoiceNumber: "INV-1", grandTotal: 5000, paidAmount: 0 }],
    legalHolds: [{ id: "h1" }],
  });
  expect([status, body.success, body.totalImported]).toEqual([200, true, 7]);
  expect(body.summary).toMatchObject({ categories: 2, customerKhata: 1, legalHolds: 0, orders: 0 });
  const slugs = (await listed("/api/inventory/categories", "categories")).map(({ slug }: { slug: string }) => slug);
  expect(slugs).toEqual(["cold-drinks-juices", "-tea-"]);
  expect(await listed("/api/inventory/products", "products")).toMatchObject([
    { sellingPrice: 50, mrp: 0 },
    { sellingPrice: 50, mrp: 50, currentStock: 4 },
  ]);
  expect((await take({})).body).toMatchObject({ success: true, totalImported: 0 });
});

test("a batch with one refused record stores nothing and says which one it was", async () => {
  const before = await listed("/api/inventory/products", "products");
  const { status, body } = await take({
    products: [{ name: "Ghee", sellingPrice: 600 }],
    customers: [
      { id: "asha", name: "Asha again" },
      { name: "Ravi", creditLimit: "much" },
    ],
  });
  expect([status, body.error]).toEqual([500, "SERVER_ERROR"]);
  expect(body.message).toMatch(/^Record \d of customers \((Asha again|Ravi)\) was refused/);
  expect(await listed("/api/inventory/products", "products")).toEqual(before);
});
