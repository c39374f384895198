import type { ReactNode } from "react";
import { counterSummary } from "../../../engines/account/money.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import type { OpenView } from "../../../ui/page/view.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { FirstSteps, useIsOlderShop } from "../FirstSteps.tsx";
import { type Layer, openQuickBill } from "../layers.ts";

interface FirstDayProps {
  businessId: string;
  /** Opening a shop is its owner's work. */
  isOwner: boolean;
  openView: OpenView;
  onOpen(layer: Layer): void;
  /** The day's figures, shown as soon as one of them is more than zero. */
  children: ReactNode;
}

export function FirstDay({ businessId, isOwner, openView, onOpen, children }: FirstDayProps) {
  const { profile } = useIndustry();
  const shop = useStore(() => {
    const { bills, recycleBin, expenses, moneyInEntries, customers } = DukanStoreEngine.getState(businessId);
    const hasBilled = bills.length + recycleBin.length > 0;
    return {
      hasBilled,
      hasCash: moneyInEntries.length > 0,
      hasFigures:
        moneyInEntries.length + expenses.length + customers.length > 0 || (!hasBilled && hasMoney(businessId)),
      hasItems: DukanStoreEngine.getStockItemsForIndustry(profile, businessId).length > 0,
    };
  }, DUKAN_STORE_UPDATED_EVENT);
  const isOlder = useIsOlderShop();
  if (shop.hasBilled || !isOwner) return children;
  return (
    <>
      <FirstSteps
        olderBills={isOlder && "Purane bills purane device par hain."}
        steps={[
          ...(isOlder
            ? [
                {
                  label: "Purane bills laayein",
                  hint: "Backup ki file se",
                  isDone: false,
                  onClick: () => openView("backup-data"),
                },
              ]
            : []),
          {
            label: "Galla mein cash likhein",
            hint: "Subah ke khulle paise",
            isDone: shop.hasCash,
            onClick: () => onOpen({ is: "galla" }),
          },
          {
            label: "Saman jodein",
            hint: "Naam aur price kaafi hai",
            isDone: shop.hasItems,
            onClick: () => openView("sales-pos", { tab: "fast-touch" }),
          },
          { label: "Pehla bill banayein", hint: "Cash, UPI ya udhaar", isDone: false, onClick: openQuickBill },
        ]}
      />
      {shop.hasFigures && children}
    </>
  );
}

/** An order of the online store, for one, brings money without any bill. */
function hasMoney(businessId: string): boolean {
  const { netCashBalance, netUpiBalance } = counterSummary(businessId);
  return netCashBalance !== 0 || netUpiBalance !== 0;
}
