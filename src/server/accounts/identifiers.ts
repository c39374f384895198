/** What people type to say who they are, brought into the one form that is stored and compared. */
import { last10, longestEmail, phoneDigits } from "../../shared/phones.ts";
import { refuse } from "../http/route.ts";
import type { Identifier } from "./records.ts";

/** "+91" and ten digits, or "+" and 10 to 15 digits; "" when the text holds no phone number. */
export function normalizeIndianPhone(text: unknown): string {
  const digits = phoneDigits(text);
  if (/^0[6-9]\d{9}$/.test(digits)) return `+91${digits.slice(1)}`;
  if (/^[6-9]\d{9}$/.test(digits)) return `+91${digits}`;
  return /^\d{10,15}$/.test(digits) ? `+${digits}` : "";
}

/** Lower-case; "" when the text is no e-mail address. */
export function normalizeEmailIdentifier(text: unknown): string {
  const email = String(text ?? "")
    .trim()
    .toLowerCase();
  return email.length <= longestEmail && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) ? email : "";
}

/** An address that mail can reach; those made for staff logins end in ".local". */
export function isUsableRegisteredEmail(text: unknown): boolean {
  const email = normalizeEmailIdentifier(text);
  return email !== "" && !email.endsWith(".local");
}

/** "ra***@example.in" */
export function maskEmailAddress(text: unknown): string {
  const email = String(text ?? "")
    .trim()
    .toLowerCase();
  const at = email.indexOf("@");
  if (at < 2) return email;
  return email.slice(0, 2) + "*".repeat(Math.min(Math.max(at - 2, 2), 5)) + email.slice(at);
}

export function readIdentifier(typed: string): Identifier | undefined {
  const text = typed.trim();
  if (!text) return undefined;
  const email = text.includes("@") ? normalizeEmailIdentifier(text) : "";
  if (email) return { kind: "email", key: email, text };
  const phone = typedPhone(text);
  if (phone) return { kind: "phone", key: phone, text };
  return { kind: "name", key: text.toLowerCase(), text };
}

/** A name with ten digits in it, such as a shop's on the web, is no phone number. */
export const typedPhone = (text: string): string => (/[\p{L}@_]/u.test(text) ? "" : normalizeIndianPhone(text));

export const isSamePhone = (one: unknown, other: unknown): boolean =>
  last10(one).length === 10 && last10(one) === last10(other);

/** The first field of the body that holds something, trimmed. An object or a list where a text belongs is refused. */
export function firstText(body: Record<string, unknown>, ...fields: string[]): string {
  for (const field of fields) {
    const value = body[field];
    if (value === undefined || value === null || value === false) continue;
    if (typeof value === "object") refuse(400, "VALIDATION_ERROR", `"${field}" must be a text.`);
    const text = String(value).trim();
    if (text) return text;
  }
  return "";
}
