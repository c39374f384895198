/** What the log of staff activity hears of the restaurant's books. */
import { formatInr } from "../../shared/money.ts";
import { StaffActivityEngine, type StaffActivityInput } from "../staffActivityEngine.ts";
import { creditOfBill, paidAtBill } from "./merge/khata.ts";
import type { RestaurantBill, RestaurantKot, RestaurantTableSlot, TableOrderItem } from "./types.ts";

export const inRupees = (amount: number): string => formatInr(amount, "upToThree");

/** Called after the books were saved; a failing log never undoes what was booked. */
export function logActivity(
  businessId: string,
  actionType: StaffActivityInput["actionType"],
  actionSummary: string,
  tableOrRef: string,
  amount?: number,
): void {
  // The call is not awaited, so whoever books does not wait for the log.
  void StaffActivityEngine.logAction({ businessId, actionType, actionSummary, tableOrRef, amount });
}

export function logSettledBillActivity(businessId: string, bill: RestaurantBill): void {
  // Only a bill with nothing paid counts as credit. Of 500, with 200 paid and 300 owed, it is
  // logged as BILL_CREATED; with all 500 owed, as UDHAAR_ADDED.
  const isCreditOnly = creditOfBill(bill) > 0 && paidAtBill(bill) === 0;
  logActivity(
    businessId,
    isCreditOnly ? "UDHAAR_ADDED" : "BILL_CREATED",
    `Settled ${bill.billNumber} (${bill.tableLabel}) · ${inRupees(bill.grossTotal)} (${bill.paymentMode})`,
    `${bill.billNumber} · ${bill.tableLabel}`,
    bill.grossTotal,
  );
}

/** What was taken off a running order, or made cheaper, and why. */
export function logLoweredOrder(
  businessId: string,
  table: RestaurantTableSlot,
  was: TableOrderItem,
  is: TableOrderItem,
  takenBack: Pick<RestaurantKot, "kotNumber" | "status"> | undefined,
  reason = "",
): void {
  // The cases are tried in order: item removed, quantity changed, price changed. If quantity and
  // price both changed, the text tells only of the quantity, though the amount below reflects
  // both.
  const what =
    is.qty === 0
      ? `${was.qty}× ${was.name} hataya`
      : is.qty !== was.qty
        ? `${was.name} ${was.qty} → ${is.qty}`
        : `${was.name} ${inRupees(was.unitPrice)} → ${inRupees(is.unitPrice)}`;
  // Undefined when no ticket was taken back; the filter below then leaves it out of the summary.
  const ticket = takenBack && `KOT #${takenBack.kotNumber} ${takenBack.status}`;
  // A reason of mere blanks counts as none, and the summary then says so explicitly.
  const summary = [`${table.label}: ${what}`, ticket, reason.trim() || "Reason nahi likha"].filter(Boolean).join(" · ");
  // The value lost to the order: going from 3 at 120 to 1 at 120 gives 360 − 120 = 240. For a
  // removed item the second product is zero, so the full old value is logged.
  const amount = was.qty * was.unitPrice - is.qty * is.unitPrice;
  logActivity(businessId, "ORDER_REDUCED", summary, table.label, amount);
}

/**
 * Tickets are logged without an amount, unlike bills and lowered orders.
 */
export function logTicket(
  businessId: string,
  actionType: "KOT_SENT" | "KOT_READY" | "KOT_SERVED",
  kot: RestaurantKot,
  summary: string,
): void {
  logActivity(businessId, actionType, summary, `KOT #${kot.kotNumber} · ${kot.tableLabel}`);
}
