/** What the store needs to know of any record: what kind of value it is, which one it is, and where it stood. */
import { commonEnds } from "../../shared/lists.ts";

export const isMap = (value: unknown): value is Record<string, unknown> =>
  typeof value === "object" && value !== null && !Array.isArray(value) && !(value instanceof Date);

/** What makes a record the same one after a change. */
export function identityOf(item: unknown): unknown {
  if (!isMap(item)) return item;
  // A khata account lists its bills by number and date.
  const { id, queueId, billNumber, dateIso } = item;
  return id ?? queueId ?? (billNumber && dateIso ? `${billNumber} ${dateIso}` : item);
}

/** Items in order; those of a map with their field names beside them. */
export interface Series {
  items: readonly unknown[];
  names?: readonly string[] | null;
}

/** How many items at the start and at the end of two series are the same objects. */
export function unchangedEnds(before: Series, after: Series): [head: number, tail: number] {
  const [head, tail] = sameEnds(before.items, after.items);
  if (!before.names || !after.names) return [head, tail];
  const [namesHead, namesTail] = sameEnds(before.names, after.names);
  return [Math.min(head, namesHead), Math.min(tail, namesTail)];
}

type Ends = [head: number, tail: number];
let lastLook: { before: readonly unknown[]; after: readonly unknown[]; ends: Ends } = {
  before: [],
  after: [],
  ends: [0, 0],
};

// Looks at years of bills with every sale; the change and its save ask for the same lists.
function sameEnds(before: readonly unknown[], after: readonly unknown[]): Ends {
  if (lastLook.before !== before || lastLook.after !== after) {
    lastLook = { before, after, ends: commonEnds(before, after) };
  }
  return lastLook.ends;
}
