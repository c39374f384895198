import { useCallback, useState } from "react";

const kept = new Map<string, unknown>();

/** State that outlives its dialog as long as the page is open: closed by mistake, it opens as it was left. */
export function useKept<T>(key: string, begin: T): [T, (next: T) => void] {
  const [value, setValue] = useState(() => (kept.has(key) ? (kept.get(key) as T) : begin));
  const keep = useCallback(
    (next: T) => {
      kept.set(key, next);
      setValue(next);
    },
    [key],
  );
  return [value, keep];
}
