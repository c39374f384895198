import { getStoredAuthToken } from "../../utils/apiBase.ts";
import { OfflineSyncEngine } from "../../utils/offlineSyncEngine/index.ts";
import { hasBooks, hasUnsent, whenPushed } from "../../utils/restaurantOmniEngine/index.ts";

/** Whether other devices hear of a change at once; else they do when the internet is back. */
export const isServerInReach = (): boolean => navigator.onLine && OfflineSyncEngine.getSnapshot().isOnline;

/** Whether this device has entries of the shop that wait for the server. */
export const holdsUnsent = (businessId: string): boolean =>
  OfflineSyncEngine.getSnapshot().queue.some(({ tenantId }) => tenantId === businessId) || haveBooksUnsent(businessId);

const haveBooksUnsent = (businessId: string): boolean => hasBooks(businessId) && hasUnsent(businessId);

/** Nobody waits longer for a word about what he has just sent. */
const longestWaitMs = 3_000;

/** Whether the server has what was booked just now. It may have stopped answering since it was last seen. */
export async function hasReachedServer(businessId: string): Promise<boolean> {
  // Without an account this device is the whole shop.
  if (!isServerInReach() || !getStoredAuthToken()) return isServerInReach();
  return isPushed(businessId);
}

export async function sendWhatWaits(businessId: string): Promise<void> {
  if (haveBooksUnsent(businessId)) await isPushed(businessId);
}

function isPushed(businessId: string): Promise<boolean> {
  const late = new Promise<boolean>((resolve) => setTimeout(resolve, longestWaitMs, false));
  return Promise.race([whenPushed(businessId).catch(() => false), late]);
}
