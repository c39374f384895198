/** An outlet's way from its draft to the platform's approval, and what stops it. */
import { nowIso } from "../../shared/clock.ts";
import { refused } from "../../shared/refused.ts";
import { logAs } from "./audit.ts";
import { isPlatformAdmin } from "./kyc.ts";
import { isOwnBusiness, keepProfile, type ProfileResult, profileOf } from "./profiles.ts";
import { refreshSessionOf } from "./session.ts";
import type { PartnerActor, RestaurantApprovalStatus, RestaurantPartnerProfile } from "./types.ts";

/**
 * Moves an outlet through its approval statuses. The owner submits from DRAFT or REJECTED;
 * administrators may take it into review, and approve or reject it either from there or straight
 * from SUBMITTED. Suspension is open from every status and is left through reactivation. Each
 * operation checks who is asking and where the outlet stands before it hands the profile to
 * moveTo, which stores the new status and then records the step in the audit trail. The list of
 * onboarding steps is plain data; submission sets an outlet to the last of them.
 */
export const PARTNER_ONBOARDING_STEPS = [
  { step: 1, title: "Account Verification", desc: "Partner account confirmation" },
  { step: 2, title: "Brand & Cuisine", desc: "Restaurant brand & dining type" },
  { step: 3, title: "Legal Business", desc: "Registered entity details" },
  { step: 4, title: "Outlet Location", desc: "Physical kitchen address" },
  { step: 5, title: "GST Registration", desc: "Tax registration & GSTIN" },
  { step: 6, title: "Bank Settlement", desc: "Payout bank account details" },
  { step: 7, title: "Business Hours", desc: "Weekly operating shifts" },
  { step: 8, title: "KYC & Licenses", desc: "FSSAI, GST & PAN uploads" },
  { step: 9, title: "Final Submission", desc: "Review & compliance submission" },
] as const;

const notFound = refused("NOT_FOUND", "Restaurant not found");
const wrongStatus = (sentence: string) => refused("WRONG_STATUS", sentence);
const adminsOnly = (sentence: string) => refused("ADMINS_ONLY", sentence);

/**
 * The owner's step, and the only one here that compares the business instead of asking for an
 * administrator. A rejected outlet comes back this way, so the earlier reason is taken off as it
 * is submitted again.
 */
export function submitRestaurantForApproval(
  restaurantId: string,
  businessId: string,
  actor: PartnerActor,
): ProfileResult {
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  if (!isOwnBusiness(profile, businessId, actor)) return refused("OTHER_BUSINESS", "Tenant access denied");
  const { approvalStatus, restaurantName, address } = profile;
  // An outlet that is already SUBMITTED, UNDER_REVIEW, APPROVED or SUSPENDED stops here, so a
  // second click on submit changes nothing and leaves no second entry in the trail.
  if (approvalStatus !== "DRAFT" && approvalStatus !== "REJECTED") {
    return wrongStatus(
      `Cannot submit restaurant with current status: ${approvalStatus}. Only DRAFT or REJECTED accounts can be submitted.`,
    );
  }
  if (!restaurantName?.trim()) return refused("NAME_MISSING", "Restaurant name is required for submission");
  if (!address?.city || !address.state) {
    return refused("ADDRESS_MISSING", "City and state address details are required for submission");
  }
  // Step 9 is "Final Submission", the last entry of PARTNER_ONBOARDING_STEPS; a step added to that
  // list has to be followed here.
  const result = moveTo("SUBMITTED", withoutReason(profile), actor, {
    submittedAt: nowIso(),
    onboardingCompleted: true,
    onboardingStep: 9,
  });
  // Hands the stored profile on to the session as well. The test also narrows the result, since
  // only a success carries a profile.
  if (result.success) refreshSessionOf(result.profile);
  return result;
}

/**
 * The right is checked before the lookup, so someone who is no administrator gets the same answer
 * whether or not the restaurant exists.
 */
export function startRestaurantReview(restaurantId: string, actor: PartnerActor): ProfileResult {
  if (!isPlatformAdmin(actor)) return adminsOnly("Only platform administrators can change approval review status");
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  // Only SUBMITTED will do: a second start finds UNDER_REVIEW and is refused, so the first
  // reviewer and time stay as they were.
  if (profile.approvalStatus !== "SUBMITTED") {
    return wrongStatus(
      `Cannot move to UNDER_REVIEW from status ${profile.approvalStatus}. Restaurant must be in SUBMITTED state.`,
    );
  }
  return moveTo("UNDER_REVIEW", profile, actor, { reviewedAt: nowIso(), reviewedBy: actor.email });
}

/**
 * Review need not have been started: SUBMITTED is enough. Approval also opens the outlet at once
 * by setting its operational status to OPEN.
 */
export function approveRestaurant(restaurantId: string, actor: PartnerActor, notes?: string): ProfileResult {
  if (!isPlatformAdmin(actor)) return adminsOnly("Restaurant users cannot self-approve. Admin role is required.");
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  if (!isInReview(profile)) {
    return wrongStatus(
      `Cannot approve restaurant from status ${profile.approvalStatus}. Must be SUBMITTED or UNDER_REVIEW.`,
    );
  }
  const approval = {
    approvedAt: nowIso(),
    approvedBy: actor.email,
    approvalNotes: notes || "Approved by administrator",
    operationalStatus: "OPEN",
  } as const;
  // The profile gets a standard sentence when no notes are given, while the trail gets only what
  // the administrator passed. Without notes the trail entry has no approvalNotes at all.
  return moveTo(
    "APPROVED",
    withoutReason(profile),
    actor,
    approval,
    notes === undefined ? {} : { approvalNotes: notes },
  );
}

export function rejectRestaurantApplication(restaurantId: string, reason: string, actor: PartnerActor): ProfileResult {
  if (!isPlatformAdmin(actor)) return adminsOnly("Only platform administrators can reject restaurant applications");
  // A reason of spaces alone becomes an empty string and is refused on the next line.
  const rejectionReason = reason?.trim();
  if (!rejectionReason) return refused("REASON_MISSING", "Rejection reason is required");
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  if (!isInReview(profile)) {
    return wrongStatus(
      `Cannot reject restaurant from status ${profile.approvalStatus}. Must be SUBMITTED or UNDER_REVIEW.`,
    );
  }
  const rejection = { rejectionReason, operationalStatus: "CLOSED" } as const;
  // The profile keeps the trimmed reason, the trail the reason as typed: " Blurred PAN " is shown
  // as "Blurred PAN" but logged with its spaces.
  return moveTo("REJECTED", profile, actor, rejection, { rejectionReason: reason });
}

/**
 * No status is ruled out, so a draft can be suspended as well as an approved outlet. The reason
 * goes into the same field as that of a rejection, and reactivation clears it from there.
 */
export function suspendRestaurant(restaurantId: string, reason: string, actor: PartnerActor): ProfileResult {
  if (!isPlatformAdmin(actor)) return adminsOnly("Only platform administrators can suspend restaurant accounts");
  const rejectionReason = reason?.trim();
  if (!rejectionReason) return refused("REASON_MISSING", "Suspension reason is required");
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  const suspension = {
    rejectionReason,
    operationalStatus: "CLOSED",
    operationalStatusReason: `Account suspended: ${rejectionReason}`,
  } as const;
  return moveTo("SUSPENDED", profile, actor, suspension, { suspensionReason: reason });
}

/** The restaurant stays closed until its owner opens it. */
export function reactivateRestaurant(restaurantId: string, actor: PartnerActor): ProfileResult {
  if (!isPlatformAdmin(actor)) return adminsOnly("Only platform administrators can reactivate suspended accounts");
  const profile = profileOf(restaurantId);
  if (!profile) return notFound;
  if (profile.approvalStatus !== "SUSPENDED") return wrongStatus("Restaurant is not suspended");
  return moveTo("APPROVED", withoutReason(profile), actor, {});
}

/**
 * The two statuses in which an application awaits a verdict; approval and rejection share this
 * test so that they agree on when one may be given.
 */
const isInReview = ({ approvalStatus }: RestaurantPartnerProfile): boolean =>
  approvalStatus === "SUBMITTED" || approvalStatus === "UNDER_REVIEW";

/**
 * Returns a copy that lacks the field. It has to happen before moveTo, whose changes are spread
 * over the profile and can add or overwrite fields but not remove one.
 */
function withoutReason({ rejectionReason: _settled, ...profile }: RestaurantPartnerProfile): RestaurantPartnerProfile {
  return profile;
}

/**
 * The one place where a status is written. It does not ask whether the step is allowed; every
 * caller has to settle that first.
 */
function moveTo(
  toStatus: RestaurantApprovalStatus,
  profile: RestaurantPartnerProfile,
  actor: PartnerActor,
  changes: Partial<RestaurantPartnerProfile>,
  metadata: Readonly<Record<string, unknown>> = {},
): ProfileResult {
  const { id: restaurantId, businessId, approvalStatus: fromStatus } = profile;
  // The status and the time come after the changes, so nothing in changes can override them.
  const changed = keepProfile({ ...profile, ...changes, approvalStatus: toStatus, updatedAt: nowIso() });
  // fromStatus was taken from the profile handed in, before the change, so the entry shows both
  // ends of the step, such as SUBMITTED to APPROVED.
  logAs(actor, { businessId, restaurantId }, "APPROVAL_STATUS_CHANGED", { fromStatus, toStatus, ...metadata });
  return { success: true, profile: changed };
}
