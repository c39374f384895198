/**
 * Cash and UPI that the back office took or paid. It stands in the back office's own journal and in no other book; the
 * drawer only adds it up, so that nothing can be booked twice or be forgotten when it is undone.
 */
export interface OutsideMoney {
  id: string;
  createdAt: string;
  purpose: "PURCHASE" | "EXPENSE" | "COLLECTION" | "SALE" | "OTHER_IN" | "OTHER_OUT";
  /** What other money was for, such as "Instalment". */
  label?: string | undefined;
  purse: "CASH" | "UPI";
  /** What came in; below zero what was paid. */
  amount: number;
  text: string;
}

const none: readonly OutsideMoney[] = [];
let source: (businessId: string) => readonly OutsideMoney[] = () => none;

/** The back office says where its journal stands, once, before the first figure is shown. */
export function countOutsideMoney(read: typeof source): void {
  source = read;
}

/** Oldest first; the same list until something moves. */
export const outsideMoney = (businessId: string): readonly OutsideMoney[] => source(businessId);
