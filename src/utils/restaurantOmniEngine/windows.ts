/** Several windows of one device: a change in one is a reason for the others' screens to look again. */
import { emitUpdate } from "./books.ts";

export const OMNI_BROADCAST_CHANNEL = "zr_restaurant_omni_sync_v1";

const channel = openChannel();

function openChannel(): BroadcastChannel | undefined {
  if (typeof window === "undefined" || typeof BroadcastChannel === "undefined") return undefined;
  try {
    const opened = new BroadcastChannel(OMNI_BROADCAST_CHANNEL);
    opened.onmessage = ({ data }) => {
      if (data?.businessId) emitUpdate(String(data.businessId));
    };
    return opened;
  } catch {
    return undefined;
  }
}

export function tellOtherWindows(businessId: string): void {
  try {
    channel?.postMessage({ type: "OMNI_UPDATED", businessId });
  } catch {
    // The store tells them too, a moment later.
  }
}

if (typeof window !== "undefined") {
  window.addEventListener("storage", ({ key }) => {
    const businessId = /^zr_(.+)_restaurant_omni_v1$/.exec(key ?? "")?.[1];
    if (businessId) emitUpdate(businessId);
  });
}
