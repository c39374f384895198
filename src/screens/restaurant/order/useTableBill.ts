/** What the open table pays, with the discount and round-off typed for it and for no other. */
import { useEffect, useMemo, useState } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type Adjustments, adjustmentsOf, gstOf, noAdjustments, tableBill } from "../../../ui/tables/tableBill.ts";
import { GST_BILLING_CONFIG_UPDATED_EVENT } from "../../../utils/gstBilling.ts";
import { keepTyped, type RestaurantTableSlot, type TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";

export function useTableBill(
  businessId: string,
  slot: RestaurantTableSlot | undefined,
  lines: readonly TableOrderItem[],
) {
  const gst = useStore(() => gstOf(businessId, slot), GST_BILLING_CONFIG_UPDATED_EVENT);
  const [, redraw] = useState(0);
  const adjustments = slot ? adjustmentsOf(businessId, slot) : noAdjustments;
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
