/**
 * Where the secrets of connected accounts go: in, and never out again. They are sealed with a key that this process
 * draws at its start and tells nobody, so no screen, log, error or backup can hold more than a reference.
 */
import { xchacha20poly1305 } from "@noble/ciphers/chacha.js";
import { managedNonce, randomBytes } from "@noble/ciphers/utils.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { bytesToBase64 } from "../../shared/base64.ts";

export interface VaultCredential {
  accessTokenRef: string;
  /** Each sealed; empty when none was given. */
  encryptedToken: string;
  webhookSecret: string;
  appSecret: string;
}

const key = randomBytes(32);
const randomSecret = (): string => bytesToHex(randomBytes(32));

/** Signs the events that are tried out here; drawn anew at each start. */
export const defaultWebhookSecret = randomSecret();
const defaultAppSecret = randomSecret();

const vault = new Map<string, VaultCredential>();
export const secureCredentialVault: ReadonlyMap<string, VaultCredential> = vault;

export function storeSecureCredentials(
  refId: string,
  rawToken = "",
  webhookSecret = defaultWebhookSecret,
  appSecret = defaultAppSecret,
): void {
  vault.set(refId, {
    accessTokenRef: refId,
    encryptedToken: sealed(rawToken),
    webhookSecret: sealed(webhookSecret),
    appSecret: sealed(appSecret),
  });
}

function sealed(secret: string): string {
  if (!secret) return "";
  const bytes = managedNonce(xchacha20poly1305)(key).encrypt(utf8ToBytes(secret));
  return `enc_vault_${bytesToBase64(bytes)}`;
}
