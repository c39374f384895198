import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

/** Whom a guest's credit may be written to, with what each owes now. */
export const useKhataHolders = (businessId: string) =>
  useStore(
    () => RestaurantOmniEngine.getKhataHolders(businessId),
    [RESTAURANT_OMNI_UPDATED_EVENT, DUKAN_STORE_UPDATED_EVENT],
  );
