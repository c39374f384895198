import { groupedBy, oncePerVersion } from "../../../shared/lists.ts";
import type { LateChange } from "../../lateChanges.ts";
import type { RestaurantLateChange } from "../types.ts";

/**
 * Each record's in the order in which they happened, the same at every till and on the server. What is void or deleted stays
 * so when somebody corrects it who has not heard of that: his change comes before.
 */
export const lateChangesIn = oncePerVersion((changes: readonly RestaurantLateChange[]): readonly LateChange[] => {
  const inTime = changes.toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at) || (a.id < b.id ? -1 : 1)));
  return [...groupedBy(inTime, ({ recordId }) => recordId).values()]
    .flatMap((ofRecord) => ofRecord.reduce(withNext, []))
    .map((change): LateChange => (change.countsFrom ? { ...change, movedAt: change.countsFrom } : change));
});

function withNext(before: RestaurantLateChange[], next: RestaurantLateChange): RestaurantLateChange[] {
  // Whoever brings a record back finds that it counted for nothing.
  const hasHeard = next.isTakenOut || !Object.values(next.was).some(Boolean);
  return before.toSpliced(hasHeard ? before.length : before.findLastIndex((change) => !change.isTakenOut) + 1, 0, next);
}
