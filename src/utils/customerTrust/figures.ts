/** What a customer's account comes to, and what waits at the desk over all customers. */
import { ConsentEngine, type ConsentRecord } from "../legal/consents.ts";
import { sampleCustomer } from "../legal/sampleCustomer.ts";
import { getAccountStatus } from "./accounts.ts";
import { getAddresses } from "./addresses.ts";
import { getDataRequests, isDeletion } from "./dataRequests.ts";
import { getGrievancesForCustomer, isOpenGrievance } from "./grievances.ts";
import { getMarketingConsent, getNotificationPreferences } from "./preferences.ts";
import { memory } from "./records.ts";
import { getTicketsForCustomer } from "./tickets.ts";
import type { AccountStatusRecord, NotificationPreference, PrivacyDataRequest, SupportTicket } from "./types.ts";

/**
 * Builds two summaries: one customer's profile, and the desk's counts over all customers. The
 * profile asks the sibling modules by customer id, so its ticket and grievance figures pass
 * through the same views the customer gets, while the desk's counts read the lists in `memory.now`
 * directly. Both share the predicates for open tickets and open data requests, so "open" means the
 * same in either. No figure is stored here; each call counts afresh.
 */
export interface CustomerTrustProfile {
  customerId: string;
  name: string;
  email: string;
  phone: string;
  accountStatus: AccountStatusRecord["status"];
  marketingConsentAccepted: boolean;
  marketingConsentRecord: ConsentRecord | undefined;
  /** All of them, the withdrawn ones too. */
  activeConsents: readonly ConsentRecord[];
  notificationPreferences: readonly NotificationPreference[];
  savedAddressesCount: number;
  activePrivacyRequestsCount: number;
  openSupportTicketsCount: number;
  grievancesCount: number;
}

/** The desk has the next step. */
export const isOpenTicket = ({ status }: SupportTicket): boolean => status === "OPEN" || status === "IN_PROGRESS";
/**
 * Not the opposite of `isOpenTicket`: a ticket in "WAITING_FOR_CUSTOMER" is neither, so open and
 * resolved tickets need not add up to the total.
 */
const isEnded = ({ status }: SupportTicket): boolean => status === "RESOLVED" || status === "CLOSED";
export const isOpenDataRequest = ({ status }: PrivacyDataRequest): boolean =>
  status === "REQUESTED" || status === "UNDER_REVIEW";

export function getCustomerTrustProfile(
  customerId: string,
  name: string = sampleCustomer.name,
  email: string = sampleCustomer.email,
  phone: string = sampleCustomer.phone,
): CustomerTrustProfile {
  // Comes first because it insists on a customer id, so an empty one is refused before anything
  // else is read.
  const { preferences } = getNotificationPreferences(customerId);
  const { optedIn, consentRecord } = getMarketingConsent(customerId);
  return {
    customerId,
    name,
    email,
    phone,
    accountStatus: getAccountStatus(customerId),
    marketingConsentAccepted: optedIn,
    marketingConsentRecord: consentRecord,
    activeConsents: ConsentEngine.getConsentsByUser(customerId),
    notificationPreferences: preferences,
    savedAddressesCount: getAddresses(customerId).length,
    activePrivacyRequestsCount: getDataRequests(customerId).filter(isOpenDataRequest).length,
    openSupportTicketsCount: getTicketsForCustomer(customerId).filter(isOpenTicket).length,
    grievancesCount: getGrievancesForCustomer(customerId).length,
  };
}

export type AdminTrustMetrics = ReturnType<typeof getAdminTrustMetrics>;

export function getAdminTrustMetrics() {
  const { accounts, dataRequests, tickets, grievances } = memory.now;
  const openTickets = tickets.filter(isOpenTicket).length;
  const ended = tickets.filter(isEnded);
  const pending = dataRequests.filter(isOpenDataRequest);
  const activeGrievances = grievances.filter(isOpenGrievance).length;
  // Consent records are counted, not people. The opt-outs are the remainder, so a record with any
  // status but "ACCEPTED" lands there.
  const marketing = ConsentEngine.getConsentsOfType("MARKETING");
  const optedIn = marketing.filter(({ status }) => status === "ACCEPTED").length;
  return {
    totalTickets: tickets.length,
    openTickets,
    openSupportTickets: openTickets,
    resolvedTickets: ended.length,
    totalDataRequests: dataRequests.length,
    pendingPrivacyRequests: pending.length,
    pendingDeletionRequests: pending.filter(isDeletion).length,
    deactivatedAccountsCount: [...accounts.values()].filter(({ status }) => status === "DEACTIVATED").length,
    activeGrievancesCount: activeGrievances,
    activeGrievances,
    unresolvedGrievances: activeGrievances,
    totalCustomers: accounts.size || 1,
    averageResolutionHours: averageHours(ended),
    marketingOptInCount: optedIn,
    marketingOptOutCount: marketing.length - optedIn,
  };
}

/** From the opening to the resolution, or to the closing where nobody said "resolved"; 0 while nothing has ended. */
function averageHours(ended: readonly SupportTicket[]): number {
  // Without this the division below would be 0 / 0, and the desk would see NaN.
  if (ended.length === 0) return 0;
  // The default for `closedAt` makes a ticket that carries neither end time count as 0 ms instead
  // of turning the whole sum into NaN.
  const openMs = ({ createdAt, resolvedAt, closedAt = createdAt }: SupportTicket) =>
    Date.parse(resolvedAt ?? closedAt) - Date.parse(createdAt);
  const sum = ended.reduce((total, ticket) => total + openMs(ticket), 0);
  // Milliseconds to hours, kept to one decimal. Tickets of 1 h and 2.5 h sum to 12,600,000 ms; the
  // mean is 1.75 h, times ten is 17.5, rounded 18, so 1.8.
  return Math.round((sum / ended.length / 3_600_000) * 10) / 10;
}
