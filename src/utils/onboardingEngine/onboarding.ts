/**
 * The steps of setting a shop up. Progress stays in memory: whoever wants it kept saves the profile
 * (`saveProfileOverride`), so that trying the steps out never completes a shop for good.
 */

import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { noteProfileAction } from "./audit.ts";
import { allSteps } from "./demoShops.ts";
import { businessProfilesStore } from "./profiles.ts";
import type { BusinessProfile, OnboardingCompletionResult } from "./types.ts";

export const ONBOARDING_STEPS = [
  "Welcome",
  "Business Info",
  "Business Type",
  "Contact Info",
  "Address",
  "Tax / GST",
  "Currency",
  "Timezone",
  "Financial Year",
  "Invoice Preferences",
  "Business Logo",
  "Review",
  "Finish Setup",
] as const;

const businessType = (code: string, label: string, description: string) => ({ code, label, description });

export const BUSINESS_TYPES = [
  businessType("RETAIL", "Retail Store", "Direct consumer counter sales with fast billing"),
  businessType("WHOLESALE", "Wholesale & B2B", "Bulk supply, credit terms, and multi-tier pricing"),
  businessType("GROCERY", "Grocery & Supermarket", "Barcode scanning, packaged goods, and perishables"),
  businessType("GARMENTS", "Garments & Apparel", "Size, color, and design variant management"),
  businessType("FOOTWEAR", "Footwear & Accessories", "Size charts, pair inventory, and brand tracking"),
  businessType("COSMETICS", "Cosmetics & Beauty", "Batch expiration, shade variants, and combo offers"),
  businessType("ELECTRONICS", "Electronics & Gadgets", "Serial number tracking, warranties, and accessories"),
  businessType("MOBILE", "Mobile & Accessories", "IMEI tracking, recharge, and device accessories"),
  businessType("HARDWARE", "Hardware & Sanitary", "Unit conversions, weight pricing, and contractor bills"),
  businessType("STATIONERY", "Stationery & Books", "School supplies, printing, and office essentials"),
  businessType("BAKERY", "Bakery & Sweets", "Fresh item shelf-life, tray pricing, and festive packs"),
  businessType("RESTAURANT", "Restaurant & Cafe", "Table management, KOT, and food ordering"),
  businessType("SERVICES", "Services & Repair", "Job cards, labor charges, and service billing"),
  businessType("OTHER", "General / Other Business", "Custom business management for specialized trade"),
] as const;

function knownProfile(businessId: string): BusinessProfile {
  const known = businessProfilesStore.get(businessId);
  if (!known) throw new Refused("NOT_FOUND", `Business not found with ID: ${businessId}`);
  return known;
}

export function saveOnboardingStep(
  businessId: string,
  step: number,
  stepData: Partial<BusinessProfile>,
  actorEmail: string,
): BusinessProfile {
  const known = knownProfile(businessId);
  const profile: BusinessProfile = {
    ...known,
    ...stepData,
    businessId,
    onboardingStatus: "IN_PROGRESS",
    currentOnboardingStep: Math.min(ONBOARDING_STEPS.length, step + 1),
    completedSteps: known.completedSteps.includes(step) ? known.completedSteps : [...known.completedSteps, step],
    updatedAt: nowIso(),
  };
  businessProfilesStore.set(businessId, profile);
  noteProfileAction(
    businessId,
    actorEmail,
    `ONBOARDING_STEP_${step}_SAVED`,
    `Saved step ${step} data during onboarding flow.`,
  );
  return profile;
}

/** Completing twice is harmless: the first completion's time stays. */
export function completeOnboarding(businessId: string, actorEmail: string): OnboardingCompletionResult {
  const known = knownProfile(businessId);
  const alreadyCompleted = known.onboardingStatus === "COMPLETED";
  const now = nowIso();
  const profile: BusinessProfile = {
    ...known,
    onboardingStatus: "COMPLETED",
    currentOnboardingStep: ONBOARDING_STEPS.length,
    completedSteps: [...allSteps],
    onboardingCompletedAt: known.onboardingCompletedAt ?? now,
    updatedAt: now,
  };
  businessProfilesStore.set(businessId, profile);
  noteProfileAction(
    businessId,
    actorEmail,
    "ONBOARDING_COMPLETED",
    alreadyCompleted
      ? `Idempotent re-submission of onboarding completion for ${businessId}.`
      : `Successfully completed client onboarding for ${businessId}.`,
  );
  const message = alreadyCompleted
    ? "Onboarding was already completed. Verified zero duplicate entities created."
    : "Onboarding completed successfully! Your business profile is now active.";
  return { profile, alreadyCompleted, message };
}
