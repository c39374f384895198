/** What the open table pays, with the discount and round-off typed for it and for no other. */
import { useEffect, useMemo, useState } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { readJson, writeJson } from "../../../utils/documents/index.ts";
import {
  GST_BILLING_CONFIG_UPDATED_EVENT,
  getGstBillingConfig,
  gstTermsOf,
  startsWithGst,
} from "../../../utils/gstBilling.ts";
import type { ParcelMoved, RestaurantTableSlot, TableOrderItem } from "../../../utils/restaurantOmniEngine/index.ts";
import { type Adjustments, noAdjustments, tableBill } from "../tableBill.ts";

/** By table. The next order at the same table begins without any. */
type TypedFor = Readonly<Record<string, { order: string; adjustments: Adjustments }>>;

const keyOf = (businessId: string): string => `zr_pos_table_adjustments_${businessId}`;
const orderOf = (slot: RestaurantTableSlot): string => slot.freedAt ?? "";

/** They outlive a look at another table and a restart: the guest may hold a printed bill that names the discount. */
const typed = new Map<string, TypedFor>();

function typedFor(businessId: string): TypedFor {
  const known = typed.get(businessId) ?? readJson<TypedFor>(keyOf(businessId), {});
  typed.set(businessId, known);
  return known;
}

function keep(businessId: string, slot: RestaurantTableSlot, adjustments: Adjustments): void {
  const next = { ...typedFor(businessId), [slot.id]: { order: orderOf(slot), adjustments } };
  typed.set(businessId, next);
  writeJson(keyOf(businessId), next);
}

/** What was typed for an order goes along to its new place. */
export function takeAlong({ businessId, from, to }: ParcelMoved): void {
  const last = typedFor(businessId)[from.id];
  if (last?.order !== orderOf(from)) return;
  keep(businessId, from, noAdjustments);
  keep(businessId, to, last.adjustments);
}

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
  const last = slot && typedFor(businessId)[slot.id];
  const adjustments = last && last.order === orderOf(slot) ? last.adjustments : noAdjustments;
  const adjust = (fields: Partial<Adjustments>) => {
    if (!slot) return;
    keep(businessId, slot, { ...adjustments, ...fields });
    redraw((count) => count + 1);
  };
  // Guests who leave before they order take their discount along; the next ones begin without it.
  const leftBehind = lines.length === 0 && adjustments !== noAdjustments ? slot : undefined;
  useEffect(() => {
    if (!leftBehind) return;
    keep(businessId, leftBehind, noAdjustments);
    redraw((count) => count + 1);
  }, [businessId, leftBehind]);
  const bill = useMemo(() => tableBill(lines, adjustments, gst), [lines, adjustments, gst]);
  return { gst, adjustments, adjust, bill };
}

export type OpenBill = ReturnType<typeof useTableBill>;
