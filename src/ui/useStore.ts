import { useCallback, useRef, useSyncExternalStore } from "react";

/**
 * The part of an engine's books that a screen shows, read again when one of the window events is raised.
 * The screen redraws only when that part has changed: `read` may pick and filter records, not copy them.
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
  const shown = useRef<{ part: T }>(undefined);
  const look = () => {
    const part = read();
    if (!shown.current || !isSamePart(shown.current.part, part)) shown.current = { part };
    return shown.current.part;
  };
  return useSyncExternalStore(subscribe, look);
}

/** Equal, or two lists or records whose parts are the same objects. */
function isSamePart(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== "object" || typeof b !== "object" || !a || !b || Array.isArray(a) !== Array.isArray(b)) return false;
  const keys = Object.keys(a);
  return (
    keys.length === Object.keys(b).length &&
    keys.every((key) => Object.hasOwn(b, key) && Object.is(a[key as never], b[key as never]))
  );
}
