/** Several windows of one device: what one learns, the screens of the others show as well. */
import { raiseEvent } from "../../shared/events.ts";
import { emitUpdate } from "./books.ts";

export const OMNI_BROADCAST_CHANNEL = "zr_restaurant_omni_sync_v1";

const news = "OMNI_NEWS";
const channel = openChannel();

function openChannel(): BroadcastChannel | undefined {
  if (typeof window === "undefined" || typeof BroadcastChannel === "undefined") return undefined;
  try {
    const opened = new BroadcastChannel(OMNI_BROADCAST_CHANNEL);
    opened.onmessage = ({ data }) => {
      if (data?.type === news) raiseEvent(data.name, data.detail);
      else if (data?.businessId) emitUpdate(String(data.businessId));
    };
    return opened;
  } catch {
    return undefined;
  }
}

export const tellOtherWindows = (businessId: string): void => post({ type: "OMNI_UPDATED", businessId });

/** Only one window takes in an answer of the server, and nobody may be looking at that one. */
export function raiseInAllWindows(name: string, detail: unknown): void {
  raiseEvent(name, detail);
  post({ type: news, name, detail });
}

function post(message: object): void {
  try {
    channel?.postMessage(message);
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
