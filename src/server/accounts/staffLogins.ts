/** What an owner fills in for a staff login: the level of access, and a login id of any form. */
import { phoneDigits } from "../../shared/phones.ts";
import { STAFF_LOGIN_EMAIL_DOMAIN, staffLoginEmail } from "../../shared/staffLogin.ts";
import type { RoleCode, StaffAccessLevel } from "../../shared/staffModules.ts";
import { firstText, normalizeEmailIdentifier } from "./identifiers.ts";

/** The system role behind each level, made when the level is first used. */
export const staffRoles: Record<StaffAccessLevel, { code: RoleCode; name: string; description: string }> = {
  CO_ADMIN: {
    code: "CO_ADMIN",
    name: "Co-Admin (Partner / Shift Admin)",
    description:
      "Full Partner Admin sharing live shop data, Dashboard, Billing, Galla, Expenses, Reports & Actor Audit (max 3 total Admins).",
  },
  CHEF_KITCHEN: {
    code: "STAFF_CHEF_KITCHEN",
    name: "Kitchen Chef",
    description:
      "Dedicated Chef Kitchen Dashboard: Live KOT queue, Table & Waiter details, Start Preparing -> Mark Ready to Serve.",
  },
  CASHIER: {
    code: "STAFF_CASHIER",
    name: "Cashier",
    description: "Cashier Dashboard: POS Bill Creation, Udhaar Khata Entry & Recovery, and Daily Expense (Kharcha).",
  },
  WAITER: {
    code: "STAFF_WAITER",
    name: "Waiter",
    description:
      "Mobile Waiter App: Tap Table (Vacant/Busy/Booked), pick dishes + cooking notes & send KOT stamped with Waiter Name.",
  },
  MANAGER: {
    code: "STAFF_MANAGER",
    name: "Manager",
    description:
      "Restaurant / Store Manager with configurable module access across billing, kitchen, stock, suppliers & reports.",
  },
  HELPER: {
    code: "STAFF_HELPER",
    name: "Helper",
    description: "Helper / Support Staff with Admin-selected screen permissions.",
  },
};

/** In this order, so that a "KOT helper" works in the kitchen. */
const levelWords: [RegExp, StaffAccessLevel][] = [
  [/CO[_-]ADMIN|PARTNER ADMIN/, "CO_ADMIN"],
  [/CHEF|KOT/, "CHEF_KITCHEN"],
  [/WAITER/, "WAITER"],
  [/MANAGER/, "MANAGER"],
  [/HELPER/, "HELPER"],
];

/** Reads a level from a form, a title or a stored role code; what says nothing is a cashier. */
export function parseAccessLevel(text: unknown): StaffAccessLevel {
  const words = typeof text === "string" ? text.toUpperCase() : "";
  return levelWords.find(([pattern]) => pattern.test(words))?.[1] ?? "CASHIER";
}

export interface StaffLogin {
  email: string;
  phone: string;
  /** The address was made from a short login id and belongs to nobody's mailbox. */
  isMadeUp: boolean;
}

export function readStaffLogin(body: Record<string, unknown>): StaffLogin {
  const identifier = firstText(body, "identifier");
  const isAddress = identifier.includes("@");
  const email = normalizeEmailIdentifier(firstText(body, "email") || (isAddress ? identifier : ""));
  const phone = normalizeStaffPhone(firstText(body, "phone") || (isAddress ? "" : identifier));
  if (email) return { email, phone, isMadeUp: email.endsWith(`@${STAFF_LOGIN_EMAIL_DOMAIN}`) };
  const isName = !isAddress && !normalizeStaffPhone(identifier);
  const madeUp = staffLoginEmail(firstText(body, "username") || (isName ? identifier : ""));
  return { email: madeUp, phone, isMadeUp: madeUp !== "" };
}

/** Digits anywhere in the text: ten of them are an Indian number, up to thirteen one with its country code. */
export function normalizeStaffPhone(text: unknown): string {
  const digits = phoneDigits(text);
  if (/^0\d{10}$/.test(digits)) return `+91${digits.slice(1)}`;
  if (digits.length === 10) return `+91${digits}`;
  return digits.length > 10 && digits.length <= 13 ? `+${digits}` : "";
}
