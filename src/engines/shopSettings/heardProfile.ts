/** What the shop's other devices have said about it, taken over by this one. */
import { type AddressFields, addressFromLine } from "../../shared/address.ts";
import { callServer } from "../../utils/callServer.ts";
import { type BusinessProfile, getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { saveShopSettings } from "./index.ts";
import { fieldOf, type ProfileEdits, type ProfileField, withEdits } from "./profileFields.ts";

interface ServerSettings {
  tagline?: string;
  phone?: string;
  ownerEmail?: string;
  address?: string;
  fssai?: string;
  headerNote?: string;
  footerNote?: string;
  showLogo?: boolean;
  profileFields?: ProfileEdits;
}

/** Without an answer everything stays as it is; what was typed here and not sent yet stays, and goes out now. */
export async function hearShopProfile(businessId: string): Promise<void> {
  const before = getBusinessProfile(businessId);
  const answer = await callServer<ServerSettings>("/api/tenants/settings", { businessId });
  const known = getBusinessProfile(businessId);
  if (!answer.success || !known) return;
  const unsent = new Set(known.unsentFields);
  if (unsent.size > 0) void saveShopSettings(businessId, {}, "");
  const heard = Object.entries(fieldsOf(answer, known)).filter(([name, value]) => {
    const field = name as ProfileField;
    const present = fieldOf(known, field);
    // What was typed while the answer was on its way is newer, also where it has been sent since.
    const isTyped = unsent.has(field) || fieldOf(before ?? known, field) !== present;
    return value !== undefined && !isTyped && present !== value;
  });
  if (heard.length === 0) return;
  const edits = Object.fromEntries(heard) as ProfileEdits;
  updateBusinessProfile(businessId, withEdits(known, edits), "other_device");
}

function fieldsOf(settings: ServerSettings, known: BusinessProfile): Partial<Record<ProfileField, unknown>> {
  const { profileFields = {} } = settings;
  const written = withEdits(known, profileFields).address;
  const address: Partial<AddressFields> =
    settings.address === undefined ? {} : addressFromLine(settings.address, written);
  return {
    ...profileFields,
    ...Object.fromEntries(Object.entries(address).map(([field, value]) => [`address.${field}`, value])),
    tagline: settings.tagline,
    ownerMobile: settings.phone || undefined,
    ownerEmail: settings.ownerEmail || undefined,
    // Comes with the header that the shop's devices share, as does how it taxes.
    "taxSettings.gstin": undefined,
    fssaiNumber: settings.fssai,
    "invoiceSettings.headerNote": settings.headerNote,
    "invoiceSettings.defaultNotes": settings.footerNote,
    "invoiceSettings.showLogo": settings.showLogo,
  };
}
