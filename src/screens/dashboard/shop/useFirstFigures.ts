import { type RefObject, useEffect } from "react";
import { counterSummary } from "../../../engines/account/money.ts";
import { todayKey } from "../../../shared/days.ts";
import { keepBeside } from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { type FirstFigures, whoseFigures } from "../firstFigures.ts";
import { dayInWords } from "./dayInWords.ts";

/** From the first look at the day on, its figures are kept for the next start, whatever screen is open. */
export function useFirstFigures(businessId: string, strip: RefObject<HTMLElement | null>): void {
  useEffect(() => {
    let isOver = false;
    let place: FirstFigures["place"] | undefined;
    void import("../../../engines/account/index.ts").then(({ duesOfShop }) => {
      if (isOver) return;
      keepBeside((): FirstFigures | undefined => {
        // Measured once for each width of the window, or a scrolled page would move it.
        if (place?.pageWidth !== innerWidth) place = placeOf(strip.current);
        const of = whoseFigures();
        // Another shop may be open by now.
        if (!of || !place || DukanStoreEngine.getActiveTenant() !== businessId) return undefined;
        const figures = counterSummary(businessId, todayKey());
        return { of, place, ...dayInWords(figures, duesOfShop(businessId), "today") };
      });
    });
    return () => {
      isOver = true;
    };
  }, [businessId, strip]);
}

function placeOf(strip: HTMLElement | null): FirstFigures["place"] | undefined {
  const { left = 0, top = 0, width = 0 } = strip?.getBoundingClientRect() ?? {};
  return width > 0 && top > 0 ? { left, top, width, pageWidth: innerWidth } : undefined;
}
