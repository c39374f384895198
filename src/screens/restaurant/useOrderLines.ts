import { useCallback, useState } from "react";
import { parseAmount } from "../../shared/money.ts";
import { dishLine, joined, otherPortion } from "../../ui/bills/orderLines.ts";
import type { TileDish } from "../../ui/dishes/DishTile.tsx";
import {
  addLine,
  type DishPortion,
  isSameLine,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  type TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";

export interface LineChange {
  unitPrice?: string;
  itemNote?: string;
}

/** A running line that is to become less, and waits for the reason. */
export interface Lowered {
  was: TableOrderItem;
  is: TableOrderItem;
}

/** What taps do to the lines of an order: to those picked for the next ticket, and to those that cook already. */
export function useOrderLines(businessId: string, slotNow: () => RestaurantTableSlot | undefined) {
  const changeDraft = useCallback(
    (change: (draft: TableOrderItem[]) => TableOrderItem[]) => {
      const now = slotNow();
      if (!now) return;
      const draftItems = change(now.heldDraftItems ?? []).filter((line) => line.qty > 0);
      RestaurantOmniEngine.saveTableHeldOrder(businessId, now.id, {
        draftItems,
        // Nothing waits any more; what cooks is not on hold.
        ...(draftItems.length === 0 && { explicitHold: false }),
      });
    },
    [businessId, slotNow],
  );

  const add = useCallback(
    ({ id }: Pick<TileDish, "id">, portion: DishPortion) => {
      const dish = RestaurantOmniEngine.getState(businessId).menu.find((known) => known.id === id);
      if (dish) changeDraft((draft) => addLine(draft, dishLine(dish, portion)));
    },
    [businessId, changeDraft],
  );

  const dishOf = (line: TableOrderItem) =>
    RestaurantOmniEngine.getState(businessId).menu.find((dish) => dish.id === line.dishId);
  const changed = (line: TableOrderItem, { unitPrice, itemNote }: LineChange): TableOrderItem => ({
    ...line,
    ...(unitPrice !== undefined && { unitPrice: Math.max(0, parseAmount(unitPrice)) }),
    ...(itemNote !== undefined && { itemNote: itemNote.trim() }),
  });

  const draftLine = (line: TableOrderItem, change: (there: TableOrderItem) => TableOrderItem) =>
    changeDraft((draft) => joined(draft.map((there) => (isSameLine(there, line) ? change(there) : there))));

  const draft = {
    step: (line: TableOrderItem, by: number) => draftLine(line, (there) => ({ ...there, qty: there.qty + by })),
    switchPortion: (line: TableOrderItem) => draftLine(line, (there) => otherPortion(there, dishOf(there))),
    edit: (line: TableOrderItem, change: LineChange) => draftLine(line, (there) => changed(there, change)),
  };

  const [lowered, setLowered] = useState<Lowered>();

  /** Lines are found by what they are: another device may have moved them since they were drawn. */
  const runningLine = (
    line: TableOrderItem,
    change: (there: TableOrderItem) => TableOrderItem,
    reason?: string | undefined,
  ) => {
    const now = slotNow();
    const at = now?.activeItems.findIndex((there) => isSameLine(there, line)) ?? -1;
    const there = now?.activeItems[at];
    if (!now || !there) return;
    const is = change(there);
    if (!reason && is.qty * is.unitPrice < there.qty * there.unitPrice) return setLowered({ was: there, is });
    const { qty, portion, unitPrice, itemNote = "" } = is;
    RestaurantOmniEngine.updateActiveTableItem(businessId, now.id, at, { qty, portion, unitPrice, itemNote, reason });
  };
  /** Somebody at the pass or the guest may ask: the owner finds it in his list. */
  const lower = ({ was, is }: Lowered, reason: string) => {
    runningLine(was, () => is, reason);
    setLowered(undefined);
  };

  const running = {
    step: (line: TableOrderItem, by: number) => runningLine(line, (there) => ({ ...there, qty: there.qty + by })),
    switchPortion: (line: TableOrderItem) => runningLine(line, (there) => otherPortion(there, dishOf(there))),
    edit: (line: TableOrderItem, change: LineChange) => runningLine(line, (there) => changed(there, change)),
  };

  return { add, draft, running, lowered, lower, keepLine: () => setLowered(undefined) };
}
