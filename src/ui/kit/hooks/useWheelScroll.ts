import { type RefObject, useEffect } from "react";

/** Turns an upright wheel into a sideways step over a strip that is wider than its place; true when it did. */
export function scrollHorizontallyOnWheel(event: WheelEvent, strip: HTMLElement): boolean {
  if (Math.abs(event.deltaY) <= Math.abs(event.deltaX) || strip.scrollWidth <= strip.clientWidth) return false;
  strip.scrollLeft += event.deltaY;
  return true;
}

/** A mouse has no sideways wheel: over a chip strip the ordinary one moves it, and the page stands still. */
export function useWheelScroll(strip: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    const element = strip.current;
    if (!element) return;
    const onWheel = (event: WheelEvent) => {
      if (scrollHorizontallyOnWheel(event, element)) event.preventDefault();
    };
    // React listens passively, where the page could not be held still.
    element.addEventListener("wheel", onWheel, { passive: false });
    return () => element.removeEventListener("wheel", onWheel);
  }, [strip]);
}
