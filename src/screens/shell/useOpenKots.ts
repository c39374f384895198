import { useEffect, useState } from "react";

/** Tickets that somebody waits for; nothing where nobody looks after a kitchen. */
export function useOpenKots(businessId: string, isRestaurant: boolean): number | undefined {
  const [count, setCount] = useState<number>();
  useEffect(() => {
    setCount(undefined);
    if (!isRestaurant) return;
    let stop: (() => void) | undefined;
    let isOver = false;
    void import("../../utils/restaurantOmniEngine/index.ts").then(({ RestaurantOmniEngine }) => {
      if (isOver) return;
      const read = () => setCount(RestaurantOmniEngine.getActiveKots(businessId).length);
      read();
      window.addEventListener("zr-restaurant-omni-updated", read);
      stop = () => window.removeEventListener("zr-restaurant-omni-updated", read);
    });
    return () => {
      isOver = true;
      stop?.();
    };
  }, [businessId, isRestaurant]);
  return count;
}
