import { isDialogOpen } from "../kit/layers/uppermost.ts";
import { isAnythingUnfinished } from "../page/unfinished.ts";

const usualRestMs = 5000;
const inputs = ["keydown", "pointerdown", "wheel"] as const;

/**
 * Waits until nobody has typed or tapped for a moment, nothing lies over the page and no bill is begun: what comes up by
 * itself must not take a scanned code or half a bill. Answers the way to stop waiting.
 */
export function whenAtRest(act: () => void, restMs = usualRestMs): () => void {
  let timer: ReturnType<typeof setTimeout>;
  const stop = () => {
    clearTimeout(timer);
    for (const input of inputs) window.removeEventListener(input, wait, true);
  };
  const wait = () => {
    clearTimeout(timer);
    timer = setTimeout(() => {
      if (isDialogOpen() || isAnythingUnfinished()) return wait();
      stop();
      act();
    }, restMs);
  };
  for (const input of inputs) window.addEventListener(input, wait, true);
  wait();
  return stop;
}
