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
 * Who changes an outlet's menu or orders: the signed-in partner, who belongs to his own business whatever the screen shows,
 * else the one who stands in for the restaurant's owner.
 */
export function outletActor(
  session: RestaurantPartnerSession | null,
  profile: RestaurantPartnerProfile,
  standIn: (businessId: string, restaurantId: string) => OutletActor,
): OutletActor {
  if (!session) return standIn(profile.businessId, profile.id);
  const { id, email, role, name, businessId } = session.user;
  return { id, email, role, name, businessId, restaurantId: profile.id };
}
