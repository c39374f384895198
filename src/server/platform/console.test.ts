/*
 * Drives the operator's admin routes, and the public menu, feedback and enquiry routes beside
 * them, through one running test server with its database and a mailbox that catches the mails.
 * Server, mailbox and stored rows are shared by the tests and not cleared in between, so the exact
 * totals of the first test hold only while it runs first. Later tests keep apart by a business
 * category, subject, shop name or phone of their own. Operator requests go through `call`, while a
 * shop's own requests go through `server.call` with the signed-in person.
 */
import { createHmac } from "node:crypto";
import { eq } from "drizzle-orm";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { db } from "../../db/client.ts";
import { legalHold, tenant, tenantMember, user } from "../../db/schema.ts";
import { eventually } from "../../shared/testEventually.ts";
import { type Mailbox, openMailbox } from "../mail/testMailbox.ts";
import { hire, openShop, type SignedInPerson } from "../testPeople.ts";
import { startTestServer, type TestServer } from "../testServer.ts";
import { keepSendingNotices, sendWaitingNotices } from "./notices.ts";

let server: TestServer;
let mail: Mailbox;
/**
 * The same word as the VORNAXA_MASTER_SECRET stubbed in `beforeAll`; change both together.
 */
const operator = { headers: { "x-admin-secret": "master" } };
/**
 * Takes the method and the path below /api/admin: "GET /feedback" is sent as "GET
 * /api/admin/feedback". Only the body comes back, so refusals are recognised by their `error` or
 * `message`, not by a status.
 */
const call = async (at: string, body?: unknown) =>
  (await server.call(at.replace(" ", " /api/admin"), body, operator)).body;
/**
 * Gives the body of a refusal as well as of a success, so a test can read `token`, `tenant` or
 * `error` from it.
 */
const signIn = async (identifier: string, password: string) =>
  (await server.call("POST /api/auth/password-login", { identifier, password })).body;

beforeAll(async () => {
  for (const method of ["log", "info", "warn", "error"] as const)
    vi.spyOn(console, method).mockImplementation(() => {});
  // The secrets are set before the server starts, so they are there whether it reads them at the
  // start or with each request.
  vi.stubEnv("VORNAXA_MASTER_SECRET", "master");
  vi.stubEnv("META_APP_SECRET", "meta's secret");
  vi.stubEnv("META_WEBHOOK_VERIFY_TOKEN", "agreed");
  mail = await openMailbox();
  server = await startTestServer();
});
afterAll(async () => {
  // The server goes first, so the mailbox is still open for whatever it sends until then.
  await server.stop();
  await mail.close();
  vi.unstubAllEnvs();
});

/**
 * One loose shape for shops and for notices alike; fields other than `tenantId` must be compared,
 * not used as a known type.
 */
interface Row {
  tenantId: string;
  [field: string]: unknown;
}
/**
 * `query` is appended to a query string that has already begun, so it must start with "&". The
 * limit of 50 has to exceed the shops that all tests open together, as `rowOf` looks at this one
 * page only.
 */
const shopIn = async (query = ""): Promise<Row[]> => (await call(`GET /trial-leads?limit=50${query}`)).leads;
/**
 * The `!` only quiets the type checker: a shop that is not listed gives undefined, and the recycle
 * bin test relies on that.
 */
const rowOf = async ({ shop }: SignedInPerson) => (await shopIn()).find(({ tenantId }) => tenantId === shop)!;

test("shops are found by what they and their owners are called, page by page", async () => {
  // The address has three parts, and the city count below expects the middle one, "Mohali".
  await openShop(server, { shopName: "Sweet Corner", ownerName: "Asha Rao", city: "Main Road, Mohali, 160055" });
  const pharmacy = { city: "Indore", businessCategory: "Pharmacy / Medical", phone: "9811122233" };
  await openShop(server, { shopName: "50% Store", ...pharmacy });
  // A page of one row still has to report a count of 2: count and summary are taken over all
  // shops, not over the page.
  const { count, summary } = await call("GET /trial-leads?limit=1");
  expect([count, summary.totalSignups, summary.cityCounts]).toEqual([2, 2, { Indore: 1, Mohali: 1 }]);
  expect(summary.categoryCounts).toMatchObject({
    "Pharmacy / Medical": 1,
    "Kirana / Retail": 1,
    "Services / Other": 0,
  });
  const names = async (query: string) => (await shopIn(query)).map(({ shopName }) => shopName);
  // "asha r" is part of the owner's name in other letter case, not of the shop's name.
  expect(await names("&q=asha%20r")).toEqual(["Sweet Corner"]);
  // %25 decodes to a bare "%". Taken as a wildcard of SQL's LIKE it would match both shops, so
  // this shows that it is searched for literally.
  expect(await names("&q=%25")).toEqual(["50% Store"]);
  // The query decodes to "098111-22 233"; without the leading 0, the dash and the space it is the
  // stored 9811122233.
  expect(await names("&q=098111-22%20233")).toEqual(["50% Store"]);
  expect(await names("&city=Mohali")).toEqual(["Sweet Corner"]);
  expect(await names("&category=Pharmacy%20%2F%20Medical&platform=WEB")).toEqual(["50% Store"]);
  // Skipping one row leaves the shop that was opened first, so the list runs from newest to
  // oldest.
  expect(await names("&offset=1")).toEqual(["Sweet Corner"]);
});

test("an edit writes what was typed and nothing else", async () => {
  const shop = await openShop(server, { phone: "9826055501", email: "old@example.in", shopName: "Sharma Sweets" });
  // Gives the shop a legal name and a phone that differ from its trade name and its owner's phone.
  // If saving copied the form's values over them, the checks on `stored` would notice.
  await db
    .update(tenant)
    .set({ legalName: "Sharma Foods Pvt Ltd", phone: "+917312555555" })
    .where(eq(tenant.id, shop.shop));
  const form = await rowOf(shop);
  // Sends the whole row back with the changes laid over it, so the fields that nobody touched
  // arrive as well and must not count as edits.
  const save = (changes: object) => call(`PATCH /trial-leads/${shop.shop}`, { ...form, ...changes });
  expect(await save({ newPassword: "given by phone" })).toMatchObject({
    passwordUpdated: true,
    phoneNumber: "+919826055501",
  });
  const stored = async () => (await db.select().from(tenant).where(eq(tenant.id, shop.shop)))[0]!;
  expect(await stored()).toMatchObject({ legalName: "Sharma Foods Pvt Ltd", phone: "+917312555555" });
  // Only a sign-in shows that the new password was really stored; the answer's `passwordUpdated`
  // alone would not.
  expect(await signIn("9826055501", "given by phone")).toHaveProperty("token");

  const saved = await save({
    email: "New@Example.in",
    shopName: "Sharma Mithai",
    businessCategory: "Electronics & Mobile",
  });
  // The address is stored in small letters and takes over as the login.
  expect(saved).toMatchObject({ email: "new@example.in", loginId: "new@example.in", shopName: "Sharma Mithai" });
  expect(await stored()).toMatchObject({ legalName: "Sharma Foods Pvt Ltd", industryType: "MOBILE_ELECTRONICS" });
  // This shop is opened only so that its address is taken when the last case below asks for it.
  const other = await openShop(server, { email: "taken@example.in" });
  expect(other.shop).toBeTruthy();
  for (const [changes, error] of [
    [{ shopName: " " }, "INVALID_SHOP_NAME"],
    [{ email: "no address" }, "INVALID_EMAIL"],
    [{ newPassword: "123" }, "INVALID_PASSWORD"],
    [{ email: "taken@example.in" }, "EMAIL_EXISTS"],
  ] as const) {
    expect((await save(changes)).error).toBe(error);
  }
});

test("a shop in the bin is closed to everybody and comes back whole; erased, it leaves nothing", async () => {
  const owner = await openShop(server, { phone: "9826055510", password: "secret1", businessCategory: "Restaurant" });
  // The waiter's number is also given to a cashier of the second shop, with the password 9911. One
  // person thus belongs to two shops, of which only one goes into the bin.
  const waiter = await hire(server, owner, "WAITER", { identifier: "9826055511" });
  const elsewhere = await openShop(server);
  const sameWaiter = { name: "Ravi", identifier: "9826055511", accessLevel: "CASHIER", password: "9911" };
  await server.call("POST /api/tenants/staff", sameWaiter, elsewhere);
  const books = { state: { restaurantMeta: { name: "Dhaba" }, menu: [{ id: "d1", name: "Dal" }] } };
  // The public menu is served from these synced books, so they must be stored before it is first
  // asked for.
  await server.call("POST /api/tenants/omni-sync", books, owner);
  const menu = async () => (await server.call(`GET /api/public/menu/${owner.shop}/T1`)).status;
  const bin = `/recycle-bin/${owner.shop}`;
  expect(await menu()).toBe(200);

  // Erasing is refused as long as the shop is not in the bin.
  expect((await call(`DELETE ${bin}/permanent`)).error).toBe("PERMANENT_DELETE_FAILED");
  // A blank name counts as none: the bin shows "Super Admin" further down.
  expect((await call(`POST /trial-leads/${owner.shop}/soft-delete`, { deletedBy: " " })).success).toBe(true);
  // Both sessions were opened before the deletion, so this checks that running sessions end, not
  // just that new sign-ins fail.
  for (const person of [owner, waiter]) {
    expect((await server.call("GET /api/tenants/current", undefined, person)).status).toBe(401);
  }
  expect((await signIn("9826055510", "secret1")).error).toBe("ACCOUNT_DELETED");
  // The same number still opens the other shop, as only the membership in the binned shop is
  // closed.
  expect((await signIn("9826055511", "9911")).tenant.id).toBe(elsewhere.shop);
  expect(await menu()).toBe(404);
  expect(await rowOf(owner)).toBeUndefined();
  expect((await call("GET /recycle-bin")).items[0]).toMatchObject({ tenantId: owner.shop, deletedBy: "Super Admin" });

  expect((await call(`POST ${bin}/restore`)).success).toBe(true);
  expect((await signIn("9826055510", "secret1")).tenant.id).toBe(owner.shop);
  expect(await menu()).toBe(200);

  await call(`POST /trial-leads/${owner.shop}/soft-delete`);
  // While the first shop lies in the bin, a new one takes its owner's number. Restoring would then
  // give two owners one login, so it is refused with a message that names the number.
  const again = await openShop(server, { phone: "9826055510" });
  expect((await call(`POST ${bin}/restore`)).message).toContain("+919826055510");
  const hold = { tenantId: owner.shop, targetDomain: "BILLS", recordId: "b1", reason: "Court", appliedBy: "x" };
  // An active legal hold blocks the erasure even for a shop in the bin; the same request succeeds
  // once the hold is released.
  await db.insert(legalHold).values({ ...hold, appliedAt: new Date(), status: "ACTIVE" });
  expect((await call(`DELETE ${bin}/permanent`)).error).toBe("PERMANENT_DELETE_FAILED");
  // Has no condition and so releases every hold in the table; narrow it if another test comes to
  // need one.
  await db.update(legalHold).set({ status: "RELEASED" });
  expect((await call(`DELETE ${bin}/permanent`)).success).toBe(true);
  expect(await menu()).toBe(404);
  expect(await db.$count(tenantMember, eq(tenantMember.tenantId, owner.shop))).toBe(0);
  // The owner's account goes with the shop, but the waiter's must stay because another shop still
  // employs him, which the next sign-in proves.
  expect(await db.$count(user, eq(user.id, owner.userId))).toBe(0);
  expect((await signIn("9826055511", "9911")).tenant.id).toBe(elsewhere.shop);
  expect(again.shop).not.toBe(owner.shop);
});

test("a notice reaches every shop that is meant, also after one that fails", async () => {
  const trade = { businessCategory: "Hardware / Sanitary" };
  // The address that fails stands between two good ones, so a good one follows it whether the
  // shops are taken from the first or from the last.
  for (const email of ["nail@example.in", "broken address@example.in", "bolt@example.in"]) {
    const shop = await openShop(server, trade);
    // Without an address of the shop itself, the notice has to fall back on the owner's.
    await db.update(tenant).set({ email: null }).where(eq(tenant.id, shop.shop));
    await db.update(user).set({ email }).where(eq(user.id, shop.userId));
  }
  const notice = { targetCategory: "Hardware / Sanitary", channel: "EMAIL", subject: "GST < 5%", message: "New rates" };
  const sent = await call("POST /crm/messages", notice);
  // Counts the notices that were accepted, the one with the broken address included; sending
  // happens separately in `sendWaitingNotices`.
  expect(sent).toMatchObject({ success: true, sentCount: 3 });
  await sendWaitingNotices();
  // The answer was lost, and the operator presses again.
  const mails = mail.messages.length;
  // The identical request gets the counts of the first one, and the mailbox must not grow after
  // another round of sending.
  expect(await call("POST /crm/messages", notice)).toMatchObject({ sentCount: 3, emailsSent: 3 });
  await sendWaitingNotices();
  expect(mail.messages).toHaveLength(mails);
  vi.stubEnv("SMTP_USER", "");
  expect((await call("POST /crm/messages", { ...notice, targetCategory: "ALL" })).note).toContain("no mail set up");
  vi.stubEnv("SMTP_USER", "shop@quenvo.test");
  const { messages } = await call("GET /crm/messages");
  const states = messages.map(({ recipientEmail, deliveryStatus }: Row) => [recipientEmail, deliveryStatus]);
  // Keyed by address, so the order of the list does not matter; the broken address is left out of
  // the comparison.
  expect(Object.fromEntries(states)).toMatchObject({ "nail@example.in": "SENT", "bolt@example.in": "SENT" });
  // The "<" of the subject has to arrive escaped, or a mail program would read it as the start of
  // a tag.
  expect(mail.messages.at(-1)!.content).toContain("GST &lt; 5%");

  // After trimming, a single letter is left, which is still refused as empty.
  expect((await call("POST /crm/messages", { ...notice, message: " a " })).message).toBe("Message cannot be empty.");
  // For WhatsApp the answer carries a link to open instead of a sent mail. In it "098260-55510"
  // loses its 0 and dash and gains the country code: 919826055510.
  const single = { recipientPhone: "098260-55510", channel: "WHATSAPP", message: "Namaste" };
  expect(await call("POST /crm/messages", single)).toMatchObject({
    sentCount: 1,
    emailsSent: 0,
    waUrl: expect.stringMatching(/^https:\/\/wa\.me\/919826055510\?text=/),
  });
  expect(await call("POST /crm/messages", { ...notice, targetCategory: "Nobody" })).toMatchObject({
    sentCount: 0,
    waUrl: null,
  });
});

test("notices that wait when the database goes away are sent once it is back, none of them twice", async () => {
  const trade = { businessCategory: "Salon" };
  for (let shop = 0; shop < 3; shop++) await openShop(server, trade);
  // One text serves twice: as it stands it drops the constraint, and with "drop" replaced by "add"
  // it creates it.
  const constraint = "direct_customer_message drop constraint away";
  // While this check exists no row can become SENT, which stands in for a database that fails
  // during sending. "not valid" makes Postgres skip the rows already there; without it the SENT
  // rows of the test before would make the statement itself fail.
  await db.execute(`alter table ${constraint.replace("drop", "add")} check (delivery_status <> 'SENT') not valid`);
  const { SMTP_USER } = process.env;
  vi.stubEnv("SMTP_USER", "");
  expect(keepSendingNotices(), "a server without mail leaves them to the others").toBeUndefined();
  vi.stubEnv("SMTP_USER", SMTP_USER);
  // Must come before `keepSendingNotices`, so that its interval is the fake one. Only intervals
  // are faked, as the database and mail connections need their real timeouts.
  vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
  const stop = keepSendingNotices()!;
  const mails = mail.messages.length;
  const notice = { targetCategory: "Salon", channel: "EMAIL", subject: "Tonight", message: "Closed at 12" };
  expect((await call("POST /crm/messages", notice)).emailsWaiting).toBe(3);

  await db.execute(`alter table ${constraint}`);
  // Moves the fake clock by a minute to set off the next round, now that the constraint is gone.
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  // The round goes on after the clock has moved, so the states are asked for again until they fit.
  await eventually(async () => {
    const sent = (await call("GET /crm/messages")).messages.filter(({ subject }: Row) => subject === "Tonight");
    expect(sent.map(({ deliveryStatus }: Row) => deliveryStatus)).toEqual(["SENT", "SENT", "SENT"]);
  });
  // Exactly three more mails: a failure to store SENT must not lead to a second mail.
  expect(mail.messages).toHaveLength(mails + 3);
  await stop();
});

test("feedback is filed under the sender's own shop, and the operator's answer reaches it", async () => {
  const owner = await openShop(server, { shopName: "Asha Store" });
  const other = await openShop(server);
  const send = (body: object, caller = {}) => server.call("POST /api/feedback", body, caller);
  // Trimmed, the message has three characters, and five are needed.
  expect((await send({ message: " abc " })).status).toBe(400);
  // Names a shop that the sender does not belong to and a priority that does not exist; the answer
  // must show his own shop and NORMAL instead.
  const form = { message: "The printer stops", tenantId: other.shop, requestType: "complaint", priority: "now" };
  const { request } = (await send({ ...form, screenshotDataUrl: "https://x" }, owner)).body;
  expect(request).toMatchObject({
    tenantId: owner.shop,
    shopName: "Asha Store",
    requestType: "COMPLAINT",
    priority: "NORMAL",
    screenshotDataUrl: null,
  });
  // Without a session there is no shop to file it under, whatever name the form gives.
  expect((await send({ message: "From outside", shopName: "Someone" })).body.request.tenantId).toBeNull();

  expect((await call("GET /feedback?type=COMPLAINT&q=PRINTER")).requests).toHaveLength(1);
  await call(`PATCH /feedback/${request.id}`, { status: "resolved", adminReply: "Update 1.0.6 mends it" });
  // An unknown status changes nothing, and a missing reply does not clear the earlier one.
  await call(`PATCH /feedback/${request.id}`, { status: "nonsense" });
  const own = await server.call("GET /api/feedback/my", undefined, owner);
  expect(own.body.requests).toMatchObject([{ status: "RESOLVED", adminReply: "Update 1.0.6 mends it" }]);
  expect((await server.call("GET /api/feedback/my")).body.requests).toEqual([]);
  expect((await call("PATCH /feedback/none", {})).error).toBe("NOT_FOUND");
});

test("two hundred screenshots stay a short list, and a program that sends them is stopped", async () => {
  // The prefix has 22 characters, so the whole has 599,022 and stays under the 600,000 at which
  // pictures are cut. The last check compares it in full and would fail on a longer one.
  const screenshotDataUrl = `data:image/png;base64,${"A".repeat(599_000)}`;
  const from = (address: string) => ({ headers: { "x-forwarded-for": address } });
  const statuses: number[] = [];
  // One more than the limit: 40 are accepted and the 41st gets 429.
  for (let sent = 0; sent < 41; sent++) {
    const form = { message: `Look at this ${sent}`, shopName: "Flood", screenshotDataUrl };
    statuses.push((await server.call("POST /api/feedback", form, from("203.0.113.5"))).status);
  }
  expect([statuses.filter((status) => status === 201).length, statuses.at(-1)]).toEqual([40, 429]);
  // A different address is still let in, so the limit is counted by sender and not for all
  // together.
  expect((await server.call("POST /api/feedback", { message: "From elsewhere" }, from("203.0.113.6"))).status).toBe(
    201,
  );

  const { requests } = await call("GET /feedback?q=flood");
  expect(requests).toHaveLength(40);
  // Six pictures of 599,022 characters make 3,594,132, and a seventh would pass the 4,000,000 that
  // one answer may carry; the rest is left for the text of forty rows.
  expect(JSON.stringify(requests).length).toBeLessThan(5_000_000);
  // Being last of forty, it lies far beyond those six: the list only says that a picture exists,
  // and asking by id brings it.
  const oldest = requests.at(-1);
  expect(oldest).toMatchObject({ screenshotDataUrl: null, hasScreenshot: true });
  expect((await call(`GET /feedback?id=${oldest.id}`)).requests).toMatchObject([{ screenshotDataUrl }]);
});

test("enquiries come from the website and from signed adverts, and a repeated one keeps what is known", async () => {
  const enquire = (body: object) => server.call("POST /api/public/leads", body);
  expect((await enquire({ name: "Ravi", phone: " " })).body.message).toBe("Name and Mobile Number are required.");
  // Uses the other accepted name for the phone, gives no business name, and has notes that are too
  // long: the name fills in for the business and the notes are cut to 2,000.
  const lead = { name: "Ravi", mobile: "98260", utm_source: "Instagram", notes: "x".repeat(9_000) };
  const kept = (await enquire(lead)).body.lead;
  expect(kept).toMatchObject({ businessName: "Ravi", sourceTag: "Meta Ads", planRequested: "DEMO_BOOKING" });
  expect(kept.notes).toHaveLength(2_000);

  // Signs the exact text that is sent. The body is therefore passed on as a string, since the
  // signature covers its bytes and not its meaning.
  const deliver = async (value: object, secret = "meta's secret") => {
    const body = JSON.stringify({ entry: [{ changes: [{ value }] }] });
    const signature = `sha256=${createHmac("sha256", secret).update(body).digest("hex")}`;
    const headers = { "x-hub-signature-256": signature };
    return (await server.call("POST /api/webhooks/meta-leads", body, { headers })).body;
  };
  const answers = [
    { name: "full_name", values: ["Asha Verma"] },
    { name: "phone_number", values: ["9876500000"] },
    { name: "city", values: [] },
  ];
  expect((await deliver({}, "guessed")).error).toBe("INVALID_META_SIGNATURE");
  const [stored] = (await deliver({ leadgen_id: 77, ad_id: "a1", field_data: answers })).leads;
  expect(stored).toMatchObject({ ownerName: "Asha Verma", phone: "9876500000", utmMedium: "paid_social" });
  await call(`PATCH /crm/leads/${stored.id}`, { status: "converted", notes: "" });
  // The same enquiry arrives again with nothing but its id; name, phone and the operator's status
  // must survive.
  await deliver({ leadgen_id: 77 });
  const { leads, summary } = await call("GET /crm/leads?q=asha");
  expect(leads).toMatchObject([{ ownerName: "Asha Verma", phone: "9876500000", status: "CONVERTED", notes: null }]);
  // The summary covers only what the search found: the first enquiry, by Ravi, is not in the
  // total.
  expect(summary).toEqual({ total: 1, metaAds: 1, website: 0, fresh: 0, converted: 1 });

  const shake = (token: string) =>
    server.call(`GET /api/webhooks/meta-leads?hub.mode=subscribe&hub.verify_token=${token}&hub.challenge=42`);
  // The challenge has to come back as bare text, not wrapped in JSON.
  expect(await shake("agreed")).toEqual({ status: 200, body: "42" });
  expect((await shake("guessed")).status).toBe(403);
});
