import { PRODUCTION_API_ORIGIN } from "../../utils/apiBase.ts";
import { useServer } from "../page/useServer.ts";
import { isReachable } from "./qrOrderAddress.ts";

/** Where phones open this shop. A page that runs on the shop's own PC asks the server for its address in the network. */
export function usePhoneAddress(isWanted = true) {
  const asksServer = isWanted && !PRODUCTION_API_ORIGIN && !isReachable();
  const network = useServer<{ origin: string | null }>(asksServer ? "/api/system/network-address" : undefined);
  const publicOrigin = PRODUCTION_API_ORIGIN || network.answer?.origin || "";
  return {
    publicOrigin,
    /** What leads there would open nowhere. */
    isDead: asksServer && !publicOrigin,
    isLoading: network.isLoading,
    /** Why the server did not say it. */
    refusal: network.refusal,
  };
}
