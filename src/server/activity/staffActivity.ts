/**
 * Who did what in a shop, and who is on which screen right now. With a database, the log stands in the audit trail too.
 */
import { db, isDatabaseConfigured, run } from "../../db/client.ts";
import type { Statement } from "../../db/connection.ts";
import { auditLog } from "../../db/schema.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { firstOfEach } from "../../shared/lists.ts";
import type { StaffActivityEntry as ActivityEntry, StaffPresenceRecord } from "../../utils/staffActivityEngine.ts";
import { clientAddress } from "../http/clientAddress.ts";
import type { Call, TenantContext } from "../http/route.ts";
import { shopDocuments } from "../shopDocuments.ts";

/** Pages of other versions may report deeds that this one has no word for. */
export type StaffActivityEntry = Omit<ActivityEntry, "actionType"> & { actionType: string };
type LastSeen = Omit<StaffPresenceRecord, "isOnline">;

/** Of what pages report, and as many of what was seen in the books. */
const maxActivities = 250;
const onlineMs = 60_000;
const listedMs = 24 * 60 * 60 * 1000;

/** Newest first. In a database each entry is a row; what older versions wrote there as one document is still read. */
const listed = shopDocuments<StaffActivityEntry[]>("staff_activity", () => []);
/** Each person's last sign of life, by id or name. */
const presence = shopDocuments<Record<string, LastSeen>>("staff_presence", () => ({}), { isBrief: true });

/** What somebody has done, as a line of the log. */
export type Deed = Pick<StaffActivityEntry, "actionType" | "actionSummary" | "amount" | "tableOrRef" | "isFromBooks">;

/** Taken from the session: nobody can sign a deed with another's name. */
export const actorOf = ({ tenantId, userId, actorName, staffTitle, userRole }: TenantContext) => ({
  tenantId,
  staffId: userId,
  staffName: shortText(actorName, 80) || "Shop Owner",
  role: shortText(staffTitle || userRole, 60) || "OWNER",
});

/** Nothing in these reports is refused: what is no text counts as missing. */
export const shortText = (value: unknown, length: number): string =>
  typeof value === "string" || typeof value === "number" ? String(value).trim().slice(0, length) : "";

/** A page that heard no answer reports the deed again, under the same id: it stands there once. */
export async function recordStaffActivityLog(
  { tenant, request }: Pick<Call, "tenant" | "request">,
  deed: Deed,
  { id = newId("act", 5), timestamp = nowIso() }: Partial<Pick<StaffActivityEntry, "id" | "timestamp">> = {},
): Promise<StaffActivityEntry> {
  const { tenantId } = tenant;
  const entry = { id, ...actorOf(tenant), ...deed, timestamp };
  if (isDatabaseConfigured) {
    const [added] = await run<{ id: string }>(deeds.add, [tenantId, id, timestamp, JSON.stringify(entry)]);
    const device = { ipAddress: clientAddress(request), userAgent: request.get("user-agent") ?? null };
    if (added) void writeAuditRow(entry, device);
  } else {
    await listed.change(tenantId, (log) => {
      if (log.some((known) => known.id === id)) return log;
      const newestFirst = [entry, ...log].sort((a, b) => (a.timestamp < b.timestamp ? 1 : -1));
      return firstOfEach(newestFirst, maxActivities, ({ isFromBooks }) => isFromBooks === true);
    });
  }
  return entry;
}

const isFromBooks = "(doc->>'isFromBooks' is not null)";
/** With each new entry the few of its kind go that nobody reads any more. */
const deeds = {
  add: {
    name: "deed add",
    text: `with old as materialized (select id from staff_deed where shop = $1 and ${isFromBooks} = ($4::json->>'isFromBooks' is not null)
        order by at desc, id desc offset ${maxActivities - 1}),
      gone as (delete from staff_deed where shop = $1 and id in (select id from old))
      insert into staff_deed (shop, id, at, doc) values ($1, $2, $3, $4::json) on conflict do nothing returning id`,
  },
  read: {
    name: "deed read",
    text: `select doc from (select *, row_number() over (partition by ${isFromBooks} order by at desc, id desc) as place
      from staff_deed where shop = $1) deed where place <= ${maxActivities} order by at desc, id desc`,
  },
  clear: { name: "deed clear", text: "delete from staff_deed where shop = $1" },
} satisfies Record<string, Statement>;

async function readActivities(tenantId: string): Promise<StaffActivityEntry[]> {
  if (!isDatabaseConfigured) return listed.read(tenantId);
  const newest = (await run<{ doc: StaffActivityEntry }>(deeds.read, [tenantId])).map(({ doc }) => doc);
  return newest.length < maxActivities ? [...newest, ...(await listed.read(tenantId))].slice(0, maxActivities) : newest;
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

export async function recordStaffPresenceHeartbeat(seen: Omit<LastSeen, "lastSeenAt">): Promise<StaffPresenceRecord> {
  const record = { ...seen, lastSeenAt: nowIso() };
  await presence.change(seen.tenantId, (people) => {
    const listed = Object.entries(people).filter(([, person]) => silenceOf(person) <= listedMs);
    return { ...Object.fromEntries(listed), [seen.staffId || seen.staffName]: record };
  });
  return { ...record, isOnline: true };
}

const silenceOf = ({ lastSeenAt }: LastSeen): number => nowMs() - Date.parse(lastSeenAt);

export async function getStaffActivitySnapshot(tenantId: string) {
  const people = Object.values(await presence.read(tenantId))
    .filter((person) => silenceOf(person) <= listedMs)
    .map((person) => ({ ...person, isOnline: silenceOf(person) <= onlineMs }))
    .sort((a, b) => Number(b.isOnline) - Number(a.isOnline) || (a.lastSeenAt < b.lastSeenAt ? 1 : -1));
  return { presence: people, activities: await readActivities(tenantId) };
}

export async function clearStaffActivities(tenantId: string): Promise<void> {
  await listed.remove(tenantId);
  if (isDatabaseConfigured) await run(deeds.clear, [tenantId]);
}
