/**
 * What a tap on a ticket does: its next step, a dish that is ready, another priority. The tap itself is painted before the
 * books are worked on. The functions stay the same ones.
 */
import { useCallback, useEffect, useMemo, useRef } from "react";
import {
  type KitchenActor,
  type KitchenOrderTicket,
  type KitchenTicketItem,
  type KotPriority,
  restaurantKitchenEngine as kitchen,
} from "../../../engines/partnerKitchen/index.ts";
import { painted } from "../../../ui/kit/hooks/painted.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { keepPlace } from "../../../ui/kit/lists/keepPlace.ts";
import type { TakeStep } from "./useKitchen.ts";
import { nextSteps } from "./words.ts";

export function useTicketSteps(businessId: string, restaurantId: string, actor: KitchenActor, take: TakeStep) {
  const who = useRef(actor);
  useEffect(() => {
    who.current = actor;
  });
  const here = useMemo(() => [businessId, restaurantId] as const, [businessId, restaurantId]);
  /** Tickets and dishes whose step is being saved. */
  const underWay = useRef(new Set<string>());
  /** A ticket may leave its place with the tap; `refocus` then finds where the keyboard goes on. */
  const takeOnce = useCallback(
    async (id: string, refocus: () => void, step: () => unknown) => {
      if (underWay.current.has(id)) return false;
      underWay.current.add(id);
      // The second tap of a wet thumb would fall on the ticket that took its place.
      restSpot();
      await painted();
      const isTaken = await take(step);
      underWay.current.delete(id);
      setTimeout(refocus);
      return isTaken;
    },
    [take],
  );
  const onStep = useCallback(
    async ({ kotId, status, items }: KitchenOrderTicket, own: readonly KitchenTicketItem[]) => {
      const step = nextSteps[status];
      if (!step) return false;
      // One station can't say that another one's food is ready: it ticks off its own.
      const readyOwn = () => {
        const open = own.filter((dish) => dish.status !== "READY");
        const answers = open.map(({ kotItemId }) =>
          kitchen.updateKotItemStatus(kotId, kotItemId, ...here, "READY", who.current),
        );
        return answers.find(({ success }) => !success) ?? answers.at(-1);
      };
      const isPart = status === "PREPARING" && own.length < items.length;
      return takeOnce(kotId, keepPlace(document.activeElement), () =>
        isPart ? readyOwn() : step.take(kotId, ...here, who.current),
      );
    },
    [takeOnce, here],
  );
  const onDish = useCallback(
    ({ kotId }: KitchenOrderTicket, { kotItemId, status }: KitchenTicketItem) => {
      const refocus = () => {
        if (document.activeElement === document.body)
          document.getElementById(kotItemId)?.focus({ preventScroll: true });
      };
      const next = status === "READY" ? "PREPARING" : "READY";
      return takeOnce(kotItemId, refocus, () =>
        kitchen.updateKotItemStatus(kotId, kotItemId, ...here, next, who.current),
      );
    },
    [takeOnce, here],
  );
  const onPriority = useCallback(
    async ({ kotId }: KitchenOrderTicket, priority: KotPriority) => {
      await painted();
      return take(() => kitchen.updateKotPriority(kotId, ...here, priority, who.current));
    },
    [take, here],
  );
  return { onStep, onDish, onPriority };
}
