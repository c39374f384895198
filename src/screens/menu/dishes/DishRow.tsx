import { ChevronDown, ChevronUp, GripVertical, Pencil, Trash2 } from "lucide-react";
import { memo, useId } from "react";
import { groupIndian } from "../../../shared/money.ts";
import { DishThumb } from "../../../ui/dishes/DishThumb.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { dishCost, type MenuDish, sellsHalf } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./Dishes.module.css";
import type { DishActions } from "./dishActions.ts";
import { isRunningOut, needsCare, uncategorized } from "./menuRules.ts";
import { PriceKey } from "./PriceKey.tsx";

interface DishRowProps {
  dish: MenuDish;
  /** The category it stands under. */
  home: string;
  categories: readonly string[];
  soldToday: number;
  /** Its neighbours in the section. */
  aboveId: string | undefined;
  belowId: string | undefined;
  isDropSpot: boolean;
  canRemove: boolean;
  actions: DishActions;
  onEdit(dish: MenuDish): void;
}

/** One dish with everything that changes during a day in reach: its prices and whether the counter sells it. */
export const DishRow = memo(function DishRow(props: DishRowProps) {
  const { dish, home, soldToday, aboveId, belowId, actions, onEdit } = props;
  const { name, isAvailable, isVeg } = dish;
  const hasHalf = sellsHalf(dish);
  const nameId = useId();
  const switchId = useId();
  return (
    <article
      className={styles.dish}
      aria-label={name}
      draggable
      data-dish={dish.id}
      data-off={!isAvailable || undefined}
      data-care={needsCare(dish, home) || undefined}
      data-spot={props.isDropSpot || undefined}
    >
      <span className={styles.grip} title="Drag to reorder or drop onto a Left Sidebar category to move">
        <GripVertical size={18} aria-hidden />
      </span>
      <span className={styles.thumb}>
        <DishThumb dish={dish} size="md" />
      </span>
      <div className={styles.words}>
        <div id={nameId} className={styles.name}>
          {name}
        </div>
        <div className={styles.kind}>
          <VegMark kind={isVeg ? "veg" : "nonVeg"} /> {isVeg ? "VEG" : "NON-VEG"}
          <PlatesLeft dish={dish} />
        </div>
      </div>
      <CategoryPick {...props} />
      <MakingCost dish={dish} nameId={nameId} hasHalf={hasHalf} onEdit={onEdit} />
      <span className={styles.sold} title="Sold Today">
        <small data-caption="">Sold Today</small> {soldToday} Plates
      </span>
      <div className={styles.prices}>
        {hasHalf && (
          <PriceKey
            portion="Half"
            price={dish.halfPrice ?? 0}
            dishName={name}
            onPrice={(price) => actions.price(dish, "HALF", price)}
          />
        )}
        <PriceKey
          portion="Full"
          price={dish.fullPrice}
          dishName={name}
          onPrice={(price) => actions.price(dish, "FULL", price)}
        />
      </div>
      <button
        type="button"
        id={switchId}
        className={styles.switch}
        data-off={!isAvailable || undefined}
        aria-labelledby={`${nameId} ${switchId}`}
        onClick={() => actions.switchDish(dish)}
      >
        {isAvailable ? "Available (Tap Off)" : "Out of Stock (Tap On)"}
        <small>{isAvailable ? "Showing on POS" : "Hidden from POS"}</small>
      </button>
      <div className={styles.tools}>
        <span className={styles.order}>
          <RowKey hint="Move Dish Up" onClick={aboveId ? () => actions.moveBeside(dish.id, aboveId) : undefined}>
            <ChevronUp size={18} aria-hidden />
          </RowKey>
          <RowKey hint="Move Dish Down" onClick={belowId ? () => actions.moveBeside(dish.id, belowId) : undefined}>
            <ChevronDown size={18} aria-hidden />
          </RowKey>
        </span>
        <RowKey label="Edit" hint="Edit Dish Rates & Making Costs" onClick={() => onEdit(dish)}>
          <Pencil size={18} aria-hidden />
        </RowKey>
        {props.canRemove && (
          <RowKey hint="Move Dish to Recycle Bin" onClick={() => actions.remove(dish)}>
            <Trash2 size={18} aria-hidden />
          </RowKey>
        )}
      </div>
    </article>
  );
});

interface RowKeyProps {
  hint: string;
  label?: string;
  onClick: (() => void) | undefined;
  children: React.ReactNode;
}

const RowKey = ({ hint, label = hint, onClick, children }: RowKeyProps) => (
  <button type="button" className={styles.tool} title={hint} aria-label={label} disabled={!onClick} onClick={onClick}>
    {children}
  </button>
);

function PlatesLeft({ dish }: { dish: MenuDish }) {
  if (!dish.isAvailable || !isRunningOut(dish)) return null;
  return <b className={styles.low}>{dish.stockQty} left</b>;
}

interface MakingCostProps {
  dish: MenuDish;
  /** The id of the dish's name on the screen. */
  nameId: string;
  hasHalf: boolean;
  onEdit(dish: MenuDish): void;
}

function MakingCost({ dish, nameId, hasHalf, onEdit }: MakingCostProps) {
  const id = useId();
  return (
    <button
      type="button"
      id={id}
      className={styles.cost}
      title="Click to adjust Making Cost (₹)"
      aria-labelledby={`${nameId} ${id}`}
      onClick={() => onEdit(dish)}
    >
      <small data-caption="">Making Cost ✎</small> {hasHalf && `₹${groupIndian(dishCost(dish, "HALF"))} / `}₹
      {groupIndian(dishCost(dish, "FULL"))}
    </button>
  );
}

function CategoryPick({ dish, home, categories, actions }: DishRowProps) {
  return (
    <label className={styles.category} data-warn={home === uncategorized || undefined}>
      <small data-caption="">Move Category:</small>
      <select
        value={home}
        aria-label={`Move Category: ${dish.name}`}
        onChange={(event) => actions.chooseCategory(dish, event.currentTarget.value)}
      >
        {[uncategorized, ...categories].map((category) => (
          <option key={category}>{category}</option>
        ))}
      </select>
    </label>
  );
}
