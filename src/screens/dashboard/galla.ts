/** The cash drawer of either kind of shop, as the dashboard shows and changes it. */
import { counterSummary } from "../../engines/account/money.ts";
import type { CashInEntry } from "../../ui/shop/GallaCashInHistory.tsx";
import { currentActor } from "../../utils/actor.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";

interface Galla {
  events: string;
  balance(): number;
  /** Cash of staff's bills that the owner has still to approve: it lies in the drawer, too. */
  waiting(): number;
  add(amount: number, reason: string): void;
  /** Cash put in by hand, newest first. */
  entries(): readonly CashInEntry[];
  remove(entryId: string): void;
  /** Refuses a wrong PIN with a sentence. */
  clear(pin: string): { clearedAmount: number };
}

export const gallaOf = (businessId: string, isRestaurant: boolean): Galla =>
  isRestaurant
    ? {
        events: RESTAURANT_OMNI_UPDATED_EVENT,
        balance: () => RestaurantOmniEngine.getCarriedGallaBalance(businessId).carriedGallaCash,
        waiting: () => RestaurantOmniEngine.getCarriedGallaBalance(businessId).pendingApprovalCash,
        add: (amount, reason) =>
          RestaurantOmniEngine.addGallaMoneyIn(businessId, { amount, reason, addedBy: currentActor().label }),
        entries: () => RestaurantOmniEngine.getState(businessId).gallaMoneyInEntries,
        remove: (entryId) => RestaurantOmniEngine.deleteGallaMoneyIn(businessId, entryId),
        clear: (pin) => RestaurantOmniEngine.clearGallaWithPin(businessId, pin),
      }
    : {
        events: DUKAN_STORE_UPDATED_EVENT,
        balance: () => counterSummary(businessId).netCashBalance,
        waiting: () => 0,
        add: (amount, reason) => DukanStoreEngine.addGallaMoneyIn(amount, reason, currentActor().label, businessId),
        entries: () => DukanStoreEngine.getState(businessId).moneyInEntries,
        remove: (entryId) => DukanStoreEngine.deleteGallaMoneyIn(entryId, businessId),
        clear: (pin) => DukanStoreEngine.clearGallaWithPin(businessId, pin),
      };
