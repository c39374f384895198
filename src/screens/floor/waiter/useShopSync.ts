import { useCallback, useEffect, useState } from "react";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { callServer } from "../../../utils/callServer.ts";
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
  const path = `/api/tenants/omni-sync?since=${encodeURIComponent(`${serverId}.${revision}`)}`;
  const { httpStatus } = await callServer(path, { method: "HEAD", businessId });
  return httpStatus === 200 || httpStatus === 304;
}
