/** The dishes that counter, waiters and guests can order: found by name or category, priced and switched in place. */
import { UtensilsCrossed } from "lucide-react";
import { useMemo, useState } from "react";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import { CategoryList } from "./CategoryList.tsx";
import styles from "./Dishes.module.css";
import { DishSections } from "./DishSections.tsx";
import type { DishActions } from "./dishActions.ts";
import { type Availability, everyCategory, menuSections, uncategorized } from "./menuRules.ts";
import type { Categories } from "./useCategories.ts";
import { useDishDrag } from "./useDishDrag.ts";
import type { useMenu } from "./useMenu.ts";

interface ReadyMenuProps extends ReturnType<typeof useMenu> {
  shown: Categories;
  actions: DishActions;
  canRemove: boolean;
  onEdit(dish: MenuDish): void;
  onNew(): void;
}

export function ReadyMenu(props: ReadyMenuProps) {
  const { menu, categories, sold, counts, shown, actions, canRemove, onEdit } = props;
  const isNarrow = useNarrow();
  const [search, setSearch] = useState("");
  const [availability, setAvailability] = useState<Availability>("ALL");
  const { drag, area } = useDishDrag(actions);
  const sections = useMemo(
    () => menuSections(menu, categories, { category: shown.shown, availability, search }),
    [menu, categories, shown.shown, availability, search],
  );
  const hasDishes = sections.some(({ dishes }) => dishes.length > 0);
  const loose = counts.byCategory[uncategorized] ?? 0;

  return (
    <div className={styles.menu} {...area}>
      <div className={styles.find}>
        <SearchBox value={search} placeholder="Search dish or category" onChange={setSearch} />
        <Chips<Availability>
          label="Availability"
          value={availability}
          onChange={setAvailability}
          items={[
            { value: "ALL", label: `All ${menu.length}` },
            { value: "AVAILABLE", label: `Available ${counts.available}` },
            { value: "OUT_OF_STOCK", label: `Out of Stock ${counts.outOfStock}` },
          ]}
        />
        {isNarrow && (
          <Chips
            label="Category"
            value={shown.shown}
            onChange={shown.show}
            items={[everyCategory, ...categories, ...(loose > 0 ? [uncategorized] : [])]}
            counts={counts.byCategory}
          />
        )}
      </div>
      {!isNarrow && (
        <CategoryList
          categories={categories}
          counts={counts.byCategory}
          total={menu.length}
          value={shown.shown}
          drag={drag}
          onChange={shown.show}
          onAdd={shown.add}
        />
      )}
      <div className={styles.sections}>
        {menu.length === 0 ? (
          <EmptyText
            icon={<UtensilsCrossed />}
            hint="Ek-ek karke likhein, ya menu card scan karein."
            actionLabel="+ Add first dish"
            onAction={props.onNew}
          >
            Menu abhi khaali hai
          </EmptyText>
        ) : !hasDishes && (search || availability !== "ALL") ? (
          <EmptyText icon={<UtensilsCrossed />}>Is filter mein koi dish nahi mili</EmptyText>
        ) : (
          <DishSections
            sections={sections}
            categories={categories}
            sold={sold}
            drag={drag}
            canRemove={canRemove}
            actions={actions}
            onEdit={onEdit}
          />
        )}
      </div>
    </div>
  );
}
