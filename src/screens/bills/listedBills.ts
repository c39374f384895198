/** The bills of both counters as one list. It may hold years, so nothing is copied that can be read from the bill. */
import { oncePerVersion } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { isBillCountedInTotals, type RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";
import { newestFirst } from "./newestFirst.ts";

export type ListedBill = QuickBill | RestaurantBill;

export const isRestaurantBill = (bill: ListedBill): bill is RestaurantBill => "grossTotal" in bill;
export const isVoid = (bill: ListedBill): boolean => bill.approvalStatus === "REJECTED";
export const isPending = (bill: ListedBill): boolean => bill.approvalStatus === "PENDING_APPROVAL";
export const totalOf = (bill: ListedBill): number => (isRestaurantBill(bill) ? bill.grossTotal : bill.grandTotal);
export const actorOf = (bill: ListedBill): string => bill.actorLabel || bill.createdByName || "Admin";

export function partyOf(bill: ListedBill): string {
  if (!isRestaurantBill(bill)) return bill.customerName;
  const guest = bill.khataCustomerName || bill.customerName;
  return guest ? `${bill.tableLabel} (${guest})` : bill.tableLabel;
}

export const voidReasonOf = (bill: ListedBill): string | undefined =>
  isRestaurantBill(bill) ? bill.rejectedReason : bill.voidedReason;

/** Both lists as they are now, newest first; asked again for the same two lists it answers with the same list. */
export const listedBills = (retail: readonly QuickBill[], restaurant: readonly RestaurantBill[]) =>
  joined(retail)(restaurant);

const joined = oncePerVersion((retail: readonly QuickBill[]) =>
  oncePerVersion((restaurant: readonly RestaurantBill[]): readonly ListedBill[] =>
    newestFirst<ListedBill>([retail, restaurant], ({ createdAt }) => createdAt),
  ),
);

export interface BillFigures {
  all: number;
  void: number;
  pending: number;
  /** Of the bills that count: neither voided nor waiting for approval. */
  total: number;
  actors: readonly string[];
}

export const billFigures = oncePerVersion((bills: readonly ListedBill[]): BillFigures => {
  const figures = { all: bills.length, void: 0, pending: 0 };
  const actors = new Set<string>();
  let total = 0;
  for (const bill of bills) {
    actors.add(actorOf(bill));
    if (isVoid(bill)) figures.void++;
    else if (isPending(bill)) figures.pending++;
    if (isRestaurantBill(bill) ? isBillCountedInTotals(bill) : !isVoid(bill)) total += totalOf(bill) || 0;
  }
  return { ...figures, total: roundPaise(total), actors: [...actors] };
});

export type Validity = "ALL" | "VALID" | "VOID";

export interface BillFilter {
  validity: Validity;
  /** "ALL" or a bill's mode. */
  paymentMode: string;
  /** "ALL" or a label. */
  actor: string;
  search: string;
}

/** What a bill must be to stay in the list; nothing when every bill stays. */
export function billMatcher(filter: BillFilter): ((bill: ListedBill) => boolean) | undefined {
  const { validity, paymentMode, actor } = filter;
  const text = filter.search.trim().toLowerCase();
  if (validity === "ALL" && paymentMode === "ALL" && actor === "ALL" && !text) return undefined;
  const has = (words: string | undefined) => !!words && words.toLowerCase().includes(text);
  return (bill) =>
    (validity === "ALL" || isVoid(bill) === (validity === "VOID")) &&
    (paymentMode === "ALL" || bill.paymentMode === paymentMode) &&
    (actor === "ALL" || actorOf(bill) === actor) &&
    (!text || has(bill.billNumber) || has(partyOf(bill)) || has(bill.customerPhone) || has(actorOf(bill)));
}
