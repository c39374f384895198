/** An outlet's kitchen as every display of the device shows it, and the one way to change it. */
import { useCallback, useEffect, useRef, useState } from "react";
import {
  isBehindOrders,
  type KitchenActor,
  restaurantKitchenEngine as kitchen,
  kitchenAndSave,
  listTicketsAtWork,
  PARTNER_KITCHEN_EVENT,
} from "../../../engines/partnerKitchen/index.ts";
import { PARTNER_ORDERS_EVENT } from "../../../engines/partnerOrders/index.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { refusalIn } from "../../../ui/kit/hooks/useSaving.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";

/** Answers whether the step was taken; why not stands in `error`. */
export type TakeStep = (step: () => unknown) => Promise<boolean>;

export function useKitchen(businessId: string, restaurantId: string, actor: KitchenActor) {
  const [error, setError] = useState("");
  const cook = useRef(actor);
  useEffect(() => {
    cook.current = actor;
  });

  const take: TakeStep = useCallback(
    async (step) => {
      try {
        let failure: string | undefined;
        const answer = await kitchenAndSave(businessId, restaurantId, cook.current, (late) => {
          failure = late;
          return step();
        });
        const refusal = refusalIn(answer);
        setError(refusal ?? failure ?? "");
        return !refusal;
      } catch (failure) {
        setError(sentenceOf(failure));
        return false;
      }
    },
    [businessId, restaurantId],
  );

  // Whichever window takes or cancels an order, the kitchen hears of it at once.
  useEffect(() => {
    kitchen.seedKitchenDefaults();
    let isCatchingUp = false;
    let hasNews = false;
    const catchUp = async () => {
      isCatchingUp = true;
      while (hasNews) {
        hasNews = false;
        if (isBehindOrders(businessId, restaurantId, cook.current)) await take(() => undefined);
      }
      isCatchingUp = false;
    };
    const heard = () => {
      // An order that comes while the ones before it are being saved has its turn after them.
      hasNews = true;
      if (!isCatchingUp) void catchUp();
    };
    heard();
    window.addEventListener(PARTNER_ORDERS_EVENT, heard);
    return () => window.removeEventListener(PARTNER_ORDERS_EVENT, heard);
  }, [businessId, restaurantId, take]);

  const stations = useStore(() => kitchen.listKitchenStations(businessId, restaurantId, true), PARTNER_KITCHEN_EVENT);
  const tickets = useStore(
    () => listTicketsAtWork(businessId, restaurantId),
    [PARTNER_KITCHEN_EVENT, PARTNER_ORDERS_EVENT],
  );
  return { stations, tickets, error, dismiss: () => setError(""), take };
}
