import { oncePerVersion } from "../../../shared/lists.ts";
import type { LateChange } from "../../lateChanges.ts";
import type { RestaurantLateChange } from "../types.ts";

/** In the order in which they happened, the same at every till and on the server. */
export const lateChangesIn = oncePerVersion((changes: readonly RestaurantLateChange[]): readonly LateChange[] =>
  changes
    .map((change): LateChange => (change.countsFrom ? { ...change, movedAt: change.countsFrom } : change))
    .sort((a, b) => (a.at < b.at ? -1 : Number(a.at > b.at) || (a.id < b.id ? -1 : 1))),
);
