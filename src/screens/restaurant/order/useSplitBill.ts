import { useRef, useState } from "react";
import { mayOwe } from "../../../shared/bill.ts";
import { formatInr } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { orderLinesOf } from "../../../ui/tables/slotFigures.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import {
  linesAfterPrint,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { nextTag, type Shares, sharedLines, shareTotal } from "../splitBill.ts";
import type { TableOrder } from "../useTableOrder.ts";
import { printSettledBill } from "./printSettledBill.ts";
import { useKhataHolders } from "./useKhataHolders.ts";
import type { TableDesk } from "./useTableDesk.ts";

const noGuest = { mode: "CASH", customerName: "", customerPhone: "", accountId: "" } as const;
interface Guest {
  mode: "CASH" | "UPI" | "CARD" | "UDHAAR";
  customerName: string;
  customerPhone: string;
  accountId: string;
}

export type SplitBill = ReturnType<typeof useSplitBill>;

/** Whose turn it is to pay, for which plates, and the bill that this makes. */
export function useSplitBill(businessId: string, order: TableOrder, desk: TableDesk) {
  const sayWhenSaved = useSavedToast(3500, "pos");
  const accounts = useKhataHolders(businessId);
  const [tag, setTag] = useState("A");
  const [shares, setShares] = useState<Shares>({});
  const [guest, setGuest] = useState<Guest>(noGuest);
  const [sendsKot, setSendsKot] = useState(true);
  const [lastBill, setLastBill] = useState<RestaurantBill>();
  const [refusal, setRefusal] = useState<string>();
  const isSettling = useRef(false);
  const set = (fields: Partial<Guest>) => setGuest((now) => ({ ...now, ...fields }));

  const { gst } = desk.open;
  const guestTag = tag.trim() || "Split";

  const settle = async () => {
    const now = order.slotNow();
    if (!now || isSettling.current) return;
    const taken = sharedLines(orderLinesOf(now), shares);
    if (taken.length === 0) return setRefusal("Guest ke liye kam se kam 1 item select karein.");
    const account = guest.mode === "UDHAAR" ? accounts.find(({ id }) => id === guest.accountId) : undefined;
    const name = guest.customerName.trim() || account?.name;
    const phone = guest.customerPhone.trim() || account?.phone;
    if (guest.mode === "UDHAAR" && !mayOwe.atCounter({ accountId: account?.id, name, phone })) {
      return setRefusal("Udhaari ke liye Regular Khata select karein ya Customer Name + 10-digit Mobile bharein.");
    }
    setRefusal(undefined);
    isSettling.current = true;
    try {
      const { bill, remainingItemsCount } = RestaurantOmniEngine.settleTableSplitBill(
        businessId,
        now.id,
        taken,
        guest.mode,
        {
          pendingDraftItems: [...linesAfterPrint(now), ...(now.heldDraftItems ?? [])],
          leavesUnsent: !sendsKot,
          splitSuffix: guestTag,
          ...(account && { khataCustomerId: account.id }),
          customerName: name ?? "Walk-in Guest",
          ...(phone && { customerPhone: phone }),
          gstEnabled: gst.isOn,
          gstSlabPercent: gst.slabPercent,
          ...(gst.isInPrice && { isTaxInPrice: true }),
          ...shareTotal(taken, gst).tax,
        },
      );
      restSpot();
      setLastBill(bill);
      setGuest({ ...noGuest, mode: guest.mode });
      setShares({});
      setTag(nextTag);
      const settled = `${bill.billNumber} (${bill.tableLabel}) settled`;
      void sayWhenSaved(
        remainingItemsCount === 0
          ? `${settled} — Table poore tarah Vacant ho gaya!`
          : `${settled} ${formatInr(bill.grossTotal)}! Ab agle customer ka split bill bana sakte hain.`,
      );
      const { saved } = await whenSaved();
      if (saved) void printSettledBill(desk.receipts.receiptOf(bill));
    } catch (error) {
      setRefusal(sentenceOf(error, "Split bill failed."));
    } finally {
      isSettling.current = false;
    }
  };

  return {
    accounts,
    tag,
    setTag,
    guestTag,
    shares,
    setShares,
    guest,
    set,
    sendsKot,
    setSendsKot,
    lastBill,
    refusal,
    settle,
    total: shareTotal(sharedLines(order.lines, shares), gst).total,
  };
}
