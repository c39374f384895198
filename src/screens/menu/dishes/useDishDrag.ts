/** A dish drawn over the menu: onto another dish, into a section, or onto a category beside the list. */
import { type DragEvent, useEffect, useMemo, useState } from "react";
import type { DishActions } from "./dishActions.ts";

export interface DishDrag {
  dishId: string;
  /** What lies under the pointer: a dish, else a category. */
  overDishId?: string | undefined;
  overCategory?: string | undefined;
}

/** Dishes carry `data-dish`; sections and category buttons, and so everything inside them, `data-category`. */
function placeUnder(event: DragEvent): Omit<DishDrag, "dishId"> & { category?: string | undefined } {
  const target = event.target instanceof Element ? event.target : undefined;
  const category = target?.closest<HTMLElement>("[data-category]")?.dataset.category;
  const overDishId = target?.closest<HTMLElement>("[data-dish]")?.dataset.dish;
  return { category, overDishId, overCategory: overDishId ? undefined : category };
}

/** Somebody who marks text in a dish's price field draws no dish. */
const isTypingIn = ({ target }: DragEvent): boolean =>
  document.activeElement instanceof HTMLInputElement &&
  target instanceof Element &&
  !!target.closest("[data-dish]")?.contains(document.activeElement);

export function useDishDrag(actions: DishActions) {
  const [drag, setDrag] = useState<DishDrag>();
  const isDragging = drag !== undefined;

  // A dish that was redrawn while it was drawn along never hears that the drag is over; the next movement tells.
  useEffect(() => {
    if (!isDragging) return;
    const end = () => setDrag(undefined);
    window.addEventListener("pointermove", end, { once: true });
    return () => window.removeEventListener("pointermove", end);
  }, [isDragging]);

  const area = useMemo(
    () => ({
      onDragStart(event: DragEvent) {
        const { overDishId: dishId } = placeUnder(event);
        if (!dishId || isTypingIn(event)) return event.preventDefault();
        event.dataTransfer.setData("text/plain", dishId);
        event.dataTransfer.effectAllowed = "move";
        // The browser takes its picture of the dish first.
        setTimeout(() => setDrag({ dishId }));
      },
      onDragOver(event: DragEvent) {
        const { overDishId, overCategory } = placeUnder(event);
        if (overDishId || overCategory) event.preventDefault();
        setDrag((now) =>
          !now || (now.overDishId === overDishId && now.overCategory === overCategory)
            ? now
            : { ...now, overDishId, overCategory },
        );
      },
      onDragEnd: () => setDrag(undefined),
      onDrop(event: DragEvent) {
        event.preventDefault();
        setDrag(undefined);
        const dishId = event.dataTransfer.getData("text/plain");
        const { category, overDishId } = placeUnder(event);
        if (!dishId || !category) return;
        if (overDishId) actions.dropOnDish(dishId, overDishId, category);
        else actions.dropIntoCategory(dishId, category);
      },
    }),
    [actions],
  );
  return { drag, area };
}
