/** What partners' passwords are checked against. A page from a plain http address has no browser cryptography for it. */
import { scrypt } from "@noble/hashes/scrypt.js";
import { bytesToHex, hexToBytes } from "@noble/hashes/utils.js";
import { isSameText } from "../../utils/hmac.ts";

const cost = { N: 2 ** 14, r: 8, p: 1 };

/** `scrypt$<N>$<r>$<p>$<salt>$<key>` */
export function hashPartnerPassword(password: string): string {
  const salt = crypto.getRandomValues(new Uint8Array(16));
  const key = scrypt(password, salt, { ...cost, dkLen: 32 });
  return ["scrypt", cost.N, cost.r, cost.p, bytesToHex(salt), bytesToHex(key)].join("$");
}

export const isOlderHash = (stored: string): boolean => stored.startsWith("hash_");

export function isPartnerPassword(password: string, stored: string): boolean {
  if (isOlderHash(stored)) {
    const salt = import.meta.env?.VITE_PARTNER_LEGACY_SALT;
    return Boolean(salt) && isSameText(`hash_${password}_${salt}`, stored);
  }
  const [kind, n, r, p, salt = "", key = ""] = stored.split("$");
  if (kind !== "scrypt" || !key) return false;
  try {
    const found = scrypt(password, hexToBytes(salt), { N: Number(n), r: Number(r), p: Number(p), dkLen: 32 });
    return isSameText(bytesToHex(found), key);
  } catch {
    // A damaged record admits nobody.
    return false;
  }
}
