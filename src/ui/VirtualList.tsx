import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from "react";

interface VirtualListProps<T> {
  items: readonly T[];
  keyOf(item: T): string;
  children(item: T, index: number): ReactNode;
  /** A first guess in pixels; the real height is measured. All rows are equally high. */
  rowHeight?: number;
  label: string;
}

const spare = 6;

/** Draws only the rows in sight, however long the list; it scrolls with whatever it stands in. */
export function VirtualList<T>({ items, keyOf, children, rowHeight = 50, label }: VirtualListProps<T>) {
  const list = useRef<HTMLDivElement>(null);
  const [height, setHeight] = useState(rowHeight);
  const [range, setRange] = useState({ from: 0, to: 30 });

  useEffect(() => {
    const element = list.current;
    if (!element) return;
    let frame = 0;
    const look = () => {
      frame = 0;
      const top = element.getBoundingClientRect().top;
      const from = Math.max(0, Math.floor(-top / height) - spare);
      const to = Math.ceil((innerHeight - top) / height) + spare;
      setRange((old) => (old.from === from && old.to === to ? old : { from, to }));
    };
    const lookSoon = () => {
      frame ||= requestAnimationFrame(look);
    };
    look();
    // Scrolling does not bubble; caught on its way down it is heard from any scrolling parent.
    document.addEventListener("scroll", lookSoon, { capture: true, passive: true });
    window.addEventListener("resize", lookSoon);
    return () => {
      cancelAnimationFrame(frame);
      document.removeEventListener("scroll", lookSoon, { capture: true });
      window.removeEventListener("resize", lookSoon);
    };
  }, [height]);

  const to = Math.max(0, Math.min(items.length, range.to));
  const from = Math.min(range.from, to);
  useLayoutEffect(() => {
    const measured = list.current?.querySelector("[data-row]")?.getBoundingClientRect().height;
    if (measured && Math.abs(measured - height) > 0.5) setHeight(measured);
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
