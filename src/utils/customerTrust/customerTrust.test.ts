/*
 * Runs the trust, consent, deletion and audit engines together as callers use them, over the state
 * they hold in memory. Before each test every engine hands out a function that puts its state
 * back, and these run afterwards, so tests may change the seeds freely. The first tests take
 * addresses, preferences, exports, tickets and figures one at a time. The last ones fill every
 * room with one customer's records and have her forgotten by two routes, then check that a request
 * and its deletion end alike whichever desk closes them.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { customerEngine } from "../customerEngine/index.ts";
import { safeStorage } from "../safeStorage.ts";
import {
  ConsentEngine,
  DataDeletionEngine,
  deletionNeeds,
  LegalAuditLogger,
  sampleCustomer,
  CustomerTrustEngine as trust,
} from "./index.ts";

/**
 * Asha owns the records in these tests, and Ravi is the other customer who must be refused.
 */
const asha = { id: "cust_asha", name: "Asha", role: "CUSTOMER" };
const ravi = { id: "cust_ravi", name: "Ravi", role: "CUSTOMER" };
/**
 * Staff answers tickets and privacy requests; the admin below reviews and carries out deletions.
 */
const staff = { id: "agent_1", name: "Nikhil", role: "SUPPORT_AGENT" };
const admin = { id: "admin_1", name: "Meera", role: "SUPER_ADMIN" };
const email = "asha@customer.example";
/**
 * The phone number does more than fill the form: it is what later links Asha to her entry in a
 * shop's own customer list.
 */
const home = {
  contactName: "Asha",
  phone: "98111 00061",
  addressLine1: "Flat 12",
  city: "Delhi",
  state: "Delhi",
  postalCode: "110085",
  landmark: "Park",
};

/**
 * One function per engine, filled anew before each test.
 */
let putBack: (() => void)[] = [];
beforeEach(() => {
  putBack = [trust, ConsentEngine, DataDeletionEngine, LegalAuditLogger].map((engine) => engine.keepState());
});
// The clock needs resetting as well, since one test moves it on by 90 minutes and the engines
// stamp their records by it.
afterEach(() => {
  for (const restore of putBack) restore();
  setClock();
  safeStorage.clear();
});

test("whoever has addresses has one default, through every change, and a correction cannot blank a street", () => {
  const defaults = () => trust.getAddresses(asha.id).filter(({ isDefault }) => isDefault);
  // Asks for no default and gets it all the same, being the first address.
  const first = trust.addAddress(asha.id, { ...home, isDefault: false }, asha);
  const second = trust.addAddress(asha.id, home, asha);
  // Compares whole addresses, so it also shows that adding the second left the first as it was
  // returned.
  expect(defaults()).toEqual([first]);

  // Three rules in one call: the phone is trimmed, the landmark that was not mentioned stays, and
  // isDefault: false is ignored because a default cannot simply be dropped.
  const corrected = trust.updateAddress(asha.id, first.id, { phone: " 98111 00062 ", isDefault: false }, asha);
  expect(corrected).toMatchObject({ phone: "98111 00062", landmark: "Park", isDefault: true });
  expect(() => trust.updateAddress(asha.id, first.id, { addressLine1: " " }, asha)).toThrow(
    "Address line 1, city, state, and postal code are mandatory",
  );
  // The address does belong to Asha, so the lookup succeeds and it is the check of the actor that
  // refuses Ravi.
  expect(() => trust.updateAddress(asha.id, first.id, { city: "Agra" }, ravi)).toThrow(
    "UNAUTHORIZED_IDOR: Cannot update address for another customer",
  );
  trust.updateAddress(asha.id, second.id, { isDefault: true }, asha);
  expect(defaults().map(({ id }) => id)).toEqual([second.id]);
  // Deleting the default hands it to the oldest address left, here the first.
  trust.deleteAddress(asha.id, second.id, asha);
  expect(defaults().map(({ id }) => id)).toEqual([first.id]);
});

test("a request decides neither what is required nor what is missing", () => {
  const security = () =>
    trust.getNotificationPreferences(asha.id).preferences.find(({ category }) => category === "ACCOUNT_SECURITY");
  const { preferences } = trust.getNotificationPreferences(asha.id);
  const others = preferences.filter(({ category }) => category !== "ACCOUNT_SECURITY");
  // Sends a list without the security category; it must still be there afterwards with its e-mail
  // channel on.
  trust.updateNotificationPreferences(asha.id, others, asha);
  expect(security()?.channels.email).toBe(true);

  const silent = { email: false, whatsapp: false, sms: false, push: false };
  // Claims that nothing is required and turns every channel off. The refusal shows that the engine
  // goes by its own notion of what is required, not by the flag sent along.
  const muted = preferences.map((known) => ({ ...known, isRequired: false, channels: silent }));
  expect(() => trust.updateNotificationPreferences(asha.id, muted, asha)).toThrow(
    "Category Order Updates & Tracking is required for security and service operation and cannot be muted completely.",
  );
  expect(security()?.channels.email).toBe(true);
});

test("only the sample customer has sample orders; others are told what is really kept", () => {
  trust.addAddress(asha.id, home, asha);
  const own = trust.generateCustomerDataExport(asha.id, email, "Asha", asha);
  expect(own.ordersSummary).toEqual({ totalOrders: 0, orders: [] });
  // Asha gave no phone number apart from her address, so the export takes that of the default
  // address.
  expect(own.profile.phone).toBe(home.phone);
  // Called with the id alone, which makes the customer herself the actor.
  expect(trust.exportCustomerData(sampleCustomer.id).ordersSummary.totalOrders).toBe(3);
  const ticket = trust.createSupportTicket(
    asha.id,
    "Asha",
    email,
    { category: "ORDER_ISSUE", subject: "Naan", description: "One was missing", orderId: undefined },
    asha,
  );
  // The ticket names no order, and no shop may be made up for it.
  expect(ticket.businessId).toBeUndefined();
});

test("a conversation goes back and forth, and notes stay with the desk", () => {
  const input = { category: "ORDER_ISSUE", subject: "Naan", description: "One was missing", orderId: undefined };
  const { ticketId } = trust.createSupportTicket(asha.id, "Asha", email, input, asha);
  const status = () => trust.getTicketById(ticketId, asha)?.status;
  trust.addTicketMessage(ticketId, "Sorry!", staff);
  expect(status()).toBe("WAITING_FOR_CUSTOMER");
  // The last argument marks a note for the desk. It must not count as an answer, so the status
  // stays as it was.
  trust.addTicketMessage(ticketId, "Refund ₹45?", staff, true);
  expect(status()).toBe("WAITING_FOR_CUSTOMER");
  trust.addTicketMessage(ticketId, "Please refund.", asha);
  expect(status()).toBe("IN_PROGRESS");
  expect(() => trust.adminUpdateTicket(ticketId, { status: "DONE" }, staff)).toThrow("Status must be one of");
  trust.adminUpdateTicket(ticketId, { status: "RESOLVED" }, staff);
  const reopened = trust.customerReopenTicket(ticketId, "No refund yet", asha);
  expect(reopened.messages.at(-1)?.message).toBe("Ticket reopened by customer: No refund yet");
  // Looks through the whole ticket as text, both as returned by the reopening and as listed for
  // the customer, so the note cannot slip out in any field.
  for (const seen of [reopened, trust.getTicketsForCustomer(asha.id)[0]]) {
    expect(JSON.stringify(seen)).not.toContain("₹45");
  }
  // The first reopening has already taken the ticket out of the resolved ones, so a second is
  // refused.
  expect(() => trust.customerReopenTicket(ticketId, "again", asha)).toThrow("Only resolved tickets");
  expect(() => trust.addTicketMessage(ticketId, "Hi", ravi)).toThrow("UNAUTHORIZED_IDOR");
});

test("figures are those of the seeds when nothing else happened, and the mean counts what was resolved", () => {
  // Exact counts of the seeded records: whoever adds or changes a seed has to adjust them.
  expect(trust.getAdminTrustMetrics()).toMatchObject({
    totalTickets: 1,
    openTickets: 1,
    resolvedTickets: 0,
    pendingPrivacyRequests: 0,
    activeGrievances: 1,
    totalCustomers: 1,
    averageResolutionHours: 0,
    marketingOptInCount: 1,
  });
  const hours = () => trust.getAdminTrustMetrics().averageResolutionHours;
  trust.adminUpdateTicket("tkt_seed_01", { status: "RESOLVED" }, staff);
  expect(hours()).toBeGreaterThan(0);
  // Reopening takes the ticket out of the mean again, which falls back to 0 with nothing resolved.
  trust.customerReopenTicket("tkt_seed_01", "Again", staff);
  expect(hours()).toBe(0);
  const input = { category: "ORDER_ISSUE", subject: "Naan", description: "Cold", orderId: undefined };
  const { ticketId, createdAt } = trust.createSupportTicket(asha.id, "Asha", email, input, asha);
  // 90 × 60,000 ms is an hour and a half after creation. The seeded ticket is open again, so this
  // one alone makes the mean of 1.5, and CLOSED counts as resolved too.
  setClock(Date.parse(createdAt) + 90 * 60_000);
  trust.adminUpdateTicket(ticketId, { status: "CLOSED" }, staff);
  expect(hours()).toBe(1.5);
});

/** Asha's records in every room; the storefront knows her by her address alone. */
function settle() {
  trust.addAddress(asha.id, home, asha);
  const { preferences } = trust.getNotificationPreferences(asha.id);
  const offersByMail = preferences.map((known) =>
    known.category === "PROMOTIONAL" ? { ...known, channels: { ...known.channels, email: true } } : known,
  );
  trust.updateNotificationPreferences(asha.id, offersByMail, asha);
  // Kept under her customer id, while the next consent has her e-mail address as userId.
  // Forgetting her must withdraw both.
  trust.updateMarketingConsent(asha.id, email, true, "ACCOUNT_SETTINGS", asha);
  ConsentEngine.recordExplicitConsent({ userId: email, consentType: "MARKETING", source: "CHECKOUT" });
  // Consent to the terms is no wish for offers and has to outlive the deletion.
  ConsentEngine.recordExplicitConsent({ userId: asha.id, consentType: "TERMS", source: "CHECKOUT" });
  const input = { category: "REFUND_DISPUTE", subject: "Naan", description: "One was missing", orderId: undefined };
  trust.createSupportTicket(asha.id, "Asha", email, input, asha, home.phone);
  trust.submitGrievance(asha.id, "Asha", email, { ...input, linkedSupportTicketId: undefined }, asha, home.phone);
}

/**
 * Naming shop_1 matters: offers are stopped only in the books of the shop that a request names.
 */
const askToBeForgotten = () => {
  const wish = { requestType: "ACCOUNT_DELETION", subject: "Bye", description: "Forget me", businessId: "shop_1" };
  return trust.submitDataRequest(asha.id, email, "Asha", wish, asha);
};

/**
 * Both ways must lead to the same result, so one test body runs with each.
 */
const waysToForget: readonly (readonly [string, () => void])[] = [
  [
    "a privacy request that staff completes",
    () => {
      const { requestId } = askToBeForgotten();
      trust.adminReviewDataRequest(requestId, "COMPLETED", "Done", "", staff);
    },
  ],
  [
    "a stranger's form that names only her address",
    () => {
      // No record is kept under usr_guest_1, so only the e-mail address can lead to Asha. Its
      // capitals make sure that case is ignored when addresses are compared.
      const wish = {
        userId: "usr_guest_1",
        customerEmail: "ASHA@customer.example",
        reason: "Forget me",
        businessId: "shop_1",
      };
      const { requestId } = DataDeletionEngine.submitDeletionRequest(wish);
      // Approval alone deletes nothing here; the next call carries it out.
      DataDeletionEngine.reviewDeletionRequest(requestId, "APPROVE", "", admin);
      DataDeletionEngine.processDataDeletion(requestId, admin);
    },
  ],
];

test.each(waysToForget)("what is deleted is gone, and what must stay is there, by %s", (_, forget) => {
  settle();
  const till = { id: "u1", name: "Till" };
  // The shop's entry has its own id and no e-mail address, so the number is the only link, and it
  // is written with +91, unlike the one Asha saved.
  const inShop = { name: "Asha", mobile: "+91 98111 00061" };
  customerEngine.createCustomer("shop_1", till, inShop);
  // One digit away from Asha's number; Ravi must keep his offers.
  customerEngine.createCustomer("shop_1", till, { name: "Ravi", mobile: "98111 00062" });
  const { isOnLegalHold } = deletionNeeds;
  // An undefined shop counts as shop_1 here, because deleteAddress asks about holds without naming
  // one.
  deletionNeeds.isOnLegalHold = (shop = "shop_1", person) => shop === "shop_1" && person === asha.id;
  const wasWith = trust.getAddresses(asha.id);
  try {
    // Ties Asha to shop_1 through a record of her own, as a real dispute would.
    trust.submitGrievance(
      asha.id,
      "Asha",
      email,
      { category: "REFUND_DISPUTE", subject: "x", description: "y", linkedSupportTicketId: undefined },
      asha,
      "",
      "shop_1",
    );
    expect(forget).toThrow("LEGAL_HOLD_ACTIVE");
    const [home] = trust.getAddresses(asha.id);
    expect(() => trust.deleteAddress(asha.id, home!.id, asha)).toThrow("LEGAL_HOLD_ACTIVE");
    // The refused attempts must have removed nothing, not even part of the addresses.
    expect(trust.getAddresses(asha.id)).toEqual(wasWith);
  } finally {
    // In a finally, so that the hold goes even when an expectation above fails.
    deletionNeeds.isOnLegalHold = isOnLegalHold;
  }

  forget();
  expect(trust.getAddresses(asha.id)).toEqual([]);
  expect(trust.getMarketingConsent(asha.id).optedIn).toBe(false);
  expect(ConsentEngine.verifyConsent(email, "MARKETING")).toBe(false);
  const offers = trust
    .getNotificationPreferences(asha.id)
    .preferences.find((known) => known.category === "PROMOTIONAL");
  // settle had turned this channel on; with her choices gone, the preset applies again.
  expect(offers?.channels.email).toBe(false);
  const tickets = JSON.stringify(trust.getAllSupportTickets().filter(({ customerId }) => customerId === asha.id));
  // The ticket itself stays under cust_asha. That id does not trip the search for "Asha", since
  // toContain minds capitals.
  for (const trace of ["Asha", email, home.phone]) expect(tickets).not.toContain(trace);

  const inList = customerEngine.getBusinessCustomers("shop_1").map(({ name, whatsappOptIn }) => [name, whatsappOptIn]);
  expect(Object.fromEntries(inList)).toEqual({ Asha: "OPTED_OUT", Ravi: "OPTED_IN" });

  expect(ConsentEngine.verifyConsent(asha.id, "TERMS")).toBe(true);
  // She has two grievances by now, one from settle and one from the hold, and the second in the
  // list still bears her name.
  expect(trust.getGrievancesForCustomer(asha.id)[1]?.customerName).toBe("Asha");
  // Nobody else was touched.
  expect(trust.getAddresses(sampleCustomer.id)).toHaveLength(2);
});

test.each(["COMPLETED", "REJECTED"] as const)("a wish that is %s at one desk waits at no other", (end) => {
  // Reads both records of one wish: the privacy request as the customer sees it, and the deletion
  // filed with it.
  const states = ({ requestId, deletionRequestId = "" }: ReturnType<typeof askToBeForgotten>) => [
    trust.getDataRequestById(asha.id, requestId, "CUSTOMER")?.status,
    DataDeletionEngine.getRequestById(deletionRequestId)?.status,
  ];
  const first = askToBeForgotten();
  trust.adminReviewDataRequest(first.requestId, end, "", "", staff);
  expect(states(first)).toEqual([end, end]);

  // The other direction: the deletion is closed at its own desk, and the privacy request has to
  // follow.
  const second = askToBeForgotten();
  const id = second.deletionRequestId!;
  // A rejection ends the wish at once, whereas an approval still needs processing before it counts
  // as completed.
  DataDeletionEngine.reviewDeletionRequest(id, end === "REJECTED" ? "REJECT" : "APPROVE", "", admin);
  if (end === "COMPLETED") DataDeletionEngine.processDataDeletion(id, admin);
  expect(states(second)).toEqual([end, end]);
});
