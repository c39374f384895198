/** Whether a customer's account is in use. It is a flag for callers: nothing is deleted, and it can be turned back. */
import { nowIso } from "../../shared/clock.ts";
import { logChange, tellOfLegalChange } from "../legal/auditLog.ts";
import { assertGiven, assertOwnRecord, type TrustActor } from "../legal/rights.ts";
import { memory } from "./records.ts";
import { seedAccounts } from "./seeds.ts";
import type { AccountStatusRecord } from "./types.ts";

/**
 * A customer without a record counts as active, and so does an id that nobody has; this does not
 * tell whether the customer exists.
 */
export const getAccountStatus = (customerId: string): AccountStatusRecord["status"] =>
  memory.now.accounts.get(customerId)?.status ?? "ACTIVE";

export const isAccountActive = (customerId: string): boolean => getAccountStatus(customerId) === "ACTIVE";

/** Accounts alone go back to their beginning; everything else stays. */
export function resetToSeedState(): void {
  // Puts a new set of records in place of the old one, then tells the listeners; no audit entry is
  // written.
  memory.now.accounts = seedAccounts();
  tellOfLegalChange();
}

export function requestAccountDeactivation(
  customerId: string,
  reason: string,
  actor: TrustActor,
  feedback?: string,
): AccountStatusRecord {
  // All three checks stand before the first write, so a failed one leaves the record and the log
  // untouched.
  assertGiven(customerId, "Customer ID is required for deactivation");
  assertGiven(reason?.trim(), "Stated reason is mandatory for account deactivation");
  assertOwnRecord(actor, customerId, "Cannot deactivate another customer account");
  const now = nowIso();
  const before = memory.now.accounts.get(customerId);
  // Deactivating twice keeps the first requestedAt and moves deactivatedAt: asked on Monday and
  // again on Friday, the record says requested Monday, deactivated Friday. Earlier feedback also
  // survives unless new feedback replaces it. After a reactivation the record starts afresh.
  const record: AccountStatusRecord = {
    ...(before?.status === "DEACTIVATED" ? before : { customerId, status: "DEACTIVATED", requestedAt: now }),
    deactivatedAt: now,
    reason: reason.trim(),
  };
  if (feedback) record.feedback = feedback;
  memory.now.accounts.set(customerId, record);
  // Only the passage from active to deactivated is logged. A repeat changes the record, so
  // listeners are told, but the audit log gains no second entry.
  if (before?.status === "DEACTIVATED") tellOfLegalChange();
  else {
    logChange(actor, {
      action: "ACCOUNT_DEACTIVATED",
      targetType: "ACCOUNT",
      targetId: customerId,
      details: `Account deactivated for customer ${customerId}. Financial/ledger records preserved.`,
      metadata: { reason, feedback },
    });
  }
  return record;
}

export function reactivateAccount(customerId: string, actor: TrustActor): AccountStatusRecord {
  assertGiven(customerId, "Customer ID is required for reactivation");
  assertOwnRecord(actor, customerId, "Cannot reactivate another customer account");
  // Built from nothing, so the reason, feedback and dates of the deactivation leave the record;
  // the reason and feedback remain in the audit entry written at that time. An account already
  // active is accepted too and logged again.
  const record: AccountStatusRecord = { customerId, status: "ACTIVE", reactivatedAt: nowIso() };
  memory.now.accounts.set(customerId, record);
  logChange(actor, {
    action: "ACCOUNT_REACTIVATED",
    targetType: "ACCOUNT",
    targetId: customerId,
    details: `Customer account ${customerId} reactivated successfully.`,
    metadata: {},
  });
  return record;
}
