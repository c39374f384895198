import { Button } from "@mantine/core";
import { type KeyboardEvent, useMemo, useState } from "react";
import { KitchenInventoryEngine } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { nameOfMaterial } from "../../../engines/rawMaterials/kitchenStockRules.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import { dishCost, type MenuDish, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./RateSheet.module.css";
import { dishRates, materialRates, type TypedRates } from "./rates.ts";
import { useKitchen } from "./useKitchen.ts";

interface RateSheetProps {
  businessId: string;
  menu: readonly MenuDish[];
  say(text: string): unknown;
  onClose(): void;
}

/** All prices on one sheet: type, Enter goes to the row below, and one button saves the day's rates. */
export default function RateSheet({ businessId, menu, say, onClose }: RateSheetProps) {
  const { materials } = useKitchen(businessId);
  const [page, setPage] = useState<"dishes" | "materials">("dishes");
  const [search, setSearch] = useState("");
  const [dishes, setDishes] = useState<Readonly<Record<string, TypedRates>>>({});
  const [rates, setRates] = useState<Readonly<Record<string, string>>>({});
  const text = search.trim().toLowerCase();
  const shownDishes = useMemo(
    () => menu.filter(({ name, category }) => `${name}\n${category}`.toLowerCase().includes(text)),
    [menu, text],
  );
  const shownMaterials = materials.filter((material) => nameOfMaterial(material).toLowerCase().includes(text));

  const changed = menu.flatMap((dish) => {
    const changes = dishes[dish.id] && dishRates(dish, dishes[dish.id]!);
    return changes ? [{ dish, changes }] : [];
  });
  const save = () => {
    for (const { dish, changes } of changed) {
      RestaurantOmniEngine.updateDish(businessId, dish.id, { ...changes, isAvailable: dish.isAvailable });
    }
    const typed = materialRates(rates);
    const updated = typed.length > 0 ? KitchenInventoryEngine.bulkUpdateDailyRates(businessId, typed) : 0;
    say(`Saved Today's Rates: ${changed.length} Menu Dish(es) & ${updated} Raw Material(s) updated!`);
    onClose();
  };
  const typeDish = (id: string, typed: TypedRates) => setDishes((old) => ({ ...old, [id]: { ...old[id], ...typed } }));

  return (
    <Dialog
      title="Daily Rate Sheet"
      width={760}
      onClose={onClose}
      footer={
        <Button size="lg" onClick={save}>
          Save Today's Rates
        </Button>
      }
    >
      <form className={styles.sheet} onKeyDown={goDown}>
        <div className={styles.head}>
          <Tabs<"dishes" | "materials">
            label="Rates"
            value={page}
            onChange={setPage}
            items={[
              { value: "dishes", label: `Menu Dishes (${menu.length})` },
              { value: "materials", label: `Kachha Maal (${materials.length})` },
            ]}
          />
          <SearchBox value={search} placeholder="Search" onChange={setSearch} autoFocus />
          <div className={styles.titles} data-page={page} aria-hidden>
            <span />
            {page === "dishes" && (
              <>
                <span>Full ₹</span>
                <span>Half ₹</span>
              </>
            )}
            <span>{page === "dishes" ? "Making Cost ₹" : "Rate ₹"}</span>
          </div>
        </div>
        {page === "dishes" ? (
          <VirtualList items={shownDishes} keyOf={({ id }) => id} rowHeight={56} label="Dish rates">
            {(dish) => (
              <DishRates dish={dish} typed={dishes[dish.id] ?? {}} onType={(typed) => typeDish(dish.id, typed)} />
            )}
          </VirtualList>
        ) : (
          <VirtualList items={shownMaterials} keyOf={({ id }) => id} rowHeight={56} label="Raw material rates">
            {(material) => (
              <div className={styles.row} data-page="materials">
                <RowName name={nameOfMaterial(material)} line={`per ${material.unit}`} />
                <MoneyField
                  prefix={null}
                  ariaLabel={`Rate of ${nameOfMaterial(material)}`}
                  value={rates[material.id] ?? String(material.lastRate)}
                  onChange={(rate) => setRates((old) => ({ ...old, [material.id]: rate }))}
                />
              </div>
            )}
          </VirtualList>
        )}
        {(page === "dishes" ? shownDishes : shownMaterials).length === 0 && <EmptyText>Yahan kuch nahi mila</EmptyText>}
      </form>
    </Dialog>
  );
}

interface DishRatesProps {
  dish: MenuDish;
  typed: TypedRates;
  onType(typed: TypedRates): void;
}

function DishRates({ dish, typed, onType }: DishRatesProps) {
  return (
    <div className={styles.row} data-page="dishes">
      <RowName name={dish.name} line={dish.category} />
      <MoneyField
        prefix={null}
        ariaLabel={`Full price of ${dish.name}`}
        value={typed.full ?? String(dish.fullPrice)}
        onChange={(full) => onType({ full })}
      />
      {dish.supportsHalf ? (
        <MoneyField
          prefix={null}
          ariaLabel={`Half price of ${dish.name}`}
          value={typed.half ?? String(dish.halfPrice ?? "")}
          onChange={(half) => onType({ half })}
        />
      ) : (
        <span className={styles.none}>-</span>
      )}
      <MoneyField
        prefix={null}
        ariaLabel={`Making cost of ${dish.name}`}
        value={typed.cost ?? String(dishCost(dish, "FULL"))}
        onChange={(cost) => onType({ cost })}
      />
    </div>
  );
}

const RowName = ({ name, line }: { name: string; line: string }) => (
  <span className={styles.name}>
    <b>{name}</b>
    <small>{line}</small>
  </span>
);

/** Enter in a rate goes to the same rate one row below. */
function goDown(event: KeyboardEvent<HTMLElement>): void {
  const field = event.target;
  if (event.key !== "Enter" || !(field instanceof HTMLInputElement)) return;
  const what = /^[A-Z]\w+ \w+ of |^Rate of /.exec(field.getAttribute("aria-label") ?? "")?.[0];
  if (!what) return;
  event.preventDefault();
  const column = [...event.currentTarget.querySelectorAll<HTMLInputElement>(`input[aria-label^="${what}"]`)];
  column[column.indexOf(field) + 1]?.focus();
}
