/** The server's copy of each shop's payroll register. What pages send is joined with it record by record. */
import { nowIso } from "../../shared/clock.ts";
import { asPayroll, blankPayroll, mergePayrolls, type StaffPayrollState } from "../../utils/payroll/index.ts";
import { readBooks } from "../restaurant/snapshots.ts";
import { shopDocuments } from "../shopDocuments.ts";

export type StoredPayroll = StaffPayrollState & { updatedAt: string };

const files = shopDocuments<StoredPayroll | null>("staff_payroll", () => null);

/** The shop's register. Older ones stand only inside the restaurant's snapshot, until a page sends one. */
export async function readStaffPayrollState(tenantId: string): Promise<StoredPayroll | null> {
  const stored = await files.read(tenantId);
  const payroll = asPayroll(stored, tenantId);
  if (stored && payroll) return { ...payroll, updatedAt: String(stored.updatedAt || nowIso()) };
  return readFromSnapshot(tenantId);
}

async function readFromSnapshot(tenantId: string): Promise<StoredPayroll | null> {
  const { staffPayrollState: copy } = await readBooks(tenantId, ["staffPayrollState"]);
  const payroll = asPayroll(copy && { staffList: [], ...copy }, tenantId);
  return payroll ? { ...payroll, updatedAt: nowIso() } : null;
}

export const removeStaffPayroll = (tenantId: string): Promise<void> => files.remove(tenantId);

export const blankStoredPayroll = (tenantId: string): StoredPayroll => ({
  updatedAt: nowIso(),
  ...blankPayroll(tenantId),
});

/** Joins what arrived with what is there; throws when it could not be stored. */
export async function joinStaffPayrollState(tenantId: string, arrived: StaffPayrollState): Promise<StoredPayroll> {
  const older = await readFromSnapshot(tenantId);
  const joined = await files.change(tenantId, (stored) => {
    const known = asPayroll(stored, tenantId) ?? older ?? blankPayroll(tenantId);
    return { updatedAt: nowIso(), ...mergePayrolls(known, arrived) };
  });
  return joined!;
}
