/** The billing counters of the branches: who sits there, and which devices stand on them. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { replaced } from "../../shared/lists.ts";
import { refused } from "../../shared/refused.ts";
import { counters, logBranchAudit } from "./books.ts";
import type { BillingCounter, CounterOutcome, NewCounter } from "./types.ts";

/** How branches and counters are told apart: "br-01 " is the same as "BR-01". */
export const asCode = (code: string): string => code.trim().toUpperCase();

/**
 * "ALL" is a reserved word here and not an id: it gives the counters of all branches, whatever
 * their status.
 */
export function listCounters(businessId: string, branchId = "ALL"): readonly BillingCounter[] {
  const known = counters.read(businessId);
  return branchId === "ALL" ? known : known.filter((counter) => counter.branchId === branchId);
}

export const getCounterById = (businessId: string, counterId: string): BillingCounter | null =>
  counters.read(businessId).find((counter) => counter.counterId === counterId) ?? null;

/**
 * Works like createBranch: refusals come first, then one write to the list and one audit entry. A
 * missing code or name becomes an empty string and is refused as INCOMPLETE.
 */
export function createCounter(input: NewCounter): CounterOutcome {
  const { businessId, branchId, isDefault = false, actorUserId = "usr_admin", actorUserName = "Admin" } = input;
  const counterCode = asCode(input.counterCode ?? "");
  const name = (input.name ?? "").trim();
  if (!businessId || !branchId || !counterCode || !name)
    return refused("INCOMPLETE", "Business ID, Branch ID, counter code, and name are required.");
  const known = counters.read(businessId);
  // A code has to be unique within its branch, not within the business, so two branches may both
  // have a "CTR-01".
  const neighbours = known.filter((counter) => counter.branchId === branchId);
  if (neighbours.some((counter) => asCode(counter.counterCode) === counterCode))
    return refused("CODE_TAKEN", `Counter code '${counterCode}' already exists in this branch.`);

  const now = nowIso();
  // The first counter of a branch becomes its default even if nobody asked for that, so a branch
  // with counters starts out with a default one.
  const counter: BillingCounter = {
    counterId: newId("cnt", 4),
    businessId,
    branchId,
    counterCode,
    name,
    status: "ACTIVE",
    assignedEmployeeId: input.assignedEmployeeId,
    assignedEmployeeName: input.assignedEmployeeName,
    printerDeviceId: input.printerDeviceId,
    scannerDeviceId: input.scannerDeviceId,
    cashDrawerDeviceId: input.cashDrawerDeviceId,
    isDefault: isDefault || neighbours.length === 0,
    createdAt: now,
    updatedAt: now,
  };
  // Marks are cleared just when the caller asked for a new default. A counter that is the default
  // for being the first has no neighbour whose mark could be in the way.
  counters.advance(businessId, [...(isDefault ? withoutDefaultIn(branchId, known) : known), counter]);
  logBranchAudit({
    businessId,
    eventType: "COUNTER_CREATED",
    actorId: actorUserId,
    actorName: actorUserName,
    branchId,
    counterId: counter.counterId,
    details: `Created counter '${name}' [${counterCode}] in branch ${branchId}`,
    after: counter,
  });
  return { success: true, counter };
}

/**
 * Touches one branch alone, because each branch has a default counter of its own.
 */
const withoutDefaultIn = (branchId: string, known: readonly BillingCounter[]): readonly BillingCounter[] =>
  known.map((counter) =>
    counter.branchId === branchId && counter.isDefault ? { ...counter, isDefault: false } : counter,
  );

/**
 * Merges the changes over the stored counter. Its id, business and creation time stay fixed, since
 * they are set again after the changes.
 */
export function updateCounter(
  businessId: string,
  counterId: string,
  changes: Partial<BillingCounter>,
  actorId = "usr_admin",
  actorName = "Admin",
): CounterOutcome {
  const before = getCounterById(businessId, counterId);
  if (!before) return refused("NOT_FOUND", "Counter not found or does not belong to this business.");
  const counterCode = changes.counterCode === undefined ? before.counterCode : asCode(changes.counterCode);
  // The code is compared in the branch where the counter will stand after the change. Moving it
  // from the main store to the south branch as "CTR-02" looks for a "CTR-02" in the south.
  const branchId = changes.branchId ?? before.branchId;
  const isTaken = listCounters(businessId, branchId).some(
    (other) => other.counterId !== counterId && asCode(other.counterCode) === counterCode,
  );
  if (changes.counterCode !== undefined && isTaken)
    return refused("CODE_TAKEN", `Counter code '${counterCode}' is already used in this branch.`);

  const { createdAt } = before;
  const counter = { ...before, ...changes, counterId, businessId, counterCode, createdAt, updatedAt: nowIso() };
  counters.advance(businessId, replaced(counters.read(businessId), before, counter));
  // Compared after merging, so sending the same employee again is no reassignment, while clearing
  // the employee is one. Other changes made in the same call are then logged under
  // COUNTER_ASSIGNED too.
  const isReassigned = counter.assignedEmployeeId !== before.assignedEmployeeId;
  logBranchAudit({
    businessId,
    eventType: isReassigned ? "COUNTER_ASSIGNED" : "COUNTER_UPDATED",
    actorId,
    actorName,
    branchId: counter.branchId,
    counterId,
    details: `Updated counter '${counter.name}' configuration.`,
    before,
    after: counter,
  });
  return { success: true, counter };
}
