/** What the open table pays, with the discount and round-off typed for it and for no other. */
import { useMemo, useState } from "react";
import { useStore } from "../../../ui/useStore.ts";
import { GST_BILLING_CONFIG_UPDATED_EVENT, getGstBillingConfig, startsWithGst } from "../../../utils/gstBilling.ts";
import type { RestaurantTableSlot, TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";
import { type Adjustments, noAdjustments, tableBill } from "../tableBill.ts";

/** They outlive a look at another table: the guest may hold a printed bill that names the discount. */
const typedFor = new Map<string, Adjustments>();

/** A new order at the same table has another key. */
const keyOf = (businessId: string, slot: RestaurantTableSlot | undefined): string =>
  `${businessId}/${slot?.id}/${slot?.freedAt ?? ""}`;

export function useTableBill(
  businessId: string,
  slot: RestaurantTableSlot | undefined,
  lines: readonly TableOrderItem[],
) {
  const gst = useStore(
    () => ({ ...getGstBillingConfig(businessId), isOn: startsWithGst(businessId) }),
    GST_BILLING_CONFIG_UPDATED_EVENT,
  );
  const [, redraw] = useState(0);
  const key = keyOf(businessId, slot);
  const adjustments = typedFor.get(key) ?? noAdjustments;
  const adjust = (fields: Partial<Adjustments>) => {
    typedFor.set(key, { ...adjustments, ...fields });
    redraw((count) => count + 1);
  };
  const bill = useMemo(() => tableBill(lines, adjustments, gst), [lines, adjustments, gst]);
  return { gst, adjustments, adjust, bill };
}

export type OpenBill = ReturnType<typeof useTableBill>;
