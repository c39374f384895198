/** What the console's server says about a shop, and how it is shown. */
import { getIndustryProfile, resolveIndustryType } from "../../../config/industryRegistry/index.ts";
import { normalizeShopCategory } from "../../../config/industryRegistry/shopCategories.ts";
import { last10 } from "../../../shared/phones.ts";

export interface ShopItem {
  tenantId: string;
  slug: string;
  shopName: string;
  ownerName: string;
  phoneNumber: string;
  email: string;
  loginId: string;
  address: string;
  city: string;
  businessCategory: string;
  industryType: string;
  platform: string;
  createdAt: string;
}

export interface ShopList {
  count: number;
  leads: ShopItem[];
  summary: {
    totalSignups: number;
    desktopExeSignups: number;
    webSignups: number;
    categoryCounts: Record<string, number>;
    cityCounts?: Record<string, number>;
  };
}

/** Raised when a shop moved between the list and the bin, so that both read again. */
export const SHOPS_CHANGED_EVENT = "quenvo:console-shops-changed";

/** The town, and the address where it says more. */
export function placeOf({ city, address }: Pick<ShopItem, "city" | "address">): string {
  return [...new Set([city.trim(), address.trim()])].filter(Boolean).join(" · ") || "Not Specified";
}

export const tradeOf = ({ businessCategory, industryType }: Pick<ShopItem, "businessCategory" | "industryType">) => ({
  label: normalizeShopCategory(businessCategory || industryType),
  profile: getIndustryProfile(resolveIndustryType(businessCategory || industryType)),
});

interface Credentials {
  ownerName: string;
  shopName: string;
  loginId: string;
  email: string;
  phoneNumber: string;
  newPassword: string;
}

/** What the operator sends to an owner who is waiting to sign in. */
export function credentialsMessage(given: Credentials, signInAddress: string): string {
  const { ownerName, shopName, loginId, email, phoneNumber, newPassword } = given;
  const password = newPassword
    ? [
        `🔐 *Temporary Password:* ${newPassword}`,
        "_(Login karne ke baad Settings mein apna naya password set kar sakte hain)_",
      ]
    : ["🔐 *Password:* Apna set kiya hua password ya Mobile OTP use karein."];
  return [
    "*QUENVO — ACCOUNT CREDENTIALS*",
    "",
    `Namaste *${ownerName || "Owner"}* ji,`,
    `Aapke shop *${shopName}* ke Quenvo login details ready hain:`,
    "",
    `🌐 *Login Link:* ${signInAddress}`,
    `🆔 *Login ID / Username:* ${loginId || email || phoneNumber}`,
    ...(email ? [`📧 *Registered Gmail:* ${email}`] : []),
    ...(phoneNumber ? [`📱 *Registered Mobile:* ${phoneNumber}`] : []),
    ...password,
    "",
    "_Powered by Vornaxa Solutions_",
  ].join("\n");
}

export const hasDigits = (phone: string): boolean => last10(phone) !== "";

/** No letter or digit that can be taken for another one. */
const letters = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";

export const drawPassword = (): string =>
  `QNW@${Array.from(crypto.getRandomValues(new Uint8Array(6)), (byte) => letters[byte % letters.length]).join("")}`;
