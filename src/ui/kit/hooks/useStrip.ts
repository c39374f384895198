import { type RefObject, useEffect } from "react";
import { useWheelScroll } from "./useWheelScroll.ts";

/** A row that may be wider than its place: the wheel moves it, and it fades on the side where more follows. */
export function useStrip(strip: RefObject<HTMLElement | null>): void {
  useWheelScroll(strip);
  // After every drawing, since other items make another width.
  useEffect(() => {
    const element = strip.current;
    if (!element) return;
    const mark = () => {
      const { scrollLeft, clientWidth, scrollWidth } = element;
      element.toggleAttribute("data-more-before", scrollLeft > 1);
      element.toggleAttribute("data-more-behind", scrollLeft + clientWidth < scrollWidth - 1);
    };
    element.addEventListener("scroll", mark, { passive: true });
    const sizes = globalThis.ResizeObserver && new ResizeObserver(mark);
    // Tells the first size too, once it is known; asked for here, the whole page would be laid out at once.
    if (sizes) sizes.observe(element);
    else mark();
    return () => {
      element.removeEventListener("scroll", mark);
      sizes?.disconnect();
    };
  });
}
