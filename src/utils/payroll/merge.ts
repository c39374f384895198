/** Joins two copies of a payroll register record by record, on the page and on the server alike. */
import { dequal } from "dequal/lite";
import type { AttendanceMark, StaffPayrollState } from "./types.ts";

type Dated = { id: string; updatedAt?: string };

/**
 * The later change of a record wins. Whichever devices meet in whatever order, all end with every person, mark and
 * payment once; records that say the same stay the stored ones.
 */
export function mergePayrolls(stored: StaffPayrollState, arrived: StaffPayrollState): StaffPayrollState {
  const deletedIds = { ...stored.deletedIds };
  for (const [id, mark] of Object.entries(arrived.deletedIds ?? {})) {
    const known = Object.hasOwn(deletedIds, id) ? deletedIds[id] : undefined;
    if (id !== "__proto__" && typeof mark?.at === "string" && (!known || mark.at > known.at)) deletedIds[id] = mark;
  }
  const isGone = (id: string) => Object.hasOwn(deletedIds, id) && deletedIds[id]!.deleted;
  const isHere = ({ id }: Dated) => !isGone(id);

  return {
    businessId: stored.businessId,
    nextSlipNumber: Math.max(stored.nextSlipNumber, arrived.nextSlipNumber),
    staffList: joined(stored.staffList, arrived.staffList, idOf, "first").filter(isHere),
    // Two devices that mark the same person on the same day make one mark.
    attendanceMarks: joined(stored.attendanceMarks, arrived.attendanceMarks, markKey, "last").filter(
      ({ staffId }) => !isGone(staffId),
    ),
    payments: joined(stored.payments, arrived.payments, idOf, "first")
      .filter(isHere)
      .map((payment) => (isGone(payment.staffId) && !payment.isHidden ? { ...payment, isHidden: true } : payment))
      .sort((a, b) => String(b.createdAt ?? "").localeCompare(String(a.createdAt ?? ""))),
    ...(Object.keys(deletedIds).length > 0 && { deletedIds }),
  };
}

const idOf = (record: Dated): string => record.id || JSON.stringify(record);
const markKey = ({ staffId, date }: Pick<AttendanceMark, "staffId" | "date">): string => `${staffId} ${date}`;

function joined<T extends Dated>(
  stored: readonly T[],
  arrived: readonly T[],
  keyOf: (record: T) => string,
  newOnes: "first" | "last",
): T[] {
  const records = new Map(stored.map((record) => [keyOf(record), record]));
  const added: T[] = [];
  for (const record of arrived) {
    const key = keyOf(record);
    const known = records.get(key);
    if (!known) added.push(record);
    if (!known || isLater(record, known)) records.set(key, record);
  }
  const all = [...records.values()];
  return newOnes === "last" || added.length === 0 ? all : [...all.slice(-added.length), ...all.slice(0, -added.length)];
}

/** A copy that does not know of times is taken as it comes, unless a dated change stands against it. */
function isLater(arrived: Dated, stored: Dated): boolean {
  const at = arrived.updatedAt ?? "";
  const than = stored.updatedAt ?? "";
  return at === than ? !dequal(arrived, stored) : at > than;
}
