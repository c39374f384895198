/**
 * Two tills that settle one table before they hear of each other both bill its order, and guests pay once. The server
 * hears the bills one after the other: the first one stands, the second is void from the moment it arrives. Where
 * each bill also has something of its own, money could be lost by that: both stand, and people look at them.
 */
import { sumOf } from "../../../shared/money.ts";
import type { RestaurantBill, RestaurantOmniState, TableOrderItem } from "../types.ts";
import { withStock } from "./dishes.ts";
import { type JoinedBooks, writeRecords } from "./lists.ts";
import { findById, listOf, type Rec, stampAfter, withRecords } from "./records.ts";

/** Bills of whole tables that these books have not seen; what was decided about one before holds. */
export const newTableBills = (stored: RestaurantOmniState, arrived: unknown): string[] =>
  listOf<RestaurantBill>(arrived)
    .filter((bill) => partsOf(bill).length > 0 && !bill.sharesOrderWith && !findById(stored.bills, bill.id))
    .map(({ id }) => id);

/** A list begins or ends with the newest, and no till is out of touch for longer than these take to be made. */
const searched = 3_000;
const recent = (bills: readonly RestaurantBill[]): readonly RestaurantBill[] =>
  bills.length > 2 * searched ? [...bills.slice(0, searched), ...bills.slice(-searched)] : bills;

export function voidSecondBills(joined: JoinedBooks, newIds: readonly string[]): void {
  if (newIds.length === 0) return;
  const { state } = joined;
  const news = newIds.flatMap((id) => findById(state.bills, id) ?? []).filter(isStanding);
  const parts = new Set(news.flatMap(partsOf));
  let standing = recent(state.bills).filter(
    (bill) => partsOf(bill).some((id) => parts.has(id)) && isStanding(bill) && !newIds.includes(bill.id),
  );
  for (const bill of news) {
    standing.push(bill);
    const decided = comparedWith(standing, bill);
    if (!decided) continue;
    state.bills = writeRecords(joined, state.bills as Rec[], [decided as Rec]) as unknown as RestaurantBill[];
    joined.changed.push(`bills/${decided.id}`);
    joined.corrected.push(`bills/${decided.id}`);
    if (isStanding(decided)) continue;
    standing = standing.filter(({ id }) => id !== decided.id);
    bringPlatesBack(joined, decided);
  }
}

const partsOf = (bill: RestaurantBill): string[] => listOf(bill?.closedParts);
const isStanding = (bill: RestaurantBill): boolean => bill.approvalStatus !== "REJECTED";
const isWaiting = (bill: RestaurantBill): boolean => bill.approvalStatus === "PENDING_APPROVAL";

/** The bill that does not stand as it came, in its new form; nothing when no other has any part of the order. */
function comparedWith(standing: readonly RestaurantBill[], bill: RestaurantBill): RestaurantBill | undefined {
  const closed = new Set(partsOf(bill));
  const isShared = (id: string) => closed.has(id);
  const others = standing.filter(
    (other) => other.id !== bill.id && other.sharesOrderWith !== bill.id && partsOf(other).some(isShared),
  );
  const same = others.find((other) => partsOf(other).length === closed.size && partsOf(other).every(isShared));
  if (!same) return others[0] && markedWith(bill, others[0]);

  // One that still waits for the owner's approval gives way to one that counts.
  const [first, second] = isWaiting(same) && !isWaiting(bill) ? [bill, same] : [same, bill];
  const { approvedBy: _, ...rest } = markedWith(second, first);
  const rejectedReason = `Same order as ${first.billNumber}, billed by ${first.actorLabel}`;
  return { ...rest, approvalStatus: "REJECTED", rejectedReason, udhaarApplied: false };
}

const markedWith = (bill: RestaurantBill, other: RestaurantBill): RestaurantBill => ({
  ...bill,
  sharesOrderWith: other.id,
  updatedAt: stampAfter(bill.createdAt, bill.updatedAt),
});

/** They were cooked once, and both tills took them off the stock. */
function bringPlatesBack(joined: JoinedBooks, bill: RestaurantBill): void {
  const lines = listOf<TableOrderItem>(bill.items);
  for (const dishId of new Set(lines.map((line) => line.dishId))) {
    const dish = findById(joined.state.menu, dishId);
    // A later count has seen what is really there.
    if (!dish?.stock || dish.stock.countedAt > bill.createdAt) continue;
    const plates = sumOf(lines, (line) => (line.dishId === dishId ? line.qty : 0));
    const next = withStock(dish, { ...dish.stock, sold: { ...dish.stock.sold, [bill.id]: -plates } });
    joined.state.menu = withRecords(joined.state.menu, [next]);
    joined.changed.push(`menu/${dishId}`);
    joined.corrected.push(`menu/${dishId}`);
  }
}
