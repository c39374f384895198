import { useEffect, useState } from "react";
import { getEffectiveAuthSession } from "../../utils/apiBase.ts";
import { OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { useIndustry } from "./useIndustry.ts";

/** Whether the server answers, and what of this shop's books it still lacks. Only a restaurant's are shared with it. */
export function useSync() {
  const [state, setState] = useState(() => OfflineSyncEngine.getSnapshot());
  useEffect(() => {
    setState(OfflineSyncEngine.getSnapshot());
    return OfflineSyncEngine.subscribe(setState);
  }, []);
  const { isOnline, lastSyncedAt } = state;
  const { isRestaurant: isShared } = useIndustry();
  // What another shop of this device has left behind waits until somebody of that shop signs in again.
  const shopId = getEffectiveAuthSession()?.tenant.id ?? "";
  const queued = state.queue.filter(({ tenantId }) => tenantId === shopId).length;
  const pendingCount = isShared ? queued + (state.behind.get(shopId) ?? 0) : 0;
  return { isOnline, pendingCount, lastSyncedAt, isShared };
}
