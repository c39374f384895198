/** Documents that were changed outside the engine and are handed back whole. */
import { nowMs } from "../../shared/clock.ts";
import { changeRestaurant, emitUpdate } from "./books.ts";
import { changesOfDocument, joinBooks } from "./merge/index.ts";
import { scheduleServerPush } from "./sync.ts";
import type { RestaurantOmniState } from "./types.ts";

/** Joined with the books like any other copy: what the document lacks is not deleted by that. */
export function saveState(businessId: string, state: RestaurantOmniState, notify = true, pushRemote = true): void {
  const changed = changeRestaurant(
    businessId,
    (books) => {
      const changes = changesOfDocument(books.state, state, books.now, () => `part_${nowMs()}`);
      const joined = joinBooks(books.state, changes);
      Object.assign(books.state, joined.state);
      for (const key of joined.changed) books.mark(key);
      return joined.changed.length > 0;
    },
    { isSilent: !notify },
  );
  if (!changed && notify) emitUpdate(businessId);
  if (pushRemote) scheduleServerPush(businessId);
}
