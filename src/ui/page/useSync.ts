import { getEffectiveAuthSession } from "../../utils/apiBase.ts";
import { OFFLINE_SYNC_STATE_EVENT, OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { useStore } from "../kit/hooks/useStore.ts";
import { useIndustry } from "./useIndustry.ts";

/** Whether the server answers, and what of this shop's books it still lacks. Only a restaurant's are shared with it. */
export function useSync() {
  const { isRestaurant: isShared } = useIndustry();
  return useStore(() => {
    const { isOnline, lastSyncedAt, queue, behind } = OfflineSyncEngine.getSnapshot();
    // What another shop of this device has left behind waits until somebody of that shop signs in again.
    const shopId = getEffectiveAuthSession()?.tenant.id ?? "";
    const isWaiting = behind.has(shopId) || queue.some(({ tenantId }) => tenantId === shopId);
    return { isOnline, isPending: isShared && isWaiting, lastSyncedAt, isShared };
  }, OFFLINE_SYNC_STATE_EVENT);
}
