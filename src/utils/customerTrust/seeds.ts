/** What every start begins with: the sample customer's own records, so that the desks can be shown and tried out. */
import { sampleCustomer, sampleShopId } from "../legal/sampleCustomer.ts";
import type {
  AccountStatusRecord,
  CustomerAddress,
  Grievance,
  NotificationPreference,
  PrivacyDataRequest,
  SupportTicket,
} from "./types.ts";

/**
 * Supplies the state that `memory` in records.ts starts from, and the default notification
 * categories that preferences.ts also uses as its rulebook. `category` turns a compact row into a
 * full preference, its four switches read by position. The sample records spread shared fragments
 * for the customer and the agent and add what is their own. They refer to each other by id, as the
 * grievance does to the ticket, so ids have to be changed together.
 */
const category = (
  code: string,
  label: string,
  description: string,
  isRequired: boolean,
  [email, whatsapp, sms, push]: readonly [boolean, boolean, boolean, boolean],
): NotificationPreference => ({
  category: code,
  label,
  description,
  isRequired,
  channels: { email, whatsapp, sms, push },
});

/**
 * Short names for the booleans, so that the channel rows below read like a table of switches.
 */
const on = true;
const off = false;

/** In the order of the channels: e-mail, WhatsApp, SMS, push. */
export const DEFAULT_NOTIFICATION_CATEGORIES: readonly NotificationPreference[] = [
  category(
    "ORDER_UPDATES",
    "Order Updates & Tracking",
    "Real-time order confirmation, preparation, dispatch, and delivery updates.",
    true,
    [on, on, on, on],
  ),
  category(
    "PAYMENT_NOTIFICATIONS",
    "Payment & Refund Receipts",
    "Authoritative invoices, payment confirmation receipts, and refund statuses.",
    true,
    [on, on, on, off],
  ),
  category(
    "ACCOUNT_SECURITY",
    "Account Security & Legal Notices",
    "Login alerts, password changes, terms updates, and statutory notices.",
    true,
    [on, off, on, on],
  ),
  category(
    "DELIVERY_NOTIFICATIONS",
    "Rider & Delivery Alerts",
    "Driver assignment, live tracking links, and doorstep arrival alerts.",
    false,
    [off, on, on, on],
  ),
  category(
    "PROMOTIONAL",
    "Promotions, Offers & Discounts",
    "Exclusive seasonal deals, loyalty discounts, and curated recommendations.",
    false,
    [off, off, off, off],
  ),
  category(
    "PARTNER_COMMUNICATION",
    "Restaurant & Merchant Updates",
    "Special notes or chef recommendations from your favorite restaurants.",
    false,
    [off, off, off, off],
  ),
];

/**
 * A function and not a constant like the lists: a Map can be altered in place, and a shared one
 * would carry such changes into the next start. Each call makes a new Map with a new record.
 */
export const seedAccounts = (): Map<string, AccountStatusRecord> =>
  new Map([[sampleCustomer.id, { customerId: sampleCustomer.id, status: "ACTIVE" }]]);

/**
 * Spread into the data request, the ticket and the grievance. The phone is left out because only
 * the latter two carry it, as `customerPhone`.
 */
const ofSample = {
  customerId: sampleCustomer.id,
  customerName: sampleCustomer.name,
  customerEmail: sampleCustomer.email,
  businessId: sampleShopId,
};

/**
 * Addresses name the person differently, with `contactName` and `phone`, hence a fragment of their
 * own. The city is not in it, as the two addresses differ there.
 */
const atSampleDoor = {
  customerId: sampleCustomer.id,
  businessId: sampleShopId,
  contactName: sampleCustomer.name,
  phone: sampleCustomer.phone,
  state: "Delhi",
  country: "India",
};

/**
 * Oldest first, as `memory` keeps addresses, so 1 February stands before 5 February. Exactly one
 * of the two is the default; keep it so when adding more.
 */
export const seedAddresses: readonly CustomerAddress[] = [
  {
    ...atSampleDoor,
    id: "addr_seed_01",
    label: "HOME",
    addressLine1: "Flat 12, Shanti Niwas",
    addressLine2: "Sector 9, Rohini",
    city: "Delhi",
    postalCode: "110085",
    landmark: "Opposite the community park",
    deliveryInstructions: "Ring the bell twice.",
    isDefault: true,
    createdAt: "2026-02-01T10:00:00.000Z",
    updatedAt: "2026-02-01T10:00:00.000Z",
  },
  {
    ...atSampleDoor,
    id: "addr_seed_02",
    label: "WORK",
    addressLine1: "3rd floor, Sample House",
    addressLine2: "Barakhamba Road",
    city: "New Delhi",
    postalCode: "110001",
    landmark: "Near the metro station",
    deliveryInstructions: "Leave it at the reception.",
    isDefault: false,
    createdAt: "2026-02-05T14:30:00.000Z",
    updatedAt: "2026-02-05T14:30:00.000Z",
  },
];

/**
 * Already "COMPLETED", so it counts in the total of data requests but not among the pending ones:
 * a fresh start shows 1 and 0.
 */
export const seedDataRequests: readonly PrivacyDataRequest[] = [
  {
    ...ofSample,
    requestId: "pdr_seed_01",
    requestType: "DATA_ACCESS",
    status: "COMPLETED",
    subject: "Request for full account data copy",
    description: "Please provide an automated copy of all my profile details and stored delivery addresses.",
    createdAt: "2026-02-10T09:15:00.000Z",
    updatedAt: "2026-02-10T09:30:00.000Z",
    completedAt: "2026-02-10T09:30:00.000Z",
    customerResponse: "Your data package has been generated and is ready for secure download in your Privacy Center.",
    internalNotes: "Data access package generated and verified. No third-party data disclosed.",
    reviewedBy: "Compliance Officer (Meera Iyer)",
  },
];

/**
 * Used for the messages and for the ticket's assignee, so that the two agree. The role is added
 * with each message.
 */
const agent = { senderId: "agent_support_01", senderName: "Nikhil Rao (Customer Support)" };

/**
 * "IN_PROGRESS" counts as open, so a fresh start shows one open ticket, none resolved and an
 * average of 0 hours. The last message is an internal note: the customer sees two messages, the
 * desk three. The first has no `isInternalNote` at all, which counts as not internal. The
 * four-digit number cannot clash with a drawn one, as those have at least five digits.
 */
export const seedTickets: readonly SupportTicket[] = [
  {
    ...ofSample,
    ticketId: "tkt_seed_01",
    ticketNumber: "TKT-2026-0001",
    customerPhone: sampleCustomer.phone,
    category: "ORDER_ISSUE",
    subject: "An item was missing",
    description: "I ordered four butter naan in ORD-2026-8912 and got three. The bill says four.",
    orderId: "ord_2026_8912",
    priority: "HIGH",
    status: "IN_PROGRESS",
    assignedToId: agent.senderId,
    assignedToName: agent.senderName,
    createdAt: "2026-02-28T11:00:00.000Z",
    updatedAt: "2026-02-28T11:45:00.000Z",
    canReopen: false,
    messages: [
      {
        messageId: "msg_01",
        senderId: sampleCustomer.id,
        senderName: sampleCustomer.name,
        senderRole: "CUSTOMER",
        message: "I ordered four butter naan in ORD-2026-8912 and got three. The bill says four.",
        timestamp: "2026-02-28T11:00:00.000Z",
      },
      {
        ...agent,
        messageId: "msg_02",
        senderRole: "SUPPORT_AGENT",
        message: "Sorry for that. We are asking the kitchen and come back to you today.",
        timestamp: "2026-02-28T11:30:00.000Z",
        isInternalNote: false,
      },
      {
        ...agent,
        messageId: "msg_03",
        senderRole: "SUPPORT_AGENT",
        message: "The kitchen confirms three were packed. Refund of one naan to be approved.",
        timestamp: "2026-02-28T11:45:00.000Z",
        isInternalNote: true,
      },
    ],
  },
];

/**
 * Also the designation that `submitGrievance` writes into every new grievance, so a change here
 * reaches new ones, while those already filed keep the text they were given.
 */
export const officerDesignation = "Statutory Grievance Redressal Officer";

/**
 * "INVESTIGATING" is neither settled nor dismissed, so it counts as one active grievance. The
 * officer is written out in full, so this record does not follow the configured contact.
 * `linkedSupportTicketId` has to match the seeded ticket's `ticketId`. The internal note shows the
 * difference between the two views: the desk reads it, the customer's copy lacks it.
 */
export const seedGrievances: readonly Grievance[] = [
  {
    ...ofSample,
    grievanceId: "grv_seed_01",
    referenceNumber: "GRV-2026-0001",
    customerPhone: sampleCustomer.phone,
    category: "CONSENT_VIOLATION",
    subject: "An offer on WhatsApp after I had opted out",
    description: "I switched offers off and still got a promotional WhatsApp message two days later.",
    linkedSupportTicketId: "tkt_seed_01",
    status: "INVESTIGATING",
    submittedAt: "2026-02-14T10:00:00.000Z",
    acknowledgedAt: "2026-02-14T12:00:00.000Z",
    grievanceOfficer: {
      name: "Kavita Menon",
      email: "officer@customer.example",
      phone: "+91 98111 00032",
      designation: officerDesignation,
    },
    internalNotes: "The message was queued before the opt-out. Asking the campaign desk for the times.",
  },
];
