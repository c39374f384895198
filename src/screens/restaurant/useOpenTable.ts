import { useCallback, useEffect, useRef, useState } from "react";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useUnfinished } from "../../ui/page/unfinished.ts";
import {
  PARCEL_MOVED_EVENT,
  type ParcelMoved,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  rememberTable,
} from "../../utils/restaurantOmniEngine/index.ts";
import { findTable, leaveTable, tableToOpen } from "./currentTable.ts";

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
    let moved: ParcelMoved | undefined;
    const follow = () => {
      const { from, to } = moved ?? {};
      // What another window has moved comes into this one's books a moment later.
      if (!to || !RestaurantOmniEngine.getTables(businessId).some(({ id }) => id === to)) return;
      moved = undefined;
      if (from === openId.current) open(to);
    };
    const hear = (event: Event) => {
      const { detail } = event as CustomEvent<ParcelMoved>;
      if (detail.businessId !== businessId) return;
      moved = detail;
      follow();
    };
    window.addEventListener(PARCEL_MOVED_EVENT, hear);
    window.addEventListener(RESTAURANT_OMNI_UPDATED_EVENT, follow);
    return () => {
      window.removeEventListener(PARCEL_MOVED_EVENT, hear);
      window.removeEventListener(RESTAURANT_OMNI_UPDATED_EVENT, follow);
    };
  }, [businessId, open]);

  return { slots, slot, slotNow, open };
}
