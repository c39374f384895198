import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let owner: SignedInPerson;
let neighbour: SignedInPerson;
beforeAll(async () => {
  server = await startTestServer();
  owner = await openShop(server);
  neighbour = await openShop(server);
});
afterAll(() => server.stop());

const post = (path: string, body: object, who = owner) => server.call(`POST /api/emi/${path}`, body, who);
const read = async (path: string, who = owner) => (await server.call(`GET /api/emi/${path}`, undefined, who)).body;
const create = async (body: object) => (await post("contracts", { customerName: "Deepak", ...body })).body;

test.each([
  [
    { principal: 30_000, downPayment: 5000, imei: "3568 11" },
    {
      assetName: "Mobile Device (IMEI: 3568 11)",
      assetTotalAmount: 35_000,
      totalPayable: 36_500,
      deviceType: "MOBILE",
    },
  ],
  [
    { monthlyEmi: "2000", tenureMonths: 12 },
    { assetName: "Financed Product", totalPayable: 24_000, monthlyInstallmentEmi: 2000, tenureMonths: 12 },
  ],
  [
    { totalAmount: 1000, rate: 0, processingFee: 0, lateFinePerDay: 0, graceDays: 0 },
    { totalPayable: 1000, lateFinePerDay: 0, graceDays: 0, interestRatePercentage: 0 },
  ],
])("a body of %o makes the contract that it says", async (body, expected) => {
  expect((await create(body)).contract).toMatchObject({ tenantId: owner.shop, ...expected });
});

test("the first instalment stands on the day that was named, in India's calendar", async () => {
  const dues = async (body: object) =>
    (await create({ totalAmount: 1000, tenureMonths: 2, ...body })).contract.installments.map(
      ({ dueDate }: { dueDate: string }) => dueDate,
    );
  expect(await dues({ dueDate: "2027-04-05" })).toEqual(["2027-04-05T00:00:00.000Z", "2027-05-05T00:00:00.000Z"]);
  // It is the 1st of February there already.
  expect(await dues({ startDate: "2027-01-31T20:00:00.000Z" })).toEqual([
    "2027-02-28T20:00:00.000Z",
    "2027-03-31T20:00:00.000Z",
  ]);
});

test.each([
  [{ customerName: " ", totalAmount: 5 }, "customerName is required."],
  [{}, "required"],
  [{ totalAmount: -5 }, '"totalAmount"'],
  [{ totalAmount: 500, downPayment: "some" }, '"downPayment"'],
  [{ totalAmount: 500, downPayment: 500 }, "Down payment"],
  [{ totalAmount: 500, tenureMonths: 1e6 }, '"tenureMonths"'],
  [{ totalAmount: 500, startDate: "soon" }, '"startDate"'],
  [{ totalAmount: 500, id: "../x" }, '"id"'],
])("a body of %o is refused and leaves nothing", async (body, message) => {
  const before = (await read("contracts")).count;
  const answer = await post("contracts", { customerName: "Deepak", ...body });
  expect(answer).toMatchObject({ status: 400, body: { error: "VALIDATION_ERROR" } });
  expect(answer.body.message).toContain(message);
  expect((await read("contracts")).count).toBe(before);
});

test("a payment counts once, however often it is sent, and the tables have it, too", async () => {
  const { contract } = await create({ id: "emi_cnt_1_a", totalAmount: 10_000, rate: 0, processingFee: 0 });
  expect((await create({ id: "emi_cnt_1_a", totalAmount: 99 })).contract).toEqual(contract);
  const payment = {
    installmentId: contract.installments[0].id,
    paidAmount: 1500,
    paymentMethod: "UPI",
    receiptNumber: "R1",
  };
  const answers = await Promise.all([1, 2, 3].map(() => post("collect-installment", payment)));
  for (const { status, body } of answers) {
    expect(status).toBe(200);
    expect(body).toMatchObject({ receiptNumber: "R1", contract: { totalPaid: 1500, remainingBalance: 8500 } });
  }
  expect(answers[0]!.body.message).toBe("EMI Installment #1 payment of ₹1500 recorded via UPI.");
  const rows = await new PostgresRepositoryAdapter("customerEmiInstallment").findMany(
    { emiContractId: contract.id },
    { orderBy: { installmentNumber: "asc" } },
    owner.shop,
  );
  expect(rows.slice(0, 3).map(({ paidAmount, status }) => [paidAmount, status])).toEqual([
    [1000, "PAID"],
    [500, "PARTIAL"],
    [0, "PENDING"],
  ]);
  const tooMuch = { ...payment, receiptNumber: "R2", paidAmount: 8500.01 };
  expect((await post("collect-installment", tooMuch)).body).toMatchObject({
    error: "COLLECT_FAILED",
    message: expect.stringContaining("₹8,500"),
  });
});

test("a lock shows the shop's own phone, and ends with its reason written down", async () => {
  const { contract } = await create({ totalAmount: 10_000 });
  const locked = await post("trigger-kiosk-lock", { contractId: contract.id, shopName: "Balaji" });
  expect(locked.body).toMatchObject({
    message: "Device kiosk lock triggered successfully for Deepak.",
    lockPayload: { shopName: "Balaji", shopkeeperPhone: expect.stringMatching(/\d{10}/), emergencyNumber: "112" },
  });
  const unlocked = await post("trigger-unlock", { contractId: contract.id, reason: "Paid at home" });
  expect(unlocked.body.contract).toMatchObject({ deviceRestrictionState: "ACTIVE", notes: "Unlocked: Paid at home" });
});

test("another shop's contract is unknown to everybody else, whatever the body says", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { contract } = await create({ totalAmount: 10_000, customerId: "c77", tenantId: neighbour.shop });
  const payment = { installmentId: contract.installments[0].id, paidAmount: 1, paymentMethod: "CASH" };
  const attempts = [
    await post("collect-installment", { ...payment, tenantId: owner.shop }, neighbour),
    await post("trigger-unlock", { contractId: contract.id }, neighbour),
    await post("trigger-kiosk-lock", { contractId: contract.id }, neighbour),
  ];
  for (const { status, body } of attempts) {
    expect(status).toBe(400);
    expect(body).toMatchObject({ isUnknown: true, message: expect.stringMatching(/not found/i) });
  }
  expect((await server.call(`GET /api/emi/contracts/${contract.id}`, undefined, neighbour)).status).toBe(404);
  expect([await read("contracts", neighbour), await read("customer/c77", neighbour)]).toMatchObject([
    { count: 0 },
    { count: 0 },
  ]);
  expect(await read("customer/c77")).toMatchObject({ count: 1, contracts: [{ totalPaid: 0 }] });
});
