import { useEffect, useRef } from "react";

/**
 * A number that is raised outside asks this part to do something, once. What was raised before the part was shown has
 * been answered: coming back to a tab must not open its form again.
 */
export function useSignal(signal: number, act: () => void): void {
  const answered = useRef(signal);
  const latest = useRef(act);
  latest.current = act;
  useEffect(() => {
    if (signal === answered.current) return;
    answered.current = signal;
    if (signal > 0) latest.current();
  }, [signal]);
}
