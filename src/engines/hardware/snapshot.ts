/*
 * Copies a business's hardware records out of the shared book and puts such a copy back in. Both
 * ways clone the records, so a snapshot and the book share no objects.
 */
import { hardwareBook } from "./hardwareBook.ts";
import type { HardwareSnapshot } from "./types.ts";

/** Print jobs are not part of it. */
export function exportHardwareSnapshot(businessId: string): HardwareSnapshot {
  const { hardwareDevices, printerProfiles, printTemplates, printHistory, hardwareAuditLogs } =
    hardwareBook.read(businessId);
  return structuredClone({
    devices: hardwareDevices,
    printerProfiles,
    printTemplates,
    printHistory,
    auditLogs: hardwareAuditLogs,
  });
}

/** Takes the place of each list that the snapshot has; another business's records become this one's. */
export function importHardwareSnapshot(businessId: string, snapshot: Partial<HardwareSnapshot>): void {
  // A missing list keeps the present records, an empty one clears them. The businessId comes after
  // the spread and so wins over the record's own.
  const own = <T extends object>(records: T[] | undefined, present: T[]): T[] =>
    Array.isArray(records) ? records.map((record) => ({ ...structuredClone(record), businessId })) : present;
  const state = hardwareBook.read(businessId);
  // Spreading the state first keeps whatever a snapshot has no list for.
  hardwareBook.replace(businessId, {
    ...state,
    hardwareDevices: own(snapshot.devices, state.hardwareDevices),
    printerProfiles: own(snapshot.printerProfiles, state.printerProfiles),
    printTemplates: own(snapshot.printTemplates, state.printTemplates),
    printHistory: own(snapshot.printHistory, state.printHistory),
    hardwareAuditLogs: own(snapshot.auditLogs, state.hardwareAuditLogs),
  });
}
