/** Recorded bills: corrected, approved, voided, deleted. The khata follows from what the bill says afterwards. */

import { CREDIT_NEEDS_ACCOUNT } from "../../shared/bill.ts";
import { trimmed, withoutBlanks } from "../../shared/given.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../actor.ts";
import type { RecycleBinEntry } from "../dukanStoreEngine/index.ts";
import { inRupees, logActivity } from "./activity.ts";
import { moneyAfterEdit } from "./billTotals.ts";
import { changeRestaurant, type RestaurantDraft } from "./books.ts";
import { holderOf, resolveOrCreateKhataCustomer } from "./khataAccounts.ts";
import { creditOfBill, isBillCountedInTotals } from "./merge/khata.ts";
import { own } from "./merge/marks.ts";
import type { BillEditUpdates } from "./payloads.ts";
import { moveToRecycleBin } from "./recycleBin.ts";
import { pushServerImmediate } from "./sync.ts";
import type { RestaurantBill } from "./types.ts";

function changeBill(
  businessId: string,
  billId: string,
  change: (books: RestaurantDraft, bill: RestaurantBill) => RestaurantBill,
): RestaurantBill | null {
  const changed = changeRestaurant(businessId, (books) => {
    const bill = books.find("bills", billId);
    return bill ? books.put("bills", withoutBlanks(change(books, bill))) : null;
  });
  if (changed) pushServerImmediate(businessId);
  return changed;
}

export function updateBill(businessId: string, billId: string, updates: BillEditUpdates): RestaurantBill | null {
  const actor = currentActor();
  const edited = changeBill(businessId, billId, (books, bill) => {
    const next: RestaurantBill = { ...bill, ...moneyAfterEdit(bill, updates) };
    if (updates.tableLabel !== undefined) next.tableLabel = trimmed(updates.tableLabel) ?? bill.tableLabel;
    if (updates.offerLabel !== undefined) next.offerLabel = trimmed(updates.offerLabel);
    if (updates.customerName !== undefined) next.customerName = trimmed(updates.customerName);
    if (updates.customerPhone !== undefined) next.customerPhone = trimmed(updates.customerPhone);
    return {
      ...next,
      ...khataOfEdited(books, bill, next, updates),
      editedByName: actor.name,
      editedByRole: actor.role,
      actorEditedLabel: actor.label,
    };
  });
  if (!edited) return null;
  const summary = `Edited ${edited.billNumber} (${edited.tableLabel}) by ${actor.label} · New Total ${inRupees(edited.grossTotal)}`;
  logActivity(businessId, "BILL_CREATED", summary, edited.billNumber, edited.grossTotal);
  return edited;
}

/** Credit has to stand on somebody's account; a bill without credit names none. */
function khataOfEdited(
  books: RestaurantDraft,
  old: RestaurantBill,
  next: RestaurantBill,
  updates: BillEditUpdates,
): Partial<RestaurantBill> {
  if (creditOfBill(next) <= 0) {
    const nobody = { khataCustomerId: undefined, khataCustomerName: undefined, khataCustomerPhone: undefined };
    return { ...nobody, udhaarApplied: false };
  }
  const udhaarApplied = isBillCountedInTotals(next);
  const namesGuest =
    updates.khataCustomerId !== undefined || updates.customerName !== undefined || updates.customerPhone !== undefined;
  if (old.khataCustomerId && !namesGuest) {
    // An account in the recycle bin holds no new credit; whoever changes it says on whose account it goes.
    const isHeld = !!books.find("khataCustomers", old.khataCustomerId);
    if (!isHeld && creditOfBill(next) !== creditOfBill(old)) throw new Refused("INVALID", CREDIT_NEEDS_ACCOUNT);
    return { udhaarApplied };
  }

  const { customerName, customerPhone } = next;
  const khataCustomerId = updates.khataCustomerId ?? old.khataCustomerId;
  const account = resolveOrCreateKhataCustomer(books, { khataCustomerId, customerName, customerPhone });
  if (!account) throw new Refused("INVALID", CREDIT_NEEDS_ACCOUNT);
  return {
    ...holderOf(account),
    customerName: account.name,
    customerPhone: customerPhone ?? account.phone,
    udhaarApplied,
  };
}

const approved = (bill: RestaurantBill, approvedBy: string, approvedAt: string): RestaurantBill => ({
  ...bill,
  approvalStatus: "APPROVED",
  approvedBy,
  approvedAt,
  udhaarApplied: creditOfBill(bill) > 0 && !!bill.khataCustomerId,
});

/** Also brings a voided bill back: it counts again, and its credit with it. */
export function approveBill(businessId: string, billId: string, approvedBy = "Admin"): RestaurantBill | null {
  const bill = changeBill(businessId, billId, (books, there) => {
    if (there.sharesOrderWith) takePlatesAgain(books, there);
    return { ...approved(there, approvedBy, books.now), rejectedReason: undefined };
  });
  if (!bill) return null;
  const summary = `Admin approved Bill ${bill.billNumber} (${inRupees(bill.grossTotal)})`;
  logActivity(businessId, "BILL_CREATED", summary, bill.billNumber, bill.grossTotal);
  return bill;
}

/** They went back into stock when the bill was void as the second one of its order. */
function takePlatesAgain(books: RestaurantDraft, { id, items }: RestaurantBill): void {
  for (const { dishId } of items) {
    const dish = books.find("menu", dishId);
    const returned = own(dish?.stock?.sold, id);
    if (dish && returned) books.sell(dish, -returned, id);
  }
}

export function approveAllPendingBills(businessId: string, approvedBy = "Admin"): number {
  const count = changeRestaurant(businessId, (books) => {
    const pending = books.state.bills.filter((bill) => bill.approvalStatus === "PENDING_APPROVAL");
    for (const bill of pending) books.put("bills", approved(bill, approvedBy, books.now));
    return pending.length;
  });
  if (count > 0) pushServerImmediate(businessId);
  return count;
}

export function rejectBill(
  businessId: string,
  billId: string,
  reason = "Duplicate / Cancelled",
  actorName = "Admin",
): RestaurantBill | null {
  const named = trimmed(actorName);
  const voidedBy = named && named !== "Admin" ? named : currentActor().label;
  const rejectedReason = trimmed(reason) ?? "Duplicate / Cancelled";
  const bill = changeBill(businessId, billId, (_, there) => ({
    ...there,
    approvalStatus: "REJECTED",
    voids: (there.voids ?? 0) + 1,
    rejectedReason,
    approvedBy: voidedBy,
    udhaarApplied: false,
  }));
  if (!bill) return null;
  const summary = `Voided ${bill.billNumber} by ${voidedBy} · Reason: ${rejectedReason}`;
  logActivity(businessId, "BILL_CREATED", summary, bill.billNumber, bill.grossTotal);
  return bill;
}

export function softDeleteBill(businessId: string, billId: string, deletedBy = "Owner"): RecycleBinEntry | null {
  const entry = moveToRecycleBin(businessId, "RESTAURANT_BILL", billId, deletedBy, (bill) => ({
    title: `${bill.billNumber} · ${bill.tableLabel}`,
    subtitle: `${bill.items.length} dish(es) · ${bill.paymentMode}`,
    amount: bill.grossTotal,
  }));
  if (entry) pushServerImmediate(businessId);
  return entry;
}
