import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { getPaymentProvider } from "../payments/paymentGatewayProvider.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server);
});
afterAll(() => server.stop());

const call = (at: string, body?: unknown) => server.call(at, body, owner);
const product = async (name: string, currentStock: number, sellingPrice = 250): Promise<string> => {
  const sent = { name, sku: name, sellingPrice, currentStock };
  return (await call("POST /api/inventory/products", sent)).body.product.id;
};
const stockOf = async (id: string) => (await call(`GET /api/inventory/products/${id}`)).body.product.currentStock;

test("two tills that sell the last pieces at once: one gets them, the other hears what is left", async () => {
  const productId = await product("Soap", 5);
  const sell = () => call("POST /api/pos/checkout", { items: [{ productId, quantity: 3 }] });
  const answers = (await Promise.all([sell(), sell()])).sort((a, b) => a.status - b.status);
  expect(answers).toMatchObject([
    { status: 201, body: { remainingStock: 2, invoice: { grandTotal: 750, paidAmount: 750 } } },
    { status: 409, body: { error: "OUT_OF_STOCK", availableStock: 2, requestedQuantity: 3 } },
  ]);
});

test("a checkout takes every item off the shelf, or none", async () => {
  const soap = await product("Soap bar", 5);
  const oil = await product("Oil", 1);
  const sell = (...quantities: number[]) =>
    call("POST /api/pos/checkout", { items: [soap, oil].map((id, at) => ({ id, quantity: quantities[at] })) });
  expect((await sell(2, 2)).body.error).toBe("OUT_OF_STOCK");
  expect((await sell(-5, 1)).status).toBe(400);
  expect([await stockOf(soap), await stockOf(oil)]).toEqual([5, 1]);
  expect((await sell(2, 1)).status).toBe(201);
  expect([await stockOf(soap), await stockOf(oil)]).toEqual([3, 0]);
});

test.each([
  [
    { supplierStateCode: "27", customerStateCode: "27" },
    { cgst: 18, sgst: 18, igst: 0, grandTotal: 236 },
  ],
  [
    { supplierStateCode: "27", customerStateCode: "29" },
    { cgst: 0, igst: 36, totalTax: 36 },
  ],
  [{ discountTotal: 10.4 }, { netSubtotal: 189.6, grandTotal: 226, roundOff: 0.4 }],
])("two at ₹100 with 18 %% and %j", async (terms, sums) => {
  const items = [{ quantity: 2, unitPrice: 100, taxRate: 18 }];
  expect((await call("POST /api/pos/calculate", { items, ...terms })).body.calculation).toMatchObject(sums);
});

test("an unpaid invoice stays unpaid", async () => {
  const post = async (more: object) =>
    (await call("POST /api/pos/invoices", { invoiceNumber: "A1", grandTotal: 500, ...more })).body.invoice;
  expect(await post({})).toMatchObject({ subtotal: 500, paidAmount: 500, totalTax: 0, placeOfSupply: "27" });
  expect(await post({ paidAmount: 0 })).toMatchObject({ paidAmount: 0 });
});

test("with live keys an order is the gateway's own or an error; without them it is simulated", async () => {
  const asked: { path?: string; auth?: string; body?: unknown }[] = [];
  let status = 200;
  const gateway = createServer(async (request, response) => {
    const parts: Buffer[] = [];
    for await (const part of request) parts.push(part);
    const body = JSON.parse(Buffer.concat(parts).toString());
    asked.push({ path: request.url, auth: request.headers.authorization, body });
    response.writeHead(status).end(JSON.stringify(status === 200 ? { id: "order_live_1" } : { error: "secret text" }));
  }).listen(0, "127.0.0.1");
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(console, "error").mockImplementation(() => {});
  const order = (amount: unknown) =>
    call("POST /api/pos/payments/create-order", { amount, receipt: "r1", notes: { tenantId: "other", table: 5 } });
  try {
    expect((await order(250)).body).toMatchObject({ provider: "MOCK_GATEWAY", gatewayOrderId: /^order_mock_/ });
    expect((await order(-1)).status).toBe(400);
    const { port } = gateway.address() as AddressInfo;
    vi.stubEnv("RAZORPAY_API_URL", `http://127.0.0.1:${port}`);
    vi.stubEnv("RAZORPAY_KEY_ID", "rzp_key_1");
    vi.stubEnv("RAZORPAY_KEY_SECRET", "hidden");
    expect((await order(19.99)).body).toMatchObject({ gatewayOrderId: "order_live_1", keyId: "rzp_key_1" });
    expect(asked).toEqual([
      {
        path: "/v1/orders",
        auth: `Basic ${btoa("rzp_key_1:hidden")}`,
        body: { amount: 1999, currency: "INR", receipt: "r1", notes: { tenantId: owner.shop, table: "5" } },
      },
    ]);
    status = 401;
    expect(await order(250)).toMatchObject({ status: 500, body: { error: "PAYMENT_ORDER_ERROR" } });
  } finally {
    vi.unstubAllEnvs();
    vi.restoreAllMocks();
    gateway.close();
  }
});

test("a signature counts only with a secret, and to the letter", () => {
  const provider = getPaymentProvider();
  const check = (signature: string, secret?: string) =>
    provider.verifySignature({ orderId: "o1", paymentId: "p1", signature, secret }).isValid;
  const valid = provider.generateValidSignature("o1", "p1", "key");
  expect([check(valid, "key"), check(valid.toUpperCase(), "key"), check(`${valid} `, "key")]).toEqual([
    true,
    false,
    false,
  ]);
  vi.stubEnv("MOCK_PAYMENT_SECRET", "");
  expect([check(provider.generateValidSignature("o1", "p1", "")), check("")]).toEqual([false, false]);
  vi.unstubAllEnvs();
});
