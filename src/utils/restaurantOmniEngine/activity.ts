/** What the log of staff activity hears of the restaurant's books. */
import { formatInr } from "../../shared/money.ts";
import { StaffActivityEngine, type StaffActivityInput } from "../staffActivityEngine.ts";
import { creditOfBill, paidAtBill } from "./merge/khata.ts";
import type { RestaurantBill, RestaurantKot } from "./types.ts";

export const inRupees = (amount: number): string => formatInr(amount, "upToThree");

/** Called after the books were saved; a failing log never undoes what was booked. */
export function logActivity(
  businessId: string,
  actionType: StaffActivityInput["actionType"],
  actionSummary: string,
  tableOrRef: string,
  amount?: number,
): void {
  void StaffActivityEngine.logAction({ businessId, actionType, actionSummary, tableOrRef, amount });
}

export function logSettledBillActivity(businessId: string, bill: RestaurantBill): void {
  const isCreditOnly = creditOfBill(bill) > 0 && paidAtBill(bill) === 0;
  logActivity(
    businessId,
    isCreditOnly ? "UDHAAR_ADDED" : "BILL_CREATED",
    `Settled ${bill.billNumber} (${bill.tableLabel}) · ${inRupees(bill.grossTotal)} (${bill.paymentMode})`,
    `${bill.billNumber} · ${bill.tableLabel}`,
    bill.grossTotal,
  );
}

export function logTicket(
  businessId: string,
  actionType: "KOT_SENT" | "KOT_READY" | "KOT_SERVED",
  kot: RestaurantKot,
  summary: string,
): void {
  logActivity(businessId, actionType, summary, `KOT #${kot.kotNumber} · ${kot.tableLabel}`);
}
