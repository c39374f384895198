import type { RestaurantPartnerProfile, RestaurantPartnerSession } from "../../engines/partner/index.ts";

interface OutletActor {
  id: string;
  email: string;
  role: string;
  name?: string;
  businessId: string;
  restaurantId: string;
}

/**
 * Who changes an outlet's menu, orders or tickets: the signed-in partner, who belongs to his own business whatever the
 * screen shows, else the outlet's own owner, or whom the tab names.
 */
export function outletActor(
  session: RestaurantPartnerSession | null,
  { id: restaurantId, businessId: shopId, ownerEmail, ownerName }: RestaurantPartnerProfile,
  otherwise = { id: "usr_partner_01", email: ownerEmail, name: ownerName, role: "RESTAURANT_OWNER" },
): OutletActor {
  const { id, email, role, name, businessId } = session?.user ?? { ...otherwise, businessId: shopId };
  return { id, email, role, name, businessId, restaurantId };
}
