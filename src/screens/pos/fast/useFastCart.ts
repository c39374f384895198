import { useCallback, useEffect, useMemo, useRef, useState } from "react";
import { placeholderPhone } from "../../../shared/phones.ts";
import type { KhataAccount } from "../../../ui/khata/khataAccounts.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useUnfinished } from "../../../ui/page/unfinished.ts";
import { typedUnit } from "../../../ui/shop/typedUnit.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine, type QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig, gstTermsOf, startsWithGst } from "../../../utils/gstBilling.ts";
import { asBooked, useFinishedBill } from "../asBooked.ts";
import { useCounterItems } from "../useCounterItems.ts";
import { useGstPreferences } from "../useGstPreferences.ts";
import { useKeptDraft } from "../useKeptDraft.ts";
import {
  editing,
  emptyFastDraft,
  type FastDraft,
  fastLines,
  fastTotals,
  nextFastDraft,
  openDraft,
  restartedDraft,
  tapped,
  withCount,
} from "./fastBill.ts";

/** The half-built bill: what lies in the cart, for whom, and what it comes to. */
export function useFastCart(businessId: string) {
  const items = useCounterItems(businessId);
  const [config, setConfig] = useState(() => getGstBillingConfig(businessId));
  const gst = useMemo(() => gstTermsOf(config), [config]);

  const draftKey = `fast:${businessId}`;
  const { draft, latest, change } = useKeptDraft<FastDraft>(
    draftKey,
    () => emptyFastDraft(startsWithGst(businessId)),
    (left) => ({ ...left, savedBill: asBooked(businessId, left.savedBill) }),
  );

  useFinishedBill(businessId, draft.savedBill, (savedBill) =>
    change((now) => (savedBill ? { ...now, savedBill } : nextFastDraft(now))),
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
    const isOn = startsWithGst(businessId);
    change((now) => ({ ...now, isGstOn: isOn, startsWithGst: isOn }));
  }, [businessId, change]);
  useGstPreferences(businessId, draftKey, followGst);

  const open = useMemo(() => openDraft(draft), [draft]);
  const lines = useMemo(() => fastLines(items, open), [items, open]);
  useUnfinished(lines.length > 0);
  const totals = useMemo(() => fastTotals(lines, open, gst), [lines, open, gst]);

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

  const setQuantity = useCallback(
    (id: string, quantity: number) => change((now) => withCount(now, id, () => quantity)),
    [change],
  );

  const set = useCallback((fields: Partial<FastDraft>) => change((now) => ({ ...now, ...fields })), [change]);
  const edit = useCallback(
    (bill: QuickBill) => change((now) => editing(now, bill, items, gst.slabPercent)),
    [change, items, gst],
  );
  const hasOpenCart = useCallback(() => Object.keys(openDraft(latest.current).counts).length > 0, [latest]);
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
    latest,
    change,
    items,
    accounts,
    gst,
    /** What the next tap on a tile adds to, with its lines and totals. */
    open,
    lines,
    typedUnit: (unit: string) => typedUnit(businessId, unit),
    hasOpenCart,
    totals,
    touchedId,
    add,
    remove,
    setQuantity,
    set,
    edit,
    restart,
    pickAccount,
  };
}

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
