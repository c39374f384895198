/** The open table's order: what taps do to it. The books hold it at every moment, so nothing is lost by switching. */
import { useMemo } from "react";
import { formatInr } from "../../shared/money.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { hasReachedServer } from "../../ui/page/serverLink.ts";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import { orderLinesOf } from "../../ui/tables/slotFigures.ts";
import { getActiveSession } from "../../utils/counterStaffEngine/session.ts";
import {
  type RestaurantKot,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
} from "../../utils/restaurantOmniEngine/index.ts";
import { printOwnTicket } from "./kotPrinting.ts";
import { useOpenTable } from "./useOpenTable.ts";
import { useOrderLines } from "./useOrderLines.ts";

export function useTableOrder(businessId: string, askedTableId: string | undefined) {
  const toast = useToast(3500, "pos");
  const sayWhenSaved = useSavedToast(3500, "pos");
  const table = useOpenTable(businessId, askedTableId);
  const { slot, slotNow } = table;
  const lines = useMemo(() => (slot ? orderLinesOf(slot) : []), [slot]);
  const changes = useOrderLines(businessId, slotNow);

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
        true,
      );
      void sayThatSent(kot);
    } catch (error) {
      toast.error(sentenceOf(error, "Failed to send KOT."));
    }
  };

  const sayThatSent = async (kot: RestaurantKot) => {
    const onPrinter = await printOwnTicket(businessId, kot);
    // The printing has told the cashier what to do.
    if (onPrinter === "MISSED") return;
    if (onPrinter === "PRINTED" || (await hasReachedServer(businessId)))
      void sayWhenSaved(`KOT #${kot.kotNumber} sent to Kitchen for ${kot.tableLabel}!`);
    else toast.warning(`KOT #${kot.kotNumber} likha hai, par internet nahi hai. Kitchen ke liye print karein.`);
  };

  const sendUnsent = ({ id }: RestaurantTableSlot): boolean => {
    const kot = RestaurantOmniEngine.sendUnsentToKitchen(businessId, id);
    if (kot) void sayThatSent(kot);
    return !!kot;
  };

  return { ...table, ...changes, lines, hold, sendKot };
}

export type TableOrder = ReturnType<typeof useTableOrder>;
