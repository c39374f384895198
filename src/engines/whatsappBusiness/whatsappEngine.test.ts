/*
 * Tests the engine through its public object, mostly on one demonstration business, together with
 * the providers, the vault and the books that it reads. Small helpers send a message, report a
 * signed event and create a customer. The engine's state is reset before each test, and the clock
 * and the spies are put back after it. The customer counter runs on from test to test.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { MetaCloudApiAdapter, MockWhatsAppProviderAdapter } from "../../utils/whatsappBusiness/providers.ts";
import { secureCredentialVault, storeSecureCredentials } from "../../utils/whatsappBusiness/vault.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { sampleCreditInvoice } from "../sales/sampleCreditInvoice.ts";
import { WhatsAppEngine as engine, type WhatsAppMessage, type WhatsAppWebhookEvent } from "./index.ts";

const shop = "biz_sweets_demo";
const actor = { id: "u1", name: "Asha" };
const phone = "+919826041200";
/**
 * Whatever is passed in replaces the defaults, so a test names only what it is about.
 */
const send = (more: object = {}) =>
  engine.sendWhatsAppMessage({ businessId: shop, recipientPhone: phone, directText: "Namaste", actor, ...more });
/**
 * Signs the event correctly unless a test passes a signature of its own.
 */
const report = (event: WhatsAppWebhookEvent, signature = engine.signWebhookEvent(event)) =>
  engine.processWhatsAppWebhookEvent(shop, event, signature);

/**
 * Not set back between tests, so each customer gets a different number; the first is 9713010001.
 */
let customers = 0;
function customer() {
  const mobile = `97130${String(10_000 + ++customers)}`;
  const made = customerEngine.createCustomer(shop, actor, { name: `Customer ${customers}`, mobile });
  if (!made.success) throw new Error(made.error);
  // Gives back the mobile as it was typed, whatever form the record holds.
  return { ...made.customer, mobile };
}

beforeEach(() => engine.resetWhatsAppEngineState());
// The rate test sets a clock of its own and others spy on console or an adapter; without this they
// would affect the tests that follow.
afterEach(() => {
  setClock();
  vi.restoreAllMocks();
});

test("a webhook with a wrong signature, a repeated one and an old one change nothing", async () => {
  const { message } = await send();
  const { id, mobile } = customer();
  const about = { providerMessageId: message?.providerMessageId ?? "" };
  // Times are minutes from now, so that events can be placed before or after each other at will.
  const at = (minute: number) => new Date(Date.now() + minute * 60_000).toISOString();
  const wish = (text: string, minute: number): WhatsAppWebhookEvent => ({
    event: "inbound_message",
    timestamp: at(minute),
    inboundMessage: { from: mobile, text, messageId: `m${minute}`, timestamp: at(minute) },
  });
  // The read and the STOP at minute 5 are the newest known facts, against which the rest of the
  // test is measured.
  const read = { event: "message_read", timestamp: at(5), ...about };
  const stop = wish("STOP", 5);
  expect([report(read).processed, report(stop).processed]).toEqual([true, true]);
  const consent = () => customerEngine.getCustomerById(shop, id)?.whatsappOptIn;
  const standing = () => [engine.getWhatsAppMessageById(shop, message!.messageId), consent()];
  const before = standing();
  expect(before).toMatchObject([{ status: "READ" }, "OPTED_OUT"]);

  // Newer than the read, so it would be applied if its signature held. Only the signature can be
  // what stops it.
  const later = { event: "message_failed", timestamp: at(9), ...about };
  const signature = engine.signWebhookEvent(later);
  // Three wrong signatures: none at all, one without its first seven characters, and one whose
  // last character is swapped for a different one.
  for (const wrong of ["", signature.slice(7), signature.replace(/.$/, (end) => (end === "0" ? "1" : "0"))]) {
    expect(report(later, wrong)).toEqual({ success: false, processed: false, error: "Invalid webhook signature." });
  }
  // A signature made for one event does not fit the same event with a status added.
  expect(report({ ...later, status: "READ" }, signature).success).toBe(false);
  // The log must not grow either: a repeat is turned away before anything is audited.
  const audited = engine.getWhatsAppAuditLogs(shop).length;
  expect([report(read), report(stop)]).toEqual([0, 0].map(() => ({ success: true, processed: false })));
  expect(engine.getWhatsAppAuditLogs(shop)).toHaveLength(audited);
  // Its kind and time are new, so it is no repeat; it must be dropped for being older than the
  // read.
  report({ event: "message_delivered", timestamp: at(2), ...about });
  // An hour old, and therefore older than the STOP. The customer has to remain opted out.
  report(wish("start", -60));
  expect(standing()).toEqual(before);
});

test("an access token is nowhere to be read once it was given", () => {
  const rawAccessToken = "EAAG-secret-token";
  // The console is silenced and what it is given is collected, since a token could also show up
  // there.
  const said = ["log", "warn", "error"].map((way) => vi.spyOn(console, way as "log").mockImplementation(() => {}));
  const input = { displayName: "Main", phoneNumber: "9826041200", phoneNumberId: "p", businessAccountId: "" };
  // The refused attempt carries the token as well, so a trace left by a failure would be found
  // too.
  const refused = engine.connectWhatsAppAccount(shop, actor, { ...input, rawAccessToken });
  expect(refused).toEqual({ success: false, error: "Business Account ID is required." });
  const made = engine.connectWhatsAppAccount(shop, actor, { ...input, businessAccountId: "b", rawAccessToken });
  if (!made.success) throw new Error(made.error);

  // The account holds a reference only; the vault keeps the encrypted token under it.
  const reference = made.account.accessTokenReference;
  const entry = secureCredentialVault.get(reference);
  expect(entry?.encryptedToken).toMatch(/^enc_vault_.{40}/);
  // Gathers the places where the token could be seen: the result, the accounts, the audit log and
  // the vault, then local storage and the console.
  const known = [made, engine.getWhatsAppAccounts(shop), engine.getWhatsAppAuditLogs(shop), [...secureCredentialVault]];
  const everything = JSON.stringify([known, { ...localStorage }, said.map((spy) => spy.mock.calls)]);
  expect(everything).not.toContain(rawAccessToken);
  // Base64 can be turned back by anyone, so the token must not appear in that form either.
  expect(everything).not.toContain(btoa(rawAccessToken));

  const { size } = secureCredentialVault;
  // Storing under a known reference replaces the entry: the size stays the same and the entry is
  // another.
  storeSecureCredentials(reference, "another");
  expect([secureCredentialVault.size, secureCredentialVault.get(reference) === entry]).toEqual([size, false]);
});

test("a business sends 120 messages a minute, whatever becomes of them", async () => {
  // The clock is held by the test, so the minute passes only when this number is raised.
  let now = Date.now();
  setClock(() => now);
  // Every other text is blank. Those attempts have to count towards the limit like the rest.
  for (let sent = 0; sent < 120; sent++) await send({ directText: sent % 2 ? "Namaste" : " " });
  expect((await send()).error).toBe("Rate limit exceeded. Please wait a moment before sending more messages.");
  // The count is kept for each business, so another one can still send.
  expect((await send({ businessId: "biz_pharma_demo" })).success).toBe(true);
  // After exactly 60,000 ms the first messages still count; one millisecond more and sending works
  // again.
  now += 60_000;
  expect((await send()).success).toBe(false);
  now += 1;
  expect((await send()).success).toBe(true);
});

test("one document is one message, unless it failed or is sent again by hand", async () => {
  const invoice = (manually = false) => engine.sendInvoiceViaWhatsApp(shop, "inv_999", phone, actor, manually);
  // Only the first call is rejected. Those after it reach the adapter's own method, and the spy
  // goes on counting them.
  const fail = vi.spyOn(MetaCloudApiAdapter, "sendMessage").mockRejectedValueOnce(new Error("No network"));
  const failed = await invoice();
  expect(failed).toMatchObject({ success: false, error: "No network", message: { status: "FAILED" } });
  // The failed attempt does not make this a duplicate. The balance is 0 because the sample invoice
  // has no receivable.
  const first = await invoice();
  expect(first.message).toMatchObject({ status: "SENT", isSimulated: true, contentReference: { balance: 0 } });
  // The earlier message itself is handed back, marked as a duplicate, and nothing is sent.
  expect(await invoice()).toEqual({ success: true, isDuplicate: true, message: first.message });
  expect((await invoice(true)).message?.messageId).not.toBe(first.message?.messageId);

  const retried = await engine.retryFailedWhatsAppMessage(shop, failed.message!.messageId, actor);
  expect(retried.message).toMatchObject({ status: "SENT", retryCount: 1, renderedBody: failed.message?.renderedBody });
  // Once retried with success, the message is no longer a failed one, and a second retry is
  // refused.
  expect((await engine.retryFailedWhatsAppMessage(shop, failed.message!.messageId, actor)).success).toBe(false);
  // The failure, the first success, the resend by hand and the retry make four. The duplicate and
  // the refused retry did not reach the adapter.
  expect(fail).toHaveBeenCalledTimes(4);
});

test("what an invoice left to the khata is named as owed, less what was paid since", async () => {
  const ravi = customer();
  // Of 500, 120.5 is paid at the sale, which leaves 379.5 owed.
  const invoice = sampleCreditInvoice({ customer: ravi, total: 500, paidNow: 120.5 });
  safeStorage.setItem(`tolvenu_invoices_v1_${shop}`, JSON.stringify([invoice]));
  // The same 379.5 is entered as a debit in the customer's ledger, so invoice and khata agree
  // before anything is collected.
  customerEngine.postCustomerLedgerEntry(shop, { customerId: ravi.id, debit: 379.5, credit: 0 });
  const balance = async () => {
    // Sent as a manual resend, because the second call would otherwise return the first message
    // with its old balance.
    const { message } = await engine.sendInvoiceViaWhatsApp(shop, invoice.id, phone, actor, true);
    return message?.contentReference?.balance;
  };
  expect(await balance()).toBe(379.5);
  receivablesEngine.collectCustomerPayment({
    businessId: shop,
    customerId: ravi.id,
    paymentMethod: "CASH",
    amount: 300,
    actorUser: { ...actor, role: "CLIENT_ADMIN" },
  });
  // 379.5 less the 300 collected leaves 79.5, although the stored invoice was not touched by the
  // test.
  expect(await balance()).toBe(79.5);
});

test("samples reach no real customer: a real shop's missing document is missing", async () => {
  const real = "biz_asha_kirana";
  // The same reference yields a sample in the demonstration shop. Here it has to fail even though
  // a phone number is given.
  expect(await engine.sendInvoiceViaWhatsApp(real, "inv_999", phone)).toEqual({
    success: false,
    error: 'Invoice "inv_999" not found in business records.',
  });
  expect(engine.getWhatsAppAccounts(real)).toEqual([]);
  const account = { displayName: "A", phoneNumber: "9826041200", phoneNumberId: "p", businessAccountId: "b" };
  // An account that a real shop connected must outlast the reset, which clears the engine's state
  // for the tests.
  engine.connectWhatsAppAccount(real, actor, account);
  engine.resetWhatsAppEngineState();
  expect(engine.getWhatsAppAccounts(real)).toHaveLength(1);
});

test("a branch's own account sends for it, and one default gives way to the next", async () => {
  // Gives the id of the new account, or an empty string if it was refused.
  const connect = (displayName: string, more: object = {}) => {
    const account = { displayName, phoneNumber: "9826041200", phoneNumberId: "p", businessAccountId: "b", ...more };
    const made = engine.connectWhatsAppAccount(shop, actor, account);
    return made.success ? made.account.whatsappAccountId : "";
  };
  const main = connect("Main");
  const north = connect("North", { branchId: "north", isDefault: false });
  // The newest comes first: North, Main, and the account that the shop had before. Main became the
  // default and took that place from the older one.
  expect(engine.getWhatsAppAccounts(shop).map(({ isDefault }) => isDefault)).toEqual([false, true, false]);
  // North has an account of its own; South has none, so the default sends for it.
  const senders = [await send({ branchId: "north" }), await send({ branchId: "south" })];
  expect(senders.map(({ message }) => message?.whatsappAccountId)).toEqual([north, main]);
  // With no connected account left, sending must fail and name the state.
  for (const { whatsappAccountId } of engine.getWhatsAppAccounts(shop)) {
    engine.updateWhatsAppAccountStatus(shop, whatsappAccountId, "DISCONNECTED", actor);
  }
  expect((await send()).error).toBe("WhatsApp account is in state DISCONNECTED. Must be CONNECTED.");
});

test("a template's placeholders are filled literally, and those without a value stay", () => {
  // One name appears twice, one is written with spaces inside the braces, and one will get no
  // value.
  const body = "{{customer_name}} {{customer_name}} {{ total }} {{due}}";
  const made = engine.createWhatsAppTemplate(shop, actor, { name: " Order Dispatched! ", body });
  if (!made.success) throw new Error(made.error);
  // The name is trimmed, put in lower case and freed of other characters. The repeated variable is
  // listed once, and the spaced one is not taken for a variable.
  expect(made.template).toMatchObject({ name: "order_dispatched_", variables: ["customer_name", "due"] });
  // In a JavaScript replacement string "$&" means the matched text, so a plain replace would put
  // the placeholder back into the name.
  expect(engine.renderTemplateBody(made.template, { customer_name: "R$&J" })).toBe("R$&J R$&J {{ total }} {{due}}");
});

test("providers take only connected accounts and international numbers", async () => {
  const account = { status: "CONNECTED", phoneNumberId: "p" };
  // Both adapters get the same two bad inputs, a paused account and a number without its country
  // code; each refuses in its own words.
  const errors = [MockWhatsAppProviderAdapter, MetaCloudApiAdapter].map(async (adapter) => [
    (await adapter.sendMessage({ ...account, status: "PAUSED" }, phone, "x")).error,
    (await adapter.sendMessage(account, "9826041200", "x")).error,
  ]);
  expect(await Promise.all(errors)).toEqual([
    [
      "WhatsApp account is in state PAUSED. Must be CONNECTED.",
      "Malformed phone number: 9826041200. Must be in E.164 format.",
    ],
    ["Meta Cloud API account is not connected (PAUSED).", "Recipient phone number must be in E.164 canonical format."],
  ]);
  // An unknown provider name falls back to the mock adapter instead of failing.
  expect(engine.getProviderAdapter("PIGEON").providerId).toBe("MOCK");
});

test("figures count what went out, and nothing gives full delivery", async () => {
  // A business without messages, to show which rates are given when there is nothing to divide by.
  const none: Partial<WhatsAppMessage>[] = engine.getWhatsAppMessages("biz_test_quiet");
  expect(none).toHaveLength(0);
  expect(engine.getWhatsAppOverviewStats("biz_test_quiet")).toMatchObject({
    deliveryRatePercent: 100,
    readRatePercent: 0,
  });
  await send();
  // The shop already has one message that was read. With the new one, which is sent but not
  // delivered, one of two is delivered, hence 50.
  const stats = { totalMessagesToday: 2, totalSent: 2, totalDelivered: 1, totalRead: 1, deliveryRatePercent: 50 };
  expect(engine.getWhatsAppOverviewStats(shop)).toMatchObject(stats);
});
