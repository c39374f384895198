import { Minus } from "lucide-react";
import { type CSSProperties, memo, type ReactNode, useEffect, useRef, useState } from "react";
import { groupIndian } from "../../shared/money.ts";
import { type VegKind, VegMark } from "../kit/figures/VegMark.tsx";
import styles from "./ItemTile.module.css";

interface ItemTileProps {
  /** Handed to the operations, so that one pair of them serves every tile and only a changed tile is drawn anew. */
  id: string;
  name: string;
  price: number;
  veg?: VegKind | undefined;
  /** Above the name: the unit. */
  sub?: string;
  /** In the cart: "2x". */
  badge?: string | undefined;
  /** Bottom right: "Add", "GST 5%". */
  hint?: string;
  /** In the cart; a badge says the same. */
  selected?: boolean;
  /** The tile touched last, for a moment. */
  touched?: boolean;
  /** Without the line for unit and badge. */
  low?: boolean;
  onAdd(id: string): void;
  /** With it, a tile in the cart shows a minus. */
  onRemove?(id: string): void;
}

export const ItemTile = memo(function ItemTile(props: ItemTileProps) {
  const { id, name, price, badge } = props;
  const isPicked = props.selected ?? badge !== undefined;
  const priceText = `₹${groupIndian(price)}`;
  const isLong = priceText.length > 8;
  const hasMinus = isPicked && props.onRemove !== undefined;
  const [size] = (name.length > 20 && sizeAtEnd.exec(name)) || [];
  return (
    <div
      className={styles.tile}
      data-picked={isPicked || undefined}
      data-touched={props.touched || undefined}
      data-low={props.low || undefined}
    >
      {!props.low && (
        <span className={styles.top}>
          {props.veg && <VegMark kind={props.veg} />}
          <span className={styles.sub} data-long={(props.sub && props.sub.length > 8) || undefined}>
            {props.sub}
          </span>
          {badge !== undefined && <span className={styles.badge}>{badge}</span>}
        </span>
      )}
      <button type="button" className={styles.add} data-tile="" translate="no" onClick={() => props.onAdd(id)}>
        {keepTogether(name)}
      </button>
      <span className={styles.foot} data-tight={(!hasMinus && (size ? props.low : isLong)) || undefined}>
        <span className={styles.price} data-long={isLong || undefined}>
          {priceText}
          {size && <small aria-hidden>{keepTogether(size)}</small>}
        </span>
        {hasMinus ? (
          <button
            type="button"
            className={styles.minus}
            aria-label={`Decrease ${name} quantity`}
            title="Reduce quantity (-1)"
            onClick={() => props.onRemove?.(id)}
          >
            <Minus size={16} aria-hidden />
          </button>
        ) : (
          <span className={styles.hint}>{props.hint ?? "Add"}</span>
        )}
      </span>
    </div>
  );
});

/** Of a long name the tile may hide the end, which alone tells a pack of 10 kg from one of 5: it stands beside the price, too. */
const sizeAtEnd = /\(?\d[\d.,]*\s?[\p{L}\p{M}]{1,8}\)?(?:\s?[x×]\s?\d+)?$/u;

/** "Desi Ghee 500 ml" may break before the number and not before its unit. */
const keepTogether = (name: string): string => name.replace(/(\d) (?=(?:g|gm|kg|ml|l|ltr|pc|pcs)\b)/gi, "$1\u00a0");

const tilesAtOnce = 60;

interface TileGridProps<T> {
  label: string;
  min?: string;
  items: readonly T[];
  /** Asked for the tiles drawn only: a tap in a shop of thousands of items need not wait for the others. */
  children(item: T): ReactNode;
}

/**
 * As many equal tiles in a row as fit: six beside a bill, two on a phone. The first tiles are drawn at once, more when
 * somebody scrolls to their end.
 */
export function TileGrid<T>({ label, min, items, children }: TileGridProps<T>) {
  const [drawn, setDrawn] = useState(tilesAtOnce);
  const end = useRef<HTMLSpanElement>(null);
  const hasMore = items.length > drawn;
  // biome-ignore lint/correctness/useExhaustiveDependencies: an end that is still in sight after more were drawn is told anew
  useEffect(() => {
    if (!hasMore || !end.current) return;
    const watch = new IntersectionObserver(
      ([entry]) => entry?.isIntersecting && setDrawn((count) => count + tilesAtOnce),
      // Near enough that a counter's screen begins with 60 tiles, which every tap lays out and paints again.
      { scrollMargin: "400px" } as IntersectionObserverInit,
    );
    watch.observe(end.current);
    return () => watch.disconnect();
  }, [hasMore, drawn]);
  return (
    <section
      className={styles.grid}
      aria-label={label}
      style={min ? ({ "--tile-min": min } as CSSProperties) : undefined}
    >
      {items.slice(0, drawn).map((item) => children(item))}
      {hasMore && <span ref={end} />}
    </section>
  );
}
