import { useMemo } from "react";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import {
  isZomatoSwiggyOrderBill,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { dayRecords } from "./restaurantDay.ts";

/** The counted bills and the spending of the chosen day; `online` are those of Zomato and Swiggy. */
export function useRestaurantDay(businessId: string, { selected, today }: BusinessDay) {
  const records = useStore(
    () => dayRecords(RestaurantOmniEngine.getState(businessId), { selected, today }),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  return useMemo(() => ({ ...records, online: records.bills.filter(isZomatoSwiggyOrderBill) }), [records]);
}
