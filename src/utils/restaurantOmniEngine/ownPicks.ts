/**
 * Two tills change the held order of one table before either has heard of the other. The later form holds on both, and
 * whoever made the earlier one does his part again: a dish that somebody tapped is not to vanish, and one that has gone
 * to the kitchen is not to come back.
 */
import { deviceSyncOf } from "./books.ts";
import { addLines } from "./lines.ts";
import { findById } from "./merge/records.ts";
import { heldOrderOf } from "./merge/runningOrder.ts";
import { saveTableHeldOrder } from "./tables.ts";
import type { RestaurantOmniState, RestaurantTableSlot, TableOrderItem } from "./types.ts";

/**
 * At the parcel counter every till serves a customer of its own: what another one picks there is not for this one's bill.
 * So that order stays on the device until it is sent or paid.
 */
export function withOwnParcels(before: RestaurantOmniState, now: RestaurantOmniState): RestaurantOmniState {
  const { deviceId } = deviceSyncOf(before);
  const tables = now.tables.map((slot): RestaurantTableSlot => {
    const mine = findById(before.tables, slot.id);
    if (slot.slotType === "TABLE" || mine === slot) return slot;
    // An older page did not say who picked it.
    const isMine = !!mine?.heldDraftItems?.length && (mine.heldBy ?? deviceId) === deviceId;
    if (isMine) return { ...slot, ...heldOrderOf(mine), status: slot.status === "VACANT" ? mine.status : slot.status };
    return slot.heldDraftItems?.length ? { ...slot, heldDraftItems: [], isOnHold: false, draftNote: "" } : slot;
  });
  return { ...now, tables };
}

export function keepOwnPicks(businessId: string, before: RestaurantOmniState, now: RestaurantOmniState): void {
  const { deviceId } = deviceSyncOf(before);
  for (const slot of now.tables) {
    if (slot.slotType !== "TABLE") continue;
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
