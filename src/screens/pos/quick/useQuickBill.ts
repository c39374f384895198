/** The dialog's draft and what the cashier can do with it. */
import { useCallback, useMemo, useRef, useState } from "react";
import { nowMs } from "../../../shared/clock.ts";
import { placeholderPhone } from "../../../shared/phones.ts";
import type { KhataAccount } from "../../../ui/khata/khataAccounts.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useUnfinished } from "../../../ui/page/unfinished.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { typedUnit } from "../../../ui/shop/typedUnit.ts";
import { areBooksOpen, whenBooksOpen } from "../../../utils/documents/index.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine, type QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig, gstTermsOf, quickBillStartsWithGst } from "../../../utils/gstBilling.ts";
import { useFinishedBill, whenStored } from "../asBooked.ts";
import { counterItems } from "../items.ts";
import { withQuantity } from "../lines.ts";
import { useCounterItems } from "../useCounterItems.ts";
import { useGstPreferences } from "../useGstPreferences.ts";
import { useKeptDraft } from "../useKeptDraft.ts";
import { type NewItem, useNewItem } from "../useNewItem.ts";
import { quickBillMessage, sendByItself } from "../whatsAppBill.ts";
import {
  billOf,
  customItem,
  emptyDraft,
  nextDraft,
  type QuickDraft,
  quickItems,
  withMode,
  withOneMore,
} from "./quickBill.ts";

const gstOf = (businessId: string) => ({
  isGstBill: quickBillStartsWithGst(businessId),
  isTaxInPrice: gstTermsOf(getGstBillingConfig(businessId)).isInPrice,
});

export function useQuickBill(businessId: string, onBillCreated?: (bill: QuickBill) => void) {
  const { activeIndustry } = useIndustry();
  const draftKey = `quick:${businessId}:${activeIndustry}`;
  const {
    draft,
    latest,
    change: changeDraft,
  } = useKeptDraft<QuickDraft>(
    draftKey,
    () => emptyDraft(gstOf(businessId)),
    // Whoever comes back after a finished bill has the next customer.
    (left) => (left.bill ? nextDraft(left) : left),
  );
  useUnfinished(draft.lines.length > 0 && !draft.bill);
  const [refusal, setRefusal] = useState("");
  const [isSaving, setSaving] = useState(false);
  /** Comes true with the bills of years: a new one needs its number, its khata and its stock from them. */
  const books = useRef<Promise<void>>(undefined);
  const [isWaiting, setWaiting] = useState(false);

  const change = useCallback(
    (next: (draft: QuickDraft) => QuickDraft) => {
      changeDraft(next);
      setRefusal("");
    },
    [changeDraft],
  );

  const followGst = useCallback(() => change((now) => ({ ...now, ...gstOf(businessId) })), [businessId, change]);
  useGstPreferences(businessId, draftKey, followGst);

  useFinishedBill(businessId, draft.bill, (bill) => change((now) => (bill ? { ...now, bill } : nextDraft(now))));

  const items = useCounterItems(businessId);
  const offered = useMemo(() => quickItems(items), [items]);
  const accounts = useStore(() => DukanStoreEngine.getKhataHolders(businessId), DUKAN_STORE_UPDATED_EVENT);

  const addItem = useCallback(
    (id: string) => {
      const item = offered.find((offer) => offer.id === id);
      if (!item) return;
      const add = () => change((now) => ({ ...now, lines: withOneMore(now.lines, item) }));
      if (!books.current) return add();
      // Scanned while this bill waits for the books: it is the next customer's.
      void books.current.then(() => {
        if (latest.current.bill) change(nextDraft);
        add();
      });
    },
    [offered, change, latest],
  );

  const addCustomItem = () => {
    const { defaultSlabPercent: usualRate } = getGstBillingConfig(businessId);
    const item = customItem(latest.current, `custom_${nowMs()}`, usualRate || undefined);
    if (!item) return false;
    change((now) => ({ ...now, lines: withOneMore(now.lines, item), customName: "", customPrice: "" }));
    return true;
  };

  const putOnShelf = useNewItem(businessId);
  const createItem = async (typed: NewItem) => {
    if (!areBooksOpen()) await whenBooksOpen();
    const [item] = quickItems(counterItems([putOnShelf(typed)]));
    if (item) change((now) => ({ ...now, lines: withOneMore(now.lines, item) }));
  };

  const generate = async () => {
    if (books.current || latest.current.bill || latest.current.lines.length === 0) return;
    const refused = billOf(latest.current);
    if ("refusal" in refused) return setRefusal(refused.refusal);
    if (!areBooksOpen()) {
      setWaiting(true);
      books.current = whenBooksOpen();
      await books.current;
      books.current = undefined;
      setWaiting(false);
    }
    const result = billOf(latest.current);
    if ("refusal" in result) return setRefusal(result.refusal);
    const rungUp = DukanStoreEngine.addQuickBill(result.bill, businessId);
    // Noted at once, so that a second tap can't ring it up again; shown when it is known how the saving went.
    setSaving(true);
    change((draftNow) => ({ ...draftNow, bill: rungUp }));
    const { bill, isStored } = await whenStored(businessId, rungUp);
    if (isStored) void sendByItself(bill, () => quickBillMessage(businessId, bill));
    setSaving(false);
    onBillCreated?.(bill);
  };

  return {
    draft,
    offered,
    accounts,
    refusal,
    isSaving: isSaving || isWaiting,
    /** To be saved as soon as the books are open. */
    isWaiting,
    typedUnit: (unit?: string) => typedUnit(businessId, unit),
    addItem,
    addCustomItem,
    createItem,
    generate,
    set: (fields: Partial<QuickDraft>) => change((now) => ({ ...now, ...fields })),
    setQuantity: (id: string, next: (quantity: number) => number) =>
      change((now) => ({ ...now, lines: withQuantity(now.lines, id, next) })),
    setMode: (mode: QuickDraft["mode"]) => change((now) => withMode(now, mode)),
    pickAccount: (account: KhataAccount | null) =>
      change((now) => ({
        ...now,
        accountId: account?.id ?? "",
        accountSearch: "",
        ...(account && {
          customerName: account.name,
          customerPhone: account.phone === placeholderPhone ? "" : account.phone,
        }),
      })),
    startNext: () => change(nextDraft),
  };
}
