import { useMemo } from "react";
import { usualMakingCost } from "../../shared/dishPrices.ts";
import { newId } from "../../shared/ids.ts";
import { formatInr } from "../../shared/money.ts";
import { RestaurantOmniEngine, sellsHalf, type TableOrderItem } from "../../utils/restaurantOmniEngine/index.ts";
import { dishLine } from "../bills/orderLines.ts";
import { ItemPicker } from "../kit/fields/ItemPicker.tsx";

const quickLine = (name: string, rate: number): TableOrderItem => ({
  dishId: newId("custom", 3),
  name,
  portion: "FULL",
  unitPrice: rate,
  unitMakingCost: usualMakingCost(rate),
  qty: 1,
  isVeg: true,
});

interface MenuQuickItemPickerProps {
  businessId: string;
  onAddItem(line: TableOrderItem): void;
}

/** A dish of the menu, or something that is not on it, for a bill that is being corrected. */
export function MenuQuickItemPicker({ businessId, onAddItem }: MenuQuickItemPickerProps) {
  const menu = useMemo(() => RestaurantOmniEngine.getMenu(businessId), [businessId]);
  return (
    <ItemPicker
      title="Add Menu / Quick Item to Bill"
      countText={`${menu.length} menu items`}
      searchText="Search dish name (e.g. Water Bottle, Biryani, Paneer)..."
      items={menu.map((dish) => ({
        id: dish.id,
        name: dish.name,
        category: dish.category ?? "",
        details: dish.category,
        choices: [
          ...(sellsHalf(dish)
            ? [{ label: `+ Half ${formatInr(dish.halfPrice ?? 0)}`, add: () => onAddItem(dishLine(dish, "HALF")) }]
            : []),
          { label: `+ Full ${formatInr(dish.fullPrice)}`, add: () => onAddItem(dishLine(dish, "FULL")) },
        ],
      }))}
      freeRow={{
        placeholder: "Custom item (e.g. Mineral Water)",
        label: "Add Custom",
        add: (name, rate) => onAddItem(quickLine(name, rate)),
      }}
    />
  );
}
