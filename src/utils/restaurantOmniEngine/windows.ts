/** Several windows of one device: what one learns, the screens of the others show as well. */
import { deviceMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { emitUpdate } from "./books.ts";

export const OMNI_BROADCAST_CHANNEL = "zr_restaurant_omni_sync_v1";

const news = "OMNI_NEWS";
const pulled = "OMNI_PULLED";
const channel = openChannel();

function openChannel(): BroadcastChannel | undefined {
  if (typeof window === "undefined" || typeof BroadcastChannel === "undefined") return undefined;
  try {
    const opened = new BroadcastChannel(OMNI_BROADCAST_CHANNEL);
    opened.onmessage = ({ data }) => {
      if (data?.type === news) {
        if (data.isForAll || !isHidden()) raiseEvent(data.name, data.detail);
      } else if (data?.type === pulled) {
        pulledElsewhere.set(data.businessId, deviceMs());
      } else if (data?.businessId) emitUpdate(String(data.businessId));
    };
    return opened;
  } catch {
    return undefined;
  }
}

export const tellOtherWindows = (businessId: string): void => post({ type: "OMNI_UPDATED", businessId });

/** When another window last heard the server's news. */
const pulledElsewhere = new Map<string, number>();
/** A little less than the time from one pull to the next. */
const freshMs = 4_000;

export const tellPulled = (businessId: string): void => post({ type: pulled, businessId });

export function wasJustPulledElsewhere(businessId: string): boolean {
  const ago = deviceMs() - (pulledElsewhere.get(businessId) ?? Number.NEGATIVE_INFINITY);
  return ago >= 0 && ago < freshMs;
}

/** Only one window takes in an answer of the server. When nobody looks at that one, those in sight say it. */
export function raiseInSight(name: string, detail: unknown): void {
  raiseEvent(name, detail);
  if (isHidden()) post({ type: news, name, detail });
}

/** For what every open screen has to follow. */
export function raiseInAll(name: string, detail: unknown): void {
  raiseEvent(name, detail);
  post({ type: news, name, detail, isForAll: true });
}

const isHidden = (): boolean => typeof document !== "undefined" && document.visibilityState === "hidden";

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
