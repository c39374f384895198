import { type KeyboardEvent, type MouseEvent, type ReactNode, type RefObject, useEffect, useRef } from "react";
import { isDialogOpen } from "../layers/uppermost.ts";

interface TileKeysProps {
  className?: string;
  /** Where a typed letter goes. */
  search: RefObject<HTMLInputElement | null>;
  children: ReactNode;
}

/** Whether a key begins a word rather than pressing something. */
export const startsText = (event: Pick<KeyboardEvent, "key" | "ctrlKey" | "metaKey" | "altKey">): boolean =>
  event.key.length === 1 && event.key !== " " && !event.ctrlKey && !event.metaKey && !event.altKey;

/** What is typed where no field takes it, such as on the table just chosen, is the next search. */
export function useStrayLetters(search: RefObject<HTMLInputElement | null>): void {
  useEffect(() => {
    const take = (event: globalThis.KeyboardEvent) => {
      const isTaken = event.target instanceof Element && event.target.matches("input, textarea, select");
      if (!startsText(event) || isTaken || isDialogOpen()) return;
      // The letter itself lands in the search box, because the focus moves before it is written.
      search.current?.focus();
      search.current?.select();
    };
    window.addEventListener("keydown", take);
    return () => window.removeEventListener("keydown", take);
  }, [search]);
}

/**
 * Around tiles with several buttons each: arrow keys go to the nearest button as they lie on the screen, Tab passes
 * all tiles in one step, and a letter starts the next search.
 */
export function TileKeys({ className, search, children }: TileKeysProps) {
  const before = useRef<HTMLSpanElement>(null);
  const behind = useRef<HTMLSpanElement>(null);

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { key, shiftKey } = event;
    if (key === "Tab") {
      // The browser goes on from the end that now has the focus.
      (shiftKey ? before : behind).current?.focus({ preventScroll: true });
    } else if (key.startsWith("Arrow")) {
      const next = nearestButton(event.currentTarget, event.target as HTMLElement, key);
      if (!next) return;
      event.preventDefault();
      next.focus();
    } else if (startsText(event)) {
      // The letter itself lands in the search box, because the focus moves before it is written.
      search.current?.focus();
      search.current?.select();
    }
  };
  /** "+ Add" gives way to a stepper; whoever pressed Enter on it goes on with the stepper's plus. */
  const onClick = (event: MouseEvent<HTMLElement>) => {
    const isByKeyboard = event.detail === 0;
    const tile = (event.target as HTMLElement).closest("article");
    if (!isByKeyboard || !tile) return;
    requestAnimationFrame(() => {
      if (document.activeElement === document.body) [...tile.querySelectorAll("button")].at(-1)?.focus();
    });
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the buttons inside act; this only moves the focus among them
    <div className={className} data-tile-keys="" onKeyDown={onKeyDown} onClick={onClick}>
      <span ref={before} tabIndex={-1} />
      {children}
      <span ref={behind} tabIndex={-1} />
    </div>
  );
}

/**
 * For Enter in the search box: goes to the dish found first, by name, because the tiles drawn may still be those of the
 * search before. Its whole plate is the last key.
 */
export function focusTile(around: HTMLElement | null, name: string | undefined): void {
  const tiles = [...(around?.querySelectorAll("[data-tile-keys] article") ?? [])];
  const found = tiles.find((tile) => tile.getAttribute("aria-label") === name);
  [...(found?.querySelectorAll("button") ?? [])].at(-1)?.focus();
}

/** When the button that was pressed is gone: the next letters are a search again. */
export function resumeAtTiles(around: HTMLElement | null): void {
  requestAnimationFrame(() => {
    const { activeElement, body } = document;
    const isLost = !activeElement || activeElement === body || activeElement.matches(":disabled");
    if (!isLost || isDialogOpen()) return;
    around?.querySelector<HTMLElement>("[data-tile-keys] > span")?.focus({ preventScroll: true });
  });
}

const ways: Record<string, readonly [x: number, y: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
};

/** Tiles further away than this are never the nearest, and measuring them would cost time. */
const near = 12;

function nearestButton(grid: HTMLElement, from: HTMLElement, key: string): HTMLElement | undefined {
  const [x, y] = ways[key] ?? [0, 0];
  const tiles = [...grid.querySelectorAll("article")];
  const at = tiles.findIndex((tile) => tile.contains(from));
  if (at < 0) return undefined;
  const start = middleOf(from);
  let nearest: { button: HTMLElement; distance: number } | undefined;
  for (const tile of tiles.slice(Math.max(0, at - near), at + near + 1)) {
    for (const button of tile.querySelectorAll("button")) {
      const middle = middleOf(button);
      const along = (middle.x - start.x) * x + (middle.y - start.y) * y;
      const aside = Math.abs((middle.x - start.x) * y) + Math.abs((middle.y - start.y) * x);
      const distance = along + 2 * aside;
      if (along > 4 && (!nearest || distance < nearest.distance)) nearest = { button, distance };
    }
  }
  return nearest?.button;
}

function middleOf(element: HTMLElement): { x: number; y: number } {
  const { left, top, width, height } = element.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}
