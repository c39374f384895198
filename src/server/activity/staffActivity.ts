/**
 * Who did what in a shop, and who is on which screen right now. The log stays on disk and, with a database, in the
 * audit trail too; presence matters for minutes only and lives in memory.
 */
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { auditLog } from "../../db/schema.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import type { StaffActivityEntry as ActivityEntry, StaffPresenceRecord } from "../../utils/staffActivityEngine.ts";
import { jsonFiles } from "../jsonFiles.ts";

/** Pages of other versions may report deeds that this one has no word for. */
export type StaffActivityEntry = Omit<ActivityEntry, "actionType"> & { actionType: string };
type LastSeen = Omit<StaffPresenceRecord, "isOnline">;

const maxActivities = 250;
const onlineMs = 60_000;
const listedMs = 24 * 60 * 60 * 1000;

/** Newest first. */
const activities = jsonFiles<StaffActivityEntry[]>("staff_activity", () => []);
const presence = new Map<string, Map<string, LastSeen>>();

export async function recordStaffActivityLog(
  action: Omit<StaffActivityEntry, "id" | "timestamp">,
  device: { ipAddress: string | null; userAgent: string | null },
): Promise<StaffActivityEntry> {
  const entry = { id: newId("act", 5), ...action, timestamp: nowIso() };
  await activities.change(action.tenantId, (log) => [entry, ...log].slice(0, maxActivities));
  if (isDatabaseConfigured) void writeAuditRow(entry, device);
  return entry;
}

/** The person at the till does not wait for it, and the log above has the entry already. */
async function writeAuditRow(
  { tenantId, staffId, staffName, role, actionType, actionSummary, ...entry }: StaffActivityEntry,
  device: { ipAddress: string | null; userAgent: string | null },
): Promise<void> {
  const { amount = null, tableOrRef = null }: { amount?: number | null; tableOrRef?: string | null } = entry;
  try {
    await db.insert(auditLog).values({
      tenantId,
      userId: staffId,
      action: actionType,
      targetType: role,
      targetId: tableOrRef,
      details: JSON.stringify({ staffName, role, actionSummary, amount, tableOrRef }),
      ...device,
    });
  } catch {
    console.warn(`[Activity] The audit trail of ${tenantId} lacks a ${actionType}.`);
  }
}

export function recordStaffPresenceHeartbeat(seen: Omit<LastSeen, "lastSeenAt">): StaffPresenceRecord {
  const record = { ...seen, lastSeenAt: nowIso() };
  const people = presence.get(seen.tenantId) ?? new Map<string, LastSeen>();
  presence.set(seen.tenantId, people.set(seen.staffId || seen.staffName, record));
  return { ...record, isOnline: true };
}

export async function getStaffActivitySnapshot(tenantId: string) {
  const silence = ({ lastSeenAt }: LastSeen) => nowMs() - Date.parse(lastSeenAt);
  const people = [...(presence.get(tenantId)?.values() ?? [])]
    .filter((person) => silence(person) <= listedMs)
    .map((person) => ({ ...person, isOnline: silence(person) <= onlineMs }))
    .sort((a, b) => Number(b.isOnline) - Number(a.isOnline) || (a.lastSeenAt < b.lastSeenAt ? 1 : -1));
  return { presence: people, activities: await activities.read(tenantId) };
}

export const clearStaffActivities = (tenantId: string): Promise<void> => activities.remove(tenantId);
