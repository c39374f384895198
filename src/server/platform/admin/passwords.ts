/** The one password of the platform's console. */
import { timingSafeEqual } from "node:crypto";
import { scryptSecret, sha256, verifyStaffPassword } from "../../accounts/secrets.ts";
import { settings } from "../../settings.ts";
import { getAdminSecurityConfig } from "./security.ts";

const weakPasswords = ["1234", "12345", "123456", "12345678", "0000", "password", "admin123", "admin1234"];
const isWeak = (password: string): boolean => weakPasswords.includes(password.toLowerCase());

/** Why a password is refused; nothing when it will do. */
export function validateStrongAdminPassword(password: string): string | undefined {
  const { length } = password.trim();
  if (length < 8 || length > 64) return "Super Admin password must be 8 to 64 characters long.";
  if (isWeak(password.trim())) {
    return "Please choose a strong Super Admin password (weak/default PINs like 1234 are not allowed).";
  }
  return undefined;
}

export const hashAdminSecret = (secret: string): Promise<string> => scryptSecret(secret.trim());

/** A value that somebody wrote into the record by hand is compared as it stands. */
export async function verifyAdminSecretHash(candidate: string, stored: string | null): Promise<boolean> {
  if (!candidate || !stored) return false;
  return stored.startsWith("scrypt$") ? verifyStaffPassword(candidate, stored) : isSameSecret(candidate, stored);
}

/** The start-up password counts only while none is stored. */
export async function verifySubmittedAdminPin(typed: string): Promise<boolean> {
  const candidate = typed.trim();
  if (!candidate || isWeak(candidate)) return false;
  const { pinHash } = await getAdminSecurityConfig();
  if (pinHash) return verifyAdminSecretHash(candidate, pinHash);
  const first = settings.superAdminPin;
  return first.length >= 6 && !isWeak(first) && isSameSecret(candidate, first);
}

/** Compared in the same time wherever they differ; an unset secret equals nothing. */
export const isSameSecret = (given: string, secret: string): boolean =>
  secret !== "" && timingSafeEqual(Buffer.from(sha256(given)), Buffer.from(sha256(secret)));
