/** Search box, scanner and item tiles as one: what is typed or scanned leads to a tile, and Enter there adds it. */
import {
  type KeyboardEvent,
  type FocusEvent as ReactFocusEvent,
  useCallback,
  useEffect,
  useMemo,
  useRef,
  useState,
} from "react";
import { flushSync } from "react-dom";
import { type HeardKey, useScanner } from "../../ui/kit/fields/scanner.ts";
import { startsText } from "../../ui/kit/fields/TileKeys.tsx";
import { type CounterItem, findItems, itemWithCode } from "./items.ts";

interface ItemFinder<Item> {
  text: string;
  setText(text: string): void;
  /** For the next customer, whose first word must not continue what was looked for last. A scan goes on waiting. */
  startOver(): void;
  found: readonly Item[];
  /** For the search box. */
  search: { ref: React.RefObject<HTMLInputElement | null>; onEnter(): void };
  /** For the place around both, which has the focus while nothing is chosen: whoever types there means the search. */
  onKeyDown(event: KeyboardEvent): void;
  /** Around the tiles. */
  tiles: {
    ref: React.RefCallback<HTMLDivElement>;
    onKeyDown(event: KeyboardEvent): void;
    onBlur(event: ReactFocusEvent): void;
  };
  /** Around everything in which a scan may arrive. */
  onKeyDownCapture(event: HeardKey): void;
  /** For a tap on a tile, or Enter there: who came from the search goes back to it. Always the same operation. */
  addFromTile(id: string): void;
}

interface FinderOptions<Item> {
  items: readonly Item[];
  onAdd(id: string): void;
  /** Every item added empties the search, also one that was tapped. */
  clearsWhenAdded?: boolean;
  /** One beep, one piece: a code that only one item has goes into the bill at once. Else it finds the tile. */
  addsScans?: boolean;
  /** Nothing in the shop has this code yet. */
  onUnknown?(code: string): void;
  /** Before a scanned code is looked up; the place to drop other filters. */
  onScan?(): void;
}

const doubleTapMs = 350;

export function useItemFinder<Item extends Pick<CounterItem, "id" | "name" | "barcode">>(
  options: FinderOptions<Item>,
): ItemFinder<Item> {
  const { items, onAdd } = options;
  const [text, setText] = useState("");
  const found = useMemo(() => findItems(items, text), [items, text]);
  const search = useRef<HTMLInputElement>(null);
  const tiles = useRef<HTMLDivElement>(null);
  const isFromSearch = useRef(false);
  /** What a scan led to. It waits for Enter, and the Enter of the next scan is as good: nothing scanned is lost. */
  const scannedId = useRef<string>(undefined);

  const goToFirstTile = () => {
    const first = tilesIn(tiles.current)[0];
    isFromSearch.current = first !== undefined;
    if (first) first.focus();
    else goToSearch();
  };
  const goToSearch = () => {
    search.current?.focus();
    search.current?.select();
  };

  const lookUp = (code: string) => {
    const waiting = scannedId.current;
    const meant = itemWithCode(items, code);
    scannedId.current = undefined;
    if (options.addsScans && meant) {
      if (waiting) onAdd(waiting);
      setText("");
      return onAdd(meant.id);
    }
    const isUnknown = options.onUnknown && findItems(items, code).length === 0;
    flushSync(() => {
      options.onScan?.();
      if (waiting) onAdd(waiting);
      setText(isUnknown ? "" : code);
    });
    if (isUnknown) return options.onUnknown?.(code);
    scannedId.current = meant?.id;
    goToFirstTile();
  };
  const hear = useScanner(lookUp);

  const doubleTap = useRef({ id: "", until: 0 });
  /** When the finger came down: a busy PC may get to it much later. Nothing for a key, which means the tile it is on. */
  const tappedAt = useRef<number>(undefined);
  const afterTap = (id: string) => {
    // The first tap of two empties the search and moves the tiles; the second one still means the item that was there.
    const tap = tappedAt.current;
    const meant = tap !== undefined && tap < doubleTap.current.until ? doubleTap.current.id : id;
    if (tap !== undefined && options.clearsWhenAdded && text) {
      doubleTap.current = { id: meant, until: tap + doubleTapMs };
    }
    onAdd(meant);
    scannedId.current = undefined;
    if (isFromSearch.current || options.clearsWhenAdded) setText("");
    if (isFromSearch.current) goToSearch();
    isFromSearch.current = false;
  };
  const latestAfterTap = useRef(afterTap);
  useEffect(() => {
    latestAfterTap.current = afterTap;
  });
  const addFromTile = useCallback((id: string) => latestAfterTap.current(id), []);

  /** Who goes on has the last scanned thing in the hand: it must not leave the shop unbilled. */
  const addWaiting = () => {
    const waiting = scannedId.current;
    if (!waiting) return;
    scannedId.current = undefined;
    isFromSearch.current = false;
    setText("");
    onAdd(waiting);
  };

  const attachTiles = useCallback((element: HTMLDivElement | null) => {
    tiles.current = element;
    if (!element) return undefined;
    const noteTap = ({ timeStamp, detail }: MouseEvent) => {
      tappedAt.current = detail > 0 ? timeStamp : undefined;
    };
    element.addEventListener("click", noteTap, true);
    const letGo = keepOneTabStop(element);
    return () => {
      element.removeEventListener("click", noteTap, true);
      letGo();
    };
  }, []);

  return {
    text,
    setText: (typed) => {
      if (!typed) scannedId.current = undefined;
      // One letter in place of the code is the next item's name. What is left of a code that is rubbed out is not.
      else if (typed.length === 1 && text.length > 2) addWaiting();
      setText(typed);
    },
    startOver: () => {
      if (!scannedId.current) setText("");
    },
    found,
    search: {
      ref: search,
      onEnter: () => {
        scannedId.current = undefined;
        // Typed by hand, or by a scanner no faster than one.
        if (isArticleNumber(text.trim())) lookUp(text.trim());
        // An impatient Enter behind the last item must not bring the first one into the bill.
        else if (text.trim()) goToFirstTile();
      },
    },
    onKeyDown: (event) => {
      if (event.target === event.currentTarget && startsText(event)) goToSearch();
    },
    tiles: {
      ref: attachTiles,
      onKeyDown: (event) => {
        const next = tileInDirection(tiles.current, event);
        if (next) {
          event.preventDefault();
          next.focus();
        } else if (event.key === "ArrowUp" || startsText(event)) {
          // The letter itself lands in the search box, because the focus moves before it is written.
          goToSearch();
        }
      },
      onBlur: ({ target, currentTarget, relatedTarget }) => {
        const isStillChoosing = relatedTarget === search.current || currentTarget.contains(relatedTarget);
        const isOtherWindow = target === document.activeElement; // which gives the keyboard back
        if (!isStillChoosing && !isOtherWindow) addWaiting();
      },
    },
    onKeyDownCapture: hear,
    addFromTile,
  };
}

/** As printed below the bars. Ten digits are somebody's mobile. */
const isArticleNumber = (typed: string): boolean => /^(?:\d{8}|\d{12,14})$/.test(typed);

const tilesIn = (grid: HTMLElement | null): HTMLElement[] => [
  ...(grid?.querySelectorAll<HTMLElement>("[data-tile]") ?? []),
];

/** Arrow keys go from tile to tile as they lie on the screen. */
function tileInDirection(grid: HTMLElement | null, { key, target }: KeyboardEvent): HTMLElement | undefined {
  if (!key.startsWith("Arrow")) return undefined;
  const all = tilesIn(grid);
  const at = all.indexOf(target as HTMLElement);
  if (at < 0) return undefined;
  const topOf = (tile: HTMLElement) => tile.parentElement?.offsetTop ?? 0;
  const nextRow = all.findIndex((tile) => topOf(tile) > topOf(all[0]!));
  const columns = nextRow < 0 ? all.length : nextRow;
  const steps: Record<string, number> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -columns, ArrowDown: columns };
  return all[at + (steps[key] ?? 0)];
}

/** Tab passes five hundred tiles in one step: only the tile used last, or the first, is a stop. */
function keepOneTabStop(grid: HTMLElement): () => void {
  const mark = (current?: EventTarget | null) => {
    const all = tilesIn(grid);
    const stop = all.find((tile) => tile === current) ?? all.find((tile) => tile.tabIndex === 0) ?? all[0];
    for (const tile of all) {
      const tabIndex = tile === stop ? 0 : -1;
      if (tile.tabIndex !== tabIndex) tile.tabIndex = tabIndex;
    }
  };
  mark();
  const follow = (event: FocusEvent) => mark(event.target);
  const watch = new MutationObserver(() => mark());
  watch.observe(grid, { childList: true, subtree: true });
  grid.addEventListener("focusin", follow);
  return () => {
    watch.disconnect();
    grid.removeEventListener("focusin", follow);
  };
}
