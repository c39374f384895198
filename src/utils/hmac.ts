/** Signatures of webhooks. They need no browser cryptography, which a page from a plain http address does not have. */
import { hmac } from "@noble/hashes/hmac.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";

/** The bare digest, in lower-case hexadecimal digits. */
export const hmacHex = (text: string, secret: string): string =>
  bytesToHex(hmac(sha256, utf8ToBytes(secret), utf8ToBytes(text)));

export const signHmac = (text: string, secret: string): string => `sha256=${hmacHex(text, secret)}`;

export function verifyHmac(signature: string | null | undefined, text: string, secret: string): boolean {
  if (!signature?.trim() || !secret) return false;
  return isSameText(signature, signHmac(text, secret));
}

/** Takes equally long wherever the two differ, so that nobody can guess a signature sign by sign. */
export function isSameText(given: string, expected: string): boolean {
  let difference = given.length ^ expected.length;
  for (let at = 0; at < expected.length; at++) difference |= given.charCodeAt(at) ^ expected.charCodeAt(at);
  return difference === 0;
}
