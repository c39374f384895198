import { useCallback, useEffect, useState } from "react";

/** As long as the second half of a double tap may take. */
export const restMs = 500;

/**
 * Many people tap everything twice. Where a tap puts another key under the finger, or gives the same key another
 * meaning, the keys rest for a moment and the second tap does nothing.
 */
export function useRest(ms = restMs): [isResting: boolean, rest: () => void] {
  const [isResting, setResting] = useState(false);
  useEffect(() => {
    if (!isResting) return;
    const timer = setTimeout(() => setResting(false), ms);
    return () => clearTimeout(timer);
  }, [isResting, ms]);
  return [isResting, useCallback(() => setResting(true), [])];
}
