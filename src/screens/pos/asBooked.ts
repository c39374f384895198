import { whenSaved } from "../../utils/documents/index.ts";
import { DukanStoreEngine, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";

/** The bill as the books have it. One that never reached the disk is not there, and its cart is open again. */
export const asBooked = (businessId: string, bill: QuickBill | undefined): QuickBill | undefined =>
  bill && DukanStoreEngine.getState(businessId).bills.find(({ id }) => id === bill.id);

/**
 * The bill once it is on disk, as it is to be printed: where another window has just sold under its number, it has
 * got the next one by then.
 */
export async function whenStored(businessId: string, bill: QuickBill): Promise<{ bill: QuickBill; isStored: boolean }> {
  const { saved: isStored } = await whenSaved();
  return { bill: asBooked(businessId, bill) ?? bill, isStored };
}
