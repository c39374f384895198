/** Profiles as the page knows them: kept in memory, and saved whole under one key for each business. */

import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { Refused } from "../../shared/refused.ts";
import { readJson } from "../documents/index.ts";
import { safeStorage } from "../safeStorage.ts";
import { noteProfileAction } from "./audit.ts";
import { DEFAULT_BUSINESS_PROFILE, DEMO_BUSINESS_ID, DEMO_SWEETS_ID, demoProfiles } from "./demoShops.ts";
import type { BusinessMembership, BusinessProfile, LogoUploadRequest } from "./types.ts";

export const PROFILE_OVERRIDES_STORAGE_KEY = "zr_business_profile_overrides_v1";
export const BUSINESS_PROFILE_UPDATED_EVENT = "zr:business-profile-updated";

export const businessProfilesStore = new Map(demoProfiles().map((profile) => [profile.businessId, profile]));

const savedKey = (businessId: string) => `${PROFILE_OVERRIDES_STORAGE_KEY}_${businessId}`;

/** The profile of a business; the saved document wins over what is in memory, also when another window saved it. */
export function getBusinessProfile(businessId: string): BusinessProfile | undefined {
  const known = businessProfilesStore.get(businessId);
  const text = safeStorage.getItem(savedKey(businessId));
  if (!text) return known;

  // Screens ask on every redraw, and a profile carries its logo: the same text is laid over only once.
  const merged = lastMerged.get(businessId);
  if (merged && merged.text === text && merged.profile === known) return known;

  const saved = loadSavedProfileOverride(businessId);
  if (!saved) return known;
  // A saved profile without a logo, newer than ours, is one whose logo another window has removed.
  const logoIsGone = known && !saved.logoUrl && String(saved.updatedAt) > known.updatedAt;
  const base = logoIsGone ? withoutLogo(known) : (known ?? buildFallbackProfile(businessId));
  const profile = { ...base, ...saved, businessId };
  businessProfilesStore.set(businessId, profile);
  lastMerged.set(businessId, { text, profile });
  return profile;
}

const lastMerged = new Map<string, { text: string; profile: BusinessProfile }>();

/** A description that the program once filled in by itself; no shop wrote it. */
const oldSampleDescription = "Premium Indian traditional sweets, savories, and fresh bakery products in Central Delhi.";

/** One that can't be read is set aside first, because the next change writes another one in its place. */
export function loadSavedProfileOverride(businessId: string): Partial<BusinessProfile> | undefined {
  const saved = readJson<Partial<BusinessProfile>>(savedKey(businessId), {});
  if (Object.keys(saved).length === 0) return undefined;
  return saved.description === oldSampleDescription ? { ...saved, description: "" } : saved;
}

export function saveProfileOverride(businessId: string, profile: BusinessProfile): void {
  safeStorage.setItem(savedKey(businessId), JSON.stringify(profile));
  raiseEvent(BUSINESS_PROFILE_UPDATED_EVENT, { businessId, profile });
}

/** What a business is called and prints before anybody told us. */
export function buildFallbackProfile(businessId: string): BusinessProfile {
  const { address, taxSettings, invoiceSettings } = DEFAULT_BUSINESS_PROFILE;
  const now = nowIso();
  return {
    ...DEFAULT_BUSINESS_PROFILE,
    businessId,
    businessName: "My Quenvo",
    legalBusinessName: "My Quenvo",
    ownerName: "Shop Owner",
    ownerEmail: "",
    ownerMobile: "",
    website: "",
    tagline: "",
    description: "",
    address: { ...address, addressLine1: "", addressLine2: "", city: "", state: "", postalCode: "" },
    taxSettings: {
      ...taxSettings,
      gstin: "",
      taxStatus: "UNREGISTERED",
      legalName: "My Quenvo",
      registeredState: "",
      eInvoicingEnabled: false,
    },
    invoiceSettings: {
      ...invoiceSettings,
      prefix: "BILL-",
      showEmail: false,
      headerNote: "",
      defaultNotes: "Thank you for visiting!",
      termsAndConditions: "",
    },
    createdAt: now,
    updatedAt: now,
  };
}

const profileOrFallback = (businessId: string) => getBusinessProfile(businessId) ?? buildFallbackProfile(businessId);

function keepAndSave(businessId: string, profile: BusinessProfile): BusinessProfile {
  businessProfilesStore.set(businessId, profile);
  saveProfileOverride(businessId, profile);
  return profile;
}

/** Lays the given fields over the profile. A nested record replaces the stored one whole, so pass it complete. */
export function updateBusinessProfile(
  businessId: string,
  updates: Partial<BusinessProfile>,
  actorEmail: string,
): BusinessProfile {
  if (updates.businessId && updates.businessId !== businessId)
    throw new Refused("INVALID", "SECURITY_VIOLATION: Permanent Business ID cannot be altered.");
  const profile = { ...profileOrFallback(businessId), ...updates, businessId, updatedAt: nowIso() };
  keepAndSave(businessId, profile);
  noteProfileAction(
    businessId,
    actorEmail,
    "BUSINESS_PROFILE_UPDATED",
    `Updated business profile fields for ${businessId}`,
    updates,
  );
  return profile;
}

const maxLogoBytes = 3 * 1024 * 1024;
const logoTypes = ["image/png", "image/jpeg", "image/jpg", "image/webp", "image/svg+xml"];

export function uploadBusinessLogo(businessId: string, logo: LogoUploadRequest, actorEmail: string): BusinessProfile {
  if (logo.sizeBytes > maxLogoBytes) {
    const megabytes = (logo.sizeBytes / 1024 / 1024).toFixed(2);
    throw new Refused("INVALID", `FILE_VALIDATION_ERROR: File size (${megabytes}MB) exceeds maximum allowed limit.`);
  }
  if (!logoTypes.includes(logo.mimeType.toLowerCase() || "image/png"))
    throw new Refused(
      "INVALID",
      `FILE_VALIDATION_ERROR: Invalid image file type '${logo.mimeType}'. Allowed formats: PNG, JPEG, WEBP, SVG.`,
    );

  const now = nowIso();
  const profile = keepAndSave(businessId, {
    ...profileOrFallback(businessId),
    logoUrl: logo.fileUrl,
    monoLogoUrl: logo.monoFileUrl || logo.fileUrl,
    logoFileName: logo.fileName,
    logoUploadedAt: now,
    updatedAt: now,
  });
  const kilobytes = (logo.sizeBytes / 1024).toFixed(1);
  noteProfileAction(businessId, actorEmail, "LOGO_UPLOADED", `Uploaded logo '${logo.fileName}' (${kilobytes} KB)`);
  return profile;
}

function withoutLogo(profile: BusinessProfile): BusinessProfile {
  const { logoUrl, monoLogoUrl, logoFileName, logoUploadedAt, ...rest } = profile;
  return rest;
}

export function removeBusinessLogo(businessId: string, actorEmail: string): BusinessProfile {
  const profile = keepAndSave(businessId, { ...withoutLogo(profileOrFallback(businessId)), updatedAt: nowIso() });
  noteProfileAction(businessId, actorEmail, "LOGO_REMOVED", `Removed business logo for tenant ${businessId}`);
  return profile;
}

/** For a backup: the profile in memory, without a look at the saved document. */
export function getBusinessProfileCopy(businessId: string): BusinessProfile | undefined {
  const known = businessProfilesStore.get(businessId);
  return known && { ...known };
}

/** For a restore: replaces the profile in memory; nothing is saved and nobody is told. */
export function putBusinessProfile(businessId: string, profile: BusinessProfile): void {
  businessProfilesStore.set(businessId, { ...profile, businessId });
}

/** The businesses that this page knows, for the business switcher. */
export const listBusinessMemberships = (currentBusinessId: string): BusinessMembership[] =>
  [...businessProfilesStore.values()]
    .filter((profile) => profile.businessId !== DEMO_SWEETS_ID)
    .map((profile) => ({
      businessId: profile.businessId,
      businessName: profile.businessName,
      legalName: profile.legalBusinessName,
      businessCategory: profile.businessCategory || profile.businessType,
      role: profile.businessId === DEMO_BUSINESS_ID ? "OWNER" : "ADMIN",
      status: "ACTIVE",
      logoUrl: profile.logoUrl,
      isCurrent: profile.businessId === currentBusinessId,
    }));

export function assertTenantIsolation(actingBusinessId: string, resourceBusinessId: string): true {
  if (!resourceBusinessId)
    throw new Refused("PERMISSION_DENIED", "TENANT_ISOLATION_ERROR: Missing tenant authentication context.");
  if (actingBusinessId !== resourceBusinessId)
    throw new Refused(
      "INVALID",
      `TENANT_ISOLATION_VIOLATION: Tenant '${actingBusinessId}' cannot access resources belonging to '${resourceBusinessId}'.`,
    );
  return true;
}
