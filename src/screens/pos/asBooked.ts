import { DukanStoreEngine, type QuickBill } from "../../utils/dukanStoreEngine/index.ts";

/** The bill as the books have it. One that never reached the disk is not there, and its cart is open again. */
export const asBooked = (businessId: string, bill: QuickBill | undefined): QuickBill | undefined =>
  bill && DukanStoreEngine.getState(businessId).bills.find(({ id }) => id === bill.id);
