/** Documents that were changed outside the engine and are handed back whole. */
import { nowMs } from "../../shared/clock.ts";
import { changeRestaurant, deviceSyncOf, emitUpdate, loadState, putBooks } from "./books.ts";
import { mirrorKhata } from "./khataMirror.ts";
import { changesOfDocument, joinCopies } from "./merge/index.ts";
import type { DeviceSync } from "./merge/types.ts";
import { scheduleServerPush } from "./sync.ts";
import type { RestaurantOmniState } from "./types.ts";

/** Joined with the books like any other copy: what the document lacks is not deleted by that. */
export function saveState(businessId: string, state: RestaurantOmniState, notify = true, pushRemote = true): void {
  const changed = changeRestaurant(
    businessId,
    (books) => {
      const changes = changesOfDocument(books.state, state, books.now, () => `part_${nowMs()}`);
      const joined = joinCopies(books.state, changes);
      Object.assign(books.state, joined.state);
      for (const key of joined.changed) books.mark(key);
      return joined.changed.length > 0;
    },
    { isSilent: !notify },
  );
  if (!changed && notify) emitUpdate(businessId);
  if (pushRemote) scheduleServerPush(businessId);
}

/** The counter's khata came back from a file that had this much of the tables' credit: it is brought to what that is now. */
export function followRestoredKhata(businessId: string, mirrored: NonNullable<DeviceSync["mirrored"]>): void {
  const state = loadState(businessId);
  const accountIds = new Set([...state.khataCustomers.map(({ id }) => id), ...Object.keys(mirrored)]);
  const restored = { ...state, deviceSync: { ...deviceSyncOf(state), mirrored } };
  putBooks(businessId, mirrorKhata(businessId, restored, { accountIds }));
}
