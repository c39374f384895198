/**
 * A table's running order adds up from parts: the lines of each kitchen ticket, and what has become of their plates
 * (taken off, made half, given for another price, paid for by one guest). Two devices that order for one table both bring their parts;
 * joined, each counts once, in the order of their times. A ticket that was billed or cancelled stays off the table.
 */
import { stampAfter } from "../../../shared/stamps.ts";
import { blankSlot } from "../floor.ts";
import { addLine, isSameLine, joinNotes } from "../lines.ts";
import type { Booking, OrderPart, RestaurantTableSlot, TableOrderItem } from "../types.ts";
import { inOrder, platesIn } from "./plates.ts";
import { openSessions, sessionsOf, withSessions } from "./session.ts";

/** Whether a ticket was billed, cancelled or cleared away: its lines are on no table any more. */
export type IsClosed = (ticket: { id: string; at: string }) => boolean;

/** The lines that the parts add up to; a quantity never falls below nothing. */
export function linesOfParts(parts: readonly OrderPart[]): TableOrderItem[] {
  let lines: TableOrderItem[] = [];
  for (const { part, plates } of platesIn(parts)) {
    // A changed line stays where it stood: what replaces a removed one takes its place.
    let freedPlace = -1;
    // What takes another plate's place comes only where that plate still was: the guest may have changed his order.
    let missing = 0;
    for (const partLine of [...part.lines.filter(({ qty }) => qty < 0), ...plates.map(({ is }) => is)]) {
      const line =
        missing > 0 && partLine.qty > 0 ? { ...partLine, qty: Math.max(0, partLine.qty - missing) } : partLine;
      const place = lines.findIndex((there) => isSameLine(there, line));
      const there = lines[place];
      if (line.qty < 0) {
        const left = (there?.qty ?? 0) + line.qty;
        if (there) lines = lines.with(place, { ...there, qty: Math.max(0, left) });
        missing = Math.max(0, -left);
        freedPlace = place;
      } else if (there && there.qty <= 0) {
        lines = lines.with(place, line);
      } else if (!there && freedPlace >= 0) {
        lines = lines.toSpliced(freedPlace + 1, 0, line);
      } else {
        lines = addLine(lines, line, part.kotNumber === undefined ? undefined : joinNotes);
      }
    }
  }
  return lines.filter((line) => line.qty > 0);
}

/** A printed bill is what the guest holds in hand: tickets that arrived after it wait for the settlement. */
export const isOnTable = (slot: RestaurantTableSlot, part: OrderPart): boolean =>
  slot.status !== "BILL_PRINTED" ||
  part.kotNumber === undefined ||
  !slot.printedParts ||
  slot.printedParts.includes(part.id);

/** The slot with the fields that screens read worked out from its parts. */
export function withRunningOrder(slot: RestaurantTableSlot, parts: OrderPart[]): RestaurantTableSlot {
  const shown = parts.filter((part) => isOnTable(slot, part));
  const numbers = inOrder(shown).flatMap((part) => part.kotNumber ?? []);
  return {
    ...slot,
    orderParts: parts,
    activeItems: linesOfParts(shown),
    activeKotNumbers: [...new Set(numbers)],
  };
}

const mostClosedParts = 30;

/** Plates that were added to the order without a ticket of their own. */
const isAddition = (part: OrderPart): boolean =>
  part.kotNumber === undefined && !part.from && part.lines.every(({ qty }) => qty > 0);

/** The additions that go with the order when its table is freed. */
export const closedWith = ({ closedParts = [], orderParts = [] }: RestaurantTableSlot): string[] =>
  [...closedParts, ...orderParts.filter(isAddition).map(({ id }) => id)].slice(-mostClosedParts);

/** The table freed: its order is closed, and only what stays with the place remains. */
export function freedSlot(slot: RestaurantTableSlot, now: string): RestaurantTableSlot {
  const at = stampAfter(now, slot.updatedAt, slot.freedAt, slot.heldChangedAt);
  return {
    id: slot.id,
    code: slot.code,
    label: slot.label,
    slotType: slot.slotType,
    orderType: slot.orderType,
    ...(slot.floorZone === undefined ? {} : { floorZone: slot.floorZone }),
    ...(slot.seats === undefined ? {} : { seats: slot.seats }),
    ...(slot.isGuestMade && { isGuestMade: true }),
    ...blankSlot(),
    heldDraftItems: [],
    isOnHold: false,
    orderParts: [],
    placeChangedAt: slot.placeChangedAt,
    updatedAt: at,
    freedAt: at,
    closedParts: closedWith(slot),
    heldChangedAt: at,
  };
}

/**
 * Two copies of one slot. The copy of the later order leads, within one order the later change; the held order and
 * the place (label, seats, zone) go by times of their own, and open tickets of both sides stay on the table.
 */
export function joinSlots(
  stored: RestaurantTableSlot,
  arrived: RestaurantTableSlot,
  isClosed: IsClosed,
): RestaurantTableSlot {
  const lead = leadingSlot(stored, arrived);
  const other = lead === stored ? arrived : stored;
  const isSameOrder = (lead.freedAt ?? "") === (other.freedAt ?? "");
  const hadParts = !!lead.orderParts?.length;
  const closedParts = joinClosedParts(lead, other);
  const parts = openParts(joinParts(stored, arrived), { freedAt: lead.freedAt, closedParts }, isClosed);

  const slot: RestaurantTableSlot = {
    ...lead,
    ...heldOrderOf(byTime(lead, other, "heldChangedAt")),
    ...placeOf(byTime(lead, other, "placeChangedAt")),
  };
  if (closedParts) slot.closedParts = closedParts;
  const served = servedAtCounter([lead, other], parts);
  // Where both have them and one has freed the place since, the other's name is that of whoever has paid.
  if (served.length === 1 || isSameOrder) {
    Object.assign(slot, guestsOf(served[0] ?? lead, served.at(-1) ?? other));
  }
  if (isSameOrder) {
    slot.lastBillNumber = lead.lastBillNumber ?? other.lastBillNumber;
    const isOther = (other.printedTerms?.at ?? "") > (lead.printedTerms?.at ?? "");
    slot.printedTerms = isOther ? other.printedTerms : lead.printedTerms;
    if (lead.printedParts && other.printedParts) {
      slot.printedParts = [...new Set([...lead.printedParts, ...other.printedParts])].sort();
    }
    // Released, it would be another order's, and come true it would have dishes: the later copy has not heard of it.
    const unheard = parts.length === 0 && !lead.bookedGuestName ? (bookingOf(lead) ?? bookingOf(other)) : undefined;
    if (unheard && slot.status !== "VACANT") slot.bookingBefore = unheard;
    else if (unheard) Object.assign(slot, unheard, { status: "BOOKED" });
  }
  // An older page frees a table without them, and the next guests would have the last ones' name and discount.
  if (slot.status === "VACANT" || slot.status === "BOOKED") {
    delete slot.bookingBefore;
    // Whoever has not heard of the guests has not freed it.
    if (parts.length === 0 || !isSameOrder) delete slot.printedTerms;
  }

  if (hadParts && parts.length === 0 && slot.status !== "BOOKED" && !slot.heldDraftItems?.length) {
    // Its last ticket was billed or cancelled on another device.
    return { ...freedSlot(slot, slot.updatedAt ?? ""), updatedAt: slot.updatedAt, freedAt: slot.freedAt };
  }
  const joined = withRunningOrder(slot, parts);
  const isBusy = joined.activeItems.length > 0 || isHeldSinceFreed(joined);
  if (isBusy && (joined.status === "VACANT" || (joined.status === "BOOKED" && joined.activeItems.length > 0))) {
    joined.status = "OCCUPIED";
    for (const field of ["bookedGuestName", "bookedTimeSlot", "bookedPhone"] as const) delete joined[field];
    joined.startedAt = joined.startedAt ?? other.startedAt ?? parts[0]?.at ?? null;
    // The guest whose ticket is still open sits here, not the one who just paid.
    joined.customerName = joined.customerName || other.customerName;
    joined.customerPhone = joined.customerPhone || other.customerPhone;
  }
  return withSessions(joined, openSessions([...sessionsOf(lead), ...sessionsOf(other)], joined, isClosed));
}

/** As it stands, or put aside while somebody picks dishes there. */
export const bookingOf = (slot: RestaurantTableSlot): Booking | undefined =>
  slot.bookedGuestName
    ? {
        bookedGuestName: slot.bookedGuestName,
        bookedTimeSlot: slot.bookedTimeSlot ?? "",
        ...(slot.bookedPhone && { bookedPhone: slot.bookedPhone }),
        ...(slot.assignedWaiter && { assignedWaiter: slot.assignedWaiter }),
      }
    : slot.bookingBefore;

const isHeldSinceFreed = (slot: RestaurantTableSlot): boolean =>
  !!slot.heldDraftItems?.length && (slot.heldChangedAt ?? "") > (slot.freedAt ?? "");

function leadingSlot(stored: RestaurantTableSlot, arrived: RestaurantTableSlot): RestaurantTableSlot {
  for (const field of ["freedAt", "updatedAt"] as const) {
    const a = stored[field];
    const b = arrived[field];
    // Where a copy does not know when it changed, the one that has just arrived holds.
    if (field === "updatedAt" && (!a || !b)) break;
    if ((a ?? "") !== (b ?? "")) return (a ?? "") > (b ?? "") ? stored : arrived;
  }
  return arrived;
}

type OwnTime = "heldChangedAt" | "placeChangedAt" | "guestChangedAt";

const byTime = (lead: RestaurantTableSlot, other: RestaurantTableSlot, field: OwnTime) =>
  (other[field] ?? "") > (lead[field] ?? "") ? other : lead;

/**
 * At the parcel counter every till has a customer of its own. The place is his whose dishes cook there: whoever has only
 * picked so far goes on with the other one elsewhere.
 */
const servedAtCounter = (copies: RestaurantTableSlot[], open: readonly OrderPart[]): RestaurantTableSlot[] =>
  copies.filter(
    ({ slotType, orderParts = [] }) =>
      slotType !== "TABLE" && orderParts.some(({ id }) => open.some((part) => part.id === id)),
  );

/** Who sits there. A device that sends a ticket without having heard of them takes nobody's name away. */
function guestsOf(lead: RestaurantTableSlot, other: RestaurantTableSlot): Partial<RestaurantTableSlot> {
  const last = byTime(lead, other, "guestChangedAt");
  const rest: Partial<RestaurantTableSlot> = last.guestChangedAt ? {} : other;
  const { customerName = rest.customerName, customerPhone = rest.customerPhone, guestChangedAt } = last;
  return { customerName, customerPhone, guestChangedAt };
}

export const heldOrderOf = (slot: RestaurantTableSlot) => {
  const { heldDraftItems, isOnHold, heldUpdatedAt, draftNote, heldChangedAt, heldBy, heldOver } = slot;
  return { heldDraftItems, isOnHold, heldUpdatedAt, draftNote, heldChangedAt, heldBy, heldOver };
};

const placeOf = ({ code, label, seats, floorZone, placeChangedAt }: RestaurantTableSlot) => ({
  code,
  label,
  seats,
  floorZone,
  placeChangedAt,
});

function joinParts(a: RestaurantTableSlot, b: RestaurantTableSlot): OrderPart[] {
  const parts = new Map<string, OrderPart>();
  for (const part of [...(a.orderParts ?? []), ...(b.orderParts ?? [])]) {
    const there = parts.get(part.id);
    if (!there || (part.updatedAt ?? part.at) >= (there.updatedAt ?? there.at)) parts.set(part.id, part);
  }
  return [...parts.values()];
}

function joinClosedParts({ closedParts: a }: RestaurantTableSlot, { closedParts: b }: RestaurantTableSlot) {
  if (!a || !b) return a ?? b;
  return [...new Set([...a, ...b])].sort().slice(-mostClosedParts);
}

/**
 * Without billed or cancelled tickets, and without corrections of an order that is over. Plates that somebody added
 * while another settled the table are still to be paid: who closed the order has not seen them.
 */
function openParts(
  parts: readonly OrderPart[],
  { freedAt = "", closedParts }: Pick<RestaurantTableSlot, "freedAt" | "closedParts">,
  isClosed: IsClosed,
): OrderPart[] {
  const isOpen = (part: OrderPart) => {
    if (part.kotNumber !== undefined) return !isClosed(part);
    if (!closedParts || !isAddition(part)) return (part.since ?? "") === freedAt;
    return !closedParts.includes(part.id) && !isClosed(part);
  };
  const open = new Set(parts.filter((part) => !part.from && isOpen(part)).map(({ id }) => id));
  // A share counts for as long as something is open of what it was taken from, whoever freed the table meanwhile.
  return inOrder(parts).filter((part) =>
    part.from ? part.from.some((take) => open.has(take.part)) : open.has(part.id),
  );
}
