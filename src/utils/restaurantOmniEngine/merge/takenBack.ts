/**
 * A till takes plates off an order while another one bills the table. What the server hears first holds: a later bill does
 * not charge them, and plates that are paid stay on their ticket.
 */
import { newId } from "../../../shared/ids.ts";
import { listOf } from "../../../shared/lists.ts";
import { sumOf } from "../../../shared/money.ts";
import { stampAfter } from "../../../shared/stamps.ts";
import { asOrdered, isSameDish, isTakenBack, platesOfPart } from "../ticketLines.ts";
import type { KotChange, OrderTake, RestaurantBill, RestaurantKot, RestaurantOmniState, TakenLine } from "../types.ts";
import { type JoinedBooks, noteFollowing } from "./lists.ts";
import { lineNow } from "./plates.ts";
import { findById, withRecords } from "./records.ts";
import { isStanding, takesOf } from "./takes.ts";

type Part = Pick<OrderTake, "part" | "ticket">;
type Plates = Pick<TakenLine, "dishId" | "portion">;

export const orderedOn = ({ kots }: RestaurantOmniState, ticketId: string, dish: Plates): number =>
  countIn(listOf(findById(kots, ticketId)?.items), dish);

/** How many plates of a part were taken off the order again. */
export const takenBackFrom = ({ kots }: RestaurantOmniState, { part, ticket = part }: Part, dish: Plates): number => {
  const changes = listOf<KotChange>(findById(kots, ticket)?.changes);
  const ofPart = changes.filter(
    (change) => change.part === part && isTakenBack(change) && isSameDish(asOrdered(change), dish),
  );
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
      undo(joined, id, { ...change, id: `${change.id}_paid`, at: stampAfter(change.at, change.at), qty }, change);
    }
  }
}

/**
 * A till changes a portion while another one takes the money for the plate: it is cooked as it was paid, whichever the
 * server hears first.
 */
export function cookAsPaid(joined: JoinedBooks, arrived: Pick<Partial<RestaurantOmniState>, "kots" | "bills">): void {
  const billed = listOf<RestaurantBill>(arrived.bills).flatMap(takesOf);
  const changed = listOf<RestaurantKot>(arrived.kots).flatMap(({ id, changes }) =>
    listOf<KotChange>(changes).map(({ part = id }): Part => ({ part, ticket: id })),
  );
  const parts = new Map(
    [...billed, ...changed].map(({ part, ticket = part }) => [`${ticket} ${part}`, { part, ticket }]),
  );
  for (const { part, ticket } of parts.values()) {
    const isMeant = (change: KotChange) => !!change.was && !change.undoes && (change.part ?? part) === part;
    const last = listOf<KotChange>(findById(joined.state.kots, ticket)?.changes).findLast(isMeant);
    if (!last) continue;
    for (const paid of linesPaid(joined.state, part)) cookAs(joined, ticket, part, lineNow(paid), last);
  }
}

/** Plates that nobody has paid for as they are become what was paid. */
function cookAs(joined: JoinedBooks, ticket: string, part: string, paid: Plates, last: KotChange): void {
  const lines = linesPaid(joined.state, part).map(lineNow);
  const kot = () => findById(joined.state.kots, ticket)!;
  for (const { ordered, is } of platesOfPart(kot(), part)) {
    if (is.dishId !== paid.dishId || isSameDish(is, paid)) continue;
    const changes = listOf<KotChange>(kot().changes);
    const back: KotChange = {
      ...is,
      id: newId("kc"),
      at: stampAfter(last.at, changes.at(-1)?.at),
      part,
      ordered: ordered.portion,
      was: { portion: is.portion, itemNote: is.itemNote ?? "" },
      portion: paid.portion,
      qty: 0,
    };
    const unpaid = (dish: Plates) => {
      const cooked = platesOfPart({ ...kot(), changes: [...changes, back] }, part).map((each) => each.is);
      return countIn(cooked, dish) - countIn(lines, dish);
    };
    // Of those that change, some may be the ones that were taken off.
    while (back.qty < ordered.qty && unpaid(paid) < 0 && unpaid(is) > 0) back.qty++;
    if (back.qty > 0) undo(joined, ticket, back, last);
  }
}

const countIn = (lines: readonly (Plates & { qty: number })[], dish: Plates): number =>
  sumOf(lines, (line) => (isSameDish(line, dish) ? line.qty : 0));

/** The plates of a part that somebody has paid for. */
const linesPaid = ({ bills }: RestaurantOmniState, part: string): TakenLine[] =>
  bills
    .filter(isStanding)
    .flatMap(takesOf)
    .flatMap((take) => (take.part === part ? take.lines : []));

/** Puts on a ticket what makes up for a change that came too late. */
function undo(joined: JoinedBooks, ticket: string, back: KotChange, { id: undoes }: KotChange): void {
  const { state } = joined;
  const kot = findById(state.kots, ticket)!;
  const updatedAt = stampAfter(back.at, kot.updatedAt);
  const changes = [...listOf<KotChange>(kot.changes), { ...back, undoes }];
  // Whoever took off the last dish has cancelled the ticket, and it is not.
  state.kots = withRecords(state.kots, [{ ...kot, ...(!back.was && { isPaid: true }), changes, updatedAt }]);
  noteFollowing(joined, `kots/${ticket}`);
}

function paidAndTakenBack(state: RestaurantOmniState, ticket: string, change: KotChange): number {
  const { part = ticket } = change;
  const dish = asOrdered(change);
  const taken = linesPaid(state, part).filter((line) => isSameDish(line, dish));
  if (taken.length === 0) return 0;
  const ordered = part === ticket ? orderedOn(state, ticket, dish) : Math.max(...taken.map(({ seen }) => seen));
  const paid = sumOf(taken, ({ qty }) => qty);
  // Two tills may have taken off the same plate: what comes back makes up for both.
  return paid && paid + takenBackFrom(state, { part, ticket }, dish) - ordered;
}
