/** The shop and the person as every screen gets them: the signed-in session, completed by what this till has stored. */
import { DEFAULT_INDUSTRY, type IndustryType, resolveIndustryType } from "../../config/industryRegistry/counter.ts";
import { addressFromLine } from "../../shared/address.ts";
import { nowIso } from "../../shared/clock.ts";
import { ALL_STAFF_MODULE_KEYS, isAdminRoleCode, sanitizeAllowedModules } from "../../shared/staffModules.ts";
import type { ViewActor } from "../../ui/page/view.ts";
import type { AuthSession, AuthUser } from "../../utils/apiBase.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";

const unnamed = "My Quenvo";
const oldSampleDescription = "Premium Indian traditional sweets, savories, and fresh bakery products in Central Delhi.";

/** Nobody signed in: the demonstration shell of the developer mode. */
const shopOwner: ViewActor = {
  id: "usr_owner_default",
  name: "Shop Owner",
  email: "",
  mobile: "",
  photoUrl: "",
  roleCode: "OWNER",
  role: "CLIENT_ADMIN",
  isAdmin: true,
  allowedModules: ALL_STAFF_MODULE_KEYS,
};

export function actorOf(session: AuthSession | null): ViewActor {
  const user = session?.user;
  if (!user) return shopOwner;
  return {
    id: user.id,
    name: user.fullName || user.name || "Shop Owner",
    email: user.email || user.phoneNumber || "",
    mobile: user.phoneNumber || "",
    photoUrl: user.avatarUrl || "",
    roleCode: user.role,
    role: "CLIENT_ADMIN",
    isAdmin: isAdminRoleCode(user.role),
    allowedModules: sanitizeAllowedModules(user.allowedModules, user.role),
  };
}

/**
 * The signed-in person where it is the owner. Staff must not stand in: their number would be printed on the bills,
 * and the day's report would go to them.
 */
export const ownerOf = (session: Pick<AuthSession, "user"> | null): AuthUser | undefined =>
  String(session?.user.role).trim().toUpperCase() === "OWNER" ? session?.user : undefined;

export function shopOf(
  session: AuthSession | null,
  stored: BusinessProfile | undefined,
  fallback: () => BusinessProfile,
): BusinessProfile {
  const tenant = session?.tenant;
  if (!tenant) return stored ?? fallback();

  const named = (name?: string) => (name && name !== unnamed ? name : undefined);
  const legalName = tenant.legalName || tenant.tradeName || tenant.name || unnamed;
  const owner = ownerOf(session);
  const description = stored?.description === oldSampleDescription ? "" : stored?.description;
  return {
    ...(stored ?? fallback()),
    businessId: tenant.id,
    businessName: named(stored?.businessName) ?? (tenant.tradeName || legalName),
    legalBusinessName: named(stored?.legalBusinessName) ?? legalName,
    tagline: stored?.tagline || description || "",
    logoUrl: stored?.logoUrl || tenant.logoUrl || undefined,
    monoLogoUrl: stored?.monoLogoUrl || stored?.logoUrl || tenant.logoUrl || undefined,
    businessType: "OTHER",
    businessCategory: tenant.businessCategory || tenant.industryType || DEFAULT_INDUSTRY,
    ownerName: stored?.ownerName || owner?.fullName || owner?.name || "Shop Owner",
    ownerEmail: stored?.ownerEmail || owner?.email || tenant.email || "",
    ownerMobile: stored?.ownerMobile || owner?.phoneNumber || tenant.phone || "",
    address: stored?.address ?? addressFromLine(tenant.address),
    taxSettings: stored?.taxSettings ?? {
      gstin: "",
      taxStatus: "UNREGISTERED",
      legalName: tenant.legalName || "My Business",
      registeredState: "India",
      defaultTaxPreference: "EXCLUSIVE",
      eInvoicingEnabled: false,
    },
    currency: tenant.currencyCode || "INR",
    timezone: "Asia/Kolkata",
    financialYear: "APRIL_MARCH",
    invoiceSettings: stored?.invoiceSettings ?? {
      prefix: "BILL-",
      numberStart: 1001,
      showLogo: true,
      showGstin: false,
      showAddress: true,
      showPhone: true,
      showEmail: false,
      headerNote: "",
      defaultNotes: "Thank you for your business!",
      termsAndConditions: "",
    },
    onboardingStatus: "COMPLETED",
    currentOnboardingStep: 13,
    completedSteps: [1, 2, 3],
    updatedAt: stored?.updatedAt ?? nowIso(),
  };
}

/** As it is stored; screens take their words from it. */
export const shopTrade = (shop: BusinessProfile): string => shop.businessCategory || shop.businessType;

export const industryOf = (shop: BusinessProfile): IndustryType => resolveIndustryType(shopTrade(shop));
