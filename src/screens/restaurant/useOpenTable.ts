import { useCallback, useEffect, useRef, useState } from "react";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useUnfinished } from "../../ui/page/unfinished.ts";
import {
  PARCEL_MOVED_EVENT,
  type ParcelMoved,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { findTable, leaveTable, rememberTable, tableToOpen } from "./currentTable.ts";
import { takeAlong } from "./order/useTableBill.ts";

/** Which table the counter works on. */
export function useOpenTable(businessId: string, askedTableId: string | undefined) {
  const slots = useStore(() => RestaurantOmniEngine.getTables(businessId), RESTAURANT_OMNI_UPDATED_EVENT);

  const [tableId, setTableId] = useState(() => tableToOpen(businessId, askedTableId));
  const openId = useRef(tableId);
  const slot = findTable(slots, tableId);
  useUnfinished((slot?.heldDraftItems?.length ?? 0) > 0);

  /** As it is at this moment: two quick taps must not both start from the order that was drawn last. */
  const slotNow = useCallback(
    () => findTable(RestaurantOmniEngine.getTables(businessId), openId.current),
    [businessId],
  );

  useEffect(
    () => () => {
      const left = slotNow();
      if (left?.heldDraftItems?.length) leaveTable(businessId, left.id);
    },
    [businessId, slotNow],
  );

  const open = useCallback(
    (nextId: string) => {
      const left = slotNow();
      if (left && left.id !== nextId) leaveTable(businessId, left.id);
      openId.current = nextId;
      rememberTable(businessId, nextId);
      setTableId(nextId);
    },
    [businessId, slotNow],
  );

  useEffect(() => {
    const follow = (event: Event) => {
      const moved = (event as CustomEvent<ParcelMoved>).detail;
      if (moved.businessId !== businessId) return;
      takeAlong(moved);
      if (moved.from.id === openId.current) open(moved.to.id);
    };
    window.addEventListener(PARCEL_MOVED_EVENT, follow);
    return () => window.removeEventListener(PARCEL_MOVED_EVENT, follow);
  }, [businessId, open]);

  return { slots, slot, slotNow, open };
}
