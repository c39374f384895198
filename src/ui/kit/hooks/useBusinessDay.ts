import { useCallback, useEffect, useRef, useState } from "react";
import { CLOCK_CORRECTED_EVENT, nowMs } from "../../../shared/clock.ts";
import { type DayKey, todayKey } from "../../../shared/days.ts";
import { msUntilNextDay, rolledOver } from "./businessDay.ts";

const lookEveryMs = 15_000;

/** Moves to the new day by itself: at midnight, and when a device wakes that slept through it. */
export function useBusinessDay() {
  const [day, setDay] = useState(() => ({ today: todayKey(), selected: todayKey() }));
  const { today } = day;
  const select = useCallback((selected: DayKey) => setDay((known) => ({ ...known, selected })), []);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new day aims at its own midnight
  useEffect(() => {
    const look = () => setDay((known) => rolledOver(known, todayKey()));
    const lookWhenSeen = () => document.visibilityState === "visible" && look();
    const midnight = setTimeout(look, msUntilNextDay(nowMs()));
    const poll = setInterval(look, lookEveryMs);
    window.addEventListener("focus", look);
    window.addEventListener(CLOCK_CORRECTED_EVENT, look);
    document.addEventListener("visibilitychange", lookWhenSeen);
    return () => {
      clearTimeout(midnight);
      clearInterval(poll);
      window.removeEventListener("focus", look);
      window.removeEventListener(CLOCK_CORRECTED_EVENT, look);
      document.removeEventListener("visibilitychange", lookWhenSeen);
    };
  }, [today]);

  return { ...day, select };
}

/** A new entry is of today until somebody gives it a day, also in a form that stands open over midnight. */
export function useEntryDay(day: DayKey, choose: (day: DayKey) => void, isNew = true): void {
  const { today } = useBusinessDay();
  const before = useRef(today);
  useEffect(() => {
    if (isNew && today !== before.current && day === before.current) choose(today);
    before.current = today;
  });
}
