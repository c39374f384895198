import { useState } from "react";
import { foodIconOf } from "../../shared/foodIcons.ts";
import type { MenuDish } from "../../utils/restaurantOmniEngine/types.ts";
import styles from "./DishThumb.module.css";

interface DishThumbProps {
  /** A dish, or what a form knows of one so far. */
  dish: Pick<MenuDish, "name"> & Partial<Pick<MenuDish, "category" | "imageUrl" | "foodIcon" | "isVeg">>;
  /** 36 or 48 px. */
  size?: "sm" | "md";
}

/** The dish's photo; without one, or when it does not load, a food emoji. */
export function DishThumb({ dish, size = "sm" }: DishThumbProps) {
  const [brokenUrl, setBrokenUrl] = useState<string>();
  if (dish.imageUrl && dish.imageUrl !== brokenUrl) {
    return (
      <img
        className={styles.thumb}
        data-size={size}
        src={dish.imageUrl}
        alt={dish.name}
        loading="lazy"
        // A photo may lie anywhere; nobody there needs to know which shop looks at it.
        referrerPolicy="no-referrer"
        onError={() => setBrokenUrl(dish.imageUrl ?? undefined)}
      />
    );
  }
  return (
    <span className={styles.thumb} data-size={size} aria-hidden>
      {foodIconOf(dish)}
    </span>
  );
}
