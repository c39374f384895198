/**
 * Two tills change the held order of one table before either has heard of the other. The later form holds on both, and
 * whoever made the earlier one does his part again: a dish that somebody tapped is not to vanish, and one that has gone
 * to the kitchen is not to come back.
 */
import { deviceSyncOf } from "./books.ts";
import { addLines } from "./lines.ts";
import { findById } from "./merge/records.ts";
import { saveTableHeldOrder } from "./tables.ts";
import type { RestaurantOmniState, RestaurantTableSlot, TableOrderItem } from "./types.ts";

export function keepOwnPicks(businessId: string, before: RestaurantOmniState, now: RestaurantOmniState): void {
  const { deviceId } = deviceSyncOf(before);
  for (const slot of now.tables) {
    const mine = findById(before.tables, slot.id);
    if (!mine || mine === slot || mine.heldBy !== deviceId || !isReplacedUnseen(mine, slot)) continue;
    const changes = changesIn(mine, slot);
    if (changes.length === 0) continue;
    saveTableHeldOrder(businessId, slot.id, { draftItems: addLines(slot.heldDraftItems ?? [], changes) });
  }
}

/** Whoever made the later form had not seen this one. To the next guests at the table it means nothing. */
const isReplacedUnseen = (mine: RestaurantTableSlot, theirs: RestaurantTableSlot): boolean =>
  theirs.heldBy !== undefined &&
  theirs.heldBy !== mine.heldBy &&
  theirs.freedAt === mine.freedAt &&
  (theirs.heldOver?.at ?? "") < (mine.heldChangedAt ?? "");

/** What was picked here, and with negative quantities taken off, since the last form that both had seen. */
function changesIn(mine: RestaurantTableSlot, theirs: RestaurantTableSlot): TableOrderItem[] {
  const over = mine.heldOver;
  const other = theirs.heldOver;
  const common = other && other.by === mine.heldBy && other.at > (over?.at ?? "") ? other : over;
  const takenOff = (common?.lines ?? []).map((line) => ({ ...line, qty: -line.qty }));
  return addLines(mine.heldDraftItems ?? [], takenOff).filter(({ qty }) => qty !== 0);
}
