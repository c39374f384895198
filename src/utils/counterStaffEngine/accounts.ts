/** The shop's staff accounts: the server keeps them, this device remembers its last answer. */
import { raiseEvent } from "../../shared/events.ts";
import { Refused } from "../../shared/refused.ts";
import {
  type RoleCode,
  type StaffAccessLevel,
  type StaffModuleKey,
  sanitizeAllowedModules,
} from "../../shared/staffModules.ts";
import { STAFF_SESSION_UPDATED_EVENT } from "../apiBase.ts";
import { callServer } from "../callServer.ts";
import { defineBook } from "../documents/index.ts";

const VERIFIED_STAFF_CACHE_KEY = "quenvo_verified_staff_cache_v1";

export interface StaffAccountRecord {
  id: string;
  userId: string;
  name: string;
  email?: string | null;
  phoneNumber?: string | null;
  accessLevel: StaffAccessLevel;
  roleCode: RoleCode;
  staffTitle?: string | null;
  allowedModules: StaffModuleKey[];
  hasPassword: boolean;
  status: "ACTIVE" | "SUSPENDED";
  createdAt: string;
}

export interface NewStaffAccount {
  name: string;
  email?: string;
  phone?: string;
  identifier?: string;
  accessLevel?: StaffAccessLevel;
  staffTitle?: string;
  password?: string;
  allowedModules?: readonly StaffModuleKey[];
}

export interface StaffAccountChanges {
  accessLevel?: StaffAccessLevel;
  staffTitle?: string;
  allowedModules?: readonly StaffModuleKey[];
  status?: "ACTIVE" | "SUSPENDED";
  name?: string;
  password?: string;
}

const book = defineBook<StaffAccountRecord[]>({
  keyOf: (businessId) => `${VERIFIED_STAFF_CACHE_KEY}_${businessId}`,
  isKey: (key) => key.startsWith(`${VERIFIED_STAFF_CACHE_KEY}_`),
  blank: () => [],
  complete: (found) => {
    if (!Array.isArray(found)) throw new TypeError("not a team");
    return found.map(withCleanModules);
  },
  backup: { staysHere: "a copy of what the server says" },
  reset: "never",
});

/** The team as the server last told it; the same list until that changes. */
export const getCachedVerifiedStaff = (businessId: string): readonly StaffAccountRecord[] => book.read(businessId);

export async function fetchVerifiedStaff(businessId: string): Promise<StaffAccountRecord[]> {
  const { staff } = await callStaff<unknown>(businessId, "GET", "", undefined, "Unable to load staff list.");
  const members = Array.isArray(staff) ? staff.map(withCleanModules) : [];
  book.replace(businessId, members);
  return members;
}

export async function addVerifiedStaff(businessId: string, account: NewStaffAccount): Promise<StaffAccountRecord> {
  const { accessLevel, allowedModules, ...texts } = account;
  const filled = Object.entries(texts)
    .map(([field, text]) => [field, text?.trim()])
    .filter(([, text]) => text);
  const body = { name: "", ...Object.fromEntries(filled), accessLevel, allowedModules };
  const member = await callForMember(businessId, "POST", "", body, "Could not create staff account.");
  cache(businessId, [...getCachedVerifiedStaff(businessId), member]);
  return member;
}

export async function updateVerifiedStaff(
  businessId: string,
  memberId: string,
  changes: StaffAccountChanges,
): Promise<StaffAccountRecord> {
  const path = `/${encodeURIComponent(memberId)}`;
  const member = await callForMember(businessId, "PATCH", path, changes, "Could not update staff account.");
  cache(
    businessId,
    getCachedVerifiedStaff(businessId).map((known) => (known.id === member.id ? member : known)),
  );
  return member;
}

export async function removeVerifiedStaff(businessId: string, memberId: string): Promise<void> {
  const path = `/${encodeURIComponent(memberId)}`;
  await callStaff(businessId, "DELETE", path, undefined, "Could not revoke staff access.");
  cache(
    businessId,
    getCachedVerifiedStaff(businessId).filter(({ id }) => id !== memberId),
  );
}

async function callForMember(
  businessId: string,
  method: string,
  path: string,
  body: object,
  fallback: string,
): Promise<StaffAccountRecord> {
  const { staff } = await callStaff<StaffAccountRecord>(businessId, method, path, body, fallback);
  if (!staff) throw new Refused("INVALID", fallback);
  return withCleanModules(staff);
}

async function callStaff<Staff>(
  businessId: string,
  method: string,
  path: string,
  body: object | undefined,
  fallback: string,
): Promise<{ staff?: Staff }> {
  const answer = await callServer<{ staff?: Staff }>(`/api/tenants/staff${path}`, {
    method,
    businessId,
    body,
    refused: fallback,
  });
  if (!answer.success) throw new Refused("INVALID", answer.message);
  return answer;
}

function cache(businessId: string, staff: readonly StaffAccountRecord[]): void {
  book.replace(businessId, [...staff]);
  raiseEvent(STAFF_SESSION_UPDATED_EVENT);
}

const withCleanModules = (member: StaffAccountRecord): StaffAccountRecord => ({
  ...member,
  allowedModules: sanitizeAllowedModules(member.allowedModules, member.roleCode),
});
