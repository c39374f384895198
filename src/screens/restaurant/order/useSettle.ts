/** Taking the money for a table: once, into the right khata, then paper and message. */

import { useRef, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { isPlaceholderPhone, isWhatsAppNumber } from "../../../shared/phones.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { sendOverWhatsApp, useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import type { KhataAccount } from "../../../ui/khata/khataAccounts.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { orderLinesOf } from "../../../ui/tables/slotFigures.ts";
import { type Adjustments, type Paying, paymentOf, roundOffError, tableBill } from "../../../ui/tables/tableBill.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import {
  linesAfterPrint,
  type OnlinePlatform,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { guestOf } from "../currentTable.ts";
import type { TableOrder } from "../useTableOrder.ts";
import { settledBillMessage } from "../whatsAppBill.ts";
import { printSettledBill } from "./printSettledBill.ts";
import { useKhataHolders } from "./useKhataHolders.ts";
import type { TableDesk } from "./useTableDesk.ts";

export function useSettle(businessId: string, order: TableOrder, desk: TableDesk) {
  const toast = useToast(3500, "pos");
  const whatsApp = useWhatsApp();
  const accounts = useKhataHolders(businessId);
  const [paying, setPaying] = useState<Paying>(() => ({
    mode: "UPI",
    cash: "0",
    upi: "0",
    accountId: "",
    ...(order.slot ? guestOf(order.slot) : { customerName: "", customerPhone: "" }),
  }));
  const [sendsBill, setSendsBill] = useState(true);
  const [sendsKot, setSendsKot] = useState(true);
  /** Whose order it is, at the place for delivery platforms. */
  const [online, setOnline] = useState<{ platform?: OnlinePlatform; orderId: string }>({ orderId: "" });
  const [settled, setSettled] = useState<RestaurantBill>();
  const [isStoring, setStoring] = useState(false);
  const [refusal, setRefusal] = useState<string>();
  const isTaken = useRef(false);

  const set = (fields: Partial<Paying>) => {
    setRefusal(undefined);
    setPaying((now) => ({ ...now, ...fields }));
  };
  const adjust = (fields: Partial<Adjustments>) => {
    setRefusal(undefined);
    desk.open.adjust(fields);
  };
  const { total } = desk.open.bill;
  const { parts } = paymentOf(total, paying);

  /** Only a tap chooses an account; its name and mobile go with the choice when it is taken back. */
  const pickAccount = (account: KhataAccount | null) =>
    set({
      accountId: account?.id ?? "",
      customerName: account?.name ?? "",
      customerPhone: account && !isPlaceholderPhone(account.phone) ? account.phone : "",
    });

  const settle = async () => {
    const slot = order.slotNow();
    if (!slot || isTaken.current) return;
    const { adjustments, gst } = desk.open;
    // Counted anew: a waiter's dish may have come between the last drawing and this tap.
    const bill = tableBill(orderLinesOf(slot), adjustments, gst);
    const payment = paymentOf(bill.total, paying);
    const unpayable = roundOffError(adjustments) ?? payment.refusal;
    if (unpayable) {
      setRefusal(unpayable);
      return;
    }
    const isOnline = slot.orderType === "ZOMATO_SWIGGY";
    if (isOnline && !online.platform) {
      setRefusal("Zomato ya Swiggy chunein.");
      return;
    }
    const { cash, upi, card, udhaar } = payment.parts;
    const account = accounts.find(({ id }) => udhaar > 0 && id === paying.accountId);
    const customerName = paying.customerName.trim() || account?.name || "Walk-in Guest";
    const customerPhone = paying.customerPhone.trim() || account?.phone;
    let paid: RestaurantBill;
    try {
      paid = RestaurantOmniEngine.settleTableBill(businessId, slot.id, paying.mode, {
        pendingDraftItems: [...linesAfterPrint(slot), ...(slot.heldDraftItems ?? [])],
        leavesUnsent: !sendsKot,
        ...(isOnline && {
          platform: online.platform,
          externalOrderId: online.orderId,
          onlinePaymentStatus: paying.mode === "CASH" ? "COD" : "ONLINE_PAID",
        }),
        ...(account && { khataCustomerId: account.id }),
        customerName,
        ...(customerPhone && { customerPhone }),
        discountAmount: bill.discountAmount,
        discountType: adjustments.discountType,
        discountValue: bill.discountValue,
        roundOffAdjustment: bill.roundOff,
        ...(adjustments.offerLabel.trim() && { offerLabel: adjustments.offerLabel.trim() }),
        gstEnabled: gst.isOn,
        gstSlabPercent: gst.slabPercent,
        gstAmount: bill.gstTotal,
        ...(gst.isInPrice && { isTaxInPrice: true }),
        cgstAmount: bill.cgstAmount,
        sgstAmount: bill.sgstAmount,
        cashPaid: cash,
        upiPaid: upi,
        cardPaid: card,
        udhaarAmount: udhaar,
      });
    } catch (error) {
      setRefusal(sentenceOf(error, "Settlement failed."));
      return;
    }
    isTaken.current = true;
    restSpot();
    setSettled(paid);
    setStoring(true);
    const { saved } = await whenSaved();
    setStoring(false);
    if (!saved) {
      toast.warning(`${paid.billNumber} abhi is device par save nahi hua. Is window ko band na karein.`);
      return;
    }
    toast.success(`${paid.billNumber} Settled (${formatInr(paid.grossTotal)}) — Table Auto-Released to Vacant!`);
    // Neither a printer without paper nor a lost network undoes a paid bill.
    const slip = desk.receipts.receiptOf(paid);
    void printSettledBill(slip);
    if (sendsBill && isWhatsAppNumber(paid.customerPhone)) {
      const { fallbackText: _, ...message } = settledBillMessage(businessId, paid, slip);
      void sendOverWhatsApp(message, () => false);
    }
  };

  const sendAgain = async () => {
    if (!settled) return;
    if (!isWhatsAppNumber(settled.customerPhone)) {
      toast.error("Enter customer mobile number first to send WhatsApp bill.");
      return;
    }
    const texts = {
      sent: "Branded WhatsApp bill sent via Shop WhatsApp QR!",
      link: "WhatsApp khula hai, Send dabayein.",
    };
    await whatsApp.send({ ...settledBillMessage(businessId, settled, desk.receipts.receiptOf(settled)), texts });
  };

  return {
    accounts,
    paying,
    set,
    adjust,
    pickAccount,
    due: parts.udhaar,
    refusal,
    settle,
    settled,
    isStoring,
    sendsBill,
    setSendsBill,
    sendsKot,
    setSendsKot,
    online,
    setOnline: (fields: Partial<typeof online>) => {
      setRefusal(undefined);
      setOnline((now) => ({ ...now, ...fields }));
    },
    sendAgain,
    isSending: whatsApp.busy,
  };
}

export type Settling = ReturnType<typeof useSettle>;
