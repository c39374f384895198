import { currentActor } from "../../utils/actor.ts";

/** After an expense of the drawer was removed, brought back or corrected: its voucher follows. Few screens need the vouchers. */
export async function followDrawerEntry(businessId: string, entryId: string): Promise<void> {
  const { expenseEngine } = await import("../../engines/expenses/index.ts");
  const { id, name } = currentActor();
  expenseEngine.followDrawerEntry(businessId, entryId, { userId: id ?? "usr_owner", userName: name });
}
