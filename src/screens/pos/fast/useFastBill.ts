/** The fast POS at work: its draft, what is saved of it, and how it reaches paper and the customer's phone. */
import { useCallback, useState } from "react";
import { whyNotCorrected } from "../../../engines/emi/index.ts";
import { counterReceipt } from "../../../engines/printing/index.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { usePrint } from "../../../ui/printing/usePrint.ts";
import { DukanStoreEngine, isCounterBillCounted, type QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { asBooked, whenStored } from "../asBooked.ts";
import { receiptShop } from "../receiptShop.ts";
import { type NewItem, useNewItem } from "../useNewItem.ts";
import { sendByItself, shopBillMessage } from "../whatsAppBill.ts";
import { correctionOf, type FastDraft, fastBill, fastLines, nextFastDraft } from "./fastBill.ts";
import { useFastCart } from "./useFastCart.ts";

export function useFastBill(businessId: string, businessName: string, onInvoiceCreated?: (bill: QuickBill) => void) {
  const toast = useToast(2600, "pos");
  const cart = useFastCart(businessId);
  const { draft, latest, change, items, gst, add } = cart;

  // A grocer has no tables and no parcels.
  const { isRestaurant: hasTables, profile } = useIndustry();
  const labelOf = (drawn: FastDraft) => (hasTables ? drawn.tableLabel : undefined);

  const [isStoring, setStoring] = useState(false);
  const [refusals, setRefusals] = useState(0);

  /** The bill in the books, and whether it is on disk; nothing when there is none to save or it was refused. */
  const save = async (): Promise<{ bill: QuickBill; isStored: boolean } | undefined> => {
    const now = latest.current;
    if (now.savedBill) return whenStored(businessId, now.savedBill);
    const picked = fastLines(items, now);
    if (picked.length === 0) return undefined;
    const result = fastBill(picked, now, gst);
    if ("refusal" in result) {
      toast.error(result.refusal);
      setRefusals((count) => count + 1);
      return undefined;
    }
    setRefusals(0);
    // Voided or deleted meanwhile, it counts nowhere: what is sold now is a bill of its own.
    const booked = asBooked(businessId, now.editedBill);
    const edited = booked && isCounterBillCounted(booked) ? booked : undefined;
    const refusal = edited && whyNotCorrected(businessId, edited, result.bill);
    if (refusal) {
      toast.error(refusal);
      return undefined;
    }
    const corrected = edited && DukanStoreEngine.updateQuickBill(edited.id, correctionOf(result.bill), businessId);
    const rungUp = corrected ?? DukanStoreEngine.addQuickBill(result.bill, businessId);
    // The cart closes at once: a second press must not ring it up again, and a tap now is the next customer's.
    change((draftNow) => ({ ...draftNow, savedBill: rungUp, editedBill: undefined }));
    restSpot();
    setStoring(true);
    const { bill, isStored } = await whenStored(businessId, rungUp);
    setStoring(false);
    if (corrected && isStored) toast.success(`Bill ${bill.billNumber} updated & stock synced in-place!`);
    onInvoiceCreated?.(bill);
    return { bill, isStored };
  };

  const printing = usePrint();
  const [printedBill, setPrintedBill] = useState<QuickBill>();
  const print = (bill: QuickBill) => {
    setPrintedBill(bill);
    return printing.print(
      counterReceipt(businessId, bill, {
        ...receiptShop(businessId, profile),
        ...(hasTables && { tableLabel: latest.current.tableLabel }),
        listEveryPayment: true,
      }),
    );
  };

  const saveBill = async (): Promise<QuickBill | undefined> => {
    const wasSaved = !!latest.current.savedBill;
    const saved = await save();
    if (!saved?.isStored) return undefined;
    const where = [labelOf(latest.current), latest.current.mode].filter(Boolean).join(" · ");
    toast.success(`Bill ${saved.bill.billNumber} saved (${where})`);
    if (!wasSaved && !saved.bill.editedAt) void sendByItself(saved.bill, () => messageOf(saved.bill));
    return saved.bill;
  };
  const saveAndPrint = async () => {
    const bill = await saveBill();
    // Paper in the customer's hand says that the bill exists. Printing it all the same takes a press of its own.
    if (bill) await print(bill);
  };

  const whatsApp = useWhatsApp();
  const sendOnWhatsApp = async () => {
    const wasSaved = !!latest.current.savedBill;
    const saved = await save();
    // Like the slip: it goes out by itself only when the bill is stored.
    if (!saved || !(saved.isStored || wasSaved)) return;
    const { bill } = saved;
    await whatsApp.send({
      ...messageOf(bill),
      texts: {
        sent: `WhatsApp bill sent automatically for ${bill.billNumber}!`,
        link: `WhatsApp khul gaya: ${bill.billNumber} wahan se bhejein.`,
      },
    });
  };
  const messageOf = (bill: QuickBill) =>
    shopBillMessage(businessId, bill, {
      shopName: businessName,
      tableLabel: labelOf(latest.current),
      unnamed: "Valued Customer",
      unitOf: (id) => items.find((item) => item.id === id)?.unit ?? "",
      itemText: (name, quantity, unit) => `${name} × ${quantity}${/^(?:pc|)$/i.test(unit) ? "" : ` ${unit}`}`,
      showsOrder: true,
    });

  const createItem = useNewItem(businessId);

  const startNew = useCallback(() => {
    setRefusals(0);
    change(nextFastDraft);
  }, [change]);
  return {
    ...cart,
    hasTables,
    /** The bill just rung up is still on its way to the disk. */
    isStoring,
    /** Grows with each save refused since the last bill: name or mobile of who owes is missing, and is asked for. */
    refusals,
    /** For the many who want no paper: no print dialog comes up that somebody has to close. */
    saveBill,
    saveAndPrint,
    printAgain: () => draft.savedBill && print(draft.savedBill),
    printedBill,
    printing,
    sendOnWhatsApp,
    isSending: whatsApp.busy,
    startNew,
    /** Puts a new thing on the shelf, and into the bill when a customer waits for it. */
    createItem(item: NewItem, isSold: boolean) {
      const made = createItem(item);
      if (isSold) add(made.id);
      else toast.success(`${made.name} jud gaya`);
    },
  };
}

export type FastBill = ReturnType<typeof useFastBill>;
