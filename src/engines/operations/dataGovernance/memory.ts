/** The register of the system's data, its keys included. It ends with the page, and what was encrypted with it. */
import { Refused } from "../../../shared/refused.ts";
import { memoryOf } from "../../../utils/memory.ts";
import { PLATFORM } from "../actors.ts";
import { seedInventory, seedPolicies } from "./inventory.ts";
import type { DataInventoryEntry, ErasureCertificate, LegalHold, RetentionPolicy } from "./types.ts";

/**
 * New fields are encrypted under the active version; the others stay only for reading what they
 * encrypted.
 */
export interface StoredKey {
  activeVersion: number;
  /**
   * Destroying a version deletes its entry, and its number is not given out again by a rotation,
   * which counts up from the active one.
   */
  versions: Map<number, Uint8Array>;
}

interface RegisterState {
  inventory: Map<string, DataInventoryEntry>;
  policies: Map<string, RetentionPolicy>;
  holds: Map<string, LegalHold>;
  certificates: Map<string, ErasureCertificate>;
  keys: Map<string, StoredKey>;
}

export const DEFAULT_KEY_ID = "kms_master_data_key";

/**
 * Throws where there is no secure source instead of falling back to a weaker one, as both keys and
 * IVs come from here.
 */
export function secureRandomBytes(count: number): Uint8Array {
  if (!globalThis.crypto?.getRandomValues) {
    throw new Refused(
      "INVALID",
      "CRYPTO_UNAVAILABLE: This browser offers no secure random source (crypto.getRandomValues).",
    );
  }
  return crypto.getRandomValues(new Uint8Array(count));
}

/**
 * Starts at version 1, the number that a rotation reports for a key nobody has used yet.
 */
export const newKey = (): StoredKey => ({ activeVersion: 1, versions: new Map([[1, secureRandomBytes(32)]]) });

/**
 * Each run of this builder draws new random keys, so an envelope sealed under one state can't be
 * opened under another built later.
 */
export const memory = memoryOf(
  (): RegisterState => ({
    inventory: new Map(seedInventory().map((entry) => [entry.fieldKey, entry])),
    policies: new Map(seedPolicies().map((policy) => [policy.policyId, policy])),
    holds: new Map(),
    certificates: new Map(),
    keys: new Map([DEFAULT_KEY_ID, "kms_tenant_pii_key", "kms_financial_ledger_key"].map((id) => [id, newKey()])),
  }),
);

/** The stored records themselves. No tenant, "ALL" and "PLATFORM" ask for everybody's. */
export const ofTenant = <Row extends { tenantId: string }>(rows: Iterable<Row>, tenantId?: string): Row[] =>
  [...rows].filter((row) => !tenantId || tenantId === "ALL" || tenantId === PLATFORM || row.tenantId === tenantId);
