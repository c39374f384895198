/** Finds room at the bottom right for what floats, so that it hides no total and no main button. */

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

const edge = 12;

/** Distances from the right and lower edge of a view for something of this size, clear of all boxes. */
export function cornerBeside(
  size: { width: number; height: number },
  boxes: readonly Box[],
  view: { width: number; height: number },
): { right: number; bottom: number } {
  let right = edge;
  let bottom = edge;
  // Each step moves away from one box for good, so there are never more steps than boxes.
  for (let step = 0; step < boxes.length; step++) {
    const box = boxes.find(
      (other) =>
        other.left < view.width - right &&
        other.right > view.width - right - size.width &&
        other.top < view.height - bottom &&
        other.bottom > view.height - bottom - size.height,
    );
    if (!box) break;
    const isSidePanel = box.right - box.left < view.width * 0.45 && box.left - edge * 2 >= size.width;
    if (isSidePanel) right = view.width - box.left + edge;
    else bottom = view.height - box.top + edge;
  }
  return { right, bottom };
}

/** The same for an element on the page, or in the phone preview; everything marked `data-keep-clear` is avoided. */
export function freeCorner(element: Element): { right: number; bottom: number } {
  const marked = [...document.querySelectorAll("[data-keep-clear]")].filter((other) => !element.contains(other));
  const view = element.closest("[data-glass]")?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth, innerHeight);
  const boxes = marked
    .map((other) => other.getBoundingClientRect())
    .filter((box) => box.width > 0 && box.height > 0)
    .map(({ x, y, width, height }) => new DOMRect(x - view.x, y - view.y, width, height));
  return cornerBeside(element.getBoundingClientRect(), boxes, view);
}
