import { useCallback, useRef, useState } from "react";

/** Half-built bills outlive their screens, which a wrong key closes. Kept until the page is loaded anew. */
const kept = new Map<string, unknown>();

/** `latest` is ahead of `draft` until the screen is drawn; a second tap must see what the first one did. */
export function useKeptDraft<Draft>(key: string, begin: () => Draft) {
  const [draft, setDraft] = useState(() => (kept.get(key) as Draft | undefined) ?? begin());
  const latest = useRef(draft);
  const change = useCallback(
    (next: (draft: Draft) => Draft) => {
      latest.current = next(latest.current);
      kept.set(key, latest.current);
      setDraft(latest.current);
    },
    [key],
  );
  return { draft, latest, change };
}
