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
    const queued = queue.filter(({ tenantId }) => tenantId === shopId).length;
    const pendingCount = isShared ? queued + (behind.get(shopId) ?? 0) : 0;
    return { isOnline, pendingCount, lastSyncedAt, isShared };
  }, OFFLINE_SYNC_STATE_EVENT);
}
