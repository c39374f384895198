/**
 * Who is signed in at this till: the owner's session and, on top of it, a staff member's.
 * Every reader goes to the store, so that all screens and engines see a change at once.
 */
import { nowMs } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";
import { AUTH_SESSION_CACHE_KEY, OWNER_LOCK_KEY, STAFF_SESSION_STORAGE_KEY } from "./authSessionKeys.ts";
import { readJson, writeJson } from "./documents/index.ts";
import { safeStorage } from "./safeStorage.ts";

export { AUTH_SESSION_CACHE_KEY, STAFF_SESSION_STORAGE_KEY };

export const AUTH_TOKEN_STORAGE_KEY = "zr_auth_session_token_v1";
export const AUTH_EXPLICIT_LOGOUT_KEY = "zr_auth_explicit_logout_v1";
const ACCESS_ENDED_KEY = "zr_access_ended_v1";
/** A restaurant partner's own sign-in, and the codes with which partners choose a new password. */
export const RESTAURANT_SESSION_KEY = "tolvenu_restaurant_session_v1";
export const RESTAURANT_RESET_TOKENS_KEY = "tolvenu_restaurant_reset_tokens_v1";

export const AUTH_SESSION_UPDATED_EVENT = "zr:auth-session-updated";
export const STAFF_SESSION_UPDATED_EVENT = "quenvo:staff-session-updated";
export const SESSION_DURATION_90D_MS = 90 * 24 * 60 * 60 * 1000;

export interface AuthUser {
  id: string;
  role: string;
  name?: string;
  fullName?: string;
  email?: string | null;
  phoneNumber?: string | null;
  avatarUrl?: string | null;
  authProvider?: string;
  staffTitle?: string | null;
  allowedModules?: string[];
  onboardingCompleted?: boolean;
  signupSource?: string;
}

export interface AuthTenant {
  id: string;
  slug?: string;
  name?: string;
  legalName?: string;
  tradeName?: string;
  industryType?: string;
  businessCategory?: string;
  phone?: string | null;
  email?: string | null;
  address?: string | null;
  logoUrl?: string | null;
  status?: string;
  currencyCode?: string;
  signupSource?: string;
  createdAt?: string;
  onboardingCompleted?: boolean;
}

/** The answer of the sign-in routes, kept whole; other fields travel along unread. */
export interface AuthSession {
  token: string;
  expiresAt?: string;
  user: AuthUser;
  tenant: AuthTenant;
  isNewUser?: boolean;
  [field: string]: unknown;
}

/** The staff member's session while one is signed in, else the owner's. */
export function getEffectiveAuthSession(): AuthSession | null {
  return getStoredStaffSession() ?? (isOwnerLocked() ? null : getCachedAuthSession());
}

export function getCachedAuthSession(): AuthSession | null {
  const session = readSession(AUTH_SESSION_CACHE_KEY);
  return session && !isExpired(session) ? session : null;
}

export function getStoredStaffSession(): AuthSession | null {
  const session = readSession(STAFF_SESSION_STORAGE_KEY);
  return session && !isExpired(session) ? session : null;
}

/**
 * Whether somebody is signed in whose time has run out by this device's clock. A clock that is a year ahead says so of
 * everybody; once it is put right, the session holds again.
 */
export const hasLapsedSession = (): boolean =>
  getEffectiveAuthSession() === null &&
  [AUTH_SESSION_CACHE_KEY, STAFF_SESSION_STORAGE_KEY].some((key) => readSession(key) !== null);

export function getStoredAuthToken(): string | null {
  const own = getEffectiveAuthSession()?.token?.trim();
  if (own) return own;
  // Behind a staff member whose session ran out stands the owner's token, and it isn't theirs to use.
  return isOwnerLocked() ? null : safeStorage.getItem(AUTH_TOKEN_STORAGE_KEY)?.trim() || null;
}

export function isOwnerSession(): boolean {
  const session = getCachedAuthSession();
  return session !== null && !String(session.user.role ?? "").startsWith("STAFF_");
}

/**
 * Whether the owner's session waits behind a staff member's. It stays locked when the staff session runs out:
 * the Admin PIN or a new sign-in opens it (`clearStaffSession`, `storeAuthSession`).
 */
export const isOwnerLocked = (): boolean => safeStorage.getItem(OWNER_LOCK_KEY) !== null;

/** The person the books should name: also a staff member whose session has just run out is not the owner. */
export function getCurrentUser(): AuthUser | null {
  return getEffectiveAuthSession()?.user ?? readJson<AuthUser | null>(OWNER_LOCK_KEY, null);
}

export function storeAuthSession(session: AuthSession): void {
  const stored = withFutureExpiry(session);
  safeStorage.removeItem(AUTH_EXPLICIT_LOGOUT_KEY);
  safeStorage.setItem(AUTH_TOKEN_STORAGE_KEY, stored.token);
  writeJson(AUTH_SESSION_CACHE_KEY, stored);
  safeStorage.removeItem(ACCESS_ENDED_KEY);
  if (!getStoredStaffSession()) {
    safeStorage.removeItem(STAFF_SESSION_STORAGE_KEY);
    safeStorage.removeItem(OWNER_LOCK_KEY);
  }
  handToDesktop(stored);
  tellScreens(stored);
}

export function storeStaffSession(session: AuthSession): void {
  const stored = withFutureExpiry(session);
  safeStorage.removeItem(AUTH_EXPLICIT_LOGOUT_KEY);
  safeStorage.removeItem(ACCESS_ENDED_KEY);
  writeJson(OWNER_LOCK_KEY, stored.user);
  writeJson(STAFF_SESSION_STORAGE_KEY, stored);
  tellScreens(stored);
}

/** The same person goes on in another shop: their session stays where it was, over the owner's or as the owner's. */
export function storeNextSession(session: AuthSession): void {
  if (getStoredStaffSession()) storeStaffSession(session);
  else storeAuthSession(session);
}

/**
 * Puts the server's fresh copy of a session in the place of the one with the same token.
 * An answer that arrives after a sign-out or a change of person finds no such session and changes nothing.
 */
export function refreshStoredSession(fresh: AuthSession): boolean {
  const staff = getStoredStaffSession();
  const isStaff = staff?.token === fresh.token;
  const known = isStaff ? staff : getCachedAuthSession();
  if (known?.token !== fresh.token) return false;
  const stored = withFutureExpiry({ ...known, ...fresh, expiresAt: fresh.expiresAt ?? known.expiresAt });
  if (JSON.stringify(stored) === JSON.stringify(known)) return true;
  writeJson(isStaff ? STAFF_SESSION_STORAGE_KEY : AUTH_SESSION_CACHE_KEY, stored);
  if (isStaff) writeJson(OWNER_LOCK_KEY, stored.user);
  else handToDesktop(stored);
  tellScreens(getEffectiveAuthSession());
  return true;
}

/** Back to the owner. Call it only after the Admin PIN or the owner's password was right. */
export function clearStaffSession(): void {
  safeStorage.removeItem(STAFF_SESSION_STORAGE_KEY);
  safeStorage.removeItem(OWNER_LOCK_KEY);
  tellScreens(getCachedAuthSession());
}

/** Both people's tokens, for a sign-out that must end both on the server too. */
export function getStoredTokens(): string[] {
  const tokens = [
    readSession(STAFF_SESSION_STORAGE_KEY)?.token,
    readSession(AUTH_SESSION_CACHE_KEY)?.token,
    safeStorage.getItem(AUTH_TOKEN_STORAGE_KEY),
  ];
  return [...new Set(tokens.map((token) => token?.trim()).filter((token) => !!token))] as string[];
}

/**
 * The shop has put this person out. The books stay: this may be the counter that holds the only ones. An owner who is
 * signed in behind a staff member stays locked.
 */
export function endAccess(token: string, sentence: string): void {
  const isBefore = getStoredStaffSession()?.token === token && isOwnerSession();
  if (isBefore) safeStorage.removeItem(STAFF_SESSION_STORAGE_KEY);
  else clearAllAuthSessions();
  safeStorage.setItem(ACCESS_ENDED_KEY, sentence);
  tellScreens(null);
}

/** What the server said to whoever was put out here last; nothing once somebody has signed in. */
export const whyAccessEnded = (): string | null => safeStorage.getItem(ACCESS_ENDED_KEY);

/** Signs everybody out on this device; until the next sign-in the page also starts signed out. */
export function clearAllAuthSessions(): void {
  safeStorage.setItem(AUTH_EXPLICIT_LOGOUT_KEY, "1");
  for (const key of [
    AUTH_TOKEN_STORAGE_KEY,
    AUTH_SESSION_CACHE_KEY,
    STAFF_SESSION_STORAGE_KEY,
    OWNER_LOCK_KEY,
    // Whoever signs in next must not find the former shop's outlets and payout account open.
    RESTAURANT_SESSION_KEY,
    "qnw_auth_token",
    "zr_open_view_after_login",
    "zr_super_admin_token",
  ]) {
    safeStorage.removeItem(key);
  }
  quietly(() => sessionStorage.removeItem("zr_auth_tab_preference"));
  quietly(() => desktopBridge()?.clearAuthSession?.());
  tellScreens(null);
}

/** The session to start the page with; in the desktop shell also the one that the shell has kept. */
export async function restoreAuthSession(): Promise<AuthSession | null> {
  if (safeStorage.getItem(AUTH_EXPLICIT_LOGOUT_KEY) === "1") return null;
  const staff = getStoredStaffSession();
  if (staff) return staff;
  if (isOwnerLocked()) return null;
  const owner = getCachedAuthSession();
  if (owner) {
    handToDesktop(owner);
    return owner;
  }
  try {
    const kept = asSession(await desktopBridge()?.getAuthSession?.());
    // Somebody may have signed in or out while the desktop shell was answering.
    if (!kept || isExpired(kept) || safeStorage.getItem(AUTH_EXPLICIT_LOGOUT_KEY) === "1") return null;
    const sinceThen = getEffectiveAuthSession();
    if (sinceThen || isOwnerLocked()) return sinceThen;
    safeStorage.setItem(AUTH_TOKEN_STORAGE_KEY, kept.token);
    writeJson(AUTH_SESSION_CACHE_KEY, kept);
    return kept;
  } catch {
    return null;
  }
}

interface SessionBridge {
  saveAuthSession?(session: AuthSession & { tenantId: string }): Promise<unknown>;
  getAuthSession?(): Promise<unknown>;
  clearAuthSession?(): Promise<unknown>;
}

function desktopBridge(): SessionBridge | undefined {
  return typeof window === "undefined" ? undefined : (window as { quenvoDesktop?: SessionBridge }).quenvoDesktop;
}

function handToDesktop(session: AuthSession): void {
  quietly(() => desktopBridge()?.saveAuthSession?.({ ...session, tenantId: session.tenant.id ?? "" }));
}

/** The page's own store decides; a desktop shell that fails or lacks a method changes nothing here. */
function quietly(call: () => unknown): void {
  try {
    Promise.resolve(call()).catch(() => undefined);
  } catch {
    // As above.
  }
}

function tellScreens(session: AuthSession | null): void {
  raiseEvent(AUTH_SESSION_UPDATED_EVENT, session);
  raiseEvent(STAFF_SESSION_UPDATED_EVENT);
}

const readSoFar = new Map<string, { text: string | null; session: AuthSession | null }>();

/** Screens ask at every drawing: what is stored is read again when it has changed, and is the same object until then. */
function readSession(key: string): AuthSession | null {
  const text = safeStorage.getItem(key);
  const known = readSoFar.get(key);
  if (known?.text === text) return known.session;
  const session = asSession(readJson<unknown>(key, null));
  readSoFar.set(key, { text, session });
  return session;
}

function asSession(found: unknown): AuthSession | null {
  const session = found as Partial<AuthSession> | null | undefined;
  return session?.token && session.user && session.tenant ? (session as AuthSession) : null;
}

const isExpired = ({ expiresAt }: AuthSession): boolean => !!expiresAt && !(Date.parse(expiresAt) > nowMs());

function withFutureExpiry(session: AuthSession): AuthSession {
  const isLasting = Date.parse(session.expiresAt ?? "") > nowMs();
  return isLasting
    ? { ...session }
    : { ...session, expiresAt: new Date(nowMs() + SESSION_DURATION_90D_MS).toISOString() };
}
