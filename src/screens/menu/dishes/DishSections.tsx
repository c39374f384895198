import { countOf } from "../../../shared/words.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import type { MenuDish } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./Dishes.module.css";
import { DishRow } from "./DishRow.tsx";
import type { DishActions } from "./dishActions.ts";
import { homeOf, type MenuSection } from "./menuRules.ts";
import type { DishDrag } from "./useDishDrag.ts";

interface DishSectionsProps {
  sections: readonly MenuSection[];
  categories: readonly string[];
  sold: Readonly<Record<string, number>>;
  drag: DishDrag | undefined;
  canRemove: boolean;
  actions: DishActions;
  onEdit(dish: MenuDish): void;
}

/** As many as a window shows. */
const dishesInSight = 12;

/** What holds dishes comes first; the empty categories wait below for what is dragged into them. */
const filledFirst = (sections: readonly MenuSection[]): MenuSection[] => [
  ...sections.filter(({ dishes }) => dishes.length > 0),
  ...sections.filter(({ dishes }) => dishes.length === 0),
];

export function DishSections({ sections, ...props }: DishSectionsProps) {
  let left = dishesInSight;
  return (
    <>
      <div className={styles.columns} aria-hidden>
        <span>Dish</span>
        <span>Move Category:</span>
        <span>Making Cost ✎</span>
        <span>Sold Today</span>
        <span>Rates</span>
        <span>On POS</span>
      </div>
      {filledFirst(sections).map((section) => {
        const firstRows = Math.max(0, left);
        left -= section.dishes.length;
        return <DishSection key={section.name} {...section} firstRows={firstRows} {...props} />;
      })}
    </>
  );
}

type DishSectionProps = Omit<DishSectionsProps, "sections"> & MenuSection & { firstRows: number };

function DishSection({ name, dishes, firstRows, categories, sold, drag, ...props }: DishSectionProps) {
  const isNarrow = useNarrow();
  return (
    <section
      className={styles.section}
      aria-label={name}
      data-category={name}
      data-spot={drag?.overCategory === name || undefined}
    >
      <h2 className={styles.sectionHead}>
        {name}
        <span>{countOf(dishes.length, "dish", "dishes")}</span>
        {drag && <em>Drop here to move to {name}</em>}
      </h2>
      <VirtualList
        items={dishes}
        keyOf={({ id }) => id}
        rowHeight={isNarrow ? 115 : 65}
        firstRows={firstRows}
        label={`Dishes in ${name}`}
      >
        {(dish, at) => (
          <DishRow
            dish={dish}
            home={homeOf(dish, categories)}
            categories={categories}
            soldToday={sold[dish.id] ?? 0}
            aboveId={dishes[at - 1]?.id}
            belowId={dishes[at + 1]?.id}
            isDropSpot={drag?.overDishId === dish.id && drag.dishId !== dish.id}
            {...props}
          />
        )}
      </VirtualList>
      {dishes.length === 0 && (
        <p className={styles.noDishes}>{`No dishes in ${name} yet — drag any dish here to categorize it.`}</p>
      )}
    </section>
  );
}
