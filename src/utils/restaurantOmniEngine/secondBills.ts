/** Says at the till that its bill or its change came second, and leaves a line in the log for the owner. */
import { APP_TOAST_EVENT } from "../platform.ts";
import { inRupees, logActivity } from "./activity.ts";
import { deviceSyncOf } from "./books.ts";
import { findById, idsIn } from "./merge/records.ts";
import type { RestaurantOmniState } from "./types.ts";
import { raiseInSight } from "./windows.ts";

/** Plates that this device took off an order for which the money had been taken: they are cooked, and stay on the bill. */
export function tellOfPaidPlates(businessId: string, before: RestaurantOmniState, now: RestaurantOmniState): void {
  for (const id of idsIn(Object.keys(deviceSyncOf(before).unsent), "kots")) {
    const kot = findById(now.kots, id);
    const known = new Set(findById(before.kots, kot?.id ?? "")?.changes?.map(({ id }) => id));
    const kept = kot?.changes?.filter(({ id, undoes }) => undoes && known.has(undoes) && !known.has(id)) ?? [];
    if (!kot || kept.length === 0) continue;
    const plates = kept
      .map(({ name, qty, was, portion }) => `${qty} × ${name}${was ? ` (${portion})` : ""}`)
      .join(", ");
    const why = `${plates} was already paid on another till, so it stays on KOT #${kot.kotNumber}`;
    raiseInSight(APP_TOAST_EVENT, `${kot.tableLabel}: ${why}.`);
    logActivity(businessId, "ORDER_REDUCED", `${kot.tableLabel}: ${why}`, kot.tableLabel);
  }
}

/** Only the device that still had to send the bill speaks, and only when it hears of it. */
export function tellOfSecondBills(businessId: string, before: RestaurantOmniState, now: RestaurantOmniState): void {
  for (const id of idsIn(Object.keys(deviceSyncOf(before).unsent), "bills")) {
    const bill = findById(now.bills, id);
    if (!bill?.sharesOrderWith || findById(before.bills, bill.id)?.sharesOrderWith) continue;
    const { billNumber, tableLabel, grossTotal } = bill;
    const other = findById(now.bills, bill.sharesOrderWith);
    const first = other ? ` (${other.billNumber}, ${inRupees(other.grossTotal)})` : "";
    const formerly = findById(before.bills, bill.id)?.grossTotal ?? grossTotal;
    const isVoid = bill.approvalStatus === "REJECTED";
    const giveBack = (amount: number) => (amount > 0 ? ` Give ${inRupees(amount)} back if you took it.` : "");
    const plates = bill.takenOff?.map(({ name, qty }) => `${qty} × ${name}`).join(", ");
    const why = other && other.id !== bill.id ? `was already paid on ${other.billNumber}` : "was taken off the order";
    const message = isVoid
      ? `${tableLabel} was already billed on another till${first}. Your bill ${billNumber} is void, so it counts once.${giveBack(formerly)}`
      : plates
        ? `${tableLabel}: ${plates} ${why}. Your bill ${billNumber} is now ${inRupees(grossTotal)}.${giveBack(formerly - grossTotal)}`
        : `${tableLabel} was also billed on another till${first}. Please check your bill ${billNumber}: some dishes may be on both.`;
    raiseInSight(APP_TOAST_EVENT, message);
    const summary = isVoid
      ? `Voided ${billNumber} (${tableLabel}) · Reason: ${bill.rejectedReason}`
      : plates
        ? `Took ${plates} off ${billNumber} (${tableLabel}): ${why}`
        : `Check ${billNumber} (${tableLabel}): some dishes may also be on another till's bill${first}`;
    logActivity(businessId, "BILL_CREATED", summary, billNumber, grossTotal);
  }
}

/** The slip that the host has in hand still says the number which somebody else has now. */
export function tellOfNewBookingNumbers(
  businessId: string,
  before: RestaurantOmniState,
  now: RestaurantOmniState,
): void {
  for (const id of idsIn(Object.keys(deviceSyncOf(before).unsent), "eventOrders")) {
    const was = findById(before.eventOrders, id);
    const is = was && findById(now.eventOrders, id);
    if (!is || is.bookingNumber === was.bookingNumber) continue;
    const why = `${was.bookingNumber} was already given out on another device, so the booking of ${is.hostName} is now ${is.bookingNumber}`;
    raiseInSight(APP_TOAST_EVENT, `${why}. Please tell the customer.`);
    logActivity(businessId, "BILL_CREATED", why, is.bookingNumber);
  }
}
