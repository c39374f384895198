import { getPendingUdhaar, type PendingUdhaar } from "../../../engines/messageRounds/index.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT } from "../../../utils/restaurantOmniEngine/index.ts";

/** Whoever owes something at this moment, largest amount first. */
export const useDebtors = (businessId: string): PendingUdhaar[] =>
  useStore(() => getPendingUdhaar(businessId), [DUKAN_STORE_UPDATED_EVENT, RESTAURANT_OMNI_UPDATED_EVENT]);
