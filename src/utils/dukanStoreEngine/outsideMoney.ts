import { sumOf } from "../../shared/money.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import { isTest } from "../documents/inMemory.ts";
import { readBooks } from "./books.ts";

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
  way?: WayToPay;
  /** What came in; below zero what was paid. */
  amount: number;
  text: string;
}

/** A tax invoice of the back office, or its void with the opposite sums. Its money stands in the journal, too. */
export interface OutsideSale {
  id: string;
  createdAt: string;
  purpose: "SALE";
  label: string;
  /** The number on its paper. */
  text: string;
  customerName: string;
  cash: number;
  upi: number;
  sale: { count: number; sales: number; gst: number; cost: number; udhaar: number };
  /** Voided on another day than it was sold. */
  isLateChange?: true;
}

const none: readonly never[] = [];

/** An amount that nobody counts is no error that shows. So a test of joined books that lacks the journal fails here. */
function notLoaded(businessId: string): readonly never[] {
  if (isTest && readBooks(businessId).booksJoinedAt)
    throw new Error("The back office's money would read ₹0: import engines/account/money.ts.");
  return none;
}

let source: (businessId: string) => readonly OutsideMoney[] = notLoaded;
let saleSource: (businessId: string) => readonly OutsideSale[] = notLoaded;

/** The back office says where its journal stands, once, before the first figure is shown. */
export function countOutsideMoney(read: typeof source, readSales: typeof saleSource): void {
  source = read;
  saleSource = readSales;
}

/** Oldest first; the same list until something moves. */
export const outsideMoney = (businessId: string): readonly OutsideMoney[] => source(businessId);
export const outsideSales = (businessId: string): readonly OutsideSale[] => saleSource(businessId);

export const outsideCashAfter = (time: string, businessId: string): number =>
  sumOf(outsideMoney(businessId), ({ createdAt, purse, amount }) =>
    purse === "CASH" && createdAt > time ? amount : 0,
  );
