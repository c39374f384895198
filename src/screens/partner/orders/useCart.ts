/** What somebody at the counter puts together for a guest, until it is placed. Prices are the engine's answer alone. */
import { useMemo, useState } from "react";
import type { MenuAddon, MenuItem } from "../../../engines/partnerMenu/index.ts";
import { type RestaurantCartLine, restaurantOrderEngine } from "../../../engines/partnerOrders/index.ts";
import { newId } from "../../../shared/ids.ts";
import { parseAmount } from "../../../shared/money.ts";

export interface CartLine extends RestaurantCartLine {
  id: string;
}

/** What was chosen for a dish. */
export type DishChoice = Pick<RestaurantCartLine, "variantId" | "customizations" | "addons" | "notes">;

const isPlain = ({ variantId, customizations, addons, notes }: CartLine) =>
  !variantId && !customizations?.length && !addons?.length && !notes;

export const mustBeChosen = ({ variants = [], customizationGroups = [] }: MenuItem): boolean =>
  variants.length > 0 || customizationGroups.length > 0;

/** The menu is that of the moment: an order is booked at its prices, so the key that places it names them. */
export function useCart(
  businessId: string,
  restaurantId: string,
  menu: readonly MenuItem[],
  addons: readonly MenuAddon[],
) {
  const [lines, setLines] = useState<readonly CartLine[]>([]);
  const [discountType, setDiscountType] = useState("NONE");
  const [discount, setDiscount] = useState("");
  const discountValue = discountType === "NONE" ? 0 : parseAmount(discount);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the engine reads menu and add-ons by itself
  const checked = useMemo(() => {
    if (lines.length === 0) return undefined;
    return restaurantOrderEngine.validateAndSnapshotCart(businessId, restaurantId, lines, discountType, discountValue);
  }, [businessId, restaurantId, menu, addons, lines, discountType, discountValue]);

  const setQuantity = (id: string, quantityOf: (before: number) => number) =>
    setLines((before) =>
      before.flatMap((line) => {
        if (line.id !== id) return [line];
        const quantity = quantityOf(line.quantity);
        return quantity > 0 ? [{ ...line, quantity }] : [];
      }),
    );

  return {
    lines,
    /** The engine's look at the cart; nothing while it is empty. */
    checked,
    discountType,
    setDiscountType,
    discount,
    setDiscount,
    discountValue,
    /** One more of a dish that needs no choice. */
    addPlain: ({ itemId }: MenuItem) =>
      setLines((before) => {
        const known = before.find((line) => line.itemId === itemId && isPlain(line));
        if (!known) return [...before, { id: newId("line"), itemId, quantity: 1 }];
        return before.map((line) => (line === known ? { ...line, quantity: line.quantity + 1 } : line));
      }),
    addChosen: ({ itemId }: MenuItem, choice: DishChoice) =>
      setLines((before) => [...before, { id: newId("line"), itemId, quantity: 1, ...choice }]),
    change: (id: string, choice: DishChoice) =>
      setLines((before) => before.map((line) => (line.id === id ? { ...line, ...choice } : line))),
    setQuantity,
    remove: (id: string) => setQuantity(id, () => 0),
  };
}
