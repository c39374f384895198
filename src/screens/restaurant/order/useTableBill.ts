/** What the open table pays, with the discount and round-off typed for it and for no other. */
import { useEffect, useMemo, useState } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import {
  GST_BILLING_CONFIG_UPDATED_EVENT,
  getGstBillingConfig,
  gstTermsOf,
  startsWithGst,
} from "../../../utils/gstBilling.ts";
import {
  keepTyped,
  type RestaurantTableSlot,
  type TableOrderItem,
  typedFor,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { type Adjustments, asTyped, noAdjustments, tableBill } from "../tableBill.ts";

export function useTableBill(
  businessId: string,
  slot: RestaurantTableSlot | undefined,
  lines: readonly TableOrderItem[],
) {
  // What a delivery platform sells it also taxes.
  const isOwnSale = slot?.orderType !== "ZOMATO_SWIGGY";
  const gst = useStore(
    () => ({ ...gstTermsOf(getGstBillingConfig(businessId)), isOn: isOwnSale && startsWithGst(businessId) }),
    GST_BILLING_CONFIG_UPDATED_EVENT,
  );
  const [, redraw] = useState(0);
  const printed = slot?.printedTerms ? asTyped(slot.printedTerms) : noAdjustments;
  const adjustments = (slot && typedFor<Adjustments>(businessId, slot)) ?? printed;
  const adjust = (fields: Partial<Adjustments>) => {
    if (!slot) return;
    keepTyped(businessId, slot, { ...adjustments, ...fields });
    redraw((count) => count + 1);
  };
  // Guests who leave before they order take their discount along; the next ones begin without it.
  const leftBehind = lines.length === 0 && adjustments !== noAdjustments ? slot : undefined;
  useEffect(() => {
    if (!leftBehind) return;
    keepTyped(businessId, leftBehind, undefined);
    redraw((count) => count + 1);
  }, [businessId, leftBehind]);
  const bill = useMemo(() => tableBill(lines, adjustments, gst), [lines, adjustments, gst]);
  return { gst, adjustments, adjust, bill };
}

export type OpenBill = ReturnType<typeof useTableBill>;
