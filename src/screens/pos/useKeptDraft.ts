import { useCallback, useEffect, useRef, useState } from "react";

/** Half-built bills outlive their screens, which a wrong key closes, and the page, which a pulled screen loads anew. */
const kept = new Map<string, unknown>();
const sessionKey = "zr_open_bills";
const triedAgain = new Set<string>();
let left: Map<string, unknown> | undefined;
const fromPageBefore = (): Map<string, unknown> => {
  left ??= new Map(Object.entries(takeFromSession()));
  return left;
};

/**
 * `latest` is ahead of `draft` until the screen is drawn; a second tap must see what the first one did.
 * `wake` compares what the page before left with the books of now.
 */
export function useKeptDraft<Draft extends object>(
  key: string,
  begin: () => Draft,
  wake = (draft: Draft): Draft => draft,
) {
  const [draft, setDraft] = useState(() => {
    const here = kept.get(key) as Draft | undefined;
    if (here) return here;
    const before = fromPageBefore().get(key) as Draft | undefined;
    triedAgain.add(key);
    return before ? wake({ ...begin(), ...before }) : begin();
  });
  const latest = useRef(draft);
  // Only now that it was drawn: a bill that breaks its screen must not come back with every load of the page.
  useEffect(() => {
    if (fromPageBefore().delete(key)) kept.set(key, latest.current);
  }, [key]);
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

/** What a kept bill has to remember beside its fields. It comes along wherever the bill does. */
export const keptBeside = {
  read: (key: string): unknown => kept.get(key) ?? fromPageBefore().get(key),
  write(key: string, value: unknown): void {
    fromPageBefore().delete(key);
    kept.set(key, value);
  },
};

function takeFromSession(): Record<string, unknown> {
  try {
    const text = sessionStorage.getItem(sessionKey);
    sessionStorage.removeItem(sessionKey);
    return JSON.parse(text ?? "{}");
  } catch {
    return {};
  }
}

/** Written when the page goes out of sight, since a phone may then end it without a word. */
function keepForNextPage(): void {
  const waiting = [...fromPageBefore()].filter(([key]) => !triedAgain.has(key));
  try {
    sessionStorage.setItem(sessionKey, JSON.stringify(Object.fromEntries([...waiting, ...kept])));
  } catch {
    // Without a session store a bill lasts as long as the page.
  }
}

addEventListener("pagehide", keepForNextPage);
document.addEventListener("visibilitychange", () => {
  if (document.visibilityState === "hidden") keepForNextPage();
  // What is sold from here on must not be in a cart again.
  else if (left) takeFromSession();
});
