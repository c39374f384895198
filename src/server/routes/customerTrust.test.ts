import { afterAll, beforeAll, expect, test } from "vitest";
import { ConsentEngine, CustomerTrustEngine } from "../../utils/customerTrust/index.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";

let server: TestServer;
let asha: SignedInPerson;
let ravi: SignedInPerson;
const operator = { headers: { "x-admin-secret": "master secret of this test" } };

beforeAll(async () => {
  process.env.VORNAXA_MASTER_SECRET = operator.headers["x-admin-secret"];
  server = await startTestServer();
  [asha, ravi] = [await openShop(server), await openShop(server)];
});
afterAll(() => server.stop());

const own = (at: string, body?: unknown, caller: SignedInPerson = asha) =>
  server.call(at.replace(" ", " /api/v1/customer/"), body, caller);
const desk = (at: string, body?: unknown) => server.call(at.replace(" ", " /api/v1/admin/trust/"), body, operator);

const home = {
  contactName: "Asha",
  phone: "98111 00071",
  addressLine1: "Flat 12",
  city: "Delhi",
  state: "Delhi",
  postalCode: "110085",
};

test("a customer's ticket goes to the desk and back, without its notes and out of others' reach", async () => {
  const opened = await own("POST support/tickets", {
    category: "ORDER_ISSUE",
    subject: "Naan",
    description: "x".repeat(20_000),
    customerId: ravi.userId,
    attachments: ["bill.jpg", { huge: true }],
  });
  const { ticketId, customerId, description, businessId, messages } = opened.body.ticket;
  expect(opened.status).toBe(201);
  expect({ customerId, length: description.length, businessId }).toEqual({ customerId: asha.userId, length: 10_000 });
  expect(messages[0].attachments).toEqual(["bill.jpg"]);

  const note = "Kitchen says three were packed";
  CustomerTrustEngine.addTicketMessage(ticketId, note, { id: "agent", name: "N", role: "SUPPORT_AGENT" }, true);
  expect(JSON.stringify((await desk("GET support/tickets")).body)).toContain(note);
  for (const at of [`GET support/tickets/${ticketId}`, "GET support/tickets"]) {
    expect(JSON.stringify((await own(at)).body)).not.toContain(note);
  }

  const stranger = { token: "zrs_unknown", shop: "", userId: "" };
  const refusals = [
    [await own("GET support/tickets", undefined, stranger), 401, "Session expired. Please sign in again."],
    [
      await own(`GET support/tickets/${ticketId}`, undefined, ravi),
      403,
      "UNAUTHORIZED_IDOR: Cannot access support tickets of another customer",
    ],
    [await own("GET support/tickets/none"), 404, "Ticket not found"],
    [
      await own(`POST support/tickets/${ticketId}/messages`, { message: "Hi" }, ravi),
      400,
      "UNAUTHORIZED_IDOR: Cannot reply to another customer ticket",
    ],
    [await own(`POST support/tickets/${ticketId}/messages`, { message: "  " }), 400, "Message cannot be empty"],
    [
      await own(`POST support/tickets/${ticketId}/messages`, { message: "Hi", isInternalNote: true }),
      400,
      "UNAUTHORIZED_RBAC: Customers cannot post internal staff notes",
    ],
    [await own("PUT notification-preferences", { preferences: {} }), 400, "Invalid preferences format"],
    [
      await desk(`PATCH support/tickets/${ticketId}`, { status: "DONE" }),
      400,
      "Status must be one of OPEN, IN_PROGRESS, WAITING_FOR_CUSTOMER, RESOLVED, CLOSED",
    ],
  ] as const;
  for (const [answer, status, error] of refusals) expect(answer).toEqual({ status, body: { success: false, error } });

  const { body } = await desk(`PATCH support/tickets/${ticketId}`, { status: "RESOLVED", assignedToName: "Nikhil" });
  expect(body.ticket).toMatchObject({ status: "RESOLVED", assignedToName: "Nikhil", canReopen: true });
  const reopened = await own(`POST support/tickets/${ticketId}/reopen`, {});
  expect(reopened.body.ticket.messages.at(-1).message).toBe(
    "Ticket reopened by customer: Customer requested reopening",
  );
});

test("a customer who asks to be forgotten is, unless a shop holds his records", async () => {
  await own("POST addresses", home);
  const [address] = (await own("GET addresses")).body.addresses;
  const changed = await own(`PUT addresses/${address.id}`, { landmark: "Park", customerId: ravi.userId });
  expect(changed.body.address).toMatchObject({ ...home, landmark: "Park", customerId: asha.userId });
  expect((await own(`DELETE addresses/${address.id}`, {}, ravi)).status).toBe(400);
  expect((await own("POST marketing-consent", { optIn: true })).body.record.ipAddress).toBeUndefined();
  expect((await own("GET data-export")).body.dataExport.ordersSummary.totalOrders).toBe(0);

  const wish = { requestType: "ACCOUNT_DELETION", subject: "Bye", description: "Forget me" };
  const misspelt = await own("POST data-requests", { ...wish, requestType: "account_deletion" });
  expect(misspelt.body.error).toContain("Request type must be one of");
  const { requestId } = (await own("POST data-requests", wish)).body.request;
  const hold = { targetDomain: "CUSTOMER", recordId: asha.userId, reason: "Court order" };
  const held = await server.call("POST /api/governance/holds", hold, asha);
  const complete = () => desk(`POST data-requests/${requestId}/review`, { decision: "COMPLETED" });
  expect((await complete()).body.error).toContain("LEGAL_HOLD_ACTIVE");
  expect((await own(`DELETE addresses/${address.id}`)).body.error).toContain("LEGAL_HOLD_ACTIVE");
  expect((await own("GET addresses")).body.addresses).toHaveLength(1);

  await server.call(`PUT /api/governance/holds/${held.body.hold.id}/release`, {}, asha);
  // A shop that he has nothing to do with holds nothing of his.
  expect((await server.call("POST /api/governance/holds", hold, ravi)).status).toBe(201);
  expect((await complete()).body.request).toMatchObject({ status: "COMPLETED", internalNotes: "" });
  expect((await own("GET addresses")).body.addresses).toEqual([]);
  expect(ConsentEngine.verifyConsent(asha.userId, "MARKETING")).toBe(false);
  expect((await own("GET data-requests")).body.requests[0]).not.toHaveProperty("internalNotes");
});

test("the shop that gave a worker his PIN does not see where he lives", async () => {
  const worker = await hire(server, asha, "CASHIER");
  for (const at of ["GET addresses", "GET data-export", "POST deactivate"]) {
    expect(await own(at, undefined, worker)).toMatchObject({ status: 403, body: { success: false } });
  }
});

test("nobody can fill the memory", async () => {
  expect((await own("POST addresses", { ...home, landmark: "x".repeat(1_100_000) })).status).toBe(413);
  for (let at = 0; at < 200; at++)
    CustomerTrustEngine.addAddress(ravi.userId, home, { id: ravi.userId, name: "R", role: "CUSTOMER" });
  expect((await own("POST addresses", home, ravi)).status).toBe(400);
  const answers = [];
  for (let at = 0; at < 41; at++) answers.push(await own("POST grievances", {}, ravi));
  expect(answers.at(-1)).toEqual({
    status: 429,
    body: { success: false, error: "Too many messages came from here. Please try again in an hour." },
  });
});
