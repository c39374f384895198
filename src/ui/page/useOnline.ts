import { useSyncExternalStore } from "react";

/** Whether the device has a network at all. */
export const useOnline = (): boolean => useSyncExternalStore(watchNetwork, () => navigator.onLine !== false);

function watchNetwork(changed: () => void): () => void {
  window.addEventListener("online", changed);
  window.addEventListener("offline", changed);
  return () => {
    window.removeEventListener("online", changed);
    window.removeEventListener("offline", changed);
  };
}
