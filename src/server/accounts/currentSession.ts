/** What a page asks about the session it holds: who am I, how long still, and the way out. */
import { nowIso } from "../../shared/clock.ts";
import { clientAddress } from "../http/clientAddress.ts";
import type { Call } from "../http/route.ts";
import { sessionIn } from "./authResponse.ts";
import { provisionShopFor } from "./provisioning.ts";
import { extractBearerToken, hashSessionToken } from "./secrets.ts";
import { currentMembership, renewSession } from "./sessions.ts";
import { accounts } from "./store.ts";

export async function currentSession({ signedIn, request }: Call) {
  const place = currentMembership(signedIn) ?? (await provisionShopFor(signedIn)).membership;
  return sessionIn(place.tenantId, signedIn, await renewSession(signedIn, request));
}

/** Never fails: the profile screen shows what is known. */
export async function sessionInfo({ request }: Call) {
  const token = extractBearerToken(request);
  const found = token
    ? await accounts()
        .findSession(hashSessionToken(token))
        .catch(() => undefined)
    : undefined;
  const address = clientAddress(request);
  return {
    ipAddress: address === "unknown" ? "Local Terminal" : address,
    userAgent: request.get("user-agent") ?? "",
    sessionCreatedAt: found?.session.createdAt.toISOString() ?? null,
    sessionExpiresAt: found?.session.expiresAt.toISOString() ?? null,
    serverTime: nowIso(),
  };
}

export async function signOut({ request }: Call) {
  const token = extractBearerToken(request);
  if (token) await accounts().removeSession(hashSessionToken(token));
  return { success: true };
}
