import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from "react";
import { nowMs } from "../../../shared/clock.ts";

/** Everything that shows the time in the same steps is drawn anew together, and not each at a moment of its own. */
const beats = new Map<number, { tellers: Set<() => void>; timer: ReturnType<typeof setInterval> }>();

function onBeat(everyMs: number, tell: () => void): () => void {
  let beat = beats.get(everyMs);
  if (!beat) {
    const tellers = new Set<() => void>();
    beat = { tellers, timer: setInterval(() => tellers.forEach((each) => void each()), everyMs) };
    beats.set(everyMs, beat);
  }
  const { tellers, timer } = beat;
  tellers.add(tell);
  return () => {
    tellers.delete(tell);
    if (tellers.size) return;
    clearInterval(timer);
    beats.delete(everyMs);
  };
}

/** Tells at every beat while the page is looked at, and at once when it is looked at again. */
function whileSeen(everyMs: number, tell: () => void): () => void {
  const tick = () => document.visibilityState !== "hidden" && tell();
  const stop = onBeat(everyMs, tick);
  document.addEventListener("visibilitychange", tick);
  window.addEventListener("focus", tick);
  return () => {
    stop();
    document.removeEventListener("visibilitychange", tick);
    window.removeEventListener("focus", tick);
  };
}

/**
 * What the time makes of something, asked every `everyMs` (0: never). Who shows it is drawn anew only when the answer is
 * another one; `eachBeat` may write what changes more often straight into the page.
 */
export function useTimed<Answer extends string | number | boolean | undefined>(
  answer: () => Answer,
  everyMs: number,
  eachBeat?: () => void,
): Answer {
  const beat = useRef(eachBeat);
  useEffect(() => {
    beat.current = eachBeat;
  });
  const subscribe = useCallback(
    (look: () => void) =>
      everyMs
        ? whileSeen(everyMs, () => {
            beat.current?.();
            look();
          })
        : () => undefined,
    [everyMs],
  );
  return useSyncExternalStore(subscribe, answer);
}

/** The time in milliseconds, renewed every `everyMs` (0: never); also at once when the page is looked at again. */
export function useClock(everyMs = 30_000): number {
  const [now, setNow] = useState(nowMs);
  const stoodStill = useRef(false);
  useEffect(() => {
    if (!everyMs) {
      stoodStill.current = true;
      return;
    }
    if (stoodStill.current) setNow(nowMs());
    stoodStill.current = false;
    return whileSeen(everyMs, () => setNow(nowMs()));
  }, [everyMs]);
  return now;
}
