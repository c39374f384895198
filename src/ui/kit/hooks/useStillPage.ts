import { useLayoutEffect } from "react";

/** For a frame that fills the window and scrolls inside only: no layer over it has to hold the page itself. */
export function useStillPage(isStill: boolean): void {
  // Before the page is measured, which would be done twice.
  useLayoutEffect(() => {
    if (!isStill) return;
    const { dataset } = document.documentElement;
    dataset.still = "";
    return () => void delete dataset.still;
  }, [isStill]);
}

export const isPageStill = (): boolean => document.documentElement.dataset.still !== undefined;
