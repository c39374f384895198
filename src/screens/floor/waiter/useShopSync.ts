import { useCallback, useEffect, useState } from "react";
import { useToast } from "../../../ui/kit/useToast.ts";
import { apiFetch } from "../../../utils/apiBase.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { bannerMs } from "./useWaiterOrder.ts";

/** Fetches tables and menu on demand, and says truthfully whether the shop's server was there. */
export function useShopSync(businessId: string) {
  const toast = useToast(bannerMs, "waiter");
  const [isSyncing, setSyncing] = useState(true);
  const pull = useCallback(async () => {
    setSyncing(true);
    await RestaurantOmniEngine.pullFromServer(businessId);
    setSyncing(false);
  }, [businessId]);
  useEffect(() => void pull(), [pull]);

  const sync = async () => {
    await pull();
    if (await isServerThere(businessId)) toast.success("Live Tables & Menu synced.");
    else toast.warning("Server tak nahi pahunche. Is device ki tables aur menu dikh rahe hain.");
  };
  return { isSyncing, pull, sync };
}

/** A pull answers only whether it brought news; this asks for what is newer than that, which is nothing. */
async function isServerThere(businessId: string): Promise<boolean> {
  const { serverId, revision } = RestaurantOmniEngine.getState(businessId).deviceSync ?? {};
  try {
    const response = await apiFetch(`/api/tenants/omni-sync?since=${encodeURIComponent(`${serverId}.${revision}`)}`, {
      method: "HEAD",
      headers: { "x-tenant-id": businessId },
    });
    return response.ok || response.status === 304;
  } catch {
    return false;
  }
}
