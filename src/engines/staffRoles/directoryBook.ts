/**
 * Each business's directory. Its records are plain and changeable, and callers get the stored ones: a session whose
 * last activity a caller sets back is seen so by the next look at it. What is saved is a copy.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { newId } from "../../shared/ids.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { seedDirectory } from "./seed.ts";
import type { EmployeeProfile, StaffActor, StaffAuditEntry, StaffDirectory } from "./types.ts";

export const STAFF_ROLES_UPDATED_EVENT = "tolvenu:staff-roles-updated";

const book = defineBackOfficeBook<StaffDirectory>({
  area: "staff_roles",
  backup: "shop",
  reset: "never",
  updatedEvent: STAFF_ROLES_UPDATED_EVENT,
  begin: seedDirectory,
});

interface OpenDirectory {
  /** The saved version that it was opened from, or last saved as. */
  saved: StaffDirectory;
  directory: StaffDirectory;
  isSaving?: boolean;
}
const open = new Map<string, OpenDirectory>();

/** Begins a business's directory with its first use. */
export function directoryOf(businessId: string): StaffDirectory {
  const known = open.get(businessId);
  if (known?.isSaving) return known.directory;
  const saved = book.read(businessId);
  // Another window may have changed it since.
  if (known?.saved === saved) return known.directory;
  const directory = structuredClone(saved);
  open.set(businessId, { saved, directory });
  return directory;
}

export function saveDirectory(businessId: string): void {
  const known = open.get(businessId)!;
  known.isSaving = true;
  book.replace(businessId, structuredClone(known.directory));
  known.saved = book.read(businessId);
  known.isSaving = false;
}

/** Lets the demonstration businesses begin anew; a shop's own people are never touched. */
export function resetStaffRbacEngine(): void {
  book.resetDemonstrations();
  for (const businessId of [...open.keys()]) if (isDemonstrationBusiness(businessId)) open.delete(businessId);
}

/** An id made from the moment alone; of two in one millisecond the second waits for the next. */
export function momentId(prefix: string, taken: readonly string[]): string {
  let ms = nowMs();
  while (taken.includes(`${prefix}_${ms}`)) ms++;
  return `${prefix}_${ms}`;
}

export function appendStaffAuditLog(entry: Omit<StaffAuditEntry, "logId" | "timestamp">): StaffAuditEntry {
  const logged = { logId: newId(`log_${entry.businessId}`, 4), timestamp: nowIso(), ...entry };
  directoryOf(entry.businessId).auditLog.unshift(logged);
  saveDirectory(entry.businessId);
  return logged;
}

export const getStaffAuditLog = (businessId: string): StaffAuditEntry[] =>
  directoryOf(businessId).auditLog.slice(0, 100);

type Deed = Omit<StaffAuditEntry, "logId" | "timestamp" | "businessId" | "actorId" | "actorName" | "actorRole">;

/** Notes what somebody did; with it the change itself is saved. */
export const logDeed = (businessId: string, { id, name, role }: StaffActor, deed: Deed): StaffAuditEntry =>
  appendStaffAuditLog({ businessId, actorId: id, actorName: name, actorRole: role, ...deed });

export const aboutEmployee = ({ employeeId, displayName }: EmployeeProfile) => ({
  targetEmployeeId: employeeId,
  targetEmployeeName: displayName,
});
