import { OfflineSyncEngine } from "../utils/offlineSyncEngine.ts";

/** Whether other devices hear of a change at once; else they do when the internet is back. */
export const isServerInReach = (): boolean => navigator.onLine && OfflineSyncEngine.getSnapshot().isOnline;
