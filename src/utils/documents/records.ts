/** What the store needs to know of any record: what kind of value it is, which one it is, and where it stood. */
import { commonEnds } from "../../shared/lists.ts";

export const isMap = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Date);

/** What makes a record the same one after a change. */
export function identityOf(item: unknown): unknown {
  if (!isMap(item)) return item;
  // A khata account lists its bills by number and date.
  const { id, queueId, billNumber, dateIso } = item;
  return id ?? queueId ?? ownId(item) ?? (billNumber && dateIso ? `${billNumber} ${dateIso}` : item);
}

/** Names of ids of their own, a record's before those of what it belongs to: an employee's before his branch's. */
const idNames = [
  "logId",
  "sessionId",
  "invitationId",
  "employeeId",
  "transferId",
  "kotItemId",
  "kotId",
  "orderItemId",
  "entryId",
  "orderId",
  "routingId",
  "stationId",
  "variantId",
  "optionId",
  "groupId",
  "addonId",
  "itemId",
  "categoryId",
  "storeId",
  "counterId",
  "branchId",
  "roleId",
  "designationId",
  "departmentId",
  "idempotencyKey",
  "returnId",
  "purchaseId",
  "saleId",
];

function ownId(item: Record<string, unknown>): unknown {
  for (const name of idNames) {
    const id = item[name];
    if (id !== undefined && id !== null) return id;
  }
  return undefined;
}

/** Whether the records of a list can be told apart after changes. */
export const hasIdentities = (list: readonly unknown[]): boolean =>
  list.every((item) => typeof item !== "object" || (isMap(item) && identityOf(item) !== item));

/** Items in order; those of a map with their field names beside them. */
export interface Series {
  items: readonly unknown[];
  names?: readonly string[] | null;
}

/** How many items at the start and at the end of two series are the same objects. */
export function unchangedEnds(before: Series, after: Series): [head: number, tail: number] {
  const [head, tail] = commonEnds(before.items, after.items);
  if (!before.names || !after.names) return [head, tail];
  const [namesHead, namesTail] = commonEnds(before.names, after.names);
  return [Math.min(head, namesHead), Math.min(tail, namesTail)];
}
