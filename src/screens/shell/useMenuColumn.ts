import { useSyncExternalStore } from "react";

/**
 * Whether the menu may stand beside the work. The styles ask for this room in the browser's letters; a page can have
 * larger ones, by its theme or by a reader's own style sheet.
 */
export const useMenuColumn = (): boolean => useSyncExternalStore(watch, () => (hasRoom ??= measure()));

/** Measured once for each size of the window: asked at every drawing, the whole page would be styled for it. */
let hasRoom: boolean | undefined;

function watch(changed: () => void): () => void {
  const look = () => {
    hasRoom = measure();
    changed();
  };
  window.addEventListener("resize", look);
  return () => window.removeEventListener("resize", look);
}

function measure(): boolean {
  const letter = Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || 16;
  return window.innerWidth >= 64 * letter;
}
