/**
 * Two tills change the held order of one table before either has heard of the other. The later form holds on both, and
 * whoever made the earlier one does his part again: a dish that somebody tapped is not to vanish, and one that has gone
 * to the kitchen is not to come back.
 */
import { changeRestaurant, deviceSyncOf } from "./books.ts";
import { takeAlong } from "./counterMemory.ts";
import { openCounterSlot } from "./counterSlots.ts";
import { addLines } from "./lines.ts";
import { findById } from "./merge/records.ts";
import { heldOrderOf } from "./merge/runningOrder.ts";
import { resetTableToVacant } from "./slots.ts";
import { saveTableHeldOrder } from "./tables.ts";
import type { RestaurantOmniState, RestaurantTableSlot, TableOrderItem } from "./types.ts";
import { raiseInAll } from "./windows.ts";

/** What this till picks at the parcel counter stands at another place now. */
export const PARCEL_MOVED_EVENT = "quenvo:parcel-moved";
export interface ParcelMoved {
  businessId: string;
  from: string;
  to: string;
}

type Slot = RestaurantTableSlot;

const isPickedBy = (deviceId: string, { heldDraftItems, heldBy }: Slot): boolean =>
  !!heldDraftItems?.length && heldBy === deviceId;

/**
 * Whether another till's customer has come to the place of one who has only picked so far. Already when that one picks,
 * too: once both had sent their dishes, nobody could tell them apart.
 */
const isTakenFrom = (mine: Slot, now: Slot): boolean =>
  mine.activeItems.length === 0 &&
  (now.activeItems.length > 0 || (!!now.heldDraftItems?.length && !!now.heldBy && now.heldBy !== mine.heldBy));

const customerOf = ({ status, startedAt, assignedWaiter, customerName, customerPhone, guestChangedAt }: Slot) => ({
  status,
  startedAt,
  assignedWaiter,
  customerName,
  customerPhone,
  guestChangedAt,
});

/**
 * At the parcel counter every till serves a customer of its own: what another one picks there is not for this one's bill.
 * So that order stays on the device until it is sent or paid.
 */
export function withOwnParcels(before: RestaurantOmniState, now: RestaurantOmniState): RestaurantOmniState {
  const { deviceId } = deviceSyncOf(before);
  const tables = now.tables.map((slot): Slot => {
    const mine = findById(before.tables, slot.id);
    if (slot.slotType === "TABLE" || mine === slot) return slot;
    const isOnlyPicked = slot.activeItems.length === 0;
    const isMine = !!mine && isPickedBy(deviceId, mine);
    if (isMine && !isTakenFrom(mine, slot)) {
      const customer = isOnlyPicked && { ...customerOf(mine), status: "OCCUPIED" as const };
      return { ...slot, ...heldOrderOf(mine), ...customer };
    }
    // An older page does not say who picked it: that order is everybody's, as it was. What was picked here and comes back
    // has gone on at another place.
    if (!slot.heldDraftItems?.length || !(isMine || slot.heldBy)) return slot;
    // The place stays taken: whoever looks for a free one is to find another.
    const nobody = isOnlyPicked && { customerName: undefined, customerPhone: undefined };
    return { ...slot, heldDraftItems: [], isOnHold: false, draftNote: "", ...nobody };
  });
  return { ...now, tables };
}

export function keepOwnPicks(businessId: string, before: RestaurantOmniState, now: RestaurantOmniState): void {
  const { deviceId } = deviceSyncOf(before);
  for (const slot of now.tables) {
    const mine = findById(before.tables, slot.id);
    if (!mine || mine === slot) continue;
    if (slot.slotType !== "TABLE") {
      if (isPickedBy(deviceId, mine) && mine.activeItems.length === 0) keepParcelApart(businessId, mine, slot);
      else if (isLeftBehind(deviceId, slot)) changeRestaurant(businessId, (books) => resetTableToVacant(books, slot));
      continue;
    }
    if (mine.heldBy !== deviceId || !isReplacedUnseen(mine, slot)) continue;
    const changes = changesIn(mine, slot);
    if (changes.length === 0) continue;
    saveTableHeldOrder(businessId, slot.id, { draftItems: addLines(slot.heldDraftItems ?? [], changes) });
  }
}

/**
 * This till was the last to pick dishes there, and has taken them elsewhere or off again. Whoever was served there has paid,
 * and no other till would free the place. Of a waiter's order only his name stands there until he sends it.
 */
const isLeftBehind = (deviceId: string, slot: Slot): boolean =>
  slot.status === "OCCUPIED" &&
  slot.heldBy === deviceId &&
  slot.activeItems.length === 0 &&
  !slot.heldDraftItems?.length &&
  !slot.assignedWaiter;

/** Two customers never share a place: of two tills that began at one, the one that hears of it goes on at another. */
function keepParcelApart(businessId: string, mine: Slot, there: Slot): void {
  let to = there;
  if (!there.heldDraftItems?.length) {
    const { heldDraftItems: draftItems = [], isOnHold: explicitHold, draftNote, customerName, customerPhone } = mine;
    const waiterName = mine.assignedWaiter;
    const { id } = openCounterSlot(businessId, mine.slotType as "PARCEL" | "ONLINE");
    const order = { draftItems, explicitHold, draftNote, customerName, customerPhone, waiterName };
    to = saveTableHeldOrder(businessId, id, order) ?? there;
  }
  if (to.id === mine.id && to.freedAt === mine.freedAt) return;
  takeAlong(businessId, mine, to);
  if (to.id !== mine.id) raiseInAll(PARCEL_MOVED_EVENT, { businessId, from: mine.id, to: to.id });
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
