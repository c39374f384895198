import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";

interface VirtualListProps<T> {
  items: readonly T[];
  keyOf(item: T): string;
  children(item: T, index: number): ReactNode;
  /** A first guess in pixels; the real height is measured. All rows are equally high. */
  rowHeight?: number;
  /** Drawn before anybody knows what is in sight; a list far down the page needs none. */
  firstRows?: number;
  label: string;
}

const spare = 6;

/** Draws only the rows in sight, however long the list; it scrolls with whatever it stands in. */
export function VirtualList<T>(props: VirtualListProps<T>) {
  const { items, keyOf, children, rowHeight = 50, firstRows = 30, label } = props;
  const list = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState(rowHeight);
  const isMeasured = useRef(false);
  const [range, setRange] = useState({ from: 0, to: firstRows });

  useEffect(() => {
    let frame = 0;
    const look = () => {
      frame = 0;
      setRange((old) => rowsInSight(list.current, height, old));
    };
    const lookSoon = () => {
      frame ||= requestAnimationFrame(look);
    };
    const measureAnew = () => {
      isMeasured.current = false;
      lookSoon();
    };
    // Scrolling does not bubble; caught on its way down it is heard from any scrolling parent.
    document.addEventListener("scroll", lookSoon, { capture: true, passive: true });
    window.addEventListener("resize", measureAnew);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener("scroll", lookSoon, { capture: true });
      window.removeEventListener("resize", measureAnew);
    };
  }, [height]);

  const to = Math.max(0, Math.min(items.length, range.to));
  const from = Math.min(range.from, to);
  // After every drawing and before it is painted: what stands above may have become shorter, which no scrolling tells.
  useLayoutEffect(() => {
    const measured = list.current?.querySelector("[data-row]")?.getBoundingClientRect().height;
    if (measured) {
      // A row may be a pixel higher than its neighbour. Each correction brings another row to the top, so a height
      // that could also shrink again would never come to rest.
      const isWrong = isMeasured.current ? measured > height + 0.5 : Math.abs(measured - height) > 0.5;
      isMeasured.current = true;
      if (isWrong) setHeight(measured);
    }
    setRange((old) => rowsInSight(list.current, height, old));
  });

  return (
    <div ref={list} role="list" aria-label={label} style={{ height: items.length * height, position: "relative" }}>
      <div style={{ transform: `translateY(${from * height}px)` }}>
        {items.slice(from, to).map((item, at) => (
          <div key={keyOf(item)} data-row="" role="listitem" aria-setsize={items.length} aria-posinset={from + at + 1}>
            {children(item, from + at)}
          </div>
        ))}
      </div>
    </div>
  );
}

function rowsInSight(list: HTMLElement | null, height: number, old: { from: number; to: number }) {
  if (!list) return old;
  const { top } = list.getBoundingClientRect();
  const from = Math.max(0, Math.floor(-top / height) - spare);
  const to = Math.ceil((innerHeight - top) / height) + spare;
  return old.from === from && old.to === to ? old : { from, to };
}
