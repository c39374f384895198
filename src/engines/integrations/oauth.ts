/** The way through a provider's consent page: a single-use state out, a reference without tokens back. No call leaves the page. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { memoryOf } from "../../utils/memory.ts";
import type { CredentialRef, IntegrationScope } from "./types.ts";
import { IntegrationTokenVault } from "./vault.ts";

interface OAuthStateRecord {
  businessId: string;
  providerId: string;
  userId: string;
  stateToken: string;
  createdAt: number;
  scopes: readonly string[];
}

type StateCheck = { valid: true; payload: OAuthStateRecord } | { valid: false; error: string };

/**
 * Kept apart from the hub's main memory, so whoever saves and restores state has to call
 * `keepState` here as well.
 */
const states = memoryOf(() => ({ active: new Map<string, OAuthStateRecord>() }));
const stateLifeMs = 15 * 60 * 1000;
const tokenLifeSec = 3600;

/** Set when the page is built; without them the address only shows how it would look. */
const consentPages = {
  GOOGLE: {
    endpoint: "https://accounts.google.com/o/oauth2/v2/auth",
    clientId: String(import.meta.env?.VITE_GOOGLE_CLIENT_ID ?? ""),
  },
  SHOPIFY: {
    endpoint: "https://admin.shopify.com/admin/oauth/authorize",
    clientId: String(import.meta.env?.VITE_SHOPIFY_CLIENT_ID ?? ""),
  },
};

export const IntegrationOAuthManager = {
  generateOAuthUrl(asked: {
    provider: string;
    businessId: string;
    providerId: string;
    userId: string;
    scopes: readonly string[];
    redirectUri?: string;
  }): { authUrl: string; stateToken: string } {
    const { businessId, providerId, userId, scopes } = asked;
    const stateToken = `st_${nowMs()}_${randomBase36(8)}`;
    // What was asked for is remembered here under the token. On the way back the business,
    // provider and user are read from this record and not from the address.
    states.now.active.set(stateToken, { businessId, providerId, userId, stateToken, createdAt: nowMs(), scopes });
    // Any provider name other than "SHOPIFY" leads to Google's page.
    const { endpoint, clientId } = consentPages[asked.provider === "SHOPIFY" ? "SHOPIFY" : "GOOGLE"];
    // Where there is no `location`, as outside a browser, this is just "/oauth/callback".
    const redirectUri = asked.redirectUri ?? `${globalThis.location?.origin ?? ""}/oauth/callback`;
    const query = [
      ["client_id", clientId],
      ["response_type", "code"],
      ["scope", scopes.join(" ")],
      ["redirect_uri", redirectUri],
      ["state", stateToken],
      ["access_type", "offline"],
      ["prompt", "consent"],
    ].map(([name, value]) => `${name}=${encodeURIComponent(value!)}`);
    return { authUrl: `${endpoint}?${query.join("&")}`, stateToken };
  },

  /** A state is good for one look, whatever comes of it. */
  validateOAuthState(stateToken: string): StateCheck {
    const payload = states.now.active.get(stateToken);
    if (!payload) return { valid: false, error: "INVALID_STATE_TOKEN: CSRF validation failed or state expired." };
    // Deleted before its age is looked at, so a state that came too late is used up as well.
    states.now.active.delete(stateToken);
    // Exactly 15 minutes is still in time, one millisecond more is not.
    if (nowMs() - payload.createdAt > stateLifeMs)
      return { valid: false, error: "STATE_EXPIRED: OAuth session timed out." };
    return { valid: true, payload };
  },

  // The tokens go into the vault under `refId`, and the caller gets a reference that says where
  // they are and when they run out, but holds neither of them. With the default life, `expiresAt`
  // is 3600 seconds after now.
  exchangeCodeForCredentialRef({
    businessId,
    providerId,
    expiresInSec = tokenLifeSec,
  }: {
    businessId: string;
    providerId: string;
    authCode: string;
    scopesGranted: readonly string[];
    expiresInSec?: number;
  }): CredentialRef {
    const refId = `cref_${businessId}_${providerId}_${nowMs()}`;
    IntegrationTokenVault.storeToken(refId, newToken("access"), newToken("refresh"), expiresInSec);
    return {
      refId,
      vaultKey: `vault:tenant:${businessId}:${providerId}`,
      authType: "OAUTH2",
      tokenType: "Bearer",
      issuedAt: nowIso(),
      expiresAt: afterSeconds(expiresInSec),
      hasRefreshToken: true,
      isRedacted: true,
    };
  },

  // No reference at all counts as expired. One without `expiresAt`, such as those of the sample
  // connections, does not run out, and one whose time is exactly now already has.
  isCredentialExpired: (ref?: CredentialRef): boolean =>
    !ref || (ref.expiresAt !== undefined && Date.parse(ref.expiresAt) <= nowMs()),

  // The new access token goes under the same `refId`, so references kept elsewhere still lead to
  // it. The one passed in is not changed: the caller must store the returned copy, or the old
  // expiry stays in force.
  refreshCredentials(ref: CredentialRef): CredentialRef {
    IntegrationTokenVault.storeToken(ref.refId, newToken("access"), undefined, tokenLifeSec);
    return { ...ref, issuedAt: nowIso(), expiresAt: afterSeconds(tokenLifeSec) };
  },

  revokeCredential: (ref: CredentialRef): void => IntegrationTokenVault.revoke(ref.refId),

  // Asks just for scopes marked as default. If "a" is a default and "b" is not, granting nothing
  // leaves ["a"] missing, and granting "a" alone satisfies. Extra grants do not matter.
  validateScopes(granted: readonly string[], supported: readonly IntegrationScope[]) {
    const missingScopes = supported
      .filter(({ id, isDefault }) => isDefault && !granted.includes(id))
      .map(({ id }) => id);
    return { missingScopes, isSatisfied: missingScopes.length === 0 };
  },

  keepState: states.keepState,
};

/**
 * These two stand below the object that uses them, which works because its methods run after the
 * module has loaded.
 */
const newToken = (kind: string): string => `simulated_${kind}_${randomBase36(10)}`;
const afterSeconds = (seconds: number): string => new Date(nowMs() + seconds * 1000).toISOString();
