/**
 * Fields encrypted with AES-256-GCM. The cipher is the library's and not the browser's own, which a page from a plain http
 * address does not have; the bytes are the same.
 */
import { gcm } from "@noble/ciphers/aes.js";
import { base64ToBytes, bytesToBase64 } from "../../../shared/base64.ts";
import { nowIso } from "../../../shared/clock.ts";
import { Refused } from "../../../shared/refused.ts";
import { refuse } from "../../../utils/legal/rights.ts";
import { getKeyProvider } from "./keys.ts";
import { DEFAULT_KEY_ID, secureRandomBytes } from "./memory.ts";
import type { EncryptedFieldEnvelope, FieldCryptoContext } from "./types.ts";

/**
 * In bytes. The cipher returns the tag attached to the end of the ciphertext, while the envelope
 * keeps the two apart, so both directions cut or join at this length.
 */
const tagLength = 16;
const ivLength = 12;

/**
 * The bytes that the tag covers besides the ciphertext, such as
 * `biz_delhi_retail_01:NOTE:r1:customer.note`. Another order or separator would make every
 * envelope sealed before unreadable.
 */
const boundTo = ({ tenantId, purpose, recordId, fieldKey }: FieldCryptoContext): Uint8Array =>
  new TextEncoder().encode([tenantId, purpose, recordId, fieldKey].join(":"));

/**
 * Seals under the key's active version and writes that version into the envelope, so that the
 * field can still be read after a rotation. Bad input is refused with a code of its own; whatever
 * fails later, a missing key included, comes out as ENCRYPTION_FAILED with the first error's
 * message.
 */
export async function encryptField(
  plaintext: string,
  context: FieldCryptoContext,
  keyId = DEFAULT_KEY_ID,
): Promise<EncryptedFieldEnvelope> {
  if (typeof plaintext !== "string") refuse("INVALID_INPUT", "Plaintext to encrypt must be a valid string.");
  if (!(context?.tenantId && context.purpose && context.recordId && context.fieldKey)) {
    const needed = "Cryptographic context binding requires tenantId, purpose, recordId, and fieldKey.";
    refuse("MISSING_AAD_CONTEXT", needed);
  }
  try {
    const { keyVersion, keyBuffer } = await getKeyProvider().getActiveKey(keyId);
    // Drawn anew for each call: GCM loses its protection when an IV is used twice under one key.
    const iv = secureRandomBytes(ivLength);
    const sealed = gcm(keyBuffer, iv, boundTo(context)).encrypt(new TextEncoder().encode(plaintext));
    return {
      keyId,
      keyVersion,
      algorithm: "AES-256-GCM",
      iv: bytesToBase64(iv),
      ciphertext: bytesToBase64(sealed.subarray(0, -tagLength)),
      authTag: bytesToBase64(sealed.subarray(-tagLength)),
      aadContext: { ...context },
      createdAt: nowIso(),
    };
  } catch (error) {
    const reason = (error instanceof Error && error.message) || "Cryptographic operation failed.";
    return refuse("ENCRYPTION_FAILED", reason);
  }
}

/**
 * Compares the caller with the stored context before it fetches a key. The tenant has to match in
 * any case, the record only if the caller names one.
 */
export async function decryptField(
  envelope: EncryptedFieldEnvelope,
  caller: { tenantId: string; recordId?: string },
): Promise<string> {
  // The ciphertext is tested by its type because an empty text encrypts to no bytes at all, and
  // its empty string would otherwise count as missing.
  if (!(envelope?.iv && envelope.authTag && typeof envelope.ciphertext === "string")) malformed();
  const { keyId, keyVersion, aadContext: context } = envelope;
  if (!caller?.tenantId || context?.tenantId !== caller.tenantId) {
    const sentence = `Cross-tenant ciphertext access rejected. Expected tenant '${context?.tenantId}', got '${caller?.tenantId}'.`;
    refuse("TENANT_CONTEXT_MISMATCH", sentence);
  }
  if (caller.recordId && caller.recordId !== context.recordId) {
    refuse("RECORD_CONTEXT_MISMATCH", "Ciphertext bound to different record identity.");
  }
  try {
    // Asks for the version in the envelope and not the active one. A destroyed version comes back
    // as undefined and is refused here.
    const key =
      (await getKeyProvider().getKeyByVersion(keyId, keyVersion)) ??
      refuse("KEY_VERSION_NOT_FOUND", `Key '${keyId}' version ${keyVersion} not available in keystore.`);
    const iv = base64ToBytes(envelope.iv);
    const ciphertext = base64ToBytes(envelope.ciphertext);
    const tag = base64ToBytes(envelope.authTag);
    if (iv.length !== ivLength || tag.length !== tagLength) return malformed();
    // Puts back the layout that the cipher expects: 5 bytes of ciphertext make 21 in all, with the
    // tag from index 5.
    const sealed = new Uint8Array(ciphertext.length + tagLength);
    sealed.set(ciphertext);
    sealed.set(tag, ciphertext.length);
    return new TextDecoder().decode(gcm(key.keyBuffer, iv, boundTo(context)).decrypt(sealed));
  } catch (error) {
    // A missing key keeps its own code, since it says nothing about the ciphertext; other errors
    // from this block end in the same refusal.
    if (error instanceof Refused && error.code === "KEY_VERSION_NOT_FOUND") throw error;
    // Why it failed would help whoever changed it.
    return refuse("AUTH_TAG_VERIFICATION_FAILED", "Ciphertext corrupted, tampered with, or invalid auth tag.");
  }
}

const malformed = () => refuse("MALFORMED_ENVELOPE", "Invalid ciphertext envelope structure.");
