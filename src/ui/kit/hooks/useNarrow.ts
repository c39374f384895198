import { useSyncExternalStore } from "react";
import { useMobilePreview } from "./useMobilePreview.ts";

const phoneWidth = "(max-width: 599.98px)";

function watchWidth(changed: () => void): () => void {
  const query = globalThis.matchMedia?.(phoneWidth);
  query?.addEventListener("change", changed);
  return () => query?.removeEventListener("change", changed);
}

/** Whether to lay out for a phone: a window under 600 px, or the phone preview on a wide screen. */
export function useNarrow(): boolean {
  const { isMobilePreview } = useMobilePreview();
  const isNarrow = useSyncExternalStore(
    watchWidth,
    () => globalThis.matchMedia?.(phoneWidth).matches ?? false,
    () => false,
  );
  return isNarrow || isMobilePreview;
}
