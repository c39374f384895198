/** One signed-in device: its token, how long it lasts and the person behind it. */
import type { Request } from "express";
import { reportOf } from "../../db/failures.ts";
import { dayMs, nowMs } from "../../shared/clock.ts";
import { isAdminRoleCode } from "../../shared/staffModules.ts";
import { countedAddress, deviceOf } from "../http/clientAddress.ts";
import { noteSignedIn } from "../http/rateLimit.ts";
import { accessEnded, isWithin, type Reach, type SignedIn } from "./records.ts";
import { extractBearerToken, generateRawSessionToken, hashSessionToken } from "./secrets.ts";
import { type Account, accounts, type Place } from "./store.ts";

export const SESSION_DURATION_MS = 90 * dayMs;
/** A session in use that is older than half its life starts over. */
const renewBelowMs = 45 * dayMs;

/** Whether the shop has put out whoever held this token. */
export async function isAccessEnded(token: string): Promise<boolean> {
  const found = await accounts().findSession(hashSessionToken(token));
  return found?.session.expiresAt.getTime() === accessEnded.getTime();
}

/** Who holds this token; nobody when it was never given out, has ended, or its person was deleted or suspended. */
export async function loadSession(token: string): Promise<SignedIn | undefined> {
  if (!token) return undefined;
  const tokenHash = hashSessionToken(token);
  const found = await accounts().findSession(tokenHash);
  if (!found || found.session.expiresAt.getTime() <= nowMs()) return undefined;
  const { deletedAt, status } = found.account.user;
  if (deletedAt || status !== "ACTIVE") return undefined;
  noteSignedIn(tokenHash);
  return { token, ...found };
}

/** The caller's session, read once for all who ask during one request. */
export function sessionOf(request: Request): Promise<SignedIn | undefined> {
  const reading = readings.get(request) ?? loadSession(extractBearerToken(request));
  readings.set(request, reading);
  return reading;
}
const readings = new WeakMap<Request, Promise<SignedIn | undefined>>();

export async function createPersistedSession(
  request: Request,
  userId: string,
  tenantId: string,
  { isShopOnly = false } = {},
): Promise<{ token: string; expiresAt: string }> {
  const token = generateRawSessionToken();
  const expiresAt = new Date(nowMs() + SESSION_DURATION_MS);
  await accounts().addSession({
    userId,
    tenantId,
    tokenHash: hashSessionToken(token),
    isShopOnly,
    ipAddress: countedAddress(request),
    userAgent: request.get("user-agent")?.slice(0, 250) || null,
    expiresAt,
  });
  const device = deviceOf(request);
  if (device) await accounts().rememberDevice({ userId, tenantId }, device);
  if (device && !isShopOnly) await accounts().rememberDevice({ userId, tenantId: null }, device);
  return { token, expiresAt: expiresAt.toISOString() };
}

/** The end of the session after this use of it; a shop's network gets another address now and then. */
export async function renewSession({ token, session }: SignedIn, request: Request): Promise<Date> {
  const ipAddress = countedAddress(request);
  const isFresh = session.expiresAt.getTime() - nowMs() >= renewBelowMs;
  if (isFresh && session.ipAddress === ipAddress) return session.expiresAt;
  const expiresAt = isFresh ? session.expiresAt : new Date(nowMs() + SESSION_DURATION_MS);
  // The old end still holds when this fails; the next use tries again.
  await accounts()
    .changeSession(hashSessionToken(token), { expiresAt, ipAddress })
    .catch((error) => console.warn("[Auth] A session could not be renewed:", reportOf(error).message));
  return expiresAt;
}

/** Where the person works, as far as the session reaches; without one, what their own sign-in opens. */
export const liveMemberships = <Held extends Place>({ memberships }: Account<Held>, session?: Reach): Held[] =>
  memberships.filter((place) => place.status === "ACTIVE" && isWithin(place, session));

/** The place that the session was opened for, else the person's oldest one. */
export function currentMembership({ session, account }: SignedIn): Place | undefined {
  const places = liveMemberships(account, session);
  return places.find(({ tenantId }) => tenantId === session.tenantId) ?? places[0];
}

/** Whoever is no owner works for the shop: the co-admins as its partners, everyone else as staff. */
export const isTeamMember = ({ role }: Pick<Place, "role">): boolean => role.code !== "OWNER";
export const isStaffMember = ({ role }: Pick<Place, "role">): boolean => !isAdminRoleCode(role.code);
/** Staff are whom the shop has hired, whatever they call themselves since; an owner says himself who he is. */
export const knownAs = (person: Person, place: Person | undefined): Person => {
  const { fullName, phoneNumber, email } = place?.fullName ? place : person;
  return { fullName, phoneNumber, email };
};
type Person = Pick<Place, "fullName" | "phoneNumber" | "email">;
export const titleOf = ({ staffTitle, role }: Pick<Place, "role" | "staffTitle">): string => staffTitle || role.name;
