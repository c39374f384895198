/**
 * What the shops' end customers settle themselves: account, addresses, messages, their data, tickets and grievances; and the
 * desk that answers them. A customer acts only on what is his, staff for anybody.
 */
import { deletionNeeds } from "../legal/deletions.ts";
import {
  getAccountStatus,
  isAccountActive,
  reactivateAccount,
  requestAccountDeactivation,
  resetToSeedState,
} from "./accounts.ts";
import {
  addAddress,
  deleteAddress,
  getAddressById,
  getAddresses,
  setDefaultAddress,
  updateAddress,
} from "./addresses.ts";
import { generateCustomerDataExport } from "./dataExport.ts";
import {
  adminReviewDataRequest,
  closeDataRequest,
  getAllDataRequests,
  getDataRequestById,
  getDataRequests,
  submitDataRequest,
} from "./dataRequests.ts";
import { eraseCustomer } from "./erase.ts";
import { getAdminTrustMetrics, getCustomerTrustProfile } from "./figures.ts";
import {
  adminUpdateGrievance,
  getAllGrievances,
  getGrievanceById,
  getGrievancesForCustomer,
  submitGrievance,
} from "./grievances.ts";
import {
  getMarketingConsent,
  getNotificationPreferences,
  updateMarketingConsent,
  updateNotificationPreferences,
} from "./preferences.ts";
import { memory } from "./records.ts";
import {
  addTicketMessage,
  adminUpdateTicket,
  createSupportTicket,
  customerReopenTicket,
  getAllSupportTickets,
  getTicketById,
  getTicketsForCustomer,
} from "./tickets.ts";

export * from "../legal/index.ts";
export { sampleCustomer } from "../legal/sampleCustomer.ts";
export type { CustomerDataExport } from "./dataExport.ts";
export { isDeletion } from "./dataRequests.ts";
export { type AdminTrustMetrics, type CustomerTrustProfile, isOpenDataRequest, isOpenTicket } from "./figures.ts";
export { isOpenGrievance } from "./grievances.ts";
export { DEFAULT_NOTIFICATION_CATEGORIES } from "./seeds.ts";
export * from "./types.ts";

// Whoever works with deletions imports them from here, or a deletion would leave everything of this engine behind.
deletionNeeds.erase = eraseCustomer;
// Both hooks are filled as a side effect of loading this module. Dropping the import of this
// module somewhere as "unused" could therefore leave them unset, even where none of its names are
// needed.
deletionNeeds.close = closeDataRequest;

/**
 * One object over the functions of the sibling modules; the records themselves live in `memory`.
 * Some functions stand here under two names, such as `getAllTickets` and `getAllSupportTickets`,
 * or `getAdminMetrics` and `getAdminTrustMetrics`, so a change to one shows under both. The ticket
 * and grievance lists and the metrics take no actor and check no rights, so the caller decides who
 * gets them. Those for all customers also contain the internal notes; those for one customer leave
 * them out.
 */
export const CustomerTrustEngine = {
  resetToSeedState,
  keepState: memory.keepState,

  getAccountStatus,
  isAccountActive,
  requestAccountDeactivation,
  reactivateAccount,

  getAddresses,
  /** Of all customers. */
  countAddresses: (): number => memory.now.addresses.length,
  getAddressById,
  addAddress,
  updateAddress,
  deleteAddress,
  setDefaultAddress,

  getNotificationPreferences,
  updateNotificationPreferences,
  getMarketingConsent,
  updateMarketingConsent,

  getDataRequests,
  getDataRequestById,
  submitDataRequest,
  adminReviewDataRequest,
  getAllDataRequests,
  generateCustomerDataExport,
  // Passes on the customer id alone. A wrapper and not a plain second name, so a further argument
  // handed in here, for instance by a callback's caller, goes no further.
  exportCustomerData: (customerId: string) => generateCustomerDataExport(customerId),

  getTicketsForCustomer,
  getTicketById,
  createSupportTicket,
  addTicketMessage,
  adminUpdateTicket,
  customerReopenTicket,
  getAllSupportTickets,
  getAllTickets: getAllSupportTickets,

  getGrievancesForCustomer,
  getGrievanceById,
  submitGrievance,
  adminUpdateGrievance,
  getAllGrievances,

  getCustomerTrustProfile,
  getAdminTrustMetrics,
  getAdminMetrics: getAdminTrustMetrics,
};
