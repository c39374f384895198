/** Who works at the counter: what they may open, their accounts, and advances on their salary. */
import { todayKey } from "../../shared/days.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { Refused } from "../../shared/refused.ts";
import { STAFF_SESSION_UPDATED_EVENT } from "../apiBase.ts";
import { readJson, writeJson } from "../documents/index.ts";
import { DukanStoreEngine, type PaymentSource } from "../dukanStoreEngine/index.ts";
import { OfflineSyncEngine } from "../offlineSyncEngine/index.ts";
import {
  addVerifiedStaff,
  fetchVerifiedStaff,
  getCachedVerifiedStaff,
  removeVerifiedStaff,
  updateVerifiedStaff,
} from "./accounts.ts";
import {
  getAccessLevelMeta,
  getActiveSession,
  getCurrentActorAttribution,
  hasModuleAccess,
  parseStaffAccessFromRoleCode,
} from "./session.ts";

export type { NewStaffAccount, StaffAccountChanges, StaffAccountRecord } from "./accounts.ts";
export type { AccessLevelMeta, ActiveStaffSession, ActorAttribution } from "./session.ts";
export { STAFF_SESSION_UPDATED_EVENT };

export interface CounterStaffAdvance {
  id: string;
  date: string;
  amount: number;
  note: string;
  paymentSource: PaymentSource;
}

export interface CounterStaffMember {
  id: string;
  name: string;
  role: string;
  advances?: CounterStaffAdvance[];
}

export const CounterStaffEngine = {
  getTodayKey: todayKey,
  getAccessLevelMeta,
  parseStaffAccessFromRoleCode,
  getCachedVerifiedStaff,
  fetchVerifiedStaff,
  addVerifiedStaff,
  updateVerifiedStaff,
  removeVerifiedStaff,
  getStaffList,
  recordSalaryAdvance,
  hasModuleAccess,
  getActiveSession,
  getCurrentActorAttribution,
};

const STAFF_LIST_KEY = "quenvo_counter_staff_v1";

function readStaffLists(): Record<string, CounterStaffMember[]> {
  const lists = readJson<unknown>(STAFF_LIST_KEY, {});
  return lists && typeof lists === "object" ? (lists as Record<string, CounterStaffMember[]>) : {};
}

function getStaffList(businessId: string): CounterStaffMember[] {
  const lists = readStaffLists();
  const list = Object.hasOwn(lists, businessId) ? lists[businessId] : [];
  return Array.isArray(list) ? list : [];
}

/** An advance is a petty expense of the counter too, so that the drawer knows where the cash went. */
function recordSalaryAdvance(
  businessId: string,
  staffId: string,
  amountGiven: number,
  noteGiven = "",
  paymentSource: PaymentSource = "GALLAH",
): CounterStaffAdvance {
  const amount = Number(amountGiven);
  if (!(amount > 0) || !Number.isFinite(amount)) throw new Refused("INVALID", "Valid rakam (₹) darj karein.");
  const staff = getStaffList(businessId);
  const member = staff.find(({ id }) => id === staffId);
  if (!member) throw new Refused("INVALID", "Staff member nahi mila.");

  const note = noteGiven.trim() || `Salary / Advance to ${member.name}`;
  const advance: CounterStaffAdvance = { id: newId("adv", 3), date: todayKey(), amount, note, paymentSource };
  const paid = { ...member, advances: [advance, ...(member.advances ?? [])] };
  writeJson(STAFF_LIST_KEY, {
    ...readStaffLists(),
    [businessId]: staff.map((known) => (known === member ? paid : known)),
  });

  const expenseNote = `${member.name} (${member.role}): ${note}`;
  DukanStoreEngine.addPettyExpense(amount, "STAFF_SALARY", expenseNote, paymentSource, undefined, businessId);
  OfflineSyncEngine.enqueueOperation(
    "STAFF_ADVANCE",
    `Staff Payout: ${member.name} ₹${amount}`,
    { staffId, staffName: member.name, amount, paymentSource, note },
    businessId,
  );
  raiseEvent(STAFF_SESSION_UPDATED_EVENT);
  return advance;
}
