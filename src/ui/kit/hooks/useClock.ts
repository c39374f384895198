import { useEffect, useState } from "react";
import { nowMs } from "../../../shared/clock.ts";

/** The time in milliseconds, renewed every `everyMs` (0: never); also at once when the page is looked at again. */
export function useClock(everyMs = 30_000): number {
  const [now, setNow] = useState(nowMs);
  useEffect(() => {
    if (!everyMs) return;
    const tick = () => document.visibilityState !== "hidden" && setNow(nowMs());
    const timer = setInterval(tick, everyMs);
    document.addEventListener("visibilitychange", tick);
    return () => {
      clearInterval(timer);
      document.removeEventListener("visibilitychange", tick);
    };
  }, [everyMs]);
  return now;
}
