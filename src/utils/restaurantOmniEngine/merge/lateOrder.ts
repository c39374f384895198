import { oncePerVersion } from "../../../shared/lists.ts";
import type { LateChange } from "../../lateChanges.ts";
import type { RestaurantLateChange } from "../types.ts";

/**
 * In the order in which they happened, the same at every till and on the server. What is void or deleted stays so when
 * somebody corrects it who has not heard of that: his change counts for nothing, and the day of the void keeps what it showed.
 */
export const lateChangesIn = oncePerVersion((changes: readonly RestaurantLateChange[]): readonly LateChange[] => {
  const takenOut = new Set<string>();
  return changes
    .toSorted((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at) || (a.id < b.id ? -1 : 1)))
    .filter(({ recordId, was, isTakenOut }) => {
      // Whoever brings a record back finds that it counted for nothing.
      const isUnheard = takenOut.has(recordId) && !isTakenOut && Object.values(was).some(Boolean);
      if (isTakenOut) takenOut.add(recordId);
      else if (!isUnheard) takenOut.delete(recordId);
      return !isUnheard;
    })
    .map((change): LateChange => (change.countsFrom ? { ...change, movedAt: change.countsFrom } : change));
});
