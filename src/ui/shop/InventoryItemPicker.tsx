import { useMemo } from "react";
import { newId } from "../../shared/ids.ts";
import { formatInr } from "../../shared/money.ts";
import { DukanStoreEngine, type QuickBillItem, type StockItem } from "../../utils/dukanStoreEngine/index.ts";
import { ItemPicker } from "../kit/fields/ItemPicker.tsx";
import { isStocked } from "./stockHealth.ts";

type PickedLine = QuickBillItem & { gstRate: number };

const priceOf = (item: StockItem): number => item.sellingRate || item.buyingRate || 0;

const stockLine = (item: StockItem): PickedLine => ({
  id: item.id,
  name: item.name,
  price: priceOf(item),
  quantity: 1,
  unit: item.unit,
  gstRate: 0,
});

interface InventoryItemPickerProps {
  businessId: string;
  onAddItem(line: PickedLine): void;
}

/** An item of the shop's stock, or something that is not in it, for a bill that is being corrected. */
export function InventoryItemPicker({ businessId, onAddItem }: InventoryItemPickerProps) {
  const items = useMemo(() => Object.values(DukanStoreEngine.getState(businessId).stockOverrides), [businessId]);
  return (
    <ItemPicker
      title="Add Product / Item to Bill"
      searchText="Search inventory items..."
      items={items.map((item) => ({
        id: item.id,
        name: item.name,
        category: item.category ?? "",
        details: isStocked(item) ? `Stock: ${item.availableQty}` : "",
        choices: [{ label: `+ Add ${formatInr(priceOf(item))}`, add: () => onAddItem(stockLine(item)) }],
      }))}
      freeRow={{
        placeholder: "Add item name (e.g. Water Bottle)",
        label: "Add Item",
        add: (name, price) => onAddItem({ id: newId("item", 3), name, price, quantity: 1, gstRate: 0 }),
      }}
    />
  );
}
