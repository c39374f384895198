/** The places that a business trades from. None is ever deleted: what was sold there keeps its place. */
import { nowIso } from "../../shared/clock.ts";
import { trimmed } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { activeContext, branches, counters, logBranchAudit } from "./books.ts";
import { asCode, createCounter } from "./counters.ts";
import type {
  ActiveStoreContext,
  BillingCounter,
  Branch,
  BranchFilter,
  BranchOutcome,
  BranchSettings,
  BranchStatus,
  NewBranch,
} from "./types.ts";

/** What a business begins with, until something changes it. */
export const seedDefaultBranches = (
  businessId: string,
): { branches: readonly Branch[]; counters: readonly BillingCounter[] } => ({
  branches: branches.read(businessId),
  counters: counters.read(businessId),
});

/**
 * The three filters narrow together: a branch must pass each of them. One left out counts as "ALL"
 * or as an empty search, so a call without a filter gives the whole list, archived branches
 * included.
 */
export function listBranches(businessId: string, filter: BranchFilter = {}): readonly Branch[] {
  const { status = "ALL", type = "ALL", searchQuery = "" } = filter;
  const sought = searchQuery.trim().toLowerCase();
  const known = branches.read(businessId);
  // With nothing to narrow by, the list goes back just as it was read. A search made of spaces
  // ends up here too, because it is trimmed first.
  if (status === "ALL" && type === "ALL" && !sought) return known;
  // Name, code and city are compared in lower case, so "br-s" finds "BR-SOUTH". The phone is
  // searched as it is stored, spaces included: "17001" finds "+91 90000 17001", but "9000017001"
  // does not.
  return known.filter(
    (branch) =>
      (status === "ALL" || branch.status === status) &&
      (type === "ALL" || branch.type === type) &&
      (!sought ||
        [branch.name, branch.branchCode, branch.city].some((text) => text.toLowerCase().includes(sought)) ||
        branch.phone.includes(sought)),
  );
}

/**
 * Null stands for an id that this business does not have. The changing functions below turn it
 * into a NOT_FOUND refusal.
 */
export const getBranchById = (businessId: string, branchId: string): Branch | null =>
  branches.read(businessId).find((branch) => branch.branchId === branchId) ?? null;

/**
 * Falls back in three steps: the active branch marked as default, then the first active one, then
 * the first of whatever status. Undefined therefore means that the business has no branches at
 * all.
 */
export function getDefaultBranch(businessId: string): Branch | undefined {
  const known = branches.read(businessId);
  const active = known.filter(({ status }) => status === "ACTIVE");
  return active.find(({ isDefault }) => isDefault) ?? active[0] ?? known[0];
}

/**
 * Taken as a whole when a new branch brings no settings. Settings that are given replace these and
 * are not merged with them, so a caller must pass a full set.
 */
const newSettings: BranchSettings = {
  businessHours: "09:00 AM - 09:00 PM",
  timezone: "Asia/Kolkata",
  currency: "INR",
  allowNegativeStock: false,
};

/**
 * All checks come before the first write, so a refusal leaves the books as they were. After that
 * the branch is stored, then its first counter, then the audit entry.
 */
export function createBranch(input: NewBranch): BranchOutcome {
  const { businessId, isDefault = false, actorUserId = "usr_admin", actorUserName = "Admin" } = input;
  const branchCode = asCode(input.branchCode ?? "");
  const name = trimmed(input.name);
  const city = trimmed(input.city);
  if (!businessId || !branchCode || !name || !city)
    return refused("INCOMPLETE", "Business ID, branch code, name, and city are required.");
  const known = branches.read(businessId);
  // Both sides go through asCode, so "br-south" clashes with a stored "BR-SOUTH". Status is not
  // looked at: an archived branch still holds its code.
  if (known.some((branch) => asCode(branch.branchCode) === branchCode))
    return refused("CODE_TAKEN", `Branch code '${branchCode}' is already registered in this business.`);

  // Read once, so that createdAt and updatedAt of a new branch are equal.
  const now = nowIso();
  const gstin = trimmed(input.gstin);
  const branch: Branch = {
    branchId: newId("br", 4),
    businessId,
    branchCode,
    name,
    displayName: trimmed(input.displayName) ?? name,
    type: input.type,
    address: trimmed(input.address) ?? "",
    city,
    state: trimmed(input.state) ?? "",
    pincode: trimmed(input.pincode) ?? "",
    phone: trimmed(input.phone) ?? "",
    email: trimmed(input.email) ?? "",
    ...(gstin && { gstin }),
    managerEmployeeId: input.managerEmployeeId,
    managerName: input.managerName,
    status: "ACTIVE",
    isDefault,
    settings: input.settings ?? newSettings,
    createdAt: now,
    updatedAt: now,
  };
  // The old default loses its mark in the same write that adds the new one, so the two are not
  // stored side by side as defaults. The new branch goes to the end of the list, which matters to
  // getDefaultBranch when it takes the first active one.
  branches.advance(businessId, [...(isDefault ? withoutDefault(known) : known), branch]);
  // Needs the id made above. "CTR-01" can be used again for each new branch because counter codes
  // are compared within one branch, and this one has no counters yet.
  createCounter({
    businessId,
    branchId: branch.branchId,
    counterCode: "CTR-01",
    name: "Counter 1",
    isDefault: true,
    actorUserId,
    actorUserName,
  });
  logBranchAudit({
    businessId,
    eventType: "BRANCH_CREATED",
    actorId: actorUserId,
    actorName: actorUserName,
    branchId: branch.branchId,
    details: `Created new branch '${name}' with code ${branchCode} (${branch.type})`,
    after: branch,
  });
  return { success: true, branch };
}

/**
 * Copies just the branches that carry the mark and hands the others on as the same objects. The
 * updatedAt of a branch that loses its mark stays as it was.
 */
const withoutDefault = (known: readonly Branch[]): readonly Branch[] =>
  known.map((branch) => (branch.isDefault ? { ...branch, isDefault: false } : branch));

/**
 * Merges the changes over the stored branch and writes the whole list back. Making a branch the
 * default and changing its status both end here, so they share its checks and its audit entry.
 */
export function updateBranch(
  businessId: string,
  branchId: string,
  changes: Partial<Branch>,
  actorId = "usr_admin",
  actorName = "Admin",
): BranchOutcome {
  const before = getBranchById(businessId, branchId);
  if (!before) return refused("NOT_FOUND", "Branch not found or does not belong to this business.");
  const branchCode = changes.branchCode === undefined ? before.branchCode : asCode(changes.branchCode);
  const known = branches.read(businessId);
  // The branch itself is left out of the comparison, so saving it again with its own code is not
  // refused.
  const isTaken = known.some((other) => other.branchId !== branchId && asCode(other.branchCode) === branchCode);
  if (changes.branchCode !== undefined && isTaken)
    return refused("CODE_TAKEN", `Branch code '${branchCode}' is already used by another branch.`);

  const { createdAt } = before;
  // What stands after the changes wins: ids, creation time and the tidied code cannot be
  // overwritten by what a caller puts into changes.
  const branch = { ...before, ...changes, branchId, businessId, branchCode, createdAt, updatedAt: nowIso() };
  // The mark is taken from the whole list, this branch included. That does no harm, because the
  // map below puts the finished branch, with its new mark, in the place of the old one.
  const others = changes.isDefault ? withoutDefault(known) : known;
  branches.advance(
    businessId,
    others.map((other) => (other.branchId === branchId ? branch : other)),
  );
  // Marking a branch that already was the default counts as an ordinary update, since the default
  // did not move.
  logBranchAudit({
    businessId,
    eventType: changes.isDefault && !before.isDefault ? "BRANCH_DEFAULT_CHANGED" : "BRANCH_UPDATED",
    actorId,
    actorName,
    branchId,
    details: `Updated branch '${branch.name}' properties.`,
    before,
    after: branch,
  });
  return { success: true, branch };
}

/**
 * An actor left out is passed on as undefined, which lets the defaults of updateBranch apply.
 */
export const setDefaultBranch = (
  businessId: string,
  branchId: string,
  actorId?: string,
  actorName?: string,
): BranchOutcome => updateBranch(businessId, branchId, { isDefault: true }, actorId, actorName);

/**
 * Keeps the default branch ACTIVE: to suspend or archive it, another branch must be made the
 * default first.
 */
export function setBranchStatus(
  businessId: string,
  branchId: string,
  status: BranchStatus,
  actorId?: string,
  actorName?: string,
): BranchOutcome {
  const branch = getBranchById(businessId, branchId);
  if (!branch) return refused("NOT_FOUND", "Branch not found.");
  if (branch.isDefault && status !== "ACTIVE")
    return refused(
      "IS_DEFAULT",
      "Cannot deactivate or suspend the default primary branch. Change default branch first.",
    );
  return updateBranch(businessId, branchId, { status }, actorId, actorName);
}

/**
 * The branch stays in the list with the status ARCHIVED, so that older records can still find it
 * by its id.
 */
export function archiveBranch(
  businessId: string,
  branchId: string,
  actorId?: string,
  actorName?: string,
): { success: true; message: string } | Refusal {
  const branch = getBranchById(businessId, branchId);
  if (!branch) return refused("NOT_FOUND", "Branch not found.");
  // setBranchStatus would refuse this as well, but its message speaks of deactivating. Asking here
  // first gives the caller words that fit archiving.
  if (branch.isDefault) return refused("IS_DEFAULT", "The primary default branch cannot be archived or deleted.");
  const outcome = setBranchStatus(businessId, branchId, "ARCHIVED", actorId, actorName);
  if (!outcome.success) return outcome;
  const kept = "Historical sales, purchases, and movements preserved.";
  return { success: true, message: `Branch '${branch.name}' safely archived. ${kept}` };
}

/**
 * A saved choice wins. Without one, the id and name of the default branch are laid over what was
 * read, and nothing is saved, so the answer follows the default until somebody chooses.
 */
export function getActiveStoreContext(businessId: string): ActiveStoreContext {
  const context = activeContext.read(businessId);
  const branch = getDefaultBranch(businessId);
  if (activeContext.exists(businessId) || !branch) return context;
  return { ...context, activeBranchId: branch.branchId, activeBranchName: branch.name };
}

export function setActiveStoreContext(context: ActiveStoreContext): void {
  activeContext.replace(context.businessId, context);
}
