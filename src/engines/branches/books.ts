/** The documents of a business's branches, and the trail that every change of them leaves. */
import { nowIso } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import { beginBranches, beginCounters } from "./firstBranches.ts";
import type { ActiveStoreContext, BillingCounter, Branch, BranchAuditLog, StockTransfer } from "./types.ts";

/**
 * One event stands for branches, counters, transfers and the active context alike, so a listener
 * learns that something changed but not which of them.
 */
export const BRANCHES_UPDATED_EVENT = "tolvenu:branches-updated";
const updatedEvent = BRANCHES_UPDATED_EVENT;

/**
 * `begin` supplies the first branches of a shop that has none stored yet; reading them does not
 * write them down.
 */
export const branches = defineRecordList<Branch>({
  prefix: "tolvenu_branches_v1_",
  updatedEvent,
  begin: beginBranches,
  backup: "shop",
  reset: "never",
});
export const counters = defineRecordList<BillingCounter>({
  prefix: "tolvenu_counters_v1_",
  updatedEvent,
  begin: beginCounters,
  backup: "shop",
  reset: "never",
});
/** Newest first. */
export const transfers = defineRecordList<StockTransfer>({
  prefix: "tolvenu_stock_transfers_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
/** Newest first. */
export const auditLogs = defineRecordList<BranchAuditLog>({
  prefix: "tolvenu_branch_audit_v1_",
  backup: "shop",
  reset: "never",
});

const contextPrefix = "tolvenu_active_store_ctx_v1_";
export const activeContext = defineBook<ActiveStoreContext>({
  keyOf: (businessId) => `${contextPrefix}${businessId}`,
  // Recognizes the keys that keyOf builds, so both must go on using the same prefix.
  isKey: (key) => key.startsWith(contextPrefix),
  // Until a device has chosen a branch and a counter, it stands at "ALL" for both.
  blank: (businessId) => ({
    businessId,
    activeBranchId: "ALL",
    activeBranchName: "All Branches",
    activeCounterId: "ALL",
    activeCounterName: "All Registers",
    isAllBranchesView: false,
  }),
  backup: { staysHere: "Each device works in a branch of its own." },
  reset: "never",
});
// The record lists above raise the event through their `updatedEvent` option; for this book it is
// raised by hand.
activeContext.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));

const mostAuditLogs = 500;

/**
 * Adds one entry at the front of the business's trail and returns it with its id and time. The
 * trail holds at most 500, so entry 501 pushes out the oldest. No update event is raised, as
 * `auditLogs` is defined without one.
 */
export function logBranchAudit(entry: Omit<BranchAuditLog, "logId" | "timestamp">): BranchAuditLog {
  const { businessId } = entry;
  // The time stands after the spread, so a timestamp slipped in by a caller cannot replace it.
  const log = { logId: newId("baudit", 5), ...entry, timestamp: nowIso() };
  auditLogs.advance(businessId, withNewest(log, auditLogs.read(businessId), mostAuditLogs));
  return log;
}

export const getBranchAuditLogs = (businessId: string): readonly BranchAuditLog[] => auditLogs.read(businessId);
