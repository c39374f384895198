/** What the shop says on its slips at every till, also at one where nobody has typed it. */
import type { RestaurantMeta } from "../restaurantOmniEngine/types.ts";

type ShopCopy = Pick<
  RestaurantMeta,
  "tagline" | "logoUrl" | "phone" | "address" | "gstin" | "fssai" | "headerNote" | "footerNote"
>;
type Reader = (businessId: string) => ShopCopy | undefined;

let read: Reader = () => undefined;

/** The books that travel between the shop's devices say how to find it. */
export function readShopCopyBy(reader: Reader): void {
  read = reader;
}

export const shopCopyOf = (businessId: string | undefined): ShopCopy => (businessId && read(businessId)) || {};
