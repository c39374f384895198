/** Which device prints which document on which paper, and how the document looks. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { refused } from "../../shared/refused.ts";
import { audited, hardwareBook, hasHardwarePermission, inBook, unauthorized } from "./hardwareBook.ts";
import type { HardwareActor, HardwareAnswer, PrinterProfile, PrintTemplate } from "./types.ts";

/**
 * What a caller decides about a profile. The id, the owner and both times are set on creation.
 */
type ProfileFields = Omit<PrinterProfile, "id" | "businessId" | "createdAt" | "updatedAt">;
type ProfileAnswer = HardwareAnswer<{ profile: PrinterProfile }>;

export const listPrinterProfiles = (businessId: string): PrinterProfile[] =>
  hardwareBook.read(businessId).printerProfiles;
/**
 * Answers a copy, so a caller can alter it without touching the book's own record. An unknown id
 * gives undefined, which `structuredClone` passes through.
 */
export const getPrinterProfile = (businessId: string, profileId: string): PrinterProfile | undefined =>
  structuredClone(listPrinterProfiles(businessId).find(({ id }) => id === profileId));

export const listPrintTemplates = (businessId: string): PrintTemplate[] => hardwareBook.read(businessId).printTemplates;
export const getPrintTemplate = (businessId: string, templateId: string): PrintTemplate | undefined =>
  structuredClone(listPrintTemplates(businessId).find(({ id }) => id === templateId));

export function createPrinterProfile(
  businessId: string,
  fields: ProfileFields & { businessId?: string },
  actor: HardwareActor,
): ProfileAnswer {
  if (!hasHardwarePermission(actor.role, "printer.manage")) return unauthorized("manage printer profiles");
  const { name, documentType, paperWidth } = fields;
  // Must come before the id is made, because `toLowerCase` would throw on a missing type.
  if (!documentType) return refused("INVALID", "Validation failed: documentType is required.");
  return inBook(businessId, (state) => {
    const now = nowIso();
    const profileId = newId(`prof_${documentType.toLowerCase()}`, 4);
    // The fixed values stand after the spread, so a caller may pass a whole existing profile: its
    // id, shop and times are replaced, not copied.
    const profile: PrinterProfile = { ...fields, id: profileId, businessId, createdAt: now, updatedAt: now };
    // Keeps at most one default for each document type when a default is added. A new default for
    // RECEIPT clears the flag on the earlier RECEIPT default, while those for INVOICE and KOT
    // stay. A profile that is not a default changes no other.
    const others = state.printerProfiles.map((other) =>
      profile.isDefault && other.isDefault && other.documentType === documentType
        ? { ...other, isDefault: false }
        : other,
    );
    const after = audited({ ...state, printerProfiles: [...others, profile] }, businessId, actor, [
      "PROFILE_CREATED",
      `Created printer profile '${name}' for ${documentType} (${paperWidth})`,
      { metadata: { profileId } },
    ]);
    return [after, { success: true, profile }];
  });
}

/**
 * Jobs that name the profile are left in the queue and the history is kept; running such a job
 * afterwards marks it as failed.
 */
export function deletePrinterProfile(businessId: string, profileId: string, actor: HardwareActor): HardwareAnswer {
  if (!hasHardwarePermission(actor.role, "printer.manage")) return unauthorized("delete printer profiles");
  return inBook<HardwareAnswer>(businessId, (state) => {
    const known = state.printerProfiles.find(({ id }) => id === profileId);
    if (!known) return [state, refused("NOT_FOUND", `Printer profile '${profileId}' not found.`)];
    // Compares by identity, which works because `known` was found in this same state's list.
    const printerProfiles = state.printerProfiles.filter((profile) => profile !== known);
    const after = audited({ ...state, printerProfiles }, businessId, actor, [
      "PROFILE_DELETED",
      `Deleted printer profile '${known.name}'`,
      { metadata: { profileId } },
    ]);
    return [after, { success: true }];
  });
}
