/** The open table's order: what taps do to it. The books hold it at every moment, so nothing is lost by switching. */
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { getThermalPrinterPrefs } from "../../engines/printing/index.ts";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { dishLine, joined, otherPortion } from "../../ui/bills/orderLines.ts";
import type { TileDish } from "../../ui/dishes/DishTile.tsx";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { hasReachedServer } from "../../ui/page/serverLink.ts";
import { useUnfinished } from "../../ui/page/unfinished.ts";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import { orderLinesOf } from "../../ui/tables/slotFigures.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import {
  addLine,
  type DishPortion,
  isSameLine,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  type TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";
import { findTable, guestOf, leaveTable, rememberTable, tableToOpen } from "./currentTable.ts";
import { printOwnTicket } from "./kotPrinting.ts";

export interface LineChange {
  unitPrice?: string;
  itemNote?: string;
}

/** A running line that is to become less, and waits for the reason. */
export interface Lowered {
  was: TableOrderItem;
  is: TableOrderItem;
}

export function useTableOrder(businessId: string, askedTableId: string | undefined) {
  const toast = useToast(3500, "pos");
  const sayWhenSaved = useSavedToast(3500, "pos");
  const slots = useStore(() => RestaurantOmniEngine.getTables(businessId), RESTAURANT_OMNI_UPDATED_EVENT);

  const [tableId, setTableId] = useState(() => tableToOpen(businessId, askedTableId));
  const openId = useRef(tableId);
  const slot = findTable(slots, tableId);
  const lines = useMemo(() => (slot ? orderLinesOf(slot) : []), [slot]);
  useUnfinished((slot?.heldDraftItems?.length ?? 0) > 0);

  /** As it is at this moment: two quick taps must not both start from the order that was drawn last. */
  const slotNow = useCallback(
    () => findTable(RestaurantOmniEngine.getTables(businessId), openId.current),
    [businessId],
  );

  useEffect(
    () => () => {
      const left = slotNow();
      if (left?.heldDraftItems?.length) leaveTable(businessId, left.id);
    },
    [businessId, slotNow],
  );

  const open = useCallback(
    (nextId: string) => {
      const left = slotNow();
      if (left && left.id !== nextId) leaveTable(businessId, left.id);
      openId.current = nextId;
      rememberTable(businessId, nextId);
      setTableId(nextId);
    },
    [businessId, slotNow],
  );

  const changeDraft = useCallback(
    (change: (draft: TableOrderItem[]) => TableOrderItem[]) => {
      const now = slotNow();
      if (!now) return;
      const draftItems = change(now.heldDraftItems ?? []).filter((line) => line.qty > 0);
      RestaurantOmniEngine.saveTableHeldOrder(businessId, now.id, {
        draftItems,
        // The first dish ends a booking; its guest stays the guest.
        ...(now.status === "BOOKED" && guestOf(now)),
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

  const hold = (total: number) => {
    const now = slotNow();
    if (!now) return;
    const order = orderLinesOf(now);
    if (order.length === 0) {
      toast.error("Pehle table par kam se kam 1 dish add karein hold karne ke liye.");
      return;
    }
    RestaurantOmniEngine.saveTableHeldOrder(businessId, now.id, {
      draftItems: now.heldDraftItems ?? [],
      explicitHold: true,
    });
    const pieces = order.reduce((sum, { qty }) => sum + qty, 0);
    const text = `HOLD / RUNNING saved for ${now.label} (${pieces} items · ${formatInr(total)}). Switch tables freely!`;
    void sayWhenSaved(text);
  };

  const sendKot = () => {
    const now = slotNow();
    if (!now) return;
    const picked = now.heldDraftItems ?? [];
    // Also what stands on a printed bill only: whoever presses this key wants it cooked.
    const isAnySent = sendUnsent(now);
    if (picked.length === 0) {
      if (isAnySent) return;
      toast.error("Pehle kam se kam 1 dish select karein.");
      return;
    }
    const { staffRoleKind, staffName } = getActiveSession();
    const isWaiter = staffRoleKind === "WAITER";
    const waiterName = now.assignedWaiter?.trim() || (isWaiter ? staffName : undefined);
    try {
      const { kot } = RestaurantOmniEngine.sendKotToKitchen(
        businessId,
        now.id,
        picked,
        now.draftNote,
        waiterName,
        isWaiter ? "WAITER" : "ADMIN",
      );
      sayThatSent(kot);
    } catch (error) {
      toast.error(sentenceOf(error, "Failed to send KOT."));
    }
  };

  const sayThatSent = (kot: RestaurantKot) => {
    printOwnTicket(businessId, kot);
    const isPrinted = getThermalPrinterPrefs().autoPrintKot;
    void (isPrinted ? Promise.resolve(true) : hasReachedServer(businessId)).then((isThere) => {
      if (isThere) void sayWhenSaved(`KOT #${kot.kotNumber} sent to Kitchen for ${kot.tableLabel}!`);
      else toast.warning(`KOT #${kot.kotNumber} likha hai, par internet nahi hai. Kitchen ke liye print karein.`);
    });
  };

  const sendUnsent = ({ id }: RestaurantTableSlot): boolean => {
    const kot = RestaurantOmniEngine.sendUnsentToKitchen(businessId, id);
    if (kot) sayThatSent(kot);
    return !!kot;
  };

  return {
    slots,
    slot,
    lines,
    open,
    add,
    draft,
    running,
    lowered,
    lower,
    keepLine: () => setLowered(undefined),
    hold,
    sendKot,
    slotNow,
  };
}

export type TableOrder = ReturnType<typeof useTableOrder>;
