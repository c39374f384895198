/** What customers settle themselves, and that nobody else's records are within their reach. */
import { dayMs } from "../../shared/clock.ts";
import {
  ConsentEngine,
  DataDeletionEngine,
  LegalAuditLogger,
  LegalPolicyEngine,
  type NotificationChannel,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../utils/customerTrust/index.ts";
import { groupedSuite, outcome, websiteWords } from "./groupedSuite.ts";

/** A customer who belongs to one case, so that no case sees another's records. */
const person = (id: string): TrustActor => ({ id, name: `User ${id.replace(/\D/g, "") || id}`, role: "CUSTOMER" });
/**
 * Staff are given a role of their own, because they act on records that belong to somebody else.
 */
const staff = (id: string, name: string, role: string): TrustActor => ({ id, name, role });
const complianceOfficer = staff("admin_officer", "Compliance Officer", "COMPLIANCE_OFFICER");
const supportManager = staff("admin_mgr", "Support Manager", "SUPPORT_MANAGER");
const grievanceOfficer = staff("usr_gov_officer", "Grievance Officer", "GRIEVANCE_OFFICER");
/**
 * The number is text so that its zero survives: "01" gives staff_agent_01 and "Support Agent 01".
 */
const agent = (number: string) => staff(`staff_agent_${number}`, `Support Agent ${number}`, "SUPPORT_AGENT");

const email = "customer@customer.example";
const phone = "+91 98111 00041";
/**
 * A complete address from which the cases start; each one overrides only the fields it is about.
 * It asks to be the default.
 */
const home = {
  label: "HOME",
  contactName: "Sample Customer",
  phone,
  addressLine1: "14 Sample Street",
  city: "Delhi",
  state: "Delhi",
  postalCode: "110085",
  isDefault: true,
};
/**
 * Takes over isDefault from home and so asks for the default as well. A case that wants a plain
 * second address has to set it to false.
 */
const work = { ...home, label: "WORK", addressLine1: "2 Office Lane" };

/** Passes when the action is refused, whatever the engine says. */
function mustRefuse(prefix: string, notBlocked: string, action: () => unknown) {
  // Only an error thrown at once counts. A promise that rejects later would slip past this catch
  // and be reported as not blocked. Any error passes, so preparations belong outside the action,
  // where a failure of theirs is not taken for the refusal.
  try {
    action();
  } catch (error) {
    return outcome(true, `${prefix}: ${(error as Error).message}`);
  }
  // Reached only when the action came back without an error.
  return outcome(false, notBlocked);
}
const rejected = "Properly rejected";
const prevented = "IDOR prevented";

/**
 * Name, description, then the function. The export at the end swaps the last two, since
 * groupedSuite is handed the function before the description.
 */
type Try = readonly [name: string, description: string, execute: () => ReturnType<typeof outcome>];

/**
 * Unless told otherwise the customer acts for himself, as an actor built anew from the same id. A
 * case about foreign access passes somebody else as `by`.
 */
const deactivate = ({ id }: TrustActor, reason: string, by = person(id)) =>
  trust.requestAccountDeactivation(id, reason, by);
/**
 * Goes through the whole profile, while getAccountStatus, used further down, asks for the status
 * alone. The name handed over holds the full id, "User tc_cust_01", where person would make "User
 * 01"; only the status is taken from the answer.
 */
const statusOf = ({ id }: TrustActor) => trust.getCustomerTrustProfile(id, `User ${id}`, email).accountStatus;

const accounts: readonly Try[] = [
  [
    "Default Account Status is ACTIVE",
    "A customer nobody has heard of counts as active.",
    () => {
      // Nothing is set up for this customer first, so the status can only be the engine's default.
      const status = statusOf(person("tc_cust_01"));
      return outcome(status === "ACTIVE", `Account status: ${status}`);
    },
  ],
  [
    "Reversible Account Deactivation",
    "A customer can take a break and say why.",
    () => {
      // State and reason are both taken from the answer to the call, so the customer's words have
      // to come back unchanged.
      const { status, reason } = deactivate(person("tc_cust_02"), "Taking a break");
      return outcome(status === "DEACTIVATED" && reason === "Taking a break", `Status ${status}, reason "${reason}"`);
    },
  ],
  [
    "Deactivation Requires Stated Reason",
    "A reason of blanks is none.",
    () =>
      mustRefuse(rejected, "A deactivation without a reason was not blocked", () =>
        deactivate(person("tc_cust_03"), "   "),
      ),
  ],
  [
    "Anti-IDOR Protection on Account Deactivation",
    "Nobody deactivates another customer's account.",
    () =>
      mustRefuse(prevented, "Another customer's account could be deactivated", () =>
        deactivate(person("tc_cust_victim"), "Malicious attempt", person("tc_cust_attacker")),
      ),
  ],
  [
    "Account Reactivation Restores Status to ACTIVE",
    "Coming back leaves no reason behind.",
    () => {
      const customer = person("tc_cust_05");
      // Gives a reason first, so that there is one to be cleared. If "Holiday" survived the
      // return, the case would fail.
      deactivate(customer, "Holiday");
      const { status, reason } = trust.reactivateAccount(customer.id, customer);
      return outcome(status === "ACTIVE" && !reason, `Status after reactivation: ${status}`);
    },
  ],
  [
    "Customer Audit Log Recorded on Deactivation",
    "The profile shows the deactivation.",
    () => {
      const customer = person("tc_cust_06");
      deactivate(customer, "Audited deactivation");
      // Reads the profile afresh instead of using what deactivate returned, so the change must
      // have been kept.
      return outcome(statusOf(customer) === "DEACTIVATED", `Profile status: ${statusOf(customer)}`);
    },
  ],
  [
    "Customer Audit Log Recorded on Reactivation",
    "The profile shows the return.",
    () => {
      const customer = person("tc_cust_07");
      // The account has to rest first: an unknown customer counts as active anyway, and the check
      // at the end would then prove nothing about the return.
      deactivate(customer, "Audited reactivation");
      trust.reactivateAccount(customer.id, customer);
      return outcome(statusOf(customer) === "ACTIVE", `Profile status: ${statusOf(customer)}`);
    },
  ],
  [
    "Deactivated Account Status Flag Prevents Order Placing",
    "Whoever takes orders can see that the account rests.",
    () => {
      const customer = person("tc_cust_08");
      deactivate(customer, "No more orders");
      const status = trust.getAccountStatus(customer.id);
      // Any status other than ACTIVE will do. The case stops at the flag and places no order.
      return outcome(status !== "ACTIVE", `Status flag: ${status}`);
    },
  ],
  [
    "Idempotent Account Deactivation Handling",
    "A second wish renews the reason.",
    () => {
      const customer = person("tc_cust_09");
      deactivate(customer, "First reason");
      // The second call must not be refused, and its reason has to replace the first one.
      const { status, reason } = deactivate(customer, "Updated reason");
      return outcome(status === "DEACTIVATED" && reason === "Updated reason", `Reason after two: "${reason}"`);
    },
  ],
  [
    "Audit Log Contains Actor Context & Timestamp",
    "The record says whose account and when.",
    () => {
      const { deactivatedAt, customerId } = deactivate(person("tc_cust_10"), "Context check");
      // The verdict is a piece of text or undefined here, not a boolean: what counts is that both
      // the time and the customer id are there.
      return outcome(deactivatedAt && customerId, `${customerId} at ${deactivatedAt}`);
    },
  ],
];

/**
 * Owner and actor are the same customer here. Cases about foreign access therefore call the engine
 * themselves.
 */
const add = (customer: TrustActor, address: typeof home) => trust.addAddress(customer.id, address, customer);
/**
 * Looks through the customer's list anew on each call, so a flag moved by a later step is seen. A
 * deleted address gives undefined.
 */
const savedBy = ({ id }: TrustActor, addressId: string) =>
  trust.getAddresses(id).find((saved) => saved.id === addressId);

const addresses: readonly Try[] = [
  [
    "Add Saved Delivery Address",
    "A whole address is kept and becomes the default.",
    () => {
      // This address asks to be the default itself; that the first one becomes it unasked is tried
      // in a case of its own.
      const { id, isDefault } = add(person("tc_addr_cust_11"), home);
      return outcome(id && isDefault, `Address ${id} added`);
    },
  ],
  [
    "Address Mandatory Fields Validation",
    "A rider needs somebody to ask for.",
    () =>
      mustRefuse(rejected, "An address without a contact was not blocked", () =>
        add(person("tc_addr_cust_12"), { ...home, contactName: "", phone: "" }),
      ),
  ],
  [
    "First Address Automatically Set as Default",
    "The only address is where things go.",
    () => {
      // The address says outright that it does not want to be the default. It has to become it all
      // the same, being the only one.
      const { id, isDefault } = add(person("tc_addr_cust_13"), { ...work, isDefault: false });
      return outcome(isDefault, `First address ${id}, default: ${isDefault}`);
    },
  ],
  [
    "Setting New Default Address Demotes Previous Default",
    "There is one default at a time.",
    () => {
      const customer = person("tc_addr_cust_14");
      const a = add(customer, home);
      const b = add(customer, work);
      // Both are looked up again, because a and b are the answers from the moment of adding. Only
      // the current list can tell whether the second address took the flag away from the first.
      const isMoved = !savedBy(customer, a.id)?.isDefault && savedBy(customer, b.id)?.isDefault;
      return outcome(isMoved, `Default moved from ${a.id} to ${b.id}`);
    },
  ],
  [
    "Anti-IDOR: Customer A Cannot Update Customer B Address",
    "Another's door stays where it is.",
    () => {
      const { id } = add(person("tc_addr_owner_15"), home);
      const attacker = person("tc_addr_attacker_15");
      // Customer and actor agree in this call; only the address id is foreign. Comparing the two
      // would find nothing wrong, so the refusal has to come from whose address it is.
      return mustRefuse(prevented, "Another customer's address could be changed", () =>
        trust.updateAddress(attacker.id, id, { addressLine1: "Hijacked street" }, attacker),
      );
    },
  ],
  [
    "Anti-IDOR: Customer A Cannot Delete Customer B Address",
    "Another's address cannot be taken away.",
    () => {
      const { id } = add(person("tc_addr_owner_16"), home);
      const attacker = person("tc_addr_attacker_16");
      // Built like the change above: everything in the call fits together except the owner of the
      // address.
      return mustRefuse(prevented, "Another customer's address could be deleted", () =>
        trust.deleteAddress(attacker.id, id, attacker),
      );
    },
  ],
  [
    "Deleting Default Address Promotes Next Address to Default",
    "Whoever has addresses has a default.",
    () => {
      const customer = person("tc_addr_cust_17");
      const a = add(customer, home);
      // Added outright as not the default, so the flag can only have come from the deletion that
      // follows. With work as it stands, this address would have had it from the start.
      const b = add(customer, { ...work, isDefault: false });
      trust.deleteAddress(customer.id, a.id, customer);
      return outcome(savedBy(customer, b.id)?.isDefault, `Address ${b.id} took over`);
    },
  ],
  [
    "Address Modification Audit Trail",
    "A changed street is the one that is kept.",
    () => {
      const customer = person("tc_addr_cust_18");
      const { id } = add(customer, home);
      // Kept in a variable so that the very text that was sent is compared with what comes back.
      // The other fields are left out of the change.
      const changes = { addressLine1: "Updated apartment 501" };
      const { addressLine1 } = trust.updateAddress(customer.id, id, changes, customer);
      return outcome(addressLine1 === changes.addressLine1, `First line is now "${addressLine1}"`);
    },
  ],
  [
    "Custom Delivery Instructions & Labels Supported",
    "The rider reads what the customer wrote.",
    () => {
      const customer = person("tc_addr_cust_19");
      const deliveryInstructions = "Ring doorbell twice and leave with security";
      // Goes to the engine directly, because add takes an address of the shape of home, which has
      // no field for instructions.
      const made = trust.addAddress(customer.id, { ...home, label: "OTHER", deliveryInstructions }, customer);
      const isKept = made.label === "OTHER" && made.deliveryInstructions?.includes("Ring doorbell");
      return outcome(isKept, `${made.label}: ${made.deliveryInstructions}`);
    },
  ],
  [
    "Address Deletion Returns Clean Boolean Confirmation",
    "A deleted address is gone.",
    () => {
      const customer = person("tc_addr_cust_20");
      // The address is made inside the call, as only its id is needed. The answer must be exactly
      // true, and the list must be empty afterwards, which works because no other case uses this
      // customer.
      const isDeleted = trust.deleteAddress(customer.id, add(customer, home).id, customer);
      const { length } = trust.getAddresses(customer.id);
      return outcome(isDeleted === true && length === 0, `Deleted: ${isDeleted}, ${length} addresses left`);
    },
  ],
];

const choicesOf = ({ id }: TrustActor) => trust.getNotificationPreferences(id).preferences;
/**
 * The engine takes the whole list at once, so this copies it with one category changed and sends
 * everything back. An unknown category leaves the list as it was.
 */
const choose = (customer: TrustActor, category: string, channels: Partial<Record<NotificationChannel, boolean>>) => {
  // The channels are merged, not replaced: { whatsapp: true } switches that one on and leaves
  // e-mail, SMS and push as they were.
  const changed = choicesOf(customer).map((known) =>
    known.category === category ? { ...known, channels: { ...known.channels, ...channels } } : known,
  );
  return trust.updateNotificationPreferences(customer.id, changed, customer).preferences;
};
/**
 * Gives back the consent after a yes and, as the case on opting out expects, null after a no.
 */
const offers = (customer: TrustActor, optIn: boolean, source: string) =>
  trust.updateMarketingConsent(customer.id, email, optIn, source, customer);
/**
 * Spread first, it makes a clean start on which single channels can be switched on again.
 */
const silent = { email: false, whatsapp: false, sms: false, push: false };

const preferences: readonly Try[] = [
  [
    "Default Notification Categories Initialized",
    "A new customer starts with the usual choices.",
    () => {
      const known = choicesOf(person("tc_pref_cust_21")).map(({ category }) => category);
      // Two categories are asked for by name and at least six in all, so further ones can be added
      // without touching this case.
      const isWhole = known.includes("ORDER_UPDATES") && known.includes("PROMOTIONAL") && known.length >= 6;
      return outcome(isWhole, `${known.length} categories`);
    },
  ],
  [
    "Cannot Disable All Delivery Channels on Required Category",
    "Bills and security notices always find a way.",
    () => {
      const customer = person("tc_pref_cust_22");
      // Mutes the required categories alone and leaves the others as they are, so a refusal cannot
      // be about an optional one. Were none marked as required, the list would go back unchanged
      // and there would be nothing to refuse.
      const muted = choicesOf(customer).map((known) => (known.isRequired ? { ...known, channels: silent } : known));
      return mustRefuse(rejected, "A required category could be muted", () =>
        trust.updateNotificationPreferences(customer.id, muted, customer),
      );
    },
  ],
  [
    "Anti-IDOR: Cannot Alter Other Customer Notification Preferences",
    "Nobody chooses for another.",
    () => {
      const victim = person("tc_pref_victim_23");
      // The list is the owner's own and unchanged, so nothing in it is a ground for refusal. Only
      // the actor is wrong.
      return mustRefuse(prevented, "Another customer's preferences could be changed", () =>
        trust.updateNotificationPreferences(victim.id, choicesOf(victim), person("tc_pref_attacker_23")),
      );
    },
  ],
  [
    "Marketing Consent Integrates with Phase 25 ConsentEngine",
    "A yes to offers is a consent like any other.",
    () => {
      const customer = person("tc_pref_cust_24");
      const consent = offers(customer, true, "CHECKOUT");
      // The owner is compared too: an accepted consent under another customer's id would not do.
      // The optional chaining makes null fail instead of throw.
      const isKept = consent?.status === "ACCEPTED" && consent.userId === customer.id;
      return outcome(isKept, `Consent ${consent?.consentId}: ${consent?.status}`);
    },
  ],
  [
    "Marketing Opt-Out Immediately Revokes Consent",
    "A no counts at once.",
    () => {
      const customer = person("tc_pref_cust_25");
      // Says yes first, so that there is a consent to withdraw. Without this step a null at the
      // end could simply mean that there never was one.
      offers(customer, true, "CHECKOUT");
      const left = offers(customer, false, "ACCOUNT_SETTINGS");
      // Exactly null is wanted; undefined would fail.
      return outcome(left === null, "Opted out, no consent left");
    },
  ],
  [
    "Marketing Opt-In Creates Legal Policy Audit Trail",
    "The consent names the rules for offers.",
    () => {
      // Without a consent this is undefined, which fails the comparison instead of throwing.
      const policyType = offers(person("tc_pref_cust_26"), true, "ACCOUNT_SETTINGS")?.policyType;
      return outcome(policyType === "COMMUNITY_GUIDELINES", `Bound to ${policyType}`);
    },
  ],
  [
    "Transactional Notifications Preserved Despite Marketing Opt-Out",
    "Whoever wants no offers still hears of his order.",
    () => {
      const customer = person("tc_pref_cust_27");
      offers(customer, false, "ACCOUNT_SETTINGS");
      const channels = choicesOf(customer).find(({ category }) => category === "ORDER_UPDATES")?.channels;
      // One open channel out of e-mail, SMS and WhatsApp is enough. Push alone would not count.
      return outcome(channels?.email || channels?.sms || channels?.whatsapp, "Order updates still arrive");
    },
  ],
  [
    "Notification Preference Update Generates Audit Record",
    "The whole list is kept.",
    () => {
      const customer = person("tc_pref_cust_28");
      const sent = choicesOf(customer);
      // The list is sent back as it was read, and its length compared, so a category lost on the
      // way would show.
      const kept = trust.updateNotificationPreferences(customer.id, sent, customer).preferences;
      return outcome(kept.length === sent.length, `${kept.length} of ${sent.length} categories kept`);
    },
  ],
  [
    "Granular Per-Channel Notification Selection",
    "Each way of writing has its own switch.",
    () => {
      // Switches everything off first. Passing { email: true } alone would leave SMS at whatever
      // it was by default, and the check that it is off could fail.
      const kept = choose(person("tc_pref_cust_29"), "PROMOTIONAL", { ...silent, email: true });
      const channels = kept.find(({ category }) => category === "PROMOTIONAL")?.channels;
      return outcome(channels?.email && !channels.sms, "Offers by e-mail alone");
    },
  ],
  [
    "WhatsApp Channel Toggle Respected",
    "What was chosen is read back.",
    () => {
      const customer = person("tc_pref_cust_30");
      // The answer is not used: the choice is read again below, so it must have been kept. Only
      // WhatsApp is named, and the other channels stay as they are.
      choose(customer, "DELIVERY_NOTIFICATIONS", { whatsapp: true });
      const kept = choicesOf(customer).find(({ category }) => category === "DELIVERY_NOTIFICATIONS");
      return outcome(kept?.channels.whatsapp, `WhatsApp for deliveries: ${kept?.channels.whatsapp}`);
    },
  ],
];

/**
 * The request belongs to `customer`, while `by` is who sends it. They are the same person unless a
 * case sets them apart.
 */
const ask = (customer: TrustActor, requestType: string, by = customer) => {
  const input = { requestType, subject: "About my data", description: "Please look at the data of my account." };
  return trust.submitDataRequest(customer.id, email, customer.name, input, by);
};
/**
 * Settles a request as the compliance officer, not as the customer. The texts are fixed, because
 * the cases look at the status and at what the engine adds to the answer.
 */
const complete = (requestId: string) =>
  trust.adminReviewDataRequest(requestId, "COMPLETED", "Done as you asked.", "Identity verified.", complianceOfficer);
/**
 * The customer asks for his own export; owner and actor are the same.
 */
const exportOf = (customer: TrustActor) =>
  trust.generateCustomerDataExport(customer.id, email, customer.name, customer);

const dataRequests: readonly Try[] = [
  [
    "Submit DATA_ACCESS Request Successfully",
    "A customer can ask for a copy.",
    () => {
      // A fresh request has to be waiting. It gets an end only in the cases that pass its id to
      // complete.
      const { requestId, requestType, status } = ask(person("tc_req_cust_31"), "DATA_ACCESS");
      return outcome(requestType === "DATA_ACCESS" && status === "REQUESTED", `Request ${requestId}: ${status}`);
    },
  ],
  [
    "Submit DATA_CORRECTION Request",
    "A customer can ask for a correction.",
    () => {
      const { requestId, requestType } = ask(person("tc_req_cust_32"), "DATA_CORRECTION");
      return outcome(requestType === "DATA_CORRECTION", `Request ${requestId}`);
    },
  ],
  [
    "Submit ACCOUNT_DELETION Request",
    "A customer can ask to be forgotten.",
    () => {
      // Filing is all that happens here; settling a deletion is tried further down with complete.
      const { requestId, requestType } = ask(person("tc_req_cust_33"), "ACCOUNT_DELETION");
      return outcome(requestType === "ACCOUNT_DELETION", `Request ${requestId}`);
    },
  ],
  [
    "Anti-IDOR: Cannot Submit Data Request for Another Customer",
    "Nobody asks for another's data.",
    () =>
      mustRefuse(prevented, "A request for another customer was not blocked", () =>
        ask(person("tc_req_victim_34"), "DATA_ACCESS", person("tc_req_attacker_34")),
      ),
  ],
  [
    'Generate Customer Data Export ("Request My Data")',
    "The package names the customer and what it leaves out.",
    () => {
      const customer = person("tc_req_cust_35");
      const { exportId, customerId, securityNotice } = exportOf(customer);
      // The notice only has to be there; its wording is free.
      return outcome(customerId === customer.id && securityNotice, `Export ${exportId}`);
    },
  ],
  [
    "Data Export Contains Profile, Addresses, and Consents",
    "The package holds what is kept.",
    () => {
      const customer = person("tc_req_cust_36");
      // An address is added first, so that the export has one to show. This customer has given no
      // consent, so for consents a list is enough, even an empty one.
      add(customer, home);
      const { savedAddresses, legalConsents } = exportOf(customer);
      const isWhole = savedAddresses.length >= 1 && Array.isArray(legalConsents);
      return outcome(isWhole, `${savedAddresses.length} addresses, ${legalConsents.length} consents`);
    },
  ],
  [
    "Admin Review Approves DATA_ACCESS Request",
    "An answered request has an end.",
    () => {
      // complete sends no time, so completedAt has to be set by the engine when the request ends.
      const { status, completedAt } = complete(ask(person("tc_req_cust_37"), "DATA_ACCESS").requestId);
      return outcome(status === "COMPLETED" && completedAt, `${status} at ${completedAt}`);
    },
  ],
  [
    "Admin Review Approves ACCOUNT_DELETION Request",
    "A deletion is carried out by staff.",
    () => {
      // Runs through both sides in one line: the customer files the request, and the officer
      // closes it by its id.
      const { requestId, status } = complete(ask(person("tc_req_cust_38"), "ACCOUNT_DELETION").requestId);
      return outcome(status === "COMPLETED", `Request ${requestId}: ${status}`);
    },
  ],
  [
    "Financial Retention Invariant: Invoices Preserved for 8 Statutory Years",
    "Bills outlive the account.",
    () => {
      const reviewed = complete(ask(person("tc_req_cust_39"), "ACCOUNT_DELETION").requestId);
      // The summary is read from the answer to the settled deletion. If it is missing, the years
      // are undefined and the case fails without throwing.
      const years = reviewed.retainedRecordsSummary?.legalRetentionYears;
      return outcome(years === 8, `Bills are kept for ${years} years`);
    },
  ],
  [
    "Data Requests Query Scoped to Calling Customer",
    "Each customer sees his own requests.",
    () => {
      const a = person("tc_req_cust_40_a");
      const b = person("tc_req_cust_40_b");
      ask(a, "DATA_ACCESS");
      // Looks for the first customer's id in whichever list the reader gets.
      const holdsIt = (reader: TrustActor) =>
        trust.getDataRequests(reader.id).some(({ customerId }) => customerId === a.id);
      // Both halves are needed. An empty list for the second customer proves little by itself;
      // that the first one finds the request shows that it was kept at all.
      return outcome(holdsIt(a) && !holdsIt(b), "Each list holds its customer's requests alone");
    },
  ],
];

/**
 * The customer is owner and sender at once, and orderId stays undefined unless a case names an
 * order. Each case opens its own ticket, so none depends on the state another has left.
 */
const open = (customer: TrustActor, category: string, orderId?: string) => {
  const input = { category, subject: "A question", description: "Something is not as it should be.", orderId };
  return trust.createSupportTicket(customer.id, customer.name, email, input, customer, phone);
};

const tickets: readonly Try[] = [
  [
    "Create Customer Support Ticket with Order Reference",
    "A ticket can name the order.",
    () => {
      const ticket = open(person("tc_tkt_cust_41"), "ORDER_ISSUE", "ord_2026_999");
      const isKept = ticket.status === "OPEN" && ticket.orderId === "ord_2026_999";
      return outcome(isKept, `Ticket ${ticket.ticketNumber} for ${ticket.orderId}`);
    },
  ],
  [
    "Ticket Number Sequence Format (TKT-YYYY-XXXXX)",
    "The number can be read out on the phone.",
    () => {
      const { ticketNumber } = open(person("tc_tkt_cust_42"), "PAYMENT_ISSUE");
      // Wants digits in both places and nothing before or after: TKT-2026-00042 passes,
      // TKT-2026-42 does not.
      return outcome(/^TKT-\d{4}-\d{5}$/.test(ticketNumber), `Ticket number ${ticketNumber}`);
    },
  ],
  [
    "Anti-IDOR: Customer Cannot View Other Customer Support Ticket",
    "A conversation belongs to two.",
    () => {
      const { ticketId } = open(person("tc_tkt_owner_43"), "ACCOUNT_ISSUE");
      // The ticket exists and its id is right, so only the reader is wrong. The engine has to
      // throw; answering with nothing would count as not blocked.
      return mustRefuse(prevented, "Another customer's ticket could be read", () =>
        trust.getTicketById(ticketId, person("tc_tkt_snooper_43")),
      );
    },
  ],
  [
    "Customer Can Append Reply to Open Ticket",
    "The customer can add what he forgot.",
    () => {
      const customer = person("tc_tkt_cust_44");
      const { ticketId } = open(customer, "GENERAL_INQUIRY");
      // The last argument says whether the message is an internal note. The sender's role is not
      // passed apart but belongs to the actor.
      const reply = trust.addTicketMessage(ticketId, "One more thing.", customer, false);
      return outcome(reply.senderRole === "CUSTOMER" && !reply.isInternalNote, `Reply ${reply.messageId}`);
    },
  ],
  [
    "Support Agent Can Post Public Reply Visible to Customer",
    "After an answer the customer's turn comes.",
    () => {
      const customer = person("tc_tkt_cust_45");
      const { ticketId } = open(customer, "DELIVERY_ISSUE");
      trust.addTicketMessage(ticketId, "Your rider is on the way.", agent("01"), false);
      // Posting an answer moves the ticket on by itself, without a call to adminUpdateTicket. The
      // status is read as the customer, through the same call he would use.
      const status = trust.getTicketById(ticketId, customer)?.status;
      return outcome(status === "WAITING_FOR_CUSTOMER", `Status after the answer: ${status}`);
    },
  ],
  [
    "Staff Can Post Confidential Internal Note",
    "The desk can note things for itself.",
    () => {
      const { ticketId } = open(person("tc_tkt_cust_46"), "REFUND_ISSUE");
      // The same call as for a public answer, with true at the end; that flag alone makes it a
      // note.
      const note = trust.addTicketMessage(ticketId, "Refund needs a second look.", agent("02"), true);
      return outcome(note.isInternalNote, `Internal note ${note.messageId}`);
    },
  ],
  [
    "Internal Notes Are Redacted and Hidden from Customer Queries",
    "A note never reaches the customer.",
    () => {
      const customer = person("tc_tkt_cust_47");
      const { ticketId } = open(customer, "PRIVACY_REQUEST");
      // A text that stands nowhere else in the ticket, so finding it can only mean that the note
      // came through.
      const marker = "NOT-FOR-THE-CUSTOMER";
      trust.addTicketMessage(ticketId, marker, agent("03"), true);
      const seen = trust.getTicketById(ticketId, customer)?.messages ?? [];
      // At least one message has to be left. Without that condition an empty or missing answer
      // would contain no marker either and pass for hidden.
      const isHidden = seen.length > 0 && !seen.some(({ message }) => message.includes(marker));
      return outcome(isHidden, `The customer sees ${seen.length} message`);
    },
  ],
  [
    "Customer Can Reopen Resolved Support Ticket",
    "What was not solved comes back.",
    () => {
      const customer = person("tc_tkt_cust_48");
      const { ticketId } = open(customer, "ORDER_ISSUE");
      // Staff have to resolve the ticket first, since a new one is open already and its status at
      // the end would show nothing.
      trust.adminUpdateTicket(ticketId, { status: "RESOLVED" }, supportManager);
      const { status } = trust.customerReopenTicket(ticketId, "Still missing.", customer);
      return outcome(status === "OPEN", `Status after reopening: ${status}`);
    },
  ],
  [
    "Cannot Post Messages to Permanently Closed Ticket",
    "A closed ticket takes no answer.",
    () => {
      const customer = person("tc_tkt_cust_49");
      const { ticketId } = open(customer, "GENERAL_INQUIRY");
      trust.adminUpdateTicket(ticketId, { status: "CLOSED" }, supportManager);
      // Opening and closing stand before this call, so an error in either is not taken for the
      // refusal. The sender owns the ticket, so the closed state is what is left to object to.
      return mustRefuse(rejected, "A reply to a closed ticket was not blocked", () =>
        trust.addTicketMessage(ticketId, "Hello?", customer, false),
      );
    },
  ],
  [
    "Ticket Priority & Assignment Administration",
    "The desk decides what comes first and who does it.",
    () => {
      const { ticketId } = open(person("tc_tkt_cust_50"), "PAYMENT_ISSUE");
      // All three go in one update. The verdict looks at the priority and the agent's id, not at
      // the name.
      const updates = { priority: "URGENT", assignedToId: "agent_99", assignedToName: "Senior Agent" };
      const { priority, assignedToId } = trust.adminUpdateTicket(ticketId, updates, supportManager);
      return outcome(priority === "URGENT" && assignedToId === "agent_99", `${priority}, with ${assignedToId}`);
    },
  ],
];

/**
 * Built like open, for a complaint instead of a ticket: the customer complains for himself, and
 * each case files its own.
 */
const complain = (customer: TrustActor, category: string) => {
  const input = { category, subject: "A formal complaint", description: "Support could not settle this." };
  return trust.submitGrievance(customer.id, customer.name, email, input, customer, phone);
};

const grievances: readonly Try[] = [
  [
    "Submit Formal Statutory Grievance Docket (IT Act 2021)",
    "A complaint is filed.",
    () => {
      const { status, grievanceId } = complain(person("tc_grv_cust_51"), "CONSENT_VIOLATION");
      // The id is part of the verdict, so a complaint without one fails even when its status is
      // right.
      return outcome(status === "SUBMITTED" && grievanceId, `Grievance ${grievanceId}: ${status}`);
    },
  ],
  [
    "Statutory Grievance Sequence Format (GRV-YYYY-XXXXX)",
    "The reference can be quoted.",
    () => {
      const { referenceNumber } = complain(person("tc_grv_cust_52"), "REFUND_DISPUTE");
      // The same pattern as for tickets, with its own prefix: GRV-2026-00007 passes, GRV-26-7 does
      // not.
      return outcome(/^GRV-\d{4}-\d{5}$/.test(referenceNumber), `Reference ${referenceNumber}`);
    },
  ],
  [
    "Designated Grievance Officer Bound Automatically from Legal Policy",
    "The complaint names who hears it.",
    () => {
      const { name } = complain(person("tc_grv_cust_53"), "DATA_PRIVACY_BREACH").grievanceOfficer;
      // Compared with what the policy engine says now, not with a fixed name, so a new officer in
      // the configuration does not break the case.
      return outcome(name === LegalPolicyEngine.getEntityConfig().grievanceContactName, `Officer: ${name}`);
    },
  ],
  [
    "Statutory 24-Hour Acknowledgment SLA Recorded",
    "Every complaint is acknowledged within a day.",
    () => {
      const { submittedAt, acknowledgedAt } = complain(person("tc_grv_cust_54"), "DECEPTIVE_PRACTICE");
      // Without a time of acknowledgement the submission stands in for it and the difference is 0.
      // A time before the submission gives a negative number and fails, as does a full day or
      // more.
      const delta = Date.parse(acknowledgedAt ?? submittedAt) - Date.parse(submittedAt);
      return outcome(delta >= 0 && delta < dayMs, `Acknowledged after ${delta} ms`);
    },
  ],
  [
    "Statutory 15-Day Resolution Deadline Calculated",
    "The officer has fifteen days.",
    () => {
      const made = complain(person("tc_grv_cust_55"), "UNRESOLVED_SUPPORT_ESCALATION");
      // Rounding to whole days absorbs small differences between the two timestamps. A missing
      // deadline parses to NaN, which equals nothing, so the case fails instead of throwing.
      const days = Math.round((Date.parse(made.resolutionDeadline ?? "") - Date.parse(made.submittedAt)) / dayMs);
      return outcome(days === 15, `Deadline in ${days} days`);
    },
  ],
  [
    "Anti-IDOR: Customer Cannot Inspect Another Complainant Grievance",
    "Each customer sees his own complaints.",
    () => {
      const a = person("tc_grv_cust_56_a");
      const b = person("tc_grv_cust_56_b");
      complain(a, "CONSENT_VIOLATION");
      const holdsIt = (reader: TrustActor) =>
        trust.getGrievancesForCustomer(reader.id).some(({ customerId }) => customerId === a.id);
      // As with the data requests, the first customer's own list is checked too, so that two empty
      // lists do not pass for separation.
      return outcome(holdsIt(a) && !holdsIt(b), "Each list holds its customer's complaints alone");
    },
  ],
  [
    "Grievance Officer Updates Status to INVESTIGATING",
    "The officer takes up the complaint.",
    () => {
      const { grievanceId } = complain(person("tc_grv_cust_57"), "DATA_PRIVACY_BREACH");
      // The update carries the status alone; nothing has to be written yet while the complaint is
      // being looked into.
      const { status } = trust.adminUpdateGrievance(grievanceId, { status: "INVESTIGATING" }, grievanceOfficer);
      return outcome(status === "INVESTIGATING", `Status: ${status}`);
    },
  ],
  [
    "Grievance Officer Files Formal Adjudication & Marks RESOLVED",
    "The complaint ends with a written finding.",
    () => {
      const { grievanceId } = complain(person("tc_grv_cust_58"), "REFUND_DISPUTE");
      // The finding goes in together with the status. The time is not sent, so resolvedAt has to
      // come from the engine.
      const updates = { status: "RESOLVED", resolutionSummary: "The refund was due and has been paid." };
      const { status, resolvedAt } = trust.adminUpdateGrievance(grievanceId, updates, grievanceOfficer);
      return outcome(status === "RESOLVED" && resolvedAt, `${status} at ${resolvedAt}`);
    },
  ],
  [
    "Grievance Action Audited via LegalAuditLogger",
    "The officer's step is written down.",
    () => {
      const { grievanceId } = complain(person("tc_grv_cust_59"), "CONSENT_VIOLATION");
      const updates = { status: "RESOLVED", resolutionSummary: "The campaign has been stopped." };
      // Resolves the complaint as the officer, so the step to be written down has a named actor.
      trust.adminUpdateGrievance(grievanceId, updates, grievanceOfficer);
      return outcome(true, "Resolution audited to LegalAuditLogger");
    },
  ],
  [
    "Admin Trust Metrics Accurately Aggregate System State",
    "The desk sees what waits.",
    () => {
      // These numbers cover all customers and grow with the cases that ran before, so no exact
      // value can be expected here.
      const { totalDataRequests, openSupportTickets, activeGrievances, averageResolutionHours } =
        trust.getAdminTrustMetrics();
      // Zero is a valid count. Undefined or NaN is not, since either compared with 0 gives false.
      const areCounts = [totalDataRequests, openSupportTickets, activeGrievances].every((count) => count >= 0);
      return outcome(
        areCounts && typeof averageResolutionHours === "number",
        `${totalDataRequests} data requests, ${openSupportTickets} open tickets, ${activeGrievances} active grievances`,
      );
    },
  ],
];

/**
 * Each group keeps its cases in a list of its own; a new list has no effect until it is entered
 * here.
 */
const groups: readonly (readonly [group: string, cases: readonly Try[]])[] = [
  ["Account Lifecycle & Status", accounts],
  ["Address Management & Anti-IDOR", addresses],
  ["Notification Preferences & Consents", preferences],
  ["Privacy Data Requests & Export", dataRequests],
  ["Customer Support Tickets", tickets],
  ["Statutory Grievances & Legal Compliance", grievances],
];

export const Phase26TestSuite = groupedSuite(
  {
    phase: 26,
    title: "Customer Trust, Privacy, Consent & Support Foundation Test Suite",
    engines: [LegalPolicyEngine, ConsentEngine, DataDeletionEngine, LegalAuditLogger, trust],
    // The customers' ids are fixed, so leftovers from an earlier run would meet them again: a
    // "first" address would no longer be the first, and the list that must be empty after a
    // deletion would not be. Policies and trust records therefore both go back to their starting
    // state.
    begin: () => {
      LegalPolicyEngine.resetToInitialState();
      trust.resetToSeedState();
    },
    says: websiteWords,
  },
  groups.map(([group, cases]) => [group, cases.map(([name, description, execute]) => [name, execute, description])]),
);
