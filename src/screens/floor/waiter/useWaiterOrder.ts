/** The order that a waiter is taking: its table, its dishes, and the way to the kitchen. */

import { useCallback, useEffect, useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";
import { dishLine } from "../../../ui/bills/orderLines.ts";
import type { TileDish } from "../../../ui/dishes/DishTile.tsx";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { hasReachedServer } from "../../../ui/page/serverLink.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { withQuickNote } from "../../../ui/tables/kotNotes.ts";
import {
  addLine,
  type DishPortion,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  type TableOrderItem,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { keepOrder, keptOrder } from "./keptOrder.ts";
import { stepped } from "./orderRules.ts";

export type WaiterOrder = ReturnType<typeof useWaiterOrder>;

export const bannerMs = 3500;

export function useWaiterOrder(
  businessId: string,
  waiterName: string,
  tables: readonly RestaurantTableSlot[],
  handedTableId?: string,
) {
  const toast = useToast(bannerMs, "waiter");
  const say = useSavedToast(bannerMs, "waiter");
  const [begun] = useState(() => (handedTableId ? undefined : keptOrder(businessId)));
  const [tableId, setTableId] = useState(handedTableId ?? begun?.tableId ?? "T1");
  const [lines, setLines] = useState<readonly TableOrderItem[]>(begun?.lines ?? []);
  const [note, setNote] = useState(begun?.note ?? "");
  const table = tables.find(({ id }) => id === tableId) ?? tables[0];

  // Other devices see the table taken while its order is being written, and free again when it is given up.
  const hasLines = lines.length > 0;
  const takenId = table?.id ?? tableId;
  useEffect(() => {
    if (!hasLines) return;
    const take = () => RestaurantOmniEngine.syncTableDraftOccupancy(businessId, takenId, true, waiterName);
    const release = () => RestaurantOmniEngine.syncTableDraftOccupancy(businessId, takenId, false);
    take();
    // A closed page holds no table. A phone may bring the page back as it was.
    window.addEventListener("pagehide", release);
    window.addEventListener("pageshow", take);
    return () => {
      window.removeEventListener("pagehide", release);
      window.removeEventListener("pageshow", take);
      release();
    };
  }, [businessId, takenId, hasLines, waiterName]);

  // Only while nobody looks, as a phone may then end the page: a second tab of this one takes along what is kept, and the
  // same order would go to the kitchen from both.
  useEffect(() => {
    const leave = () => keepOrder(businessId, hasLines ? { tableId: takenId, lines, note } : undefined);
    const keep = () => (document.visibilityState === "hidden" ? leave() : keepOrder(businessId, undefined));
    keep();
    document.addEventListener("visibilitychange", keep);
    window.addEventListener("pagehide", leave);
    return () => {
      document.removeEventListener("visibilitychange", keep);
      window.removeEventListener("pagehide", leave);
      // Whoever opens another screen gives the order up.
      keepOrder(businessId, undefined);
    };
  }, [businessId, takenId, hasLines, lines, note]);

  const add = useCallback(
    ({ id, name }: TileDish, portion: DishPortion) => {
      const dish = RestaurantOmniEngine.getMenu(businessId).find((known) => known.id === id);
      if (!dish?.isAvailable) return toast.error(`${name} is currently Out of Stock.`);
      setLines((there) => addLine(there, dishLine(dish, portion)));
    },
    [businessId, toast],
  );
  const step = useCallback(
    (dish: Pick<TileDish, "id">, portion: DishPortion, by: 1 | -1) =>
      setLines((there) => stepped(there, dish.id, portion, by)),
    [],
  );
  const noteLine = (line: TableOrderItem, itemNote: string) =>
    setLines((there) => there.map((one) => (one === line ? { ...one, itemNote } : one)));

  /** An order belongs to its table: whoever moves on to another one begins anew. */
  const choose = (id: string) => {
    if (id !== table?.id) {
      setLines([]);
      setNote("");
    }
    setTableId(id);
  };

  const send = () => {
    if (!table) return;
    if (!hasLines) return toast.error("Select at least 1 dish before sending KOT.");
    // It may have run out while the guests were choosing.
    const menu = RestaurantOmniEngine.getMenu(businessId);
    const gone = menu.find(({ id, isAvailable }) => !isAvailable && lines.some(({ dishId }) => dishId === id));
    if (gone) return toast.error(`${gone.name} is currently Out of Stock. Ticket se hata dein.`);
    try {
      const sent = RestaurantOmniEngine.sendKotToKitchen(businessId, table.id, [...lines], note, waiterName, "WAITER");
      setLines([]);
      setNote("");
      // On a phone the key leaves its place to a dish.
      restSpot();
      const kot = `KOT #${sent.kot.kotNumber}`;
      void hasReachedServer(businessId).then((isThere) => {
        if (isThere) void say(`${kot} sent to Kitchen for ${sent.table.label} (${waiterName})!`);
        else toast.warning(`${kot} likha hai. Internet aate hi kitchen ko milega.`);
      });
    } catch (error) {
      toast.error(sentenceOf(error, "Unable to send KOT."));
    }
  };

  return {
    table,
    lines,
    note,
    add,
    step,
    noteLine,
    setNote,
    addQuickNote: (text: string) => setNote((there) => withQuickNote(there, text)),
    choose,
    send,
  };
}
