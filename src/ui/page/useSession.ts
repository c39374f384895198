import { useSyncExternalStore } from "react";
import { nowMs } from "../../shared/clock.ts";
import {
  AUTH_SESSION_UPDATED_EVENT,
  type AuthSession,
  getEffectiveAuthSession,
  hasLapsedSession,
  STAFF_SESSION_UPDATED_EVENT,
} from "../../utils/apiBase.ts";

/**
 * Who works at this till now: the staff member signed in on top, else the owner, else nobody.
 * Follows sign-in, sign-out, other windows and the moment at which a session runs out.
 */
export const useSession = (): AuthSession | null => useSyncExternalStore(subscribe, getEffectiveAuthSession);

const longestWaitMs = 60 * 60 * 1000;
/** Somebody may be putting the device's clock right. */
const lookAgainMs = 3000;

function subscribe(changed: () => void): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const waitForExpiry = () => {
    if (hasLapsedSession()) {
      timer = setTimeout(look, lookAgainMs);
      return;
    }
    const leftMs = Date.parse(getEffectiveAuthSession()?.expiresAt ?? "") - nowMs();
    // A counter stays open for weeks, and a browser's timer cannot wait that long.
    timer = setTimeout(look, Number.isNaN(leftMs) ? longestWaitMs : Math.min(Math.max(leftMs, 0) + 50, longestWaitMs));
  };
  const look = () => {
    clearTimeout(timer);
    waitForExpiry();
    changed();
  };
  const events = [AUTH_SESSION_UPDATED_EVENT, STAFF_SESSION_UPDATED_EVENT, "focus", "storage"];
  for (const name of events) window.addEventListener(name, look);
  waitForExpiry();
  return () => {
    clearTimeout(timer);
    for (const name of events) window.removeEventListener(name, look);
  };
}
