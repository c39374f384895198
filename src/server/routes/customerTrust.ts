/**
 * What signed-in customers settle themselves, and the platform's desk that answers them. The records live in this process's
 * memory, so only texts are taken, each cut to what somebody will read, and nobody keeps more than a person needs.
 */
import { PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { Refused } from "../../shared/refused.ts";
import {
  type AddressChanges,
  ConsentEngine,
  isDeletion,
  type NewAddress,
  type NotificationPreference,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../utils/customerTrust/index.ts";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { sessionOf } from "../accounts/sessions.ts";
import { accounts } from "../accounts/store.ts";
import { type Answer, type Call, created, type Route, refuse } from "../http/route.ts";
import { cutText, limitForms, notesLength } from "../platform/forms.ts";

const messageLength = 10_000;
const largestBody = 1024 * 1024;

const say = (status: number, sentence: string): never => refuse(status, "", sentence);

interface Customer {
  id: string;
  name: string;
  email: string;
  phone: string;
  actor: TrustActor;
}

type Handler<Person> = (call: Call, person: Person) => Answer | Promise<Answer>;

function route<Person>(
  at: string,
  guard: Route["guard"],
  find: (call: Call) => Person | Promise<Person>,
  handle: Handler<Person>,
): Route {
  const [method, path] = at.split(" ") as [Route["method"], string];
  return {
    method,
    path: `/api/v1${path}`,
    guard,
    largestBody,
    errorIsSentence: true,
    async handle(call) {
      try {
        return await handle(call, await find(call));
      } catch (error) {
        if (error instanceof Refused) say(400, error.message);
        throw error;
      }
    },
  };
}

const forCustomer = (at: string, handle: Handler<Customer>) => route(at, "session", customerOf, handle);
const forDesk = (at: string, role: string, handle: Handler<TrustActor>) =>
  route(at, "operators", (call) => operatorOf(call, role), handle);

/** Who asks is known from the session alone, never from what the request says. */
function customerOf({ signedIn, request }: Call): Customer {
  const { session, account } = signedIn;
  // Whoever gave a PIN knows it, and has no business at his worker's home.
  if (session.isShopOnly) say(403, "A shop's PIN opens that shop only. Sign in with a code or your own password.");
  const { user } = account;
  const clean = SecurityHardeningEngine.sanitizeString;
  const id = clean(user.id);
  const name = clean(user.fullName);
  const role = request.get("x-user-role")?.toUpperCase() === "GUEST" ? "GUEST" : "CUSTOMER";
  return { id, name, email: clean(user.email), phone: clean(user.phoneNumber), actor: { id, name, role } };
}

/** A machine of the operator signs in without being anybody. */
async function operatorOf({ request }: Call, role: string): Promise<TrustActor> {
  const user = (await sessionOf(request))?.account.user;
  return { id: user?.id ?? "platform_operator", name: user?.fullName || "platform operator", role };
}

// What may come from outside

const mostOfOne = 200;
/** For everybody together: they all stand in one process's memory. */
const mostOfAll = 20_000;
/** Of what the desk reads as one list, which has to come at once. */
const mostOnTheDesk = 5_000;

function requireRoom(own: number, all: number, most: number): void {
  if (own >= mostOfOne) say(400, `You have ${mostOfOne} of these already. Please remove or finish some first.`);
  if (all >= most) say(503, "The desk cannot take more at the moment. Please try again later.");
}

const optional = (value: unknown, length?: number): string | undefined => cutText(value, length) || undefined;

const addressTexts = {
  label: undefined,
  customLabel: undefined,
  contactName: undefined,
  phone: undefined,
  alternatePhone: undefined,
  addressLine1: undefined,
  addressLine2: undefined,
  city: undefined,
  state: undefined,
  postalCode: undefined,
  country: undefined,
  landmark: undefined,
  deliveryInstructions: notesLength,
} as const satisfies Partial<Record<keyof AddressChanges, number | undefined>>;

/** Only what the body holds: a change leaves the other fields as they are. */
function readAddress(body: Call["body"]): AddressChanges {
  const given = Object.entries(addressTexts).filter(([name]) => body[name] !== undefined);
  const address: AddressChanges = Object.fromEntries(
    given.map(([name, length]) => [name, cutText(body[name], length)]),
  );
  if (body.isDefault !== undefined) address.isDefault = body.isDefault === true;
  return address;
}

function readPreferences(given: unknown): NotificationPreference[] {
  if (!Array.isArray(given)) say(400, "Invalid preferences format");
  // What a category is called and whether it is required stand in the engine.
  return (given as unknown[])
    .slice(0, mostOfOne)
    .filter((each): each is NotificationPreference => typeof each === "object" && each !== null);
}

const readAbout = (body: Call["body"]) => ({
  subject: cutText(body.subject),
  description: cutText(body.description, messageLength),
});

// The customer's side

const customerRoutes: Route[] = [
  forCustomer("GET /customer/privacy-profile", (_, { id, name, email, phone }) => ({
    profile: trust.getCustomerTrustProfile(id, name, email, phone),
  })),
  forCustomer("GET /customer/notification-preferences", (_, { id }) => ({
    preferences: trust.getNotificationPreferences(id),
  })),
  forCustomer("PUT /customer/notification-preferences", ({ body }, { id, actor }) => ({
    preferences: trust.updateNotificationPreferences(id, readPreferences(body.preferences), actor),
  })),
  forCustomer("POST /customer/marketing-consent", ({ body }, { id, email, actor }) => {
    const optIn = Boolean(body.optIn);
    // Whoever wants no offers is heard, however often.
    if (optIn)
      requireRoom(ConsentEngine.getConsentsByUser(id).length, ConsentEngine.getConsentStats().totalConsents, mostOfAll);
    const source = cutText(body.source) || "ACCOUNT_SETTINGS";
    return { optIn, record: trust.updateMarketingConsent(id, email, optIn, source, actor) };
  }),

  forCustomer("GET /customer/addresses", (_, { id }) => ({ addresses: trust.getAddresses(id) })),
  forCustomer("POST /customer/addresses", ({ body }, { id, actor }) => {
    requireRoom(trust.getAddresses(id).length, trust.countAddresses(), mostOfAll);
    return created({ address: trust.addAddress(id, readAddress(body) as NewAddress, actor) });
  }),
  forCustomer("PUT /customer/addresses/:id", ({ params, body }, { id, actor }) => ({
    address: trust.updateAddress(id, params.id!, readAddress(body), actor),
  })),
  forCustomer("DELETE /customer/addresses/:id", async ({ params }, { id, actor }) => {
    await requireNoHold(id);
    return { deleted: trust.deleteAddress(id, params.id!, actor) };
  }),
  forCustomer("POST /customer/addresses/:id/set-default", ({ params }, { id, actor }) => ({
    address: trust.setDefaultAddress(id, params.id!, actor),
  })),

  forCustomer("POST /customer/deactivate", ({ body }, { id, actor }) => {
    const reason = cutText(body.reason, notesLength);
    const feedback = optional(body.feedback, notesLength);
    return { record: trust.requestAccountDeactivation(id, reason, actor, feedback) };
  }),
  forCustomer("POST /customer/reactivate", (_, { id, actor }) => ({ record: trust.reactivateAccount(id, actor) })),

  forCustomer("GET /customer/data-requests", (_, { id }) => ({ requests: trust.getDataRequests(id) })),
  forCustomer("POST /customer/data-requests", async ({ body, request }, { id, name, email, actor }) => {
    await limitForms("privacy request", request);
    requireRoom(trust.getDataRequests(id).length, trust.getAllDataRequests().length, mostOnTheDesk);
    const requestType = cutText(body.requestType);
    const businessId = optional(body.businessId);
    const input = { ...readAbout(body), requestType, businessId };
    return created({ request: trust.submitDataRequest(id, email, name, input, actor) });
  }),
  forCustomer("GET /customer/data-export", (_, { id, name, email, actor }) => ({
    dataExport: trust.generateCustomerDataExport(id, email, name, actor),
  })),

  forCustomer("GET /customer/support/tickets", (_, { id }) => ({ tickets: trust.getTicketsForCustomer(id) })),
  forCustomer("POST /customer/support/tickets", async ({ body, request }, { id, name, email, phone, actor }) => {
    await limitForms("support ticket", request);
    requireRoom(trust.getTicketsForCustomer(id).length, trust.getAllSupportTickets().length, mostOnTheDesk);
    const attachments = Array.isArray(body.attachments)
      ? body.attachments
          .slice(0, 10)
          .map((each) => cutText(each))
          .filter(Boolean)
      : undefined;
    const input = {
      ...readAbout(body),
      category: cutText(body.category),
      priority: cutText(body.priority),
      orderId: optional(body.orderId),
      attachments,
    };
    const businessId = optional(body.businessId);
    return created({ ticket: trust.createSupportTicket(id, name, email, input, actor, phone, businessId) });
  }),
  forCustomer("GET /customer/support/tickets/:id", ({ params }, { actor }) => {
    try {
      return { ticket: trust.getTicketById(params.id!, actor) ?? say(404, "Ticket not found") };
    } catch (error) {
      if (error instanceof Refused) say(403, error.message);
      throw error;
    }
  }),
  forCustomer("POST /customer/support/tickets/:id/messages", async ({ params, body, request }, { id, actor }) => {
    const message = cutText(body.message, messageLength);
    if (!message) say(400, "Message cannot be empty");
    await limitForms("support message", request);
    requireRoom(repliesIn(trust.getTicketsForCustomer(id)), repliesIn(trust.getAllSupportTickets()), mostOfAll);
    return created({ message: trust.addTicketMessage(params.id!, message, actor, body.isInternalNote === true) });
  }),
  forCustomer("POST /customer/support/tickets/:id/reopen", ({ params, body }, { actor }) => {
    const reason = cutText(body.reason, notesLength) || "Customer requested reopening";
    return { ticket: trust.customerReopenTicket(params.id!, reason, actor) };
  }),

  forCustomer("GET /customer/grievances", (_, { id }) => ({ grievances: trust.getGrievancesForCustomer(id) })),
  forCustomer("POST /customer/grievances", async ({ body, request }, { id, name, email, phone, actor }) => {
    await limitForms("grievance", request);
    requireRoom(trust.getGrievancesForCustomer(id).length, trust.getAllGrievances().length, mostOnTheDesk);
    const linkedSupportTicketId = optional(body.linkedSupportTicketId);
    const input = { ...readAbout(body), category: cutText(body.category), linkedSupportTicketId };
    const businessId = optional(body.businessId);
    return created({ grievance: trust.submitGrievance(id, name, email, input, actor, phone, businessId) });
  }),
];

/** Each ticket's first message is its description. */
const repliesIn = (tickets: readonly { messages: readonly unknown[] }[]): number =>
  tickets.reduce((count, { messages }) => count + messages.length - 1, 0);

// The desk's side

const holds = new PostgresRepositoryAdapter("legalHold");

/**
 * The shops write down their holds in the database, which the engine does not know. What is deleted belongs to no single
 * shop, so each one that the person owns or works in may hold it, and no stranger's.
 */
async function requireNoHold(customerId: string): Promise<void> {
  const places = (await accounts().findById(customerId))?.memberships ?? [];
  for (const { tenantId } of places) {
    if (!(await holds.findOne({ recordId: customerId, status: "ACTIVE" }, tenantId))) continue;
    say(400, "LEGAL_HOLD_ACTIVE: A legal hold protects these records. Release it before deleting them.");
  }
}

const deskRoutes: Route[] = [
  forDesk("GET /admin/trust/metrics", "", () => ({ metrics: trust.getAdminTrustMetrics() })),
  forDesk("GET /admin/trust/data-requests", "", () => ({ requests: trust.getAllDataRequests() })),
  forDesk("POST /admin/trust/data-requests/:id/review", "COMPLIANCE_OFFICER", async ({ params, body }, actor) => {
    const decision = cutText(body.decision);
    const answer = cutText(body.customerResponse, messageLength);
    const request = trust.getAllDataRequests().find(({ requestId }) => requestId === params.id);
    if (decision === "COMPLETED" && request && isDeletion(request)) await requireNoHold(request.customerId);
    const notes = cutText(body.internalNotes, notesLength);
    return { request: trust.adminReviewDataRequest(params.id!, decision, answer, notes, actor) };
  }),
  forDesk("GET /admin/trust/support/tickets", "", () => ({ tickets: trust.getAllSupportTickets() })),
  forDesk("PATCH /admin/trust/support/tickets/:id", "SUPPORT_MANAGER", ({ params, body }, actor) => {
    const updates = {
      status: cutText(body.status),
      priority: cutText(body.priority),
      assignedToId: cutText(body.assignedToId),
      assignedToName: cutText(body.assignedToName),
    };
    return { ticket: trust.adminUpdateTicket(params.id!, updates, actor) };
  }),
  forDesk("GET /admin/trust/grievances", "", () => ({ grievances: trust.getAllGrievances() })),
  forDesk("PATCH /admin/trust/grievances/:id", "GRIEVANCE_OFFICER", ({ params, body }, actor) => {
    const given = (name: string, length: number) =>
      body[name] === undefined ? {} : { [name]: cutText(body[name], length) };
    const updates = {
      status: cutText(body.status),
      ...given("resolutionSummary", messageLength),
      ...given("internalNotes", notesLength),
    };
    return { grievance: trust.adminUpdateGrievance(params.id!, updates, actor) };
  }),
];

export const customerTrustRoutes: Route[] = [...customerRoutes, ...deskRoutes];
