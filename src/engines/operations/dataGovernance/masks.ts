/** What people without the right see of tax numbers, accounts, phones and addresses, also in what leaves the system. */
import type { PlatformActor } from "../actors.ts";
import { memory } from "./memory.ts";
import { checkPermission } from "./rights.ts";

export function maskTaxIdentifier(value: string): string {
  if (!value || value.length < 8) return "********";
  const [start, end] = value.length === 10 ? [5, 1] : value.length === 15 ? [7, 3] : [2, 2];
  return `${value.slice(0, start)}****${value.slice(-end)}`;
}

export const maskBankAccount = (value: string): string =>
  !value || value.length < 4 ? "****" : `******${value.replace(/\s/g, "").slice(-4)}`;

export function maskPhone(value: string): string {
  if (!value || value.length < 6) return "****";
  const phone = value.trim();
  return `${phone.slice(0, 3)} ***** *${phone.slice(-3)}`;
}

export function maskEmail(value: string): string {
  if (!value?.includes("@")) return "****@***.com";
  const [name = "", domain] = value.split("@");
  return `${name.length <= 2 ? `${name.slice(0, 1)}*` : `${name.slice(0, 2)}***`}@${domain}`;
}

/** Whether a key speaks of one of these, as a word of its own: the "pan" in `companyName` is none. */
const speaksOf = (key: string, ...words: string[]): boolean =>
  key
    .replace(/([a-z])([A-Z])|([A-Z])([A-Z][a-z])/g, "$1$3 $2$4")
    .split(/[^A-Za-z]+/)
    .some((word) => words.includes(word.toLowerCase()));

export function maskField(fieldKey: string, value: string, actor?: PlatformActor): string {
  const policy = memory.now.inventory.get(fieldKey)?.maskingPolicy ?? "UNMASKED";
  if (policy === "UNMASKED" || checkPermission(actor, "manage").allowed) return value;
  if (policy === "FULL_REDACT") return "•".repeat(8);
  if (speaksOf(fieldKey, "pan", "gstin")) return maskTaxIdentifier(value);
  if (speaksOf(fieldKey, "bank")) return maskBankAccount(value);
  if (speaksOf(fieldKey, "phone")) return maskPhone(value);
  if (speaksOf(fieldKey, "email")) return maskEmail(value);
  return `${value.slice(0, 2)}****${value.slice(-2)}`;
}

/** A copy of what is about to leave: never with a secret, and for most people with its numbers masked. */
export function validateExportPackage(
  data: unknown,
  actor: PlatformActor,
): { isAllowed: boolean; sanitizedData: unknown; violations: string[] } {
  const isPrivileged = checkPermission(actor, "manage").allowed;
  const violations: string[] = [];
  const clean = (key: string, value: unknown): unknown => {
    if (Array.isArray(value)) return value.map((member) => clean(key, member));
    if (value && typeof value === "object") {
      const members = Object.entries(value).filter(([name]) => {
        const isSecret = /password|rawToken|privateKey|secret/i.test(name);
        if (isSecret) violations.push(`Blocked export of secret key: ${name}`);
        return !isSecret;
      });
      return Object.fromEntries(members.map(([name, member]) => [name, clean(name, member)]));
    }
    const isMasked = !isPrivileged && typeof value === "string" && speaksOf(key, "bank", "pan", "gstin");
    return isMasked ? maskTaxIdentifier(value) : value;
  };
  // Through its text first: dates and the like become what the file will hold.
  const sanitizedData = clean("", JSON.parse(JSON.stringify(data ?? null)));
  return { isAllowed: !violations.length || isPrivileged, sanitizedData, violations };
}

export function validateBackupPackage(given: unknown): { isValid: boolean; error?: string } {
  const { metadata, data } = (given ?? {}) as { metadata?: { businessId?: string }; data?: unknown };
  if (!metadata || !data) {
    return { isValid: false, error: "Malformed backup package: missing metadata or data payload." };
  }
  return metadata.businessId
    ? { isValid: true }
    : { isValid: false, error: "Backup metadata missing businessId tenant scope." };
}
