import type { ReactNode } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { OpenView } from "../../../ui/page/view.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { FirstSteps, useIsOlderShop } from "../FirstSteps.tsx";
import type { Layer } from "../layers.ts";

interface FirstEveningProps {
  businessId: string;
  /** Opening a shop is its owner's work. */
  isOwner: boolean;
  openView: OpenView;
  onOpen(layer: Layer): void;
  /** The day's figures, shown as soon as one of them is more than zero. */
  children: ReactNode;
}

export function FirstEvening({ businessId, isOwner, openView, onOpen, children }: FirstEveningProps) {
  const shop = useStore(() => {
    const { bills, kitchenExpenses, gallaMoneyInEntries, khataCustomers, menu, deviceSync } =
      RestaurantOmniEngine.getState(businessId);
    return {
      hasBilled: bills.length > 0,
      hasHeard: !!deviceSync?.hasHeard,
      hasCash: gallaMoneyInEntries.length > 0,
      hasFigures:
        gallaMoneyInEntries.length + kitchenExpenses.length + khataCustomers.length > 0 ||
        (bills.length === 0 && hasMoney(businessId)),
      hasMenu: menu.length > 0,
    };
  }, RESTAURANT_OMNI_UPDATED_EVENT);
  const isOlder = useIsOlderShop();
  if (shop.hasBilled || !isOwner) return children;
  return (
    <>
      <FirstSteps
        olderBills={isOlder && !shop.hasHeard && "Purane bills hon to internet aate hi yahan dikhenge."}
        steps={[
          {
            label: "Menu likhein",
            hint: "Ek-ek karke, ya menu card se",
            isDone: shop.hasMenu,
            onClick: () => openView("restaurant-menu"),
          },
          {
            label: "Galla mein cash likhein",
            hint: "Shaam ke khulle paise",
            isDone: shop.hasCash,
            onClick: () => onOpen({ is: "galla" }),
          },
          {
            label: "Pehla order lein",
            hint: "Table chunein, dish par tap karein",
            isDone: false,
            onClick: () => openView("sales-pos"),
          },
        ]}
      />
      {shop.hasFigures && children}
    </>
  );
}

/** A party's advance, for one, brings money without any bill. */
const hasMoney = (businessId: string): boolean =>
  RestaurantOmniEngine.getCarriedGallaBalance(businessId).carriedGallaCash !== 0;
