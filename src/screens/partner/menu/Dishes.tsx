import { Checkbox } from "@mantine/core";
import { Archive, Pencil } from "lucide-react";
import type { MenuItem } from "../../../engines/partnerMenu/index.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { paise, vegKinds } from "../food.ts";
import styles from "./menu.module.css";

/** What a dish can be asked and told, on its card and in its row. */
export interface DishKeys {
  categoryOf(dish: MenuItem): string;
  isPicked(dish: MenuItem): boolean;
  onPick(dish: MenuItem): void;
  onStock(dish: MenuItem): void;
  onEdit(dish: MenuItem): void;
  onArchive(dish: MenuItem): void;
}

interface DishProps {
  dish: MenuItem;
  keys: DishKeys;
}

const StockKey = ({ dish, keys }: DishProps) => (
  <button
    type="button"
    className={styles.stock}
    data-on={dish.isAvailable || undefined}
    title="Click to toggle operational stock availability"
    aria-label={`${dish.name}: ${dish.isAvailable ? "Available" : "Out of Stock"}`}
    onClick={() => keys.onStock(dish)}
  >
    {dish.isAvailable ? "Available" : "Out of Stock"}
  </button>
);

const DishTools = ({ dish, keys }: DishProps) => (
  <span className={styles.dishTools}>
    <IconTool label="Edit Item Details" of={dish.name} icon={Pencil} onClick={() => keys.onEdit(dish)} />
    <IconTool label="Archive Item" of={dish.name} icon={Archive} onClick={() => keys.onArchive(dish)} />
  </span>
);

const DishTick = ({ dish, keys }: DishProps) => (
  <Checkbox aria-label={`Select ${dish.name}`} checked={keys.isPicked(dish)} onChange={() => keys.onPick(dish)} />
);

export function DishCard({ dish, keys }: DishProps) {
  const { name, price, compareAtPrice = 0, variants = [], customizationGroups: groups = [], taxRatePercent } = dish;
  return (
    <article
      className={styles.card}
      data-picked={keys.isPicked(dish) || undefined}
      data-off={!dish.isAvailable || undefined}
      aria-label={name}
    >
      <header>
        <DishTick dish={dish} keys={keys} />
        <VegMark kind={vegKinds[dish.foodType]} />
        <span className={styles.of}>{keys.categoryOf(dish)}</span>
        <StockKey dish={dish} keys={keys} />
      </header>
      <h3>{name}</h3>
      <p className={styles.twoLines}>{dish.shortDescription || dish.description}</p>
      <p className={styles.tags}>
        {[
          variants.length > 0 && `${variants.length} Size Variants`,
          groups.length > 0 && `${groups.length} Customization Options`,
          taxRatePercent > 0 && `GST ${taxRatePercent}% (${dish.taxInclusive ? "Inc." : "Excl."})`,
        ]
          .filter(Boolean)
          .join(" · ")}
      </p>
      <footer>
        <b>{paise(price)}</b> {compareAtPrice > price && <s>{paise(compareAtPrice)}</s>}
        <DishTools dish={dish} keys={keys} />
      </footer>
    </article>
  );
}

interface DishTableProps {
  dishes: readonly MenuItem[];
  keys: DishKeys;
  isEachPicked: boolean;
  onPickEach(): void;
}

export const DishTable = ({ dishes, keys, isEachPicked, onPickEach }: DishTableProps) => (
  <DataTable
    label="Dishes"
    rows={dishes}
    keyOf={({ itemId }) => itemId}
    pageSize={100}
    columns={[
      {
        key: "pick",
        label: "Select",
        head: <Checkbox aria-label="Select all listed dishes" checked={isEachPicked} onChange={onPickEach} />,
        width: "2.75rem",
        phone: "badge",
        cell: (dish) => <DishTick dish={dish} keys={keys} />,
      },
      {
        key: "name",
        label: "Dish / Item",
        phone: "name",
        cell: (dish) => <NameCell name={dish.name}>{dish.shortDescription}</NameCell>,
      },
      { key: "category", label: "Category", cell: keys.categoryOf },
      {
        key: "diet",
        label: "Dietary",
        tight: true,
        phone: "hidden",
        cell: (dish) => (
          <>
            <VegMark kind={vegKinds[dish.foodType]} label="" /> {dish.foodType}
          </>
        ),
      },
      { key: "price", label: "Base Price", number: true, phone: "amount", cell: (dish) => paise(dish.price) },
      {
        key: "sizes",
        label: "Variants",
        tight: true,
        cell: ({ variants = [] }) => (variants.length > 0 ? `${variants.length} Sizes` : "Standard"),
      },
      { key: "stock", label: "Availability", cell: (dish) => <StockKey dish={dish} keys={keys} /> },
      { key: "active", label: "Status", cell: ({ isActive }) => (isActive ? "Active" : "Disabled") },
      { key: "tools", label: "Actions", phone: "tools", cell: (dish) => <DishTools dish={dish} keys={keys} /> },
    ]}
  />
);
