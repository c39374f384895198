/** Passwords, staff PINs and session tokens: how they are made, stored and compared. */
import { createHash, randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from "node:crypto";
import type { Request } from "express";

const SCRYPT_PREFIX = "scrypt";
const cost: ScryptOptions = { N: 16384, r: 8, p: 1 };
const keyLength = 64;

/** The stored form of a password or a four-digit staff PIN: `scrypt$<salt>$<key>`. */
export async function hashStaffPassword(plainPassword: string): Promise<string> {
  if ((plainPassword ?? "").length < 4) throw new Error("Password must be at least 4 characters long.");
  return scryptSecret(plainPassword);
}

export async function verifyStaffPassword(plainPassword: unknown, storedHash: unknown): Promise<boolean> {
  if (typeof plainPassword !== "string" || !plainPassword || typeof storedHash !== "string") return false;
  const [scheme, salt, key, ...more] = storedHash.split("$");
  if (scheme !== SCRYPT_PREFIX || !salt || !key || more.length > 0) return false;
  const stored = Buffer.from(key, "hex");
  if (stored.length !== keyLength) return false;
  return timingSafeEqual(await deriveKey(plainPassword, salt), stored);
}

/** Hashes any secret, whatever its length; `verifyStaffPassword` checks it. */
export async function scryptSecret(secret: string): Promise<string> {
  const salt = randomBytes(16).toString("hex");
  return [SCRYPT_PREFIX, salt, (await deriveKey(secret, salt)).toString("hex")].join("$");
}

/**
 * Derives on the runtime's worker threads, so that a morning's sign-ins never hold up a bill. Two at a time,
 * because the same few threads also read and write the shops' files.
 */
async function deriveKey(secret: string, salt: string): Promise<Buffer> {
  while (deriving >= 2) await new Promise<void>((resolve) => waiting.push(resolve));
  deriving++;
  try {
    return await new Promise<Buffer>((resolve, reject) =>
      scrypt(secret, salt, keyLength, cost, (error, key) => (error ? reject(error) : resolve(key))),
    );
  } finally {
    deriving--;
    waiting.shift()?.();
  }
}
let deriving = 0;
const waiting: (() => void)[] = [];

export const generateRawSessionToken = (): string => `zrs_${randomBytes(32).toString("hex")}`;

export const sha256 = (text: string): string => createHash("sha256").update(text).digest("hex");

/** Only this is stored: whoever reads the database still cannot sign in. */
export const hashSessionToken = sha256;

export function extractBearerToken(request: Pick<Request, "headers">): string {
  const header = request.headers.authorization;
  return typeof header === "string" && header.startsWith("Bearer ") ? header.slice(7).trim() : "";
}
