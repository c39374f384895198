/** Within this time the second of two taps or key presses comes. */
export const restMs = 500;
/** From the finger to each side: far enough for its second tap, near enough to leave the other keys alone. */
const reach = 40;
/** What comes later than this after the tap did not come by it, or its second tap is long past. */
const sameTapMs = 1_000;

let spot = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY };
const follow = ({ clientX: x, clientY: y }: PointerEvent) => {
  spot = { x, y, at: performance.now() };
};
globalThis.addEventListener?.("pointerdown", follow, { capture: true, passive: true });

/**
 * Many people tap everything twice. Call this where a tap puts another key under the finger, or gives the same key
 * another meaning: the spot takes no taps for a moment, so that the second one presses nothing.
 */
export function restSpot(): void {
  if (performance.now() - spot.at > sameTapMs) return;
  const cover = document.createElement("div");
  cover.style.cssText = `position:fixed;z-index:9999;left:${spot.x - reach}px;top:${spot.y - reach}px;width:${2 * reach}px;height:${2 * reach}px`;
  cover.addEventListener("mousedown", (event) => event.preventDefault()); // the focus stays where it is
  document.body.append(cover);
  setTimeout(() => cover.remove(), restMs);
}
