import { useEffect } from "react";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
} from "../../utils/dukanStoreEngine/index.ts";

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

/**
 * Keeps the finished bill on the screen as the books have it. Another window may correct it, or sell under its number
 * while the disk is full; nothing is left to show of one that was voided, deleted, or taken away by a restore.
 */
export function useFinishedBill(
  businessId: string,
  bill: QuickBill | undefined,
  show: (bill: QuickBill | undefined) => void,
): void {
  const booked = useStore(() => asBooked(businessId, bill), DUKAN_STORE_UPDATED_EVENT);
  useEffect(() => {
    if (bill && bill !== booked) show(booked && isCounterBillCounted(booked) ? booked : undefined);
  }, [bill, booked, show]);
}
