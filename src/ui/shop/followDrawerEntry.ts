import { currentActor } from "../../utils/actor.ts";

/**
 * After an expense of the drawer was removed, brought back or corrected: its voucher follows, and the khata of whoever was
 * paid. Few screens need those.
 */
export async function followDrawerEntry(businessId: string, entryId: string): Promise<void> {
  const { expenseEngine } = await import("../../engines/expenses/index.ts");
  const { followDrawerExpense } = await import("../../engines/payouts.ts");
  followDrawerExpense(businessId, entryId);
  const { id, name } = currentActor();
  expenseEngine.followDrawerEntry(businessId, entryId, { userId: id ?? "usr_owner", userName: name });
}

/** Moves an expense of the drawer to the recycle bin; a supplier or a salary that it paid is owed again. */
export async function deleteDrawerEntry(businessId: string, entryId: string, by: string): Promise<boolean> {
  const { deleteDrawerExpense } = await import("../../engines/payouts.ts");
  const isGone = deleteDrawerExpense(businessId, entryId, by);
  if (isGone) await followDrawerEntry(businessId, entryId);
  return isGone;
}
