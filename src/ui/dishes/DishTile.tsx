import { memo, type ReactNode } from "react";
import { formatInr } from "../../shared/money.ts";
import { sellsHalf } from "../../utils/restaurantOmniEngine/lines.ts";
import type { DishPortion, MenuDish } from "../../utils/restaurantOmniEngine/types.ts";
import { QtyStepper } from "../kit/fields/QtyStepper.tsx";
import { VegMark } from "../kit/figures/VegMark.tsx";
import { DishThumb } from "./DishThumb.tsx";
import styles from "./DishTile.module.css";

export type TileDish = Pick<MenuDish, "id" | "name" | "category" | "isVeg" | "isAvailable" | "fullPrice"> &
  Partial<Pick<MenuDish, "supportsHalf" | "halfPrice" | "imageUrl" | "foodIcon">>;

interface DishTileProps {
  dish: TileDish;
  /** Plates of each portion in the draft. */
  half?: number;
  full?: number;
  /** Cannot be ordered here, with words of the screen's own; otherwise an unavailable dish is only dimmed. */
  blocked?: ReactNode;
  /** A phone shows a `row` with the prices at the thumb; a guest's menu has room for wide buttons. */
  layout?: "tile" | "row" | "menu";
  /** One function for all tiles; then only a changed tile is drawn anew. */
  onAdd(dish: TileDish, portion: DishPortion): void;
  /** With it, a dish sold whole gets a stepper once it is in the draft. */
  onStep?(dish: TileDish, portion: DishPortion, step: 1 | -1): void;
}

export const DishTile = memo(function DishTile(props: DishTileProps) {
  const { dish, half = 0, full = 0, layout = "tile" } = props;
  const isTile = layout === "tile";
  const count = half + full;
  const badge = count > 0 && layout !== "menu" && (
    <span className={styles.badge}>{props.onStep ? `×${count}` : `+${count}`}</span>
  );
  const vegMark = <VegMark kind={dish.isVeg ? "veg" : "nonVeg"} label={dish.isVeg ? "Pure Veg" : "Non-Veg"} />;
  return (
    <article
      className={styles[layout]}
      data-picked={count > 0 || undefined}
      data-off={!dish.isAvailable || undefined}
      aria-label={dish.name}
    >
      <span className={styles.thumb}>
        <DishThumb dish={dish} size={layout === "menu" ? "md" : "sm"} />
        {isTile && vegMark}
      </span>
      <div className={styles.words}>
        {isTile && badge}
        <div className={styles.name} translate="no">
          {dish.name}
        </div>
        <div className={styles.category}>
          {!isTile && vegMark}
          <span translate="no">{dish.category}</span>
          {!isTile && badge}
        </div>
      </div>
      <div className={styles.keys}>
        <PortionKeys {...props} half={half} full={full} />
      </div>
    </article>
  );
});

function PortionKeys({ dish, half = 0, full = 0, blocked, layout, onAdd, onStep }: DishTileProps) {
  if (blocked) return <span className={styles.blocked}>{blocked === true ? "Out of Stock" : blocked}</span>;
  const isMenu = layout === "menu";
  const countText = (count: number) => (onStep && !isMenu && count > 0 ? ` (${count})` : "");
  const countBehind = (count: number) => isMenu && count > 0 && ` (${count})`;
  if (sellsHalf({ supportsHalf: dish.supportsHalf ?? false, halfPrice: dish.halfPrice ?? 0 })) {
    const portions = [
      ["HALF", "Half", half, dish.halfPrice ?? 0],
      ["FULL", "Full", full, dish.fullPrice],
    ] as const;
    return portions.map(([portion, name, count, price]) => (
      <button
        key={portion}
        type="button"
        aria-description={dish.name}
        className={styles.price}
        data-picked={count > 0}
        onClick={() => onAdd(dish, portion)}
      >
        {name}
        {countText(count)} <span>{formatInr(price)}</span>
        {countBehind(count)}
      </button>
    ));
  }
  if (onStep && !isMenu && full > 0) {
    return (
      <QtyStepper
        qty={full}
        text={`${full} × ${formatInr(dish.fullPrice)}`}
        label={dish.name}
        onStep={(step) => (step > 0 ? onAdd(dish, "FULL") : onStep(dish, "FULL", step))}
      />
    );
  }
  return (
    <button
      type="button"
      aria-description={dish.name}
      className={styles.add}
      data-picked={full > 0}
      onClick={() => onAdd(dish, "FULL")}
    >
      + Add{isMenu && full > 0 && ` (${full} in cart)`} <span>{formatInr(dish.fullPrice)}</span>
    </button>
  );
}
