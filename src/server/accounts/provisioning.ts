/** A shop for everyone who signs in: the one they already work in, else a new one of their own. */
import { randomBytes } from "node:crypto";
import { refuse } from "../http/route.ts";
import { isStaffMember, liveMemberships } from "./sessions.ts";
import { accounts, type Membership, type NewTenant, type SignedIn, type Tenant, type User } from "./store.ts";

export interface ShopWishes {
  businessName?: string;
  businessCategory?: string;
  industryType?: string;
  signupSource?: string;
}

/** For somebody signed in; what one shop gave opens no other, and makes none. */
export function provisionShopFor({ session, account }: SignedIn, wishes?: ShopWishes) {
  if (session.isShopOnly) refuse(403, "STAFF_SUSPENDED", pausedMessage);
  return provisionShopForUser(account.user, wishes);
}
const pausedMessage = "Your staff access has been paused by the Shop Owner.";

export async function provisionShopForUser(
  user: User,
  wishes: ShopWishes = {},
): Promise<{ membership: Membership; isNewShop: boolean }> {
  const account = await accounts().findById(user.id);
  const [oldest] = account ? liveMemberships(account) : [];
  if (oldest) return { membership: oldest, isNewShop: false };
  if (account?.memberships.some((place) => place.status === "SUSPENDED" && isStaffMember(place))) {
    refuse(403, "STAFF_SUSPENDED", pausedMessage);
  }
  if (account?.memberships.some((place) => place.needsShopPassword)) {
    refuse(403, "SHOP_PASSWORD_NEEDED", "Sign in with the password or PIN that your shop gave you.");
  }
  return accounts().openShop(user.id, newShopFor(user, wishes));
}

/** The shop of someone who signed in before telling anything about it; its details are still to come. */
export function newShopFor(
  owner: Pick<User, "fullName" | "email" | "phoneNumber">,
  { businessName, businessCategory, industryType, signupSource }: ShopWishes,
): NewTenant {
  const name = businessName?.trim() || shopNameFor(owner.fullName);
  return {
    slug: makeTenantSlug(name),
    legalName: name,
    tradeName: name,
    industryType: mapIndustryToTenantType(businessCategory || industryType),
    businessCategory: businessCategory || null,
    phone: owner.phoneNumber,
    email: owner.email,
    signupSource: normalizeSignupSource(signupSource),
  };
}

const shopNameFor = (fullName: string): string =>
  fullName && fullName !== "Dukan Owner" && !fullName.startsWith("Merchant ") ? `${fullName}'s Dukan` : "My Quenvo";

type TenantIndustryType = Tenant["industryType"];
const industryTypes: readonly TenantIndustryType[] = [
  "STANDARD_RETAIL",
  "RESTAURANT",
  "MOBILE_ELECTRONICS",
  "USED_CAR_DEALER_AUTO",
  "SERVICES",
  "CUSTOM",
];
/** In this order: the first that fits decides. */
const industryWords: [RegExp, TenantIndustryType][] = [
  [/CAR|AUTO/, "USED_CAR_DEALER_AUTO"],
  [/MOBILE|ELECTRONIC/, "MOBILE_ELECTRONICS"],
  [/RESTAURANT|CAFE|FOOD/, "RESTAURANT"],
  [/SERVICE|SALON|CLINIC/, "SERVICES"],
];

export function mapIndustryToTenantType(category: unknown): TenantIndustryType {
  const text = String(category ?? "").toUpperCase();
  return (
    industryTypes.find((type) => type === text) ??
    industryWords.find(([words]) => words.test(text))?.[1] ??
    "STANDARD_RETAIL"
  );
}

/** "Sharma Kirana" becomes "sharma-kirana-3fa91c". */
export function makeTenantSlug(seed: string): string {
  const words = seed
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, "-")
    .replace(/^-|-$/g, "")
    .slice(0, 24);
  return `${words || "dukan"}-${randomBytes(3).toString("hex")}`;
}

export const normalizeSignupSource = (text: unknown): "DESKTOP_EXE" | "WEB" =>
  String(text ?? "")
    .toUpperCase()
    .includes("DESKTOP")
    ? "DESKTOP_EXE"
    : "WEB";
