/**
 * Restaurants that sell online as partners: their accounts, outlets, papers and approval. They stand apart from the
 * counter: nothing here touches a bill, the galla or stock, and nothing leaves this device.
 */
import {
  loginRestaurantPartner,
  requestPartnerPasswordReset,
  resetPartnerPassword,
  signupRestaurantPartner,
} from "./accounts.ts";
import {
  approveRestaurant,
  reactivateRestaurant,
  rejectRestaurantApplication,
  startRestaurantReview,
  submitRestaurantForApproval,
  suspendRestaurant,
} from "./approval.ts";
import { getRestaurantAuditLogs, logRestaurantAuditEvent } from "./audit.ts";
import {
  getDefaultBusinessHours,
  isValidEmail,
  isValidPhone,
  maskAccountNumber,
  validateBusinessHours,
  validateGstin,
  validateIfsc,
} from "./checks.ts";
import {
  deleteRestaurantDocument,
  getRestaurantDocuments,
  rejectRestaurantDocument,
  uploadRestaurantDocument,
  verifyRestaurantDocument,
} from "./kyc.ts";
import {
  getAllRestaurants,
  getRestaurantByBusinessId,
  getRestaurantProfile,
  getRestaurantsByBusinessId,
  setRestaurantOperationalStatus,
  updateRestaurantBankDetails,
  updateRestaurantBusinessHours,
  updateRestaurantGstDetails,
  updateRestaurantProfile,
} from "./profiles.ts";
import { initializeSeedData } from "./samples.ts";
import { getRestaurantSession, logoutRestaurantPartner } from "./session.ts";

export { PARTNER_ONBOARDING_STEPS } from "./approval.ts";
export { PARTNER_UPDATED_EVENT } from "./books.ts";
export { KYC_DOCUMENT_TYPES } from "./kyc.ts";
export { SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID, SEED_RESTAURANT_OWNER } from "./samples.ts";
export * from "./types.ts";

/**
 * Gathers the operations into one object for callers outside this folder. It holds no state of its
 * own: accounts, papers and trail are kept in the shared books, so it makes no difference which
 * screen calls. The order of calls matters for approval, which refuses an outlet that has not been
 * submitted. Helpers that do not check rights themselves, such as setPassword and logAs, are not
 * offered here; callers reach them only through operations that check first. A new operation has
 * to be imported above and also listed here, or it stays out of reach for users of this object.
 */
export const restaurantEngine = {
  initializeSeedData,

  signupRestaurantPartner,
  loginRestaurantPartner,
  getRestaurantSession,
  logoutRestaurantPartner,
  requestPartnerPasswordReset,
  resetPartnerPassword,

  getRestaurantProfile,
  getRestaurantByBusinessId,
  getRestaurantsByBusinessId,
  getAllRestaurants,
  updateRestaurantProfile,
  updateRestaurantGstDetails,
  updateRestaurantBankDetails,
  updateRestaurantBusinessHours,
  setRestaurantOperationalStatus,

  getDefaultBusinessHours,
  validateBusinessHours,
  validateGstin,
  validateIfsc,
  isValidEmail,
  isValidPhone,
  maskAccountNumber,

  getRestaurantDocuments,
  uploadRestaurantDocument,
  verifyRestaurantDocument,
  rejectRestaurantDocument,
  deleteRestaurantDocument,

  submitRestaurantForApproval,
  startRestaurantReview,
  approveRestaurant,
  rejectRestaurantApplication,
  suspendRestaurant,
  reactivateRestaurant,

  logRestaurantAuditEvent,
  getRestaurantAuditLogs,
};
