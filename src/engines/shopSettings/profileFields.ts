/** The fields that an owner edits, by their place in the profile, and what was typed laid over what is stored. */
import type { AddressFields } from "../../shared/address.ts";
import type { BusinessProfile, InvoiceSettings, TaxSettings } from "../../utils/onboardingEngine/index.ts";

type TextField =
  | "businessName"
  | "legalBusinessName"
  | "tagline"
  | "description"
  | "website"
  | "ownerName"
  | "ownerMobile"
  | "ownerEmail"
  | "fssaiNumber";

export type ProfileField =
  | TextField
  | `address.${keyof AddressFields}`
  | `taxSettings.${keyof TaxSettings}`
  | `invoiceSettings.${keyof InvoiceSettings}`;

export type ProfileEdits = Partial<Record<ProfileField, string | number | boolean>>;

type Records = Readonly<Record<string, unknown>>;

export function fieldOf(profile: BusinessProfile, field: ProfileField): unknown {
  const [name, inner] = field.split(".") as [keyof BusinessProfile, string | undefined];
  return inner ? (profile[name] as unknown as Records | undefined)?.[inner] : profile[name];
}

/** Only what was edited: another screen may have changed the rest meanwhile. */
export function withEdits(profile: BusinessProfile, edits: ProfileEdits): BusinessProfile {
  const edited: Record<string, unknown> = { ...profile };
  for (const [field, value] of Object.entries(edits)) {
    const [name, inner] = field.split(".") as [string, string | undefined];
    edited[name] = inner ? { ...(edited[name] as Records | undefined), [inner]: value } : value;
  }
  return edited as unknown as BusinessProfile;
}
