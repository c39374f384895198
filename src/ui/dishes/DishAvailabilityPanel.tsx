import { getDefaultZIndex, Popover } from "@mantine/core";
import { Check, ChevronDown } from "lucide-react";
import { memo, useMemo, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { type MenuDish, RestaurantOmniEngine, sellsHalf } from "../../utils/restaurantOmniEngine/index.ts";
import { SearchBox } from "../kit/fields/SearchBox.tsx";
import { Chips } from "../kit/lists/Chips.tsx";
import { EmptyText } from "../kit/lists/EmptyText.tsx";
import styles from "./DishAvailabilityPanel.module.css";
import { isDishFound } from "./isDishFound.ts";

interface DishAvailabilityPanelProps {
  businessId: string;
  menu: readonly MenuDish[];
  /** The host then gives the refreshed menu. */
  onUpdated?(dish: MenuDish): void;
  /** Only the counts are seen; the name is still read out. */
  compact?: boolean;
}

type Filter = "ALL" | "AVAILABLE" | "OFF";

const filters: { value: Filter; label: string }[] = [
  { value: "ALL", label: "All" },
  { value: "AVAILABLE", label: "Available" },
  { value: "OFF", label: "Off" },
];

/** Switches a dish that has run out off, and on again, without leaving the billing screen. */
export const DishAvailabilityPanel = memo(function DishAvailabilityPanel(props: DishAvailabilityPanelProps) {
  const { businessId, menu, onUpdated, compact } = props;
  const [isOpen, setOpen] = useState(false);
  const available = menu.filter((dish) => dish.isAvailable).length;
  const switchDish = (dish: MenuDish) => {
    const changed = RestaurantOmniEngine.toggleDishAvailability(businessId, dish.id);
    if (changed) onUpdated?.(changed);
  };
  return (
    <Popover
      opened={isOpen}
      onChange={setOpen}
      position="bottom-end"
      width={360}
      // F2 and the search open over it.
      zIndex={getDefaultZIndex("modal") - 1}
      trapFocus
      returnFocus
    >
      <Popover.Target>
        <button type="button" className={styles.opener} title="Available Menu Items" onClick={() => setOpen(!isOpen)}>
          <span className={styles.dot} aria-hidden />
          <span className={compact ? styles.unseen : undefined}>Available Menu Items</span>{" "}
          {compact ? `${available}/${menu.length}` : `(${available}/${menu.length})`}
          <ChevronDown size={16} aria-hidden />
        </button>
      </Popover.Target>
      <Popover.Dropdown p={0}>
        {isOpen && <DishSwitches menu={menu} available={available} onSwitch={switchDish} />}
      </Popover.Dropdown>
    </Popover>
  );
});

interface DishSwitchesProps {
  menu: readonly MenuDish[];
  available: number;
  onSwitch(dish: MenuDish): void;
}

function DishSwitches({ menu, available, onSwitch }: DishSwitchesProps) {
  const [search, setSearch] = useState("");
  const [filter, setFilter] = useState<Filter>("ALL");
  const shown = useMemo(() => {
    const text = search.trim().toLowerCase();
    return menu.filter(
      (dish) => (filter === "ALL" || dish.isAvailable === (filter === "AVAILABLE")) && isDishFound(dish, text),
    );
  }, [menu, filter, search]);
  return (
    <div className={styles.panel}>
      <h3>Available Menu Items ({available} Active)</h3>
      <Chips<Filter> label="Show" items={filters} value={filter} onChange={setFilter} />
      <SearchBox value={search} placeholder="Filter available dish..." onChange={setSearch} />
      <ul className={styles.list}>
        {shown.map((dish) => (
          <li key={dish.id}>
            <span className={styles.words}>
              <b translate="no">{dish.name}</b>
              <small>
                {dish.category} · {formatInr(dish.fullPrice)}
                {sellsHalf(dish) && ` (Half ${formatInr(dish.halfPrice ?? 0)})`}
              </small>
            </span>
            <button
              type="button"
              className={styles.state}
              data-off={!dish.isAvailable || undefined}
              aria-label={`${dish.name}: ${dish.isAvailable ? "Available" : "Off"}`}
              onClick={() => onSwitch(dish)}
            >
              {dish.isAvailable ? (
                <>
                  <Check size={16} aria-hidden /> Available
                </>
              ) : (
                "Off"
              )}
            </button>
          </li>
        ))}
      </ul>
      {shown.length === 0 && <EmptyText>No menu items match this filter.</EmptyText>}
    </div>
  );
}
