import { useCallback, useEffect, useState } from "react";

/**
 * What is typed between the key that opens the search and the moment when the search has the keyboard.
 * On a slow counter PC that is long enough to lose the first letters, or to write them into the bill behind it.
 */
export function useEarlyKeys(isOpen: boolean): { typed: string; stop(): void } {
  const [typed, setTyped] = useState("");
  const [isReady, setReady] = useState(false);
  useEffect(() => {
    if (isOpen) return;
    setTyped("");
    setReady(false);
  }, [isOpen]);
  useEffect(() => {
    if (!isOpen || isReady) return;
    const keep = (event: KeyboardEvent) => {
      if (event.key.length !== 1 || event.ctrlKey || event.metaKey || event.altKey) return;
      event.preventDefault();
      event.stopPropagation();
      setTyped((text) => text + event.key);
    };
    window.addEventListener("keydown", keep, true);
    return () => window.removeEventListener("keydown", keep, true);
  }, [isOpen, isReady]);
  return { typed, stop: useCallback(() => setReady(true), []) };
}
