import { isDialogOpen } from "../layers/uppermost.ts";

/** Longer than a record takes to leave its list, shorter than the way to the next key. */
export const leavingMs = 250;

/**
 * A key may take away what it stands in: "Trash", "Restore", "Settle". Call this while it is there; the answer gives the
 * keyboard, should it then be nowhere, to the same key of the record beside, to the record itself if only the key has gone,
 * or else to where the screen's work begins (`data-start`), and never to the top of the page.
 */
export function keepPlace(key: Element | null): () => void {
  const surroundings: { part: Element; beside: readonly (Element | null)[] }[] = [];
  for (let part = key; part && part.tagName !== "MAIN"; part = part.parentElement) {
    surroundings.push({ part, beside: [part.nextElementSibling, part.previousElementSibling] });
  }
  const word = key?.textContent;
  return () => {
    // It comes a moment later, when the page itself may have gone.
    if (typeof document === "undefined" || document.activeElement !== document.body || isDialogOpen()) return;
    const gone = surroundings.findLast(({ part }) => !part.isConnected);
    const keysBeside = (gone?.beside ?? []).flatMap((part) => [...(part?.querySelectorAll("button") ?? [])]);
    const places = [
      gone ? keysBeside.find((one) => one.isConnected && one.textContent === word) : key,
      surroundings.find(({ part }) => part.isConnected && (part as HTMLElement).tabIndex >= 0)?.part,
      document.querySelector("main [data-start]"),
      document.querySelector("main"),
    ];
    // What is hidden, as a phone's other panel may be, refuses the focus.
    for (const place of places) {
      if (document.activeElement !== document.body) return;
      (place as HTMLElement | null | undefined)?.focus({ preventScroll: true });
    }
  };
}
