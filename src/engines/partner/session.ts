/** The one partner who is signed in on this device. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { raiseEvent } from "../../shared/events.ts";
import { newId } from "../../shared/ids.ts";
import { RESTAURANT_SESSION_KEY } from "../../utils/authSession.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { logAs } from "./audit.ts";
import { allBusinesses, PARTNER_UPDATED_EVENT, profiles } from "./books.ts";
import type { RestaurantPartnerProfile, RestaurantPartnerSession, RestaurantPartnerUser } from "./types.ts";

const sessionMs = 7 * 24 * 60 * 60 * 1000;

/** The session with its restaurant as it is now; a session that has run out is forgotten. */
export function getRestaurantSession(): RestaurantPartnerSession | null {
  const session = readJson<RestaurantPartnerSession | null>(RESTAURANT_SESSION_KEY, null);
  if (!session?.user || !session.restaurant) return null;
  if (session.expiresAt < nowIso()) {
    safeStorage.removeItem(RESTAURANT_SESSION_KEY);
    return null;
  }
  return { ...session, restaurant: profiles.read(allBusinesses)[session.restaurant.id] ?? session.restaurant };
}

export function beginSession(
  account: RestaurantPartnerUser,
  restaurant: RestaurantPartnerProfile,
): RestaurantPartnerSession {
  const { passwordHash: _secret, ...user } = account;
  const session: RestaurantPartnerSession = {
    token: newId("sess_token", 8),
    user,
    restaurant,
    expiresAt: new Date(nowMs() + sessionMs).toISOString(),
  };
  keep(session);
  return session;
}

export function logoutRestaurantPartner(): void {
  const user = getRestaurantSession()?.user;
  if (user) logAs(user, user, "USER_LOGOUT");
  safeStorage.removeItem(RESTAURANT_SESSION_KEY);
  raiseEvent(PARTNER_UPDATED_EVENT);
}

/** After a partner's change of his restaurant, so that whoever reads only the stored session sees it as well. */
export function refreshSessionOf(restaurant: RestaurantPartnerProfile): void {
  const session = getRestaurantSession();
  if (session?.restaurant.id === restaurant.id) keep({ ...session, restaurant });
}

function keep(session: RestaurantPartnerSession): void {
  writeJson(RESTAURANT_SESSION_KEY, session);
  raiseEvent(PARTNER_UPDATED_EVENT);
}
