/**
 * A till takes plates off an order while another one bills the table. What the server hears first holds: a later bill does
 * not charge them, and plates that are paid stay on their ticket.
 */
import { listOf } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";
import { stampAfter } from "../../../shared/stamps.ts";
import { isSameDish, isTakenBack, plateBefore, wantedOn } from "../ticketLines.ts";
import type { KotChange, OrderTake, RestaurantBill, RestaurantKot, RestaurantOmniState, TakenLine } from "../types.ts";
import type { JoinedBooks } from "./lists.ts";
import { findById, withRecords } from "./records.ts";
import { isStanding, takesOf } from "./takes.ts";

type Part = Pick<OrderTake, "part" | "ticket">;
type Plates = Pick<TakenLine, "dishId" | "portion">;

export const orderedOn = ({ kots }: RestaurantOmniState, ticketId: string, dish: Plates): number =>
  sumOf(listOf<Plates & { qty: number }>(findById(kots, ticketId)?.items), (line) =>
    isSameDish(line, dish) ? line.qty : 0,
  );

/** How many plates of a part were taken off the order again. */
export const takenBackFrom = ({ kots }: RestaurantOmniState, { part, ticket = part }: Part, dish: Plates): number => {
  const changes = listOf<KotChange>(findById(kots, ticket)?.changes);
  const ofPart = changes.filter((change) => change.part === part && isTakenBack(change) && isSameDish(change, dish));
  return Math.max(0, -sumOf(ofPart, ({ qty }) => qty));
};

/** A change that comes after the money is undone on its ticket; the device that sent it tells the people there. */
export function keepPaidPlates(joined: JoinedBooks, stored: RestaurantOmniState, arrived: unknown): void {
  const { state } = joined;
  for (const { id } of listOf<RestaurantKot>(arrived)) {
    const known = new Set(listOf<KotChange>(findById(stored.kots, id)?.changes).map((change) => change.id));
    for (const change of listOf<KotChange>(findById(state.kots, id)?.changes).toReversed()) {
      if (known.has(change.id) || change.qty >= 0 || !change.part) continue;
      const qty = Math.min(paidAndTakenBack(state, id, change), -change.qty);
      if (qty <= 0) continue;
      const kot = findById(state.kots, id)!;
      const at = stampAfter(change.at, change.at);
      const changes = [...kot.changes!, { ...change, id: `${change.id}_paid`, at, qty, undoes: change.id }];
      const updatedAt = stampAfter(at, kot.updatedAt);
      // Whoever took off the last dish has cancelled the ticket, and it is not.
      state.kots = withRecords(state.kots, [{ ...kot, isPaid: true, changes, updatedAt }]);
      joined.changed.push(`kots/${id}`);
      joined.corrected.push(`kots/${id}`);
    }
  }
}

/**
 * A till changes a portion while another one takes the money for the plate: it is cooked as it was paid, whichever the
 * server hears first.
 */
export function cookAsPaid(joined: JoinedBooks, arrived: Pick<Partial<RestaurantOmniState>, "kots" | "bills">): void {
  const { state } = joined;
  const billed = listOf<RestaurantBill>(arrived.bills).flatMap(takesOf);
  const tickets = [...listOf<RestaurantKot>(arrived.kots).map(({ id }) => id), ...billed.map(ticketOfTake)];
  for (const id of new Set(tickets)) {
    for (const change of listOf<KotChange>(findById(state.kots, id)?.changes).toReversed()) {
      if (!change.was || change.undoes) continue;
      const kot = findById(state.kots, id)!;
      const { portion, itemNote = "" } = change;
      const before = plateBefore(change);
      const paid = paidOn(state, id, before);
      const wanted = sumOf(wantedOn(kot).filter(isPlateOf(before)), (line) => line.qty);
      const qty = Math.min(paid - wanted, change.qty);
      if (qty <= 0) continue;
      const at = stampAfter(change.at, change.at);
      const back = { id: `${change.id}_paid${paid}`, at, qty, was: { portion, itemNote }, undoes: change.id };
      const updatedAt = stampAfter(at, kot.updatedAt);
      state.kots = withRecords(state.kots, [{ ...kot, changes: [...kot.changes!, { ...before, ...back }], updatedAt }]);
      joined.changed.push(`kots/${id}`);
      joined.corrected.push(`kots/${id}`);
    }
  }
}

const isPlateOf = (dish: Plates) => (line: Plates) => isSameDish(line, dish);
const ticketOfTake = ({ ticket, part }: Part): string => ticket ?? part;

const paidOn = ({ bills }: RestaurantOmniState, ticket: string, dish: Plates): number => {
  const takes = bills.filter(isStanding).flatMap(takesOf);
  const lines = takes.flatMap((take) => (ticketOfTake(take) === ticket ? take.lines : []));
  return sumOf(lines.filter(isPlateOf(dish)), ({ qty }) => qty);
};

function paidAndTakenBack(state: RestaurantOmniState, ticket: string, { part = ticket, ...dish }: KotChange): number {
  const takes = state.bills
    .filter(isStanding)
    .flatMap(takesOf)
    .filter((take) => take.part === part)
    .flatMap(({ lines }) => lines.filter((line) => isSameDish(line, dish)));
  if (takes.length === 0) return 0;
  const ordered = part === ticket ? orderedOn(state, ticket, dish) : Math.max(...takes.map(({ seen }) => seen));
  const paid = sumOf(takes, ({ qty }) => qty);
  // Two tills may have taken off the same plate: what comes back makes up for both.
  return paid && paid + takenBackFrom(state, { part, ticket }, dish) - ordered;
}
