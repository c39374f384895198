/** Money from the drawer stands in two books, the drawer's own and the vouchers: what becomes of it in one, becomes of it in both. */

import { type DayKey, toLocalDateKey } from "../../shared/days.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { deleteDrawerExpense } from "../payouts.ts";
import { drawerUser } from "./drawerUser.ts";
import { readExpenses } from "./expenseBook.ts";
import { finalizeExpense } from "./finalize.ts";
import { calculateExpenseTotals } from "./totals.ts";
import type { ExpenseActor, ExpenseDraft, ExpenseDraftInput, ExpensePaymentMethod } from "./types.ts";
import { voidExpense } from "./voidExpense.ts";
import { createExpenseDraft } from "./vouchers.ts";

interface DrawerVoucher extends Pick<ExpenseDraftInput, "title" | "referenceNumber" | "payee" | "internalNotes"> {
  drawerEntryId: string;
  categoryId: string;
  expenseDate: DayKey;
  amount: number;
  method: ExpensePaymentMethod;
}

/** Written and posted in one; answers why not. The drawer has given the money whatever the vouchers say to it. */
export function bookDrawerVoucher(
  businessId: string,
  actor: ExpenseActor,
  { amount, method, ...voucher }: DrawerVoucher,
): string | undefined {
  const by = { ...actor, userId: drawerUser };
  const terms = { grossAmount: amount, taxRate: 0, isTaxExempt: true, paymentMethod: method };
  const made = createExpenseDraft(businessId, by, { ...voucher, ...terms });
  if (!made.success) return made.error;
  const { id: expenseId, grandTotal, title, referenceNumber, internalNotes } = made.expense;
  const posted = finalizeExpense({
    businessId,
    expenseId,
    notes: internalNotes || title,
    payments: [{ method, amount: grandTotal, reference: referenceNumber }],
    actorUserId: by.userId,
    actorUserName: by.userName,
    actorRole: by.role,
  });
  return posted.success ? undefined : posted.error;
}

/** After its voucher was voided; it can be brought back from the recycle bin, and the voucher with it. */
export const removeDrawerEntry = (businessId: string, entryId: string, by: string): boolean =>
  deleteDrawerExpense(businessId, entryId, by) ||
  Boolean(RestaurantOmniEngine.softDeleteKitchenExpense(businessId, entryId, by));

/** After an entry of the drawer was removed, brought back or corrected. */
export function followDrawerEntry(businessId: string, entryId: string, actor: ExpenseActor): void {
  const last = readExpenses(businessId).drafts.findLast(({ drawerEntryId }) => drawerEntryId === entryId);
  // Without an active category it is still a draft, which a person finishes.
  if (!last || last.status === "DRAFT") return;
  const entry = entryOf(businessId, entryId);
  if (last.status === "COMPLETED") {
    if (entry && isSame(last, entry)) return;
    const voided = voidExpense({
      businessId,
      expenseId: last.id,
      reason: "Removed or changed in the drawer",
      actorUserId: actor.userId,
      actorUserName: actor.userName,
      actorRole: actor.role,
    });
    // A new one beside it would count the money twice.
    if (!voided.success) {
      console.error(`The voucher of drawer entry ${entryId} stays as it was:`, voided.error);
      return;
    }
  }
  if (!entry) return;
  const { title, referenceNumber, payee, internalNotes, categoryId, paymentMethod } = last;
  bookDrawerVoucher(businessId, actor, {
    drawerEntryId: entryId,
    title,
    referenceNumber,
    payee,
    internalNotes,
    categoryId,
    expenseDate: entry.day,
    amount: entry.amount,
    method: entry.isCash ? "CASH" : paymentMethod === "CASH" ? "UPI" : paymentMethod,
  });
}

interface DrawerEntry {
  amount: number;
  day: DayKey;
  isCash: boolean;
}

function entryOf(businessId: string, entryId: string): DrawerEntry | undefined {
  const petty = DukanStoreEngine.getState(businessId).expenses.find(({ id }) => id === entryId);
  if (petty) {
    const { amount, createdAt, paymentSource } = petty;
    return { amount, day: toLocalDateKey(createdAt), isCash: paymentSource === "GALLAH" };
  }
  const kitchen = RestaurantOmniEngine.getKitchenExpenses(businessId).find(({ id }) => id === entryId);
  if (!kitchen || kitchen.deletedAt) return undefined;
  const { amount, createdAt, paymentMode } = kitchen;
  return { amount, day: toLocalDateKey(createdAt), isCash: paymentMode !== "UPI" };
}

const isSame = ({ grandTotal, expenseDate, paymentMethod }: ExpenseDraft, { amount, day, isCash }: DrawerEntry) =>
  calculateExpenseTotals({ grossAmount: amount }).grandTotal === grandTotal &&
  expenseDate === day &&
  (paymentMethod === "CASH") === isCash;
