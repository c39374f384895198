/** The fast POS at work: its draft, what is saved of it, and how it reaches paper and the customer's phone. */
import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { retailReceipt } from "../../../engines/printing/index.ts";
import { placeholderPhone } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import type { KhataAccount } from "../../../ui/khata/khataAccounts.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { useUnfinished } from "../../../ui/page/unfinished.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { usePrint } from "../../../ui/printing/usePrint.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine, type QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { chargedGst, getGstBillingConfig, gstTermsOf, startsWithGst } from "../../../utils/gstBilling.ts";
import { asBooked, whenStored } from "../asBooked.ts";
import { useCounterItems } from "../useCounterItems.ts";
import { useGstPreferences } from "../useGstPreferences.ts";
import { useKeptDraft } from "../useKeptDraft.ts";
import { type NewItem, useNewItem } from "../useNewItem.ts";
import { useReceiptShop } from "../useReceiptShop.ts";
import { sendByItself, shopBillMessage } from "../whatsAppBill.ts";
import {
  correctionOf,
  editing,
  emptyFastDraft,
  type FastDraft,
  fastBill,
  fastLines,
  fastTotals,
  nextFastDraft,
  restartedDraft,
  tapped,
  withCount,
} from "./fastBill.ts";

export function useFastBill(businessId: string, businessName: string, onInvoiceCreated?: (bill: QuickBill) => void) {
  const toast = useToast(2600, "pos");
  const items = useCounterItems(businessId);
  const [config, setConfig] = useState(() => getGstBillingConfig(businessId));
  const gst = useMemo(() => gstTermsOf(config), [config]);

  const draftKey = `fast:${businessId}`;
  const { draft, latest, change } = useKeptDraft<FastDraft>(
    draftKey,
    () => emptyFastDraft(startsWithGst(businessId)),
    (left) => ({ ...left, savedBill: asBooked(businessId, left.savedBill) }),
  );

  const editedId = draft.editedBill?.id;
  const accounts = useStore<readonly KhataAccount[]>(
    () =>
      editedId ? DukanStoreEngine.khataWithoutBill(editedId, businessId) : DukanStoreEngine.getKhataHolders(businessId),
    DUKAN_STORE_UPDATED_EVENT,
  );

  useEffect(() => DukanStoreEngine.setActiveTenant(businessId), [businessId]);
  const followGst = useCallback(() => {
    setConfig(getGstBillingConfig(businessId));
    change((now) => ({ ...now, isGstOn: startsWithGst(businessId) }));
  }, [businessId, change]);
  useGstPreferences(businessId, draftKey, followGst);

  const lines = useMemo(() => fastLines(items, draft), [items, draft]);
  useUnfinished(lines.length > 0 && !draft.savedBill);
  const totals = useMemo(() => fastTotals(lines, draft, gst), [lines, draft, gst]);

  const [touchedId, touch] = useTouched();
  const add = useCallback(
    (id: string) => {
      change((now) => tapped(now, id));
      touch(id);
    },
    [change, touch],
  );
  const remove = useCallback(
    (id: string) => {
      change((now) => (now.savedBill ? now : withCount(now, id, (count) => count - 1)));
      touch(id);
    },
    [change, touch],
  );

  const setQuantity = (id: string, quantity: number) => change((now) => withCount(now, id, () => quantity));

  // A grocer has no tables and no parcels.
  const { isRestaurant: hasTables } = useIndustry();
  const labelOf = (drawn: FastDraft) => (hasTables ? drawn.tableLabel : undefined);

  const [isStoring, setStoring] = useState(false);
  const [refusals, setRefusals] = useState(0);

  /** The bill in the books, and whether it is on disk; nothing when there is none to save or it was refused. */
  const save = async (): Promise<{ bill: QuickBill; isStored: boolean } | undefined> => {
    const now = latest.current;
    if (now.savedBill) return whenStored(businessId, now.savedBill);
    const cart = fastLines(items, now);
    if (cart.length === 0) return undefined;
    const result = fastBill(cart, now, gst);
    if ("refusal" in result) {
      toast.error(result.refusal);
      setRefusals((count) => count + 1);
      return undefined;
    }
    setRefusals(0);
    const corrected =
      now.editedBill && DukanStoreEngine.updateQuickBill(now.editedBill.id, correctionOf(result.bill), businessId);
    const rungUp = corrected ?? DukanStoreEngine.addQuickBill(result.bill, businessId);
    // The cart closes at once: a second press must not ring it up again, and a tap now is the next customer's.
    change((draftNow) => ({ ...draftNow, savedBill: rungUp, editedBill: undefined }));
    restSpot();
    setStoring(true);
    const { bill, isStored } = await whenStored(businessId, rungUp);
    change((draftNow) => (draftNow.savedBill?.id === bill.id ? { ...draftNow, savedBill: bill } : draftNow));
    setStoring(false);
    if (corrected && isStored) toast.success(`Bill ${bill.billNumber} updated & stock synced in-place!`);
    onInvoiceCreated?.(bill);
    return { bill, isStored };
  };

  const printing = usePrint();
  const receiptShop = useReceiptShop(businessId);
  const [printedBill, setPrintedBill] = useState<QuickBill>();
  const print = (bill: QuickBill) => {
    setPrintedBill(bill);
    // A corrected bill may have been taxed at another rate than today's.
    const charged = chargedGst(bill.items, gst.splitCgstSgst);
    return printing.print(
      retailReceipt(bill, {
        ...receiptShop,
        ...(hasTables && { tableLabel: latest.current.tableLabel }),
        khataBalance: DukanStoreEngine.khataBalanceOf(bill, businessId),
        gstin: config.gstin,
        ...(charged && { gst: charged }),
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
    if (!wasSaved && !saved.bill.editedAt) void sendByItself(messageOf(saved.bill), saved.bill.id);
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

  const set = useCallback((fields: Partial<FastDraft>) => change((now) => ({ ...now, ...fields })), [change]);
  const edit = useCallback(
    (bill: QuickBill) => change((now) => editing(now, bill, items, gst.slabPercent)),
    [change, items, gst],
  );
  const startNew = useCallback(() => {
    setRefusals(0);
    change(nextFastDraft);
  }, [change]);
  const restart = useCallback(() => change(restartedDraft), [change]);
  const pickAccount = useCallback(
    (account: KhataAccount | null) =>
      set({
        accountId: account?.id ?? "",
        ...(account && {
          customerName: account.name,
          customerPhone: account.phone === placeholderPhone ? "" : account.phone,
        }),
      }),
    [set],
  );

  return {
    draft,
    hasTables,
    items,
    accounts,
    lines,
    totals,
    gst,
    touchedId,
    /** The bill just rung up is still on its way to the disk. */
    isStoring,
    /** Grows with each save refused since the last bill: name or mobile of who owes is missing, and is asked for. */
    refusals,
    add,
    remove,
    setQuantity,
    set,
    edit,
    pickAccount,
    /** For the many who want no paper: no print dialog comes up that somebody has to close. */
    saveBill,
    saveAndPrint,
    printAgain: () => draft.savedBill && print(draft.savedBill),
    printedBill,
    printing,
    sendOnWhatsApp,
    isSending: whatsApp.busy,
    startNew,
    restart,
    /** Puts a new thing on the shelf, and into the bill when a customer waits for it. */
    createItem(item: NewItem, isSold: boolean) {
      const made = createItem(item);
      if (isSold) add(made.id);
      else toast.success(`${made.name} jud gaya`);
    },
  };
}

export type FastBill = ReturnType<typeof useFastBill>;

/** The tile touched last, for a moment; a device that can buzzes along. */
function useTouched(): [id: string | undefined, touch: (id: string) => void] {
  const [touchedId, setTouchedId] = useState<string>();
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  const touch = useCallback((id: string) => {
    setTouchedId(id);
    navigator.vibrate?.(12);
    clearTimeout(timer.current);
    timer.current = setTimeout(() => setTouchedId(undefined), 180);
  }, []);
  return [touchedId, touch];
}
