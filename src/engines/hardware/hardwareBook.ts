/** Where a business keeps its devices, who may change them, and the trail that each change leaves. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import { getBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { sampleDevices, sampleProfiles, sampleTemplates } from "./samples.ts";
import type {
  HardwareActor,
  HardwareAnswer,
  HardwareAuditRecord,
  HardwareDevice,
  PrinterProfile,
  PrintHistoryRecord,
  PrintJob,
  PrintTemplate,
} from "./types.ts";

/**
 * The name is handed to the book below as its `updatedEvent` and is exported again from the index,
 * so listeners and the book must go on sharing this one constant.
 */
export const HARDWARE_UPDATED_EVENT = "tolvenu:hardware-updated";

export interface HardwareState {
  hardwareDevices: HardwareDevice[];
  printerProfiles: PrinterProfile[];
  printTemplates: PrintTemplate[];
  /** These three have their newest record first. */
  printJobs: PrintJob[];
  printHistory: PrintHistoryRecord[];
  hardwareAuditLogs: HardwareAuditRecord[];
}

const defaultBusinessName = "Tolvenu Store";

/**
 * A shop's first state: sample devices, profiles and templates, with empty trails. One `now` goes
 * to all three sample lists, so their records carry the same time. The default for `businessName`
 * calls `nameOf`, which is declared further down; that works because defaults are evaluated on
 * each call, after the module has loaded.
 */
const begin = (businessId: string, businessName = nameOf(businessId), now = nowIso()): HardwareState => ({
  hardwareDevices: sampleDevices(businessId, now),
  printerProfiles: sampleProfiles(businessId, now),
  printTemplates: sampleTemplates(businessId, businessName, now),
  printJobs: [],
  printHistory: [],
  hardwareAuditLogs: [],
});

/**
 * `||` rather than `??`, so that a profile with an empty name gets the default as well as a
 * missing profile.
 */
const nameOf = (businessId: string): string => getBusinessProfile(businessId)?.businessName || defaultBusinessName;

export const hardwareBook = defineBackOfficeBook<HardwareState>({
  area: "hardware",
  updatedEvent: HARDWARE_UPDATED_EVENT,
  begin,
  backup: "shop",
  reset: "never",
});

/** Takes a step in a business's book and answers its result. */
export const inBook = <Result>(businessId: string, step: Step<HardwareState, Result>): Result =>
  takeStep(hardwareBook, businessId, step);

/** Once for each business: one that has removed all of its devices does not get the first ones again. */
export function seedDefaultHardware(businessId: string, businessName = defaultBusinessName): void {
  // `replace` writes a whole state, so without this check a second call would wipe the shop's
  // devices, jobs and trail. A book whose lists are empty still counts as existing.
  if (!hardwareBook.exists(businessId)) hardwareBook.replace(businessId, begin(businessId, businessName));
}

const everything = ["SUPER_ADMIN", "OWNER", "CLIENT_ADMIN"];
const atTheTill = ["hardware.view", "printer.print", "printer.test", "cash_drawer.open", "print_history.view"];
const allowed: Record<string, readonly string[]> = {
  BILLER: atTheTill,
  STAFF_BILLER: atTheTill,
  CASHIER: atTheTill,
  ACCOUNTANT: ["hardware.view", "printer.print", "print_history.view"],
};

/**
 * Full roles pass first, then managers get whatever is not "hardware.manage", even a permission
 * that no list here names. Other roles need an entry in `allowed`, and an unknown role gets false.
 * So a MANAGER passes for "printer.manage", while a CASHIER does not.
 */
export function hasHardwarePermission(role: string, permission: string): boolean {
  if (everything.includes(role)) return true;
  if (role === "MANAGER") return permission !== "hardware.manage";
  // `hasOwn` keeps a role such as "constructor" from finding an inherited member of the object, on
  // which `includes` would fail.
  return Object.hasOwn(allowed, role) && allowed[role]!.includes(permission);
}

export const unauthorized = (what: string): HardwareAnswer => ({
  success: false,
  error: `Unauthorized: insufficient permission to ${what}.`,
});

type AuditExtra = Partial<
  Pick<HardwareAuditRecord, "deviceId" | "deviceName" | "documentId" | "documentType" | "metadata">
>;

/** For steps that change something else as well, so that the change and its trail are saved together. */
export function audited(
  state: HardwareState,
  businessId: string,
  actor: HardwareActor,
  [action, details, extra]: [action: string, details: string, extra?: AuditExtra],
): HardwareState {
  const record: HardwareAuditRecord = {
    id: newId("hw_audit", 5),
    businessId,
    actorId: actor.id,
    actorName: actor.name,
    actorRole: actor.role,
    action,
    ...extra,
    timestamp: nowIso(),
    details,
  };
  // Builds a new list and leaves the given state as it was. The new record goes in front, and
  // `logHardwareAudit` relies on that when it takes index 0 as the record just written.
  return { ...state, hardwareAuditLogs: [record, ...state.hardwareAuditLogs] };
}

export function logHardwareAudit(
  businessId: string,
  actor: HardwareActor,
  action: string,
  details: string,
  extra?: AuditExtra,
): HardwareAuditRecord {
  return inBook(businessId, (state) => {
    const after = audited(state, businessId, actor, [action, details, extra]);
    return [after, after.hardwareAuditLogs[0]!];
  });
}

export const listHardwareAuditLogs = (businessId: string): HardwareAuditRecord[] =>
  hardwareBook.read(businessId).hardwareAuditLogs;
