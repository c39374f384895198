/** Keys in versions: a rotation makes a new one, and what older ones encrypted stays readable until they are destroyed. */
import { refuse } from "../../../utils/legal/rights.ts";
import { memory, newKey, secureRandomBytes } from "./memory.ts";

export interface VersionedKey {
  keyVersion: number;
  /** A fresh copy of its 32 bytes. */
  keyBuffer: Uint8Array;
}

/** The built-in one forgets its keys with the page; an outside key service may stand in its place. */
export interface KeyProvider {
  providerId: string;
  providerType: string;
  status: string;
  getActiveKey(keyId: string): Promise<VersionedKey>;
  getKeyByVersion(keyId: string, version: number): Promise<VersionedKey | undefined>;
  /** Also begins a key that nobody has used yet. */
  rotateKey(keyId: string): Promise<{ newVersion: number }>;
  destroyKeyVersion(keyId: string, version: number): boolean;
}

const find = (keyId: string, version: number): VersionedKey | undefined => {
  const bytes = memory.now.keys.get(keyId)?.versions.get(version);
  return bytes && { keyVersion: version, keyBuffer: bytes.slice() };
};

const localKeyProvider: KeyProvider = {
  providerId: "kms_local_keystore",
  providerType: "LOCAL_EPHEMERAL",
  status: "ACTIVE",

  async getActiveKey(keyId) {
    const version = memory.now.keys.get(keyId)?.activeVersion;
    const key = version === undefined ? undefined : find(keyId, version);
    return key ?? refuse("KEY_NOT_FOUND", `Active encryption key '${keyId}' is unavailable.`);
  },

  getKeyByVersion: async (keyId, version) => find(keyId, version),

  async rotateKey(keyId) {
    const { keys } = memory.now;
    const key = keys.get(keyId);
    if (!key) {
      keys.set(keyId, newKey());
      return { newVersion: 1 };
    }
    key.activeVersion++;
    key.versions.set(key.activeVersion, secureRandomBytes(32));
    return { newVersion: key.activeVersion };
  },

  destroyKeyVersion: (keyId, version) => memory.now.keys.get(keyId)?.versions.delete(version) ?? false,
};

let provider = localKeyProvider;

export const getKeyProvider = (): KeyProvider => provider;
export function setKeyProvider(next: KeyProvider): void {
  provider = next;
}
