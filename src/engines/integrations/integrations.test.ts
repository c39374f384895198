/*
 * Drives the hub through its public index, as its users do, and checks what comes out in answers,
 * events, connections and trails. The hub's memory, the OAuth states and the vault are
 * module-wide, so a snapshot is taken before each test and put back afterwards. Tests move time by
 * setting the shared clock or, for the limit on a silent provider, with fake timers. The shop used
 * here has no sample connections, so what its lists show was made by the test itself.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { nowMs, setClock } from "../../shared/clock.ts";
import {
  IntegrationConnectionManager as connections,
  GoogleWorkspaceAdapters,
  IntegrationAuditLogger,
  IntegrationEventBus,
  IntegrationHealthMonitor,
  IntegrationOAuthManager,
  IntegrationRegistry,
  IntegrationSyncEngine,
  IntegrationTokenVault,
  IntegrationUsageTracker,
  integrationHub,
  WebhookSecurityEngine,
} from "./index.ts";

const shop = "biz_asha_kirana";
const admin = { businessId: shop, actorId: "u1", actorName: "Asha", actorRole: "CLIENT_ADMIN" };
const account = { accountId: "a1", displayName: "Asha Store", accountEmail: "asha@example.in", scopesGranted: [] };
/**
 * Throws on a refusal, so a broken set-up stops the test at once and the caller gets a connection
 * without checking for one.
 */
const connect = (providerId: string, more = {}) => {
  const answer = connections.connectIntegration({ ...admin, providerId, account, ...more });
  if (!answer.success) throw new Error(answer.error);
  return answer.connection;
};

let putBack: () => void;
beforeEach(() => {
  // Must run before a test touches the hub, because the function it returns restores what was
  // there at this moment.
  putBack = integrationHub.keepState();
});
afterEach(() => {
  vi.useRealTimers();
  setClock();
  putBack();
});

// An empty and a blank query both list the whole catalogue of 12.
test.each([
  ["", 12],
  ["  ", 12],
  ["GOOGLE", 6],
  ["sms", 1],
  ["stock", 1],
  ["no such thing", 0],
])("%j finds %d providers", (query, count) => {
  expect(IntegrationRegistry.search(query)).toHaveLength(count);
});

/**
 * The first has a beginning that redaction of free text knows. The other two match no pattern
 * there, so they can be caught just by the name of the setting they stand under.
 */
const secrets = ["whsec_0123456789abcdef", "my-own-pass-phrase", "rzp-hidden-77123"];

test("a secret that somebody typed stands nowhere in what the hub remembers or tells", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const [known, typed, nested] = secrets as [string, string, string];
  const told: unknown[] = [];
  // The wildcard gathers events of all types until `stop`, so a secret that leaks through an event
  // payload is seen as well.
  const stop = IntegrationEventBus.subscribe("*", (event) => told.push(event));
  connect("razorpay", {
    account: { ...account, displayName: `Store ${known}` },
    settings: { webhookSecret: typed, gateway: { apiKey: nested }, autoCapture: true },
  });
  // Two ways in at once: a telling name with an untelling value, and a plain note with a
  // recognisable secret inside.
  const changes = { ...admin, providerId: "razorpay", settings: { password: typed, note: `use ${known}` } };
  connections.updateSettings(changes);
  const asked = { businessId: shop, providerId: "razorpay", actionId: "razorpay_create_order" };
  const job = IntegrationSyncEngine.createJob({ ...asked, direction: "OUTBOUND" });
  // The error text of a provider is a further way in, since it reaches the job, the connection and
  // its events.
  await IntegrationSyncEngine.executeJob(job.id, () => Promise.reject(new Error(`Called with ${known}`)));
  // The signature is made over "{}", the JSON of the empty payload, with the typed secret, so the
  // delivery can pass the check and go on into the history.
  WebhookSecurityEngine.ingestWebhook({
    ...asked,
    eventId: "e1",
    eventType: "payment.captured",
    payload: {},
    secret: typed,
    signature: WebhookSecurityEngine.computeHmacSha256("{}", typed),
  });
  connections.disconnectIntegration({ ...admin, providerId: "razorpay", reason: `${known} was seen` });
  stop();
  const seen = JSON.stringify([
    told,
    connections.getConnectionsForBusiness(shop),
    IntegrationAuditLogger.getAllLogsForAdmin(),
    IntegrationEventBus.getHistoryForBusiness(shop),
    IntegrationSyncEngine.getJobsForBusiness(shop),
    WebhookSecurityEngine.getHistoryForBusiness(shop),
  ]);
  // These two guard against an empty result: without them the loop below would pass even if
  // nothing had been remembered. The harmless setting has to survive, and something has to have
  // been replaced.
  expect(seen).toContain("autoCapture");
  expect(seen).toContain("REDACTED");
  for (const secret of secrets) expect(seen).not.toContain(secret);
});

test("one changed character, an old delivery and a repeated one are refused, each with its reason, and change nothing", () => {
  const payload = { event: "payment.captured", amount: 5000 };
  const secret = "a webhook secret";
  const text = JSON.stringify(payload);
  const signature = WebhookSecurityEngine.computeHmacSha256(text, secret);
  const delivery = { businessId: shop, providerId: "razorpay", eventId: "e1", eventType: "paid", payload, secret };
  let heard = 0;
  const stop = IntegrationEventBus.subscribe("integration.webhook.received", () => void heard++);
  // The changes are spread last, so a case replaces one field of a delivery that is otherwise
  // good, while the signature stays that of the unchanged text.
  const ingest = (changes: object) => WebhookSecurityEngine.ingestWebhook({ ...delivery, signature, ...changes });
  const minutes = (count: number) => new Date(nowMs() + count * 60_000).toISOString();

  // One thing differs in each case: the amount 5001 for 5000, the last letter of the secret, the
  // last digit of the signature, its letter case, or an empty value. The last digit becomes 0, or
  // 1 if it was 0, so it differs whatever the signature is.
  const forged = [
    { payload: { ...payload, amount: 5001 } },
    { secret: "a webhook secres" },
    { signature: `${signature.slice(0, -1)}${signature.endsWith("0") ? "1" : "0"}` },
    { signature: signature.toUpperCase() },
    { signature: "" },
    { secret: "" },
  ];
  for (const change of forged) expect(ingest(change)).toMatchObject({ success: false, status: "SIGNATURE_FAILED" });
  // Ten minutes old, six minutes ahead and not a time at all are refused although the signature is
  // right. Four minutes ahead passes below, so the limit for the future lies between four and six.
  for (const timestampHeader of [minutes(-10), minutes(6), "yesterday"])
    expect(ingest({ timestampHeader }).message).toContain("REPLAY_ATTACK_DETECTED");
  expect(heard).toBe(0);

  // The same event id was refused nine times above and is still processed now, so a refusal must
  // not mark an event as seen.
  expect(ingest({ timestampHeader: minutes(4) })).toMatchObject({ status: "PROCESSED" });
  // A signature with this prefix is accepted too. The repeated delivery is answered as a success,
  // yet listeners do not hear of it.
  expect(ingest({ signature: `sha256_${signature}` })).toMatchObject({ success: true, status: "DUPLICATE_IGNORED" });
  // Event ids count per business, so the neighbour's "e1" is new. That makes two events heard, one
  // for each business.
  expect(ingest({ businessId: "neighbour" })).toMatchObject({ status: "PROCESSED" });
  expect(heard).toBe(2);
  stop();
  const kept = WebhookSecurityEngine.getHistoryForBusiness(shop).map(({ status }) => status);
  // Newest first. The three deliveries refused for their time are not in the history, and the
  // neighbour's stands under its own business.
  expect(kept).toEqual(["DUPLICATE_IGNORED", "PROCESSED", ...forged.map(() => "SIGNATURE_FAILED")]);
});

test("a provider that throws, hangs or answers nonsense warns on its own card, says what to do, and disturbs no other", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  // Has to come before the jobs start, or their 30-second limit would run on real time.
  vi.useFakeTimers();
  const troubles = {
    google_drive: () => Promise.reject(new Error("Disk quota exceeded.")),
    // Never settles, so nothing but the time limit can end this job.
    google_sheets: () => new Promise<never>(() => {}),
    // A string has none of the expected fields and fails the check of the result's shape.
    google_docs: () => Promise.resolve("<html>" as never),
    google_gmail: () => Promise.resolve({ success: false, processed: 0, failed: 0, errorCode: "AUTH_EXPIRED" }),
    google_forms: () => Promise.resolve({ success: true, processed: 1, failed: 0 }),
  };
  // Connected in the order of the object, which is the order the list of cards is compared in
  // further down.
  for (const providerId of Object.keys(troubles)) connect(providerId);
  const jobs = Object.entries(troubles).map(([providerId, runner]) => {
    const job = { businessId: shop, providerId, actionId: "x", direction: "OUTBOUND" } as const;
    // Started without waiting, so all five run side by side and the hanging one could hold up the
    // others if they shared anything.
    return IntegrationSyncEngine.executeJob(IntegrationSyncEngine.createJob(job).id, runner);
  });
  // One second past the limit of 30. The async form also lets promise callbacks run between the
  // timers.
  await vi.advanceTimersByTimeAsync(31_000);
  // A thrown error is final at once. Silence and nonsense carry no code and may be tried again,
  // while AUTH_EXPIRED is final by its code.
  expect((await Promise.all(jobs)).map(({ status }) => status)).toEqual([
    "FAILED",
    "RETRYING",
    "RETRYING",
    "FAILED",
    "SUCCESS",
  ]);
  const shown = connections
    .getConnectionsForBusiness(shop)
    .map(({ healthStatus, lastError }) => [healthStatus, lastError?.message]);
  // The advice follows the kind of trouble: an expired sign-in asks for Reconnect, the other
  // failures for another run, and the card of the good provider stays without an error.
  expect(shown).toEqual([
    ["WARNING", expect.stringMatching(/^Disk quota exceeded\. Run the action again/)],
    ["WARNING", expect.stringMatching(/did not answer\. Run the action again/)],
    ["WARNING", expect.stringMatching(/could not be read\. Run the action again/)],
    ["EXPIRED", expect.stringMatching(/Press Reconnect/)],
    ["HEALTHY", undefined],
  ]);
});

test("a job is tried again three times, and never after a refusal", async () => {
  const asked = { businessId: shop, providerId: "shopify", actionId: "x", direction: "OUTBOUND" } as const;
  // Each call stands for the caller trying again with the same job id, because the engine starts
  // no retry by itself.
  const run = async (job: { id: string }, errorCode?: string) =>
    (
      await IntegrationSyncEngine.executeJob(job.id, async () => ({
        success: false,
        processed: 0,
        failed: 0,
        errorCode,
      }))
    ).status;
  const job = IntegrationSyncEngine.createJob(asked);
  // The array is filled from left to right: the retry count goes 0, 1, 2, 3, and the fourth
  // failure finds it at the limit of 3.
  expect([await run(job), await run(job), await run(job), await run(job)]).toEqual([
    "RETRYING",
    "RETRYING",
    "RETRYING",
    "FAILED",
  ]);
  // A fresh job with its retries untouched fails on the first run, so it is the code that decides.
  expect(await run(IntegrationSyncEngine.createJob(asked), "PERMISSION_DENIED")).toBe("FAILED");
  await expect(IntegrationSyncEngine.executeJob("unknown")).rejects.toThrow("Sync job not found: unknown");
});

test("a credential that has run out asks for a new sign-in, and signing in again ends the warning", async () => {
  const { credentialRef } = connect("google_drive");
  // An hour is the usual life of a token, and a credential counts as expired from the very moment
  // named in it.
  setClock(nowMs() + 3_600_000);
  const probe = () => IntegrationHealthMonitor.checkProviderHealth(shop, "google_drive");
  expect(await probe()).toMatchObject({ healthStatus: "EXPIRED", errorCode: "AUTH_EXPIRED" });
  expect(connections.getConnection(shop, "google_drive")?.status).toBe("RECONNECT_REQUIRED");
  connections.reconnect({ ...admin, providerId: "google_drive" });
  expect(await probe()).toMatchObject({ healthStatus: "HEALTHY" });
  connections.setHealthStatus(shop, "google_drive", "WARNING", { code: "SLOW", message: "Slow." });
  expect(await probe()).toMatchObject({ healthStatus: "WARNING" });
  // Ten seconds short of an hour: the error still counts as recent and the renewed credential
  // still holds, so the answer is WARNING and not EXPIRED.
  setClock(nowMs() + 3_590_000);
  expect(await probe()).toMatchObject({ healthStatus: "WARNING" });
  connections.disconnectIntegration({ ...admin, providerId: "google_drive" });
  // Disconnecting must also empty the vault, looked up here by the reference from the first
  // connect.
  expect(IntegrationTokenVault.hasToken(credentialRef!.refId)).toBe(false);
});

test("staff change no connection, and the state of a consent page is good once and for a quarter of an hour", () => {
  const cashier = { ...admin, actorRole: "CASHIER", providerId: "google_drive" };
  // Connected by the admin first, so the refusals below come from the role and not from a missing
  // connection.
  connect("google_drive");
  const answers = [
    connections.connectIntegration({ ...cashier, account }),
    connections.disconnectIntegration(cashier),
    connections.updateSettings({ ...cashier, settings: {} }),
    connections.reconnect(cashier),
  ];
  for (const answer of answers) expect(answer).toMatchObject({ error: expect.stringMatching(/^PERMISSION_DENIED: /) });

  const ask = () =>
    IntegrationOAuthManager.generateOAuthUrl({
      provider: "GOOGLE",
      businessId: shop,
      providerId: "google_drive",
      userId: "u1",
      scopes: ["a b"],
      redirectUri: "https://app.example.in/back",
    });
  const { authUrl, stateToken } = ask();
  // Spaces must be written as %20, and the colon and slashes of the return address encoded, or the
  // address would break up the query.
  expect(authUrl).toMatch(/response_type=code&scope=a%20b&redirect_uri=https%3A%2F%2Fapp/);
  const check = IntegrationOAuthManager.validateOAuthState;
  // The first look uses the state up, so the second finds nothing.
  expect([check(stateToken).valid, check(stateToken).valid]).toEqual([true, false]);
  const late = ask();
  // One millisecond past 15 minutes. At exactly 900,000 the state would still be good.
  setClock(nowMs() + 900_001);
  expect(check(late.stateToken)).toMatchObject({ error: expect.stringContaining("STATE_EXPIRED") });
});

test("the sample business has its month, and a mail shows a name with markup as text", () => {
  // Sums of the three sample records: 428 + 186 + 142 calls make 756. The storage is 23,650,000
  // bytes, which divided by 1,048,576 is 22.55 and rounds to 22.6.
  expect(IntegrationUsageTracker.getAggregatedStats("biz_delhi_retail_01")).toEqual({
    totalApiCalls: 756,
    totalMessages: 392,
    totalExports: 12,
    totalStorageMb: 22.6,
  });
  const invoice = { businessId: shop, merchantName: "Asha", customerEmail: "x@example.in", invoiceNo: "INV-1" };
  // The name is markup on purpose: it has to arrive escaped in the HTML body, and the amount with
  // its separators and two decimals.
  const mail = GoogleWorkspaceAdapters.prepareInvoiceEmail({ ...invoice, customerName: "<img src=x>", amount: 4500 });
  expect(mail.bodyHtml).toContain("₹4,500.00");
  expect(mail.bodyHtml).toContain("&lt;img src=x&gt;");
});
