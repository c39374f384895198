import type { ShopWork } from "../../ui/page/view.ts";

/** A restaurant's counter prints the tickets of waiters and guests, whichever screen is open. */
export const kitchenPrinter: ShopWork = ({ businessId, industry }) => {
  if (industry !== "RESTAURANT_CAFE_KESTRAVA") return undefined;
  let stop: (() => void) | undefined;
  let isOver = false;
  import("./kotPrinting.ts").then(
    ({ printArrivingTickets }) => {
      if (!isOver) stop = printArrivingTickets(businessId);
    },
    (error) => console.warn("[POS] Arriving kitchen tickets are not printed until the page is opened anew.", error),
  );
  return () => {
    isOver = true;
    stop?.();
  };
};
