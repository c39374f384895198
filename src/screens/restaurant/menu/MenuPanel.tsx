import { Soup } from "lucide-react";
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { DishAvailabilityPanel } from "../../../ui/dishes/DishAvailabilityPanel.tsx";
import { DishTile } from "../../../ui/dishes/DishTile.tsx";
import { categoriesWithDishes, isDishFound, isInCategory } from "../../../ui/dishes/isDishFound.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { focusTile, resumeAtTiles, TileKeys, useStrayLetters } from "../../../ui/kit/fields/TileKeys.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import {
  type MenuDish,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  type TableOrderItem,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../TouchPos.module.css";
import type { TableOrder } from "../useTableOrder.ts";

interface MenuPanelProps {
  businessId: string;
  order: TableOrder;
  category: string;
  onCategory(category: string): void;
  /** Missing for those who may not edit the menu. */
  onNewDish: (() => void) | undefined;
}

export function MenuPanel({ businessId, order, category, onCategory, onNewDish }: MenuPanelProps) {
  const isNarrow = useNarrow();
  const menu = useStore(() => RestaurantOmniEngine.getMenu(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const categories = useStore(() => RestaurantOmniEngine.getCategories(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const offered = useMemo(() => categoriesWithDishes(categories, menu), [categories, menu]);
  const [search, setSearch] = useState("");
  const text = useDeferredValue(search.trim().toLowerCase());
  const shown = useMemo(
    () => menu.filter((dish) => isInCategory(dish, category) && isDishFound(dish, text)),
    [menu, category, text],
  );

  const list = useRef<HTMLDivElement>(null);
  const searchBox = useRef<HTMLInputElement>(null);
  useStrayLetters(searchBox);
  /** By what was typed and not by what is drawn: Enter may come before the list has followed. */
  const pick = (typed: string) => {
    const found = menu.filter((dish) => isInCategory(dish, category) && isDishFound(dish, typed.trim().toLowerCase()));
    if (found.length > 1) return focusTile(list.current, found[0]!.name);
    if (found.length === 0) return;
    order.add(found[0]!, "FULL");
    // The next letters are the next dish; another Enter is another plate.
    searchBox.current?.select();
  };

  // The next table's order begins at the top of the whole menu.
  const tableId = order.slot?.id;
  // biome-ignore lint/correctness/useExhaustiveDependencies: begins anew when the table changes
  useEffect(() => {
    setSearch("");
    requestAnimationFrame(() => list.current?.scrollTo?.({ top: 0, behavior: "smooth" }));
  }, [tableId]);

  // The order went to the kitchen, perhaps by a key; what comes next may be any dish.
  const isDraftEmpty = !order.slot?.heldDraftItems?.length;
  useEffect(() => {
    if (!isDraftEmpty) return;
    setSearch("");
    resumeAtTiles(list.current);
  }, [isDraftEmpty]);

  const picked = platesByDish(order.slot?.heldDraftItems ?? []);
  const tileOf = (dish: MenuDish) => (
    <DishTile
      key={dish.id}
      dish={dish}
      half={picked.get(`${dish.id}/HALF`) ?? 0}
      full={picked.get(`${dish.id}/FULL`) ?? 0}
      layout={isNarrow ? "row" : "tile"}
      onAdd={order.add}
    />
  );
  return (
    <section className={styles.menu} aria-label="Menu">
      <div className={styles.menuTools}>
        <SearchBox ref={searchBox} value={search} placeholder="Search dish" onChange={setSearch} onEnter={pick} />
        <Chips label="Category" items={offered} value={category} onChange={onCategory} />
        <DishAvailabilityPanel compact businessId={businessId} menu={menu} />
      </div>
      <div ref={list} className={styles.dishes}>
        <TileKeys search={searchBox}>
          {isNarrow ? (
            <VirtualList items={shown} keyOf={({ id }) => id} rowHeight={71} firstRows={12} label="Dishes">
              {tileOf}
            </VirtualList>
          ) : (
            <TileGrid label="Dishes" min="9.75rem" items={shown}>
              {tileOf}
            </TileGrid>
          )}
        </TileKeys>
        {shown.length === 0 && (
          <EmptyText
            icon={<Soup size={24} />}
            actionLabel={onNewDish && "+ Add Dish"}
            onAction={onNewDish}
            hint={menu.length > 0 ? "Doosra naam ya category chunein." : "Pehli dish jodein, phir order lein."}
          >
            {menu.length > 0 ? "Aisi koi dish nahi mili" : "Menu khaali hai"}
          </EmptyText>
        )}
      </div>
    </section>
  );
}

function platesByDish(draft: readonly TableOrderItem[]): Map<string, number> {
  const plates = new Map<string, number>();
  for (const { dishId, portion, qty } of draft) {
    const key = `${dishId}/${portion}`;
    plates.set(key, (plates.get(key) ?? 0) + qty);
  }
  return plates;
}
