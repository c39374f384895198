/** The menu as its screen shows it: dishes, categories, what was sold today, and the deleted dishes. */
import { useMemo } from "react";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { menuCounts, platesSold } from "./menuRules.ts";

export function useMenu(businessId: string) {
  const menu = useStore(() => RestaurantOmniEngine.getMenu(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const categories = useStore(() => RestaurantOmniEngine.getCategories(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const { today } = useBusinessDay(); // a new day begins with nothing sold
  const sold = useStore(
    () => platesSold(RestaurantOmniEngine.getState(businessId).bills, today),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  const deleted = useStore(
    () => DukanStoreEngine.getRecycleBin(businessId).filter(({ originalType }) => originalType === "MENU_ITEM"),
    [RESTAURANT_OMNI_UPDATED_EVENT, DUKAN_STORE_UPDATED_EVENT],
  );
  const counts = useMemo(() => menuCounts(menu, categories), [menu, categories]);
  return { menu, categories, sold, deleted, counts };
}
