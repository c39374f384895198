/*
 * Counts what the register holds at the moment of the call; no total is stored, so none can go
 * stale. Pending erasures come from the deletion engine, which owns the requests, and the key
 * status from whichever provider is set.
 */
import { DataDeletionEngine } from "../../../utils/customerTrust/index.ts";
import { getKeyProvider } from "./keys.ts";
import { memory } from "./memory.ts";
import type { DataGovernanceMetrics, DataInventoryEntry } from "./types.ts";

export const getDataInventory = (_tenantId?: string): DataInventoryEntry[] => [...memory.now.inventory.values()];

export function getMetrics(): DataGovernanceMetrics {
  const { policies, holds, certificates } = memory.now;
  const inventory = getDataInventory();
  // Each class starts at zero, so that one without fields reads 0 and the loop can simply add.
  const classifiedCounts = { PUBLIC: 0, INTERNAL: 0, CONFIDENTIAL: 0, RESTRICTED: 0 };
  for (const { classification } of inventory) classifiedCounts[classification]++;
  return {
    totalInventoryFields: inventory.length,
    classifiedCounts,
    encryptedFieldCount: inventory.filter((entry) => entry.encryptionStatus === "ENCRYPTED_AES_256_GCM").length,
    activeRetentionPolicies: policies.size,
    activeLegalHolds: [...holds.values()].filter(({ status }) => status === "ACTIVE").length,
    pendingErasureRequests: DataDeletionEngine.getAllRequests().filter(({ status }) =>
      ["REQUESTED", "UNDER_REVIEW", "APPROVED"].includes(status),
    ).length,
    completedCertificates: certificates.size,
    keyProviderStatus: getKeyProvider().status,
  };
}
