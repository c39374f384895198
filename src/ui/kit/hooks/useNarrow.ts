import { useSyncExternalStore } from "react";
import { useMobilePreview } from "./useMobilePreview.ts";

/** In letters and not in pixels, as the styles ask, too: whoever reads large ones has room for fewer. */
const phone = windowBelow("37.49em");
const halfScreen = windowBelow("47.99em");

/** Whether to lay out for a phone: a window as narrow as one, or the phone preview on a wide screen. */
export const useNarrow = (): boolean => useWindow(phone);

/** Whether there is room for one panel only, where a counter has two side by side. */
export const useOnePanel = (): boolean => useWindow(halfScreen);

/** The window alone, whatever is previewed in it. */
export const usePhoneWindow = (): boolean => useSyncExternalStore(phone.watch, phone.isSo, () => false);

function useWindow({ watch, isSo }: typeof phone): boolean {
  const { isMobilePreview } = useMobilePreview();
  return useSyncExternalStore(watch, isSo, () => false) || isMobilePreview;
}

function windowBelow(width: string) {
  const ask = () => globalThis.matchMedia?.(`(max-width: ${width})`);
  return {
    isSo: () => ask()?.matches ?? false,
    watch(changed: () => void) {
      const query = ask();
      query?.addEventListener("change", changed);
      return () => query?.removeEventListener("change", changed);
    },
  };
}
