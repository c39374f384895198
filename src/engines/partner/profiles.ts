/** A partner's outlets: what guests, the tax office and the bank know of them, and whether they take orders. */
import { nowIso } from "../../shared/clock.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { logAs } from "./audit.ts";
import { allBusinesses, profiles } from "./books.ts";
import {
  getDefaultBusinessHours,
  isValidEmail,
  isValidPhone,
  validateBankDetails,
  validateBusinessHours,
  validateGstin,
} from "./checks.ts";
import { refreshSessionOf } from "./session.ts";
import type {
  PartnerActor,
  RestaurantBankDetails,
  RestaurantGstDetails,
  RestaurantOperationalStatus,
  RestaurantPartnerProfile,
  RestaurantPartnerUser,
  WeeklyBusinessHours,
} from "./types.ts";

export type ProfileResult = { success: true; profile: RestaurantPartnerProfile } | Refusal;

export const getAllRestaurants = (): RestaurantPartnerProfile[] => Object.values(profiles.read(allBusinesses));

export const getRestaurantsByBusinessId = (businessId: string): RestaurantPartnerProfile[] =>
  getAllRestaurants().filter((profile) => profile.businessId === businessId);

/** The first outlet of a business. */
export const getRestaurantByBusinessId = (businessId: string): RestaurantPartnerProfile | null =>
  getRestaurantsByBusinessId(businessId)[0] ?? null;

/** An outlet is shown to its own business only. */
export function getRestaurantProfile(restaurantId: string, businessId?: string): RestaurantPartnerProfile | null {
  const profile = profileOf(restaurantId);
  if (!profile || !businessId || profile.businessId === businessId) return profile ?? null;
  console.warn(
    `[SECURITY] Cross-tenant access blocked. Tenant ${businessId} requested restaurant ${restaurantId} belonging to ${profile.businessId}`,
  );
  return null;
}

export function profileOf(restaurantId: string): RestaurantPartnerProfile | undefined {
  const all = profiles.read(allBusinesses);
  return Object.hasOwn(all, restaurantId) ? all[restaurantId] : undefined;
}

export function keepProfile(profile: RestaurantPartnerProfile): RestaurantPartnerProfile {
  profiles.advance(allBusinesses, { ...profiles.read(allBusinesses), [profile.id]: profile });
  return profile;
}

/** Whether the record is the business's that is named, and the business the one that the actor belongs to. */
export const isOwnBusiness = (record: { businessId: string }, businessId: string, actor?: PartnerActor): boolean =>
  record.businessId === businessId && (actor?.businessId ?? businessId) === businessId;

/** Where the money goes and what the licences say is the owner's and the manager's business. */
export const mayChangePapers = (actor: PartnerActor | undefined): boolean => actor?.role !== "RESTAURANT_STAFF";
export const notForStaff = refused("STAFF_NOT_ALLOWED", "Restaurant staff cannot change GST, bank or licence details");

/** Only the review and the status switch set these. */
const setElsewhere = new Set<string>([
  "approvalStatus",
  "approvalNotes",
  "approvedAt",
  "approvedBy",
  "submittedAt",
  "reviewedAt",
  "reviewedBy",
  "rejectionReason",
  "operationalStatus",
  "operationalStatusChangedBy",
  "operationalStatusChangedAt",
  "operationalStatusReason",
  "id",
  "businessId",
]);

export function updateRestaurantProfile(
  restaurantId: string,
  businessId: string,
  updates: Partial<RestaurantPartnerProfile>,
  actor: PartnerActor,
): ProfileResult {
  const profile = profileOf(restaurantId);
  if (!profile) return refused("NOT_FOUND", "Restaurant profile not found");
  if (!isOwnBusiness(profile, businessId, actor)) {
    return refused("OTHER_BUSINESS", "Access denied: Tenant boundary violation");
  }
  if (profile.approvalStatus === "SUSPENDED") {
    return refused("SUSPENDED", "Cannot update profile while restaurant account is SUSPENDED");
  }
  if ("restaurantName" in updates && !updates.restaurantName?.trim()) {
    return refused("NAME_MISSING", "Restaurant name cannot be empty");
  }
  if ("ownerEmail" in updates && !isValidEmail(updates.ownerEmail)) {
    return refused("EMAIL_INVALID", "Invalid owner email format");
  }
  if ("ownerPhone" in updates && !isValidPhone(updates.ownerPhone)) {
    return refused("PHONE_INVALID", "Invalid owner phone format");
  }
  if ((updates.gstDetails || updates.bankDetails) && !mayChangePapers(actor)) return notForStaff;

  const taken = Object.fromEntries(Object.entries(updates).filter(([field]) => !setElsewhere.has(field)));
  const changed = keepProfile({ ...profile, ...taken, ...checkedMarks(profile, updates), updatedAt: nowIso() });
  logAs(actor, { businessId, restaurantId }, "PROFILE_UPDATED", { updatedFields: Object.keys(taken) });
  refreshSessionOf(changed);
  return { success: true, profile: changed };
}

/** "Verified" belongs to the very number that was verified: a new one has to be looked at again. */
function checkedMarks(
  { gstDetails: oldGst, bankDetails: oldBank }: RestaurantPartnerProfile,
  { gstDetails, bankDetails }: Partial<RestaurantPartnerProfile>,
): Partial<RestaurantPartnerProfile> {
  const isSame = (old: string, now: string) =>
    old.trim().toUpperCase() ===
    String(now ?? "")
      .trim()
      .toUpperCase();
  return {
    ...(gstDetails && {
      gstDetails: { ...gstDetails, isVerified: Boolean(oldGst.isVerified) && isSame(oldGst.gstin, gstDetails.gstin) },
    }),
    ...(bankDetails && {
      bankDetails: {
        ...bankDetails,
        isVerified:
          Boolean(oldBank.isVerified) &&
          isSame(oldBank.accountNumber, bankDetails.accountNumber) &&
          isSame(oldBank.ifscCode, bankDetails.ifscCode),
      },
    }),
  };
}

export function updateRestaurantGstDetails(
  restaurantId: string,
  businessId: string,
  gstDetails: RestaurantGstDetails,
  actor: PartnerActor,
): ProfileResult {
  const gstin = gstDetails.taxStatus === "REGISTERED" ? validateGstin(gstDetails.gstin) : undefined;
  if (gstin?.error) return refused("GSTIN_INVALID", gstin.error);
  // Who is not registered has no number, whatever was typed before.
  const told = gstDetails.taxStatus === "UNREGISTERED" ? { ...gstDetails, gstin: "" } : gstDetails;
  return updateRestaurantProfile(restaurantId, businessId, { gstDetails: told }, actor);
}

export function updateRestaurantBankDetails(
  restaurantId: string,
  businessId: string,
  bankDetails: RestaurantBankDetails,
  actor: PartnerActor,
): ProfileResult {
  const { error } = validateBankDetails(bankDetails);
  if (error) return refused("BANK_INVALID", error);
  return updateRestaurantProfile(restaurantId, businessId, { bankDetails }, actor);
}

export function updateRestaurantBusinessHours(
  restaurantId: string,
  businessId: string,
  businessHours: WeeklyBusinessHours,
  actor: PartnerActor,
): ProfileResult {
  const { error } = validateBusinessHours(businessHours);
  if (error) return refused("HOURS_INVALID", error);
  const result = updateRestaurantProfile(restaurantId, businessId, { businessHours }, actor);
  if (result.success) logAs(actor, { businessId, restaurantId }, "BUSINESS_HOURS_UPDATED");
  return result;
}

export function setRestaurantOperationalStatus(
  restaurantId: string,
  businessId: string,
  status: RestaurantOperationalStatus,
  actor: PartnerActor,
  reason?: string,
): ProfileResult {
  const profile = profileOf(restaurantId);
  if (!profile) return refused("NOT_FOUND", "Restaurant not found");
  if (!isOwnBusiness(profile, businessId, actor)) return refused("OTHER_BUSINESS", "Tenant authorization error");
  const { approvalStatus } = profile;
  if (approvalStatus === "SUSPENDED") {
    return refused("SUSPENDED", "Cannot open restaurant while account is SUSPENDED");
  }
  if (status === "OPEN" && approvalStatus !== "APPROVED") {
    return refused(
      "NOT_APPROVED",
      `Cannot open restaurant until account is APPROVED (current status: ${approvalStatus})`,
    );
  }
  const changedBy = actor.name || actor.email;
  const changed = keepProfile({
    ...profile,
    operationalStatus: status,
    operationalStatusChangedBy: changedBy,
    operationalStatusChangedAt: nowIso(),
    operationalStatusReason: reason || (status === "OPEN" ? "Manual opening" : "Manual closing"),
    updatedAt: nowIso(),
  });
  const action = status === "OPEN" ? "RESTAURANT_OPENED" : "RESTAURANT_CLOSED";
  logAs(actor, { businessId, restaurantId }, action, { ...(reason !== undefined && { reason }), changedBy });
  refreshSessionOf(changed);
  return { success: true, profile: changed };
}

/** What an outlet is on the day its owner signs up. */
export function draftProfile(
  owner: RestaurantPartnerUser,
  restaurantName: string,
  { city = "", state = "" }: { city?: string; state?: string },
): RestaurantPartnerProfile {
  const now = nowIso();
  return {
    id: owner.restaurantId,
    businessId: owner.businessId,
    restaurantName,
    legalBusinessName: restaurantName,
    ownerName: owner.name,
    ownerEmail: owner.email,
    ownerPhone: owner.phone,
    description: "",
    cuisineTypes: [],
    address: { addressLine1: "", addressLine2: "", city, state, postalCode: "", country: "India" },
    gstDetails: {
      gstin: "",
      legalName: restaurantName,
      registeredState: state,
      taxStatus: "UNREGISTERED",
      isVerified: false,
    },
    bankDetails: {
      accountHolderName: owner.name,
      bankName: "",
      accountNumber: "",
      ifscCode: "",
      accountType: "CURRENT",
      isVerified: false,
    },
    businessHours: getDefaultBusinessHours(),
    operationalStatus: "CLOSED",
    operationalStatusReason: "Onboarding in progress",
    approvalStatus: "DRAFT",
    onboardingStep: 1,
    onboardingCompleted: false,
    createdAt: now,
    updatedAt: now,
  };
}
