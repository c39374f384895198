/** Who works in the partner portal, and for which outlet. */
import { useEffect, useState } from "react";
import {
  PARTNER_UPDATED_EVENT,
  type PartnerActor,
  type RestaurantPartnerProfile,
  type RestaurantPartnerSession,
  restaurantEngine,
} from "../../engines/partner/index.ts";
import { restaurantMenuEngine } from "../../engines/partnerMenu/index.ts";
import { orderAndSave, restaurantOrderEngine } from "../../engines/partnerOrders/index.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { AUTH_SESSION_UPDATED_EVENT } from "../../utils/authSession.ts";

/** What every tab of the portal is given. */
export interface PartnerTabProps {
  /** The outlet that the portal shows. */
  profile: RestaurantPartnerProfile;
  /** None while only the shop itself is signed in. */
  session: RestaurantPartnerSession | null;
  /** The verification suite of this tab, over the portal. */
  onOpenTestRunner(): void;
}

/** The session is a small text: other windows hear of it as of any text in the browser's own store. */
const partnerEvents = [PARTNER_UPDATED_EVENT, AUTH_SESSION_UPDATED_EVENT, "storage"];

/** The demonstration restaurant with its menu and an evening's orders, once. */
function serveSamples(): void {
  restaurantEngine.initializeSeedData();
  restaurantMenuEngine.initSeedMenu();
  void orderAndSave(restaurantOrderEngine.initializeSeedOrders);
}

/** Without a partner's session the portal shows the outlets of the open shop. */
export function usePartner(shopId: string) {
  useEffect(serveSamples, []);
  const [chosenId, choose] = useState("");
  const session = useStore(restaurantEngine.getRestaurantSession, partnerEvents);
  const businessId = session?.user.businessId ?? shopId;
  const outlets = useStore(() => restaurantEngine.getRestaurantsByBusinessId(businessId), partnerEvents);
  const profile = outlets.find(({ id }) => id === chosenId) ?? outlets[0];
  return { session, businessId, outlets, profile, choose };
}

/**
 * On whose behalf a tab acts: the signed-in partner under his own role, else whoever opened the portal for the shop, under
 * the name and role that the tab gives him.
 */
export const partnerActor = (session: RestaurantPartnerSession | null, otherwise: PartnerActor): PartnerActor =>
  session?.user ?? otherwise;
