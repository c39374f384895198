import { dequal } from "dequal";
import { useCallback, useRef, useSyncExternalStore } from "react";

/**
 * The part of an engine's books that a screen shows, read again when one of the window events is raised.
 * The screen redraws only when that part says something else: records that stayed the same objects cost nothing to
 * compare, so `read` should pick and filter them rather than copy them.
 */
export function useStore<T>(read: () => T, events: string | readonly string[]): T {
  const names = typeof events === "string" ? events : events.join(" ");
  const subscribe = useCallback(
    (changed: () => void) => {
      const all = names.split(" ");
      for (const name of all) window.addEventListener(name, changed);
      return () => {
        for (const name of all) window.removeEventListener(name, changed);
      };
    },
    [names],
  );
  const unchanged = useUnchanged<T>();
  return useSyncExternalStore(subscribe, () => unchanged(read()));
}

/** Answers what it was given before, as long as that says the same. */
export function useUnchanged<T>(): (next: T) => T {
  const last = useRef<{ value: T }>(undefined);
  return (next) => {
    if (!last.current || !dequal(last.current.value, next)) last.current = { value: next };
    return last.current.value;
  };
}
