/**
 * What the owner says about the shop, written wherever it is read: the profile of this device, the restaurant's header
 * with its menus and slips, and the server's copy for every other device.
 */
import { oneLineAddress } from "../../shared/address.ts";
import { callServer } from "../../utils/callServer.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig, getSavedGstBillingConfig, saveGstBillingConfig } from "../../utils/gstBilling.ts";
import {
  type BusinessProfile,
  buildFallbackProfile,
  getBusinessProfile,
  type LogoUploadRequest,
  removeBusinessLogo,
  updateBusinessProfile,
  uploadBusinessLogo,
} from "../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import type { ShopHeader } from "../../utils/restaurantOmniEngine/payloads.ts";
import { followGstPreferences } from "./gstPreferences.ts";
import { fieldOf, type ProfileEdits, type ProfileField, withEdits } from "./profileFields.ts";

export { fieldOf, type ProfileEdits, type ProfileField, withEdits } from "./profileFields.ts";

/** What the screen says afterwards. Nothing counts as saved everywhere before the server has said so. */
export interface SettingsOutcome {
  isSaved: boolean;
  message: string;
}

/** The same blank profile until the first save: a screen asks at every redraw, and must not see a new one each time. */
export function storedProfile(businessId: string): BusinessProfile {
  const known = getBusinessProfile(businessId) ?? blanks.get(businessId) ?? buildFallbackProfile(businessId);
  blanks.set(businessId, known);
  return known;
}
const blanks = new Map<string, BusinessProfile>();

const showsLogo = ({ invoiceSettings }: BusinessProfile): boolean => invoiceSettings?.showLogo !== false;

const tellServer = (businessId: string, body: object) =>
  callServer("/api/tenants/settings", { businessId, body, method: "POST" });

export async function saveShopSettings(
  businessId: string,
  edits: ProfileEdits,
  actorEmail: string,
): Promise<SettingsOutcome> {
  const { taxPreference } = getGstBillingConfig(businessId);
  const before = storedProfile(businessId);
  const edited = withEdits(before, { ...edits, "taxSettings.defaultTaxPreference": taxPreference });
  const typed = Object.keys(edits);
  // An address is one line in the header: its parts are told together, or another device could not tell them apart again.
  if (typed.some((field) => field.startsWith("address.")))
    typed.push(...Object.keys(edited.address).map((part) => `address.${part}`));
  const unsentFields = [...new Set([...(before.unsentFields ?? []), ...typed])] as ProfileField[];
  const profile = updateBusinessProfile(businessId, { ...edited, unsentFields }, actorEmail);
  const shown: Partial<ShopHeader> = {
    name: profile.businessName,
    ownerEmail: profile.ownerEmail ?? "",
    tagline: profile.tagline || profile.description || "",
    showLogo: showsLogo(profile),
    phone: profile.ownerMobile ?? "",
    address: oneLineAddress(profile.address),
    gstin: profile.taxSettings.gstin ?? "",
    fssai: profile.fssaiNumber ?? "",
    headerNote: profile.invoiceSettings.headerNote ?? "",
    footerNote: profile.invoiceSettings.defaultNotes ?? "",
  };
  const isTaxed = getSavedGstBillingConfig(businessId) !== undefined;
  if ("taxSettings.gstin" in edits && isTaxed) saveGstBillingConfig(businessId, { gstin: shown.gstin ?? "" });
  // Only what was typed here: of the rest another device may know more.
  RestaurantOmniEngine.syncRestaurantMeta(businessId, linesOf(shown, typed));
  followGstPreferences(businessId);
  // What had to wait for a network may have been typed anew elsewhere since: the header knows.
  const { restaurantMeta = {} } = RestaurantOmniEngine.getState(businessId);
  const { name: tradeName, ownerEmail, ...told } = linesOf(restaurantMeta, unsentFields);
  const answer = await tellServer(businessId, {
    tradeName,
    legalName: unsentFields.includes("legalBusinessName") ? profile.legalBusinessName : undefined,
    email: ownerEmail || undefined,
    ...told,
    changedAt: restaurantMeta.changedAt,
    fields: Object.fromEntries(unsentFields.map((field) => [field, fieldOf(profile, field)])),
  });
  if (answer.success) {
    const sent = storedProfile(businessId);
    const isStillUnsent = (field: string) =>
      fieldOf(sent, field as ProfileField) !== fieldOf(profile, field as ProfileField);
    updateBusinessProfile(businessId, { unsentFields: unsentFields.filter(isStillUnsent) }, actorEmail);
  }
  return toldOrNot(
    answer,
    "Business settings & branding saved live across Header, Sidebar, QR Menus, Receipts & WhatsApp!",
  );
}

/** The profile's fields behind each line of the header that bills and menus share. */
const placesOfHeader = {
  name: ["businessName"],
  ownerEmail: ["ownerEmail"],
  showLogo: ["invoiceSettings.showLogo"],
  tagline: ["tagline", "description"],
  phone: ["ownerMobile"],
  address: ["address."],
  gstin: ["taxSettings.gstin"],
  fssai: ["fssaiNumber"],
  headerNote: ["invoiceSettings.headerNote"],
  footerNote: ["invoiceSettings.defaultNotes"],
} as const;

/** The lines of a header that show any of these fields. */
function linesOf(header: Partial<ShopHeader>, fields: readonly string[]): Partial<ShopHeader> {
  const isShown = (places: readonly string[]) =>
    places.some((place) => fields.some((field) => field.startsWith(place)));
  const names = Object.keys(placesOfHeader) as (keyof typeof placesOfHeader)[];
  return Object.fromEntries(names.filter((name) => isShown(placesOfHeader[name])).map((name) => [name, header[name]]));
}

export interface NewLogo extends LogoUploadRequest {
  width: number;
  height: number;
}

export async function saveShopLogo(businessId: string, logo: NewLogo, actorEmail: string): Promise<SettingsOutcome> {
  const { width, height, ...upload } = logo;
  const profile = uploadBusinessLogo(businessId, upload, actorEmail);
  const { logoUrl = "", monoLogoUrl = "" } = profile;
  const pictures = { logoUrl, monoLogoUrl, showLogo: showsLogo(profile) };
  RestaurantOmniEngine.syncRestaurantMeta(businessId, pictures);
  const { success, httpStatus } = await tellServer(businessId, pictures);
  // Without a network it is saved here, and the header brings it to the server later.
  return success || httpStatus === 0
    ? {
        isSaved: true,
        message: `Logo compressed (${width}x${height}px color + thermal monochrome) and saved live across Sidebar, Header & Receipts!`,
      }
    : {
        isSaved: false,
        message: "Logo saved locally, but cloud sync returned an error. Click Save All Settings to retry.",
      };
}

export async function removeShopLogo(businessId: string, actorEmail: string): Promise<SettingsOutcome> {
  removeBusinessLogo(businessId, actorEmail);
  const none = { logoUrl: "", monoLogoUrl: "" };
  RestaurantOmniEngine.syncRestaurantMeta(businessId, none);
  return toldOrNot(await tellServer(businessId, none), "Logo removed.");
}

export async function showLogoOnBills(
  businessId: string,
  showLogo: boolean,
  actorEmail: string,
): Promise<SettingsOutcome> {
  const edited = withEdits(storedProfile(businessId), { "invoiceSettings.showLogo": showLogo });
  updateBusinessProfile(businessId, { invoiceSettings: edited.invoiceSettings }, actorEmail);
  RestaurantOmniEngine.syncRestaurantMeta(businessId, { showLogo });
  const done = `Show Shop Logo on Printed Bills turned ${showLogo ? "ON" : "OFF"}.`;
  return toldOrNot(await tellServer(businessId, { showLogo }), done);
}

const notEverywhere = "Settings saved locally, but cloud sync returned an error. Click Save All Settings to retry.";

const toldOrNot = ({ success }: { success: boolean }, done: string): SettingsOutcome => ({
  isSaved: success,
  message: success ? done : notEverywhere,
});

/** How many bills a reset would take away; nothing once the shop has closed a real day, since nothing is a trial then. */
export function trialBillsOf(businessId: string): number | undefined {
  const { bills, gallaClearances, restaurantMeta } = RestaurantOmniEngine.getState(businessId);
  const hasClosed =
    gallaClearances?.length > 0 || restaurantMeta?.gallaClearedAtIso || restaurantMeta?.dayStartCutoffIso;
  if (hasClosed || DukanStoreEngine.hasClosedADay(businessId, bills)) return undefined;
  return DukanStoreEngine.getState(businessId).bills.length + bills.length;
}

export const resetSwitches = {
  keepMenu: "Keep the menu",
  keepStaff: "Keep the staff",
  clearBills: "Clear bills",
  clearKots: "Clear kitchen tickets",
  clearUdhaar: "Clear udhaar",
  clearExpenses: "Clear kharcha",
  clearSuppliers: "Clear vendor khata",
  resetTables: "Free all tables",
} as const;
export type ResetOptions = Record<keyof typeof resetSwitches, boolean>;

/** Empties what was tried out before the first real customer; the server asks for the proof and goes first. */
export async function resetTestData(
  businessId: string,
  typed: string,
  options: ResetOptions,
): Promise<SettingsOutcome> {
  const confirmation = typed.trim();
  if (!confirmation) return { isSaved: false, message: "Enter your Password or type RESET DATA to confirm." };
  const answer = await callServer("/api/tenants/reset-data", {
    businessId,
    body: { confirmation, ...options },
    refused: "Verification failed. Enter Owner Password or type RESET DATA.",
    lost: "Failed to reset test data.",
  });
  if (!answer.success) return { isSaved: false, message: answer.message };
  if (options.clearBills || options.clearUdhaar) {
    const { endTriedPlansAndSave } = await import("../emi/billPlans.ts");
    const ended = await endTriedPlansAndSave(businessId);
    if (!ended.success) return { isSaved: false, message: ended.message };
  }
  const { keepStaff: _, ...tried } = options;
  RestaurantOmniEngine.resetRestaurantTestData(businessId, tried);
  DukanStoreEngine.resetTestData(tried, businessId);
  // All books at once are much for a settings screen to fetch; hardly anybody ever clears them.
  const { emptyBooks } = await import("../allBooks.ts");
  if (options.clearSuppliers) {
    const { RawMaterialSupplierEngine } = await import("../rawMaterials/rawMaterialSupplierEngine.ts");
    RawMaterialSupplierEngine.takeGoodsBack(businessId);
  }
  if (options.clearBills) {
    const { forgetOrders } = await import("../onlineStore/orders.ts");
    forgetOrders(businessId);
  }
  emptyBooks(businessId, options);
  const cleared = await whenSaved();
  if (!cleared.saved) return { isSaved: false, message: cleared.reason };
  return {
    isSaved: true,
    message: "Test Bills, KOTs, Udhaar & selected operational logs cleared! Ready for live billing.",
  };
}
