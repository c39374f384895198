import { Button } from "@mantine/core";
import { memo, type ReactNode, useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import { TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { DishTile } from "../../../ui/dishes/DishTile.tsx";
import { categoriesWithDishes } from "../../../ui/dishes/isDishFound.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { focusTile, TileKeys } from "../../../ui/kit/fields/TileKeys.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import {
  type MenuDish,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { type Diet, findDishes, platesOf } from "./orderRules.ts";
import type { WaiterOrder } from "./useWaiterOrder.ts";
import styles from "./WaiterApp.module.css";

interface MenuPanelProps {
  businessId: string;
  order: WaiterOrder;
  /** On a phone the call of ready plates stands between the table and the way to another one, and moves neither. */
  bell: ReactNode;
  isSyncing: boolean;
  onRefresh(): Promise<void>;
  onChangeTable(): void;
}

/** Strips measure themselves whenever they are drawn, which a tap on a dish need not wait for. */
const Strip = memo(Chips) as typeof Chips;

const diets: { value: Diet; label: string }[] = [
  { value: "ALL", label: "All" },
  { value: "VEG", label: "🟢 Veg" },
  { value: "NON_VEG", label: "🔴 Non-Veg" },
];

export function MenuPanel({ businessId, order, bell, isSyncing, onRefresh, onChangeTable }: MenuPanelProps) {
  const isNarrow = useNarrow();
  const menu = useStore(() => RestaurantOmniEngine.getMenu(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const ownCategories = useStore(() => RestaurantOmniEngine.getCategories(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const [category, setCategory] = useState("All");
  const [diet, setDiet] = useState<Diet>("ALL");
  const [search, setSearch] = useState("");
  const panel = useRef<HTMLElement>(null);
  const searchBox = useRef<HTMLInputElement>(null);
  // Not in the search itself, which would open a phone's keyboard: from here it is two Tabs away.
  useEffect(() => panel.current?.focus({ preventScroll: true }), []);
  const categories = useMemo(() => categoriesWithDishes(ownCategories, menu), [ownCategories, menu]);
  const shown = useMemo(() => findDishes(menu, { category, diet, search }), [menu, category, diet, search]);

  // The first tiles are there at once, however long the menu; the others follow while somebody reads them.
  const drawn = useDeferredValue(shown, shown.slice(0, 24));

  const tileOf = (dish: MenuDish) => (
    <DishTile
      key={dish.id}
      layout={isNarrow ? "row" : "tile"}
      dish={dish}
      half={platesOf(order.lines, dish.id, "HALF")}
      full={platesOf(order.lines, dish.id, "FULL")}
      blocked={!dish.isAvailable}
      onAdd={order.add}
      onStep={order.step}
    />
  );
  return (
    <section ref={panel} className={styles.menu} tabIndex={-1} aria-label="Menu">
      <div className={styles.tools}>
        <div className={styles.ordering}>
          <span>
            {!bell && "Ordering for: "}
            <b>{order.table?.label}</b>
          </span>
          {bell}
          <Button variant="subtle" color="accent" px={0} onClick={onChangeTable}>
            Change Table
          </Button>
        </div>
        <div className={styles.search}>
          <SearchBox
            ref={searchBox}
            value={search}
            label="Search dish name"
            placeholder={isNarrow ? "Search dish..." : "Search dish name..."}
            onChange={setSearch}
            onEnter={() => focusTile(panel.current, shown[0]?.name)}
            icon={isNarrow ? null : undefined}
          />
          <Strip<Diet> tight={isNarrow} items={diets} value={diet} onChange={setDiet} label="Diet" />
        </div>
        {isNarrow && <Strip items={categories} value={category} onChange={setCategory} label="Category" />}
      </div>
      <div className={styles.dishes}>
        {!isNarrow && (
          <nav className={styles.categories} aria-label="Waiter Menu Categories">
            {categories.map((one) => (
              <button key={one} type="button" aria-pressed={one === category} onClick={() => setCategory(one)}>
                {one}
              </button>
            ))}
          </nav>
        )}
        <TileKeys className={styles.found} search={searchBox}>
          {shown.length === 0 &&
            (isSyncing ? (
              <EmptyText>Syncing live menu from shop...</EmptyText>
            ) : (
              <EmptyText actionLabel="Refresh Menu" onAction={() => void onRefresh()}>
                No dishes found in menu yet.
              </EmptyText>
            ))}
          {isNarrow ? (
            <VirtualList items={shown} keyOf={({ id }) => id} rowHeight={72} label="Dishes">
              {tileOf}
            </VirtualList>
          ) : (
            <TileGrid label="Dishes" min="9.75rem" items={drawn}>
              {tileOf}
            </TileGrid>
          )}
        </TileKeys>
      </div>
    </section>
  );
}
