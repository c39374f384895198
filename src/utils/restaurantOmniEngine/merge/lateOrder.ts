import { oncePerVersion } from "../../../shared/lists.ts";
import type { LateChange } from "../../lateChanges.ts";
import type { RestaurantLateChange } from "../types.ts";

/**
 * In the order in which they happened, the same at every till and on the server. A void holds against what somebody changed
 * who had not heard of it, and so comes after that.
 */
export const lateChangesIn = oncePerVersion((changes: readonly RestaurantLateChange[]): readonly LateChange[] =>
  changes
    .toSorted(
      (a, b) => (a.voids ?? 0) - (b.voids ?? 0) || (a.at < b.at ? -1 : Number(a.at > b.at) || (a.id < b.id ? -1 : 1)),
    )
    .map((change): LateChange => (change.countsFrom ? { ...change, movedAt: change.countsFrom } : change)),
);
