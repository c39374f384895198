/** A bill of either counter or of the online store, as one list shows and finds it. Nothing is copied that can be read from the bill. */
import type { OnlineBill } from "../../engines/account/onlineSales.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";

export type ListedBill = QuickBill | RestaurantBill | OnlineBill;

/** A paid order of the online store: its own screen leads it there, and only its goods can still come back. */
export const isOnlineBill = (bill: ListedBill): bill is OnlineBill => "order" in bill;
export const isRestaurantBill = (bill: ListedBill): bill is RestaurantBill => "grossTotal" in bill;
export const isVoid = (bill: ListedBill): boolean => bill.approvalStatus === "REJECTED";
export const isPending = (bill: ListedBill): boolean => bill.approvalStatus === "PENDING_APPROVAL";
export const totalOf = (bill: ListedBill): number => (isRestaurantBill(bill) ? bill.grossTotal : bill.grandTotal);
export const actorOf = (bill: ListedBill): string => bill.actorLabel || bill.createdByName || "Admin";

/** The GST register's own number, which is the one on the customer's paper. */
const printedNumberOf = (bill: ListedBill): string | undefined =>
  isRestaurantBill(bill) ? undefined : bill.invoiceNumber;

/** Batch, IMEI or hallmark of what was sold: by them a customer comes back years later. */
const hasDetail = (bill: ListedBill, has: (detail: string | undefined) => boolean): boolean =>
  !isRestaurantBill(bill) && !!bill.items?.some(({ detail }) => has(detail));

export function partyOf(bill: ListedBill): string {
  if (isOnlineBill(bill)) return `${bill.customerName} (Online order)`;
  if (!isRestaurantBill(bill)) return bill.customerName;
  const guest = bill.khataCustomerName || bill.customerName;
  return guest ? `${bill.tableLabel} (${guest})` : bill.tableLabel;
}

export const voidReasonOf = (bill: ListedBill): string | undefined =>
  isRestaurantBill(bill) ? bill.rejectedReason : bill.voidedReason;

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
    (!text ||
      [bill.billNumber, printedNumberOf(bill), partyOf(bill), bill.customerPhone, actorOf(bill)].some(has) ||
      hasDetail(bill, has));
}
