/** The menu beside a new order: what is on sale, found by its section or by a few letters. */
import { memo, useEffect, useRef, useState } from "react";
import { type MenuItem, PARTNER_MENU_EVENT, restaurantMenuEngine } from "../../../engines/partnerMenu/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { focusTile, TileKeys } from "../../../ui/kit/fields/TileKeys.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { vegKinds } from "../food.ts";
import styles from "./orders.module.css";
import { type CartLine, mustBeChosen } from "./useCart.ts";

interface CatalogueProps {
  menu: readonly MenuItem[];
  outlet: readonly [businessId: string, restaurantId: string];
  /** What is in the order already. */
  lines: readonly CartLine[];
  onAdd(dish: MenuItem): void;
}

export function Catalogue({ menu, outlet, lines, onAdd }: CatalogueProps) {
  const isNarrow = useNarrow();
  const categories = useStore(() => restaurantMenuEngine.getRestaurantMenuCategories(...outlet), PARTNER_MENU_EVENT);
  const [categoryId, setCategoryId] = useState("ALL");
  const [search, setSearch] = useState("");
  const panel = useRef<HTMLElement>(null);
  const searchBox = useRef<HTMLInputElement>(null);
  const latestAdd = useRef(onAdd);
  useEffect(() => {
    latestAdd.current = onAdd;
  });
  const [addDish] = useState(() => (dish: MenuItem) => latestAdd.current(dish));

  const counts = countsOf(lines);
  const wanted = search.trim().toLowerCase();
  const shown = menu.filter(
    (dish) =>
      dish.isActive &&
      dish.isAvailable &&
      dish.availabilityStatus === "AVAILABLE" &&
      (categoryId === "ALL" || dish.categoryId === categoryId) &&
      (!wanted || `${dish.name}\n${dish.description}`.toLowerCase().includes(wanted)),
  );
  return (
    <section ref={panel} className={styles.catalogue} aria-label="Menu">
      <div className={styles.head}>
        <SearchBox
          ref={searchBox}
          // On a phone it would bring up the keyboard over the dishes.
          autoFocus={!isNarrow}
          value={search}
          placeholder="Search catalog items..."
          onChange={setSearch}
          onEnter={() => focusTile(panel.current, shown[0]?.name)}
        />
        <Chips
          label="Category"
          value={categoryId}
          onChange={setCategoryId}
          items={[
            { value: "ALL", label: `All Items (${menu.length})` },
            ...categories.map(({ categoryId: value, name: label }) => ({ value, label })),
          ]}
        />
      </div>
      <TileKeys className={styles.tiles} search={searchBox}>
        {shown.length === 0 && <EmptyText>No dish on sale matches.</EmptyText>}
        <TileGrid label="Dishes" min={isNarrow ? "9.5rem" : "10.5rem"} items={shown}>
          {(dish) => <Dish key={dish.itemId} dish={dish} count={counts.get(dish.itemId) ?? 0} onAdd={addDish} />}
        </TileGrid>
      </TileKeys>
    </section>
  );
}

function countsOf(lines: readonly CartLine[]): ReadonlyMap<string, number> {
  const counts = new Map<string, number>();
  for (const { itemId, quantity } of lines) counts.set(itemId, (counts.get(itemId) ?? 0) + quantity);
  return counts;
}

interface DishProps {
  dish: MenuItem;
  count: number;
  onAdd(dish: MenuItem): void;
}

const Dish = memo(({ dish, count, onAdd }: DishProps) => (
  <article className={styles.dish} data-picked={count > 0 || undefined} aria-label={dish.name}>
    <p className={styles.dishHead}>
      <VegMark kind={vegKinds[dish.foodType]} />
      <span className={styles.kind}>{mustBeChosen(dish) ? "Customizable" : "Standard"}</span>
      {count > 0 && <b>×{count}</b>}
    </p>
    <button type="button" title="Add to Cart" onClick={() => onAdd(dish)}>
      {dish.name}
    </button>
    <p className={styles.dishText}>{dish.shortDescription || dish.description}</p>
    <p className={styles.dishFoot}>
      <b>{formatInr(dish.price)}</b> <span>+ Add to Cart</span>
    </p>
  </article>
));
